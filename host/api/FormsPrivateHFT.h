// Table "FormsPrivateHFT": more of the form fields.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gFormsPrivHFT = nullptr;

namespace FormsPrivateHFT {}  // namespace FormsPrivateHFT
