// Tasks: commands that describe a button for the main toolbar.
#pragma once

namespace viewer {

void provideTasks();

}  // namespace viewer
