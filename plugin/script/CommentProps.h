// What a script gives as properties of a comment, before the model gets it. The model takes any value and makes the
// best of it, as it must for files; a script with a mistake should hear of it instead.
#pragma once

#include <string>

#include "plugin/core/values/CAgg.h"

class CPDAnnot;

// Numbers that are given for texts become such as scripts write them: 42 is "42".
void spellNumbers(CAgg& props);

// Leaves out what is as before, so that whoever writes back all properties of a comment names only what differs.
void dropUnchanged(CAgg& props, const CPDAnnot& annot);

// Whether the document has that page. A comment for a page that is missing would be on none, and lost.
bool hasPage(PDDoc document, int32_t page);
inline constexpr const char* kNoSuchPage = "there is no such page";

// Empty when the values can be used; else what is wrong, for the error of the script. The comment is null while there
// is none yet.
std::string whatIsWrongWith(const CAgg& props, PDDoc document, const CPDAnnot* annot);

// The model leaves the lock to whoever has asked CPDAnnotFilter::canEditLock.
void setLockOf(const CPDAnnot& annot, bool isLocked);
