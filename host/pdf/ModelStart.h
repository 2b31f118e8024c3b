// Fills the operations on pages, annotations, notifications, undo steps and permissions.
#pragma once

namespace viewer {

// After the operations on objects and documents, which it builds on.
void provideModel();

}  // namespace viewer
