// Invites to the review of a document whose comment store a script has made. A function "invite" of the document's
// "Collab" is asked first; else the invitation goes out as a file of comments with a script that joins the review.
#pragma once

#include "plugin/collab/CHVInviter.h"

class CJSInviter : public CHVInviter {
 public:
  InviteResult invite(HVDoc document, MoxDoc fdf, EmailReviewTDMDialogInfoRec& mail) override;
};
