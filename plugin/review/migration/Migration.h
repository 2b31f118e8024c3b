// Copies the comments of an old version of a document onto the new one, each onto the words that it was about.
//
// Every copy gets the state "Not Confirmed" of the model "Migration", so that a person can go through them.
#pragma once

#include <optional>
#include <vector>

#include "host/api/HostTypes.h"

class CPDAnnot;

namespace Migration {

// The copies, made as one undoable step. Nothing when the source has no comments or the person stops the comparison.
// With `assumeAuthorship` they become the person's own, and their subjects tell whose they were.
std::optional<std::vector<CPDAnnot*>> migrate(PDDoc source, PDDoc target, bool assumeAuthorship);

void init();
void term();

}  // namespace Migration
