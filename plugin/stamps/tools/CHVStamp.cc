/*
 * Provides the stamp tool, which is at the same time the handler of stamp annotations, and a
 * second tool that stamps with the picture on the clipboard. Each has a button that is built on
 * its tool. The Init functions make the tool before the button and the Term functions delete them
 * the other way round, so a button does not outlive its tool.
 */
#include "plugin/stamps/tools/CHVStamp.h"

#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/platform/unix/ClipboardImage.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/stamps/tools/CHVStampAnnotToolButton.h"
#include "plugin/stamps/tools/CHVStampToolBase.h"
#include "resources/strings/stamps.h"

namespace {

class CHVStamp : public CHVAnnotAnnotHandler, public CHVStampToolBase {
 public:
  CHVStamp() {
    registerHandler();
    init();
  }

  // --- The tool ---
  HSAtom getToolType() const override { return Stamp_K; }
  // Asked of the keyboard at each call: holding Control or Alt makes the ordinary tool take the
  // clipboard for that moment.
  bool useClipboard() const override { return HavrView::modifierKeys() & (kControlModifier | kAltModifier); }

  // --- The handler ---
  HSAtom handlesSubtype() const override { return Stamp_K; }
  StrIDS getUINameID() const override { return IDS_STAMP_UINAME; }
  const char* getIconName() const override { return "A_StampDyn_Lg_N.bundle"; }
  uint32_t getHVAuthoringEditOps() const override { return kEditOpsOfResizable; }
  bool getMaintainAspectRatio() const override { return true; }

  CHSText getAccessibilityLabel(const CPDAnnot& annot) const override {
    const CHSText subject = annot.getParam(subject_K).toCHSText();
    // The subject follows on a line of its own; without one, the general label stands alone.
    return miGetZString(IDS_ACCESS_LABEL_STAMP) + (subject.isEmpty() ? "" : "\n" + subject.utf8());
  }
  CHSText getAccessibilityName(const CPDAnnot& annot) const override { return getAccessibilityLabel(annot); }

  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override {
    setUpSelectionVisualBasedOnRect(annot, true, false, visual, handles, true);
  }
  void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect&, const HVRect&) override {
    drawStatus(annot, pageView);
    drawFocus(annot, pageView);
  }
};

class CHVStampFromClipboard : public CHVStampToolBase {
 public:
  CHVStampFromClipboard() { init(); }

  HSAtom getToolType() const override { return StampFromClipboard_K; }
  bool useClipboard() const override { return true; }
  bool computeEnabled() override { return CHVStampToolBase::computeEnabled() && mdBitmapWasSeenOnClipboard(); }
  // Names the more basic class on purpose of the call: whatever CHVStampToolBase does on
  // activation is passed over.
  void activate(bool persistent) override { CHVAnnotTool::activate(persistent); }

  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override {
    // False leaves the cursor to the annotation under the pointer; true below says that this tool
    // has set it.
    if (shouldDeferAdjustCursorToAnnot(pageView, x, y)) return false;
    setOwnCursor();
    return true;
  }
};

class CHVStampAnnotFromClipboardToolButton : public CHVAnnotToolButton {
 public:
  explicit CHVStampAnnotFromClipboardToolButton(CHVAnnotTool* tool) {
    init(tool, false);
    // Whether the button is enabled depends on the clipboard, which changes without any action on
    // the button.
    mdWatchClipboard([this] { refresh(); });
  }
  // The watching procedure holds this button, so it must be gone before the button is.
  ~CHVStampAnnotFromClipboardToolButton() override { mdWatchClipboard(nullptr); }

  HSAtom getType() const override { return StampFromClipboard_K; }
  StrIDS getHelpID() override { return IDS_STAMP_FROM_CLIPBOARD_TOOL; }
  StrIDS getShowLabelID() override { return IDS_STAMP_FROM_CLIPBOARD_LABEL; }
  const char* getIconName() override { return "A_PasteToStampDyn_Lg_N.bundle"; }
  const char* getSmallIconName() const override { return "A_PasteToStampDyn_Sm_N.bundle"; }
  HSAtom getFlyout() override { return None_K; }
  bool isAdvancedToolButton() override { return true; }
  bool computeEnabled() override { return CHVAnnotToolButton::computeEnabled() && mdBitmapWasSeenOnClipboard(); }
};

// Plain pointers, so that nothing is constructed before the Init functions run; null means not
// there.
CHVStamp* gStamp = nullptr;
CHVStampAnnotToolButton* gStampButton = nullptr;
CHVStampFromClipboard* gFromClipboard = nullptr;
CHVStampAnnotFromClipboardToolButton* gFromClipboardButton = nullptr;

}  // namespace

void CHVStampInit() {
  // The store is set up before the tool and the button exist.
  CStamps::init();
  gStamp = new CHVStamp;
  gStampButton = new CHVStampAnnotToolButton(gStamp);
}

void CHVStampTerm() {
  // The global is null before the destructor starts, so CHVStampToolButtonExecute() cannot reach a
  // button that is being deleted.
  delete std::exchange(gStampButton, nullptr);
  delete std::exchange(gStamp, nullptr);
}

void CHVStampFromClipboardInit() {
  gFromClipboard = new CHVStampFromClipboard;
  gFromClipboardButton = new CHVStampAnnotFromClipboardToolButton(gFromClipboard);
}

void CHVStampFromClipboardTerm() {
  delete std::exchange(gFromClipboardButton, nullptr);
  delete std::exchange(gFromClipboard, nullptr);
}

void CHVStampToolButtonExecute() {
  // Does nothing before CHVStampInit() or after CHVStampTerm().
  if (gStampButton) gStampButton->execute();
}
