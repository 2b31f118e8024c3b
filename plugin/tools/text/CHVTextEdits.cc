/*
 * Provides a text editing tool with a button, menu items, a tip and a help page. The tool is a
 * copy of the host's selection tool that answers to another type. Button and menu item both go
 * through startTool and are enabled by mayStartTool, so they cannot drift apart.
 */
#include "plugin/tools/text/CHVTextEdits.h"

#include "host/api/PDModel.h"
#include "host/api/dialogs/DialogWindows.h"
#include "host/api/viewer/HowTo.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/tools/text/TextCommands.h"
#include "plugin/ui/comments/MQFancyAlert.h"
#include "resources/strings/buttons.h"
#include "resources/strings/text-edits.h"

namespace {

namespace Interface = HavrViewUserInterface;

constinit const CLazyAtom kHowToPage("Review02.html");

void showTip(void*) {
  MQFancyAlertParamsRec alert;
  alert.number = 450;
  alert.title = IDS_TEXT_EDITS_TIP_TITLE;
  alert.entries = {
      {.text = IDS_TEXT_EDITS_TIP_B1},
      {.iconName = "C_InsertText-Edits.png", .header = IDS_TEXT_EDITS_TIP_H1, .text = IDS_TEXT_EDITS_TIP_BI1},
      {.iconName = "C_DeleteText-Edits.png", .header = IDS_TEXT_EDITS_TIP_H2, .text = IDS_TEXT_EDITS_TIP_BI2},
      {.iconName = "C_ReplaceText-Edits.png", .header = IDS_TEXT_EDITS_TIP_H3, .text = IDS_TEXT_EDITS_TIP_BI3}};
  alert.button1 = IDS_OK;
  alert.hasCheckBox = true;
  alert.preferenceKey = "Marqel:TextEditsNotify";
  MQFancyAlert(alert);
}

bool mayStartTool(void*) {
  const HVDoc document = HavrView::activeDocument();
  return document && Interface::permitsQuietly(document, kPermAnnotations, kPermCreate);
}

void startTool(void*) {
  HVTool* const tool = HavrView::toolOfType(TextEdits_K);
  // The tool is missing if registerTool found no selection tool to copy. It is looked up first, so
  // without it no document is asked for.
  if (!tool || !GetDocumentToCommentOn()) return;
  HavrView::setActiveTool(tool, true);
  // Deferred, so that the tip opens after this command has returned and the tool is already
  // active.
  Interface::callDeferred(&showTip, nullptr);
}

// The panel lies beside the pages. Without any, the page has a window of its own.
void showHowTo(void*) {
  const HVDoc document = HavrView::activeDocument();
  if (!document) return HavrView::showHelp(nullptr, "Review02");
  Interface::showHowToPage(document, kHowToPage);
  Interface::showHowToPanel(document);
}

class CHVTextEditsToolButton : public CHVAnnotToolButton {
 public:
  CHVTextEditsToolButton() {
    // The button has to be set up before its host button can be given the menu.
    init(nullptr, true);
    HavrView::setButtonMenu(getHVToolButton(), GetTextEditsMenu());
  }

  HSAtom getType() const override { return TextEdits_K; }
  StrIDS getHelpID() override { return IDS_TEXT_EDITS_TOOL; }
  StrIDS getShowLabelID() override { return IDS_TEXT_EDITS_SHOW_LABEL_TEXT; }
  int16_t getLabelTextPriority() override { return 900; }
  const char* getIconName() override { return "A_TextEditDyn_Lg_N.png"; }
  const char* getSmallIconName() const override { return "A_TextEditDyn_Sm_N.png"; }
  bool needsCustomDraw() override { return false; }
  HSAtom getFlyout() override { return None_K; }

  bool computeEnabled() override { return mayStartTool(nullptr); }
  bool computeMarked() override { return HavrView::toolType(HavrView::activeTool()) == TextEdits_K; }
  void execute() override {
    const HVDoc document = HavrView::activeDocument();
    // Only turns the page of a help panel that is already open. Opening the panel is left to
    // showHowTo.
    if (document && Interface::howToPanelIsShown(document)) Interface::showHowToPage(document, kHowToPage);
    startTool(nullptr);
  }
};

void registerTool() {
  // Static because the host is given its address. The callbacks are copied from the selection
  // tool, so it must be registered before; only getType differs, and that is how toolOfType finds
  // this one.
  static HVTool record;
  const HVTool* const select = HavrView::toolOfType(Select_K);
  if (!select) return;
  record = *select;
  record.getType = [](HVTool*) -> HSAtom { return TextEdits_K; };
  HavrView::registerTool(&record);
}

CHVTextEditsToolButton* gButton = nullptr;
CHVTextEditsMenuItem *gToolItem = nullptr, *gHowToItem = nullptr;

}  // namespace

void CHVTextEditsHowToItemInit() {
  // Both are added at the end, so the separator comes first and the item follows below it.
  HFHVMenuAddSeparator(GetTextEditsMenu(), HavrView::kMenuEnd);
  gHowToItem = new CHVTextEditsMenuItem({"HowToTextEdits", nullptr, IDS_HOWTO_EDITTEXT_TITLE, &showHowTo, nullptr},
                                        HavrView::kMenuEnd);
}

void CHVTextEditsHowToItemTerm() { delete std::exchange(gHowToItem, nullptr); }

void CHVTextEditsInit() {
  gButton = new CHVTextEditsToolButton;
  registerTool();
  // Both go in at position 0, so the later one ends up on top: the item, then the separator, then
  // what the menu held before.
  HFHVMenuAddSeparator(GetTextEditsMenu(), 0);
  gToolItem = new CHVTextEditsMenuItem(
      {"TextEdits", "C_SelectTextTL_Lg_N.png", IDS_TEXTEDITSTOOL_MENUITEM_TITLE, &startTool, &mayStartTool}, 0);
}

void CHVTextEditsTerm() {
  // A tip may still be waiting from startTool, and it must not run once this has been shut down.
  Interface::cancelDeferredCall(&showTip, nullptr);
  delete std::exchange(gToolItem, nullptr);
  delete std::exchange(gButton, nullptr);
}
