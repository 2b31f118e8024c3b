/*
 * Builds menus of review states and empties or copies menus in place. HVAddStateMenus first
 * gathers the models on offer, since their number decides about submenus, and then appends the
 * items, each with a pointer to its record as client data. The records therefore have to stay
 * where they are for as long as the items can be chosen. HVSquashMenu joins the other two steps:
 * it clears, then copies.
 */
#include "plugin/ui/comments/StateMenus.h"

#include <vector>

#include "host/api/Core.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/StateModels.h"
#include "plugin/viewer/HFHVMenu.h"

namespace {

HVMenuItemReference appendItem(HVMenu menu, const CHSText& title, HSAtom name, HVMenu submenu = nullptr) {
  HVMenuItemReference item(
      HavrView::newMenuItemWithText(title.get(), Core::atomText(name), submenu, 0, 0, nullptr, gExtensionID));
  HavrView::addMenuItem(menu, item.get(), HavrView::kMenuEnd);
  return item;
}

CHSText strippedTitle(const CHVActionHandler& model) {
  CHSText title = model.getTitle();
  title.stripSpaces();
  return title;
}

}  // namespace

void HVAddStateMenus(HVMenu menu, HVDoc document, CHVStateMenus& records, HavrView::ExecuteProcedure* execute,
                     HavrView::ConditionProcedure* enabled, HavrView::ConditionProcedure* marked, void* clientData,
                     int32_t options, HVStateFilterProc filter) {
  // Called with kNoAtom it asks about the model as a whole, later about each single state.
  const auto isOffered = [&](const CHVActionHandler& model, HSAtom state) {
    return filter ? filter(model.getModel(), state, model.isHidden(), true, options) : !model.isHidden();
  };
  std::vector<const CHVActionHandler*> models;
  for (const auto& [name, model] : stateModelsOf(document ? HavrView::modelDocumentOf(document) : PDDoc()))
    if (!model.getStateList().empty() && !strippedTitle(model).isEmpty() && *Core::atomText(name) &&
        isOffered(model, kNoAtom))
      models.push_back(&model);

  // Items of an earlier call point into these records, so the caller removes them beforehand.
  records.clear();
  for (const CHVActionHandler* model : models) {
    HVMenuReference submenu;
    // A model with a single state needs no submenu. Of two models with five states and one, the
    // first gets a submenu and the second puts its item straight into the menu.
    if (models.size() > 1 && model->getStateList().size() > 1) {
      const CHSText title = strippedTitle(*model);
      submenu.reset(HavrView::newMenu(title.utf8().c_str(), Core::atomText(model->getModel()), gExtensionID));
      appendItem(menu, title, model->getModel(), submenu.get());
    }
    for (const HSAtom state : model->getStateList()) {
      if (!isOffered(*model, state)) continue;
      // Growing a deque at its end leaves the addresses of its elements valid, so the pointer can
      // go to the item.
      CHVStateMenu* const record = &records.emplace_back(CHVStateMenu{state, model->getModel(), clientData});
      const CHSText title = model->getStateTable().at(state)["Name"].toCHSText();
      const HVMenuItemReference item = appendItem(submenu ? submenu.get() : menu, title, state);
      HavrView::setMenuItemExecute(item.get(), execute, record);
      HavrView::setMenuItemEnabled(item.get(), enabled, record);
      HavrView::setMenuItemMarked(item.get(), marked, record);
    }
  }
}

void HVClearMenu(HVMenu menu) {
  // Takes the first item each time, because the others move up when it is removed.
  while (const HVMenuItemReference item{HavrView::menuItemAt(menu, 0)}) {
    if (const HVMenuReference submenu{HavrView::menuItemSubmenu(item.get())}) HVClearMenu(submenu.get());
    HavrView::removeMenuItem(item.get());
  }
}

void HVCopyMenu(HVMenu destination, HVMenu source, int32_t index) {
  for (int32_t place = 0, count = HavrView::menuLength(source); place < count; ++place) {
    const HVMenuItemReference item(HavrView::menuItemAt(source, place));
    const HVMenuItemReference copy(HavrView::copyMenuItem(item.get()));
    // With index 2, three items land at 2, 3 and 4 and keep their order. kMenuEnd is passed on as
    // it is, since a sum with it would mean another place.
    HavrView::addMenuItem(destination, copy.get(), index == HavrView::kMenuEnd ? index : index + place);
  }
}

void HVSquashMenu(HVMenu destination, HVMenu source) {
  // The source must be another menu, or nothing would be left to copy.
  HVClearMenu(destination);
  HVCopyMenu(destination, source);
}
