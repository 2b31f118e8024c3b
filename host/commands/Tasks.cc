/*
 * Turns commands whose properties say IsTask into toolbar buttons, and answers which document
 * scripts mean. The buttons are made once the application has initialised and destroyed when the
 * extensions are about to end; gButtons holds them in between. Names, icons and labels are read
 * once, while isOffered asks for the visibility anew. Apart from that, gCurrentDocuments is a
 * stack of documents, with the active document as the answer while it is empty.
 */
#include "host/commands/Tasks.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "host/api/CurrentDocument.h"
#include "host/api/Notifications.h"
#include "host/commands/Commands.h"
#include "host/core/Texts.h"
#include "host/view/howto/HowToPages.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

// --- Task buttons ----------------------------------------------------------------------------------

std::vector<HVToolButton> gButtons;

// Asks for the active document. Without a key, answers all properties.
OwnedCabinet ask(HVCommand task, const char* key) { return propertiesFor(task, activeDocument(), key); }

// Needs two yeses: the general one, and the one for the place, External in a browser and Internal
// elsewhere. A missing property counts as no.
bool isOffered(void* task) {
  const OwnedCabinet properties = ask(std::bit_cast<HVCommand>(task), "ToolButton:Visible");
  const char* const place = HavrView::isInBrowser(activeDocument()) ? "ToolButton:External" : "ToolButton:Internal";
  return properties->valueOr("ToolButton:Visible", false) && properties->valueOr(place, false);
}

void work(void* task) { HavrView::executeCommand(std::bit_cast<HVCommand>(task)); }

void showHelp(void* task) {
  const OwnedCabinet properties = ask(std::bit_cast<HVCommand>(task), "Task:HowToPanel");
  turnToHowToPage(activeDocument(), HSExtra::atomEntry(properties.get(), "Task:HowToPanel", kNoAtom));
  showHowToPanel(activeDocument(), true);
}

// A click does the task's work; without any it opens the menu, and without that the page of help.
void addButtonOf(HVCommand task) {
  const OwnedCabinet all = ask(task, nullptr);
  const HSAtom name = HSExtra::atomEntry(all.get(), "ToolButton:Name", kNoAtom);
  // A task without a name gets no button; one that is silent about its default visibility does.
  if (name == kNoAtom || !all->valueOr("Task:ButtonDefaultUserVisible", true)) return;
  const auto icon = [&](const char* key) { return HVIconBundle(HSExtra::pointerEntry(all.get(), key, "HVIcon")); };
  const auto menu = HVMenu(HSExtra::pointerEntry(all.get(), "ToolButton:Menu", "HVMenu"));
  // The command itself travels as the data of the callbacks, so nothing has to be allocated or
  // freed for it.
  void* const data = std::bit_cast<void*>(task);

  const HVToolButton button = gButtons.emplace_back(HavrView::newButton(name, icon("ToolButton:Icon"), 1, false));
  button->smallIcon = icon("ToolButton:MenuIcon");
  button->helpText = utf8Of(all->text("ToolButton:HelpText"));
  button->label = utf8Of(all->text("ToolButton:Label"));
  button->labelPriority = int16_t(all->valueOr("ToolButton:LabelPriority", 0));
  button->menu = menu;
  button->visible = {{&isOffered, data}};
  // With Task:DoesWork a click runs the command even if there is a menu. Without it, a menu leaves
  // the callback null, and a task with neither gets showHelp.
  button->execute = {all->valueOr("Task:DoesWork", false) ? &work : menu ? nullptr : &showHelp, data};
  const char* const toolbar = HSExtra::stringEntry(all.get(), "Task:Toolbar");
  HavrView::addButton(toolbar ? findToolbar(toolbar) : nullptr, button, false, nullptr);
}

void addTaskButtons(void*) {
  std::vector<std::pair<uint32_t, HVCommand>> tasks;
  for (const HSAtom name : globalCommandNames()) {
    const HVCommand command = HavrView::globalCommand(name);
    if (const OwnedCabinet properties = ask(command, "IsTask"); properties->valueOr("IsTask", false))
      tasks.emplace_back(HSExtra::unsignedEntry(properties.get(), "Task:ButtonOrder", 0), command);
  }
  // Pairs compare by order first and by command on a tie. A task without Task:ButtonOrder counts
  // as 0 and so comes before one with 1.
  std::ranges::sort(tasks);
  if (!tasks.empty()) {
    gButtons.push_back(HavrView::newButton(Core::atomFromText("beginTaskGroup"), nullptr, 0, true));
    HavrView::addButton(mainToolbar(), gButtons.back(), false, nullptr);
  }
  for (const auto& [order, task] : tasks) addButtonOf(task);
}

// --- The document that scripts mean ----------------------------------------------------------------

std::vector<PDDoc> gCurrentDocuments;

PDDoc currentDocument() {
  return gCurrentDocuments.empty() ? HavrView::modelDocumentOf(activeDocument()) : gCurrentDocuments.back();
}

void forgetPlugins(void*) {
  // The list is emptied first, so no destroyed button can be reached through it.
  for (const HVToolButton button : std::exchange(gButtons, {})) HavrView::destroyButton(button);
}

}  // namespace

void provideTasks() {
  Notifications::applicationDidInitialise.listen(nullptr, &addTaskButtons, nullptr);
  Notifications::extensionsWillEnd.listen(nullptr, &forgetPlugins, nullptr);
  gQSHFT->provide<QSHFT::currentDocument, &currentDocument>();
  gQSHFT->provide<QSHFT::beginCurrentDocument, [](PDDoc document) { gCurrentDocuments.push_back(document); }>();
  // Ends undo begins in reverse: after begin A, begin B and one end, A is current again. An end
  // without a begin does nothing.
  gQSHFT->provide<QSHFT::endCurrentDocument, [] {
    if (!gCurrentDocuments.empty()) gCurrentDocuments.pop_back();
  }>();
}

}  // namespace viewer
