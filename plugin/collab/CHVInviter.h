// Who sends the invitations to a review on the collaboration manager's behalf.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

struct EmailReviewTDMDialogInfoRec;

enum class InviteResult : int16_t {
  cancelled = 0,
  notHandled = 1,  // the manager mails the document's location, and says so
  sent = 2,
  useDefaultMessage = 3,  // the manager mails the invitation, with its own words
};

class CHVInviter {
 public:
  virtual ~CHVInviter() = default;
  // `fdf` is the invitation so far. `mail` has the texts and flags of the dialog, which changes them.
  virtual InviteResult invite(HVDoc document, MoxDoc fdf, EmailReviewTDMDialogInfoRec& mail) = 0;
};
