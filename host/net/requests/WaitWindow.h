// The small modal window that tells which server the viewer is waiting for and how much it has sent, with Cancel. It
// shows while this lives. What is typed and clicked elsewhere meanwhile comes afterwards: see host/view/input/Input.cc.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

typedef struct _GtkWidget GtkWidget;

namespace viewer {

class WaitWindow {
 public:
  WaitWindow(
      const std::string& server, std::function<int64_t()> countBytes = [] { return 0; });
  ~WaitWindow();
  WaitWindow(const WaitWindow&) = delete;
  WaitWindow& operator=(const WaitWindow&) = delete;

  bool isCancelled() const { return isCancelled_; }

 private:
  void followPerson();
  void showProgress();

  const std::function<int64_t()> countBytes_;
  GtkWidget *dialog_, *bar_;
  unsigned pulse_;
  int64_t due_ = 0;  // when the person has been there for a moment, in monotonic microseconds
  bool isCancelled_ = false;
};

}  // namespace viewer
