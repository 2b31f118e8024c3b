// Whether the viewer speaks a language of East Asia, where people sign with a seal.
#pragma once

#include <string_view>

#include "host/api/HavrView.h"

inline bool HVProdHasHanko() {
  const std::string_view language = HavrView::languageCode();
  return language == "JPN" || language == "KOR" || language == "CHS" || language == "CHT";
}
