// Pictures that float over a page view without being part of a page, and the buffers in which they are drawn.
#pragma once

#include "host/api/HavrViewUserInterface.h"

using HVFloatingEffect = struct HVFloatingEffectRec*;
using HVOffscreen = struct HVOffscreenRec*;

// The procedures of the maker of an effect, which the host calls. The record is kept by address.
struct HVFloatingEffectProcedures {
  void (*destroy)(void* client) = nullptr;  // the host has ended the effect; not called for its own destroy
  void (*draw)(void* client, HVCanvas canvas, const HVRect* rectangle) = nullptr;  // at its position
  HVRect (*getPosition)(void* client) = nullptr;                                   // in device space
};

// The operations that the maker of an effect can call.
struct HVFloatingEffectOperations {
  void (*destroy)(HVFloatingEffect effect) = nullptr;
  HostProcedure reserved1 = nullptr;
  void (*attach)(HVFloatingEffect effect, HVPageView pageView) = nullptr;  // to one page view at a time
  void (*detach)(HVFloatingEffect effect, HVPageView pageView) = nullptr;
  // Asks for the position, and has the old and the new place painted. An effect does not scroll with the pages.
  void (*redraw)(HVFloatingEffect effect, HVPageView pageView) = nullptr;
};

namespace HavrViewUserInterface {

HOST_OPERATION(gHavrViewUserInterfaceHFT, 506, newFloatingEffect,
               void(void* client, const HVFloatingEffectProcedures* procedures, HVFloatingEffect* effect,
                    const HVFloatingEffectOperations** operations));

// A transparent buffer of the size of the rectangle, with (0, 0) at its top left. Raises when it is too large.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 507, newOffscreen, HVOffscreen(const HVRect* rectangle));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 508, freeOffscreen, void(HVOffscreen offscreen));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 150, offscreenBounds, void(HVOffscreen offscreen, HVRect* rectangle));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 147, newOffscreenCanvas, HVCanvas(HVOffscreen offscreen));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 148, freeOffscreenCanvas, void(HVCanvas canvas));
// Makes that part of the buffer transparent, ready for a new picture. What is drawn then stays good for any target.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 509, prepareOffscreen,
               void(HVCanvas target, const HVRect* targetRectangle, HVCanvas offscreen,
                    const HVRect* offscreenRectangle));
// Lays that part of the buffer over the target, corner on corner and unscaled.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 510, blendOffscreen,
               void(HVCanvas offscreen, const HVRect* offscreenRectangle, HSFixed opacity, HVCanvas target,
                    const HVRect* targetRectangle));

}  // namespace HavrViewUserInterface
