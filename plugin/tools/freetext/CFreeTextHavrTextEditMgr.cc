/*
 * Turns what was typed in the host's edit control into the parameters of a free text.
 * newFreeTextEdit() picks one of three edits: a plain one, one for typewritten text that must not
 * stay blank, and one for callouts. They share textParams() for the text and its font, while
 * paramsForRuns() adds the box, and for a callout the line. Storing can happen before the end, so
 * the typewriter and callout edits remember between calls what the comment and the history already
 * have.
 */
#include "plugin/tools/freetext/CFreeTextHavrTextEditMgr.h"

#include <algorithm>
#include <utility>

#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/freetext/CPDFreeText.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "plugin/ui/comments/TypedTexts.h"

namespace {

class CFreeTextHavrTextEditMgr : public CAnnotTextEditMgr {
 public:
  CFreeTextHavrTextEditMgr(CHVTextEditingTool& tool, CPDAnnot& annot, HVPageView pageView,
                           const ATSInteractiveParamsRec& parameters)
      : CAnnotTextEditMgr(tool, annot, pageView, parameters), mayShrink_(parameters.wrapWidth == 0) {}

 protected:
  // Stores the text. After Escape the comment is selected, so that the keyboard goes on with it.
  void end(CPDAnnot& annot) override {
    store(annot);
    // Storing may have cost the comment or the document, so both are checked before anything is
    // selected.
    const HVDoc document = HavrView::documentOfPageView(getPageView());
    if (endedByEscape() && getAnnot() && HavrView::documentIsLive(document))
      CHVAnnotAnnotHandler::updateSelect(0, document, &annot, 1);
  }

  virtual CAgg textParams(const CAgg::Vector& runs) const {
    CAgg params;
    // The first run alone decides the size of the whole comment, so there must be at least one
    // run. The differences between runs survive in the rich contents.
    if (runs[0].has("textSize")) params[textSize_K] = runs[0]["textSize"];
    if (const HSAtom font = HavrTextServices::sessionFont(getContext(), 1); font != kNoAtom) params[textFont_K] = font;
    params[richContents_K] = runs;
    return params;
  }

  static CFPRect boxRound(const HSFixedRect& control, const CPDAnnot& annot) {
    // The control covers only the text; the comment's rectangle is larger by the margins.
    return CFPRect::fromFixed(control).outset(PDFreeTextGetCtrlMargins(annot));
  }
  CFPRect boxOfText(const CPDAnnot& annot) const {
    HSFixedRect control;
    HavrTextServices::sessionControlRect(getContext(), &control);
    return boxRound(control, annot);
  }

 private:
  CAgg paramsForRuns(const CPDAnnot& annot, const CAgg::Vector& runs) override {
    const CFPRect old = annot.getParam(rect_K).toCFPRect();
    CFPRect box = boxOfText(annot);
    // With a wrap width the box can grow but not shrink, each direction for itself. If the old box
    // goes from 100 to 200 and the text needs 60, it stays at 100 to 200; if the text needs 130,
    // the new edges count.
    if (!mayShrink_ && box.width() < old.width()) box.left = old.left, box.right = old.right;
    if (!mayShrink_ && box.height() < old.height()) box.bottom = old.bottom, box.top = old.top;
    CAgg params = textParams(runs);
    params[rect_K] = box;
    return params;
  }

  bool mayShrink_;
};

// Typewritten text without a letter would lie on the page and not be seen: then the comment goes, and no file gets it
// meanwhile. A new one becomes a step in the history with its first text.
class CFreeTextCTTHavrTextEditMgr : public CFreeTextHavrTextEditMgr {
 public:
  CFreeTextCTTHavrTextEditMgr(CHVTextEditingTool& tool, CPDAnnot& annot, HVPageView pageView,
                              const ATSInteractiveParamsRec& parameters, bool isNew)
      : CFreeTextHavrTextEditMgr(tool, annot, pageView, parameters),
        isNew_(isNew),
        hadText_(!annot.getParamAsText(contents_K).isEmpty()) {
    Notifications::modelDocumentWasSaved.listen(gExtensionID, &documentWasSaved, this, INT32_MIN);
  }
  ~CFreeTextCTTHavrTextEditMgr() override {
    // The listener was registered with "this" as its data, so it has to go before the object does.
    Notifications::modelDocumentWasSaved.stopListening(gExtensionID, &documentWasSaved, this);
  }

  uint32_t getTrace() const override { return isNew_ ? kStampModDate : kUserEdit; }

 private:
  void store(CPDAnnot& annot) override {
    // Blank text is not stored if the comment can be taken off the page. If it cannot, it stays in
    // the file and is stored like any other.
    isInFile_ = !goesWithoutText() || !takeFromPage(annot);
    if (!isInFile_) return;
    CFreeTextHavrTextEditMgr::store(annot);
    // During the store above isNew_ still holds, so getTrace() answers kStampModDate. Only then is
    // the creation reported, once and with the text in place; later stores are user edits.
    if (!isNew_ || annot.getParamAsText(contents_K).isEmpty()) return;
    isNew_ = false;
    hadText_ = true;
    gCPDAnnotFactory->didPerformUndoable(CPDAnnotFactoryObserver::kCreated, &annot);
  }

  void end(CPDAnnot& annot) override {
    // A save may have been started without its notice arriving, so the comment returns to its page
    // before it is stored or destroyed.
    putBackOnPage();
    if (!goesWithoutText()) return CFreeTextHavrTextEditMgr::end(annot);
    if (isNew_) leaveUndoneToRedo(annot);
    const CKeepPDDocFlags keepFlags(annot.getDoc(), isInFile_ ? 0 : uint32_t{kDocNeedsSave});
    annot.destroy(!isNew_);
  }

  bool goesWithoutText() const {
    // A comment that is not new and was blank before the edit is left alone. Only a new one, or
    // one whose text was deleted in this edit, goes.
    return (isNew_ || hadText_) &&
           isBlankText(HSCab2CAgg(HSCabinetOwner(HavrTextServices::sessionRuns(getContext())).get()));
  }

  std::function<void()> changeForRedo(const CPDAnnot& annot, CAgg params) override {
    if (!isNew_) return CFreeTextHavrTextEditMgr::changeForRedo(annot, std::move(params));
    // Redo has no comment to change here, so it makes one from the full set of parameters. The
    // function keeps copies and not the comment itself, which end() destroys.
    CAgg all = annot.getParams();
    all.combine(std::move(params), false);
    return [document = annot.getDoc(), all] { gCPDAnnotFactory->newAnnot(document, all, kUserEdit); };
  }

  // Takes the comment away while the document is written, without telling anybody: the edit goes on. False for a
  // comment that lies in the page's list itself and would be lost.
  bool takeFromPage(const CPDAnnot& annot) {
    const MoxObj comment = PDModel::annotationObject(annot.getAnnot());
    if (!Mox::isIndirect(comment)) return false;
    const CKeepPDDocFlags keepFlags(annot.getDoc());
    const MoxObj list = Mox::entryValue(PDModel::pageObject(annot.getPDPage()), Annots_K);
    for (int32_t place = Mox::arrayLength(list); place-- > 0;) {
      if (Mox::elementValue(list, place) != comment) continue;
      Mox::removeElement(list, place);
      taken_ = {list, place};
      return true;
    }
    return false;
  }
  void putBackOnPage() {
    // The exchange empties taken_, so the notice of the save and the end of the edit can both call
    // this and the comment is still inserted only once.
    const auto [list, place] = std::exchange(taken_, {});
    if (!list || !getAnnot()) return;
    const CKeepPDDocFlags keepFlags(getAnnot()->getDoc());
    // The list may have become shorter meanwhile: a comment taken from place 3 goes to place 2 if
    // only two entries are left.
    Mox::insertElement(list, std::min(place, Mox::arrayLength(list)),
                       PDModel::annotationObject(getAnnot()->getAnnot()));
  }
  static void documentWasSaved(PDDoc document, int32_t, void* data) {
    auto& edit = *static_cast<CFreeTextCTTHavrTextEditMgr*>(data);
    // The notice comes for other documents too, and must not bring the comment back while its own
    // is still being written.
    if (edit.getAnnot() && edit.getAnnot()->getDoc() == document) guarded([&edit] { edit.putBackOnPage(); });
  }

  CAgg textParams(const CAgg::Vector& runs) const override {
    CAgg params = CFreeTextHavrTextEditMgr::textParams(runs);
    if (runs[0].has("linespacing")) params[linespacing_K] = runs[0]["linespacing"];
    return params;
  }

  struct Place {
    MoxObj list;
    int32_t index = 0;
  };
  bool isNew_, hadText_;
  // Initialized from isNew_, so it has to be declared after it.
  bool isInFile_ = !isNew_;
  Place taken_;
};

// The comment changes with the box while somebody types. That leaves no trace: before the text is stored it is put
// back, so that the step in the history begins with the callout as it was before the edit.
class CFreeTextCalloutHavrTextEditMgr : public CFreeTextHavrTextEditMgr {
 public:
  CFreeTextCalloutHavrTextEditMgr(CHVTextEditingTool& tool, CPDAnnot& annot, HVPageView pageView,
                                  const ATSInteractiveParamsRec& parameters)
      : CFreeTextHavrTextEditMgr(tool, annot, pageView, parameters),
        before_(PDFreeTextCalloutGetParams(annot)),
        stored_(before_),
        now_(before_) {}

 private:
  bool ControlRectDidChange(const HSFixedRect& control, HSFixedRect& background) override {
    PDFreeTextCalloutFollowBox(now_, boxRound(control, *getAnnot()));
    PDFreeTextCalloutSetParams(*getAnnot(), now_, false, kNoTrace);
    return CFreeTextHavrTextEditMgr::ControlRectDidChange(control, background);
  }

  void store(CPDAnnot& annot) override {
    if (now_.box != stored_.box || now_.line != stored_.line)
      PDFreeTextCalloutSetParams(annot, stored_, false, kNoTrace);
    CFreeTextHavrTextEditMgr::store(annot);
    // Read back from the comment, so that the next store returns to this state and not to the one
    // before the edit.
    stored_ = PDFreeTextCalloutGetParams(annot);
  }

  CAgg paramsForRuns(const CPDAnnot& annot, const CAgg::Vector& runs) override {
    // Each step works on what the one before left in now_: first the box, then the line that is
    // routed to it, then the fit to the page. Line and box are read only after the last.
    PDFreeTextCalloutFollowBox(now_, withOldLineLength(boxOfText(annot)));
    PDFreeTextCalloutRouteCalloutLine(now_.line, now_.box, false);
    bumpCalloutTextBox(now_, annot.getPDPage());
    CAgg params = textParams(runs);
    params[callout_K] = CPDFreeText::calloutToAgg(now_.line);
    params[rect_K] = now_.box;
    return params;
  }

  // The box gets no narrower, as one reads.
  CFPRect withOldLineLength(CFPRect box) const {
    // The line length is the width at 0 and 180 degrees and the height at 90 and 270, and the edge
    // where lines begin stays fixed. With an old width of 120, a box from 250 to 300 becomes 250
    // to 370 at 0 degrees, but 180 to 300 at 180.
    const double width = before_.box.width(), height = before_.box.height();
    if (before_.rotation == 0 && box.width() < width) box.right = box.left + width;
    if (before_.rotation == 90 && box.height() < height) box.top = box.bottom + height;
    if (before_.rotation == 180 && box.width() < width) box.left = box.right - width;
    if (before_.rotation == 270 && box.height() < height) box.bottom = box.top - height;
    return box;
  }

  // before_ sets the least line length for the whole edit, stored_ is what the last store left,
  // and now_ follows the typing.
  const PDFreeTextCallout before_;
  PDFreeTextCallout stored_, now_;
};

}  // namespace

std::unique_ptr<CAnnotTextEditMgr> newFreeTextEdit(CHVTextEditingTool& tool, CPDAnnot& annot, HVPageView pageView,
                                                   const ATSInteractiveParamsRec& parameters, bool isNew) {
  // The intent is asked first, so typewritten text gets its own edit even if it has a callout
  // line. The other two edits take no notice of isNew.
  if (annot.getIntent() == FreeTextTypewriter_K)
    return std::make_unique<CFreeTextCTTHavrTextEditMgr>(tool, annot, pageView, parameters, isNew);
  if (PDFreeTextHasCalloutLine(annot))
    return std::make_unique<CFreeTextCalloutHavrTextEditMgr>(tool, annot, pageView, parameters);
  return std::make_unique<CFreeTextHavrTextEditMgr>(tool, annot, pageView, parameters);
}
