// Limits the number of points from which the comments of a document are drawn, when they come from strangers: in the
// document, from a file of comments or in a review.
//
// Thousands of comments can share one list of a million points, and each would be drawn from all of them. So there is
// room for as many as a file may have in earnest. What finds none is not drawn, and keeps its points. With an
// appearance it shows, and the pointer finds it in all of its rectangle. So does what lies too far out on its page:
// there is room for no drawing at all.
#pragma once

#include <unordered_set>
#include <utility>

#include "host/pdf/annotations/Annotations.h"

namespace viewer {

class RoomForDrawings {
 public:
  explicit RoomForDrawings(Document& document);

  bool has(PDAnnot annotation);
  void make(PDAnnot annotation);  // from now on it has some
  // Answers true once, after the first comment that does not show.
  bool isNewlyFull() { return std::exchange(isNewlyFull_, false); }
  // Answers true once: whoever shows comments that lie too far out has to say so.
  bool isToTellOfReach() { return !std::exchange(hasToldOfReach_, true); }

 private:
  size_t left_;  // numbers: a point has two
  bool hidesAny_ = false, isNewlyFull_ = false, hasToldOfReach_ = false;
  std::unordered_set<PDAnnot> drawn_;
};

inline constexpr char kSomeAreOutOfReach[] =
    "Some comments lie too far out on their page to be changed here. They can be read and deleted.";
inline constexpr char kSomeAreNotDrawn[] =
    "Some comments have too many points to be drawn. The comments list has them.";

void provideRoomForDrawings();

}  // namespace viewer
