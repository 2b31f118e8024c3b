// What stands in for the person in tests and other runs without anybody there.
//
// Answers wait in a queue and are taken instead of showing a dialog. To let idle procedures run see
// IdleCalls.h.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace viewer {

struct Alert;

// The number of the button to press, and how to leave the check box.
void answerNextAlert(int button, bool checkBox = false);
// The messages of all alerts since the last call, answered or not.
std::vector<std::string> takeAlertLog();

// The files to choose; none for Cancel.
void answerNextFileDialog(std::vector<std::string> paths);

// Tried one after the other; an empty one is Cancel.
void answerNextPassword(std::string password);

// What a click on the item or the button of that name does, also when no window shows it. False
// when there is none or it is disabled.
bool pressMenuItem(const std::string& name);
bool pressToolButton(const std::string& name);

// For the dialogs themselves: the next answer in the queue, if any.
std::optional<int> takeAlertAnswer(Alert& alert);
std::optional<std::vector<std::string>> takeFileDialogAnswer();
std::optional<std::string> takePasswordAnswer();

}  // namespace viewer
