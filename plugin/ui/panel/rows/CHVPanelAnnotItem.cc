/*
 * Builds and fills the views of a comment's row, keeps the row in order among its siblings, and
 * runs the editor for its text. The views last from init() to willDetach(); refresh() reads the
 * comment afresh, and childrenChanged() then brings summary, stripe and edges up to date. Whether
 * an edit is under way hangs on one value, editedRuns: fillEditor() sets it, endEdit() resets it,
 * and editor() gives null without it. The row writes no text to the comment: it hands typed runs
 * to its caller and reports events to the handler.
 */
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"

#include "host/api/HavrTextServices.h"
#include "host/api/viewer/TypedComments.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/text/CutAfter.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/ReadInPart.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/TypedTexts.h"
#include "plugin/ui/framework/views/CHVTextEditView.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/RowViews.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-list.h"
#include "resources/strings/comments-on-page.h"

namespace {

constexpr int32_t kPadding = 5;
constexpr int32_t kTextOffset = 3;  // brings the first line level with icons and contents
// Room for the longest name that is shown, so that the texts keep their column whichever rows scroll in.
constexpr int32_t kBodyWidth = 216;
constexpr int32_t kLeastBodyWidth = 90;  // in a narrow window
constexpr int32_t kContentsWidth = 100;
constexpr int32_t kLongestName = 27;
constexpr int16_t kClosedLines = 2;
// A text may be a megabyte long. A row sets no more than these numbers of characters; its editor has them all.
constexpr int32_t kClosedCharacters = 1000;
constexpr int32_t kOpenCharacters = 10'000;
constexpr int32_t kTextCursor = 1;
constexpr int32_t kSelectingKeys = 1 | 2;  // Shift and Control

CHVPanelAnnotItem& rowOf(void* data) { return *static_cast<CHVPanelAnnotItem*>(data); }

// Takes the runs by value because their vector is moved into the cabinet; a caller that needs its
// runs afterwards passes a copy.
HSCabinetOwner inDisplayForm(CAgg runs) {
  HSCabinetOwner cabinet = CAgg2HSCab(std::move(runs.toVector()));
  HavrTextServices::richTextToDisplayForm(cabinet.get());
  return cabinet;
}

// The way back from inDisplayForm(). Runs that are read here can be compared with each other,
// since they went through the same conversion.
CAgg runsIn(const CHVTextEditView& editor) {
  const HSCabinetOwner cabinet(HSExtra::newCabinet());
  editor.GetRichText(cabinet.get());
  HavrTextServices::richTextToStoredForm(cabinet.get());
  return HSCab2CAgg(cabinet.get());
}

// The limit holds for all runs together. With 1000 characters and runs of 600, 300 and 200, the
// first two leave 100, so the third is cut after 100 and what follows it is dropped.
void keepBeginning(CAgg::Vector& runs, int32_t characters) {
  for (std::size_t i = 0; i < runs.size(); i++) {
    CEStr& text = runs[i]["text"].toEStr();
    if (text.charLen() > characters) {
      text = cutAfter(text, characters, localized(IDS_ANNOT_NOTE_CONTENTS_TOO_LONG_TOOLTIP));
      return runs.resize(i + 1);
    }
    characters -= text.charLen();
  }
}

CEStr countText(int32_t count, StrIDS one, StrIDS several, const char* gap) {
  return count == 0 ? CEStr("") : localized(count == 1 ? one : several).replace(gap, CEStr(count));
}

// A count of zero gives an empty text, which leaves the separator at an edge before strip(). The
// view is hidden only when nothing at all remains.
CEStr summaryOf(const CHVAnnotPanelHandler::Counts& below) {
  return (countText(below.replies, IDS_PANEL_REPLY_COUNT, IDS_PANEL_REPLY_PLURAL_COUNT, "{nReplies}") +
          localized(IDS_PANEL_SEPARATOR) +
          countText(below.states, IDS_PANEL_STATUS_COUNT, IDS_PANEL_STATUS_PLURAL_COUNT, "{nStatus}"))
      .strip();
}

}  // namespace

struct CHVPanelAnnotItem::Views {
  RowFrame frame;
  OpenTriangle openTriangle;
  CHVStaticIconView checkmark, typeIcon;
  CHVStaticTextView authorText, subjectText, dateText, summaryText;
  CHVFlipContainerView contentsSwitch;
  CHVRichStaticTextView contentsShort, contentsFull;
  CHVTextEditView contentsEdit;    // made at the first edit
  std::optional<CAgg> editedRuns;  // while the editor shows: what it held when it was last read
  bool isTyped = false;            // since then
  // Starts as a brush that childrenChanged() does not choose, so that its first call sets the
  // backgrounds.
  HVBrush background = kBrushFrame;
};

// The item goes in front of the first sibling with a greater place, and the map entry goes to the
// same spot, so both keep one order. A row with an equal place comes after those already there. A
// reply to a reply takes over its parent's thread root; a row under a header is its own.
CHVPanelAnnotItem::CHVPanelAnnotItem(CHVAnnotPanelHandler& handler, CPDAnnot* annot, CHVPanelItem& parent,
                                     const CommentPlace& place)
    : CHVPanelItem(handler),
      annot_(annot),
      threadRoot_(parent.getType() == kAnnot ? static_cast<CHVPanelAnnotItem&>(parent).threadRoot_ : this),
      isReply_(answersComment(*annot)) {
  CommentRows& siblings = parent.commentRows();
  const auto next = siblings.upper_bound(place);
  next != siblings.end() ? insert(kPanelBefore, next->second) : insert(kPanelLastChild, &parent);
  place_ = siblings.emplace_hint(next, place, this);
  threadRoot_->stripesAreDue_ = true;
}

// Parent and thread root are used here, so the rows below a comment have to end before its own row
// does.
CHVPanelAnnotItem::~CHVPanelAnnotItem() {
  annot_->getClientMap().erase(PanelItem_K);
  parent()->commentRows().erase(place_);
  threadRoot_->stripesAreDue_ = true;
}

CHVPanelAnnotItem* CHVPanelAnnotItem::of(CPDAnnot* annot) {
  CHVPanelItem* const row = CHVPanelItem::of(annot);
  // Rows of review states are found through the same map entry, so the type is checked before the
  // cast.
  return row && row->getType() == kAnnot ? static_cast<CHVPanelAnnotItem*>(row) : nullptr;
}

bool CHVPanelAnnotItem::answersComment(const CPDAnnot& annot) {
  const CPDAnnot* const answered = annot.isInReplyTo() ? annot.getInReplyTo() : nullptr;
  return answered && !answered->isDying();
}

bool CHVPanelAnnotItem::takePlace(CommentPlace place) {
  place.index = place_->first.index;  // the siblings' numbers are as old as this one
  CommentRows& siblings = parent()->commentRows();
  const auto next = std::next(place_);
  // The map is sorted, so a look at the two neighbours is enough. An equal place passes both
  // tests, and the row stays where it is.
  if (next != siblings.end() && next->first < place) return false;
  if (place_ != siblings.begin() && place < std::prev(place_)->first) return false;
  // A key can be changed only while its node is out of the map. The hint puts the node back in
  // front of the same neighbour, in step with the host's items, which do not move.
  auto node = siblings.extract(place_);
  node.key() = place;
  place_ = siblings.insert(next, std::move(node));
  return true;
}

void CHVPanelAnnotItem::execute() {
  const HVPageView pageView = HavrView::pageViewOf(handler_.getHVDoc());
  // Fetched before the scrolling, so that the last call needs nothing from the row.
  const PDAnnot annot = annot_->getAnnot();
  HVScrollToCPDAnnot(pageView, annot_, false);
  CHVAnnotAnnotHandler::togglePopupOpen(pageView, annot);
}

// --- The views -----------------------------------------------------------------------------------------

void CHVPanelAnnotItem::init(HVView view) {
  views_ = std::make_unique<Views>();
  Views& views = *views_;
  views.frame.create(view, *this, kPadding);
  const CHVTableContainerView& line = views.frame.line();
  line.SetVAlign(kAlignStart);

  CHVTableContainerView marks;
  CreateFwded(line, marks, 3);
  marks.SetVAlign(kAlignCentre);
  views.openTriangle.create(marks, *this);
  CreateFwded(marks, views.checkmark);
  CreateFwded(marks, views.typeIcon);
  const auto MarkedToggle = [](HVView, void* row) { rowOf(row).handler_.markedToggle({rowOf(row).annot_}); };
  views.checkmark.SetClickProc(MarkedToggle);
  views.checkmark.SetClickData(this);
  views.checkmark.SetDoubleClickProc(MarkedToggle);
  views.checkmark.SetDoubleClickData(this);

  CHVTableContainerView body;
  CreateFwded(line, body, 1);
  body.SetMinWidth(kLeastBodyWidth);
  body.SetUsualWidth(kBodyWidth);
  body.SetGlobalOffsets({.top = kTextOffset});
  CreateFwded(body, views.authorText, kFontSecondary);
  CreateFwded(body, views.subjectText, kFontSecondary);
  CreateFwded(body, views.dateText, kFontSecondary);
  // The bodies of all rows under one parent share a width, so their contents start in one column.
  alignWithSiblings(author_K, body);

  views.contentsSwitch.SetHVBaseView(HVFlipContainerView::create(line.view(), 0));
  views.contentsSwitch.SetForwardClicksToParent(true);
  views.contentsSwitch.SetMinWidth(kContentsWidth);
  views.contentsSwitch.SetExpandAndPadHorizontally(true);
  views.contentsSwitch.SetHAlign(kAlignFill);
  CreateFwded(views.contentsSwitch, views.contentsShort, kClosedLines);
  CreateFwded(views.contentsSwitch, views.contentsFull, 0);
  for (CHVRichStaticTextView* contents : {&views.contentsShort, &views.contentsFull}) {
    contents->SetCursor(HavrView::standardCursor(kTextCursor));
    contents->SetClickData(this);
    // A click with Shift or Control is meant for the selection and goes on to the parent view; a
    // plain one starts an edit.
    contents->SetClickProc([](HVView text, void* row) {
      if (HavrView::modifierKeys() & kSelectingKeys)
        HVBaseView::forwardClickToParent(text);
      else
        rowOf(row).handler_.editContents(rowOf(row).annot_);
    });
  }

  line.SetTopOffset(kTextOffset);
  CreateFwded(line, views.summaryText, kFontSecondary);
}

void CHVPanelAnnotItem::didAttach() {
  if (std::exchange(pendingEdit_, false)) startEdit();
}

void CHVPanelAnnotItem::willDetach() {
  // The typed text is read from the editor, so the edit has to end while the views still exist.
  if (views_ && views_->editedRuns) handler_.endEdit(CHVAnnotPanelHandler::Writing::kLater);
  views_.reset();
}

void CHVPanelAnnotItem::refresh() {
  if (!views_) return;
  CAgg params = annot_->getParams({author_K, subject_K, modDate_K, creationDate_K, richContents_K});
  const CEStr subject = params[subject_K].toEStr();
  setText(views_->authorText, shortened(params[author_K].toEStr(), kLongestName));
  setText(views_->subjectText, shortened(subject, kLongestName));
  setText(views_->dateText, dateText(listedDate(params)));
  views_->subjectText.Show(isOpen() && !subject.isEmpty());
  views_->dateText.Show(isOpen());
  views_->openTriangle.refresh();
  refreshMarks();
  // While the editor shows, the static texts are left alone; endEdit() fills them. The runs are
  // moved out last, when the other values have been read.
  if (!views_->editedRuns) showContents(std::move(params[richContents_K]));
  childrenChanged();
}

void CHVPanelAnnotItem::refreshMarks() {
  const bool isMarked = CHVAnnotPanelHandler::isMarked(*annot_);
  views_->checkmark.SetIcon(miGetIconBundle6FromName(isMarked ? "A_OnCheckmark_Sm_N.png" : "A_OffCheckmark_Sm_N.png"));
  PDColorValue color;
  views_->typeIcon.SetColor(handler_.getItemIconColor(item(), &color) ? &color : nullptr);
  views_->typeIcon.SetIcon(handler_.getItemIcon(item()));
}

// Shortens its own copy of the runs; the comment keeps its whole text. The closed row also drops
// the alignment of each run.
void CHVPanelAnnotItem::showContents(CAgg runs) {
  const bool isWhole = isOpen();
  keepBeginning(runs.toVector(), isWhole ? kOpenCharacters : kClosedCharacters);
  if (!isWhole)
    for (CAgg& run : runs.toVector()) run.remove(CEStr("alignment"));
  const CHVRichStaticTextView& contents = isWhole ? views_->contentsFull : views_->contentsShort;
  contents.SetText(inDisplayForm(std::move(runs)).get());
  contents.Show(true);
}

void CHVPanelAnnotItem::openStateChanged() {
  if (!views_) return;
  // The edit ends before refresh(), which would otherwise leave the contents as they are.
  if (views_->editedRuns && !isOpen()) handler_.endEdit(CHVAnnotPanelHandler::Writing::kLater);
  refresh();
}

// Review states that show below a comment join it without a line.
void CHVPanelAnnotItem::selectedStateChanged() {
  if (!views_) return;
  const CHVPanelItem* const first = isOpen() ? firstChild() : nullptr;
  views_->frame.setEdges(isSelected(), !first || first->getType() == kAnnot);
}

void CHVPanelAnnotItem::childrenChanged() {
  if (!views_) return;
  const CEStr summary = isOpen() ? CEStr() : summaryOf(handler_.classifyChildren(this));
  setText(views_->summaryText, summary);
  views_->summaryText.Show(!summary.isEmpty());
  // Has to come before isStripe_ is read. The root does the work once after a change, and the
  // other replies find it done. The root itself is not striped.
  if (threadRoot_ != this) threadRoot_->colorizeReplies();
  const HVBrush brush = isStripe_ ? kBrushStripe : kBrushList;
  if (std::exchange(views_->background, brush) != brush) {
    views_->frame.setBackground(brush);
    views_->contentsShort.SetBackgroundColor(brush);
    views_->contentsFull.SetBackgroundColor(brush);
  }
  selectedStateChanged();
}

// Counts comments only, in the order in which they are visited: the first, third and fifth reply
// get a stripe, the second and fourth do not, and review states between them change nothing.
void CHVPanelAnnotItem::colorizeReplies() {
  if (!std::exchange(stripesAreDue_, false)) return;
  bool isStripe = false;
  handler_.forEachRowBelow(this, [&](CHVPanelItem& row) {
    if (row.getType() == kAnnot) static_cast<CHVPanelAnnotItem&>(row).isStripe_ = isStripe = !isStripe;
  });
}

// --- Editing the text ----------------------------------------------------------------------------------

bool CHVPanelAnnotItem::mayEdit() const {
  // The text is fetched only when the flags and the handler both allow a change.
  return !(PDModel::annotationFlags(annot_->getAnnot()) & (kAnnotReadOnly | kAnnotLockedContents)) &&
         CHVAnnotAnnotHandler::mayChange(*annot_) && !isReadInPart(annot_->getParam(richContents_K));
}

// Null whenever the static text shows, even if the editor's view was made for an earlier edit.
// Callers test this before they touch editedRuns.
const CHVTextEditView* CHVPanelAnnotItem::editor() const {
  return views_ && views_->editedRuns ? &views_->contentsEdit : nullptr;
}

void CHVPanelAnnotItem::createEditor() {
  using Writing = CHVAnnotPanelHandler::Writing;
  CHVTextEditView& edit = views_->contentsEdit;
  edit.SetHVBaseView(HVTextEditView::create(views_->contentsSwitch.view(), {}));
  edit.SetFontFlags(kFontContents);
  edit.SetAutoResize(true, true, true);
  edit.SetCommitOnDeactivate(true);
  edit.SetCancelOnEscape(true);
  edit.SetChangeProc([](HVView, void* row) { rowOf(row).noteTyping(); });
  edit.SetCommitProc([](HVView, HSCabinet, void* row) {
    // A commit that arrives after the edit has ended finds no editor and is passed over.
    if (rowOf(row).editor()) rowOf(row).handler_.editorLostKeyboard();
    return true;
  });
  edit.SetCancelProc([](HVView, int16_t reason, void* row) {
    // Escape does not throw the typed text away: it ends the edit with immediate writing. Any
    // other reason ends it without writing.
    rowOf(row).handler_.endEdit(reason == kCancelledByEscape ? Writing::kNow : Writing::kNever);
  });
  edit.SetContextMenuProc([](HVView view, int32_t x, int32_t y, void* row) {
    HVBaseView::toScreenPoint(view, &x, &y);
    rowOf(row).handler_.popUpEditMenu(x, y);
  });
  edit.SetChangeData(this);
  edit.SetCommitData(this);
  edit.SetCancelData(this);
  edit.SetContextMenuData(this);
}

// Without views the wish is only noted, and didAttach() calls again once they are there. The
// editor is filled before it gets the keyboard, so editor() is already valid for its procedures.
void CHVPanelAnnotItem::startEdit() {
  pendingEdit_ = !views_;
  if (pendingEdit_) return;
  CHVTextEditView& edit = views_->contentsEdit;
  if (!edit.view()) createEditor();
  fillEditor();
  edit.Show(true);
  edit.SetFocus();
}

void CHVPanelAnnotItem::fillEditor() {
  views_->contentsEdit.SetRichText(inDisplayForm(annot_->getParam(richContents_K)).get());
  // Read back from the editor instead of taken from the comment, so that a difference made by the
  // conversion does not pass for typing.
  views_->editedRuns = runsIn(views_->contentsEdit);
  // Comes last, so that a change reported while the text was being set does not count as typed.
  setTyped(false);
}

// Having nothing to undo is not enough. If "ab" became "abc" and that was taken by
// takeTypedText(), undoing back to "ab" differs from editedRuns and still counts as typed.
void CHVPanelAnnotItem::noteTyping() {
  if (editor()) setTyped(editor()->CanPerformOp(kEditUndo) || runsIn(*editor()) != *views_->editedRuns);
}

// The host hears of changes only, so repeated calls with one value are harmless. Needs the views.
void CHVPanelAnnotItem::setTyped(bool isTyped) {
  if (std::exchange(views_->isTyped, isTyped) != isTyped)
    HavrViewUserInterface::commentIsTyped(handler_.getHVDoc(), isTyped);
}

void CHVPanelAnnotItem::followText(bool dropsTyped) {
  if (!editor() || (views_->isTyped && !dropsTyped)) return;
  // Only the plain texts are compared, so a change of formatting alone does not refill the editor.
  if (annot_->getParam(contents_K).toEStr() != CPDAnnotImpl::textOfRuns(runsIn(*editor()))) fillEditor();
}

std::optional<CAgg> CHVPanelAnnotItem::takeTypedText() {
  if (!editor()) return {};
  setTyped(false);
  CAgg runs = runsIn(views_->contentsEdit);
  if (runs == *views_->editedRuns) return {};
  // What is handed out becomes the new basis for comparison: a second call gives nothing until the
  // text changes again.
  return views_->editedRuns = std::move(runs);
}

bool CHVPanelAnnotItem::isEmptied() const { return editor() && GoesWithText(*annot_, runsIn(*editor())); }

// If "ab" was typed and undone to "a", redoing everything brings back "ab" for the caller, and
// then the editor is given "a" again. That text is kept in display form, so it returns without a
// conversion.
std::optional<CAgg> CHVPanelAnnotItem::takeUndoneText() {
  if (!editor() || !editor()->CanPerformOp(kEditRedo)) return {};
  const HSCabinetOwner now(HSExtra::newCabinet());
  editor()->GetRichText(now.get());
  while (editor()->CanPerformOp(kEditRedo)) editor()->PerformOp(kEditRedo);
  CAgg undone = runsIn(*editor());
  editor()->SetRichText(now.get());
  return undone;
}

std::optional<CAgg> CHVPanelAnnotItem::endEdit() {
  pendingEdit_ = false;
  if (!editor()) return {};
  std::optional<CAgg> typed = takeTypedText();
  // After takeTypedText(), which needs the editor, and before showContents(), so that a commit
  // caused by the switch finds no edit to end.
  views_->editedRuns.reset();
  // The comment may still hold the old text at this point, so the typed runs are shown from here.
  showContents(typed ? *typed : annot_->getParam(richContents_K));
  return typed;
}
