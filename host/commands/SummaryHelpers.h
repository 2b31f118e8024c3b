// Functions for the script of summaries (host/script/library/Summary.js): they tell it what it cannot find out by
// itself.
#pragma once

namespace viewer {

void addSummaryHelpers();

}  // namespace viewer
