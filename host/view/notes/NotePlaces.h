// Finds out where a pop-up note lies on the screen, and the rectangle in the file that says so.
#pragma once

#include "host/view/page/PageView.h"

namespace viewer {

struct NoteRules {
  double zoom = 1;          // of the note itself; 1 unless notes follow the page's
  bool staysInView = true;  // as long as its comment is
};

// The top left corner follows the page. A note is wholly within the width of the view, for files often have pop-ups
// beside the page; the icon that it belongs to stays in sight then.
HVRect placeOfNote(PageView& view, int page, PDAnnot comment, const NoteRules& rules);
// Makes the rectangle neither too small to read nor larger than the view.
HVRect withSizeOfNote(const PageView& view, HVRect rect);
HSFixedRect popupRectAt(const PageView& view, int page, const HVRect& rect, const NoteRules& rules);

HVRect placeOfComment(PageView& view, int page, PDAnnot comment);

}  // namespace viewer
