// Somebody who answers the viewer's questions in place of the person at the screen, such as a test.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace viewer {

struct Alert;
class Window;

// If a method answers nothing, the question is put to the person as usual.
class Answerer {
 public:
  virtual ~Answerer() = default;

  // Answers the number of the pressed button. May change the alert's check box.
  virtual std::optional<int> answerAlert(Alert& alert) { return std::nullopt; }
  // Answers the chosen files; an empty list for Cancel.
  virtual std::optional<std::vector<std::string>> chooseFiles() { return std::nullopt; }
  // Works a modal window in place of the person, who never sees it if the answer is true. Unless a button has ended the
  // run by then, it is cancelled.
  virtual bool operate(Window& window) { return false; }
  // Answers the password; an empty one is Cancel.
  virtual std::optional<std::string> givePassword() { return std::nullopt; }
};

inline Answerer gNoAnswers;
inline Answerer* gAnswerer = &gNoAnswers;

}  // namespace viewer
