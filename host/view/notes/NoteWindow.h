// The pop-up of a comment as a small note that lies over the page: who wrote it, when, and the text, which can be
// changed. It is moved by its heading and resized by its lower right corner; OpenNotes decides where it lies.
#pragma once

#include <gtk/gtk.h>

#include <optional>

#include "host/widgets/editor/TextEditor.h"

namespace viewer {

class OpenNotes;

class NoteWindow {
 public:
  // How the person wants notes to look.
  struct Look {
    std::string family;
    double size = 10;
    double zoom = 1;
    double opacity = 1;  // while it has not the keyboard
    friend bool operator==(const Look&, const Look&) = default;
  };

  NoteWindow(OpenNotes& owner, HVDoc document, PDAnnot comment, const Look& look);
  ~NoteWindow();  // keeps what was typed
  NoteWindow(const NoteWindow&) = delete;
  NoteWindow& operator=(const NoteWindow&) = delete;

  GtkWidget* widget() const { return frame_; }
  PDAnnot comment() const { return comment_; }
  TextEditor& editor() const { return *editor_; }
  const GdkColor& edgeColor() const { return edge_; }

  void setLook(const Look& look);
  void refresh();      // from the comment
  void takeFocus();    // the caret goes behind the text
  void keepChanges();  // writes them into the comment
  // Called at the end of an edit: typing that was taken back stays within reach of Edit > Redo.
  void leaveUndoneToRedo();

 private:
  enum class Part { Paper, Heading, CloseButton, Corner };
  GtkWidget* newHeading();
  void showLook();
  void edited();
  void setEdited(bool isEdited);
  void showMenu(GtkWidget* from, int x, int y, bool withText);
  Part partAt(double x, double y) const;
  GdkRectangle closeButton() const;

  gboolean draw(GdkEventExpose* event);
  gboolean letPageThrough(GdkEventExpose* event);
  void textScrolled();
  gboolean pressed(GdkEventButton* event);
  void follow(double x, double y);  // on the screen, while it is dragged
  gboolean moved(GdkEventMotion* event);
  gboolean released(GdkEventButton* event);
  gboolean crossed(GdkEventCrossing* event);
  gboolean toolTipAsked(int x, int y, gboolean byKeyboard, GtkTooltip* tip);
  gboolean windowLeft(GdkEventFocus* event);
  bool isInDocument() const;

  OpenNotes& owner_;
  const HVDoc document_;
  const PDAnnot comment_;
  Look look_;
  GtkWidget *frame_, *heading_, *author_, *date_;
  TextEditor* editor_;
  GdkColor color_ = {}, edge_ = {}, paper_ = {}, headingPaper_ = {}, headingInk_ = {};
  std::optional<RichText> kept_;  // the text in the comment
  int keptLength_ = 0;
  bool isEdited_ = false;  // the editor has another one
  bool isBringingBack_ = false;
  Part hovered_ = Part::Paper;
  std::optional<Part> held_;
  GdkPoint pressedAt_ = {};  // on the screen
};

}  // namespace viewer
