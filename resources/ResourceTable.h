// The built-in resources of this module, as the build made them from the files beside this one.
#pragma once

#include <cstdint>
#include <span>

#include "resources/StrIDS.h"

struct HSResourceRec {
  uint32_t id;
  const char* kind;
  uint32_t size;
  const char* dataObject;
};

std::span<const HSResourceRec> resourceTable();

// The key under which the dictionaries hold a string; null for a number that no string has.
const char* stringKey(StrIDS number);
