// Which comments were deleted, and when: with a date, a deletion competes with changes made on other computers.
#pragma once

#include <map>
#include <string>

#include "plugin/feeds/comments/CAnnotRef.h"

using Deletions = std::map<CAnnotRef, HSTimeRec, CAnnotRefLess>;

// "0 D:20240229153000+01'00' 6e616d65": page, date and the name's bytes. Blanks divide all of them.
std::string TextOfDeletions(const Deletions& deletions);
Deletions DeletionsOfText(const CEStr& text);  // whatever follows a mistake is left out

// Of those that the document has, by which it is known later what was deleted: of all, or of one author's.
Deletions DatesOfComments(PDDoc document, const CEStr* author = nullptr);

// Now, or the second after that date, which a faster clock may have written.
HSTimeRec DateAfter(const HSTimeRec& date);
