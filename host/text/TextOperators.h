// Writes laid-out lines as operators of a content stream.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/text/DocumentFonts.h"
#include "host/text/TextLayout.h"

namespace viewer {

// For each font, the glyphs that were used.
using FontUses = std::map<DocumentFont*, std::set<uint32_t>>;

// A resource that the operators name.
struct TextResource {
  const char* kind;  // "Font", "XObject"
  HSAtom name;
  MoxObj object;
};
std::vector<TextResource> resourcesOf(const FontUses& uses);
void addTo(QPDFObjectHandle resources, const FontUses& uses);

// The first line's top left corner goes to that point. The operators are pure ASCII, and leave the graphics state as it
// was. Empty when nothing shows.
std::string operatorsOf(const std::vector<TextLine>& lines, double left, double top, DocumentFonts& fonts,
                        FontUses& uses);

}  // namespace viewer
