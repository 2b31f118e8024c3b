/*
 * Replaces some procedures in the host's selection servers for text and bitmaps, after saving the
 * records as they were. While "TextEdits" is active, Cut and Paste on selected text become editing
 * marks made by DeleteSelection and ReplaceSelection; otherwise the saved host procedures run. The
 * procedures for pasting without a selection make a new comment, either through the chosen writing
 * tool or through createInView. Reading the clipboard can take long enough for a document to
 * close, so it is read first and the document tested afterwards.
 */
#include "plugin/tools/text/EditingClipboard.h"

#include <algorithm>

#include "host/api/HavrTextServices.h"
#include "host/api/viewer/SelectionServer.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/interaction/CHVMgr.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "plugin/model/types/shapes/ShapeTools.h"
#include "plugin/platform/unix/ClipboardImage.h"
#include "plugin/richtext/fonts/FontEmbedAlert.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/tools/text/TextEditsMode.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/ui/comments/DynamicDocAnnot.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/HVRect.h"

namespace {

constinit const CLazyAtom Bitmap_K("Bitmap");

// Filled by EditingClipboardInit before it changes anything. A procedure may be null here, if the
// host has none or its server was not found, so each is tested before it is called.
HVSelectionServerRec gSavedText, gSavedBitmap;  // the host's own procedures

// Void when the clipboard has no text any more.
CAgg clipboardText() {
  // The owner holds the cabinet until the conversion on this line is done, and then releases it.
  CAgg runs = HSCab2CAgg(HSCabinetOwner(HavrTextServices::clipboardRichText()).get());
  return runs.toVector().empty() ? CAgg() : runs;
}

// --- With the tool "TextEdits" -------------------------------------------------------------------

bool EditingCanCut(HVDoc document, void* data) {
  // Cut in "TextEdits" begins with a copy and leaves the page's text as it is, so the right
  // question is whether the text may be copied, not whether it may be removed.
  const auto saved = TextEditsModeActive(document) ? gSavedText.canCopy : gSavedText.canCut;
  return saved && saved(document, data);
}

void EditingCut(HVDoc document, void* data) {
  if (!TextEditsModeActive(document)) {
    if (gSavedText.cut) gSavedText.cut(document, data);
    return;
  }
  // If the copy fails, nothing is crossed out: a cut must not mark a text that did not reach the
  // clipboard.
  if (!gSavedText.copy || !gSavedText.copy(document, data)) return;
  DeleteSelection(HavrView::pageViewOf(document));
  // The selection is still there only if there is no text cursor: otherwise that has moved, which ended the selection.
  if (gSavedText.afterCut && GetTextSelection(document) == data) gSavedText.afterCut(document, data, true);
}

bool EditingCanPaste(HVDoc document) {
  if (TextEditsModeActive(document)) return HavrTextServices::hasClipboardText();
  return gSavedText.canPaste && gSavedText.canPaste(document);
}

void EditingPaste(HVDoc document) {
  if (!TextEditsModeActive(document)) {
    if (gSavedText.paste) gSavedText.paste(document);
    return;
  }
  // Reading comes before the test that the document is live, for the document may close meanwhile.
  // A void text ends the paste without a mark.
  CAgg text = clipboardText();
  if (text.getType() != CAgg::kVoid && HavrView::documentIsLive(document))
    ReplaceSelection(HavrView::pageViewOf(document), std::move(text));
}

// --- As a new comment ----------------------------------------------------------------------------

// Answers the chosen tool if it is one for typing, else null.
CHVAnnotTool* writingTool(HVDoc document) {
  // The cast gives null for a tool that is not an annotation tool, and for no tool at all; the
  // subtype is then kNoAtom, which matches neither of the two.
  auto* const tool = dynamic_cast<CHVAnnotTool*>(HVMgrInit().getCHVTool(HavrView::toolOfDocument(document)));
  const HSAtom subtype = tool ? tool->getAnnotSubtypeForTool() : kNoAtom;
  return subtype == Text_K || subtype == FreeText_K ? tool : nullptr;
}

bool mayPasteAsComment(HVDoc document) {
  if (!HavrView::documentIsLive(document)) return false;  // it may have closed while the clipboard was read
  // Two kinds of tool allow it: the host's default one and one for typing. With a highlighter
  // chosen, for instance, a paste makes no comment.
  return (HavrView::toolOfDocument(document) == HavrView::defaultTool() || writingTool(document)) &&
         !IsDynamicDoc(document) && gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify);
}

CFPRect VisiblePageArea(HVPageView pageView) {
  HVRect aperture;
  HSFixedRect seen, page;
  HavrView::visibleArea(pageView, &aperture);
  HavrView::rectToPage(pageView, &aperture, &seen);
  PDModel::pageCropBox(HavrView::pageOfPageView(pageView), &page);
  // The part common to the window and the crop box. Page coordinates grow upwards, so the lower
  // top and the higher bottom count: a view from 300 to 900 on a page from 0 to 792 gives 300 to
  // 792.
  return CFPRect::fromFixed(HSFixedRect{.left = std::max(seen.left, page.left),
                                        .top = std::min(seen.top, page.top),
                                        .right = std::min(seen.right, page.right),
                                        .bottom = std::max(seen.bottom, page.bottom)});
}

int16_t rotationOfPage(HVDoc document) {
  return int16_t(PDModel::pageRotation(HavrView::pageOfPageView(HavrView::pageViewOf(document))));
}

// Makes a comment upright in the middle of what is seen of the page. What is larger than the page shrinks until it
// fits.
CPDAnnot* createInView(HVDoc document, CAgg params, double width, double height) {
  const HVPageView pageView = HavrView::pageViewOf(document);
  const int16_t rotation = rotationOfPage(document);
  // The rectangle is in the coordinates of the unrotated page, where on a page turned by 90 or 270
  // degrees the sides change places.
  if (rotation % 180) std::swap(width, height);
  const CFPRect page = cropBoxOfCurrentPage(pageView);
  // The 1.0 keeps small things from being enlarged. A picture of 1224 by 792 on a page of 612 by
  // 792 gets min(1, 0.5, 1) = 0.5 and becomes 612 by 396.
  const double scale = std::min({1.0, page.width() / width, page.height() / height});
  width *= scale;
  height *= scale;
  const CFPPoint middle = VisiblePageArea(pageView).center();
  // The fields run bottom, left, right, top, so this is an empty rectangle at the middle, grown by
  // half the size to each side. Around (306, 396), 100 by 100 reaches from 256 to 356 across and
  // from 346 to 446 upwards.
  CFPRect rect = CFPRect{middle.v, middle.h, middle.h, middle.v}.outset(width / 2, height / 2);
  // The middle of what is seen can lie near the page's edge, where even a box that is small enough
  // would stick out.
  moveOntoPage(HavrView::pageOfPageView(pageView), rect);
  params[page_K] = HavrView::pageNumberOfPageView(pageView);
  params[rect_K] = rect.toFixedRect();
  params[rotate_K] = int32_t{rotation};
  CPDAnnot* const annot = HVAddCommentWith(document, std::move(params));
  const PDAnnot annotation = annot ? annot->getAnnot() : PDAnnot();
  if (annot) HavrViewUserInterface::selectAnnotations(document, annot->getPage(), &annotation, 1);
  return annot;
}

// Pastes where one would click: at the pointer, or else in the middle of what is seen.
bool pasteWithTool(CHVAnnotTool& tool, HVDoc document, const CAgg& text) {
  const HVPageView pageView = HavrView::pageViewOf(document);
  HVRect aperture;
  HavrView::visibleArea(pageView, &aperture);
  CHVPoint point;
  HavrViewUserInterface::pointerInPageView(pageView, &point.x, &point.y);
  // The pointer may be over a menu or another window when the command is given.
  if (!PointInHVRect(point.x, point.y, aperture))
    point = {(aperture.left + aperture.right) / 2, (aperture.top + aperture.bottom) / 2};
  const int32_t page = HavrViewUserInterface::pageUnderPoint(pageView, &point.x, &point.y);
  // Lives until pasteText has returned, so that the tool works on the page under the point, which
  // need not be the current one.
  const CHVPageViewPageSwitch onThatPage(pageView, page);
  return tool.pasteText(pageView, point, text);
}

bool CanPasteTextAsComment(HVDoc document) {
  return mayPasteAsComment(document) && HavrTextServices::hasClipboardText();
}

void PasteTextAsComment(HVDoc document) {
  constexpr double kSide = 100;
  CAgg text = clipboardText();
  if (text.getType() == CAgg::kVoid || !mayPasteAsComment(document)) return;
  // A tool that answers false has not pasted, and the text goes into a text box in the view
  // instead.
  if (CHVAnnotTool* const tool = writingTool(document); tool && pasteWithTool(*tool, document, text)) return;
  // The text is copied into the parameters, not moved, because the font alert below still needs
  // it. The box starts as a square and gets the parameters that suit its text in the next step.
  CPDAnnot* const box =
      createInView(document, CAgg::HSAtomMap{{type_K, FreeText_K}, {richContents_K, text}}, kSide, kSide);
  if (box) box->setParams(PDFreeTextParamsForText(*box, box->getParam(richContents_K)), kNoTrace);
  ShowEmbedAlertForCAgg(document, text.toVector());  // why it does not look as it did where it was copied
}

bool CanPasteBitmapAsComment(HVDoc document) { return mayPasteAsComment(document) && mdBitmapOnClipboard(); }

void PasteBitmapAsComment(HVDoc document) {
  int32_t width = 0, height = 0;
  // The size is read before the document is tested, in the same order as for text. Without a size
  // there is nothing to place.
  if (!mdBitmapOnClipboardGetSize(width, height) || !mayPasteAsComment(document)) return;
  CAgg params;
  params[type_K] = Stamp_K;
  params[AP_K] = CHSText("#clipboard");
  // The picture is built in the object store of this document, since the stamp will refer to it
  // there, and with the page's rotation, as createInView also sets it on the stamp.
  params[APMoxObj_K] = createAppearanceFromClipboard(PDModel::objectStore(HavrView::modelDocumentOf(document)),
                                                     rotationOfPage(document));
  createInView(document, std::move(params), width, height);
}

}  // namespace

void EditingClipboardInit() {
  if (const HVSelectionServer text = HavrView::selectionServer(Text_K)) {
    // The copy must come before the assignments, which write into the host's own record; later it
    // would hold our procedures, and EditingCut would call itself. Procedures not assigned here,
    // such as copy, remain the host's.
    gSavedText = *text;
    text->canCut = &EditingCanCut;
    text->cut = &EditingCut;
    text->canPaste = &EditingCanPaste;
    text->paste = &EditingPaste;
    text->canPasteUnselected = &CanPasteTextAsComment;
    text->pasteUnselected = &PasteTextAsComment;
  }
  if (const HVSelectionServer bitmap = HavrView::selectionServer(Bitmap_K)) {
    gSavedBitmap = *bitmap;
    bitmap->canPasteUnselected = &CanPasteBitmapAsComment;
    bitmap->pasteUnselected = &PasteBitmapAsComment;
  }
}

void EditingClipboardTerm() {
  // A saved getType shows that the server was found and changed. The exchange empties the saved
  // record as it puts it back, so a second call does nothing.
  for (HVSelectionServerRec* saved : {&gSavedText, &gSavedBitmap})
    if (saved->getType) {
      const HVSelectionServer live = HavrView::selectionServer(saved->getType());
      *live = std::exchange(*saved, {});
    }
}
