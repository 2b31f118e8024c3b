// Whether comments bring their own look.
#pragma once

#include "host/api/PDModel.h"

namespace PDModel {

// True when the annotation names its normal appearance. That is not read: a document may have tens of thousands.
HOST_OPERATION(gPDModelHFT, 1941, namesAppearance, bool(PDAnnot annotation));

}  // namespace PDModel
