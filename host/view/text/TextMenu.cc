/*
 * Builds the context menu for a page's text anew at each showing, from the selection and the
 * active tool of that moment. Plug-ins register text operations through the HFT, and these are
 * kept sorted in one process-wide list. The context menu named for the situation is made first,
 * then the operations that fit are merged into it. provideTextMenu hooks up both the registration
 * and the item Copy, so it has to run before either can have an effect.
 */
#include "host/view/text/TextMenu.h"

#include <algorithm>

#include "host/api/viewer/TextCursor.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/view/input/SelectTool.h"

namespace viewer {
namespace {

struct Operation {
  HVTextOpRec record;
  std::string title;
};

std::vector<Operation>& operations() {  // by their order
  // Allocated once and not destroyed, so that the list is still there for whatever runs while
  // static objects are torn down.
  static auto& all = *new std::vector<Operation>;
  return all;
}

void registerOperation(const HVTextOpRec* record) {
  // Equal orders keep the sequence of registration: with 10, 20 and 20 in the list, another 20
  // goes to the end.
  const auto place =
      std::ranges::upper_bound(operations(), record->order, {}, [](const Operation& one) { return one.record.order; });
  operations().insert(place, {*record, utf8Of(record->title)});
}

void addOwnItems(HSAtom, HVMenu menu, void*) {
  // The Reference holds the copy from here on, so the count that came with it is given back at
  // once.
  const Reference<HVMenuItemRec> copy = HavrView::copyMenuItem(findMenuItem(menuBar(), atom("Copy")));
  HavrView::releaseMenuItem(copy.get());
  HavrView::addMenuItem(menu, copy.get(), HavrView::kMenuEnd);
  addSeparator(menu, "endSelectGroup");
}

// A plug-in may have put the same command into the menu itself.
void addOperation(HVMenu menu, const Operation& operation) {
  const HVTextOpRec& record = operation.record;
  const Command execute{record.execute, record.executeData};
  // Items are compared by what they execute, since the same command may stand there under another
  // title.
  const auto same = std::ranges::find(menu->items, execute, [](const auto& item) { return item->execute; });
  HVMenuItem item = same == menu->items.end() ? nullptr : same->get();
  if (!item) {
    item = addMenuItem(menu, {operation.title.c_str(), std::string(atomText(record.name)).c_str()});
    item->execute = execute;
    item->enabled = {{record.enabled, record.enabledData}};
  }
  if (!item->icon) item->icon = record.icon;
}

}  // namespace

Reference<HVMenuRec> newTextMenu(HVDoc document) {
  const bool isSelected = hasSelectedText(document);
  const Reference<HVMenuRec> menu = newContextMenu(isSelected ? "Select" : "TextCursor");
  const HSAtom tool = HavrView::toolType(HavrView::activeTool());
  for (const Operation& operation : operations()) {
    const HVTextOpRec& record = operation.record;
    const bool fits = isSelected ? record.selectionType == atom("Text") : record.selectionType == kNoAtom;
    // Copies of the tool "Select" also offer its operations for selected text.
    if (fits && (record.group == tool || (isSelected && record.group == atom("Select"))))
      addOperation(menu.get(), operation);
  }
  return menu;
}

bool showTextMenu(HVPageView view, int32_t x, int32_t y) {
  const Reference<HVMenuRec> menu = newTextMenu(HavrView::documentOfPageView(view));
  if (menu->items.empty()) return false;
  HavrView::popMenuUp(view, menu.get(), x, y);
  return true;
}

void provideTextMenu() {
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::registerTextOperation, &registerOperation>();
  HavrView::registerContextMenuProcedure(atom("Select"), &addOwnItems, nullptr);
}

}  // namespace viewer
