// The words of a text, for carets that jump and for whoever counts or selects words. Indexes count UTF-16 units.
//
// Nothing in Marqel calls these: texts are edited in views of the viewer (ui/framework/views/CHVTextEditView.h).
#pragma once

#include <cstdint>
#include <vector>

#include "plugin/core/text/CEStr.h"
#include "plugin/richtext/wrap/CStringTraverser.h"

class CWordFinder {
 public:
  explicit CWordFinder(const CStringTraverser& traverser) : traverser_(traverser) {}

  // Where a word begins or ends, spaces at the start of the text left out. Letters with hyphens, digits and full
  // stops between them are one word; "x." is followed by a boundary in front of the full stop's letter.
  std::vector<int32_t> getWordBreaks() const;

 private:
  static bool isWordBoundary(CClass before, CClass after);
  static bool isTerminal(CClass c) { return c == CClass::kIS; }  // may end a sentence

  const CStringTraverser& traverser_;
};

std::vector<int32_t> EStrGetWordBreaks(const CEStr& text, PDFont font);

int32_t EStrFindPreviousBreak(const CEStr& text, int32_t index);  // where the word at or before the index begins
int32_t EStrFindNextBreak(const CEStr& text, int32_t index);      // where the word at or after it ends
