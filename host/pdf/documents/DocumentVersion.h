// The PDF version that a document claims: that of its first line, or a later one in its catalog.
#pragma once

namespace viewer {

void provideDocumentVersion();

}  // namespace viewer
