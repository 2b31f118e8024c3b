/*
 * Holds the answers in one queue for each kind of question and hands them out through a single
 * Answerer, oldest first. An empty queue gives nullopt. The queues belong to the whole program and
 * nothing here clears them between tests, so an unused answer goes to the next question of its
 * kind. The two press functions look up a control by name and act only if it is enabled.
 */
#include "tests/support/QueuedAnswers.h"

#include <deque>

#include "host/core/HostStart.h"
#include "host/view/menus/Menus.h"
#include "host/view/menus/Toolbars.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Answerer.h"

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

template <class Answer>
std::optional<Answer> takeFirst(std::deque<Answer>& answers) {
  if (answers.empty()) return std::nullopt;
  Answer first = std::move(answers.front());
  answers.pop_front();
  return first;
}

class Queues : public Answerer {
  std::optional<int> answerAlert(Alert& alert) override {
    alertLog.push_back(alert.message);
    const std::optional<AlertAnswer> answer = takeFirst(alertAnswers);
    if (!answer) return std::nullopt;
    // The return value carries only the button, so the state of the check box goes back through
    // the alert.
    alert.checkBox = answer->checkBox;
    return answer->button;
  }
  std::optional<std::vector<std::string>> chooseFiles() override { return takeFirst(fileDialogAnswers); }
  std::optional<std::string> givePassword() override { return takeFirst(passwordAnswers); }
};

}  // namespace

void answerFromQueues() {
  // Static, since gAnswerer keeps the address after this call returns.
  static Queues queues;
  gAnswerer = &queues;
}

void answerNextAlert(int button, bool checkBox) { alertAnswers.push_back({button, checkBox}); }
std::vector<std::string> takeAlertLog() { return std::exchange(alertLog, {}); }
void answerNextFileDialog(std::vector<std::string> paths) { fileDialogAnswers.push_back(std::move(paths)); }
void answerNextPassword(std::string password) { passwordAnswers.push_back(std::move(password)); }

bool pressMenuItem(const std::string& name) {
  HVMenuItem item = findMenuItem(menuBar(), atom(name));
  if (!item) return false;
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
        // The first button of that name decides: if it is disabled, the search ends here.
        if (!button->enabled.holds(true)) return false;
        pressButton(button);
        return true;
      }
  return false;
}

}  // namespace viewer
