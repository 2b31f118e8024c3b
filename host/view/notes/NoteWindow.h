// The pop-up of a comment as a small note that lies over the page: who wrote it, when, and the text, which can be
// changed. It keeps its size whatever the zoom.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <string>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

// Opens, closes or moves a note. Nobody wants to be asked about that when the document closes.
void changeQuietly(PDAnnot popup, const std::function<void()>& change);

class NoteWindow {
 public:
  // `moved` gets the way that the mouse has dragged it; `isDone` tells the end of the drag.
  using Moved = std::function<void(int dx, int dy, bool isDone)>;
  NoteWindow(HVDoc document, PDAnnot popup, Moved moved);
  ~NoteWindow();  // keeps what was typed
  NoteWindow(const NoteWindow&) = delete;
  NoteWindow& operator=(const NoteWindow&) = delete;

  GtkWidget* widget() const { return frame_; }
  PDAnnot popup() const { return popup_; }
  PDAnnot comment() const { return comment_; }
  GtkTextView* text() const { return GTK_TEXT_VIEW(text_); }
  bool hasFocus() const { return gtk_widget_has_focus(text_); }

  void refresh();      // from the comment
  void takeFocus();    // the caret goes behind the text
  void keepChanges();  // writes them into the comment

 private:
  GtkWidget* newHeader();
  void colour();
  bool isReadOnly() const;
  std::string shownText() const;
  void setText(const std::string& text);
  bool undo(std::vector<std::string>& from, std::vector<std::string>& to);

  gboolean pressed(GdkEventButton* event);
  gboolean dragged(GdkEventMotion* event);
  gboolean released(GdkEventButton* event);
  gboolean closePressed(GdkEventButton* event);
  gboolean typed(GdkEventKey* event);
  gboolean focusCame(GdkEventFocus* event);
  gboolean focusLeft(GdkEventFocus* event);
  void textChanged();

  const HVDoc document_;
  const PDAnnot popup_;
  const PDAnnot comment_;
  const Moved moved_;
  GtkWidget *frame_, *header_, *author_, *date_, *cross_, *text_;
  GtkTextBuffer* buffer_;
  std::string kept_;                        // the text in the comment
  std::string shown_;                       // the text here
  std::vector<std::string> done_, undone_;  // the texts before, since typing began
  enum class Typing { kNothing, kLetters, kErasing } typing_ = Typing::kNothing;
  int startX_ = 0, startY_ = 0;
  bool isDragged_ = false;
  bool isFilling_ = false;
};

}  // namespace viewer
