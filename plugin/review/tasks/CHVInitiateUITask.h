// "Send for Review" in the host's organizer: a button and an entry of the context menu, with all the ways to start a
// review that the feed interfaces offer. They act on the one document that is selected there.
#pragma once

void CHVInitiateUITaskInit();
void CHVInitiateUITaskTerm();
