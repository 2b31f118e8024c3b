// The picture on the clipboard, from which stamps can be made.
#pragma once

#include <cstdint>
#include <functional>

#include "host/api/HostTypes.h"

bool mdBitmapOnClipboard();
// The same without waiting for its owner, for toolbars, which ask all the time: the answer may be a moment old. The
// procedure, of which there is one at a time, hears when it changes.
bool mdBitmapWasSeenOnClipboard();
void mdWatchClipboard(std::function<void()> changed);  // null ends it
// The program that owns the picture hands it over for that, so asking takes a moment.
bool mdBitmapOnClipboardGetSize(int32_t& width, int32_t& height);

// Its pixels row by row, four bytes each: alpha, red, green, blue. Null without a picture.
HSStream mdBitmapOnClipboardToStream(int32_t& width, int32_t& height);
