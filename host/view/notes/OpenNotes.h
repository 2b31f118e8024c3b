// The open pop-ups of the comments on a page view. They lie over the page at their places, follow it when it moves, and
// come and go with the /Open flags in the document.
#pragma once

#include <gtk/gtk.h>

#include <map>
#include <memory>
#include <vector>

#include "host/view/notes/NoteWindow.h"
#include "host/view/page/PageView.h"

namespace viewer {

class OpenNotes {
 public:
  explicit OpenNotes(GtkFixed* canvas) : canvas_(canvas) {}

  void show(PageView* view);  // null: nothing
  void annotationsChanged(int page);
  // Makes and removes what has changed; after annotationsChanged().
  void update();
  // After the pages have moved.
  void place();

  NoteWindow* find(PDAnnot popup) const;
  NoteWindow* active() const;  // the one that is being typed into, or null
  void keepChanges();

 private:
  struct Note {
    std::unique_ptr<NoteWindow> window;
    int page;
    HVRect rect;  // on the screen
  };
  const std::vector<PDAnnot>& openOn(int page);
  HVRect placeOf(const Note& note) const;
  void move(PDAnnot popup, int dx, int dy, bool isDone);
  void put(Note& note, const HVRect& rect);

  GtkFixed* canvas_;
  PageView* view_ = nullptr;
  std::map<int, std::vector<PDAnnot>> open_;  // by page, for those that were looked at
  std::map<PDAnnot, Note> notes_;
};

}  // namespace viewer
