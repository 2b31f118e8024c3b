// Toolbars and their buttons, without a widget: what the host and plug-ins put into them.
//
// Each window shows the toolbars through ToolbarWidgets. Procedures of a button may destroy the
// very button: whoever calls them holds on to the handle and asks isButton() afterwards.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "host/api/viewer/ButtonExtras.h"
#include "host/api/viewer/Toolbars.h"
#include "host/core/Callback.h"
#include "host/view/menus/Menus.h"
#include "host/view/render/PageRenderer.h"

struct HVToolButtonRec {
  HSAtom name = kNoAtom;
  uint64_t build = 0;  // a new number whenever it needs other widgets; no two buttons have the same
  uint64_t look = 0;   // changes whenever it has to be painted anew
  HVIconBundle icon = nullptr;
  HVIconBundle smallIcon = nullptr;
  viewer::Callback<HavrViewUserInterface::DrawButtonProcedure> draw;
  viewer::Callback<HavrViewUserInterface::MeasureButtonProcedure> measure;
  viewer::Callback<HavrViewUserInterface::CreateButtonViewProcedure> createView;
  std::vector<viewer::Callback<HavrViewUserInterface::ButtonContextMenuProcedure>> contextMenu;
  viewer::Callback<HavrView::ButtonMenuItemMaker> makeMenuItem;
  viewer::Callback<HavrView::ButtonTooltipProcedure> willShowTooltip;
  viewer::Surface tooltipPicture;
  bool isSeparator = false;
  viewer::Command execute;  // none: a click opens the menu
  viewer::Condition enabled;
  viewer::Condition marked;
  viewer::Condition visible;
  std::string helpText;
  char key = 0;  // presses the button when typed alone
  std::string label;
  int16_t labelPriority = 0;
  int32_t flags = 0;
  viewer::Reference<HVMenuRec> menu;
  HVToolbar flyout = nullptr;
  HVToolbar toolbar = nullptr;  // the one that holds it
};

struct HVToolbarRec {
  HSAtom name = kNoAtom;
  std::string title;
  std::string warning;
  std::vector<HVToolButton> buttons;
  std::vector<HVToolbar> joined;               // it shows their buttons before its own
  std::map<int32_t, HVToolbarLayout> layouts;  // by HVToolbarMode
  int32_t menuOrder = 0;                       // 0: View > Toolbars does not list it
  viewer::Condition enabled;
  bool isShown = false;
  std::unordered_map<HVDoc, bool> isShownIn;  // where it differs

  bool isShownFor(HVDoc document) const {
    auto found = isShownIn.find(document);
    return found == isShownIn.end() ? isShown : found->second;
  }
};

namespace viewer {

HVToolbar mainToolbar();
const std::vector<HVToolbar>& allToolbars();
std::vector<HVToolbar> toolbarsShownFor(HVDoc document);  // from the top
std::vector<HVToolButton> buttonsOf(HVToolbar toolbar);   // with those of the toolbars that it joins
HVToolbar findToolbar(std::string_view name);
HVToolbar newToolbar(std::string_view name, std::string_view title);

// These describe one of the host's own buttons, which go to the end of the main toolbar.
struct ButtonParts {
  const char* name;
  const char* helpText = "";
  HavrView::ExecuteProcedure* execute = nullptr;
  HavrView::ConditionProcedure* enabled = nullptr;
  HavrView::ConditionProcedure* marked = nullptr;
};
HVToolButton addMainButton(const ButtonParts& parts);
void addMainSeparator(const char* name);

// Answers the button that this key presses when typed alone, as long as its toolbar is shown; null when there is none.
// If there are several, the one after the marked one is answered.
HVToolButton findButtonOfKey(char key);

bool isButton(HVToolButton button);  // false for one that was destroyed
void pressButton(HVToolButton button);
bool isVisible(HVToolButton button);

// --- Menus made of them ---
// The item acts as the button; one with a menu, and if wanted with a flyout, opens a submenu.
Reference<HVMenuItemRec> newMenuItemOf(HVToolButton button, bool withFlyout);
Reference<HVMenuRec> dropDownMenuOf(HVToolButton button);  // its own, or that of its flyout; null without either
Reference<HVMenuRec> contextMenuOf(HVToolButton button);   // for a null button only the list of toolbars
void fillToolbarsMenu(HVMenu menu, void*);

}  // namespace viewer
