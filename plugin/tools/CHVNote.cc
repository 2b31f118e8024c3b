/*
 * Places sticky notes on a page and handles them there. A note comes about in three ways: by a
 * click or drag of the tool, by pasted text, and by the text operation that puts one at the
 * insertion point. All three start from paramsOfNoteAt and add what is special to them, such as a
 * pop-up size or rich text. The tool and the paste then use newAnnot, while the text operation has
 * no click to go by and adds its comment through HVAddCommentWith.
 */
#include "plugin/tools/CHVNote.h"

#include <memory>

#include "host/api/viewer/TextCursor.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/interaction/tools/MigrationUI.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/platform/unix/LocalizedStrings.h"
#include "plugin/tools/CHVIconAnnotHandler.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/CHVRect.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/note-tool.h"

namespace {

constexpr char kIcon[] = "A_NoteToolDyn_Lg_N.bundle";
constexpr int32_t kCursorOfDrivers = -6;
constexpr int32_t kLongestClick = 101;  // pixels: a drag that is longer both ways gives the pop-up its size

// Takes a point in device pixels and gives the page's own coordinates. The page number and the
// corner both come from the current page of the view, so the view has to be on the right page
// before this is called.
CAgg paramsOfNoteAt(HVPageView pageView, CHVPoint point) {
  return CAgg::HSAtomMap{
      {type_K, Text_K},
      {page_K, HavrView::pageNumberOfPageView(pageView)},
      {point_K, CHVIconAnnotHandler::cornerOnPage(pageView, point).toUserSpace(pageView).toFixedPoint()}};
}

// The pop-up hangs from the note, and is as large on the screen as the drag was: a pop-up does not zoom with the page.
HSFixedRect draggedPopupRect(HVPageView pageView, HSFixedPoint note, const CHVRect& dragged) {
  const double zoom = toDouble(HavrView::pageViewZoom(pageView));
  float hScale = 1, vScale = 1;
  HavrView::scaleFactors(pageView, &hScale, &vScale);
  // Dividing by the scale turns pixels into page units, and the zoom is multiplied back in. A drag
  // of 200 pixels at zoom 2 and scale 2 gives a width of 200 * 2 / 2 = 200. Vertical page
  // coordinates grow upwards, so the height is subtracted from the top.
  return {.left = note.h,
          .top = note.v,
          .right = HFFixedSum(note.h, toFixed(dragged.width() * zoom / hScale)),
          .bottom = HFFixedDifference(note.v, toFixed(dragged.height() * zoom / vScale))};
}

void addNoteAtCursor(void*) {
  const HVDoc document = HavrView::activeDocument();
  const HVPageView pageView = document ? HavrView::pageViewOf(document) : HVPageView();
  const HVInsertionPoint cursor = GetActiveInsertionPoint(pageView);
  // Nothing is done without an insertion point, which also covers the case of no open document.
  if (!cursor) return;
  // The insertion point may lie on another page than the current one. The switch has to come
  // before the position is read and the parameters are made, and it lasts until the end of the
  // function.
  const CHVPageViewPageSwitch onItsPage(pageView, HavrViewUserInterface::pageOfInsertionPoint(cursor));
  CHVPoint point;
  HavrViewUserInterface::positionOfInsertionPoint(cursor, &point.x, &point.y);
  CAgg params = paramsOfNoteAt(pageView, point);
  params[popupOpen_K] = true;
  // The pop-up is made open and gets the focus, so that the person can type at once.
  if (CPDAnnot* note = HVAddCommentWith(document, std::move(params))) FocusNoteOfMark(document, *note);
}

class CHVNote : public CHVIconAnnotHandler, public CHVAnnotTool {
 public:
  CHVNote() {
    statusOptions_ &= ~kStatusHasContents;  // a note is there for its contents
    registerHandler();
    init();
    const CHSText title(mdGetString(IDS_TITLE_TEXTEDIT_OP_ADDNOTEATCURSOR));
    // The record only borrows the text of title, which is therefore a named object that outlives
    // the registration call.
    const HVTextOpRec operation{.group = TextEdits_K,
                                .icon = miGetIconBundle6FromName(kIcon),
                                .title = title.get(),
                                .name = Note_K,
                                .kind = Markup_K,
                                .execute = &addNoteAtCursor,
                                .enabled = &GenericTextInsertsEnabledProc,
                                .order = 40};
    HavrViewUserInterface::registerTextOperation(&operation);
  }

  // --- Notes on the page ---
  HSAtom handlesSubtype() const override { return Text_K; }
  StrIDS getUINameID() const override { return IDS_NOTE_UINAME; }
  const char* getIconName() const override { return kIcon; }
  CHSText getAccessibilityLabel(const CPDAnnot&) const override { return mdGetString(IDS_ACCESS_LABEL_NOTE); }
  CHSText getAccessibilityName(const CPDAnnot& annot) const override { return getAccessibilityLabel(annot); }

  // --- The tool ---
  HSAtom getToolType() const override { return Text_K; }
  HSAtom getAnnotSubtypeForTool() override { return Text_K; }

  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override {
    if (shouldDeferAdjustCursorToAnnot(pageView, x, y)) return false;
    DriverSetCursor(getDriver(), {}, kCursorOfDrivers, mdGetCursor(kInsertCommentCursor));
    MigrationUI::trackStructuralContext(pageView, x, y, Text_K);
    return true;
  }

  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override {
    if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    if (!isPointOnPage(pageView, x, y)) return true;
    // Worked out before the drag is followed, so the note goes where the button was pressed and
    // not where it was let go.
    CAgg params = paramsOfNoteAt(pageView, {x, y});
    CHVRect dragged;
    // False means that there is no finished click or drag, and no note is made.
    if (!doClickAux2(pageView, x, y, dragged)) return true;
    // Both sides must exceed the limit. A drag of 150 by 80 pixels still counts as a click, and so
    // does one of 101 by 101; 102 by 102 sizes the pop-up.
    if (dragged.width() > kLongestClick && dragged.height() > kLongestClick) {
      params[popupRect_K] = draggedPopupRect(pageView, params[point_K].toFixedPoint(), dragged);
      // Only a plain click looks for a note to go on with. A real drag makes a new note even when
      // it starts on an old one.
      params[popupOpen_K] = true;
    } else if (openOwnNoteAt(pageView, x, y)) {
      return true;
    }
    CPDAnnot* const note = newAnnot(pageView, std::move(params));
    const HVDoc document = HavrView::documentOfPageView(pageView);
    // With the pop-ups hidden there is none on the page to write in, so the focus is moved to the
    // note explicitly. The note is null when it could not be made.
    if (note && summPaneIsHidingPopups(document)) FocusNoteOfMark(document, *note);
    return true;
  }

  bool pasteText(HVPageView pageView, CHVPoint point, const CAgg& runs) override {
    CAgg params = paramsOfNoteAt(pageView, point);
    params[richContents_K] = runs;
    // The pointer is reduced to whether there is a note, which is the answer to the caller. The
    // tool's persistence is dealt with either way.
    const bool isMade = newAnnot(pageView, std::move(params));
    maybePersistThisTool();
    return isMade;
  }

 private:
  // Whoever clicks a note of their own goes on writing in it. On somebody else's they write one themselves.
  bool openOwnNoteAt(HVPageView pageView, int32_t x, int32_t y) {
    const HVDoc document = HavrView::documentOfPageView(pageView);
    PDAnnot annot;
    // False from here on makes doClick go on and create a new note at that place.
    if (!HavrView::annotationAtPoint(pageView, x, y, &annot) || PDModel::annotationSubtype(annot) != Text_K)
      return false;
    CPDAnnot* const note = commentOf(annot);
    // The null test comes first, since ownAnnots is given the comment. A note that may not be
    // edited is passed over even if it is the person's own.
    if (!note || getFlags(annot) & kAnnotNotEditable || !gCHVReviewRules->ownAnnots(document, {note})) return false;
    // The click has done its work although no note was made, so the tool is treated as after a
    // paste.
    maybePersistThisTool();
    togglePopupOpen(pageView, annot, true);
    return true;
  }
};

class CHVNoteAnnotToolButton : public CHVAnnotToolButton {
 public:
  explicit CHVNoteAnnotToolButton(CHVAnnotTool* tool) { init(tool, true); }

  HSAtom getType() const override { return Text_K; }
  StrIDS getHelpID() override { return IDS_NOTE_TOOL; }
  StrIDS getShowLabelID() override { return IDS_NOTE_SHOW_LABEL_TEXT; }
  int16_t getLabelTextPriority() override { return 800; }
  const char* getIconName() override { return kIcon; }
  const char* getSmallIconName() const override { return "A_NoteToolDyn_Sm_N.bundle"; }
  bool isOkToBeAFavoriteToolBtn() const override { return true; }
  HSAtom getFlyout() override { return None_K; }
};

std::unique_ptr<CHVNote> gNote;
std::unique_ptr<CHVNoteAnnotToolButton> gButton;

}  // namespace

void CHVNoteInit() {
  gNote = std::make_unique<CHVNote>();
  // The button keeps a plain pointer to the tool, which gNote goes on owning.
  gButton = std::make_unique<CHVNoteAnnotToolButton>(gNote.get());
}

void CHVNoteTerm() {
  // The button is destroyed first, while the tool it points to still exists.
  gButton.reset();
  gNote.reset();
}
