/*
 * Makes, refreshes and deletes comments on behalf of a feed. CanMakeComment is the gate for making
 * and refreshing alike. New comments go through two passes: all of them are made first, and only
 * then does finish set locks and missing reply links, because a reply may come before its parent.
 */
#include "plugin/feeds/comments/ReceivedComments.h"

#include <algorithm>
#include <cmath>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/WithinReach.h"

namespace {

// A value that is no list passes, so an absent property does not fail the check.
template <class Test>
bool allOf(const CAgg& list, Test test) {
  const CAgg::Vector* elements = list.getIf<CAgg::kVector>();
  return !elements || std::ranges::all_of(*elements, test);
}

std::size_t lengthOf(const CAgg& list) {
  const CAgg::Vector* elements = list.getIf<CAgg::kVector>();
  return elements ? elements->size() : 0;
}

// Whether the numbers fit, with room for what is drawn round a place, such as the ends of lines.
bool fitsFixed(const CAgg& value) {
  // A 16.16 fixed number ends just below 32,768, which leaves about 768 units beyond this limit.
  constexpr double kFurthest = 32'000;
  const double* number = value.getIf<CAgg::kDouble>();
  // Lists are searched to any depth. NaN fails the comparison and is refused.
  return number ? std::abs(*number) <= kFurthest : allOf(value, fitsFixed);
}

bool isPoint(const CAgg& value) { return value.getType() == CAgg::kFixedPoint || lengthOf(value) == 2; }
bool arePoints(const CAgg& list) { return allOf(list, isPoint); }

// The model leaves the lock to the user's dialog.
void setLock(const CPDAnnot& comment, bool isLocked) {
  const PDAnnot annot = comment.getAnnot();
  const uint32_t before = PDModel::annotationFlags(annot);
  const auto flags = int32_t(isLocked ? before | kAnnotLocked : before & ~kAnnotLocked);
  if (flags == int32_t(before)) return;
  Mox::putEntry(PDModel::annotationObject(annot), F_K,
                Mox::newInteger(PDModel::objectStore(comment.getDoc()), false, flags));
}

void finish(CPDAnnot& comment, const CAgg& record) {
  const bool isLocked = record[lock_K].toHSBool();
  // A record that does not mention the lock leaves the flag as it is.
  if (record.has(lock_K)) setLock(comment, isLocked);
  // If reply B came before its parent A, B could not be linked when it was made; now that A
  // exists, the link is set.
  if (isLocked || (!record[inReplyTo_K].toEStr().isEmpty() && !comment.isInReplyTo()))
    comment.setParams(CAgg::HSAtomMap{{inReplyTo_K, record[inReplyTo_K]}, {refType_K, record[refType_K]}}, kNoTrace);
}

// Under another name it would come again with every merge.
bool isNameTaken(PDDoc document, const CAgg& record) {
  const CEStr name = record[name_K].toEStr();
  return !name.isEmpty() && CPDAnnotMgr::nameExists(document, record[page_K].toHSInt32(), name);
}

}  // namespace

bool CanMakeComment(const CAgg& record, int32_t pageCount) {
  const CAgg::HSAtomMap* properties = record.getIf<CAgg::kHSAtomMap>();
  const int32_t page = record[page_K].toHSInt32();
  // Four numbers make two points and six make three, while five would leave a point half given. An
  // absent callout counts as 0 and passes.
  const std::size_t calloutNumbers = lengthOf(record[callout_K]);
  return properties && page >= 0 && page < pageCount &&
         std::ranges::all_of(*properties, [](const auto& property) { return fitsFixed(property.second); }) &&
         arePoints(record[points_K]) && allOf(record[gestures_K], arePoints) &&
         (calloutNumbers <= 4 || calloutNumbers == 6);
}

std::vector<CPDAnnot*> AddReceivedComments(PDDoc document, const CAgg::Vector& records) {
  // Handles are looked up anew, since an observer of one comment may delete another.
  std::vector<std::pair<PDAnnot, const CAgg*>> made;
  for (const CAgg& record : records) {
    // The name is checked just before each comment is made, so of two records with the same page
    // and name in one batch only the first is made.
    if (!CanMakeComment(record, PDModel::countPages(document)) || isNameTaken(document, record)) continue;
    guarded([&] {
      const CPDAnnot* const comment = gCPDAnnotFactory->newAnnot(document, record, kNoTrace);
      if (!comment) return;
      HVUndoForgets(*comment);  // an earlier version was deleted here
      made.emplace_back(comment->getAnnot(), &record);
    });
  }
  for (const auto& [annot, record] : made)
    if (CPDAnnot* comment = knownComment(annot)) finish(*comment, *record);

  // Collected in a pass of its own, since finishing one comment may have ended another that was
  // already done.
  std::vector<CPDAnnot*> comments;
  for (const auto& [annot, record] : made)
    if (CPDAnnot* comment = knownComment(annot)) comments.push_back(comment);
  return comments;
}

void RefreshReceivedComment(CPDAnnot& comment, const CAgg& record) {
  if (!CanMakeComment(record, PDModel::countPages(comment.getDoc())) || !IsWithinReach(comment.getAnnot())) return;
  const PDAnnot annot = comment.getAnnot();
  CAgg changes = record;
  changes.remove(popupOpen_K);  // whoever reads the note here goes on reading
  HVUndoForgets(comment);
  guarded([&] {
    comment.setParams(std::move(changes), kNoTrace);
    // After setParams `comment` may be gone, so only the handle taken beforehand is used to find
    // it.
    if (CPDAnnot* refreshed = knownComment(annot)) finish(*refreshed, record);
  });
}

void RemoveDeletedComment(CPDAnnot& comment) {
  // Undo has to forget the comment while it still exists.
  HVUndoForgets(comment);
  comment.destroy(false);
}
