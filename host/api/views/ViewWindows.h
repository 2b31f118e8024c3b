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
inline constexpr HostOperation<&gHavrViewHFT, 444,
                               HVWindow(HVWindowLayer layer, uint32_t flags, const HVWindowHandler* handler,
                                        HSExtension owner)>
    newWindow{"newWindow"};
// The window's place is remembered under the name.
inline constexpr HostOperation<&gHavrViewHFT, 1200,
                               HVWindow(const char* name, HVWindowLayer layer, uint32_t flags,
                                        const HVWindowHandler* handler, HSExtension owner)>
    newNamedWindow{"newNamedWindow"};
// Answers a window for the window of a dialog. Destroying it only closes the dialog.
inline constexpr HostOperation<&gHavrViewHFT, 1202,
                               HVWindow(HVWindowLayer layer, uint32_t flags, const HVWindowHandler* handler,
                                        HSExtension owner, TDMWindow dialog)>
    newWindowAroundDialog{"newWindowAroundDialog"};
// Destroys the window with its views, after kWindowWillBeDestroyed.
inline constexpr HostOperation<&gHavrViewHFT, 184, void(HVWindow window)> destroyWindow{"destroyWindow"};
inline constexpr HostOperation<&gHavrViewHFT, 1203, void(HVWindow window)> showWindow{"showWindow"};
inline constexpr HostOperation<&gHavrViewHFT, 188, void(HVWindow window)> hideWindow{"hideWindow"};
inline constexpr HostOperation<&gHavrViewHFT, 484, void(HVWindow window, HSText title)> setWindowTitle{
    "setWindowTitle"};
inline constexpr HostOperation<&gHavrViewHFT, 1212, void(HVWindow window, HVIconBundle icon)> setWindowIcon{
    "setWindowIcon"};

// The frame is on the screen.
inline constexpr HostOperation<&gHavrViewHFT, 447, void(HVWindow window, const HVRect* frame)> setWindowFrame{
    "setWindowFrame"};
inline constexpr HostOperation<&gHavrViewHFT, 1210, void(HVWindow window, HVRect* frame)> windowFrame{"windowFrame"};
// Puts the window over the middle of the front document, else of the screen.
inline constexpr HostOperation<&gHavrViewHFT, 1205, void(HVWindow window)> centreWindow{"centreWindow"};
inline constexpr HostOperation<&gHavrViewHFT, 1206, void(HVWindow window)> moveWindowOntoScreen{"moveWindowOntoScreen"};
inline constexpr HostOperation<&gHavrViewHFT, 1207, void(HVWindow window)> bringWindowToFront{"bringWindowToFront"};
inline constexpr HostOperation<&gHavrViewHFT, 1208, bool(HVWindow window)> windowIsMinimized{"windowIsMinimized"};
inline constexpr HostOperation<&gHavrViewHFT, 1209, void(HVWindow window)> restoreWindow{"restoreWindow"};

inline constexpr HostOperation<&gHavrViewHFT, 1213, HVView(HVWindow window)> windowMainView{"windowMainView"};
inline constexpr HostOperation<&gHavrViewHFT, 1214, void(HVWindow window, HVView view)> setWindowMainView{
    "setWindowMainView"};
inline constexpr HostOperation<&gHavrViewHFT, 1215, HVView(HVWindow window, uint32_t id)> viewInWindow{"viewInWindow"};
inline constexpr HostOperation<&gHavrViewHFT, 1217,
                               void(HVWindow window, int32_t kind, HVWindowEventProcedure* procedure, void* clientData)>
    registerWindowEvent{"registerWindowEvent"};
inline constexpr HostOperation<&gHavrViewHFT, 1218,
                               void(HVWindow window, int32_t kind, HVWindowEventProcedure* procedure, void* clientData)>
    unregisterWindowEvent{"unregisterWindowEvent"};
// Returns the code of endWindowModal, after the call-back that ended it has returned; 0 when the window was destroyed.
inline constexpr HostOperation<&gHavrViewHFT, 1219, int32_t(HVWindow window)> runWindowModal{"runWindowModal"};
// This is harmless for a window that is not modal.
inline constexpr HostOperation<&gHavrViewHFT, 1220, void(HVWindow window, int32_t code)> endWindowModal{
    "endWindowModal"};
}  // namespace HavrView

namespace HavrViewUserInterface {
// Does the same as HavrView::newNamedWindow, above the window of that document.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 642,
                               HVWindow(const char* name, HVDoc document, HVWindowLayer layer, uint32_t flags,
                                        const HVWindowHandler* handler, HSExtension owner)>
    newDocumentWindow{"newDocumentWindow"};
}  // namespace HavrViewUserInterface
