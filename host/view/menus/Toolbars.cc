/*
 * Keeps the records of toolbars and buttons and works out from them which toolbars a document
 * shows and in what order, which button a key picks, and which menus a button or toolbar offers.
 * Host code fills the main toolbar through addMainButton and addMainSeparator, while
 * provideToolbars puts the remaining operations into two function tables. Toolbars live in one
 * list in the order of their making, and live buttons in a set that isButton consults. Conditions
 * and menu procedures come from outside and may change these collections while they run, so
 * several loops work on copies and buttons are looked up again after a call.
 */
#include "host/view/menus/Toolbars.h"

#include <glib.h>

#include <algorithm>
#include <unordered_set>

#include "host/api/viewer/ToolbarWarning.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/core/cabinets/Preferences.h"
#include "host/view/input/Tools.h"
#include "host/view/page/FloatingEffects.h"

namespace viewer {
namespace {

// Allocated once and never freed, so the list is still there for code that runs while static
// objects are being destroyed.
std::vector<HVToolbar>& toolbars() {
  static auto& all = *new std::vector<HVToolbar>;
  return all;
}
// The live buttons. Looking one up compares addresses without reading through the pointer, so the
// question may be asked of a button already deleted.
std::unordered_set<HVToolButton>& buttons() {
  static auto& all = *new std::unordered_set<HVToolButton>;
  return all;
}

constexpr char kPreferences[] = "Toolbars";  // whether each is shown, by its name

// The counter is shared by the buttons, so no build number is given out twice: two new buttons get
// 1 and 2, and a change to the first then gives it 3. A button allocated at the address of a
// destroyed one therefore still differs from it by its number.
void needsOtherWidgets(HVToolButton button) {
  static uint64_t last = 0;
  button->build = ++last;
  interfaceChanged();
}

// Leaves the build number alone, since the same widgets can show the new look. A button that is
// gone is not touched.
void redraw(HVToolButton button) {
  if (isButton(button)) button->look++;
  interfaceChanged();
}

// The button belongs to no toolbar until insert places it. The unnamed number is ignored.
HVToolButton newButton(HSAtom name, HVIconBundle icon, int32_t, bool separator) {
  auto* button = new HVToolButtonRec;
  button->name = name;
  button->icon = icon;
  button->isSeparator = separator;
  buttons().insert(button);
  needsOtherWidgets(button);
  return button;
}

// Adds all toolbars whose buttons one can reach from that one: those joined to it, and the flyouts of its buttons.
void addWithFlyouts(HVToolbar toolbar, std::unordered_set<HVToolbar>& reached) {
  // A toolbar already in the set ends the recursion, which lets flyouts lead back to a toolbar
  // that was visited before.
  if (!reached.insert(toolbar).second) return;
  for (HVToolbar part : toolbar->joined) addWithFlyouts(part, reached);
  for (HVToolButton button : toolbar->buttons)
    if (button->flyout) addWithFlyouts(button->flyout, reached);
}

// The button stays alive and registered, so it can be inserted again elsewhere. One that is on no
// toolbar is left as it is.
void takeOff(HVToolButton button) {
  if (HVToolbar toolbar = std::exchange(button->toolbar, nullptr)) std::erase(toolbar->buttons, button);
  interfaceChanged();
}

// A null toolbar is the main one.
void insert(HVToolbar toolbar, HVToolButton button, bool before, HVToolButton neighbour) {
  // Taking the button off first turns a second insertion into a move and keeps it in one row at a
  // time. It has to happen before the search below, because erasing from the same row would
  // invalidate the place found: in A B C, putting C before A erases C and then gives C A B.
  takeOff(button);
  if (!toolbar) toolbar = mainToolbar();
  auto& row = toolbar->buttons;
  auto place = std::find(row.begin(), row.end(), neighbour);
  // A null or unknown neighbour leaves the place at the end, so the button is appended whatever
  // "before" says; the end itself must not be stepped over.
  if (place != row.end() && !before) ++place;
  row.insert(place, button);
  button->toolbar = toolbar;
}

void destroy(HVToolButton button) {
  if (!isButton(button)) return;
  // The button must leave its row and the set before it is deleted, as both would otherwise keep a
  // dangling pointer.
  takeOff(button);
  buttons().erase(button);
  delete button;
}

// The main toolbar stands for all of them.
HVToolButton findButton(HVToolbar toolbar, HSAtom name) {
  for (HVToolbar searched : !toolbar || toolbar == mainToolbar() ? toolbars() : std::vector{toolbar})
    for (HVToolButton button : buttonsOf(searched)) {
      // A button wins over one of the same name in its own flyout, and that flyout is searched
      // before the next button of the row.
      if (button->name == name) return button;
      if (button->flyout && button->flyout != searched)
        if (HVToolButton found = findButton(button->flyout, name)) return found;
    }
  return nullptr;
}

// "Note Tool (S)|s": the text, and the key behind the bar.
void setHelpText(HVToolButton button, const char* text) {
  button->helpText = text ? text : "";
  // Cleared first, so that a new text without a key also removes the old key.
  button->key = 0;
  const size_t length = button->helpText.size();
  // In "Note Tool (S)|s" the length is 15 and the bar is at index 13: the key becomes 's' and the
  // text is cut to 13 characters. A text of a single character is kept whole.
  if (length >= 2 && button->helpText[length - 2] == '|') {
    button->key = button->helpText.back();
    button->helpText.resize(length - 2);
  }
  interfaceChanged();
}

// Member chooses the callback field to set. Each instantiation is an ordinary function, so its
// address can go straight into a function table.
template <auto Member, class Procedure>
void setProcedure(HVToolButton button, Procedure* procedure, void* clientData) {
  (button->*Member).procedure = procedure;
  (button->*Member).clientData = clientData;
  needsOtherWidgets(button);
}

// The present value of isShown serves as the default when no preference is stored, so callers set
// it beforehand.
void recallWhetherShown(HVToolbar toolbar) {
  toolbar->isShown = preferenceOr(kPreferences, atomText(toolbar->name), toolbar->isShown);
  interfaceChanged();
}

void join(const char* name, HSText title, HVToolbar first, HVToolbar second) {
  // Joining again under the same name reuses the toolbar and replaces its title and parts.
  HVToolbar toolbar = findToolbar(name);
  if (!toolbar) toolbar = newToolbar(name, "");
  toolbar->title = utf8Of(title);
  toolbar->joined = {first, second};
  // Drops missing parts and those that are themselves joined from others: buttonsOf reads just the
  // parts' own buttons and would not see deeper ones.
  std::erase_if(toolbar->joined, [](HVToolbar part) { return !part || !part->joined.empty(); });
  toolbar->isShown = true;
  recallWhetherShown(toolbar);
}

// --- Menus ---

Reference<HVMenuItemRec> newItem(const std::string& title, HSAtom name) {
  Reference<HVMenuItemRec> item(new HVMenuItemRec);
  item->title = title;
  item->name = name;
  return item;
}

// The item may outlive its button.
template <auto Member, bool ByDefault>
Condition askButton(HVToolButton button) {
  // The lookup comes before the button is read, so for a destroyed button the answer is false even
  // where ByDefault is true.
  return {{[](void* data) {
             const auto button = static_cast<HVToolButton>(data);
             return isButton(button) && (button->*Member).holds(ByDefault);
           },
           button}};
}

Reference<HVMenuItemRec> newToolbarItem(HVToolbar toolbar) {
  Reference<HVMenuItemRec> item = newItem(toolbar->title, toolbar->name);
  // The mark is worked out when it is asked for, so the same item follows a change of the active
  // document.
  item->marked = {
      {[](void* data) { return static_cast<HVToolbar>(data)->isShownFor(HavrView::activeDocument()); }, toolbar}};
  item->enabled = toolbar->enabled;
  item->execute = {[](void* data) {
                     const auto toolbar = static_cast<HVToolbar>(data);
                     // Flips what the user sees in the active document, which may differ from the
                     // general setting. It must be read before the entries for single documents
                     // are cleared; after that the choice holds for them as well.
                     toolbar->isShown = !toolbar->isShownFor(HavrView::activeDocument());
                     toolbar->isShownIn.clear();
                     // The user's choice is stored here; showToolbar changes the record without
                     // storing anything.
                     setPreference(kPreferences, atomText(toolbar->name), CabinetValue(toolbar->isShown));
                   },
                   toolbar};
  return item;
}

void append(HVMenu menu, const Reference<HVMenuItemRec>& item) {
  HavrView::addMenuItem(menu, item.get(), HavrView::kMenuEnd);
}

}  // namespace

HVToolbar newToolbar(std::string_view name, std::string_view title) {
  auto* toolbar = new HVToolbarRec;  // for the session
  toolbar->name = atom(name);
  toolbar->title = title;
  toolbars().push_back(toolbar);
  return toolbar;
}

// Made on the first call, whoever makes it, and shown from the start.
HVToolbar mainToolbar() {
  static const HVToolbar toolbar = [] {
    HVToolbar made = newToolbar("Main", "&Main");
    made->isShown = true;
    return made;
  }();
  return toolbar;
}

const std::vector<HVToolbar>& allToolbars() { return toolbars(); }

std::vector<HVToolbar> toolbarsShownFor(HVDoc document) {
  // Without a document, the layout of the viewer counts.
  const int32_t mode = document && HavrView::isInBrowser(document) ? kToolbarInBrowser : kToolbarInViewer;
  std::vector<HVToolbar> shown;
  // Goes through a copy, because the enabled condition runs a procedure from outside, and a
  // toolbar added by it could move the list's storage.
  for (HVToolbar toolbar : std::vector(toolbars()))
    if (toolbar->isShownFor(document) && !buttonsOf(toolbar).empty() &&
        (toolbar->layouts.empty() || toolbar->layouts.contains(mode)) && toolbar->enabled.holds(true))
      shown.push_back(toolbar);
  std::ranges::stable_sort(shown, {}, [mode](HVToolbar toolbar) {
    // Asks contains first, because indexing would add an entry and so tie a toolbar without
    // layouts to this mode. The main toolbar counts as row 0 whatever its layout says. Within a
    // row menuOrder decides, so (1, 20) comes before (1, 30) and both before (2, 10); equal pairs
    // keep the order of their making.
    const int32_t row = toolbar->layouts.contains(mode) ? toolbar->layouts[mode].row : HVToolbarLayout().row;
    return std::pair(toolbar == mainToolbar() ? 0 : row, toolbar->menuOrder);
  });
  return shown;
}

// Buttons of the joined parts come first, then the toolbar's own: parts with A B and C, and an own
// D, give A B C D. The buttons still belong to their parts. The result is a copy, which stays
// valid if a row changes.
std::vector<HVToolButton> buttonsOf(HVToolbar toolbar) {
  std::vector<HVToolButton> all;
  for (HVToolbar part : toolbar->joined) all.insert(all.end(), part->buttons.begin(), part->buttons.end());
  all.insert(all.end(), toolbar->buttons.begin(), toolbar->buttons.end());
  return all;
}

// If several toolbars share a name, the one made first is returned.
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

// A separator is a button record too, so it can be found by its name and serve as a neighbour for
// later insertions.
void addMainSeparator(const char* name) {
  insert(mainToolbar(), newButton(atom(name), nullptr, 0, true), false, nullptr);
}

HVToolButton findButtonOfKey(char key) {
  std::unordered_set<HVToolbar> shown;
  for (HVToolbar toolbar : toolbarsShownFor(HavrView::activeDocument())) addWithFlyouts(toolbar, shown);
  std::vector<HVToolButton> sharing;
  // Goes through the list and not the set, whose order is arbitrary, so that buttons sharing a key
  // keep a fixed order. It reads each toolbar's own row, since joined parts are in the set
  // themselves and buttonsOf would deliver their buttons twice.
  for (HVToolbar toolbar : toolbars())
    for (HVToolButton button : shown.contains(toolbar) ? toolbar->buttons : std::vector<HVToolButton>())
      if (button->key && g_ascii_tolower(button->key) == g_ascii_tolower(key)) sharing.push_back(button);
  std::erase_if(sharing, [](HVToolButton button) {
    // The visible condition may have destroyed the button; askButton looks it up again before
    // asking whether it is enabled.
    return !isVisible(button) || !askButton<&HVToolButtonRec::enabled, true>(button).holds(false);
  });
  if (sharing.empty()) return nullptr;
  const auto marked = std::ranges::find_if(
      sharing, [](HVToolButton button) { return askButton<&HVToolButtonRec::marked, false>(button).holds(false); });
  // Pressing a key repeatedly steps through the buttons that share it. With A, B and C, a marked B
  // gives C; a marked C, or none marked, gives A.
  return marked == sharing.end() || marked + 1 == sharing.end() ? sharing.front() : marked[1];
}

bool isButton(HVToolButton button) { return buttons().contains(button); }

void pressButton(HVToolButton button) {
  // Looks the button up twice, because the enabled procedure in between may destroy it.
  if (!isButton(button) || !button->enabled.holds(true) || !isButton(button)) return;
  runChosen([&] { button->execute.call(); });
}

bool isVisible(HVToolButton button) { return isButton(button) && button->visible.holds(true) && isButton(button); }

Reference<HVMenuItemRec> newMenuItemOf(HVToolButton button, bool withFlyout) {
  // The button's own maker is used just when a flyout is wanted; dropDownMenuOf passes false and
  // so gets plain entries.
  if (const auto make = button->makeMenuItem; make && withFlyout) {
    const Reference<HVMenuItemRec> made(make.procedure(button, make.clientData));
    // The maker hands over a reference of its own. It is given back after "made" holds the item,
    // as the item could otherwise vanish in between.
    HavrView::releaseMenuItem(made.get());
    return made;
  }
  const std::string& title = button->label.empty() ? button->helpText : button->label;
  Reference<HVMenuItemRec> item = newItem(button->isSeparator ? "-" : title, button->name);
  item->icon = button->smallIcon ? button->smallIcon : button->icon;
  item->execute = {[](void* data) { pressButton(static_cast<HVToolButton>(data)); }, button};
  if (!button->menu) item->enabled = askButton<&HVToolButtonRec::enabled, true>(button);  // each of its items knows
  item->visible = askButton<&HVToolButtonRec::visible, true>(button);
  // Without withFlyout, dropDownMenuOf is reached just for a button with a menu, which it returns
  // at once. So building a flyout's entries never descends into further flyouts, even if two of
  // them refer to each other.
  if ((button->menu && !button->makeMenuItem) || withFlyout) item->submenu = dropDownMenuOf(button);
  // Comes after the submenu is set, since an item that opens one gets no mark.
  if (button->marked && !item->submenu) item->marked = askButton<&HVToolButtonRec::marked, false>(button);
  return item;
}

Reference<HVMenuRec> dropDownMenuOf(HVToolButton button) {
  // The button's own menu takes precedence over its flyout. With neither, or with an empty flyout,
  // the result is a null reference, and newMenuItemOf then makes an item without a submenu.
  if (button->menu || !button->flyout || button->flyout->buttons.empty()) return button->menu;
  const Reference<HVMenuRec> menu = newContextMenu(atomText(button->flyout->name));
  append(menu.get(), newMenuItemOf(button, false));
  for (HVToolButton other : button->flyout->buttons) append(menu.get(), newMenuItemOf(other, false));
  return menu;
}

Reference<HVMenuRec> contextMenuOf(HVToolButton button) {
  const Reference<HVMenuRec> menu = newContextMenu("Toolbar");
  // Has to come first: it empties the menu it is given and would remove what the button's
  // procedures append.
  fillToolbarsMenu(menu.get(), nullptr);
  // The procedures run from a copy, since one of them may register or unregister another. For a
  // null button the menu holds just the list of toolbars.
  if (isButton(button))
    for (const auto& procedure : std::vector(button->contextMenu)) procedure.run(0, menu.get());
  return menu;
}

// Toolbars without a title belong to something else, such as a message about a review.
void fillToolbarsMenu(HVMenu menu, void*) {
  while (!menu->items.empty()) HavrView::removeMenuItem(menu->items.back().get());
  // Filtered and sorted as a copy, because other searches depend on the original order of the
  // list.
  std::vector<HVToolbar> listed = toolbars();
  // A menuOrder of 0 keeps a toolbar off the menu.
  std::erase_if(listed, [](HVToolbar toolbar) {
    return !toolbar->menuOrder || toolbar->title.empty() || buttonsOf(toolbar).empty();
  });
  std::ranges::stable_sort(listed, {}, &HVToolbarRec::menuOrder);
  for (HVToolbar toolbar : listed) append(menu, newToolbarItem(toolbar));
}

// Both global tables must exist before this is called, since their pointers are dereferenced here.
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
  view.provide<HavrView::setButtonMenuItemMaker,
               &setProcedure<&HVToolButtonRec::makeMenuItem, HavrView::ButtonMenuItemMaker>>();
  view.provide<HavrView::setButtonWillShowTooltip,
               &setProcedure<&HVToolButtonRec::willShowTooltip, HavrView::ButtonTooltipProcedure>>();
  view.provide<HavrView::setButtonTooltipPicture, [](HVToolButton button, HVOffscreen picture) {
    button->tooltipPicture = picture ? surfaceOf(picture) : Surface();
  }>();
  view.provide<HavrView::setButtonHelpText, &setHelpText>();
  view.provide<HavrView::setButtonFlags, [](HVToolButton button, int32_t flags) { button->flags = flags; }>();
  view.provide<HavrView::setButtonFlyout, [](HVToolButton button, HVToolbar toolbar) {
    button->flyout = toolbar;
    needsOtherWidgets(button);
  }>();
  view.provide<HavrView::setButtonIcon, [](HVToolButton button, HVIconBundle icon) {
    // True when an icon appears or disappears, not when one replaces another: from none to X needs
    // other widgets, while from X to Y just needs a redraw.
    if (!std::exchange(button->icon, icon) != !icon) needsOtherWidgets(button);
    redraw(button);
  }>();
  view.provide<HavrView::buttonIcon, [](HVToolButton button) { return button->icon; }>();
  view.provide<HavrView::setButtonLabel, [](HVToolButton button, HSText label, int16_t priority) {
    button->label = utf8Of(label);
    button->labelPriority = priority;
    needsOtherWidgets(button);
  }>();
  view.provide<HavrView::setButtonMenu, [](HVToolButton button, HVMenu menu) {
    button->menu = menu;
    needsOtherWidgets(button);
  }>();
  // Changes to the records take effect without a closing step, so this and finishToolbar merely
  // announce a change and ignore which toolbar is meant.
  view.provide<HavrView::updateToolbar, [](HVToolbar) { interfaceChanged(); }>();
  view.provide<HavrView::finishToolbar, [](HVToolbar) { interfaceChanged(); }>();
  view.provide<HavrView::showToolbar, [](HVToolbar toolbar, HVDoc document, bool show) {
    // With a document, just that document's entry is set; without one, the general setting changes
    // and existing entries for documents remain.
    if (document)
      toolbar->isShownIn[document] = show;
    else
      toolbar->isShown = show;
    interfaceChanged();
  }>();
  view.provide<HavrView::toolbarIsShown,
               [](HVToolbar toolbar, HVDoc document) { return toolbar->isShownFor(document); }>();
  view.provide<HavrView::setToolbarLayout, [](const char* name, int32_t mode, const HVToolbarLayout* layout) {
    // The first layout also restricts the toolbar: given one for kToolbarInViewer alone,
    // toolbarsShownFor leaves it out in the browser. An unknown name is ignored.
    if (HVToolbar toolbar = findToolbar(name)) toolbar->layouts[mode] = *layout;
    interfaceChanged();
  }>();
  view.provide<HavrView::setToolbarWarning,
               [](HVToolbar toolbar, HSText text, int32_t) { toolbar->warning = utf8Of(text); }>();
  view.provide<HavrView::toolbarIcon, [](HVToolbar toolbar) -> HVIconBundle {
    // The first button stands for the toolbar, joined parts included, and its small icon is
    // preferred.
    const std::vector<HVToolButton> all = buttonsOf(toolbar);
    return all.empty() ? nullptr : all[0]->smallIcon ? all[0]->smallIcon : all[0]->icon;
  }>();
  view.provide<HavrView::toolbarMenuItem, [](HVToolbar toolbar) { return newToolbarItem(toolbar).handOver(); }>();
  view.provide<HavrView::newMenuItemOfButton,
               [](HVToolButton button, bool withFlyout) { return newMenuItemOf(button, withFlyout).handOver(); }>();

  using namespace HavrViewUserInterface;
  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<addOptionalButton, &insert>();
  interface.provide<redrawButton, &redraw>();
  interface.provide<joinToolbars, &join>();
  interface.provide<setButtonSmallIcon, [](HVToolButton button, HVIconBundle icon) { button->smallIcon = icon; }>();
  interface.provide<setButtonDrawing,
                    [](HVToolButton button, DrawButtonProcedure* draw, MeasureButtonProcedure* measure, void* data) {
                      button->draw = {draw, data};
                      button->measure = {measure, data};
                      needsOtherWidgets(button);
                    }>();
  interface.provide<newViewButton, [](HSAtom name, CreateButtonViewProcedure* create, void* data) {
    const HVToolButton button = viewer::newButton(name, nullptr, 1, false);
    button->createView = {create, data};
    return button;
  }>();
  interface.provide<registerButtonContextMenu, [](HVToolButton button, ButtonContextMenuProcedure* add, void* data) {
    button->contextMenu.push_back({add, data});
  }>();
  interface.provide<unregisterButtonContextMenu, [](HVToolButton button, ButtonContextMenuProcedure* add, void* data) {
    // Procedure and data must both match, so the same procedure registered with other data stays.
    // The lookup allows unregistering after the button was destroyed.
    if (isButton(button)) std::erase(button->contextMenu, Callback<ButtonContextMenuProcedure>{add, data});
  }>();
  interface.provide<setToolbarMenuOrder, [](HVToolbar toolbar, int32_t order) {
    toolbar->menuOrder = order;
    // newToolbar does not read the stored preference, so a saved choice takes effect here. A
    // showToolbar call without a document made earlier supplies the default.
    recallWhetherShown(toolbar);
  }>();
  interface.provide<setToolbarEnabled, [](HVToolbar toolbar, HavrView::ConditionProcedure* procedure, void* data) {
    toolbar->enabled = {{procedure, data}};
    interfaceChanged();
  }>();
}

}  // namespace viewer
