// The viewer's own menus and toolbar buttons.
#pragma once

namespace viewer {

void addHostMenus();
void addHostToolbars();

}  // namespace viewer
