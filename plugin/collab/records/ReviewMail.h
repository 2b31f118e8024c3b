// The mails that reviews write.
#pragma once

#include "plugin/core/files/CHSPathName.h"

class CWorkflowInfo;

struct ReviewMail {  // everything may be missing
  CHSText to = nullptr, cc = nullptr, bcc = nullptr, subject = nullptr, message = nullptr;
  // The document of this review is attached: as it is now if it is open, else its file, if there is one.
  const CWorkflowInfo* attached = nullptr;
  PDDoc copy = {};  // of several of its documents that are open
};

// False when nothing was handed to the mail program; the person has been told why.
bool SendReviewMail(const ReviewMail& mail);
