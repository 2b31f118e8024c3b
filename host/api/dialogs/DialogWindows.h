// The frame for the dialogs of plug-ins: windows, the modal state, help, and the preferences window.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"
#include "host/api/views/ViewWindows.h"

// A page of the preferences window. It is loaded anew for each opening of the window, when it is first shown there.
struct HVPreferencePanel {
  uint32_t size = sizeof(HVPreferencePanel);
  HSAtom atom = kNoAtom;
  void* clientData = nullptr;
  const char* (*getUIName)(void* clientData) = nullptr;
  // Moves its items into the parent, and makes the bounds as large as they are. The viewer destroys the items.
  void (*load)(UITItem parent, HVRect* bounds, void* clientData) = nullptr;
  void (*dispose)(void* clientData) = nullptr;  // while the items are still there
  void (*show)(void* clientData) = nullptr;
  void (*hide)(void* clientData) = nullptr;
  // OK validates all loaded pages, then saves them. False keeps the window open, at this page.
  bool (*validate)(void* clientData) = nullptr;
  void (*saveData)(void* clientData) = nullptr;
  void (*notifyEvent)(void* clientData, TDMNotifier notifier) = nullptr;
  bool (*isPreferredPanel)(void* clientData) = nullptr;  // it comes first in the list
};

namespace HavrViewUserInterface {
// The window is modal. An unknown page opens the first one.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 67, void(HSAtom panel)> openPreferences{"openPreferences"};
// The record is kept by address.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 68, void(const HVPreferencePanel* panel)>
    registerPreferencePanel{"registerPreferencePanel"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 302, void(const HVPreferencePanel* panel)>
    unregisterPreferencePanel{"unregisterPreferencePanel"};
// Between beginModal and endModal only that window takes input, or without one only the dialogs that open meanwhile.
// The pairs nest.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1180, void(HVWindow window, HVDoc document)> beginModal{
    "beginModal"};
// This is harmless when nothing was begun for the document.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1181, void(HVDoc document)> endModal{"endModal"};
}  // namespace HavrViewUserInterface

namespace HavrView {
// Opens "Help/<id>.html" beside the viewer in the user's browser. Does nothing when there is no such page.
inline constexpr HostOperation<&gHavrViewHFT, 1243, void(void* helpFile, const char* helpId)> showHelp{"showHelp"};
}  // namespace HavrView
