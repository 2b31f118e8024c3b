// Makes all function tables and lets each area of the host fill its operations.
#pragma once

namespace viewer {

// This is called once for a process, before anything else of the host is used. It opens no window.
void startHost();

}  // namespace viewer
