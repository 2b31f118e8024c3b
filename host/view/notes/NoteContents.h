// Reads what a pop-up note shows of its comment, and writes what is typed there.
#pragma once

#include <gdk/gdk.h>

#include <functional>
#include <string>

#include "host/api/HostTypes.h"
#include "host/text/RichText.h"

namespace viewer {

struct NoteHeading {
  std::string author, date;
  GdkColor color;
};
NoteHeading headingOf(PDAnnot comment);

RichText contentsOf(PDAnnot comment);
bool mayChangeContents(HVDoc document, PDAnnot comment);
// Writes the text with the date, as one step of the document's history. If this fails, the failure ends here.
void writeContents(HVDoc document, PDAnnot comment, const RichText& text);
void leaveContentsToRedo(HVDoc document, PDAnnot comment, RichText text);  // Edit > Redo writes them

// Does a change that opens, closes, moves or makes a pop-up. Nobody wants to be asked about that when the document
// closes.
void changeQuietly(PDAnnot annotation, const std::function<void()>& change);

// Answers where the pop-up of a comment lies, or would lie if it had one.
HSFixedRect popupRectOf(PDAnnot comment);
// Many programs write comments without a pop-up; then it is made.
PDAnnot requiredPopupOf(PDAnnot comment);

}  // namespace viewer
