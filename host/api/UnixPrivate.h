// Table "UnixPrivate": more of the desktop.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct _GdkDrawable;

inline HFT gUnixPrivateHFT = nullptr;

namespace UnixPrivate {

// True in a viewer that was started with --review: it takes up browser reviews, where others open offline copies.
HOST_OPERATION(gUnixPrivateHFT, 1, isPrimaryInstance, bool());
// Answers a GdkWindow; null when the page view has no window.
HOST_OPERATION(gUnixPrivateHFT, 2, pageViewWindow, _GdkDrawable*(HVPageView pageView));
// Answers the length of the path, which ends in "/". A null buffer only asks for it.
HOST_OPERATION(gUnixPrivateHFT, 7, userDataFolderPath, int32_t(char* buffer, int32_t size));
using CleanupProcedure = void(void* clientData);
// The procedure runs when the process ends, in whatever way that can still be caught.
HOST_OPERATION(gUnixPrivateHFT, 10, registerCleanup, void(CleanupProcedure* procedure, void* clientData));
HOST_OPERATION(gUnixPrivateHFT, 11, unregisterCleanup, void(CleanupProcedure* procedure, void* clientData));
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
HOST_OPERATION(gUnixPrivateHFT, 22, convertPixels,
               void(const PixelRows* source, const PixelRows* target, int32_t width, int32_t height));

}  // namespace UnixPrivate
