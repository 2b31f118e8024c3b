// Makes all function tables and lets each area of the host fill its operations.
#pragma once

namespace viewer {

// Once for a process, before anything else of the host is used. Opens no window.
void startHost();

}  // namespace viewer
