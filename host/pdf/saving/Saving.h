// Writing open documents to files.
//
// A save that need not be a full one keeps the old contents of the file and adds the changed objects
// behind them. That takes the same time for one new comment whatever else the document holds, and
// signatures in it stay valid. Other saves write the document anew, without what is left over from
// former versions: for a signed document only when it must be, whoever wishes for a clean file.
// Nothing of a deleted comment goes into a file that does not hold it already.
#pragma once

#include <optional>

#include "host/pdf/documents/Documents.h"

namespace viewer {

inline constexpr uint32_t kSaveClean = kSaveFull | kSaveCollectGarbage;  // for "Save As"

// The question is asked when a signed document can only be written anew; the answer tells whether to go on. If there is
// no answer, the save is refused.
using SignatureQuestion = std::optional<bool>(Document& document);
void askBeforeBreakingSignatures(SignatureQuestion* question);

void provideSaving();

}  // namespace viewer
