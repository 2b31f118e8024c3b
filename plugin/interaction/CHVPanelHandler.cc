/*
 * Connects the host's panel callbacks to the virtual methods of CHVPanelHandler.
 * addCHVPanelHandler fills records of plain function pointers and registers them. When the host
 * creates a panel, CreatedProc finds the kind by the record's name and has it make a handler,
 * which stores itself as the panel's client data. Later callbacks go through Forward, which
 * fetches the handler from there and calls the member, until DestroyedProc deletes it.
 */
#include "plugin/interaction/CHVPanelHandler.h"

#include <map>
#include <utility>

namespace {

constexpr int32_t kListTextColor = 13;

// The procedure for the host's records that calls a member of the panel's handler.
template <auto Member>
struct Forward;
// Result and arguments are deduced from the member's type, so a member whose arguments differ from
// those of the host's callback after the panel does not compile. The pattern matches non-const
// members only. The call through the member pointer is virtual, so overrides are reached.
template <class Result, class... Arguments, Result (CHVPanelHandler::*Member)(Arguments...)>
struct Forward<Member> {
  static Result call(HVPanelView panel, Arguments... arguments) {
    CHVPanelHandler* const handler = CHVPanelHandler::fromPanelView(panel);
    // Without a handler the answer is the empty value of the type, such as false or null, and a
    // void member is simply not called.
    return handler ? (handler->*Member)(arguments...) : Result();
  }
};
template <auto Member>
constexpr auto forward = &Forward<Member>::call;

// Forward alone would answer 0 for a panel without a handler, which reads as a size of 0 and not
// as the lack of an estimate.
template <auto Member>
int32_t estimate(HVPanelView panel, HVPanelItem item) {
  return CHVPanelHandler::fromPanelView(panel) ? forward<Member>(panel, item) : kNoEstimate;
}

using Handler = CHVPanelHandler;

constexpr HVPanelItemCallbacks kItemCallbacks{
    .getText = forward<&Handler::getItemText>,
    .getIcon = forward<&Handler::getItemIcon>,
    .stateChanged = forward<&Handler::itemStateChanged>,
    .action = forward<&Handler::itemAction>,
    .free = forward<&Handler::freeItem>,
    .highlight = forward<&Handler::highlightItem>,
    .canChangeText = forward<&Handler::canChangeItemText>,
    .changeText = forward<&Handler::changeItemText>,
    .getColor = forward<&Handler::getItemColor>,
    .getStyle = forward<&Handler::getItemStyle>,
    .getIconColor = forward<&Handler::getItemIconColor>,
    .canOpen = forward<&Handler::canOpenItem>,
    .attachView = forward<&Handler::attachViewToHVPanelItem>,
    .detachView = forward<&Handler::detachViewFromHVPanelItem>,
    .estimateHeight = &estimate<&Handler::estimateItemHeight>,
    .estimateWidth = &estimate<&Handler::estimateItemWidth>,
};

// The host keeps the addresses of the records.
struct Registration {
  CHVPanelKind kind;
  HVPanelSelectionCallbacks selection;
  HVPanelHandler record;
};

// A map leaves its entries in place when others come and go, so the addresses given to the host
// stay valid. A vector would move them as it grows.
std::map<HSAtom, Registration> registrations;

// The panel's client data owns the handler.
void CreatedProc(HVPanelView panel) {
  // The constructor has already entered the handler in the client data, so release() only gives up
  // the second owner.
  registrations.at(HavrViewUserInterface::handlerOfPanel(panel)->name).kind.create(panel).release();
}
void DestroyedProc(HVPanelView panel) { delete CHVPanelHandler::fromPanelView(panel); }

bool CanShowForDoc(HVDoc document) {
  const int32_t kind = HavrView::documentKind(document);
  return kind == 0 || kind == 1;
}

}  // namespace

CHVPanelHandler::CHVPanelHandler(HVPanelView panel) : panel_(panel) {
  HavrViewUserInterface::setPanelClientData(panel_, this);
}

// From here on fromPanelView answers null, so a late callback does nothing instead of reaching a
// deleted handler.
CHVPanelHandler::~CHVPanelHandler() { HavrViewUserInterface::setPanelClientData(panel_, nullptr); }

CHVPanelHandler* CHVPanelHandler::fromPanelView(HVPanelView panel) {
  return panel ? static_cast<CHVPanelHandler*>(HavrViewUserInterface::panelClientData(panel)) : nullptr;
}

bool CHVPanelHandler::getItemColor(HVPanelItem, PDColorValue* color) {
  *color = HavrViewUserInterface::interfaceColor(kListTextColor);
  return true;
}

void addCHVPanelHandler(CHVPanelKind kind) {
  // The old record has to be unregistered first, since filling the entry again would change a
  // record the host still uses and free the texts it points to.
  removeCHVPanelHandler(kind.name);
  Registration& entry = registrations[kind.name];
  // The kind is moved into the entry before the records are filled, because they point to its
  // title and tool tip. Pointers into the parameter would dangle after the return.
  entry.kind = std::move(kind);
  entry.selection = {
      .type = entry.kind.selectionType,
      .canDelete = forward<&Handler::canDeleteSelection>,
      .doDelete = forward<&Handler::deleteSelection>,
      .canMove = forward<&Handler::canMoveSelection>,
      .doMove = forward<&Handler::moveSelection>,
      .canDoProperties = forward<&Handler::canDoSelectionProperties>,
      .doProperties = forward<&Handler::doSelectionProperties>,
      .keyDown = forward<&Handler::selectionKeyDown>,
      .didChange = forward<&Handler::listSelectionChanged>,
  };
  entry.record = {
      .kind = entry.kind.kind,
      .order = entry.kind.order,
      .items = &kItemCallbacks,
      .selection = &entry.selection,
      .name = entry.kind.name,
      .title = entry.kind.title.get(),
      .largeIcon = entry.kind.largeIcon,
      .created = &CreatedProc,
      .destroyed = &DestroyedProc,
      .docChanged = forward<&Handler::docChanged>,
      .stateChanged = forward<&Handler::stateChanged>,
      .getMenu = forward<&Handler::getMenu>,
      .toolbar = entry.kind.toolbar,
      .getToolBar = forward<&Handler::getToolBar>,
      .getDefaultLocation = [] { return kPanelBelowPages; },
      .getDefaultState = [](HVPanelState state) { return state == kPanelIsDocked; },
      .canShowForDoc = &CanShowForDoc,
      .toolTip = entry.kind.toolTip.get(),
      .smallIcon = entry.kind.smallIcon,
  };
  HavrViewUserInterface::registerPanelHandler(&entry.record);
}

void removeCHVPanelHandler(HSAtom name) {
  if (!registrations.contains(name)) return;
  // The host gives up the record before the entry that holds it is erased.
  HavrViewUserInterface::unregisterPanelHandler(name);
  registrations.erase(name);
}
