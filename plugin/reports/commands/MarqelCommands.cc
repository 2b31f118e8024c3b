/*
 * Connects two commands to the host through one shared set of handler functions, with a
 * MarqelCommand record supplying what differs. The host calls back with a command; kindOf finds
 * its record, and the functions read or write two cabinets kept on that command, the parameters
 * and a description made from them. The parameters are completed when the command is created and
 * at each later setting, so the work can read them without checking for gaps.
 * MarqelInstallCommands has to run before the host can reach any of this.
 */
#include "plugin/reports/commands/MarqelCommands.h"

#include "host/api/Core.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/reports/commands/DeleteAllCommand.h"
#include "plugin/reports/commands/SummarizeCommand.h"
#include "resources/strings/summaries.h"

namespace {

constexpr const char *kParams = "Params", *kDescription = "ParamsDesc", *kValues = "ParamsValues";

// Knows two kinds only: whatever is not named "Summarize" is taken for the delete command, so a
// third kind needs a case here.
const MarqelCommand& kindOf(HVCommand command) {
  return HavrView::commandName(command) == Core::atomFromText(kSummarizeCommand.name) ? kSummarizeCommand
                                                                                      : kDeleteAllCommand;
}

void registerCommands(HSAtom name) {
  if (!HavrView::globalCommand(name)) HavrView::registerGlobalCommand(HavrView::newCommand(name));
}

void setParameters(HVCommand command, HSCabinet given) {
  const MarqelCommand& kind = kindOf(command);
  const HSCabinetOwner defaults = kind.newDefaults ? kind.newDefaults(given) : HSCabinetOwner(HSExtra::newCabinet());
  HSCabinetOwner params(HSExtra::copyCabinet(given));
  HSExtra::fillMissingEntries(params.get(), defaults.get());
  // The defaults also serve as the list of known keys: {"TwoUp": true, "Foo": 1} keeps TwoUp and
  // loses Foo. A command without defaults ends up with no parameters.
  HSExtra::removeUnknownEntries(params.get(), defaults.get());
  HavrView::setCommandCabinet(command, kParams, params.release());
  // A description made from the earlier parameters would be stale; descriptionOf makes a new one
  // when asked.
  HavrView::setCommandCabinet(command, kDescription, nullptr);
}

void getParameters(HVCommand command, HSCabinet params) {
  HSExtra::makeCabinetEmpty(params);
  HSExtra::mergeCabinet(params, MarqelCommandParams(command), HSExtra::kMergeReplace);
}

HSCabinet descriptionOf(HVCommand command) {
  const auto describe = kindOf(command).describe;
  if (describe && !HavrView::commandCabinet(command, kDescription, false))
    HavrView::setCommandCabinet(command, kDescription, CAgg2HSCab(describe(MarqelCommandParams(command))).release());
  return HavrView::commandCabinet(command, kDescription, true);
}

void getProperties(HVCommand command, HSCabinet properties) {
  const MarqelCommand& kind = kindOf(command);
  // Has to be settled before the first entry is put, as the cabinet is not empty after that.
  const bool wantsAll = HSExtra::isEmptyCabinet(properties);
  const auto putText = [&](const char* key, StrIDS id) {
    HSExtra::putText(properties, key, CHSText(miGetZString(id)).release());
  };
  for (const char* key : {"CanBatch", "CanShowDialog", "CanDescribeParams"}) HSExtra::putBoolean(properties, key, true);
  putText("GroupTitle", IDS_SUMMCOMMAND_TITLE);
  for (const char* key : {"GenericTitle", "Title"})
    if (wantsAll || HSExtra::hasEntry(properties, key)) putText(key, kind.title);
  if (wantsAll || HSExtra::hasEntry(properties, kDescription))
    HSExtra::putCabinet(properties, kDescription, HSExtra::copyCabinet(descriptionOf(command)));
  // The value ranges go only to a caller that names the key; an empty request does not bring them.
  if (kind.describeValues && HSExtra::hasEntry(properties, kValues))
    HSExtra::putCabinet(properties, kValues, kind.describeValues().release());
}

template <HVCommandStatus Status>
HVCommandStatus reset(HVCommand command) {
  if (const auto resetParams = kindOf(command).reset) resetParams(MarqelCommandParams(command));
  HavrView::setCommandCabinet(command, kDescription, nullptr);
  return Status;
}

template <const MarqelCommand& Kind>
void install() {
  // Static, because the host is given the address and the handler has to outlive this call.
  static const HVCommandHandler handler{
      .registerCommands = &registerCommands,
      .created = [](HVCommand command) { setParameters(command, HSCabinetOwner(HSExtra::newCabinet()).get()); },
      .setParameters = &setParameters,
      .getParameters = &getParameters,
      .getProperties = &getProperties,
      .showDialog = Kind.showDialog,
      .work = Kind.work,
      .cancel = &reset<kCommandCancelled>,
      .reset = &reset<kCommandReady>};
  const HSAtom name = Core::atomFromText(Kind.name);
  if (!HavrView::commandHandler(name)) HavrView::registerCommandHandler(name, &handler);
}

}  // namespace

bool MarqelInstallCommands() {
  install<kSummarizeCommand>();
  install<kDeleteAllCommand>();
  return true;
}

HSCabinet MarqelCommandParams(HVCommand command) { return HavrView::commandCabinet(command, kParams, true); }

HVCommandStatus MarqelCommandFails(HVCommand command, int32_t error, const CHSText& reason) {
  void* clientData = nullptr;
  if (HSReportProcedure* const report = HavrView::commandReportProcedure(command, &clientData))
    report(kCommandErrorSeverity, error, reason.get(), clientData);
  return kCommandFailed;
}
