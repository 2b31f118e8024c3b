// More of the table "Mox": streams that hold texts.
#pragma once

#include "host/api/Mox.h"

// For openStream: all filters undone, but only as many bytes as the text of a comment may have, and no error for more.
inline constexpr int32_t kMoxStreamText = 3;
