// The entries of a cabinet as standard strings. A missing entry, and one of another kind, reads as empty.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/api/HSExtra.h"
#include "plugin/core/HostMemory.h"

inline std::vector<std::string> HSCabKeys(HSCabinet cabinet) {  // in the cabinet's order
  std::vector<std::string> keys;
  const auto add = [](const char* key, HSEntryKind, void* keys) {
    static_cast<std::vector<std::string>*>(keys)->emplace_back(key);
    return true;
  };
  HSExtra::enumerateEntries(cabinet, add, &keys);
  return keys;
}

// The views last until the entry changes.
inline std::string_view HSCabString(HSCabinet cabinet, const char* key) {
  const char* const text = HSExtra::stringEntry(cabinet, key);
  return text ? text : "";
}
inline std::string_view HSCabBytes(HSCabinet cabinet, const char* key) {
  int32_t length = 0;
  const auto* const bytes = static_cast<const char*>(HSExtra::bytesEntry(cabinet, key, &length));
  return bytes ? std::string_view(bytes, std::size_t(length)) : "";
}

inline void HSCabPutString(HSCabinet cabinet, const char* key, std::string_view text) {
  HSExtra::putString(cabinet, key, copyToHostHeap(text));
}
inline void HSCabPutBytes(HSCabinet cabinet, const char* key, std::string_view bytes) {  // nothing for none
  if (!bytes.empty()) HSExtra::putBytes(cabinet, key, bytes.data(), int32_t(bytes.size()));
}
