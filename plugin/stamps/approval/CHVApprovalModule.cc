#include "plugin/stamps/approval/CHVApprovalModule.h"

#include <list>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CModule.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/script/CQSContext.h"
#include "plugin/script/CQSProxy.h"
#include "plugin/stamps/approval/ApprovalReviews.h"
#include "plugin/ui/comments/MQMakeAllCommentsReadOnly.h"
#include "resources/strings/stamps.h"

namespace {

constinit const CLazyAtom ApprovalDone_K{"ApprovalDone"};
constinit const CLazyAtom ApprovalReject_K{"ApprovalReject"};
constinit const CLazyAtom ApprovalSend_K{"ApprovalSend"};
constinit const CLazyAtom ApprovalSeparator_K{"ApprovalSeparator"};

// --- The three steps ---------------------------------------------------------------------------------------

// A script that fails has not done its step.
bool runWorkflowScript(PDDoc document, const char* name) {
  bool isDone = false;
  guarded([&] { isDone = CQS::docObject(document)[name]().boolean(); });
  return isDone;
}

void approve(PDDoc document) { runWorkflowScript(document, "MQContinueApproval"); }

// The script sends the document away, so its comments have to be read-only before.
void approveFinally(PDDoc document) {
  HavrView::beginUndoRun(document);
  const bool isDone =
      guarded([&] { MQMakeAllCommentsReadOnly(document, true); }) && runWorkflowScript(document, "MQEndApproval");
  if (!CPDDoc(document).isValid()) return;  // the script has closed it
  HavrView::endUndoRun(document, isDone);
  if (!isDone) return HavrView::undoRun(document);
  HavrView::clearUndo(document);
  gApprovalReviews->end(document);
}

void reject(PDDoc document) {
  if (runWorkflowScript(document, "MQRejectApproval") && CPDDoc(document).isValid()) gApprovalReviews->end(document);
}

// --- Their buttons -----------------------------------------------------------------------------------------

struct Step {
  const CLazyAtom& type;
  StrIDS label, help;
  const char* icon;
  void (*run)(PDDoc document);  // null: the separator
  bool isApprovable;            // needs the approver's stamp, or any other new comment
};

constexpr Step kSteps[] = {
    {ApprovalDone_K, IDS_APPROVAL_DONE, IDS_APPROVAL_DONE_TIP, "A_J_FinalApproval_Lg_N.png", &approveFinally, true},
    {ApprovalSend_K, IDS_APPROVAL_SEND, IDS_APPROVAL_SEND_TIP, "A_J_Approve_Lg_N.png", &approve, true},
    {ApprovalSeparator_K, kNoTitle, IDS_APPROVAL_SEND_TIP, nullptr, nullptr, false},
    {ApprovalReject_K, IDS_APPROVAL_REJECT, IDS_APPROVAL_REJECT_TIP, "A_J_Reject_Lg_N.png", &reject, false},
};

PDDoc activePDDoc() { return HavrView::modelDocumentOf(HavrView::activeDocument()); }

class CHVApprovalToolButton : public CHVAnnotToolButton {
 public:
  explicit CHVApprovalToolButton(const Step& step) : step_(step) {
    constexpr int32_t kInViewerOnly = 1;
    init(nullptr, true);
    HavrView::setButtonFlags(getHVToolButton(), kInViewerOnly);
  }

  HSAtom getType() const override { return step_.type; }
  StrIDS getHelpID() override { return step_.help; }
  StrIDS getShowLabelID() override { return step_.label; }
  const char* getIconName() override { return step_.icon; }
  bool isSeparator() const override { return !step_.run; }
  int16_t getLabelTextPriority() override { return 650; }
  HSAtom getFlyout() override { return None_K; }
  ToolButtonType getToolButtonType() override { return kApproval; }
  bool needsCustomDraw() override { return false; }
  bool computeVisible() override { return true; }

  bool computeEnabled() override {
    const PDDoc document = activePDDoc();
    return IsReceivedApprovalDoc(document) &&
           (!step_.isApprovable || gCPDAnnotFactory->getAddedAnnotCount(document) > 0);
  }
  void execute() override {
    if (step_.run && computeEnabled()) step_.run(activePDDoc());
  }

 private:
  const Step& step_;
};

class CApprovalStampObserver : private CPDAnnotFactoryObserver {
 public:
  CApprovalStampObserver() { gCPDAnnotFactory->addObserver(this); }
  ~CApprovalStampObserver() override { gCPDAnnotFactory->removeObserver(this); }

 private:
  void didAddAnnot(CPDAnnot* annot) override {
    if (annot->getSubtype() != Stamp_K || !IsReceivedApprovalDoc(annot->getDoc())) return;
    if (const HVToolbar toolbar = HavrView::toolbarNamed("ApprovalTB")) HavrView::updateToolbar(toolbar);
  }
};

class CHVApprovalModule : public CModule {
  bool init() override {
    for (const Step& step : kSteps) buttons_.emplace_back(step);
    observer_.emplace();
    return true;
  }
  bool term() override {
    observer_.reset();
    buttons_.clear();
    return true;
  }

  std::list<CHVApprovalToolButton> buttons_;
  std::optional<CApprovalStampObserver> observer_;
};

CHVApprovalModule* gModule = nullptr;

}  // namespace

void CHVApprovalInit() { gModule = new CHVApprovalModule; }

void CHVApprovalTerm() { delete std::exchange(gModule, nullptr); }
