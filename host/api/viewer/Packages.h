// Documents that are a cover for the files which they embed, and changes that cost a document its signatures.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// True when the document's catalog has /Collection.
inline constexpr HostOperation<&gHavrViewHFT, 1015, bool(HVDoc document)> isPackage{"isPackage"};
// Answers the cover; null when the document is no package.
inline constexpr HostOperation<&gHavrViewHFT, 1016, PDDoc(HVDoc document)> packageDocument{"packageDocument"};
// Asks whether the person accepts what PDModel::needsConsent has found, whose value this takes. It is about `embedded`,
// or, when that is null, about the shown document itself. False also where nobody can be asked.
inline constexpr HostOperation<&gHavrViewHFT, 1035,
                               bool(HVDoc document, PDDoc embedded, int32_t value, bool isFirst, int32_t flag)>
    askConsent{"askConsent"};

}  // namespace HavrView
