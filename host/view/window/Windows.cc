/*
 * Keeps the list of the viewer's windows and passes calls about a document on to the window that
 * shows it. A null document finds an empty window, which openWindow fills before it makes another.
 * Where no window matches, the calls do nothing or answer null or false. The front window is the
 * one active last, and the hooks that keep this and the contents up to date are set up with the
 * first window.
 */
#include "host/view/window/Windows.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "host/core/Errors.h"
#include "host/core/InterfaceState.h"
#include "host/view/panels/Panels.h"
#include "host/view/window/DocumentWindow.h"
#include "host/view/window/SomebodyTyping.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

// The list is never destroyed, so no window is torn down by static destruction at exit. The
// pointers in it keep each window at its address while the vector grows.
std::vector<std::unique_ptr<DocumentWindow>>& windows() {
  static auto& all = *new std::vector<std::unique_ptr<DocumentWindow>>;
  return all;
}

DocumentWindow* findWindow(HVDoc document) {
  for (auto& window : windows())
    if (window->document() == document) return window.get();
  return nullptr;
}

DocumentWindow* frontWindow() {
  // One window counts as less than another that was active after it, so the greatest is the
  // latest.
  auto front = std::ranges::max_element(windows(), [](auto& a, auto& b) { return b->wasActiveAfter(*a); });
  return front == windows().end() ? nullptr : front->get();
}

// The window in which a person presses a button is the active one before the button hears of it. The keyboard comes
// later, or not at all.
gboolean pressed(GSignalInvocationHint*, guint, const GValue* values, gpointer) {
  GtkWidget* const top = gtk_widget_get_toplevel(GTK_WIDGET(g_value_get_object(values)));
  for (auto& window : windows())
    if (GTK_WIDGET(window->widget()) == top) window->mousePressed();
  // TRUE keeps the hook installed for the next press.
  return TRUE;
}

DocumentWindow& newWindow() {
  // The initializer of a static runs once, so further windows do not add the hooks again.
  static const bool refreshes = [] {
    g_signal_add_emission_hook(g_signal_lookup("button-press-event", GTK_TYPE_WIDGET), 0, &pressed, nullptr, nullptr);
    findDocumentWindowsBy([](HVDoc document) {
      const DocumentWindow* const window = document ? findWindow(document) : frontWindow();
      return window ? window->widget() : nullptr;
    });
    whenInterfaceChanges([] {
      // The index is checked against the current size at each step, so the loop holds no iterator
      // that a change of the list would invalidate. Each refresh is shielded by itself, so that
      // one failure does not end the round.
      for (size_t i = 0; i < windows().size(); ++i) shielded([i] { windows()[i]->refresh(); });
    });
    whenShownPanelChanges([](HVDoc document) {
      if (DocumentWindow* window = findWindow(document)) window->showPanel();
    });
    return true;
  }();
  (void)refreshes;
  // The front window is looked up before the new one joins the list and could be taken for it.
  if (const DocumentWindow* const front = frontWindow()) front->keepSize();
  return *windows().emplace_back(std::make_unique<DocumentWindow>());
}

}  // namespace

void openWindow(ShownDocument& document) {
  if (!hasScreen()) return;
  DocumentWindow* const empty = findWindow({});
  // A summary that is finished, or a file that another program opens, leaves the keyboard to whoever types elsewhere.
  const bool isTyping = isSomebodyTyping();
  DocumentWindow& window = empty ? *empty : newWindow();
  // Has to be set before the window is mapped, which is when GTK looks at it. An empty window that
  // is already on the screen needs the call to present below instead.
  gtk_window_set_focus_on_map(window.widget(), !isTyping);
  window.show(&document);
  if (empty && !isTyping) gtk_window_present(empty->widget());  // it may lie behind other programs
}

void openEmptyWindow() {
  if (!hasScreen()) return;
  // One empty window is enough.
  findWindow({}) ? bringToFront({}) : newWindow().show(nullptr);
}

// With two windows and no WindowReuse, the first call removes a window and the second only empties
// the one that is left. openWindow later finds that one by its null document.
void closeWindow(HVDoc document) {
  DocumentWindow* window = findWindow(document);
  if (!window) return;
  if (windows().size() == 1 || WindowReuse::count > 0) return window->show(nullptr);
  // Destroys the window, so the pointer must not be used after this.
  std::erase_if(windows(), [&](auto& one) { return one.get() == window; });
}

// Unlike closeWindow, this leaves no empty window behind.
void closeAllWindows() { windows().clear(); }

size_t countWindows() { return windows().size(); }

bool isFullScreen(HVDoc document) {
  // A null document would otherwise find the empty window.
  const DocumentWindow* const window = document ? findWindow(document) : nullptr;
  return window && window->isFullScreen();
}

void openFindBar(HVDoc document) {
  if (DocumentWindow* window = findWindow(document)) window->openFindBar(FindIn::kEverything);
}

void openCommentSearch(HVDoc document) {
  if (DocumentWindow* window = findWindow(document)) window->openFindBar(FindIn::kComments);
}

void editPageNumber(HVDoc document) {
  if (DocumentWindow* window = findWindow(document)) window->editPageNumber();
}

bool isTypingText(HVDoc document) {
  const DocumentWindow* window = findWindow(document);
  return window && window->isTypingText();
}

bool typeIntoText(HVDoc document, char key, uint16_t modifiers) {
  DocumentWindow* window = findWindow(document);
  return window && window->typeIntoText(key, modifiers);
}

HVWindow windowOf(HVDoc document) {
  DocumentWindow* window = document ? findWindow(document) : nullptr;
  return window ? window->handle() : nullptr;
}

PageArea* pagesOfWindow(HVWindow handle) {
  for (auto& window : windows())
    if (window->handle() == handle && window->document()) return &window->pages();
  return nullptr;
}

void bringToFront(HVDoc document) {
  if (DocumentWindow* window = findWindow(document)) gtk_window_present(window->widget());
}

void giveKeyboardToDocument() {
  // Null when the front window is empty as well as when there is no window; then nothing gets the
  // keyboard.
  const HVDoc document = frontDocument();
  PageArea* const area = document ? PageArea::of(HavrView::pageViewOf(document)) : nullptr;
  if (!area) return;
  bringToFront(document);
  area->takeFocus();
}

HVDoc frontDocument() {
  const DocumentWindow* window = frontWindow();
  return window ? window->document() : HVDoc{};
}

void showInWindow(HVDoc document, const std::string& message, bool isError) {
  if (DocumentWindow* window = findWindow(document)) window->showInStatusLine(message, isError);
}

// The line is part of its window and goes with it, so look it up again rather than keep the
// pointer.
ProgressLine* progressLineOf(HVDoc document) {
  DocumentWindow* window = findWindow(document);
  return window ? &window->progress() : nullptr;
}

void showMeasures(HVDoc document, const std::string& text) {
  if (DocumentWindow* window = findWindow(document)) window->showMeasures(text);
}

}  // namespace viewer
