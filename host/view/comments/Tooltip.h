// The tool tip of a comment: who wrote it, and its text with its styles. There is one for the whole viewer.
#pragma once

#include "host/api/HostTypes.h"
#include "host/text/RichText.h"

namespace viewer {

// The tool tip comes at the pointer after a moment, unless it is hidden before.
void showTooltip(HVPageView view, const RichText& header, const RichText& body);
void hideTooltip();

}  // namespace viewer
