// Which palettes there are, and when they open by themselves: at the start when one was open at the last quit, and for
// a document that has come to be approved.
#include <map>

#include "host/api/Notifications.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/tools/CHVToolButton.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/approval/ApprovalReviews.h"
#include "plugin/stamps/palette/CHVStampsPalette.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/ui/comments/CTDMIdentityDlg.h"
#include "plugin/ui/comments/HVProdHasHanko.h"
#include "resources/strings/stamps.h"

namespace {

constinit const CLazyAtom StampPalette_K{"StampPalette"};

constexpr char kSection[] = "Marqel", kInvisible[] = "StampsPaletteInvisible";

// Asking is enough to make the palette object, though not its window.
CHVStampsPalette* activePalette() { return CHVStampsPalette::GetStampsPalette(HavrView::activeDocument()); }

// The button that opens the palette, for those who sign with a seal.
class CHVStampPaletteToolButton : public CHVToolButton {
 public:
  CHVStampPaletteToolButton() { init("endDialogGroup", true, nullptr, true); }

  HSAtom getType() const override { return StampPalette_K; }
  StrIDS getHelpID() override { return IDS_STAMP_PALETTE_TIP_TEXT; }
  StrIDS getShowLabelID() override { return IDS_STAMP_PALETTE_LABEL_TEXT; }
  const char* getIconName() override { return "A_J_Hanko_Lg_N.png"; }
  const char* getSmallIconName() const override { return "A_J_Hanko_Sm_N.png"; }
  bool isOkToBeAFavoriteToolBtn() const override { return true; }
  bool computeMarked() override { return activePalette() && activePalette()->isVisible(); }
  void execute() override {
    if (CHVStampsPalette* const palette = activePalette()) palette->ToggleStampsPalette();
  }
};

// A map keeps its elements in place, which the palettes need: their addresses are in gPalettes and
// in deferred calls.
struct Palettes {
  std::map<HVDoc, CHVStampsPalette> byDocument;  // the shared one under null
  std::vector<HVDoc> justOpened;
  std::optional<CHVStampPaletteToolButton> button;
};
// The handlers below use this without a check, so they may be registered only while it is set.
Palettes* gAll = nullptr;  // from the start to the quit

void CheckInitVisibilityOnIdle(void*) {
  // The preference says that the palette is hidden, and true is the fallback, so with nothing
  // stored it stays closed.
  if (!HavrView::booleanPreference(kSection, kInvisible, true)) CHVStampsPalette::ShowPaletteMenuItemExec(nullptr);
}

void offerApprovalStamps(CHVStampsPalette& palette) {
  const CHSText category = miGetZString(IDS_APPROVAL_STAMPS);
  const CStamp *const first = CStamps()->getFirstStampForCategory(category), *const chosen =
                                                                                 CStamps()->getStampDefault();
  // A default stamp that is already of this category is left as the user chose it; only another
  // one, or none, is replaced by the first.
  if (first && (!chosen || chosen->getCategory() != category)) CStamps()->setStampAsDefault(first);
  // Has to come before showCategory, which finds no shelf until the window is made.
  palette.Modeless();
  palette.showCategory(category);
  CTDMIdentityDlg::FrontIdentityDlgIfNoNameEntered();
}

void HandleIdleCallback(void*) {
  // The list is emptied before the loop, so documents that open meanwhile go into a fresh one. A
  // document may also have closed before idle time, hence the test that it is live. The first that
  // qualifies ends the round, so several opened together bring up one palette.
  for (const HVDoc document : std::exchange(gAll->justOpened, {}))
    if (HavrView::documentIsLive(document) && IsReceivedApprovalDoc(HavrView::modelDocumentOf(document)) &&
        HavrViewUserInterface::permitsQuietly(document, kPermAnnotations, kPermCreate))
      return offerApprovalStamps(*CHVStampsPalette::GetStampsPalette(document));
}

void HandleHVDocDidOpen(HVDoc document, int32_t error, void*) {
  // A failed opening is not noted. The others wait for idle time, where one call deals with all
  // that have gathered.
  if (error != 0) return;
  gAll->justOpened.push_back(document);
  HavrViewUserInterface::callDeferred(&HandleIdleCallback, nullptr);
}

// Ends only a palette that the document has to itself; the shared one is under null and stays.
void HandleHVDocWillClose(HVDoc document, void*) { gAll->byDocument.erase(document); }

void HandleActiveToolChange(HVDoc, HVTool*, HVTool*, void*) {
  for (auto& [document, palette] : gAll->byDocument) palette.highlightDefault();
}

// A palette that nobody asked for keeps its preferences: a run without windows must not close it for the next one.
void HandleHVAppWillQuit(void*) {
  // find() is used because GetStampsPalette would make the shared palette if there were none.
  if (const auto shared = gAll->byDocument.find({}); shared != gAll->byDocument.end()) {
    HavrViewUserInterface::setBooleanPreference(kSection, kInvisible, !shared->second.isVisible());
    gCHVPrefMgr->setPref("lastViewedStampCategory", CEStr(shared->second.getCurrentCategory().utf8()));
  }
  // Comes last, since it deletes the palette whose state has just been stored.
  CHVStampsPalette::term();
}

}  // namespace

void CHVStampsPalette::init() {
  if (gAll) return;
  // Made before the listening starts, as the handlers rely on it. A second init() stops at the
  // check above.
  gAll = new Palettes;
  if (HVProdHasHanko()) gAll->button.emplace();
  Notifications::applicationWillQuit.listen(gExtensionID, &HandleHVAppWillQuit, nullptr);
  Notifications::documentDidOpen.listen(gExtensionID, &HandleHVDocDidOpen, nullptr);
  Notifications::documentWillClose.listen(gExtensionID, &HandleHVDocWillClose, nullptr);
  Notifications::activeToolDidChange.listen(gExtensionID, &HandleActiveToolChange, nullptr);
  HavrViewUserInterface::callDeferred(&CheckInitVisibilityOnIdle, nullptr);
}

void CHVStampsPalette::term() {
  if (!gAll) return;
  Notifications::applicationWillQuit.stopListening(gExtensionID, &HandleHVAppWillQuit, nullptr);
  Notifications::documentDidOpen.stopListening(gExtensionID, &HandleHVDocDidOpen, nullptr);
  Notifications::documentWillClose.stopListening(gExtensionID, &HandleHVDocWillClose, nullptr);
  Notifications::activeToolDidChange.stopListening(gExtensionID, &HandleActiveToolChange, nullptr);
  HavrViewUserInterface::cancelDeferredCall(&CheckInitVisibilityOnIdle, nullptr);
  HavrViewUserInterface::cancelDeferredCall(&HandleIdleCallback, nullptr);
  // All notices and deferred calls are off by now. The pointer is cleared before the palettes are
  // destroyed, so GetStampsPalette gives null even during that, and a second term() does nothing.
  delete std::exchange(gAll, nullptr);
}

CHVStampsPalette* CHVStampsPalette::GetStampsPalette(HVDoc document) {
  if (!gAll) return nullptr;
  const HVDoc owner = document && HavrView::isInBrowser(document) ? document : HVDoc();
  // The first owner is the key and the second goes to the constructor, which runs only if there is
  // no entry yet. Two documents in the application's own windows both give null, and so the same
  // palette.
  return &gAll->byDocument.try_emplace(owner, owner).first->second;
}

void CHVStampsPalette::ShowPaletteMenuItemExec(void*) {
  if (CHVStampsPalette* const palette = activePalette()) palette->Modeless();
}
