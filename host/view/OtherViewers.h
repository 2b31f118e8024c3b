// Deals with the other viewers of the same user: which of them takes up browser reviews, starting one more, and leaving
// nothing behind that they share.
#pragma once

#include <string>
#include <vector>

namespace viewer {

void takeUpBrowserReviews();                     // before plug-ins are loaded
void setViewerProgram(const std::string& path);  // until then no other viewer is started
void startViewer(std::vector<std::string> arguments);

void provideOtherViewers();

}  // namespace viewer
