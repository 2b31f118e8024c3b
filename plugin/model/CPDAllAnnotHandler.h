// Answers the host, for each kind of comment, when it prints, copies, pastes, exports or imports one outside of any
// page view, and when it lists author, contents and date.
#pragma once

#include <optional>

#include "host/api/HostTypes.h"

void CPDAllAnnotHandlerInit();
void CPDAllAnnotHandlerTerm();  // the host calls no handler from here on

// Whoever exports comments may change these while the export runs.
inline bool gbPreserveAnnotNames = true;  // else the copies have neither names nor links to what they answer
inline bool gbIgnoreFiltration = false;   // comments that the filter keeps back are exported, too

// Whether a comment that is imported gets into the document, which is in a review: also in the place of one of its
// name. It may get its name here. Nothing when the dates tell. Null without reviews.
inline std::optional<bool> (*gReviewTakesIn)(PDDoc document, int32_t page, PDAnnot incoming) = nullptr;
