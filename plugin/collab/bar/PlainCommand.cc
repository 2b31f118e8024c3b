/*
 * Makes command handlers that keep their parameters in a "Params" cabinet on the command itself.
 * Only the properties and the work come from the caller, and asking for a dialog fails.
 */
#include "plugin/collab/bar/PlainCommand.h"

#include "host/api/HSExtra.h"

HVCommandHandler PlainCommandHandler(void (*getProperties)(HVCommand, HSCabinet), HVCommandStatus (*work)(HVCommand)) {
  return {.registerCommands =
              [](HSAtom name) {
                // A command that exists already is left in place.
                if (!HavrView::globalCommand(name)) HavrView::registerGlobalCommand(HavrView::newCommand(name));
              },
          .setParameters =
              [](HVCommand command, HSCabinet given) {
                HavrView::setCommandCabinet(command, "Params", HSExtra::copyCabinet(given));
              },
          .getParameters =
              [](HVCommand command, HSCabinet wanted) {
                // Merging alone would leave keys in the caller's cabinet that the command does not
                // have.
                HSExtra::makeCabinetEmpty(wanted);
                HSExtra::mergeCabinet(wanted, PlainCommandParams(command), HSExtra::kMergeReplace);
              },
          .getProperties = getProperties,
          .showDialog = [](HVCommand) { return kCommandFailed; },
          .work = work};
}

HSCabinet PlainCommandParams(HVCommand command) { return HavrView::commandCabinet(command, "Params", true); }

void PutPlainCommandProperties(HSCabinet properties, const char* kind) {
  for (const char* key : {"CanBatch", "CanShowDialog", "CanDescribeParams"})
    HSExtra::putBoolean(properties, key, false);
  // Set last, so that it holds even if the kind is one of the keys above.
  HSExtra::putBoolean(properties, kind, true);
}
