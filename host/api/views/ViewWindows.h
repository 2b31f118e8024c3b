// Windows whose content is a tree of views.
#pragma once

#include "host/api/dialogs/TDMTypes.h"
#include "host/api/views/HVView.h"

enum HVWindowLayer : int32_t { kTopLevelLayer = 1, kFloatingLayer = 2, kModalLayer = 3 };
inline constexpr uint32_t kWindowResizable = 0x80000000;
inline constexpr uint32_t kFixedDialogWindow = 0x53000000;

enum HVWindowEvent : int32_t {
  kWindowWillBeDestroyed = 0,
  kWindowAskedToClose = 1,  // by the user, with the frame or with Escape; the host leaves the window open then
};
using HVWindowEventProcedure = void(int32_t kind, HVWindow window, void* clientData);

struct HVWindowHandler {
  uint32_t size = sizeof(HVWindowHandler);
  void (*didResize)(HVWindow window, const HVRect* frame) = nullptr;
  void (*didClose)(HVWindow window) = nullptr;
};

namespace HavrView {
// The window is hidden at first. The handler, which may be null, is copied.
HOST_OPERATION(gHavrViewHFT, 444, newWindow,
               HVWindow(HVWindowLayer layer, uint32_t flags, const HVWindowHandler* handler, HSExtension owner));
// The window's place is remembered under the name.
HOST_OPERATION(gHavrViewHFT, 1200, newNamedWindow,
               HVWindow(const char* name, HVWindowLayer layer, uint32_t flags, const HVWindowHandler* handler,
                        HSExtension owner));
// Answers a window for the window of a dialog. Destroying it only closes the dialog.
HOST_OPERATION(gHavrViewHFT, 1202, newWindowAroundDialog,
               HVWindow(HVWindowLayer layer, uint32_t flags, const HVWindowHandler* handler, HSExtension owner,
                        TDMWindow dialog));
// Destroys the window with its views, after kWindowWillBeDestroyed.
HOST_OPERATION(gHavrViewHFT, 184, destroyWindow, void(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 1203, showWindow, void(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 188, hideWindow, void(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 484, setWindowTitle, void(HVWindow window, HSText title));
HOST_OPERATION(gHavrViewHFT, 1212, setWindowIcon, void(HVWindow window, HVIconBundle icon));

// The frame is on the screen.
HOST_OPERATION(gHavrViewHFT, 447, setWindowFrame, void(HVWindow window, const HVRect* frame));
HOST_OPERATION(gHavrViewHFT, 1210, windowFrame, void(HVWindow window, HVRect* frame));
// Puts the window over the middle of the front document, else of the screen.
HOST_OPERATION(gHavrViewHFT, 1205, centreWindow, void(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 1206, moveWindowOntoScreen, void(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 1207, bringWindowToFront, void(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 1208, windowIsMinimized, bool(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 1209, restoreWindow, void(HVWindow window));

HOST_OPERATION(gHavrViewHFT, 1213, windowMainView, HVView(HVWindow window));
HOST_OPERATION(gHavrViewHFT, 1214, setWindowMainView, void(HVWindow window, HVView view));
HOST_OPERATION(gHavrViewHFT, 1215, viewInWindow, HVView(HVWindow window, uint32_t id));
HOST_OPERATION(gHavrViewHFT, 1217, registerWindowEvent,
               void(HVWindow window, int32_t kind, HVWindowEventProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 1218, unregisterWindowEvent,
               void(HVWindow window, int32_t kind, HVWindowEventProcedure* procedure, void* clientData));
// Returns the code of endWindowModal, after the call-back that ended it has returned; 0 when the window was destroyed.
HOST_OPERATION(gHavrViewHFT, 1219, runWindowModal, int32_t(HVWindow window));
// This is harmless for a window that is not modal.
HOST_OPERATION(gHavrViewHFT, 1220, endWindowModal, void(HVWindow window, int32_t code));
}  // namespace HavrView

namespace HavrViewUserInterface {
// Does the same as HavrView::newNamedWindow, above the window of that document.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 642, newDocumentWindow,
               HVWindow(const char* name, HVDoc document, HVWindowLayer layer, uint32_t flags,
                        const HVWindowHandler* handler, HSExtension owner));
}  // namespace HavrViewUserInterface
