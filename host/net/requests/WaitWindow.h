// The small modal window that tells which server the viewer is waiting for, with Cancel. It shows while this lives.
#pragma once

#include <string>

typedef struct _GtkWidget GtkWidget;

namespace viewer {

class WaitWindow {
 public:
  explicit WaitWindow(const std::string& server);
  ~WaitWindow();
  WaitWindow(const WaitWindow&) = delete;
  WaitWindow& operator=(const WaitWindow&) = delete;

  bool isCancelled() const { return isCancelled_; }

 private:
  GtkWidget* dialog_;
  unsigned pulse_;
  bool isCancelled_ = false;
};

}  // namespace viewer
