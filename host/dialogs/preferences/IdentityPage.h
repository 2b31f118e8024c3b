// The viewer's own page of the preferences: who the user is.
#pragma once

#include "host/api/dialogs/DialogWindows.h"

namespace viewer {

const HVPreferencePanel& identityPage();

}  // namespace viewer
