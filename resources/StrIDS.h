// The number of a localized string. Each file in strings/ has a header of its own with the numbers of its strings:
// strings/stamps.strings becomes "resources/strings/stamps.h", so that a new one concerns only who uses that file.
#pragma once

#include <cstdint>

enum StrIDS : int32_t {};
