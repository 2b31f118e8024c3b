// Shows, in the line below the pages, what a long operation is doing, and how far it is.
#pragma once

#include <gtk/gtk.h>

#include <string>

#include "host/api/ProgressMonitor.h"

namespace viewer {

class ProgressLine {
 public:
  ProgressLine();
  GtkWidget* widget() const { return box_; }  // hidden while nothing goes on

  // Operations may lie in each other; the line shows until the outermost ends.
  void begin();
  void end();
  void setText(const std::string& text);
  void setDuration(int32_t duration);
  void setValue(int32_t value);
  int32_t duration() const { return duration_; }
  int32_t value() const { return value_; }

 private:
  void show();

  GtkWidget* box_;
  GtkWidget* label_;
  GtkWidget* bar_;
  int depth_ = 0;
  int32_t duration_ = 0, value_ = 0;
  gint64 nextShowing_ = 0;
};

void provideProgress();

}  // namespace viewer
