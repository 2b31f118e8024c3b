// Applies redactions: what lay under the regions is then not in the document, for any reader.
//
// A document is changed wholly or not at all. Every page is prepared as new objects, the result is checked by another
// program, and only then are old and new exchanged. What is not certain is refused.
#pragma once

namespace viewer {

void provideRemoval();

}  // namespace viewer
