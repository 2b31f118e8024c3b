// Appearances that comments share: a document keeps each icon or stamp once, under its name, in its own list of
// named appearances (the name tree "AP").
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

// The null object when the document has none, or when there is no document. Never raises.
MoxObj getCachedAP(PDDoc document, const CEStr& name, int32_t rotation = 0);
// A form of another document is copied. The null object takes the appearance out.
// The language is that of the viewer unless another is given.
void putCachedAP(PDDoc document, const CEStr& name, MoxObj form, int32_t rotation = 0, const char* language = nullptr);
