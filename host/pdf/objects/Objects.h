// Table "Mox", but for whole object documents (see ObjectDocuments.h).
#pragma once

namespace viewer {

void provideObjects();

}  // namespace viewer
