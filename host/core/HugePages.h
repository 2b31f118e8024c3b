// What the allocator keeps for later.
#pragma once

namespace viewer {

// Gives the system what was freed. By itself the allocator keeps nearly all of it, as much as there ever was at a time.
void giveBackFreeMemory();

}  // namespace viewer
