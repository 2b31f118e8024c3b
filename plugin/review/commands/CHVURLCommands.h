// What the links "havrela:Review?..." and "havrela:Inbox?..." do. One link may carry several keys.
#pragma once

#include "host/api/viewer/Commands.h"

void CHVURLCommandsInit();
void CHVURLCommandsTerm();

// Carries out the keys "open", "remove", "preference", "invite", "emailAllReviewers" and "initiate", in this order.
void RunReviewURLCommand(HSCabinet parameters);
void CancelWaitingInvitations();
// The same for "addFeed", "updateFeed", "convert", "removeFeed" and "selectFeed", in the tracker's "container", which
// is shown. False when the Synchronizer is switched off.
bool RunInboxURLCommand(HSCabinet parameters);
