// Table "UnixPrivate": more of the desktop.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct _GdkDrawable;

inline HFT gUnixPrivateHFT = nullptr;

namespace UnixPrivate {

// True in a viewer that was started with --review: it takes up browser reviews, where others open offline copies.
inline constexpr HostOperation<&gUnixPrivateHFT, 1, bool()> isPrimaryInstance{"isPrimaryInstance"};
// Answers a GdkWindow; null when the page view has no window.
inline constexpr HostOperation<&gUnixPrivateHFT, 2, _GdkDrawable*(HVPageView pageView)> pageViewWindow{
    "pageViewWindow"};
// Answers the length of the path, which ends in "/". A null buffer only asks for it.
inline constexpr HostOperation<&gUnixPrivateHFT, 7, int32_t(char* buffer, int32_t size)> userDataFolderPath{
    "userDataFolderPath"};
using CleanupProcedure = void(void* clientData);
// The procedure runs when the process ends, in whatever way that can still be caught.
inline constexpr HostOperation<&gUnixPrivateHFT, 10, void(CleanupProcedure* procedure, void* clientData)>
    registerCleanup{"registerCleanup"};
inline constexpr HostOperation<&gUnixPrivateHFT, 11, void(CleanupProcedure* procedure, void* clientData)>
    unregisterCleanup{"unregisterCleanup"};
// How the bytes of a picture lie in memory. A mask applies to the pixel read with its first byte highest.
struct PixelRows {
  void* pixels = nullptr;
  int32_t bytesPerPixel = 4;
  int32_t rowStride = 0;
  uint32_t alphaMask = 0;  // 0: opaque
  uint32_t redMask = 0xFF0000;
  uint32_t greenMask = 0xFF00;
  uint32_t blueMask = 0xFF;
};
inline constexpr HostOperation<&gUnixPrivateHFT, 22,
                               void(const PixelRows* source, const PixelRows* target, int32_t width, int32_t height)>
    convertPixels{"convertPixels"};

}  // namespace UnixPrivate
