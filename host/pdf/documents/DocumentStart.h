// Fills the operations on PDF objects and documents.
#pragma once

namespace viewer {

void provideObjectsAndDocuments();

}  // namespace viewer
