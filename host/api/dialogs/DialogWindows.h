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
HOST_OPERATION(gHavrViewUserInterfaceHFT, 67, openPreferences, void(HSAtom panel));
// The record is kept by address.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 68, registerPreferencePanel, void(const HVPreferencePanel* panel));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 302, unregisterPreferencePanel, void(const HVPreferencePanel* panel));
// Between beginModal and endModal only that window takes input, or without one only the dialogs that open meanwhile.
// The pairs nest.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1180, beginModal, void(HVWindow window, HVDoc document));
// This is harmless when nothing was begun for the document.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1181, endModal, void(HVDoc document));
}  // namespace HavrViewUserInterface

namespace HavrView {
// Opens "Help/<id>.html" beside the viewer in the user's browser. Does nothing when there is no such page.
HOST_OPERATION(gHavrViewHFT, 1243, showHelp, void(void* helpFile, const char* helpId));
}  // namespace HavrView
