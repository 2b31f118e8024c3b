// Styled text as lines that CLayout draws: rich contents wrapped to the width of their box.
//
//   std::vector<RichTextLine> lines = FlowRichText(records, document, HFFixedDifference(box.right, box.left));
//   std::size_t first = 0;
//   layout.renderRichText(box, lines, first);
//
// Nothing in Marqel calls these: the viewer lays out text boxes (CLayout::flowComplexRichText).
#pragma once

#include <cstdint>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/richtext/flow/RichTextLine.h"

class CRichTextRunVector;

// Runs that name no font get one that suits them. At most that many lines, 0 for all of them.
std::vector<RichTextLine> FlowRichText(const std::vector<CAgg>& records, MoxDoc document, HSFixed width,
                                       int32_t maxLines = 0);
RichTextLine LineForLayout(const CRichTextRunVector& line);  // as it is, however wide
