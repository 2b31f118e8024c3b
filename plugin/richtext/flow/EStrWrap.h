// Wrapping and measuring a plain text in one font with one call.
//
// Widths and offsets are parts of the font size: one em is kFixedOne. Indexes count UTF-16 units. A null font makes
// every character one em wide.
//
// Nothing in Marqel calls these but richtext/flow: CLayout wraps plain texts with a CStringTraverser of its own
// (richtext/wrap/CStringTraverser.h).
#pragma once

#include <cstdint>
#include <vector>

#include "plugin/core/text/CEStr.h"
#include "plugin/richtext/wrap/CStringTraverser.h"

// Appends the lines and answers their number; at most maxLines, 0 for all. A line that ended for want of room ends in
// a line feed; one that the text ended keeps its carriage return.
int32_t EStrWrap(const CEStr& text, PDFont font, HSFixed width, std::vector<CEStr>& lines, int32_t maxLines = 0);

HSFixed EStrMeasure(const CEStr& text, PDFont font, bool includeTrailing);  // white space at the end, too
HSFixed EStrGetOffsetFromIndexToEnd(const CEStr& text, PDFont font, int32_t index, bool includeTrailing);
TextPosition EStrGetOffsetFromIndex(const CEStr& text, PDFont font, int32_t index, bool includeTrailing);
TextPosition EStrGetIndexFromOffset(const CEStr& text, PDFont font, HSFixed offset);
