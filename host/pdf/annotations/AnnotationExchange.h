// Comments on their way from one document into another, through an FDF document or directly.
//
// In FDF a comment names its page by number (/Page) and the comment that it answers by its name.
#pragma once

#include <utility>

#include "host/api/PDModel.h"

namespace viewer {

// While an object of this class lives, it counts how often an import meets another version of the same comment. The
// later one stays.
class ImportConflicts {
 public:
  ImportConflicts() : outer_(std::exchange(current, this)) {}
  ~ImportConflicts() { current = outer_; }
  ImportConflicts(const ImportConflicts&) = delete;
  ImportConflicts& operator=(const ImportConflicts&) = delete;

  int32_t replaced = 0;  // in the document, by a version with other words
  int32_t leftOut = 0;   // of what came
  static inline ImportConflicts* current = nullptr;

 private:
  ImportConflicts* const outer_;
};

// Answers false for parts of the page itself, such as links and fields, and for pop-ups.
bool isComment(PDAnnot annotation);

// Removes the comment first, its pop-up afterwards. Does nothing when the page does not list it.
void removeWithPopup(PDPage page, PDAnnot comment);

void provideAnnotationExchange();

}  // namespace viewer
