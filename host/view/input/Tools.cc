/*
 * Keeps the known tools and the active one, and carries out the change from one to another. A
 * change goes through setActiveTool, which deactivates the old tool, records the new one,
 * activates it and then notifies. The tools' own procedures are called inside shielded, with a
 * default answer set beforehand for those that answer something. runChosen compares the count of
 * choices before and after a command to learn whether a tool was chosen.
 */
#include "host/view/input/Tools.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <vector>

#include "host/api/viewer/CommentsOnPage.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/pdf/Notifications.h"
#include "host/text/EditSessions.h"
#include "host/view/comments/CommentPointer.h"
#include "host/view/input/Cursors.h"
#include "host/view/input/Input.h"
#include "host/view/input/SelectTool.h"
#include "host/view/page/PageView.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/text/PageTyping.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/ParentWindow.h"

namespace viewer {
namespace {

struct State {
  std::vector<HVTool*> tools;
  HVTool* active = nullptr;
  HVTool* previous = nullptr;
  // The active tool alone could not show that it was chosen again, but runChosen has to know that
  // too.
  int choices = 0;  // also of the one that is active
};
State& state() {
  static State& instance = *new State;
  return instance;
}

HSAtom typeOf(HVTool* tool) {
  HSAtom type = kNoAtom;
  if (tool && tool->getType) shielded([&] { type = tool->getType(tool); });
  return type;
}

// Hand and text selection always stay: nobody expects anything else.
bool staysAfterUse(HVTool* tool) {
  // Hand's own isPersistent says true, yet the answer for it is false here, so that setActiveTool
  // shows no message for it.
  bool stays = false;
  if (tool != handTool() && tool != selectTool() && tool->isPersistent)
    shielded([&] { stays = tool->isPersistent(tool); });
  return stays;
}

// What has the keyboard on the page, or in a note or the comments list; null for anything but the text of a comment.
const void* writtenText() {
  // Callers only compare the pointer to see whether the same text still has the keyboard; they
  // never read through it.
  const HVDoc document = activeDocument();
  if (const EditSession* const edit = activeEdit(document)) return edit;
  GtkWindow* const window = document ? parentWindow(document) : nullptr;
  GtkWidget* const focus = window ? gtk_window_get_focus(window) : nullptr;
  return focus && GTK_IS_TEXT_VIEW(focus) ? focus : nullptr;
}

// Compares pointers without reading the tool, so an unregistered one can be asked about.
bool isKnown(HVTool* tool) { return std::ranges::find(state().tools, tool) != state().tools.end(); }

}  // namespace

void dragPage(HVPageView handle, int32_t x, int32_t y) {
  setCursor(kClosedHandCursor);
  const PageView* view = &pageViewOf(handle);
  // The sum of scroll position and pointer stays the same during the drag, which keeps the grabbed
  // point under the pointer. Scrolled to 100 and pressed at 40, startX is 140; with the pointer at
  // 30 the page scrolls to 110.
  const int startX = view->scrollX() + x;
  const int startY = view->scrollY() + y;
  while (isMouseButtonHeld()) {
    // The view may be closed while the button is held, so it is found again in each round.
    PageView* now = findPageView(handle);
    if (!now) return;
    HavrView::pointerPosition(handle, &x, &y);
    now->scrollTo(startX - x, startY - y);
  }
}

HVTool* handTool() {
  static HVTool* tool = [] {
    auto* made = new HVTool;
    made->getType = [](HVTool*) { return atom("Hand"); };
    made->isPersistent = [](HVTool*) { return true; };
    made->doClick = [](HVTool*, HVPageView view, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
      // A comment under the pointer gets the click first; the page is dragged only when none takes
      // it.
      if (!offerClickToComments(view, atom("Hand"), x, y, modifiers, clicks)) dragPage(view, x, y);
      return true;
    };
    made->adjustCursor = [](HVTool*, HVPageView view, int32_t x, int32_t y) {
      if (!HavrViewUserInterface::commentTakesCursor(view, atom("Hand"), x, y)) setCursor(kOpenHandCursor);
      return true;
    };
    return made;
  }();
  return tool;
}

HVTool* activeTool() { return state().active; }

HVTool* toolNamed(HSAtom type) {
  // Searches from the end, so the tool registered last wins when several have the same type, even
  // over the host's own.
  for (auto tool = state().tools.rbegin(); tool != state().tools.rend(); ++tool)
    if (typeOf(*tool) == type) return *tool;
  return nullptr;
}

void setActiveTool(HVTool* tool, bool persistent) {
  if (!tool || !isKnown(tool)) return;
  // Counted before the comparison with the old tool, so that choosing the active one again counts
  // too.
  state().choices++;
  HVTool* old = state().active;
  if (old != tool) {
    // During deactivate, activeTool still answers the old tool; during activate it answers the new
    // one.
    if (old && old->deactivate) shielded([&] { old->deactivate(old); });
    state().previous = old;
    state().active = tool;
  }
  // Runs for the active tool as well, since "persistent" may differ this time.
  if (tool->activate) shielded([&] { tool->activate(tool, persistent); });
  const bool stays = staysAfterUse(tool);
  // The empty text removes the message of an old tool that stayed. From Hand to Select neither
  // stays, so the window's message is not touched.
  if (old != tool && (stays || staysAfterUse(old)))
    showInWindow(activeDocument(), stays ? "This tool stays until you choose another one." : "");
  if (old != tool) notify(Notifications::activeToolDidChange, activeDocument(), old, tool);
  interfaceChanged();
}

void runChosen(const std::function<void()>& command) {
  finishComposing(activeDocument());
  const void* const text = writtenText();
  const int choices = state().choices;
  startedByPerson(command);
  // Writing ends only if the command chose a tool and the same text still has the keyboard. A
  // command that chooses none leaves the person writing.
  if (text && state().choices != choices && writtenText() == text) {  // else it has opened another one
    endEdit(activeDocument());
    giveKeyboardToDocument();
  }
  interfaceChanged();
}

void provideTools() {
  // The first tool is set directly, without activate or a notice, so there is an active tool from
  // the start.
  state().tools = {handTool(), selectTool()};
  state().active = handTool();

  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::activeTool, &activeTool>();
  view.provide<HavrView::previousTool, [] { return state().previous; }>();
  view.provide<HavrView::defaultTool, &handTool>();
  view.provide<HavrView::setActiveTool, &setActiveTool>();
  view.provide<HavrView::toolOfType, &toolNamed>();
  view.provide<HavrView::toolType, &typeOf>();
  // A known tool counts as usable when it has no computeEnabled, or when that fails.
  view.provide<HavrView::toolIsUsable, [](HVTool* tool) {
    if (!isKnown(tool)) return false;
    bool enabled = true;
    if (tool->computeEnabled) shielded([&] { enabled = tool->computeEnabled(tool->clientData); });
    return enabled;
  }>();
  // A tool that is registered again is ignored, so it keeps its place in the search order.
  view.provide<HavrView::registerTool, [](HVTool* tool) {
    if (tool && !isKnown(tool)) state().tools.push_back(tool);
  }>();
  // The document is ignored here and below, because one tool is active for all of them.
  view.provide<HavrView::toolOfDocument, [](HVDoc) { return activeTool(); }>();
  view.provide<HavrView::setToolOfDocument,
               [](HVDoc, HVTool* tool, bool persistent) { setActiveTool(tool, persistent); }>();
}

}  // namespace viewer
