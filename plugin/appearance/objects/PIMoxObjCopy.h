// Copies of PDF objects with all that they refer to. What is shared stays shared in the copy, and cycles stay cycles.
#pragma once

#include "host/api/HostTypes.h"

// With shareSameDocument, the copy refers to the indirect objects that are in the destination already, and
// such an object is its own copy. The null object after a failure.
MoxObj PIMoxObjCopy(MoxDoc destination, MoxObj source, bool shareSameDocument);

// Copies or moves an entry from one dictionary to another, also between documents. Without a value the
// destination loses its own. Inherited: the value may be one of an ancestor.
void HFMoxObjCopyEntry(MoxObj source, HSAtom key, MoxObj destination, bool move, bool inherited);
