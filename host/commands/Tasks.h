// Tasks: commands that describe a button for the main toolbar, and what plug-ins would add to an organizer.
#pragma once

#include "host/api/HavrView.h"

namespace viewer {

// For a window that lists PDF files; the viewer itself has none.
void populateOrganizerToolbar(HVToolbar toolbar);
void populateOrganizerMenu(HVMenu menu);

void provideTasks();

}  // namespace viewer
