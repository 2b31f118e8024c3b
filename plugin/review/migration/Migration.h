// Copies the comments of an old version of a document onto the new one, each onto the words that it was about.
//
// Every copy gets a state of the model "Migration", so that a person can go through them: "Not Confirmed", or "Text
// Changed" when its text is gone or has changed so much that the place is a guess.
#pragma once

#include <optional>
#include <vector>

#include "plugin/core/CLazyAtom.h"

class CPDAnnot;

inline constinit const CLazyAtom MigrationDoubtful_K{"MigrationDoubtful"};

namespace Migration {

// The copies, made as one undoable step. What an earlier migration has brought gets only words that are new since.
// No result when the source has no comments or the person stops the comparison. With `assumeAuthorship` they become the
// person's own, and their subjects tell whose they were.
std::optional<std::vector<CPDAnnot*>> migrate(PDDoc source, PDDoc target, bool assumeAuthorship);

void init();
void term();

}  // namespace Migration
