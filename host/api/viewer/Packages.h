// Documents that are a cover for the files which they embed, and changes that cost a document its signatures.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// True when the document's catalog has /Collection.
HOST_OPERATION(gHavrViewHFT, 1015, isPackage, bool(HVDoc document));
// Answers the cover; null when the document is no package.
HOST_OPERATION(gHavrViewHFT, 1016, packageDocument, PDDoc(HVDoc document));
// Asks whether the person accepts what PDModel::needsConsent has found, whose value this takes. It is about `embedded`,
// or, when that is null, about the shown document itself. False also where nobody can be asked.
HOST_OPERATION(gHavrViewHFT, 1035, askConsent,
               bool(HVDoc document, PDDoc embedded, int32_t value, bool isFirst, int32_t flag));

}  // namespace HavrView
