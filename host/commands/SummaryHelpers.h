// What the script of summaries (host/script/library/Summary.js) needs to know, and cannot find out by itself.
#pragma once

namespace viewer {

void addSummaryHelpers();

}  // namespace viewer
