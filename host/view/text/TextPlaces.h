// Finds places between the characters of a document's text, and the steps from one to the next that keys take.
//
// Steps follow the order of reading, so that they work in columns and in turned text, and go on over the ends of pages.
#pragma once

#include <optional>

#include "host/pdf/pages/TextSelections.h"

namespace viewer {

enum class TextStep { kCharacter, kWord, kLineEdge, kDocumentEdge };

// Answers the place one step forward or back; at the end of the text, the same place.
TextPlace stepped(Document& document, TextPlace from, TextStep step, bool forward);
// Answers a place in the line before or behind, as near as can be to straight above or below the point.
TextPlace inNextLine(Document& document, TextPlace from, const HSFixedPoint& column, bool forward);

struct TextRange {
  TextPlace begin, end;
};
// Answers the word that the place lies in or touches; an empty range where there is none.
TextRange wordAround(Document& document, TextPlace place);
TextRange lineAround(Document& document, TextPlace place);

// The line that a cursor draws there, in user space. There is none on a page without text.
struct CaretLine {
  HSFixedPoint top, base;
  bool runsLeftwards;  // the text there
};
std::optional<CaretLine> caretLineAt(Document& document, TextPlace place);

}  // namespace viewer
