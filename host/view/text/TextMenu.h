// The context menu of the page's text: for selected text, Copy and what plug-ins add to the menu "Select"; there and at
// the text cursor, the text operations that plug-ins have registered for the active tool.
#pragma once

#include "host/view/menus/Menus.h"

namespace viewer {

Reference<HVMenuRec> newTextMenu(HVDoc document);

// Shows the menu at a device point. Answers false when there is nothing to offer.
bool showTextMenu(HVPageView view, int32_t x, int32_t y);

void provideTextMenu();

}  // namespace viewer
