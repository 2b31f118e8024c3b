// Selected text, of one page or of several.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "host/pdf/pages/PageText.h"

struct PDTextSelectRec {
  struct Part {
    int32_t page;
    std::shared_ptr<const viewer::PageText> text;
    std::vector<PDTextSelectRange> ranges;  // in text order
  };
  std::vector<Part> parts;  // pages ascend
};

namespace viewer {

// A place in the text of a document, as a person points at it.
struct TextPoint {
  int32_t page;
  HSFixedPoint point;  // user space
};

// A place between two characters. Places compare as they come in the text.
struct TextPlace {
  int32_t page, position;
  auto operator<=>(const TextPlace&) const = default;
};
TextPlace placeNear(Document& document, const TextPoint& at);
// Answers the end of a selection that begins at the start: in slanted text, such as a watermark, only if the start is
// there, too.
TextPlace placeNear(Document& document, const TextPoint& at, const TextPlace& start);
// Answers the start and the end of a selection. One that lies in a gap between two columns belongs to the column of the
// other.
std::pair<TextPlace, TextPlace> placesNear(Document& document, const TextPoint& from, const TextPoint& to);

using OwnedTextSelection = std::unique_ptr<PDTextSelectRec>;

// Selects the text from one place to the other, in whichever order. PDModel::destroyTextSelection ends the selection.
// `goesOn` hears before each page how many are done; when it answers false, this raises an error without a message.
using PagesGoOn = std::function<bool(int32_t done, int32_t pages)>;
PDTextSelect selectText(Document& document, TextPlace from, TextPlace to, const PagesGoOn& goesOn = nullptr);
inline PDTextSelect selectText(Document& document, const TextPoint& from, const TextPoint& to) {
  const auto [start, end] = placesNear(document, from, to);
  return selectText(document, start, end);
}
// Selects the words that lie in the rectangle; null when there are none.
PDTextSelect selectWordsIn(Document& document, int32_t page, const HSFixedRect& rect);

// Lines end in \r\n, also between pages and between the lines of a column.
std::u16string textOfSelection(const PDTextSelectRec& selection);

void provideTextSelections();

}  // namespace viewer
