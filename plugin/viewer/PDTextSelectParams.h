// What the text-markup tools and redaction make of a selected text: the quadrilaterals to mark, line by
// line, and the text itself.
#pragma once

#include <vector>

#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/values/CAgg.h"

FixedQuadVector PDTextSelectToFixedQuadVector(PDTextSelect selection);         // one a word, as the host gives them
FixedQuadVector PDTextSelectToGlommedFixedQuadVector(PDTextSelect selection);  // one a line or a piece of one

// Line ends become "\r". After a failure of the host it is the text up to there.
CEStr PDTextSelectToEStr(PDTextSelect selection);

// The properties of one new annotation for each page that the selection touches, in the order of the
// pages: "quads" and "page"; "contents" and "TargetText" (the ranges of its words) where asked for.
std::vector<CAgg> markupParamsFromPDTextSelect(PDTextSelect selection, bool withContents, bool withTargetText);
