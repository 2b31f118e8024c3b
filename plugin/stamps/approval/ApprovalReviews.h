// What stamps need to know of reviews in which a document travels from one approver to the next.
#pragma once

#include "host/api/HostTypes.h"

// The records of reviews are kept in a higher layer, which puts an object into gApprovalReviews.
class ApprovalReviews {
 public:
  virtual ~ApprovalReviews() = default;
  virtual bool isReceived(PDDoc document) const = 0;  // to be approved by this user, who did not send it out
  virtual void end(PDDoc document) = 0;               // its record and its message bar go, if they are still there
};
inline ApprovalReviews* gApprovalReviews = nullptr;

inline bool IsReceivedApprovalDoc(PDDoc document) {
  return document && gApprovalReviews && gApprovalReviews->isReceived(document);
}
