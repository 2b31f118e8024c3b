// Whether comments bring their own look.
#pragma once

#include "host/api/PDModel.h"

namespace PDModel {

// True when the annotation names its normal appearance. That is not read: a document may have tens of thousands.
inline constexpr HostOperation<&gPDModelHFT, 1941, bool(PDAnnot annotation)> namesAppearance{"namesAppearance"};

}  // namespace PDModel
