// The mails that reviews write.
#pragma once

#include "plugin/core/files/CHSPathName.h"

class CWorkflowInfo;

struct ReviewMail {  // everything may be missing
  CHSText to = nullptr, cc = nullptr, bcc = nullptr, subject = nullptr, message = nullptr;
  // Its document is attached: as it is now when it is open, else its file, if it has one.
  const CWorkflowInfo* attached = nullptr;
};

// False when nothing was handed to the mail program; the person has been told why.
bool SendReviewMail(const ReviewMail& mail);
