// Writes the old contents of a document's file, and behind them the objects that have changed since.
#pragma once

#include <optional>

#include "host/pdf/saving/Destination.h"
#include "host/pdf/saving/NewFile.h"

namespace viewer {

// Answers nothing when the changes cannot be added.
std::optional<NewFile> writeChanges(Document& document, Destination& destination);

}  // namespace viewer
