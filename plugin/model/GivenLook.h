// What a comment looks like that another program has drawn, to be put back when an undo takes back the change for which
// it was drawn anew. What our models draw they can draw again, and its forms are given back to the document meanwhile.
#pragma once

#include <array>
#include <optional>

#include "host/api/HostTypes.h"

class CPDAnnot;

class GivenLook {
 public:
  static std::optional<GivenLook> of(const CPDAnnot& comment);  // nothing for what a model has drawn
  void putBack(const CPDAnnot& comment) const;

  // Models tell what they have drawn, and in place of which form of theirs; that may be null.
  static void wasDrawn(MoxObj form, MoxObj before);
  static void forget(PDDoc document);  // it closes

 private:
  std::array<MoxObj, 3> faces_;
  std::array<MoxObj, 3> place_;  // how they lie on the page
};
