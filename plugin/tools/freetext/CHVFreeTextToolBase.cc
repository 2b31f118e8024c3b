/*
 * Shared behaviour of the tools that write free text on a page and of the handlers that show it. A
 * click goes first to a comment that wants it, then to the free text under the pointer, then to an
 * edit that is still open; what is left over makes a new comment. New comments arrive through
 * doClickCommonB and existing ones through awaken, and both meet in openText, which turns the
 * annotation into edit parameters and opens the session. Whether that worked shows in getEdit()
 * afterwards, not in a result.
 */
#include "plugin/tools/freetext/CHVFreeTextToolBase.h"

#include <algorithm>

#include "host/api/Mox.h"
#include "host/api/viewer/TextOnPage.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/text/miText.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "plugin/tools/freetext/CFreeTextHavrTextEditMgr.h"
#include "plugin/tools/freetext/CHVFreeTextCTT.h"
#include "resources/strings/comments-on-page.h"
#include "resources/strings/text-box-tools.h"

namespace {

// The font of a comment as a run without text. The model makes one from font, size and colour when there is none.
CAgg getDefaultFontForAnnot(const CPDAnnot& annot) {
  // The comment's own DS string wins; the richDefaults parameter is read just when that string is
  // empty.
  const CHSText style(Mox::entryValue(PDModel::annotationObject(annot.getAnnot()), DS_K));
  if (style.isEmpty()) return annot.getParam(richDefaults_K);
  return HSCab2CAgg(HSCabinetOwner(HavrTextServices::parseDefaultStyle(std::u16string(style.units()).c_str())).get());
}

// How text looks that has no style of its own. The font is a new text, for the host.
ATSTextAttributesRec defaultAttributesOf(const CPDAnnot& annot) {
  constexpr double kUsualSize = 9;
  const CAgg style = getDefaultFontForAnnot(annot);
  // A typewriter comment ignores the family in its style and takes the font for the keyboard.
  // Helvetica steps in when the chosen source gives nothing.
  CHSText family =
      annot.getIntent() == FreeTextTypewriter_K ? typewriterFontForKybd() : style["fontFamily"][0].toCHSText();
  if (family.isEmpty()) family = "Helvetica";
  const double size = style["textSize"].todouble();
  const CEStr alignment = style["alignment"].toEStr();

  // A size not above zero becomes 9. Weights count as bold from 700 up, so 600 is plain. An
  // alignment other than right or center gives 0. The record takes over the text of `family`,
  // which must not be read again after release().
  ATSTextAttributesRec attributes{.font = family.release(),
                                  .bold = style["fontWeight"].toHSInt32() >= 700,
                                  .italic = style["fontStyle"].toEStr() == "italic",
                                  .size = toFixed(size > 0 ? size : kUsualSize),
                                  .alignment = uint8_t(alignment == "right"    ? 2
                                                       : alignment == "center" ? 1
                                                                               : 0),
                                  .lineSpacing = toFixed(annot.getParam(linespacing_K).todouble()),
                                  .zeroDigit = int32_t(miGetUserNativeZeroDigit())};
  // Without a textColor the record keeps the colour it was initialised with.
  if (style.has("textColor")) attributes.color = style["textColor"].toPDColorValueRec();
  return attributes;
}

// Gives the host the outer rectangle, the margins between it and the text area, and the rotation.
// The wrap width comes last because it depends on the rotation.
void setPlace(ATSInteractiveParamsRec& parameters, const CPDAnnot& annot, bool fixedWidth) {
  const CAgg place = annot.getParams({rect_K, rotate_K});
  const CFPRect text = place[rect_K].toCFPRect().inset(PDFreeTextGetCtrlMargins(annot));
  parameters.rotation = int16_t(place[rotate_K].toHSInt32());
  PDModel::annotationRect(annot.getAnnot(), &parameters.rect);
  parameters.margins = text.diff(CFPRect::fromFixed(parameters.rect)).toFixedRect();
  if (!fixedWidth) return;
  parameters.flags |= kEditFixedWidth;
  // At 90 or 270 degrees the lines run up or down the page, so the height of the text area is
  // their length. An area 200 wide and 50 high wraps at 200 when the rotation is 0 or 180, and at
  // 50 when it is 90 or 270.
  const double width = parameters.rotation % 180 == 0 ? text.right - text.left : text.top - text.bottom;
  parameters.wrapWidth = toFixed(std::max(width, 1.0));  // zero would mean no limit
}

}  // namespace

// --- As a tool -------------------------------------------------------------------------------------------

bool CHVFreeTextToolBase::adjustCursor(HVPageView pageView, int32_t x, int32_t y) {
  // False leaves the cursor to the comment under the pointer, just as doClickCommonA would leave
  // it the click.
  if (shouldDeferAdjustCursorToAnnot(pageView, x, y)) return false;
  HavrView::setCursor(mdGetCursor(cursor_));
  return true;
}

void CHVFreeTextToolBase::openText(HVPageView pageView, CPDAnnot& annot, bool fixedWidth, bool isNew, int32_t x,
                                   int32_t y) {
  // prepareEdit may refuse, and then no session opens.
  if (!prepareEdit(pageView, annot)) return;
  const bool isTypewriter = annot.getIntent() == FreeTextTypewriter_K;
  ATSInteractiveParamsRec parameters =
      newEditParameters(isTypewriter ? kEditTypewriter : kEditTextBox, IDS_TEXT_BOX_PROPERTY_TITLE);
  if (HavrView::booleanPreference("Intl", "DigitsUI", false)) parameters.flags |= kEditNativeDigits;
  setPlace(parameters, annot, fixedWidth);
  parameters.attributes = defaultAttributesOf(annot);
  openEdit(newFreeTextEdit(*this, annot, pageView, parameters, isNew), pageView, x, y);
}

bool CHVFreeTextToolBase::doClickCommonA(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks) || openTextAt(pageView, x, y)) return true;
  const HVDoc document = HavrView::documentOfPageView(pageView);
  // With no edit open, the click is free for a new comment.
  if (!HavrTextServices::activeEditSession(document)) return false;
  HavrView::clearSelection(document, true);
  // The click has ended the edit. A tool that is used once stops at that; a persistent one answers
  // false, so the same click also starts the next comment.
  return !isPersistent();
}

bool CHVFreeTextToolBase::openTextAt(HVPageView pageView, int32_t x, int32_t y) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  PDAnnot annot;
  if (!HavrView::annotationAtPoint(pageView, x, y, &annot) || PDModel::annotationSubtype(annot) != FreeText_K)
    return false;
  CPDAnnot* const comment = commentOf(annot);
  if (!comment || !mayEditContents(document, *comment)) return false;
  // A click on text that is being edited counts as used, but must not open a second session on it.
  if (HavrTextServices::isBeingEdited(document, annot)) return true;
  maybePersistThisTool();  // first: another tool ends the edit
  // Typewritten text without a letter has no width to keep.
  const bool fixedWidth =
      comment->getIntent() != FreeTextTypewriter_K || !comment->getParamAsText(contents_K).isEmpty();
  awaken(pageView, *comment, fixedWidth, x, y);
  return true;
}

bool CHVFreeTextToolBase::pasteText(HVPageView pageView, CHVPoint point, const CAgg& runs) {
  maybePersistThisTool();  // first: another tool ends the edit
  if (!beginText(pageView, point)) return false;
  // The runs go into the session that beginText has opened, so they can be inserted just when
  // there is one.
  if (getEdit()) HavrTextServices::insertInSession(getEdit()->getContext(), CAgg2HSCab(runs).get());
  return true;
}

void CHVFreeTextToolBase::doClickCommonB(HVPageView pageView, CAgg params, bool fixedWidth) {
  // Typewritten text has no box to be seen by, so an empty comment of this kind is provisional: it
  // is made with kStampModDate in place of kUserEdit, and opened as new.
  const bool isSeenByTextOnly = getToolType() == FreeTextTypewriter_K;
  CPDAnnot* annot = nullptr;
  {
    // Until there is text, nothing has changed that anybody would want to save.
    const PDDoc document = HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView));
    // The guard covers the making of the comment and ends with the block, before the edit opens,
    // so what typing changes later does not fall under it.
    const CKeepPDDocFlags keepFlags(document, isSeenByTextOnly ? uint32_t{kDocNeedsSave} : 0);
    annot = newAnnot(pageView, std::move(params), isSeenByTextOnly ? kStampModDate : kUserEdit);
  }
  if (!annot) return;
  openText(pageView, *annot, fixedWidth, isSeenByTextOnly, 0, 0);
  // A comment seen by its text alone would stay behind empty and invisible if its edit did not
  // open. One with a box can stay, as the user sees it.
  if (isSeenByTextOnly && !getEdit()) annot->destroy(false);
}

// --- As a handler ----------------------------------------------------------------------------------------

CHVFreeTextHandlerBase::CHVFreeTextHandlerBase(const char* iconName, StrIDS accessibilityLabel)
    : CHVEditableAnnotHandler({FreeText_K, iconName, IDS_FREETEXT_UINAME, accessibilityLabel, kEditOpsOfResizable}) {
  statusOptions_ &= ~kStatusHasContents;  // everybody sees that it has
}

CHSText CHVFreeTextHandlerBase::getAccessibilityValue(const CPDAnnot& annot) const {
  CHSText text = annot.getParamAsText(contents_K);
  if (text.isEmpty()) text.set(IDS_ACCESS_CONTENTS_EMPTY);
  return text;
}

bool CHVFreeTextHandlerBase::getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                                           MoxObj& selectionAppearance) {
  // The base comes first, since what it leaves in selectionAppearance is replaced below for a
  // selected comment. It takes the flags by reference, and the test below reads them as it left
  // them.
  const bool isHandled =
      CHVEditableAnnotHandler::getAppearance(annot, flags, pageView, appearance, selectionAppearance);
  // The shape is only drawn for a selected comment, and is not made for all the others.
  if (CPDAnnot* const comment = flags & kAppearanceSelected ? commentOf(annot) : nullptr)
    selectionAppearance = comment->getSelectedShapeAppearance();
  return isHandled;
}

// The rectangle asked for passes through PDFreeTextStretchedBox first, and the base applies that
// result.
void CHVFreeTextHandlerBase::stretchRect(CPDAnnot& annot, const CFPRect& rect) {
  CHVEditableAnnotHandler::stretchRect(annot, PDFreeTextStretchedBox(annot, rect));
}
