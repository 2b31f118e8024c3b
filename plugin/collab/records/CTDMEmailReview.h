// The dialog in which a person confirms or edits the mail of a review before it goes out.
#pragma once

#include <string>

#include "plugin/core/files/CHSPathName.h"

// Every text may be missing. What the person typed comes back only in those that are there.
struct EmailReviewTDMDialogInfoRec {
  bool warns = false;  // says that a script asks, in place of the title
  CHSText title = nullptr;
  CHSText firstText = nullptr, secondText = nullptr;
  CHSText to = nullptr, alternativeTo = nullptr, cc = nullptr, bcc = nullptr, subject = nullptr;
  bool toReadOnly = false, ccReadOnly = false, bccReadOnly = false, subjectReadOnly = false;
  bool selectTo = false;          // typing replaces what "To" shows
  bool useAlternativeTo = false;  // it shows alternativeTo at first
  CHSText message = nullptr, messageLabel = nullptr;
  bool messageReadOnly = false;
  CHSPathName attachment = {};       // its name is shown,
  CHSText attachmentName = nullptr;  // or else this
  bool noReplyAll = false;           // hides that check box
  bool replyAll = false;             // out
  std::string helpID = {};
};

// Shows the dialog in front of that document; for null, in front of the active one. True after "Send".
bool ShowEmailReviewTDMDialog(HVDoc document, EmailReviewTDMDialogInfoRec& info);
