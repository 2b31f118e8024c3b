// When menus, buttons and titles may look different: every window asks again at the next idle.
#pragma once

#include <functional>

namespace viewer {

// Cheap; any number of calls make one refresh.
void interfaceChanged();
// Called for each refresh, as long as the program runs.
void whenInterfaceChanges(std::function<void()> refresh);
// Without waiting for an idle moment.
void refreshInterfaceNow();
bool isRefreshingInterface();

}  // namespace viewer
