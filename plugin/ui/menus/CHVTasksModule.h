// What commenting adds to the host's interface once all of that exists: its how-to pages, and the items of the Comments
// menu.
#pragma once

void CHVTasksInit();
void CHVTasksTerm();
