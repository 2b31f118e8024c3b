// Shows the edit of a text on the page: draws it over the page in place of the annotation, and turns keys, input
// methods and the mouse into calls of its session.
#pragma once

#include <gtk/gtk.h>

#include "host/text/EditSessions.h"
#include "host/view/page/PageArea.h"

namespace viewer {

class EditControl : public EditScreen {
 public:
  EditControl(EditSession& session, PageArea& area);
  ~EditControl() override;
  EditControl(const EditControl&) = delete;
  EditControl& operator=(const EditControl&) = delete;

  static EditControl* of(HVPageView view);  // null when nothing is edited there

  bool isAt(int x, int y) const;
  HVRect caretRect() const;
  // Places the caret, or selects: with the mouse held, by words, by paragraphs. Returns when the mouse is released.
  void press(int x, int y, int clicks, bool extends);
  // Answers false when the key is for somebody else. Afterwards the edit may have ended.
  bool type(GdkEventKey* event);
  void paint(const HVRect& update);

  void textChanged(double top, double bottom) override;
  void boxChanged(const HSFixedRect& before) override;
  void caretMoved() override;
  void finishCharacter() override;
  void editEnds() override;

 private:
  struct Point {
    double x, y;
  };
  cairo_matrix_t textToDevice() const;
  Point toText(int x, int y) const;
  HVRect deviceRect(const HSFixedRect& userRect) const;
  HVRect deviceRect(double left, double top, double right, double bottom) const;

  void paintBackground(cairo_t* cairo);
  void paintText(cairo_t* cairo);
  void paintArrows(cairo_t* cairo) const;
  void showCaret();
  gboolean released(GdkEventKey* event);
  gboolean focusChanged(GdkEventFocus* event);
  void committed(gchar* text);
  void unfinishedChanged();
  bool doCommand(guint key, bool shift);
  void paste();
  size_t sideOfSelection(bool right) const;
  bool move(uint16_t key, uint16_t modifiers);
  bool change(uint16_t key, uint16_t modifiers);

  EditSession& session_;
  PageArea& area_;
  const HVPageView view_;
  const int page_;
  GtkWidget* canvas_;
  GtkIMContext* inputMethod_;
  guint blinking_ = 0, focusCheck_ = 0;
  bool isCaretShown_ = true;
  bool isEnding_ = false;
  HVRect lastCaret_;

  struct Background {
    MoxObj form;
    double scale = 0;
    HVRect place;  // from the corner of the page
    Surface picture;
  };
  Background background_;
};

}  // namespace viewer
