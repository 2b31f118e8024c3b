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

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 506,
                               void(void* client, const HVFloatingEffectProcedures* procedures,
                                    HVFloatingEffect* effect, const HVFloatingEffectOperations** operations)>
    newFloatingEffect{"newFloatingEffect"};

// A transparent buffer of the size of the rectangle, with (0, 0) at its top left. Raises when it is too large.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 507, HVOffscreen(const HVRect* rectangle)> newOffscreen{
    "newOffscreen"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 508, void(HVOffscreen offscreen)> freeOffscreen{
    "freeOffscreen"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 150, void(HVOffscreen offscreen, HVRect* rectangle)>
    offscreenBounds{"offscreenBounds"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 147, HVCanvas(HVOffscreen offscreen)> newOffscreenCanvas{
    "newOffscreenCanvas"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 148, void(HVCanvas canvas)> freeOffscreenCanvas{
    "freeOffscreenCanvas"};
// Makes that part of the buffer transparent, ready for a new picture. What is drawn then stays good for any target.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 509,
                               void(HVCanvas target, const HVRect* targetRectangle, HVCanvas offscreen,
                                    const HVRect* offscreenRectangle)>
    prepareOffscreen{"prepareOffscreen"};
// Lays that part of the buffer over the target, corner on corner and unscaled.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 510,
                               void(HVCanvas offscreen, const HVRect* offscreenRectangle, HSFixed opacity,
                                    HVCanvas target, const HVRect* targetRectangle)>
    blendOffscreen{"blendOffscreen"};

}  // namespace HavrViewUserInterface
