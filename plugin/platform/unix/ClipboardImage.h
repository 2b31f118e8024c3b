// The picture on the clipboard, from which stamps can be made.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

bool mdBitmapOnClipboard();
// Whoever has the picture hands it over for that, so asking takes a moment.
bool mdBitmapOnClipboardGetSize(int32_t& width, int32_t& height);

// Its pixels row by row, four bytes each: alpha, red, green, blue. Null without a picture.
HSStream mdBitmapOnClipboardToStream(int32_t& width, int32_t& height);
