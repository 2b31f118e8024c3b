// Atoms for words that somebody else has chosen: keys and names that come from scripts. The host has room for only so
// many, so what scripts add is counted. Marqel's own words always get their atom, also when it is first asked for after
// a script has used up its share.
#pragma once

#include <string_view>

#include "host/api/Core.h"
#include "host/api/QSHFT.h"

// Whether the word is one of Marqel's own, which Vocabulary.inc lists.
bool isOwnWord(std::string_view word);

// Raises when a new word finds no room. Without a context it counts for the document whose script runs, if one does.
HSAtom atomOfForeignWord(const char* word, QSContext context = nullptr);
