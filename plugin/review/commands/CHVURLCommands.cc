/*
 * Handles the Review and Inbox URL commands with one callback, which picks the runner by the
 * command's name and shows an alert when that runner raises.
 */
#include "plugin/review/commands/CHVURLCommands.h"

#include "plugin/collab/bar/PlainCommand.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"

namespace {

HVCommandStatus work(HVCommand command) {
  bool couldRun = true;
  const bool isDone = guarded([&] {
    if (HavrView::commandName(command) == Review_K)
      RunReviewURLCommand(PlainCommandParams(command));
    else
      couldRun = RunInboxURLCommand(PlainCommandParams(command));
  });
  if (!isDone) HavrView::showErrorAlert({}, Core::errorCode());
  // An exception leaves couldRun true, so only a false from RunInboxURLCommand reports the command
  // as cancelled.
  return couldRun ? kCommandDone : kCommandCancelled;
}

}  // namespace

void CHVURLCommandsInit() {
  // Static, because the host is given its address.
  static const HVCommandHandler handler = PlainCommandHandler(
      [](HVCommand, HSCabinet properties) { PutPlainCommandProperties(properties, "IsURLCommand"); }, &work);
  for (const char* name : {"Review", "Inbox"}) HavrView::registerCommandHandler(Core::atomFromText(name), &handler);
}

void CHVURLCommandsTerm() { CancelWaitingInvitations(); }
