// Fills the operations on pages, annotations, notifications, undo steps and permissions.
#pragma once

namespace viewer {

// Call this after the operations on objects and documents were filled, on which it builds.
void provideModel();

}  // namespace viewer
