// Table "SendMail": hands a message to the person's own mail program. Optional.
//
// That program opens a window, so nothing leaves unseen, whatever a caller says about silence. Addresses are divided by
// ";" or ","; each may read "Name <address>". An attachment has been read when the call returns. A failure raises.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gSendMailHFT = nullptr;

namespace SendMail {

// These procedures are called before and after every mail with an attachment, except a review's own. One that is asked
// before can answer false, which stops the mail with kErrorSaveCancelled. Those for afterwards are called in any case.
using MailProcedure = bool(void* clientData);
HOST_OPERATION(gSendMailHFT, 8, onWillMail, void(MailProcedure* procedure, void* clientData));
HOST_OPERATION(gSendMailHFT, 10, onDidMail, void(MailProcedure* procedure, void* clientData));
HOST_OPERATION(gSendMailHFT, 9, removeMailProcedure, void(MailProcedure* procedure));
// Gives the name of the desktop's program for "mailto" links, cut to fit; empty when there is none.
HOST_OPERATION(gSendMailHFT, 1010, clientName, void(char* buffer, int32_t size));

// The message has the texts "to", "cc", "bcc", "subject" and "message", and the path "attachment". Each may be missing.
// The boolean "ofReview" marks a mail that a review writes.
HOST_OPERATION(gSendMailHFT, 1000, sendMail, void(HSCabinet message));
// Does the same with separate arguments. The texts and the path may be null.
HOST_OPERATION(gSendMailHFT, 1001, sendMailWithFile,
               void(PDDoc document, bool showWindow, HSText to, HSText cc, HSText bcc, HSText subject, HSText message,
                    HSFileSystem fileSystem, HSPath path));

}  // namespace SendMail
