/*
 * Collects the replies below a comment and moves them with it, within a page or to another one.
 * Both kinds of move draw on one walk through the thread, which takes a test that decides who
 * follows. On the same page the rectangles are written straight into the annotation dictionaries;
 * to another page the replies go through their CPDAnnot, so that the move can be undone.
 */
#include "plugin/model/Replies.h"

#include <iterator>
#include <ranges>

#include "host/api/CoreTool.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/MoxWrites.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/WithinReach.h"
#include "resources/strings/undo.h"

namespace {

bool isMemberOfGroup(PDAnnot annot) {
  const MoxObj kind = Mox::entryValue(PDModel::annotationObject(annot), RT_K);
  return Mox::objectType(kind) == kMoxName && Mox::nameValue(kind) == Group_K;
}

// Parents first. A reply that does not follow keeps those below it.
std::vector<PDAnnot> repliesThatFollow(PDAnnot comment, const auto& follows) {
  const int32_t number = PDModel::annotationPageNumber(comment);
  // A comment that lies on no page has no thread to walk.
  if (number < 0) return {};
  const CSmartPDPage page(CPDDoc(comment), number);
  std::vector<PDAnnot> thread{comment};
  // The list grows while it is read, so it goes by index: push_back would invalidate iterators. A
  // comment with replies A and B, where A1 answers A, gives A, B, A1.
  for (size_t i = 0; i < thread.size(); i++)
    for (int32_t k = 0, count = CoreTool::replyCount(page, thread[i]); k < count; k++)
      if (const PDAnnot reply = CoreTool::replyAtIndex(page, thread[i], k); !isMemberOfGroup(reply) && follows(reply))
        thread.push_back(reply);
  thread.erase(thread.begin());
  return thread;
}

}  // namespace

// Outside a review every reply may go; in one, the rules must count it among the person's own.
bool MayLeavePage(const CPDAnnot& reply) {
  const HVDoc document = HavrView::documentShowing(reply.getDoc());
  return !document || !gCHVReviewRules->isOpenForCollab(document) ||
         gCHVReviewRules->ownAnnots(document, {const_cast<CPDAnnot*>(&reply)});
}

std::vector<PDAnnot> RepliesBelow(PDAnnot comment) {
  return repliesThatFollow(comment, [](PDAnnot) { return true; });
}

void MoveRepliesAlong(PDAnnot comment, const HSFixedRect& before) {
  HSFixedRect now;
  PDModel::annotationRect(comment, &now);
  // Measured at the top left corner, so pulling the right or bottom edge moves no reply. From left
  // 100, top 700 to 110, 690 they shift by 10 and -10.
  const HSFixed dx = HFFixedDifference(now.left, before.left), dy = HFFixedDifference(now.top, before.top);
  if (dx == 0 && dy == 0) return;  // as of each note that gets its icon, in a thread that may have thousands
  for (PDAnnot reply : RepliesBelow(comment)) {
    if (PDModel::annotationSubtype(reply) != Text_K) continue;
    HSFixedRect rect;
    PDModel::annotationRect(reply, &rect);
    // Tested before and after the shift: a rectangle already out of reach has no known place to
    // start from, and the shift may carry another one there.
    const bool isKnown = IsWithinReach(rect);
    HFFixedRectOffset(rect, dx, dy);
    if (!isKnown || !IsWithinReach(rect)) continue;
    // The order in which a PDF rectangle is written, not that of HSFixedRect's use above.
    const HSFixed sides[] = {rect.left, rect.bottom, rect.right, rect.top};
    Mox::putNumbers(PDModel::annotationObject(reply), Rect_K, sides, int32_t(std::size(sides)));
  }
}

std::unique_ptr<CPDUndoableBlock> MoveRepliesToPage(const CPDAnnot& comment, int32_t page, uint32_t trace) {
  const int32_t from = comment.getPage();
  if (from < 0 || page < 0 || page == from || page >= PDModel::countPages(comment.getDoc())) return nullptr;
  const auto follows = [from](PDAnnot annotation) {
    const CPDAnnot* const reply = gCPDAnnotFactory->fromPDAnnot(from, annotation);
    return reply && MayLeavePage(*reply);
  };
  std::unique_ptr<CPDUndoableBlock> step;
  // The last of the thread first: so each has none that would follow it.
  for (PDAnnot annotation : repliesThatFollow(comment.getAnnot(), follows) | std::views::reverse) {
    CPDAnnot* const reply = gCPDAnnotFactory->fromPDAnnot(from, annotation);
    if (!reply) continue;
    // Opened at the first reply that really moves, so no empty step arises. Null therefore also
    // comes back when replies moved without kUndoable.
    if (trace & kUndoable && !step)
      step = std::make_unique<CPDUndoableBlock>(comment.getDoc(), IDS_UNDO_ANNOT_BLOCKMOVE, IDS_REDO_ANNOT_BLOCKMOVE);
    reply->setParam(page_K, page, trace & kUndoable);
  }
  return step;
}
