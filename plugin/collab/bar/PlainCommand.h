// Commands without a dialog that keep whatever parameters they are given: those of links and of status items.
#pragma once

#include "host/api/viewer/Commands.h"

// `work` may be null.
HVCommandHandler PlainCommandHandler(void (*getProperties)(HVCommand, HSCabinet), HVCommandStatus (*work)(HVCommand));
HSCabinet PlainCommandParams(HVCommand command);
// Says that it is such a command, and sets the key that tells of which kind.
void PutPlainCommandProperties(HSCabinet properties, const char* kind);
