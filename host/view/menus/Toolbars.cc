#include "host/view/menus/Toolbars.h"

#include <algorithm>
#include <unordered_set>

#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/view/menus/InterfaceState.h"

namespace viewer {
namespace {

std::vector<HVToolbar>& toolbars() {
  static auto& all = *new std::vector<HVToolbar>;
  return all;
}
std::unordered_set<HVToolButton>& buttons() {
  static auto& all = *new std::unordered_set<HVToolButton>;
  return all;
}

HVToolButton newButton(HSAtom name, HVIconBundle icon, int32_t, bool separator) {
  auto* button = new HVToolButtonRec;
  button->name = name;
  button->icon = icon;
  button->isSeparator = separator;
  buttons().insert(button);
  return button;
}

void takeOff(HVToolButton button) {
  if (HVToolbar toolbar = std::exchange(button->toolbar, nullptr)) std::erase(toolbar->buttons, button);
  interfaceChanged();
}

// A null toolbar is the main one.
void insert(HVToolbar toolbar, HVToolButton button, bool before, HVToolButton neighbour) {
  takeOff(button);
  if (!toolbar) toolbar = mainToolbar();
  auto& row = toolbar->buttons;
  auto place = std::find(row.begin(), row.end(), neighbour);
  if (place != row.end() && !before) ++place;
  row.insert(place, button);
  button->toolbar = toolbar;
}

void destroy(HVToolButton button) {
  if (!isButton(button)) return;
  takeOff(button);
  buttons().erase(button);
  delete button;
}

HVToolButton findButton(HVToolbar toolbar, HSAtom name) {
  if (!toolbar) toolbar = mainToolbar();
  for (HVToolButton button : toolbar->buttons) {
    if (button->name == name) return button;
    if (button->flyout)
      if (HVToolButton found = findButton(button->flyout, name)) return found;
  }
  return nullptr;
}

// "Note Tool (S)|s": the text, and the key behind the bar.
void setHelpText(HVToolButton button, const char* text) {
  button->helpText = text ? text : "";
  button->key = 0;
  const size_t length = button->helpText.size();
  if (length >= 2 && button->helpText[length - 2] == '|') {
    button->key = button->helpText.back();
    button->helpText.resize(length - 2);
  }
  interfaceChanged();
}

template <auto Member, class Procedure>
void setProcedure(HVToolButton button, Procedure* procedure, void* clientData) {
  (button->*Member).procedure = procedure;
  (button->*Member).clientData = clientData;
  interfaceChanged();
}

}  // namespace

HVToolbar newToolbar(std::string_view name, std::string_view title) {
  auto* toolbar = new HVToolbarRec;  // for the session
  toolbar->name = atom(name);
  toolbar->title = title;
  toolbars().push_back(toolbar);
  return toolbar;
}

HVToolbar mainToolbar() {
  static const HVToolbar toolbar = [] {
    HVToolbar made = newToolbar("Main", "&Main");
    made->isShown = true;
    return made;
  }();
  return toolbar;
}

const std::vector<HVToolbar>& allToolbars() { return toolbars(); }

HVToolbar findToolbar(std::string_view name) {
  const HSAtom wanted = atom(name);
  for (HVToolbar toolbar : toolbars())
    if (toolbar->name == wanted) return toolbar;
  return nullptr;
}

HVToolButton addMainButton(const ButtonParts& parts) {
  HVToolButton button = newButton(atom(parts.name), nullptr, 0, false);
  setHelpText(button, parts.helpText);
  button->execute = {parts.execute, nullptr};
  button->enabled = {{parts.enabled, nullptr}};
  button->marked = {{parts.marked, nullptr}};
  insert(mainToolbar(), button, false, nullptr);
  return button;
}

void addMainSeparator(const char* name) {
  insert(mainToolbar(), newButton(atom(name), nullptr, 0, true), false, nullptr);
}

HVToolButton findButtonOfKey(char key) {
  for (HVToolbar toolbar : toolbars())
    for (HVToolButton button : toolbar->buttons)
      if (toolbar->isShown && button->key && button->key == key) return button;
  return nullptr;
}

bool isButton(HVToolButton button) { return buttons().contains(button); }

void pressButton(HVToolButton button) {
  if (!isButton(button) || !button->enabled.holds(true) || !isButton(button)) return;
  button->execute.run();
  interfaceChanged();
}

void provideToolbars() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::newToolbar,
               [](const char* name, const char* title) { return newToolbar(name, title ? title : ""); }>();
  view.provide<HavrView::toolbarNamed, [](const char* name) { return findToolbar(name); }>();
  view.provide<HavrView::toolbarButtonNamed, &findButton>();
  view.provide<HavrView::addButton, &insert>();
  view.provide<HavrView::newButton, &newButton>();
  view.provide<HavrView::removeButton, &takeOff>();
  view.provide<HavrView::destroyButton, &destroy>();
  view.provide<HavrView::setButtonExecute, &setProcedure<&HVToolButtonRec::execute, HavrView::ExecuteProcedure>>();
  view.provide<HavrView::setButtonEnabled, &setProcedure<&HVToolButtonRec::enabled, HavrView::ConditionProcedure>>();
  view.provide<HavrView::setButtonMarked, &setProcedure<&HVToolButtonRec::marked, HavrView::ConditionProcedure>>();
  view.provide<HavrView::setButtonVisible, &setProcedure<&HVToolButtonRec::visible, HavrView::ConditionProcedure>>();
  view.provide<HavrView::setButtonHelpText, &setHelpText>();
  view.provide<HavrView::setButtonFlags, [](HVToolButton button, int32_t flags) { button->flags = flags; }>();
  view.provide<HavrView::setButtonFlyout, [](HVToolButton button, HVToolbar toolbar) {
    button->flyout = toolbar;
    interfaceChanged();
  }>();
  view.provide<HavrView::setButtonIcon, [](HVToolButton button, HVIconBundle icon) {
    button->icon = icon;
    interfaceChanged();
  }>();
  view.provide<HavrView::buttonIcon, [](HVToolButton button) { return button->icon; }>();
  view.provide<HavrView::setButtonLabel, [](HVToolButton button, HSText label, int16_t priority) {
    button->label = utf8Of(label);
    button->labelPriority = priority;
    interfaceChanged();
  }>();
  view.provide<HavrView::setButtonMenu, [](HVToolButton button, HVMenu menu) { button->menu = menu; }>();
  view.provide<HavrView::buttonMenu,
               [](HVToolButton button) -> HVMenu { return Reference<HVMenuRec>(button->menu).handOver(); }>();
  view.provide<HavrView::updateToolbar, [](HVToolbar) { interfaceChanged(); }>();
  view.provide<HavrView::finishToolbar, [](HVToolbar) { interfaceChanged(); }>();
  view.provide<HavrView::showToolbar, [](HVToolbar toolbar, HVDoc document, bool show) {
    if (document)
      toolbar->isShownIn[document] = show;
    else
      toolbar->isShown = show;
    interfaceChanged();
  }>();
  view.provide<HavrView::toolbarIsShown,
               [](HVToolbar toolbar, HVDoc document) { return toolbar->isShownFor(document); }>();
}

}  // namespace viewer
