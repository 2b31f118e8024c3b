// The commands "Summarize" and "DeleteAll", which menus and the command line run through the host, and what both share:
// parameters that are always complete, and their properties.
#pragma once

#include "host/api/viewer/Commands.h"
#include "plugin/core/values/HSCab.h"
#include "resources/StrIDS.h"

// What sets one command apart.
struct MarqelCommand {
  const char* name;
  StrIDS title;
  HVCommandStatus (*work)(HVCommand command);
  // Makes the parameters that are not given. Null: the command has none.
  HSCabinetOwner (*newDefaults)(HSCabinet given) = nullptr;
  CAgg (*describe)(HSCabinet parameters) = nullptr;  // "ParamsDesc"
  HSCabinetOwner (*describeValues)() = nullptr;      // "ParamsValues"
  HVCommandStatus (*showDialog)(HVCommand command) = nullptr;
  void (*reset)(HSCabinet parameters) = nullptr;
};

bool MarqelInstallCommands();

// What the `work` of a command calls.
HSCabinet MarqelCommandParams(HVCommand command);  // stays the command's
// Tells the host why, and answers kCommandFailed.
HVCommandStatus MarqelCommandFails(HVCommand command, int32_t error, const CHSText& reason);
