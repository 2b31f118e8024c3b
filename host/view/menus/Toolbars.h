// Toolbars and their buttons, without a widget: what the host and plug-ins put into them.
//
// Each window shows the toolbars through ToolbarWidgets. Procedures of a button may destroy the
// very button: whoever calls them holds on to the handle and asks isButton() afterwards.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "host/api/HavrView.h"
#include "host/view/Callback.h"
#include "host/view/menus/Menus.h"

struct HVToolButtonRec {
  HSAtom name = kNoAtom;
  HVIconBundle icon = nullptr;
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
  std::vector<HVToolButton> buttons;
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
HVToolbar findToolbar(std::string_view name);
HVToolbar newToolbar(std::string_view name, std::string_view title);

// For the host's own buttons, at the end of the main toolbar.
struct ButtonParts {
  const char* name;
  const char* helpText = "";
  HavrView::ExecuteProcedure* execute = nullptr;
  HavrView::ConditionProcedure* enabled = nullptr;
  HavrView::ConditionProcedure* marked = nullptr;
};
HVToolButton addMainButton(const ButtonParts& parts);
void addMainSeparator(const char* name);

// Of a shown toolbar, that this key presses when typed alone; null when there is none.
HVToolButton findButtonOfKey(char key);

bool isButton(HVToolButton button);  // false for one that was destroyed
void pressButton(HVToolButton button);

}  // namespace viewer
