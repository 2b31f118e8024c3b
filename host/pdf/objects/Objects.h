// Fills the table "Mox", except for the operations on whole object documents (see ObjectDocuments.h).
#pragma once

namespace viewer {

void provideObjects();

}  // namespace viewer
