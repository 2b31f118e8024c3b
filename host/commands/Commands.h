// The commands that plug-ins offer (see host/api/viewer/Commands.h), for the host's own use.
#pragma once

#include <vector>

#include "host/api/viewer/Commands.h"
#include "host/core/cabinets/Cabinets.h"

namespace viewer {

std::vector<HSAtom> globalCommandNames();  // in the order of their registration

// Answers one property that is a cabinet; an empty one when the handler does not know it.
OwnedCabinet cabinetProperty(HVCommand command, const char* key);

// Answers the properties that the command's handler tells for that document, when it is asked for the key.
OwnedCabinet propertiesFor(HVCommand command, HVDoc document, const char* key);  // no key: all

void provideCommands();

}  // namespace viewer
