/*
 * Collects the replies to each listed comment that is deleted and, once the viewer is idle, counts
 * those that the filter now hides and tells the user. didPerformUndoable gathers them in left_
 * during the deletion; tellProc then hands over to tell, which empties the set. One object does
 * this from HiddenRepliesInit until HiddenRepliesTerm, and gCPDAnnotFactory has to exist at both
 * ends.
 */
#include "plugin/ui/filter/HiddenReplies.h"

#include <algorithm>
#include <memory>
#include <set>
#include <utility>

#include "host/api/CoreTool.h"
#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/Collaboration.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/Replies.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/filter-menu.h"

namespace {

bool isListed(CPDAnnot* annot) { return annot && gCPDAnnotFilter->should(CPDFilterCategory::kFilterList, annot); }

// States are hidden notes, which nobody misses.
bool isReply(PDAnnot annotation) { return !(PDModel::annotationFlags(annotation) & kAnnotHidden); }

class HiddenReplies : public CPDAnnotFactoryObserver {
 public:
  HiddenReplies() { gCPDAnnotFactory->addObserver(this); }
  ~HiddenReplies() override {
    gCPDAnnotFactory->removeObserver(this);
    // An idle call may still be waiting, and would reach an object that is gone.
    HavrView::unregisterIdle(&tellProc, this);
  }

 private:
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg*, const CAgg*) override {
    if (type != kDeleted || annot->getPage() < 0) return;
    const CSmartPDPage page = annot->getPDPage();
    const int32_t count = CoreTool::replyCount(page, annot->getAnnot());
    // Replies to a comment that was hidden itself were hidden before, so there is nothing new to
    // tell about them.
    if (count == 0 || !isListed(annot)) return;  // the filter looks through the whole thread above it
    for (int32_t i = 0; i < count; i++)
      if (const PDAnnot reply = CoreTool::replyAtIndex(page, annot->getAnnot(), i); isReply(reply)) left_.insert(reply);
    if (!left_.empty()) HavrView::registerIdle(&tellProc, this, 0);
  }

  // Runs when the viewer is idle: by then others of the same deletion have gone, too.
  void tell() {
    HVDoc document;
    std::ptrdiff_t count = 0;
    // Takes the set over whole, so that left_ is empty for the next deletion.
    for (const PDAnnot reply : std::exchange(left_, {})) {
      CPDAnnot* const annot = knownComment(reply);
      if (!annot || isListed(annot)) continue;
      document = HavrView::documentShowing(annot->getDoc());
      // What hangs below a hidden reply counts with it, but not the states: with two replies and
      // one state below, it adds 1 + 2 = 3.
      count += 1 + std::ranges::count_if(RepliesBelow(reply), &isReply);
    }
    if (!document || count == 0) return;
    CHSText news = miGetZString(count == 1 ? IDS_FILTER_REPLY_STAYS : IDS_FILTER_REPLIES_STAY);
    news.replace("{nReplies}", CHSText(count));
    HavrViewUserInterface::tellInPassing(document, news.get(), false);
  }
  static void tellProc(void* self) {
    HavrView::unregisterIdle(&tellProc, self);
    static_cast<HiddenReplies*>(self)->tell();
  }

  std::set<PDAnnot> left_;
};

std::unique_ptr<HiddenReplies> gHiddenReplies;

}  // namespace

void HiddenRepliesInit() { gHiddenReplies = std::make_unique<HiddenReplies>(); }
void HiddenRepliesTerm() { gHiddenReplies.reset(); }
