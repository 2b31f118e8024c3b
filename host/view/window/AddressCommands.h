// File > Open Address... and Save to Address...
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

void openAddressWithDialog();
// Raises when the save fails. Answers false when the person cancelled.
bool saveToAddressWithDialog(HVDoc document);

}  // namespace viewer
