// What the items and buttons of reviews do, and when they show. All work on the active document, and do nothing
// without it or without the review that they need. A `void*` is the client data of a menu item, and means nothing.
#pragma once

#include "host/api/HostTypes.h"

class CWorkflowInfo;

// --- Browser reviews ---------------------------------------------------------------------------------
void UploadForBrowserReviewExecute(void*);
bool UploadForBrowserReviewEnabled(void*);
bool IsCollabCommandEnabled();                   // in such a review, and comments may be made
bool UploadWarning(HVDoc document);              // true: the comments may go to the server
bool ExchangeComments(bool send, bool receive);  // tells what came of it; false: the person did not want to send
bool IsOfflineCopyDoc(HVDoc document);
bool GoBackOnlineVisibleProc(void*);
void GoBackOnlineExecute(void*);

// --- Reviews by e-mail, and approvals: for who received the document ---------------------------------
bool EmailSendCommentsEnabled(HVDoc document);
void EmailSendCommentsExecute();
bool MQSendCommentsEnabled(void*);
void MQSendExecute(void*);

// --- And for who sent it -----------------------------------------------------------------------------
bool DoMergeCommentsVisibleProc(void*);
void DoMergeCommentsOntoMasterDoc(void*);
bool InitiatedEmailReviewVisibleProc(void*);
void InviteOthersExecute(void*);
void DoSendReviewReminder(void*);
void ShowInvitationDialog(HVDoc document);  // for more reviewers of its review
