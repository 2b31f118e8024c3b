// The command "DeleteAll": deletes every comment that may be changed, in one step that can be undone. It asks nothing.
#pragma once

#include "plugin/reports/commands/MarqelCommands.h"

extern const MarqelCommand kDeleteAllCommand;
