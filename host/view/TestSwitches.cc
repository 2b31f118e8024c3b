/*
 * Plays the part of the person: answers are queued in advance, and dialogs take them from the
 * front, one for each question. Menu items and tool buttons can be pressed by name through the
 * same procedures that carry out the choice. The queues and the log of alerts are shared by the
 * whole program.
 */
#include "host/view/TestSwitches.h"

#include <deque>

#include "host/core/HostStart.h"
#include "host/view/Alerts.h"
#include "host/view/Menus.h"
#include "host/view/Toolbars.h"

namespace viewer {
namespace {

struct AlertAnswer {
  int button;
  bool checkBox;
};
std::deque<AlertAnswer> alertAnswers;
std::vector<std::string> alertLog;
std::deque<std::vector<std::string>> fileDialogAnswers;
std::deque<std::string> passwordAnswers;

// Nothing means that no answer was queued, which differs from a queued empty answer.
template <class Answer>
std::optional<Answer> takeFirst(std::deque<Answer>& answers) {
  if (answers.empty()) return std::nullopt;
  Answer first = std::move(answers.front());
  answers.pop_front();
  return first;
}

}  // namespace

void answerNextAlert(int button, bool checkBox) { alertAnswers.push_back({button, checkBox}); }
std::vector<std::string> takeAlertLog() { return std::exchange(alertLog, {}); }
void answerNextFileDialog(std::vector<std::string> paths) { fileDialogAnswers.push_back(std::move(paths)); }
void answerNextPassword(std::string password) { passwordAnswers.push_back(std::move(password)); }

bool pressMenuItem(const std::string& name) {
  HVMenuItem item = findMenuItem(menuBar(), atom(name));
  if (!item) return false;
  // Preparing may change whether the item is enabled and may replace it, so the pointer from
  // before is not used again.
  prepareMenu(item->menu);
  item = findMenuItem(menuBar(), atom(name));  // the menu may have been refilled
  if (!item || !isEnabled(*item)) return false;
  chooseMenuItem(item);
  return true;
}

bool pressToolButton(const std::string& name) {
  for (HVToolbar toolbar : allToolbars())
    for (HVToolButton button : toolbar->buttons)
      if (button->name == atom(name)) {
        // The first button of that name decides; a disabled one ends the search.
        if (!button->enabled.holds(true)) return false;
        pressButton(button);
        return true;
      }
  return false;
}

std::optional<int> takeAlertAnswer(Alert& alert) {
  // Logged before the queue is looked at, so unanswered alerts are recorded too. Without an answer
  // the check box stays as it was.
  alertLog.push_back(alert.message);
  const std::optional<AlertAnswer> answer = takeFirst(alertAnswers);
  if (!answer) return std::nullopt;
  alert.checkBox = answer->checkBox;
  return answer->button;
}

std::optional<std::vector<std::string>> takeFileDialogAnswer() { return takeFirst(fileDialogAnswers); }
std::optional<std::string> takePasswordAnswer() { return takeFirst(passwordAnswers); }

}  // namespace viewer
