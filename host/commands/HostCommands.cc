/*
 * Builds the menu bar, the main toolbar and the menu for a click on a page, and ties their items
 * to small callbacks. The callbacks look up the active document anew when they are called, so
 * nothing has to be rebound when another window comes to the front. Conditions such as hasDocument
 * and isPossible tell when an item can be used, and the commands behind them rely on that. Edit
 * items first offer their key to a text that is being typed into, and act on the document only if
 * it declines. The page menu copies items from the menu bar by name, so it needs the menus to be
 * there.
 */
#include "host/commands/HostCommands.h"

#include <gtk/gtk.h>

#include <deque>

#include "host/commands/Organizer.h"
#include "host/commands/ScriptConsoleWindow.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/dialogs/Help.h"
#include "host/dialogs/preferences/PreferencesWindow.h"
#include "host/print/Printing.h"
#include "host/spelling/Spelling.h"
#include "host/view/comments/HistorySteps.h"
#include "host/view/howto/HowToPages.h"
#include "host/view/input/Input.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/Tools.h"
#include "host/view/menus/CommentCommands.h"
#include "host/view/menus/Menus.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/properties/Properties.h"
#include "host/view/properties/PropertiesBar.h"
#include "host/view/window/AddressCommands.h"
#include "host/view/window/DocumentCommands.h"
#include "host/view/window/LongWork.h"
#include "host/view/window/Windows.h"

namespace viewer {
namespace {

// Null when there is no document and also when the shown one is not live, so callers need a single
// check. The pointer leads into the shown document and must not be kept beyond the call.
PageView* activeView() {
  ShownDocument* shown = findShown(activeDocument());
  return shown && shown->isLive() ? &shown->view() : nullptr;
}

bool hasDocument(void*) { return activeView() != nullptr; }
bool canSave(void*) {
  // Does not ask whether the document is live, unlike hasDocument; being modified is enough.
  const ShownDocument* shown = findShown(activeDocument());
  return shown && shown->isModified();
}
bool isPastFirstPage(void*) { return activeView() && activeView()->currentPage() > 0; }
// Pages count from 0. In a document of 5 the last is page 4, and 4 + 1 < 5 is false. Without pages
// it is false as well.
bool isBeforeLastPage(void*) {
  const PageView* view = activeView();
  return view && view->currentPage() + 1 < view->layout().count();
}

// Turns a change of the view into a plain callback. The change is a template argument because the
// callback gets no data that could tell which one is meant. Without a view only the refresh of the
// interface happens.
template <void (*Change)(PageView&)>
void changeView(void*) {
  if (PageView* view = activeView()) Change(*view);
  interfaceChanged();
}

// The menus and the toolbar share these pointers, so a change here reaches both.
constexpr auto* zoomIn = &changeView<[](PageView& view) { view.zoomBySteps(1); }>;
constexpr auto* zoomOut = &changeView<[](PageView& view) { view.zoomBySteps(-1); }>;
constexpr auto* actualSize = &changeView<[](PageView& view) { view.setZoom(1); }>;
constexpr auto* fitWidth = &changeView<[](PageView& view) { view.setFit(ZoomFit::kWidth); }>;
constexpr auto* fitPage = &changeView<[](PageView& view) { view.setFit(ZoomFit::kPage); }>;
constexpr auto* firstPage = &changeView<[](PageView& view) { view.goToPage(0); }>;
// Checks no range itself: on page 0 it would ask for page -1. The items that use it are enabled
// only by isPastFirstPage, as those for the next page are by isBeforeLastPage.
constexpr auto* previousPage = &changeView<[](PageView& view) { view.goToPage(view.currentPage() - 1); }>;
constexpr auto* nextPage = &changeView<[](PageView& view) { view.goToPage(view.currentPage() + 1); }>;
constexpr auto* lastPage = &changeView<[](PageView& view) { view.goToPage(view.layout().count() - 1); }>;

// Takes the function that answers the tool, since the tool's address is not known at compile time
// as a template argument must be.
template <HVTool* (*Tool)()>
void chooseTool(void*) {
  setActiveTool(Tool(), true);
}
template <HVTool* (*Tool)()>
bool isActive(void*) {
  return activeTool() == Tool();
}

template <ZoomFit Fit>
bool fits(void*) {
  return activeView() && activeView()->fit() == Fit;
}

void saveActive(void*) {
  const HVDoc document = activeDocument();
  // Nothing is said here unless saveShown answers true.
  if (document && saveShown(document)) showInWindow(document, "Saved.");
}
template <bool (*Save)(HVDoc)>
void saveActiveAs(void*) {
  const HVDoc document = activeDocument();
  if (!document || !Save(document)) return;
  // Looked up only after the save, so that the message carries the title the document has by then.
  // Under review the window does not move on to the new copy, and the message says so.
  const ShownDocument& shown = shownOf(document);
  showInWindow(document, shown.isUnderReview() ? "A copy is saved. This window stays with the review."
                                               : "Saved as " + shown.title() + ".");
}

// Closes the active document, or an empty window when there are others.
void closeActive(void*) {
  const HVDoc document = activeDocument();
  // Holds the handle and looks the document up again, because it may be gone by the time long work
  // has stopped.
  const auto close = [document] {
    if (findShown(document)) askAndClose(document);
  };
  if (!document) return closeWindow({});
  // An answer of true means that close is left to stopLongWorkFirst; calling it here too would ask
  // a second time.
  if (!stopLongWorkFirst(document, close)) close();
}
// An empty window can be closed only while there is another: with one window and no document,
// Close is off and Quit remains.
bool canClose(void*) { return activeView() || (!activeDocument() && countWindows() > 1); }

// Hands over an empty handle when no document is active, so an item with this command needs a
// condition such as hasDocument or isPossible.
template <void (*Command)(HVDoc)>
void forActive(void*) {
  Command(activeDocument());
}
// The view is checked first, so Condition is never asked about an empty handle or a document that
// is not live.
template <bool (*Condition)(HVDoc)>
bool isPossible(void*) {
  return activeView() && Condition(activeDocument());
}

// The titles of some steps still have a gap for what that kind of comment is called.
std::string withoutGap(std::string title) {
  // Fills the first gap only: "Delete %s" becomes "Delete Comment".
  if (const size_t place = title.find("%s"); place != title.npos) title.replace(place, 2, "Comment");
  return title;
}

// Gives Undo and Redo titles that say what they would undo or do again.
void updateEditMenu(HVMenu menu, void*) {
  // While somebody types, both commands go to the text first, and a title from the document's
  // history would promise the wrong thing. The empty handle leads to the plain titles, as an empty
  // history title does.
  const HVDoc document = isTypingText(activeDocument()) ? HVDoc() : activeDocument();
  const auto setTitle = [&](const char* name, const std::string& title, const char* otherwise) {
    if (HVMenuItem item = findMenuItem(menu, atom(name))) item->title = title.empty() ? otherwise : withoutGap(title);
  };
  setTitle("Undo", document ? UndoHistory::of(document).undoTitle() : "", "&Undo");
  setTitle("Redo", document ? UndoHistory::of(document).redoTitle() : "", "&Redo");
}

void addFileMenu() {
  HVMenu menu = addMenu("&File", "File");
  addMenuItem(menu, {"&Open...", "Open", [](void*) { openWithDialog(); }, nullptr, nullptr, 'O'});
  addMenuItem(menu, {"Open A&ddress...", "OpenAddress", [](void*) { openAddressWithDialog(); }, nullptr, nullptr, 'O',
                     kControlKey | kShiftKey});
  addMenuItem(menu, {"Organi&zer...", "Organizer", [](void*) { openOrganizer(); }});
  addSeparator(menu);
  addMenuItem(menu, {"&Save", "Save", &saveActive, &canSave, nullptr, 'S'});
  addMenuItem(menu, {"Save &As...", "SaveAs", &saveActiveAs<&saveShownAs>, &hasDocument, nullptr, 'S',
                     kControlKey | kShiftKey});
  addMenuItem(menu, {"Save &to Address...", "SaveToAddress", &saveActiveAs<&saveShownToAddress>, &hasDocument});
  addSeparator(menu, "endSaveGroup");
  addMenuItem(menu, {"&Print...", "Print", &forActive<&printFromMenu>, &isPossible<&mayPrint>, nullptr, 'P'});
  addSeparator(menu);
  addMenuItem(menu, {"&Close", "Close", &closeActive, &canClose, nullptr, 'W'});
  addMenuItem(menu, {"&Quit", "Quit", [](void*) { quitViewer(); }, nullptr, nullptr, 'Q'});
}

// Adds an item to the Edit menu. While somebody types into a text, its command is for that text.
void addEditItem(HVMenu menu, const MenuItemParts& parts) {
  // The items point at their parts in here for as long as they exist. A deque leaves its elements
  // in place when it grows at the end, where a vector would move them, and it is never freed.
  static auto& all = *new std::deque<MenuItemParts>;
  const HVMenuItem item = addMenuItem(menu, parts);
  MenuItemParts* const own = &all.emplace_back(parts);
  // The text gets the shortcut first. If it does not take it, the document's condition is asked
  // again, because the item is also enabled during typing when that condition is false. Both
  // execute and enabled are called without a check, so the parts must have them.
  item->execute = {[](void* data) {
                     const auto& own = *static_cast<const MenuItemParts*>(data);
                     if (!typeIntoText(activeDocument(), own.shortcut, own.modifiers) && own.enabled(nullptr))
                       own.execute(nullptr);
                   },
                   own};
  // During typing the item is on whatever the document allows: Paste works in a text even where
  // canPaste would refuse the document.
  item->enabled = {[](void* data) {
                     return isTypingText(activeDocument()) || static_cast<const MenuItemParts*>(data)->enabled(nullptr);
                   },
                   own};
}

// The step may undo what the last message told of, so that message goes. When somebody is at a text that has nothing to
// take back, a new one tells what happens in the document instead.
template <auto Title, auto Step>
void stepThroughHistory(void*) {
  const HVDoc document = activeDocument();
  // Read before the step, which changes what the history would name next.
  std::string title = withoutGap((UndoHistory::of(document).*Title)());
  // The mark for the menu's access key has no place in a message: "&Undo Delete" is shown as "In
  // the document: Undo Delete".
  std::erase(title, '&');
  showInWindow(document, isTypingText(document) && !title.empty() ? "In the document: " + title : "");
  Step(document);
}

void addEditMenu() {
  HVMenu menu = addMenu("&Edit", "Edit");
  // The titles are brought up to date just as the menu opens, so steps in the history need not
  // touch it.
  menu->willShow = {&updateEditMenu, nullptr};
  addEditItem(menu, {"&Undo", "Undo", &stepThroughHistory<&UndoHistory::undoTitle, &undoInView>,
                     [](void*) { return activeView() && UndoHistory::of(activeDocument()).canUndo(); }, nullptr, 'Z'});
  addEditItem(menu, {"&Redo", "Redo", &stepThroughHistory<&UndoHistory::redoTitle, &redoInView>,
                     [](void*) { return activeView() && UndoHistory::of(activeDocument()).canRedo(); }, nullptr, 'Z',
                     kControlKey | kShiftKey});
  addSeparator(menu);
  addEditItem(menu, {"Cu&t", "Cut", &forActive<&cutSelected>, &isPossible<&canCutSelected>, nullptr, 'X'});
  addEditItem(menu, {"&Copy", "Copy", &forActive<&copySelected>, &isPossible<&canCopySelected>, nullptr, 'C'});
  addEditItem(menu, {"&Paste", "Paste", &forActive<&paste>, &isPossible<&canPaste>, nullptr, 'V'});
  // The 0 takes the place of the default modifier, so the key works alone.
  addEditItem(menu, {"&Delete", "Delete", &forActive<&deleteSelected>, &isPossible<&canDeleteSelected>, nullptr,
                     kDeleteKey, 0});
  addEditItem(menu,
              {"Select &All", "SelectAll", [](void*) { selectAllText(activeDocument()); }, &hasDocument, nullptr, 'A'});
  addSeparator(menu);
  addMenuItem(menu, {"&Find...", "Find", &forActive<&openFindBar>, &hasDocument, nullptr, 'F'});
  addSpellingMenu(menu);
  addMenuItem(menu, {"Propert&ies", "Properties", &forActive<&showProperties>, &isPossible<&hasProperties>, nullptr,
                     kReturnKey, kAltKey});
  addSeparator(menu);
  addMenuItem(menu, {"Prefere&nces...", "Preferences", [](void*) { openPreferences(); }, nullptr, nullptr, ','});
}

// Runs when the submenu opens. The entry for the properties bar comes after those of
// fillToolbarsMenu, and its mark is asked from the bar itself.
void fillViewToolbarsMenu(HVMenu menu, void*) {
  fillToolbarsMenu(menu, nullptr);
  addMenuItem(menu,
              {"&Properties", "PropertiesToolbar", [](void*) { PropertiesBar::setWanted(!PropertiesBar::isWanted()); },
               nullptr, [](void*) { return PropertiesBar::isWanted(); }});
}

// The panel lies beside the pages; without any, a page tells how to begin.
void toggleHelp(void*) {
  // The panel needs both a live document and pages to offer. The same item hides it again, since
  // it asks for the opposite of what is shown now.
  if (activeView() && !offeredHowToPages().empty())
    showHowToPanel(activeDocument(), !shownHowToPage(activeDocument()));
  else
    showHelpPage("FirstSteps");
}

void addViewMenu() {
  HVMenu menu = addMenu("&View", "View");
  addMenuItem(menu, {"Zoom &In", "ZoomIn", zoomIn, &hasDocument, nullptr, '+'});
  addMenuItem(menu, {"Zoom &Out", "ZoomOut", zoomOut, &hasDocument, nullptr, '-'});
  addSeparator(menu);
  addMenuItem(menu, {"&Actual Size", "ActualSize", actualSize, &hasDocument, nullptr, '1'});
  addMenuItem(menu, {"Fit &Width", "FitWidth", fitWidth, &hasDocument, &fits<ZoomFit::kWidth>, '2'});
  addMenuItem(menu, {"Fit &Page", "FitPage", fitPage, &hasDocument, &fits<ZoomFit::kPage>, '0'});
  addSeparator(menu);
  addMenuItem(menu, {"&How To", "HowTo", &toggleHelp, nullptr,
                     [](void*) { return shownHowToPage(activeDocument()) != nullptr; }, kHelpKey, 0});
  const HVMenuItem toolbars = addMenuItem(menu, {"&Toolbars", "Toolbars"});
  toolbars->submenu = newContextMenu("Toolbars");
  toolbars->submenu->willShow = {&fillViewToolbarsMenu, nullptr};
  addMenuItem(menu, {"&Console", "Console", [](void*) { openScriptConsole(); }, nullptr, nullptr, 'J'});
}

void addDocumentMenu() {
  HVMenu menu = addMenu("&Document", "Document");
  addMenuItem(menu, {"&First Page", "FirstPage", firstPage, &isPastFirstPage});
  addMenuItem(menu, {"&Previous Page", "PreviousPage", previousPage, &isPastFirstPage});
  addMenuItem(menu, {"&Next Page", "NextPage", nextPage, &isBeforeLastPage});
  addMenuItem(menu, {"&Last Page", "LastPage", lastPage, &isBeforeLastPage});
  addMenuItem(menu, {"&Go to Page...", "GoToPage", [](void*) { editPageNumber(activeDocument()); }, &hasDocument,
                     nullptr, 'G'});
}

// The menu for a click with the right button on a page.
void fillPageMenu(HSAtom, HVMenu menu, void*) {
  // An empty name stands for a separator. The others must match the names given in the menus
  // above, or there is nothing to copy.
  for (const char* name :
       {"Cut", "Copy", "Paste", "Delete", "", "SelectAll", "", "ZoomIn", "ZoomOut", "FitWidth", "FitPage"}) {
    if (!*name) {
      addSeparator(menu);
      continue;
    }
    // A copy, since the item itself stays in the menu bar. It brings the command and condition
    // along, including the typing rule of the Edit items. The copy is released here once it has
    // been added.
    HVMenuItem copy = HavrView::copyMenuItem(findMenuItem(menuBar(), atom(name)));
    HavrView::addMenuItem(menu, copy, HavrView::kMenuEnd);
    HavrView::releaseMenuItem(copy);
  }
}

}  // namespace

void addHostMenus() {
  addFileMenu();
  addEditMenu();
  addViewMenu();
  addDocumentMenu();
  // Only registered here: the items are looked up when the procedure runs, after the menus above
  // have been added.
  HavrView::registerContextMenuProcedure(atom("Page"), &fillPageMenu, nullptr);
}

void addHostToolbars() {
  addMainButton({"Open", "Open (Ctrl+O)", [](void*) { openWithDialog(); }});
  addMainButton({"Save", "Save (Ctrl+S)", &saveActive, &canSave});
  addMainSeparator("endFileGroup");
  addMainButton({"PreviousPage", "Previous page", previousPage, &isPastFirstPage});
  addMainButton({"NextPage", "Next page", nextPage, &isBeforeLastPage});
  addMainButton({"PageNumber"});
  addMainSeparator("endPageGroup");
  addMainButton({"ZoomOut", "Zoom out (Ctrl+-)", zoomOut, &hasDocument});
  addMainButton({"ZoomIn", "Zoom in (Ctrl++)", zoomIn, &hasDocument});
  addMainButton({"Zoom"});
  addMainButton({"FitWidth", "Fit width (Ctrl+2)", fitWidth, &hasDocument, &fits<ZoomFit::kWidth>});
  addMainButton({"FitPage", "Fit page (Ctrl+0)", fitPage, &hasDocument, &fits<ZoomFit::kPage>});
  addMainSeparator("endZoomGroup");
  // The last argument is the state to show as chosen, so of these two buttons only the one whose
  // tool is active looks pressed.
  addMainButton({"Hand", "Move the page", &chooseTool<&handTool>, &hasDocument, &isActive<&handTool>});
  addMainButton({"Select", "Select text", &chooseTool<&selectTool>, &hasDocument, &isActive<&selectTool>});
  // Plug-ins put their buttons before this one, which never shows.
  addMainButton({"endDialogGroup", "", nullptr, [](void*) { return false; }})->visible = {
      {[](void*) { return false; }, nullptr}};
}

}  // namespace viewer
