/*
 * Runs one step of the history and then scrolls to what it has changed, if none of that is in
 * sight. A ChangedComments object listens to the notifications about annotations during the step
 * and notes the page and rectangle of each comment concerned. It must exist before the step
 * begins, as removed comments can be measured only before they go. The notes are turned into
 * places on the screen only afterwards, when the view is known to be still there.
 */
#include "host/view/comments/HistorySteps.h"

#include <vector>

#include "host/api/viewer/BusyPointer.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

// While this lives, it notes which comments come, change and go. When they are many, the pointer is busy.
class ChangedComments {
 public:
  explicit ChangedComments(PDDoc document) : document_(documentOf(document)) {
    // The object registers its own address, so it cannot be copied, and the destructor has to name
    // the same three procedures and the same address again.
    Notifications::annotationWasAdded.listen(nullptr, &wasAdded, this);
    Notifications::annotationWillBeRemoved.listen(nullptr, &willBeRemoved, this);
    Notifications::annotationDidChange.listen(nullptr, &didChange, this);
  }
  ~ChangedComments() {
    Notifications::annotationWasAdded.stopListening(nullptr, &wasAdded, this);
    Notifications::annotationWillBeRemoved.stopListening(nullptr, &willBeRemoved, this);
    Notifications::annotationDidChange.stopListening(nullptr, &didChange, this);
  }
  ChangedComments(const ChangedComments&) = delete;
  ChangedComments& operator=(const ChangedComments&) = delete;

  void bringIntoView(PageView& view) {
    for (Change& change : changes_) {
      // Comments that still exist are measured again, because later changes in the same step may
      // have moved them. Removed ones keep the place that was noted.
      if (pageOfComment(change.comment) >= 0) change = changeOf(change.comment);
      if (isInSight(view, onScreen(view, change))) return;
    }
    // Reached only when no change is in sight; then the first one noted is shown, not the nearest.
    if (!changes_.empty()) view.showRect(changes_.front().page, onScreen(view, changes_.front()));
  }

 private:
  struct Change {
    PDAnnot comment;
    int page;
    // In page coordinates, so it stays right when the view scrolls or zooms.
    HSFixedRect rect;
  };

  static void wasAdded(PDPage, PDAnnot annotation, int32_t, void* self) { note(self, annotation); }
  static void willBeRemoved(PDPage page, int32_t index, void* self) { note(self, PDModel::annotationAt(page, index)); }
  static void didChange(PDAnnot annotation, HSAtom, int32_t, void* self) { note(self, annotation); }

  static void note(void* data, PDAnnot annotation) {
    auto& self = *static_cast<ChangedComments*>(data);
    // Called for every notification, also for those that are not noted below, because each is a
    // sign of work going on.
    self.busy_.goesOn();
    // Only the last entry is compared, which keeps this quick: changes to A, A, B, A leave the
    // three entries A, B, A. A comment that is noted twice does no harm to the result.
    const bool isKnown = !self.changes_.empty() && self.changes_.back().comment == annotation;
    if (isKnown || pageOfComment(annotation) < 0 || subtypeOf(annotation) == atom("Popup")) return;
    self.changes_.push_back(self.changeOf(annotation));
  }

  // A reply shows with the comment that its thread began with.
  Change changeOf(PDAnnot comment) const {
    // The page must be valid here; both callers have checked that it is not negative.
    const int page = pageOfComment(comment);
    PageAnnotations& onPage = document_.part<Annotations>().ofPage(document_.part<PageList>().at(page));
    return {comment, page, annotationRectOf(onPage.threads.rootOf(comment))};
  }

  static HVRect onScreen(PageView& view, const Change& change) {
    const OnPage onItsPage(view, change.page);
    HVRect rect;
    HavrView::rectToDevice(view.handle(), &change.rect, &rect);
    return rect;
  }
  static bool isInSight(const PageView& view, const HVRect& rect) {
    return rect.right > 0 && rect.bottom > 0 && rect.left < view.width() && rect.top < view.height();
  }

  Document& document_;
  std::vector<Change> changes_;
  BusyPointer busy_;
};

void stepInView(HVDoc handle, bool (UndoHistory::*step)()) {
  const ShownDocument* const shown = findShown(handle);
  // If the document is not shown or not live, the step itself is not done either.
  if (!shown || !shown->isLive()) return;
  ChangedComments changed(shown->document());
  (UndoHistory::of(handle).*step)();
  // Handlers that run during the step may close the document, so it is looked up again. Scrolling
  // is shielded, so that an error in it does not make the finished step look failed.
  if (ShownDocument* const still = findShown(handle); still && still->isLive())
    shielded([&] { changed.bringIntoView(still->view()); });
}

}  // namespace

void undoInView(HVDoc document) { stepInView(document, &UndoHistory::undo); }
void redoInView(HVDoc document) { stepInView(document, &UndoHistory::redo); }

}  // namespace viewer
