// Questions and messages to the person in front of the screen.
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

// The number of the pressed button; 0 when the alert was closed without one. Without a
// screen the message goes to standard error and the answer is 0, unless an Answerer has one.
int showAlert(Alert& alert);
// While one lives, alerts are dropped: for a caller who can tell better what went wrong.
class QuietAlerts {
 public:
  QuietAlerts() { ++count; }
  ~QuietAlerts() { --count; }
  QuietAlerts(const QuietAlerts&) = delete;
  QuietAlerts& operator=(const QuietAlerts&) = delete;
  static inline int count = 0;
};
// False when there is neither a screen nor an Answerer.
bool canAsk();
void showMessage(HVDoc document, int32_t icon, const std::string& message, const std::string& detail = "");
// The text of the error, below what could not be done.
void showError(HVDoc document, int32_t code, const std::string& what = "");

// Runs what a person has started with a menu, a button or a key, and shows why it fails. All of that comes by here, so
// that no command has to do it. Nothing shows when the person has cancelled it, or knows already.
void startedByPerson(const std::function<void()>& work);

}  // namespace viewer
