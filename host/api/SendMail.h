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
inline constexpr HostOperation<&gSendMailHFT, 8, void(MailProcedure* procedure, void* clientData)> onWillMail{
    "onWillMail"};
inline constexpr HostOperation<&gSendMailHFT, 10, void(MailProcedure* procedure, void* clientData)> onDidMail{
    "onDidMail"};
inline constexpr HostOperation<&gSendMailHFT, 9, void(MailProcedure* procedure)> removeMailProcedure{
    "removeMailProcedure"};
// Gives the name of the desktop's program for "mailto" links, cut to fit; empty when there is none.
inline constexpr HostOperation<&gSendMailHFT, 1010, void(char* buffer, int32_t size)> clientName{"clientName"};

// The message has the texts "to", "cc", "bcc", "subject" and "message", and the path "attachment". Each may be missing.
// The boolean "ofReview" marks a mail that a review writes.
inline constexpr HostOperation<&gSendMailHFT, 1000, void(HSCabinet message)> sendMail{"sendMail"};
// Does the same with separate arguments. The texts and the path may be null.
inline constexpr HostOperation<&gSendMailHFT, 1001,
                               void(PDDoc document, bool showWindow, HSText to, HSText cc, HSText bcc, HSText subject,
                                    HSText message, HSFileSystem fileSystem, HSPath path)>
    sendMailWithFile{"sendMailWithFile"};

}  // namespace SendMail
