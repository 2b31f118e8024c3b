/*
 * Registers global commands that report a status and do no work themselves. One handler table
 * serves them all: when properties are asked for, the command's name picks its DescribeStatus
 * procedure out of gDescribers. Parameters are kept as a copy in the command's cabinet and can be
 * read back from there.
 */
#include "plugin/collab/status/StatusCommand.h"

#include <map>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"

namespace {

constexpr const char* kParams = "Params";

std::map<HSAtom, DescribeStatus*> gDescribers;

void StatusRegisterCommands(HSAtom name) {
  if (!HavrView::globalCommand(name)) HavrView::registerGlobalCommand(HavrView::newCommand(name));
}

void StatusSetParams(HVCommand command, HSCabinet params) {
  HavrView::setCommandCabinet(command, kParams, HSExtra::copyCabinet(params));
  HavrView::setCommandCabinet(command, "ParamsDesc", nullptr);
}

void StatusGetParams(HVCommand command, HSCabinet params) {
  // Emptied first, because a merge alone would leave keys that the stored parameters lack.
  HSExtra::makeCabinetEmpty(params);
  HSExtra::mergeCabinet(params, HavrView::commandCabinet(command, kParams, true), HSExtra::kMergeReplace);
}

void StatusGetProps(HVCommand command, HSCabinet properties) {
  for (const char* key : {"CanBatch", "CanShowDialog", "CanDescribeParams"})
    HSExtra::putBoolean(properties, key, false);
  HSExtra::putBoolean(properties, "IsMDCEItem", true);
  // Runs last, so a describer can override the defaults set above. at() throws for a name that has
  // no describer.
  gDescribers.at(HavrView::commandName(command))(command, HavrView::documentOfCommand(command), properties);
}

template <HVCommandStatus Status>
HVCommandStatus answer(HVCommand) {
  return Status;
}

constexpr HVCommandHandler kStatusHandler{.registerCommands = &StatusRegisterCommands,
                                          .setParameters = &StatusSetParams,
                                          .getParameters = &StatusGetParams,
                                          .getProperties = &StatusGetProps,
                                          .showDialog = &answer<kCommandFailed>,
                                          .work = &answer<kCommandDone>,
                                          .cancel = &answer<kCommandCancelled>,
                                          .reset = &answer<kCommandReady>};

}  // namespace

void RegisterStatusCommand(const char* name, DescribeStatus* describe) {
  const HSAtom atom = Core::atomFromText(name);
  // Entered before the handler is registered, so that a property request finds it. A second
  // registration of a name replaces its describer.
  gDescribers[atom] = describe;
  HavrView::registerCommandHandler(atom, &kStatusHandler);
}
