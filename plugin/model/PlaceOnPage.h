// Where a comment and its pop-up stand in the list of their page: the later ones cover the earlier ones. Whoever takes
// a comment off its page for a while remembers that, and puts it back:
//
//   const PlaceOnPage place = PlaceOnPage::of(*annot);
//   ...
//   place.putBack(*annot);
#pragma once

#include <cstdint>

class CPDAnnot;

struct PlaceOnPage {
  int32_t annot = -1, popup = -1;  // -1: on no page, and later at the end

  static PlaceOnPage of(const CPDAnnot& annot);
  void putBack(CPDAnnot& annot) const;  // on the page where it is now

  // True while a comment leaves the list only to come back to it: nobody deletes it then.
  static bool isChanging();

  friend bool operator==(const PlaceOnPage&, const PlaceOnPage&) = default;
};
