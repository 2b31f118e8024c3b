// Comments on their way from one document into another, through an FDF document or directly.
//
// In FDF a comment names its page by number (/Page) and the comment that it answers by its name.
#pragma once

#include <utility>

#include "host/api/PDModel.h"

namespace viewer {

class Document;

// While one lives, it counts how often an import into its document meets another version of the same comment. The later
// one stays. In a review, a new comment may keep the words of the other.
class ImportConflicts {
 public:
  explicit ImportConflicts(PDDoc document) : document_(document), outer_(std::exchange(latest, this)) {}
  ~ImportConflicts() { latest = outer_; }
  ImportConflicts(const ImportConflicts&) = delete;
  ImportConflicts& operator=(const ImportConflicts&) = delete;

  int32_t replaced = 0;  // in the document, by a version with other words
  int32_t leftOut = 0;   // of what came
  int32_t known = 0;     // came as they are in the document, or with words that a review has
  int32_t kept = 0;      // words of others, in new comments

  // Null when nobody counts.
  static ImportConflicts* of(PDDoc document) {
    ImportConflicts* found = latest;
    while (found && found->document_ != document) found = found->outer_;
    return found;
  }

 private:
  static inline ImportConflicts* latest = nullptr;
  const PDDoc document_;
  ImportConflicts* const outer_;  // other documents may take comments during a long import
};

// Answers false for parts of the page itself, such as links and fields, and for pop-ups.
bool isComment(PDAnnot annotation);
int32_t countComments(Document& document, int32_t firstPage = 0);

// Removes the comment first, its pop-up afterwards. Does nothing when the page does not list it.
void removeWithPopup(PDPage page, PDAnnot comment);

void provideAnnotationExchange();

}  // namespace viewer
