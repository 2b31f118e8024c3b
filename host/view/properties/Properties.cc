/*
 * Connects the plug-in's property handler with one shared properties window and the toolbars of
 * the document windows. Notifications about selections, tools, preferences and comments end in
 * propertiesChanged, which queues a single deferred update; that update refreshes the window first
 * and then the toolbars. While long work runs on a document, its update is put off and tried again
 * by a timer. The menu command takes another path: showProperties fills and opens the window at
 * once, as a modal one when a tool's properties are shown.
 */
#include "host/view/properties/Properties.h"

#include <glib.h>

#include <algorithm>
#include <memory>
#include <set>
#include <span>

#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/LongWork.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/core/InterfaceState.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/ViewStart.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/properties/PropertiesBar.h"
#include "host/view/properties/PropertiesWindow.h"

namespace viewer {
namespace {

struct State {
  HVPropertyHandler* handler = nullptr;
  // Comment subtypes and selection types that the handler named when it registered; hasProperties
  // looks them up without calling it.
  std::set<HSAtom> servedTypes;
  std::shared_ptr<PropertiesWindow> window;
  bool isUpdateDue = false;
  // Stays set until updateWindow really runs, and then makes it follow the new selection instead
  // of only refreshing.
  bool hasSelectionChanged = false;
};
State& state() {
  static State& instance = *new State;
  return instance;
}

bool isOpen(HVDoc document) { return findShown(document) && findShown(document)->isLive(); }

// The comment whose pop-up note has the keyboard, or null.
PDAnnot commentOfNote(HVDoc document) {
  const ShownDocument& shown = shownOf(document);
  if (shown.selectionType != atom("Annotation") || !shown.selectionData) return {};
  const PDAnnot selected = *static_cast<const PDAnnot*>(shown.selectionData);
  if (!PDModel::isAnnotationValid(selected)) return {};
  // When the selected annotation has no such parent, it is itself the answer, so a directly
  // selected comment comes out here too.
  const PDAnnot parent = popupParentOf(selected);
  return parent ? parent : selected;
}

// The pointer is taken out of the state before closing, so a nested call finds no window and does
// nothing. The local copy keeps the window alive until close has returned.
void closeWindow() {
  if (const auto window = std::exchange(state().window, nullptr)) window->close();
}

// --- Updates -------------------------------------------------------------------------------------

void updateWindow() {
  const auto window = state().window;
  if (!window) return;
  // A modal window stays with its own document, while the other kind moves along with the active
  // one.
  const HVDoc document = window->isModal() ? window->document() : activeDocument();
  if (!isOpen(document)) return closeWindow();
  // This has to come before the flag is taken below, or a change of selection would be forgotten
  // during the wait.
  if (doPropertiesWait(document)) return;
  const bool isOther = std::exchange(state().hasSelectionChanged, false) || document != window->document();
  isOther ? window->follow(document) : window->update(document);
}

void update(void*) {
  // Cleared first, so that a change reported during this update queues another one.
  state().isUpdateDue = false;
  updateWindow();
  PropertiesBar::updateAll();
}

template <class... Arguments>
void changed(Arguments..., void*) {
  propertiesChanged();
}

// The arguments between the document and the client data are not used, but must be spelled out in
// listen to match each notification's signature.
template <class... Arguments>
void selectionChanged(HVDoc document, Arguments..., void*) {
  if (state().window && state().window->document() == document) state().hasSelectionChanged = true;
  propertiesChanged();
}

void listen() {
  using namespace Notifications;
  selectionWasSet.listen(nullptr, &selectionChanged<HSAtom, void*>, nullptr);
  selectionWasCleared.listen(nullptr, &selectionChanged<>, nullptr);
  itemWasAddedToSelection.listen(nullptr, &selectionChanged<HSAtom, void*, void*>, nullptr);
  itemWasRemovedFromSelection.listen(nullptr, &selectionChanged<HSAtom, void*, void*>, nullptr);
  activeToolDidChange.listen(nullptr, &changed<HVDoc, HVTool*, HVTool*>, nullptr);
  preferenceDidChange.listen(nullptr, &changed<const char*, const char*>, nullptr);
  documentDidClose.listen(nullptr, &changed<HVDoc>, nullptr);
  annotationDidChange.listen(
      nullptr,
      [](PDAnnot, HSAtom key, int32_t, void*) {
        static const HSAtom flags = atom("F");  // the lock is one of them
        if (key == flags) propertiesChanged();
      },
      nullptr);
  applicationWillQuit.listen(
      nullptr, [](void*) { closeWindow(); }, nullptr);
  extensionsWillEnd.listen(
      nullptr,
      [](void*) {
        // The window and the toolbars must go while the handler is still known, because emptying a
        // toolbar calls its destroyToolbar.
        closeWindow();
        PropertiesBar::emptyAll();
        state().handler = nullptr;
      },
      nullptr);
  whenInterfaceChanges([] {
    if (state().window && !state().window->isModal() && state().window->document() != activeDocument())
      propertiesChanged();
  });
}

// --- Operations ----------------------------------------------------------------------------------

void collectAtoms(const HSCabinetRec& cabinet, std::set<HSAtom>& atoms) {
  // Atoms may lie in nested cabinets at any depth; values of other kinds are skipped.
  for (const auto& [key, value] : cabinet.entries()) {
    if (const auto* one = std::get_if<AtomValue>(&value)) atoms.insert(one->atom);
    if (const auto* list = std::get_if<OwnedCabinet>(&value)) collectAtoms(**list, atoms);
  }
}

void registerHandler(HVPropertyHandler* handler) {
  if (!handler) raise(kErrorBadParameter);
  state().handler = handler;
  HSCabinetRec types;
  tellPropertyHandler(&HVPropertyHandler::getTypes, &types);
  // A later registration replaces the earlier types instead of adding to them.
  state().servedTypes.clear();
  collectAtoms(types, state().servedTypes);
}

void setLocked(HVDoc, int32_t count, const PDAnnot* annotations, bool locked) {
  for (const PDAnnot annotation : std::span(annotations, size_t(count))) {
    const uint32_t flags = PDModel::annotationFlags(annotation);
    const uint32_t wanted = locked ? flags | kAnnotLocked : flags & ~kAnnotLocked;
    // Comments that already have the wanted state are not written, so they are not changed for
    // nothing.
    if (wanted != flags) PDModel::setAnnotationFlags(annotation, wanted);
  }
}

}  // namespace

HVPropertyHandler* propertyHandler() { return state().handler; }

uint32_t propertyComponents(HVDoc document) {
  HVPropertyHandler* const handler = propertyHandler();
  uint32_t components = 0;
  // Without a handler, or if its call fails before the assignment, the answer stays 0, which shows
  // nothing.
  if (handler && handler->getUIComponents) shielded([&] { components = handler->getUIComponents(handler, document); });
  return components;
}

void propertiesChanged() {
  if (!state().window && !PropertiesBar::any()) return;
  // Ten calls before the next idle time still queue one update, as only the first finds the flag
  // unset.
  if (!std::exchange(state().isUpdateDue, true)) callDeferred(&update, nullptr);
}

// One timer serves all documents. While it is pending, further calls just answer true; when it
// fires, it clears itself and asks for a normal update, which may find the work unfinished and
// wait again.
bool doPropertiesWait(HVDoc document) {
  constexpr guint kNextLook = 200;  // milliseconds
  static guint timer = 0;
  if (!document || !HavrViewUserInterface::isAtWork(document)) return false;
  const auto lookAgain = [](gpointer) -> gboolean {
    timer = 0;
    propertiesChanged();
    return G_SOURCE_REMOVE;
  };
  if (!timer) timer = g_timeout_add(kNextLook, lookAgain, nullptr);
  return true;
}

bool hasProperties(HVDoc document) {
  if (!isOpen(document)) return false;
  const HSAtom type = shownOf(document).selectionType;
  const auto isServed = [](PDAnnot comment) {
    return state().servedTypes.contains(PDModel::annotationSubtype(comment));
  };
  // For a single annotation its subtype alone decides. Otherwise the handler must also want the
  // window, and either the selection type or one of the selected comments must be served.
  if (const PDAnnot comment = commentOfNote(document)) return isServed(comment);
  return propertyComponents(document) & kPropertiesShowInWindow &&
         (state().servedTypes.contains(type) || std::ranges::any_of(selectedComments(document), isServed));
}

void showProperties(HVDoc document) {
  if (!hasProperties(document)) return;
  // The properties are those of the comment, not of the text that is being typed into its note.
  if (const PDAnnot comment = commentOfNote(document)) selectComment(document, comment);
  const bool isForTool = shownOf(document).selectionType == atom("CHVAnnotToolSel");
  if (state().window && state().window->isModal()) return;
  // A window that is open for comments cannot turn modal, so it makes room for a fresh one.
  if (isForTool) closeWindow();
  if (!state().window) state().window = std::make_shared<PropertiesWindow>(document, &closeWindow);
  const auto window = state().window;
  window->update(document);
  if (!isForTool) return window->open();
  window->runModal();
  // If the window was already closed while it ran modally, this finds none in the state. The local
  // pointer above has kept it alive until here.
  closeWindow();
}

PropertiesWindow* propertiesWindow() { return state().window.get(); }

void provideProperties() {
  using namespace HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  gHavrViewHFT->provide<HavrView::showSelectionProperties, &showProperties>();
  table.provide<registerPropertyHandler, &registerHandler>();
  table.provide<updateProperties, &propertiesChanged>();
  table.provide<setSelectionLocked, &setLocked>();
  // With no comment selected there is nothing to lock, so the handler is told that the lock is
  // fixed.
  table.provide<propertyFlagsOfDocument,
                [](HVDoc document) { return selectedComments(document).empty() ? kPropertyLockIsFixed : 0; }>();
  providePropertiesWindow();
  providePropertiesBar();
  listen();
}

}  // namespace viewer
