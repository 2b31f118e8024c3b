// What a pop-up note reads of its comment, and what it writes there.
#pragma once

#include <gdk/gdk.h>

#include <functional>
#include <string>

#include "host/api/HostTypes.h"
#include "host/text/RichText.h"

namespace viewer {

struct NoteHeading {
  std::string author, date;
  GdkColor colour;
};
NoteHeading headingOf(PDAnnot comment);

RichText contentsOf(PDAnnot comment);
bool mayChangeContents(HVDoc document, PDAnnot comment);
// With the date, as one step of the document's history. A failure ends here.
void writeContents(HVDoc document, PDAnnot comment, const RichText& text);
void leaveContentsToRedo(HVDoc document, PDAnnot comment, RichText text);  // Edit > Redo writes them

// Opens, closes, moves or makes a pop-up. Nobody wants to be asked about that when the document closes.
void changeQuietly(PDAnnot annotation, const std::function<void()>& change);

// Where the pop-up of a comment lies, or would lie if it had one.
HSFixedRect popupRectOf(PDAnnot comment);
// Many programs write comments without one; then it is made.
PDAnnot requiredPopupOf(PDAnnot comment);

}  // namespace viewer
