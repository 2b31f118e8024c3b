/*
 * Shows a window with a row for each open document that has a window, and lets plug-ins act on the
 * selected rows. A row holds just the document's handle, so titles and states are looked up when
 * they are needed and a closed document is simply not found. The window is built when it is first
 * opened, and from then on followDocuments keeps the rows in step at each change of the interface.
 */
#include "host/commands/Organizer.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "host/api/Notifications.h"
#include "host/api/viewer/Organizer.h"
#include "host/api/views/Containers.h"
#include "host/core/InterfaceState.h"
#include "host/dialogs/views/TreeView.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

std::vector<std::pair<const HVOrganizerHandler*, void*>> gHandlers;
HVToolbarRec gToolbar;
WidgetPtr<Window> gWindow;
WidgetPtr<TreeView> gList;

HVDoc documentIn(HVTreeNode row) { return std::bit_cast<HVDoc>(row->data); }

const char* titleOf(HVTreeNode row, void*) {
  // Static because the caller gets a bare pointer. The text is good until the next call, for
  // whichever row that is.
  static std::string title;
  const ShownDocument* const document = findShown(documentIn(row));
  title = document ? document->title() : "";
  return title.c_str();
}

void followDocuments() {
  if (!gWindow || !gWindow->isOpen()) return;
  HVTreeNodeRec& root = gList->nodeOf(nullptr);
  // Begins with all documents and strikes off those that have a row. A row that strikes off
  // nothing is stale and goes; what is left over gets a new row. With A and B open and rows for B
  // and C, C is removed and A added, while B's row stays untouched.
  std::vector<HVDoc> missing = shownDocuments();
  std::erase_if(missing, [](HVDoc document) { return !windowOf(document); });
  for (const HVTreeNode row : gList->below(root))
    if (std::erase(missing, documentIn(row)) == 0) gList->remove(*row);
  for (const HVDoc document : missing) gList->insert(kLastChild, root)->data = std::bit_cast<void*>(document);
  gList->askAbout(root);
}

HVMenu contextMenu(void*) {
  const HVMenu menu = HavrView::newMenu("Organizer", "Organizer", nullptr);
  for (const auto& [handler, data] : gHandlers) handler->populateContextMenu(data, menu);
  return menu;
}

void build() {
  gWindow = &Widget::make<Window>(nullptr, Window::Kind::TopLevel);
  gWindow->setText("Organizer");
  // Toolbar buttons are gathered only here, so a handler registered after the window was built
  // adds to the context menu alone.
  for (const auto& [handler, data] : gHandlers) handler->populateToolbar(data, &gToolbar);
  if (!gToolbar.buttons.empty()) HVToolBarView::create(viewOf(*gWindow), &gToolbar);
  gList = &Widget::make<TreeView>(gWindow.get());
  gList->place().horizontal = gList->place().vertical = Align::Fill;
  gList->place().width = scaled(400);
  gList->place().minHeight = scaled(200);
  gList->setOption(&TreeView::Options::selectsMany, true);
  gList->procedures.text = &titleOf;
  gList->procedures.select = [](HVTreeNode, void*) { interfaceChanged(); };
  gList->procedures.doubleClick = [](HVTreeNode row, void*) { bringToFront(documentIn(row)); };
  gList->procedures.contextMenu = &contextMenu;
}

void selection(HVOrganizerHandles* handles, HVOrganizerItem** items, int32_t* count) {
  *handles = nullptr;
  *items = nullptr;
  *count = gList ? int32_t(gList->selection().size()) : 0;
  if (*count == 0) return;
  *items = new HVOrganizerItem[size_t(*count)];
  // The caller owns this array and gives it back through releaseOrganizerSelection, whose delete[]
  // matches the new[] here. An empty selection allocates nothing.
  std::ranges::transform(gList->selection(), *items,
                         [](HVTreeNode row) { return std::bit_cast<HVOrganizerItem>(documentIn(row)); });
}

ShownDocument* documentBehind(HVOrganizerItem item) { return findShown(std::bit_cast<HVDoc>(item)); }

void forgetPlugins(void*) {
  // The window goes first, as its toolbar shows the buttons that are destroyed next.
  if (gWindow) gWindow->destroy();
  for (const HVToolButton button : std::exchange(gToolbar.buttons, {})) HavrView::destroyButton(button);
  gHandlers.clear();
}

}  // namespace

void openOrganizer() {
  if (!gWindow) build();
  gWindow->open();
  // Must follow open, because it does nothing while the window is closed.
  followDocuments();
}

void provideOrganizer() {
  whenInterfaceChanges(&followDocuments);
  Notifications::extensionsWillEnd.listen(nullptr, &forgetPlugins, nullptr);
  HostTable& table = *gHavrViewUserInterfaceHFT;
  using namespace HavrViewUserInterface;
  table.provide<registerOrganizerHandler,
                [](const HVOrganizerHandler* handler, void* data) { gHandlers.emplace_back(handler, data); }>();
  table.provide<organizerSelection, &selection>();
  table.provide<releaseOrganizerSelection, [](HVOrganizerHandles, HVOrganizerItem* items) { delete[] items; }>();
  table.provide<organizerItemIsDocument, [](HVOrganizerItem item) { return documentBehind(item) != nullptr; }>();
  table.provide<organizerItemIsExcluded, [](HVOrganizerItem item) {
    const ShownDocument* const document = documentBehind(item);
    // A document that has been closed since counts as excluded too.
    return !document || !document->isLive();
  }>();
  table.provide<organizerItemDocument, [](HVOrganizerItem item) {
    const ShownDocument* const document = documentBehind(item);
    return document ? document->document() : PDDoc();
  }>();
}

}  // namespace viewer
