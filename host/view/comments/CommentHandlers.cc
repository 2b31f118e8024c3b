#include "host/view/comments/CommentHandlers.h"

#include <cstdlib>

#include "host/api/viewer/CommentsOnPage.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/pdf/annotations/AnnotationExchange.h"
#include "host/pdf/annotations/AnnotationHandlers.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/input/Input.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/menus/Menus.h"

namespace viewer {
namespace {

// --- The host's own handler ------------------------------------------------------------------------

using Self = HVAnnotHandler*;

constexpr int kBeside = 2;  // pixels: thin lines are hard to hit

HSFixed getLayer(Self, PDAnnot comment, HVPageView view) {
  // A negative layer keeps the comment out of the list that PageComments::readPlaces builds, so it
  // is neither hit nor painted.
  if (PDModel::annotationFlags(comment) & (kAnnotHidden | kAnnotNoView)) return -kFixedOne;
  return handlerOf(comment).layer(comment, pageViewOf(view).currentPageReference());
}

void getViewBox(Self, HVPageView view, PDAnnot comment, HVRect* box) {
  // The box is in pixels of the view. A line from 10 to 11 gets a box from 8 to 13, five pixels
  // wide instead of one.
  HavrView::annotationToDevice(view, comment, box);
  *box = {box->left - kBeside, box->top - kBeside, box->right + kBeside, box->bottom + kBeside};
}

bool answersTo(HSAtom toolType) { return toolType == atom("Hand") || toolType == atom("Select"); }

void openNote(PDAnnot comment) { HavrViewUserInterface::focusPopup(comment, PDPage(), 0); }

// A comment whose subtype nobody has registered cannot be moved, so a drag that begins on it is the tool's.
bool doClick(Self, PDAnnot comment, HVPageView view, HVClickParams* click) {
  const HVDoc document = pageViewOf(view).shownDocument();
  // startsDrag comes last because it blocks while the button is held; clicks of other tools are
  // turned away without that wait.
  if (!answersTo(click->toolType) || startsDrag(view, click->x, click->y)) return false;
  if (!(click->modifiers & (kShiftKey | kControlKey)))
    selectComment(document, comment);
  else if (isSelected(document, comment))
    deselectComments(document, {&comment, 1});
  else
    selectComments(document, {&comment, 1});
  if (click->clicks == 2) openNote(comment);
  return true;
}

// Selects the comment and answers false: then the menu of the page opens, which has Copy and Delete.
bool doRightClick(Self, PDAnnot comment, HVPageView view, HVClickParams*) {
  const HVDoc document = pageViewOf(view).shownDocument();
  if (!isSelected(document, comment)) selectComment(document, comment);
  return false;
}

bool adjustCursor(Self, PDAnnot, HVPageView, HVAdjustCursorParams* cursor) {
  if (answersTo(cursor->toolType)) HavrView::setCursor(HavrView::standardCursor(kCursorPointAtComment));
  return answersTo(cursor->toolType);
}

bool getAccessibilityString(Self, PDAnnot comment, int32_t, int8_t selector, HSText text) {
  // The entry may be missing or be no string. Then the text stays as it was, though the answer is
  // still true.
  QPDFObjectHandle contents = annotationDictionary(comment).getKey("/Contents");
  if (selector == 0) setText(text, Core::atomText(subtypeOf(comment)));
  if (selector == 1 && contents.isString()) setText(text, contents.getUTF8Value());
  return selector <= 1;
}

// Procedures that are not named here stay null, and callHandler answers zero for them: so keys are
// declined, and lookOf finds neither getAppearanceEx nor drawEx. Every point can be accepted,
// since PageComments::at asks only about comments whose box holds it.
HVAnnotHandler ownHandler = {
    .canPerformOp = [](Self, PDAnnot, HVPageView, int16_t operation,
                       void*) { return operation == kAnnotDefaultAction; },
    .performOp =
        [](Self, PDAnnot comment, HVPageView, int16_t, void*) {
          openNote(comment);
          return true;
        },
    .ptInAnnotViewBBox = [](Self, HVPageView, PDAnnot, int32_t, int32_t) { return true; },
    .getAnnotViewBBox = &getViewBox,
    .getLayerEx = &getLayer,
    .doClickEx = &doClick,
    .doRightClickEx = &doRightClick,
    .adjustCursorEx = &adjustCursor,
    .getAccessibilityString = &getAccessibilityString,
};

}  // namespace

bool startsDrag(HVPageView view, int x, int y) {
  int32_t distance = 0, time = 0;
  HavrViewUserInterface::doubleClickLimits(&distance, &time);
  // Ends in one of three ways: the button is released, the view is gone, or the pointer has gone
  // too far on one axis. With a distance of 5, a move from 100 to 105 is still a click and 106 is
  // a drag.
  while (isMouseButtonHeld() && findPageView(view)) {
    int32_t nowX = x, nowY = y;
    HavrView::pointerPosition(view, &nowX, &nowY);
    if (std::abs(nowX - x) > distance || std::abs(nowY - y) > distance) return true;
  }
  return false;
}

HVAnnotHandler* viewHandlerOf(PDAnnot annotation) {
  if (!isAnnotation(annotation)) return nullptr;
  // A registered handler wins for whatever subtype it has; isComment decides only whether the
  // host's own one steps in.
  if (HVAnnotHandler* registered = HavrView::annotationHandlerOfSubtype(subtypeOf(annotation))) return registered;
  return isComment(annotation) ? &ownHandler : nullptr;
}

bool hasOwnHandler(PDAnnot annotation) { return viewHandlerOf(annotation) == &ownHandler; }

// Keeps the page that was current before, so that nested objects put theirs back in reverse order.
// For a page outside the layout the handle is emptied, and the destructor has nothing to restore.
OnPage::OnPage(PageView& view, int page) : handle_(view.handle()) {
  if (page >= 0 && page < view.layout().count())
    before_ = view.exchangeConversionPage(page);
  else
    handle_ = {};
}

OnPage::~OnPage() {
  // The view is looked up by its handle because a handler may have closed it meanwhile. Pages may
  // have gone too: if page 7 was current and 5 are left, no page is current afterwards.
  PageView* const view = findPageView(handle_);
  if (view) view->exchangeConversionPage(before_ < view->layout().count() ? before_ : -1);
}

int pageOfComment(PDAnnot annotation) {
  return isAnnotation(annotation) ? PDModel::annotationPageNumber(annotation) : -1;
}

bool performOperation(PageView& view, PDAnnot comment, HVAnnotOperation operation, void* data) {
  // The second call looks up page and handler again, so a comment that went away during the first
  // is not operated on.
  return askHandler(view, comment, &HVAnnotHandler::canPerformOp, comment, view.handle(), operation, data) &&
         askHandler(view, comment, &HVAnnotHandler::performOp, comment, view.handle(), operation, data);
}

}  // namespace viewer
