// Table "HavrTextServices": laying out text of any script.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrTextServicesHFT = nullptr;

namespace HavrTextServices {

// Points /IRT at the annotation of that name on the same page, announced as a change of IRT; null
// ends the reply. Nothing when the page has no such annotation.
inline constexpr HostOperation<&gHavrTextServicesHFT, 1210, void(PDAnnot annotation, const char* parentName)>
    setReplyToName{"setReplyToName"};

}  // namespace HavrTextServices
