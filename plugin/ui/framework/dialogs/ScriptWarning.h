// The mark of a dialog of ours in which a script says something: its own title, and a warning that stays in sight.
#pragma once

#include "plugin/ui/framework/dialogs/ITDMHandles.h"

// The layout has the warning as a hidden item '____'.
void warnOfScript(ITDMDialog dialog);
