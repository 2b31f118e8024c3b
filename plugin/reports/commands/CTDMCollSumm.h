// The dialog "Summarize Options".
#pragma once

#include "plugin/reports/commands/SummaryChoices.h"

// True after OK. The colour and the opacity of the lines change as they are chosen, all else only with OK. Without a
// document there is no range of pages.
bool uiDoSummTDMDialog(SummaryChoices& choices, HVDoc parent, PDDoc document, bool offersFolder);
