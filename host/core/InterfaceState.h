// Tells all windows that menus, buttons and titles may look different: they ask again at the next idle moment.
#pragma once

#include <functional>

namespace viewer {

// This is cheap; any number of calls make one refresh.
void interfaceChanged();
// The function is called for each refresh, as long as the program runs.
void whenInterfaceChanges(std::function<void()> refresh);
// Refreshes without waiting for an idle moment.
void refreshInterfaceNow();
bool isRefreshingInterface();

}  // namespace viewer
