// More of the table "Mox": streams that hold texts, and strings.
#pragma once

#include "host/api/Mox.h"

// With this, openStream undoes all filters, but gives only as many bytes as the text of a comment may have, and no
// error for more.
inline constexpr int32_t kMoxStreamText = 3;

namespace Mox {

// Hands over the bytes of an entry that is a string; false when it is none. The string gets no handle, with which its
// bytes would be there a second time.
using TakeString = void(const char* bytes, int32_t length, void* clientData);
HOST_OPERATION(gMoxHFT, 1127, entryString, bool(MoxObj dictionary, HSAtom key, TakeString* take, void* clientData));

}  // namespace Mox
