/*
 * Answers questions about wrapping and width for one plain text at a time. Each function converts
 * the text to UTF-16, builds a traverser over the result and passes the question on, so nothing is
 * kept from one call to the next.
 */
#include "plugin/richtext/flow/EStrWrap.h"

namespace {

// A traverser over a text of its own.
class Traversed {
 public:
  Traversed(const CEStr& text, PDFont font) : units_(text.utf16()), traverser_(units_, font) {}
  CStringTraverser* operator->() { return &traverser_; }

 private:
  // Members are built in the order of their declaration, and the traverser is built from this
  // string, so it has to stay in front.
  std::u16string units_;
  CStringTraverser traverser_;
};

}  // namespace

int32_t EStrWrap(const CEStr& text, PDFont font, HSFixed width, std::vector<CEStr>& lines, int32_t maxLines) {
  Traversed traversed(text, font);
  std::vector<std::u16string_view> wrapped;
  const int32_t count = traversed->wrap(&wrapped, width, maxLines);
  for (const std::u16string_view& line : wrapped) {
    CEStr& added = lines.emplace_back(line);
    // Comparing addresses finds the last line, which gets no line feed because none follows it.
    if (&line != &wrapped.back() && !line.ends_with(u'\r')) added += std::u16string_view(u"\n");
  }
  return count;
}

HSFixed EStrMeasure(const CEStr& text, PDFont font, bool includeTrailing) {
  return Traversed(text, font)->measure(includeTrailing);
}

HSFixed EStrGetOffsetFromIndexToEnd(const CEStr& text, PDFont font, int32_t index, bool includeTrailing) {
  return Traversed(text, font)->measureToEnd(index, includeTrailing);
}

TextPosition EStrGetOffsetFromIndex(const CEStr& text, PDFont font, int32_t index, bool includeTrailing) {
  return Traversed(text, font)->offsetFromIndex(index, includeTrailing);
}

TextPosition EStrGetIndexFromOffset(const CEStr& text, PDFont font, HSFixed offset) {
  return Traversed(text, font)->indexFromOffset(offset);
}
