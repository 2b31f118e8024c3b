/*
 * Serves every status command with one handler, which finds the right describer by the command's
 * name.
 */
#include "plugin/collab/bar/StatusCommand.h"

#include <map>

#include "host/api/Core.h"
#include "plugin/collab/bar/PlainCommand.h"

namespace {

std::map<HSAtom, DescribeStatus*> gDescribers;

void StatusGetProps(HVCommand command, HSCabinet properties) {
  PutPlainCommandProperties(properties, "IsMDCEItem");
  gDescribers.at(HavrView::commandName(command))(command, HavrView::documentOfCommand(command), properties);
}

}  // namespace

void RegisterStatusCommand(const char* name, DescribeStatus* describe) {
  // Static, because the host is given its address.
  static const HVCommandHandler handler = PlainCommandHandler(&StatusGetProps, nullptr);
  const HSAtom atom = Core::atomFromText(name);
  // Entered before the handler is registered, since StatusGetProps throws for an unknown name.
  gDescribers[atom] = describe;
  HavrView::registerCommandHandler(atom, &handler);
}
