// Table "XFA", of a plug-in for forms that lay themselves out. Optional: null where there is no such plug-in.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gXFAHFT = nullptr;

namespace XFA {

// Its pages are made anew as it is filled in, so that comments have no place to stay.
inline constexpr HostOperation<&gXFAHFT, 14, bool(PDDoc document)> documentIsDynamicForm{"documentIsDynamicForm"};

}  // namespace XFA
