// A command whose only work is a row in the message bar of documents (host/api/viewer/StatusItems.h).
#pragma once

#include "host/api/viewer/Commands.h"
#include "host/api/viewer/StatusItems.h"

// Adds the "MDCE:" properties. The document is null when the command has none.
using DescribeStatus = void(HVCommand command, HVDoc document, HSCabinet properties);

// The host keeps it for good, so `describe` must bear being called after the end of its feature.
void RegisterStatusCommand(const char* name, DescribeStatus* describe);
