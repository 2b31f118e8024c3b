// Questions and messages to the person in front of the screen.
//
//   startedByPerson   runs work, and shows why it fails
//   showError         for a failure that was caught elsewhere
//   showMessage       for all else that a person has to see before going on
//   showAlert         asks
//
// That something went well is a line in the window: showInWindow, in view/window/Windows.h.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/api/HavrView.h"

namespace viewer {

inline constexpr const char* kDoNotShowAgain = "&Do not show this message again";

struct AlertButton {
  int number;         // the answer when it is pressed
  std::string label;  // "&" before the access key
};

struct Alert {
  HVDoc document = {};     // whose window it belongs to
  std::string title = {};  // empty: the viewer's name
  int32_t icon = kAlertNoIcon;
  std::string message = {};
  std::string detail = {};                // in smaller letters below
  std::vector<AlertButton> buttons = {};  // the first is the one for Return
  std::string checkBoxLabel = {};         // empty: no check box
  bool checkBox = false;                  // how it starts, and how it was left
  bool beep = false;
};

// Answers the number of the pressed button; 0 when the alert was closed without one. Without a screen the message goes
// to standard error and the answer is 0, unless an Answerer has one.
int showAlert(Alert& alert);
// The document closes: questions about it that are still open go without an answer, or they would keep the person from
// everything else. Messages stay until they are read.
void dropQuestionsAbout(HVDoc document);
// While one lives, alerts are dropped: for a caller who can tell better what went wrong.
class QuietAlerts {
 public:
  QuietAlerts() { ++count; }
  ~QuietAlerts() { --count; }
  QuietAlerts(const QuietAlerts&) = delete;
  QuietAlerts& operator=(const QuietAlerts&) = delete;
  static inline int count = 0;
};
// Answers false when there is neither a screen nor an Answerer.
bool canAsk();
void showMessage(HVDoc document, int32_t icon, const std::string& message, const std::string& detail = "");
// Shows the text of the error, below what could not be done. Shows nothing when the person has cancelled it, or knows
// already.
void showError(HVDoc document, int32_t code, const std::string& what = "");

// Runs the work, and shows why it failed. Menus, buttons and keys run all commands through this, so that a command may
// simply raise; it only calls this itself to say what could not be done. False when the work failed.
bool startedByPerson(const std::function<void()>& work, HVDoc document = {}, const std::string& what = "");

}  // namespace viewer
