// Permissions that a plug-in takes for its own work on a document.
#pragma once

#include "host/api/PDModel.h"

namespace PDModel {

// From on to off the operation is granted, whatever the security settings say; a certification still binds. They nest.
inline constexpr HostOperation<&gPDModelHFT, 1116, void(PDDoc document, int32_t object, int32_t operation, bool on)>
    elevatePermission{"elevatePermission"};

}  // namespace PDModel
