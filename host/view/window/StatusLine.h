// What a window has to say: messages, the progress of long work, and the measures of what is dragged.
//
// The line lies over an edge of pages and panel while there is something to say. So it needs no room, and nothing moves
// when a drag begins. Mouse and wheel reach what it covers, and it gives way to what the person works at.
#pragma once

#include <gtk/gtk.h>

#include <string>

#include "host/view/window/ProgressLine.h"

namespace viewer {

class StatusLine {
 public:
  StatusLine();
  ~StatusLine();
  StatusLine(const StatusLine&) = delete;
  StatusLine& operator=(const StatusLine&) = delete;

  GtkWidget* widget() const { return room_; }  // as large as the room over whose edges the line lies
  ProgressLine& progress() { return progress_; }

  void showMessage(const std::string& text, bool isError);
  void hideMessage() { gtk_widget_hide(message_); }
  // Somebody clicks, types or scrolls: the message goes, unless there was no time yet to read it.
  void personGoesOn();

  void showMeasures(const std::string& text);

  bool isShown() const { return gtk_widget_get_visible(line_); }
  void giveWayTo(int height);  // from the top of the room
  void giveWayToPointer();
  void raise();  // above the pages, which may have got their place on the screen after it

 private:
  void followParts(GParamSpec*);
  void messageAppears();

  ProgressLine progress_;
  GtkWidget* const message_;
  GtkWidget* const measures_;
  GtkWidget* const line_;
  GtkWidget* const room_;
  guint timer_ = 0;
  bool isError_ = false;
  gint64 readBy_ = 0;  // monotonic time
};

}  // namespace viewer
