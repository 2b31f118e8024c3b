/*
 * Keeps the handlers that plug-ins register by name and the commands made from them, and offers
 * the calls for both through the viewer's function table. A command is a handle to a record in one
 * shared registry, and the calls that take a handle find that record through commandOf, which
 * raises when it is gone. A run shows the dialog if the policy allows it, does the work, resets
 * the handler and then tells of a failure. When the extensions end, the commands are destroyed
 * before their handlers are terminated.
 */
#include "host/commands/Commands.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <limits>
#include <map>
#include <memory>

#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/commands/Organizer.h"
#include "host/commands/StatusItems.h"
#include "host/commands/SummaryHelpers.h"
#include "host/commands/Tasks.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

// The host keeps this entry for itself: setParameters takes it out before the handler sees the
// rest.
constexpr const char* kPolicy = "UIPolicy";

// Holds the handler itself beside the name, so a command keeps the one it was made with even when
// the name is registered again.
struct CommandRecord {
  HSAtom name;
  const HVCommandHandler* handler;
  int32_t policy = kCommandInteractive;
  OwnedCabinet configuration = newCabinet();
  // A cabinet in here may be null: asking cabinetOf for an unknown name without create leaves such
  // an entry behind.
  std::map<std::string, OwnedCabinet, std::less<>> cabinets = {};
  HVDoc active = {};  // during a run
  bool isRunning = false;
  std::string reason = {};  // why the run fails
};

struct Registry {
  std::map<HSAtom, const HVCommandHandler*> handlers;
  std::map<HVCommand, std::shared_ptr<CommandRecord>> commands;  // one may be destroyed while it runs
  // In the order of registration, with at most one command for a name. destroyCommand takes
  // handles out, so commandOf finds those that are left.
  std::vector<HVCommand> globals;
  uint32_t serial = 0;
};

Registry& registry() {
  static Registry& instance = *new Registry;
  return instance;
}

// Answers a reference into the map. Code that calls a handler and needs the record afterwards must
// copy the shared pointer first, as execute does, because the handler may destroy the command.
const std::shared_ptr<CommandRecord>& commandOf(HVCommand handle) {
  const auto found = registry().commands.find(handle);
  if (found == registry().commands.end()) raise(kErrorBadParameter, "there is no such command");
  return found->second;
}

// --- Making and finding ----------------------------------------------------------------------------

void registerHandler(HSAtom name, const HVCommandHandler* handler) {
  // The pointer is kept, not what it points to, so the handler must live until endCommands. It is
  // entered before initialize runs, so a handler can already make commands of its name from there.
  registry().handlers[name] = handler;
  if (handler->initialize) handler->initialize(name);
  if (handler->registerCommands) handler->registerCommands(name);
}

const HVCommandHandler* handlerNamed(HSAtom name) {
  const auto found = registry().handlers.find(name);
  return found == registry().handlers.end() ? nullptr : found->second;
}

// An unknown name gives an empty handle and raises nothing. The record is in place before the
// handler hears of it, so the new handle already works inside created.
HVCommand newCommand(HSAtom name) {
  const HVCommandHandler* const handler = handlerNamed(name);
  if (!handler) return {};
  const HVCommand handle{++registry().serial, 1};
  registry().commands[handle] = std::make_shared<CommandRecord>(name, handler);
  if (handler->created) handler->created(handle);
  return handle;
}

void destroyCommand(HVCommand handle) {
  // The handler is told while its handle still works. An error from it is caught, so that the
  // record goes all the same.
  if (auto* destroyed = commandOf(handle)->handler->destroyed) shielded([&] { destroyed(handle); });
  std::erase(registry().globals, handle);
  registry().commands.erase(handle);
}

HVCommand globalCommand(HSAtom name) {
  for (HVCommand handle : registry().globals)
    if (commandOf(handle)->name == name) return handle;
  return {};
}

// Plug-ins never withdraw their handlers.
void endCommands(void*) {
  while (!registry().commands.empty()) destroyCommand(registry().commands.begin()->first);
  // The map is emptied before the first terminate, so a handler that looks up a name from there
  // finds none.
  for (const auto& [name, handler] : std::exchange(registry().handlers, {}))
    if (handler->terminate) shielded([&, name = name, handler = handler] { handler->terminate(name); });
}

// --- What a command holds --------------------------------------------------------------------------

template <class Handle>
Handle configured(const CommandRecord& command, const char* key) {
  // The handle travels in the bits of a pointer entry, so a Handle of another size would not
  // compile.
  return std::bit_cast<Handle>(HSExtra::pointerEntry(command.configuration.get(), key, key));
}

// A configured HVDoc wins. With only a PDDoc the answer is empty, so that the command is not tied
// to whichever window happens to be active. The active document counts only when neither is
// configured, and it is set only during a run or within propertiesFor.
HVDoc shownDocumentOf(HVCommand handle) {
  const CommandRecord& command = *commandOf(handle);
  if (const auto shown = configured<HVDoc>(command, "HVDoc")) return shown;
  return configured<PDDoc>(command, "PDDoc") ? HVDoc() : command.active;
}

PDDoc modelDocumentOf(HVCommand handle) {
  const auto document = configured<PDDoc>(*commandOf(handle), "PDDoc");
  return document ? document : HavrView::modelDocumentOf(shownDocumentOf(handle));
}

HSCabinet cabinetOf(HVCommand handle, const char* name, bool create) {
  OwnedCabinet& cabinet = commandOf(handle)->cabinets[name];
  if (!cabinet && create) cabinet = newCabinet();
  return cabinet.get();
}

void setParameters(HVCommand handle, HSCabinet given) {
  CommandRecord& command = *commandOf(handle);
  // A copy, because the policy is removed from it and the caller's cabinet has to stay whole. Null
  // counts as an empty cabinet, and the handler is called for it too.
  const OwnedCabinet parameters = given ? given->copy() : newCabinet();
  command.policy = parameters->valueOr(kPolicy, command.policy);
  parameters->remove(kPolicy);
  if (command.handler->setParameters) command.handler->setParameters(handle, parameters.get());
}

OwnedCabinet askProperty(HVCommand handle, const char* key) {
  OwnedCabinet properties = newCabinet();
  if (key) properties->put(key, std::monostate());
  if (auto* getProperties = commandOf(handle)->handler->getProperties) getProperties(handle, properties.get());
  return properties;
}

// --- Running ---------------------------------------------------------------------------------------

void takeReport(int32_t, int32_t error, HSText message, void* command) {
  // A later report in the same run replaces an earlier one. A report without words gets the text
  // for its error code.
  static_cast<CommandRecord*>(command)->reason = unitsOf(message).empty() ? textOfError(error) : utf8Of(message);
}

// Only a dialog that answers ready leads on to the work. When it is cancelled, the handler's
// cancel decides the status, if there is one; other answers end the run as they are. A handler
// without work counts as done.
HVCommandStatus runSteps(HVCommand handle, const CommandRecord& command) {
  const HVCommandHandler& handler = *command.handler;
  if (command.policy != kCommandSilent && handler.showDialog) {
    const HVCommandStatus status = handler.showDialog(handle);
    if (status == kCommandCancelled && handler.cancel) return handler.cancel(handle);
    if (status != kCommandReady) return status;
  }
  return handler.work ? handler.work(handle) : kCommandDone;
}

void showFailure(HVCommand handle, const CommandRecord& command) {
  const std::string reason = command.reason.empty() ? "It failed." : command.reason;
  if (command.policy != kCommandInteractive) {
    std::fprintf(stderr, "marqel-viewer: %s: %s\n", atomText(command.name), reason.c_str());
    return;
  }
  const std::string title = utf8Of(askProperty(handle, "Title")->text("Title"));
  showMessage(shownDocumentOf(handle), kAlertWrong,
              "\"" + (title.empty() ? atomText(command.name) : title) + "\" could not be carried out.", reason);
}

HVCommandStatus execute(HVCommand handle) {
  // A copy of the shared pointer keeps the record alive to the end, even if a handler destroys the
  // command meanwhile.
  const std::shared_ptr<CommandRecord> command = commandOf(handle);
  // The flag stays set when this raises, which is right: it belongs to the run still under way,
  // and that one clears it.
  if (std::exchange(command->isRunning, true))
    raise(kErrorBadState,
          "This is being done for another document. Wait until it is finished, or stop it with Escape.");
  command->active = activeDocument();
  command->reason.clear();
  // Stays like this when a handler raises, so such a run counts as failed. The raised error then
  // replaces a reason that was reported before.
  HVCommandStatus status = kCommandFailed;
  if (!shielded([&] { status = runSteps(handle, *command); })) command->reason = textOfError(lastErrorCode());
  if (command->handler->reset) shielded([&] { command->handler->reset(handle); });
  if (status == kCommandFailed) shielded([&] { showFailure(handle, *command); });
  // Cleared last, since reset and the alert may still ask for the command's document.
  command->active = {};
  command->isRunning = false;
  return status;
}

}  // namespace

std::vector<HSAtom> globalCommandNames() {
  std::vector<HSAtom> names;
  for (HVCommand handle : registry().globals) names.push_back(commandOf(handle)->name);
  return names;
}

OwnedCabinet cabinetProperty(HVCommand command, const char* key) {
  const OwnedCabinet properties = askProperty(command, key);
  return properties->cabinet(key) ? properties->cabinet(key)->copy() : newCabinet();
}

OwnedCabinet propertiesFor(HVCommand handle, HVDoc document, const char* key) {
  const std::shared_ptr<CommandRecord> command = commandOf(handle);
  // The command may be in the middle of a run for another document, so the former value is put
  // back afterwards, also when the handler raises. In that case the answer is an empty cabinet.
  const HVDoc before = std::exchange(command->active, document);
  OwnedCabinet properties = newCabinet();
  shielded([&] { properties = askProperty(handle, key); });
  command->active = before;
  return properties;
}

void provideCommands() {
  provideStatusItems();
  Notifications::extensionsWillEnd.listen(nullptr, &endCommands, nullptr, std::numeric_limits<int32_t>::max());
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::registerCommandHandler, &registerHandler>();
  view.provide<HavrView::registerGlobalCommand, [](HVCommand handle) {
    if (!globalCommand(commandOf(handle)->name)) registry().globals.push_back(handle);
  }>();
  view.provide<HavrView::commandHandler, &handlerNamed>();
  view.provide<HavrView::newCommand, &newCommand>();
  view.provide<HavrView::globalCommand, &globalCommand>();
  view.provide<HavrView::destroyCommand, &destroyCommand>();
  view.provide<HavrView::executeCommand, &execute>();
  view.provide<HavrView::commandName, [](HVCommand handle) { return commandOf(handle)->name; }>();
  view.provide<HavrView::documentOfCommand, &shownDocumentOf>();
  view.provide<HavrView::modelDocumentOfCommand, &modelDocumentOf>();
  view.provide<HavrView::commandCabinet, &cabinetOf>();
  view.provide<HavrView::setCommandCabinet, [](HVCommand handle, const char* name, HSCabinet cabinet) {
    // Owned before the lookup, so that the cabinet is released even if commandOf raises.
    OwnedCabinet owned(cabinet);
    commandOf(handle)->cabinets[name] = std::move(owned);
  }>();
  view.provide<HavrView::commandParameters, [](HVCommand handle, HSCabinet parameters) {
    if (auto* getParameters = commandOf(handle)->handler->getParameters) getParameters(handle, parameters);
  }>();
  view.provide<HavrView::setCommandParameters, &setParameters>();
  view.provide<HavrView::setCommandConfiguration, [](HVCommand handle, HSCabinet configuration) {
    commandOf(handle)->configuration = configuration->copy();
  }>();
  view.provide<HavrView::commandInterfacePolicy, [](HVCommand handle) { return commandOf(handle)->policy; }>();
  view.provide<HavrView::commandReportProcedure, [](HVCommand handle, void** clientData) {
    *clientData = commandOf(handle).get();
    return &takeReport;
  }>();
  addSummaryHelpers();
  provideTasks();
  provideOrganizer();
}

}  // namespace viewer
