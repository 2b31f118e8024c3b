/*
 * Runs an edit of a comment's text on the page and writes the result into the comment. The tool
 * owns the open edit; prepareEdit clears the way for it and openEdit starts it. Every ordinary end
 * goes through the host: finish() only takes the focus away, and the host then calls
 * FinalizeEditSession, which takes the edit out of the tool, stores the text and destroys the edit
 * on return. A save in between stores the text without ending anything, and the death of the
 * comment ends the edit with nothing stored.
 */
#include "plugin/tools/drawing/CAnnotTextEditMgr.h"

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/StoredEdits.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotID.h"
#include "plugin/tools/drawing/CHVDrawnAnnotHandler.h"
#include "plugin/ui/comments/TypedTexts.h"

namespace {

constexpr int32_t kBeforeOthers = INT32_MIN + 1;  // who make appearances of the text

// Tells the host, for as long as it lives, that much is being written to a document.
class BulkWriting {
 public:
  // The mode is passed as value and as mask, so only this bit is touched. The destructor puts back
  // the bit as it was, so one that was set before stays set. file_ has to be declared before
  // before_, whose initialiser uses it.
  explicit BulkWriting(PDDoc document)
      : file_(PDModel::documentFile(document)), before_(HavrSupport::setFileMode(file_, kMode, kMode)) {}
  ~BulkWriting() {
    guarded([this] { HavrSupport::setFileMode(file_, before_, kMode); });
  }
  BulkWriting(const BulkWriting&) = delete;
  BulkWriting& operator=(const BulkWriting&) = delete;

 private:
  static constexpr uint32_t kMode = 0x1000;
  HSFile file_;
  uint32_t before_;
};

}  // namespace

// --- The edit --------------------------------------------------------------------------------------------

CAnnotTextEditMgr::CAnnotTextEditMgr(CHVTextEditingTool& tool, CPDAnnot& annot, HVPageView pageView,
                                     const ATSInteractiveParamsRec& parameters)
    : CHavrTextEditMgr(annot.getAnnot(), pageView, parameters), tool_(tool), annot_(&annot) {
  annot.addObserver(this);
  // The destructor must name the same function and the same data to end this.
  Notifications::modelDocumentWillBeSaved.listen(gExtensionID, &documentWillBeSaved, this, kBeforeOthers);
}

CAnnotTextEditMgr::~CAnnotTextEditMgr() {
  Notifications::modelDocumentWillBeSaved.stopListening(gExtensionID, &documentWillBeSaved, this);
  // Null when the comment died first; willDie has then removed the observer already.
  if (annot_) annot_->removeObserver(this);
}

void CAnnotTextEditMgr::finish() { HavrView::clearFocusAnnotation(getPageView()); }

// The typing goes on: only the text so far comes into the file.
void CAnnotTextEditMgr::documentWillBeSaved(PDDoc document, const PDSaveParameters*, void* data) {
  auto& edit = *static_cast<CAnnotTextEditMgr*>(data);
  // The notice comes for other documents too. It may also come before the session exists, because
  // listening starts in the constructor and createContext is called later.
  if (!edit.getContext() || !edit.annot_ || edit.annot_->getDoc() != document) return;
  guarded([&] {
    edit.store(*edit.annot_);
    // Reached only if storing did not fail, so a text that was not written is not marked as
    // stored.
    HavrTextServices::sessionWasStored(edit.getContext());
  });
}

void CAnnotTextEditMgr::FinalizeEditSession() {
  // Comes first: the tool no longer knows this edit, so a deletion during the steps below cannot
  // end it a second time. The object lives until self goes out of scope.
  const std::unique_ptr<CAnnotTextEditMgr> self = tool_.unawaken(*this);
  if (!annot_) return;
  const BulkWriting writing(annot_->getDoc());
  end(*annot_);
  // Storing can delete the comment, and willDie then clears annot_, so it is tested again.
  if (annot_ && !annot_->isDying()) leaveUndoneToRedo(*annot_);
}

void CAnnotTextEditMgr::leaveUndoneToRedo(const CPDAnnot& annot) {
  // The undone typing is put back into the session before the text is read. This has to follow
  // end(), which would otherwise store the undone text as well. If "abc" was undone to "a", the
  // comment holds "a" and the redo holds "abc".
  if (HavrTextServices::bringBackTyping(getContext())) LeaveToRedo(annot, changeForRedo(annot, paramsOfText(annot)));
}

std::function<void()> CAnnotTextEditMgr::changeForRedo(const CPDAnnot& annot, CAgg params) {
  // Keeps an identifier and not the pointer, because the comment may be gone when Redo is chosen.
  // Nothing happens then.
  return [comment = CPDAnnotID(&annot), params = std::move(params)] {
    if (CPDAnnot* const annot = comment.getCPDAnnot()) WriteTextParams(*annot, params);
  };
}

void CAnnotTextEditMgr::store(CPDAnnot& annot) {
  if (HavrTextServices::isSessionChanged(getContext())) annot.setParams(paramsOfText(annot), getTrace());
}

CAgg CAnnotTextEditMgr::paramsOfText(const CPDAnnot& annot) {
  CAgg runs = HSCab2CAgg(HSCabinetOwner(HavrTextServices::sessionRuns(getContext())).get());
  // An emptied text is written as an empty list, so that the old contents do not remain.
  if (runs.toVector().empty()) return CAgg::HSAtomMap{{richContents_K, CAgg::Vector()}};
  HavrTextServices::setSessionFontDocument(getContext(), PDModel::objectStore(annot.getDoc()));
  return paramsForRuns(annot, runs.toVector());
}

void CAnnotTextEditMgr::willDie(CPDAnnot* annot) {
  annot->removeObserver(this);
  // Cleared before finish(), so that FinalizeEditSession stores nothing into a dying comment. If
  // the tool no longer holds this edit, it is ending already and must not be ended again.
  annot_ = nullptr;
  if (tool_.getEdit() == this) finish();
}

bool CAnnotTextEditMgr::ControlRectDidChange(const HSFixedRect& control, HSFixedRect& background) {
  background_ = annot_->generateBackground(&control, &background);
  return true;
}

MoxObj CAnnotTextEditMgr::GenerateBackground() {
  // Made only if no change of the rectangle has supplied one before.
  if (!background_) background_ = makeFirstBackground(*annot_);
  return background_;
}

// --- Its tool --------------------------------------------------------------------------------------------

void CHVTextEditingTool::finishEdit() {
  if (edit_) edit_->finish();
}

std::unique_ptr<CAnnotTextEditMgr> CHVTextEditingTool::unawaken(const CAnnotTextEditMgr& edit) {
  // The move leaves edit_ null. Any other edit changes nothing here.
  return edit_.get() == &edit ? std::move(edit_) : nullptr;
}

bool CHVTextEditingTool::prepareEdit(HVPageView pageView, CPDAnnot& annot) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  if (annot.getPage() < 0 || !mayEditContents(document, annot)) return false;
  // Leaves edit_ empty for openEdit. Assigning over an open edit would destroy it without storing
  // its text.
  finishEdit();
  HavrView::clearSelection(document, true);
  CHVAnnotAnnotHandler::clearSelectionVisual(annot);
  return true;
}

void CHVTextEditingTool::openEdit(std::unique_ptr<CAnnotTextEditMgr> edit, HVPageView pageView, int32_t x, int32_t y) {
  HavrView::setFocusAnnotation(pageView, edit->getAnnot()->getAnnot(), 0);
  const CKeepPDDocFlags keepFlags(HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView)));
  edit_ = std::move(edit);  // whoever hears of the new selection finds the edit
  if (!guarded([this] { edit_->createContext(); })) {
    // Read before the cleanup, whose host calls may change it. The edit is gone before the focus
    // is cleared, so no half-made session is finalized.
    const int32_t error = Core::errorCode();
    edit_.reset();
    HavrView::clearFocusAnnotation(pageView);
    raiseHostError(error);
  }
  // The edit may have ended while its session was being made, and has then left the tool.
  if (edit_) HavrTextServices::clickInSession(edit_->getContext(), x, y);
}

ATSInteractiveParamsRec CHVTextEditingTool::newEditParameters(ATSEditKind kind, StrIDS title) {
  CHSText text;
  text.set(title);
  ATSInteractiveParamsRec parameters;
  parameters.kind = kind;
  parameters.title = text.release();
  if (HavrView::booleanPreference("Intl", "RTLUI", false)) parameters.flags |= kEditRightToLeft;
  return parameters;
}
