// The command "Summarize". It asks how the summary is to be, and has the viewer's script MQsummarize make it.
#pragma once

#include "plugin/reports/commands/MarqelCommands.h"

extern const MarqelCommand kSummarizeCommand;

// Menus call this: it summarizes the active document, with the dialog, which remembers what was chosen last.
void MarqelSummarize(bool prints);
