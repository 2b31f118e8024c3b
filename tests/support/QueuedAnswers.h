// Stands in for the person in tests: answers wait in a queue and are taken instead of showing a dialog. To let idle
// procedures run see host/core/IdleCalls.h.
#pragma once

#include <string>
#include <vector>

namespace viewer {

// From now on the viewer asks the queues first. Every test program does that at its start.
void answerFromQueues();

// The number of the button to press, and how to leave the check box.
void answerNextAlert(int button, bool checkBox = false);
// The messages of all alerts since the last call, answered or not.
std::vector<std::string> takeAlertLog();

// The files to choose; none for Cancel.
void answerNextFileDialog(std::vector<std::string> paths);

// Tried one after the other; an empty one is Cancel.
void answerNextPassword(std::string password);

// Does what a click on the item or the button of that name does, also when no window shows it. Answers false when there
// is none or it is disabled.
bool pressMenuItem(const std::string& name);
bool pressToolButton(const std::string& name);

}  // namespace viewer
