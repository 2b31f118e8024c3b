// Permissions that a plug-in takes for its own work on a document.
#pragma once

#include "host/api/PDModel.h"

namespace PDModel {

// Between a call with `on` and one without, the operation is granted, whatever the security settings say; a
// certification still binds. The pairs nest.
HOST_OPERATION(gPDModelHFT, 1116, elevatePermission, void(PDDoc document, int32_t object, int32_t operation, bool on));

}  // namespace PDModel
