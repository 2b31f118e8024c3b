// Where other desktops have something to do, and this one has nothing or one fixed answer.
#pragma once

#include "host/api/HavrView.h"
#include "plugin/platform/unix/LanguageResources.h"

// Round all that the plug-in does.
inline bool mdInit() { return mdCommonInit(); }
inline void mdTerm() {}

// Cursors are kept for the next time.
inline void mdReleaseCursor(HVCursor cursor) {}

// Pictures have names here, not numbers: see IconBundles.h.
inline HVIconBundle mdGetIconBundle(int32_t grayId, int32_t colorId) { return nullptr; }
inline HVIconBundle mdGetBitmap(int32_t id) { return nullptr; }
inline HVIconBundle mdCreateIconBundle6(int32_t count, int32_t normalId, int32_t disabledId, int32_t hotId) {
  return nullptr;
}
