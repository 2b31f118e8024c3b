// Shows what a new comment would be tied to when comments move on to another version of the document: while the note or
// attachment tool hovers, the word or structure element under the pointer gets a dashed outline.
#pragma once

#include <cstdint>
#include <vector>

#include "host/api/HostTypes.h"

namespace MigrationUI {

// A word, a structure element, both, or nothing. Boxes are in the user space of their pages.
struct Anchor {
  enum Kind { kNone, kWord, kStructureElement };
  struct Box {
    int32_t page;
    HSFixedRect rect;
  };

  Kind kind = kNone;
  MoxObj element = {};
  int32_t wordPage = -1;
  std::vector<HSFixedQuad> wordQuads = {};
};

// Whoever migrates comments knows their anchors, and registers how to find them. Until then there are none.
struct AnchorFinder {
  Anchor (*findSourceContext)(PDDoc document, int32_t page, HSFixedPoint point, HSAtom subtype) = nullptr;
  std::vector<Anchor::Box> (*getBBoxesFromStructureElement)(PDDoc document, MoxObj element, int32_t firstPage,
                                                            int32_t lastPage) = nullptr;
  HSAtom (*getStructureType)(MoxObj element) = nullptr;
};
void registerAnchorFinder(const AnchorFinder& finder);

// Called from a tool's adjustCursor; the subtype is that of the comments that it makes.
void trackStructuralContext(HVPageView pageView, int32_t x, int32_t y, HSAtom subtype);

void init();
void term();

}  // namespace MigrationUI
