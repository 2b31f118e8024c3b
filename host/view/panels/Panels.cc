/*
 * Keeps the kinds of panels that plug-ins register and the panels made from them, and offers both
 * to plug-ins through the host tables. A registered kind gets a toolbar button, and that button
 * and the tables lead to the same showPanel and hidePanel. Showing a panel first hides the one
 * that its document shows, and a panel is made when it is first needed, then kept while hidden.
 * Changes of visibility run through setShown, which tells the observers and the plug-in, while
 * remember stores them for restorePanel. Panels end with their document or with their kind.
 */
#include "host/view/panels/Panels.h"

#include <algorithm>
#include <map>
#include <vector>

#include "host/api/HavrTextServices.h"
#include "host/api/viewer/Properties.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/core/cabinets/Preferences.h"
#include "host/view/ViewStart.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/panels/Panel.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

constexpr const char* kSection = "Panels";

// The handler is not copied: the plug-in's structure must stay valid until its kind is
// unregistered, as the button and the panels refer to it as well.
struct Kind {
  const HVPanelHandler* handler;
  HVToolButton button;  // on the main toolbar
};
// The kinds are found by the name in their handler. The list of panels holds hidden ones too and
// keeps them alive; a handle is good for as long as its panel is in it.
struct Registry {
  std::map<HSAtom, Kind> kinds;
  std::vector<std::shared_ptr<Panel>> panels;
  std::vector<std::function<void(HVDoc)>> observers;
};
Registry& registry() {
  // Made with new and not deleted, so it can still be used while other static objects are
  // destroyed at the end of the program.
  static Registry& instance = *new Registry;
  return instance;
}

// Answers the first match in the order in which the panels were made, or null. The result is a
// share of its own, so the panel outlasts its removal from the list.
template <class Test>
std::shared_ptr<Panel> findPanel(Test test) {
  for (const auto& panel : registry().panels)
    if (test(*panel)) return panel;
  return nullptr;
}

std::shared_ptr<Panel> panelNamed(HVDoc document, HSAtom name) {
  return findPanel([&](const Panel& panel) { return panel.document() == document && panel.handler().name == name; });
}

// Answers the panel, which the caller holds: a call of the plug-in may close its document.
std::shared_ptr<Panel> panelOf(HVPanelView handle) {
  // The handle is compared with those of the panels in the list before anything is done with it,
  // so one that has ended raises an error.
  auto found = findPanel([&](const Panel& panel) { return panel.handle() == handle; });
  if (!found) raise(kErrorBadParameter, "the panel is gone");
  return found;
}

bool isShown(HVDoc document, HSAtom name) {
  const auto panel = panelNamed(document, name);
  return panel && panel->isShown;
}

// The flag changes before anyone is told, so observers that ask for the shown panel get the new
// state, and a repeated call ends at once. When one panel replaces another, observers are called
// twice, the first time with none shown.
void setShown(Panel& panel, bool shown) {
  if (std::exchange(panel.isShown, shown) == shown) return;
  for (const auto& observer : registry().observers) observer(panel.document());
  panel.ask(panel.handler().stateChanged, kPanelIsShown, shown);
  interfaceChanged();
}

// Stored under the name of the kind, not per document, and only for a document that has a window.
void remember(const Panel& panel) {
  if (windowOf(panel.document())) setPreference(kSection, atomText(panel.handler().name), panel.isShown);
}

bool canShow(HVDoc document, const HVPanelHandler& handler) {
  const ShownDocument* const shown = findShown(document);
  bool allowed = shown && shown->isLive();
  // The plug-in's test is optional and is not asked for a document that is not live.
  if (allowed && handler.canShowForDoc) shielded([&] { allowed = handler.canShowForDoc(document); });
  return allowed;
}

void showPanel(HVDoc document, HSAtom name) {
  const auto kind = registry().kinds.find(name);
  // An unknown name, a panel that is shown already and a refusal all end here quietly.
  if (kind == registry().kinds.end() || isShown(document, name) || !canShow(document, *kind->second.handler)) return;
  // Has to come before setShown below: hidePanel takes the panel that is shown, and it also stores
  // false for it, so that restorePanel finds the new one.
  hidePanel(document);
  auto panel = panelNamed(document, name);
  if (!panel) {
    panel = registry().panels.emplace_back(std::make_shared<Panel>(document, *kind->second.handler));
    // The plug-in hears of a new panel before it hears, from setShown, that the panel is shown.
    panel->ask(panel->handler().created);
  }
  setShown(*panel, true);
  remember(*panel);
}

template <class Test>
void endPanelsThat(Test test) {
  // Searches anew in each round, because the plug-in's calls may change the list, which an
  // iterator would not survive. The panel stays in the list during those calls, so its handle
  // still works in destroyed. The preference is left as it was, since remember is not called.
  while (const auto panel = findPanel(test)) {
    setShown(*panel, false);
    panel->ask(panel->handler().destroyed);
    panel->remove({});
    std::erase(registry().panels, panel);
  }
}

// --- Kinds ---------------------------------------------------------------------------------------

const HVPanelHandler& handlerOf(void* clientData) { return *static_cast<const HVPanelHandler*>(clientData); }

HVToolButton addPanelButton(const HVPanelHandler& handler) {
  // The button's callbacks take a plain void pointer; handlerOf makes it const again.
  void* const data = const_cast<HVPanelHandler*>(&handler);
  const HVToolButton button =
      HavrView::newButton(handler.name, handler.largeIcon ? handler.largeIcon : handler.smallIcon, 0, false);
  button->helpText = utf8Of(handler.toolTip);
  // These functions capture nothing and get the handler as their data. The document is looked up
  // when they run, so one button serves whichever document is active then.
  button->execute = {[](void* kind) {
                       const HVDoc document = activeDocument();
                       const HSAtom name = handlerOf(kind).name;
                       isShown(document, name) ? hidePanel(document) : showPanel(document, name);
                     },
                     data};
  button->enabled = {{[](void* kind) { return canShow(activeDocument(), handlerOf(kind)); }, data}};
  button->marked = {{[](void* kind) { return isShown(activeDocument(), handlerOf(kind).name); }, data}};
  HavrView::addButton(mainToolbar(), button, true, HavrView::toolbarButtonNamed(mainToolbar(), atom("endDialogGroup")));
  return button;
}

void unregisterHandler(HSAtom name) {
  // Taking the kind out first keeps showPanel from making new panels of it while the old ones end.
  // The extracted node still holds the handler and the button for the steps below.
  const auto kind = registry().kinds.extract(name);
  if (!kind) return;
  endPanelsThat([name](const Panel& panel) { return panel.handler().name == name; });
  // The button may have been destroyed elsewhere before.
  if (isButton(kind.mapped().button)) HavrView::destroyButton(kind.mapped().button);
}

void registerHandler(const HVPanelHandler* handler) {
  // Both parts are required because the list calls items->action and selection->keyDown without
  // testing for them.
  if (!handler || !handler->items || !handler->selection) raise(kErrorBadParameter);
  // A second registration under the same name replaces the first, together with its panels and its
  // button.
  unregisterHandler(handler->name);
  registry().kinds[handler->name] = {handler, addPanelButton(*handler)};
}

// --- Items ---------------------------------------------------------------------------------------

HVPanelItem relatedItem(HVPanelView handle, HVPanelRelation relation, HVPanelItem item) {
  const auto panel = panelOf(handle);
  switch (relation) {
    case kPanelRelationFirstChild:
      // No item stands for the list itself, so this answers the first row of the top level. The
      // other relations need an item.
      return handleOf(panel->items().firstChildOf(item ? &panel->item(item) : nullptr));
    case kPanelRelationNextSibling:
      return handleOf(panel->item(item).nextSibling());
    case kPanelRelationParent:
      return handleOf(panel->item(item).parent());
  }
  raise(kErrorBadParameter);
}

void enumerateItems(HVPanelView handle, HVPanelItem within, HavrViewUserInterface::PanelItemVisitor* visit,
                    void* clientData) {
  const auto panel = panelOf(handle);
  const auto find = [&](HVPanelItem item) { return item ? &panel->item(item) : nullptr; };
  // Starts from within but moves on before the first visit, so that item itself is not visited.
  // Handles are kept between the rounds and looked up again, as the visitor may change the rows.
  // It ends the walk by answering false.
  HVPanelItem at = within;
  do {
    at = handleOf(panel->items().next(find(at), find(within)));
  } while (at && visit(handle, at, clientData));
}

// Answers the full count even when fewer fit: with 5 selected and room for 3, it copies 3 and
// returns 5. Without a buffer it just counts.
int32_t selectedItems(HVPanelView handle, HVPanelItem* buffer, int32_t capacity) {
  const auto panel = panelOf(handle);
  const auto count = int32_t(panel->items().selectedCount());
  if (buffer && capacity > 0) std::copy_n(panel->items().selected().begin(), std::min(count, capacity), buffer);
  return count;
}

void provideItems(HostTable& table) {
  using namespace HavrViewUserInterface;
  table.provide<insertPanelItem, [](HVPanelView panel, HVPanelItemType position, HVPanelItem relative) {
    // In these short entries the share from panelOf lasts until the end of the statement, and so
    // through the call on the panel.
    return panelOf(panel)->insert(position, relative);
  }>();
  table.provide<removePanelItem, [](HVPanelView panel, HVPanelItem item) { panelOf(panel)->remove(item); }>();
  table.provide<setPanelItemClientData, [](HVPanelView panel, HVPanelItem item, void* data) {
    panelOf(panel)->item(item).clientData = data;
  }>();
  table.provide<panelItemClientData,
                [](HVPanelView panel, HVPanelItem item) { return panelOf(panel)->item(item).clientData; }>();
  table.provide<relatedPanelItem, &relatedItem>();
  table.provide<nextPanelItem, [](HVPanelView handle, HVPanelItem item) {
    const auto panel = panelOf(handle);
    // No item asks for the first one; previousPanelItem below has no such start.
    return handleOf(panel->items().next(item ? &panel->item(item) : nullptr));
  }>();
  table.provide<previousPanelItem, [](HVPanelView handle, HVPanelItem item) {
    const auto panel = panelOf(handle);
    return handleOf(panel->items().previous(panel->item(item)));
  }>();
  table.provide<panelItemDepth,
                [](HVPanelView panel, HVPanelItem item) { return panelOf(panel)->item(item).depth(); }>();
  table.provide<enumeratePanelItems, &enumerateItems>();
  table.provide<setPanelItemFlag, [](HVPanelView panel, HVPanelItem item, HVPanelItemState state, bool value) {
    panelOf(panel)->setFlag(item, state, value);
  }>();
  table.provide<panelItemFlag, [](HVPanelView panel, HVPanelItem handle, HVPanelItemState state) {
    const PanelItem& item = panelOf(panel)->item(handle);
    // States other than kPanelItemOpen are answered as the selection.
    return state == kPanelItemOpen ? item.isOpen() : item.isSelected();
  }>();
  table.provide<selectedPanelItems, &selectedItems>();
  table.provide<suspendPanelUpdates, [](HVPanelView panel) { panelOf(panel)->suspend(); }>();
  table.provide<resumePanelUpdates, [](HVPanelView panel) { panelOf(panel)->resume(); }>();
  table.provide<layOutPanelItem, [](HVPanelView panel, HVPanelItem item) { panelOf(panel)->layOut(item); }>();
  table.provide<scrollToPanelItem, [](HVPanelView panel, HVPanelItem item) { panelOf(panel)->reveal(item); }>();
  table.provide<focusPanel, [](HVPanelView panel) {
    // A panel without a display has nothing to focus, and the call does nothing.
    if (Panel::Display* const display = panelOf(panel)->display()) display->takeFocus();
  }>();
}

}  // namespace

std::shared_ptr<Panel> shownPanelOf(HVDoc document) {
  return findPanel([&](const Panel& panel) { return panel.document() == document && panel.isShown; });
}

void hidePanel(HVDoc document) {
  const auto panel = shownPanelOf(document);
  if (!panel) return;
  setShown(*panel, false);
  remember(*panel);
}

// Observers are not taken off again, so what they capture must last as long as the program. They
// must not add others while they are being called, as setShown is then walking the list.
void whenShownPanelChanges(std::function<void(HVDoc)> observer) { registry().observers.push_back(std::move(observer)); }

bool panelHidesNotes(HVDoc document) {
  // Counts as set when the preference is missing.
  return isShown(document, atom("AnnotManager")) && preferenceOr("HVGeneral", "HidePopupIfShowSummary", true);
}

void restorePanel(HVDoc document) {
  if (!windowOf(document)) return;
  for (const auto& [name, kind] : registry().kinds)
    if (preferenceOr(kSection, atomText(name), false)) return showPanel(document, name);
}

void endPanels(HVDoc document) {
  endPanelsThat([document](const Panel& panel) { return panel.document() == document; });
}

void providePanels() {
  gHavrViewHFT->provide<HavrView::documentKind, [](HVDoc document) {
    shownOf(document);
    return 0;
  }>();
  gHavrViewHFT->provide<HavrView::searchComments,
                        [](HVDoc document) { openCommentSearch(document ? document : activeDocument()); }>();
  gHavrViewHFT->provide<HavrView::popMenuUpOnScreen, [](HVMenu menu, int16_t x, int16_t y, bool rightButton) {
    // Without a screen the request is dropped. 3 is the right button in GDK's numbering, and 0
    // stands for none.
    if (hasScreen()) runMenu(menu, {x, y, rightButton ? 3u : 0u});
  }>();

  namespace Interface = HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<Interface::registerPanelHandler, &registerHandler>();
  table.provide<Interface::unregisterPanelHandler, &unregisterHandler>();
  table.provide<Interface::setPanelClientData,
                [](HVPanelView panel, void* data) { panelOf(panel)->clientData = data; }>();
  table.provide<Interface::panelClientData, [](HVPanelView panel) { return panelOf(panel)->clientData; }>();
  table.provide<Interface::documentOfPanel, [](HVPanelView panel) { return panelOf(panel)->document(); }>();
  table.provide<Interface::handlerOfPanel, [](HVPanelView panel) { return &panelOf(panel)->handler(); }>();
  table.provide<Interface::showPanel, &showPanel>();
  table.provide<Interface::panelIsShown, &isShown>();
  table.provide<Interface::hidePanel, [](HVDoc document, HSAtom name) {
    // The inner hidePanel hides whichever panel the document shows, so the name is checked first;
    // otherwise naming a hidden panel would close another one.
    if (isShown(document, name)) hidePanel(document);
  }>();
  table.provide<Interface::panelOfDocument, [](HVDoc document, HSAtom name) {
    const auto panel = panelNamed(document, name);
    // A hidden panel is answered too. One that was not made yet gives an empty handle and no
    // error.
    return panel ? panel->handle() : HVPanelView();
  }>();
  table.provide<Interface::listFont, [](HSText name, double* size) { HavrTextServices::commentFont(name, size); }>();
  table.provide<Interface::showPanelSelectionProperties,
                [](HVPanelView panel) { HavrView::showSelectionProperties(panelOf(panel)->document()); }>();
  provideItems(table);
}

}  // namespace viewer
