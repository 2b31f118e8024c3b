// The title and the widgets of each row of the properties toolbar.
#pragma once

#include <memory>
#include <vector>

#include "plugin/ui/propbar/CPropWidget.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"
#include "resources/StrIDS.h"

StrIDS getPropbarTitle(MarqelPropsUIUtil::PropbarMode mode);  // the properties window bears it too
std::vector<std::unique_ptr<CPropWidget>> newPropbarWidgets(MarqelPropsUIUtil::PropbarMode mode);  // from the left
