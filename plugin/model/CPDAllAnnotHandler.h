// Answers the host, for each kind of comment, when it prints, copies, pastes, exports or imports one outside of any
// page view, and when it lists author, contents and date.
#pragma once

void CPDAllAnnotHandlerInit();
void CPDAllAnnotHandlerTerm();  // the host calls no handler from here on

// Whoever exports comments may change these while the export runs.
inline bool gbPreserveAnnotNames = true;  // else the copies have neither names nor links to what they answer
inline bool gbIgnoreFiltration = false;   // comments that the filter keeps back are exported, too

// Whoever imports comments may change this while the import runs. In a review, an import that the person asks for
// brings their own comments back that were deleted.
inline bool gbBringsDeletedBack = true;
