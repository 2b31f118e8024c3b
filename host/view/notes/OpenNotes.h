// The open pop-ups of the comments on a page view. They lie over the page at their places, follow it when it moves, and
// come and go with the /Open flags in the document. Only those in view have a window.
//
// The note that is typed into is the active one, and its comment is the selection "Annotation". It stays so while the
// keyboard visits a toolbar; it ends with that selection, or when the keyboard goes to the page or to another text.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

class NoteWindow;
class PageView;

class OpenNotes {
 public:
  // The painter draws the pages as the canvas does.
  OpenNotes(GtkFixed* canvas, std::function<void(cairo_t*)> paintPages);
  ~OpenNotes();

  void show(PageView* view);  // null: nothing
  void annotationsChanged(int page);
  // Call this after annotationsChanged(), and when the person has other wishes.
  void update();
  // Call this after the pages have moved, and after each selection while notes follow it.
  void place();
  static bool followSelection();  // the person wants to see those of selected comments only
  // Paints the line from the comment under the pointer to its note.
  void paintConnector(cairo_t* cairo) const;

  size_t count() const { return notes_.size(); }
  NoteWindow* find(PDAnnot comment) const;
  NoteWindow* active() const { return find(active_); }
  void activate(PDAnnot comment);  // its note gets the keyboard, also when notes are hidden
  void deactivate();               // its selection is being cleared
  void keepChanges();
  void pointerIsOnComment(PDAnnot comment);  // null: on none

  // --- For the notes, which may be gone afterwards
  void showTypedIn(PDAnnot comment);  // somebody types there, and wants to see it
  void leave();                       // the keyboard goes back to the page or the list; the comment is selected
  void close(PDAnnot comment);
  void drag(PDAnnot comment, const HVRect& way);  // of each edge, since the drag began
  void drop(PDAnnot comment);
  void pointerIsOnNote(PDAnnot comment, bool isOn);
  void paintBelow(cairo_t* cairo) const { paintPages_(cairo); }

 private:
  struct Note {
    std::unique_ptr<NoteWindow> window;
    int page = 0;
    HVRect rect;                    // on the screen
    std::optional<HVRect> dragged;  // from there
  };
  struct Wanted {
    PDAnnot comment;
    int page;
    HVRect rect;
  };
  const std::vector<PDAnnot>& openOn(int page);
  std::vector<Wanted> wantedNotes();
  void put(Note& note, const HVRect& rect);
  void setPointedAt(PDAnnot comment);
  void endRolloverSoon();
  void beginEditing(PDAnnot comment);
  void watchKeyboard(GtkWidget* formerWindow);
  void keyboardMoved(GtkWidget* target);

  GtkFixed* canvas_;
  const std::function<void(cairo_t*)> paintPages_;
  GtkWidget* window_ = nullptr;
  PageView* view_ = nullptr;
  std::map<int, std::vector<PDAnnot>> open_;  // the comments, by page, for the pages that were looked at
  std::map<PDAnnot, Note> notes_;             // by comment
  PDAnnot active_, pointedAt_;
  PDAnnot rolledOver_;  // its note shows only while the pointer is there
  guint rolloverEnd_ = 0;
  bool isSelecting_ = false;
  bool isFromPanel_ = false;  // the active one was opened there
  bool closesAgain_ = false;  // it was closed, and a panel hides the others: reading it changes nothing in the file
};

}  // namespace viewer
