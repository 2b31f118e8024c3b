// Views that a plug-in draws.
#pragma once

#include "host/api/views/HVView.h"

// Null procedures are not called.
struct HVCustomViewProcedures {
  // No procedure here is handed the view, so the client data given to create must lead to any
  // state or handle they need.
  void (*draw)(HVCanvas canvas, const HVRect* update, uint16_t flags, void* clientData) = nullptr;
  void (*desiredSize)(int32_t* width, int32_t* height, void* clientData) = nullptr;
  // Here the height is given and only widths go out through the pointers; desiredHeight mirrors
  // this, while desiredSize gives out both measures.
  int32_t (*desiredWidth)(int32_t height, int32_t* minimum, int32_t* desired, void* clientData) = nullptr;
  int32_t (*desiredHeight)(int32_t width, int32_t* minimum, int32_t* desired, void* clientData) = nullptr;
  bool (*click)(int32_t x, int32_t y, int32_t clicks, uint32_t modifiers, void* clientData) = nullptr;
  bool (*rightClick)(int32_t x, int32_t y, int32_t clicks, uint32_t modifiers, void* clientData) = nullptr;
  bool (*canGetFocus)(void* clientData) = nullptr;
  // The reason tells Tab from Shift+Tab, so a view with several parts can start at its first or
  // its last.
  void (*gotFocus)(HVFocusReason reason, void* clientData) = nullptr;
  void (*lostFocus)(void* clientData) = nullptr;
  bool (*keyDown)(uint16_t key, uint32_t modifiers, void* clientData) = nullptr;
  bool (*adjustCursor)(int32_t x, int32_t y, void* clientData) = nullptr;
};

// Being inline, this is one variable for the whole program, null until the table is stored in it.
inline HFT gHVCustomDrawViewFTab = nullptr;
namespace HVCustomDrawView {
// The procedures are copied.
HOST_OPERATION(gHVCustomDrawViewFTab, 1, create,
               HVView(HVView parent, uint32_t id, const HVCustomViewProcedures* procedures, void* clientData));
}  // namespace HVCustomDrawView
