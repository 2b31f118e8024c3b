// The handles of the dialog manager (TDM) and of the toolkit below it (UIT). The host notices stale ones and raises.
#pragma once

#include "host/api/HostTypes.h"

using TDMDialog = HostHandle<struct TDMDialogTag>;
using TDMWindow = HostHandle<struct TDMWindowTag>;  // the platform window of a dialog
using TDMItem = HostHandle<struct TDMItemTag>;
using TDMList = HostHandle<struct TDMListTag>;
using TDMEntry = HostHandle<struct TDMEntryTag>;
using TDMHierarchyList = HostHandle<struct TDMHierarchyListTag>;
using TDMListEntry = HostHandle<struct TDMListEntryTag>;  // of a hierarchy list
using TDMImage = HostHandle<struct TDMImageTag>;
using TDMDrawer = HostHandle<struct TDMDrawerTag>;
// These three are valid during the call that hands them over.
using TDMNotifier = const struct TDMNotifierRec*;
using TDMTracker = const struct TDMTrackerRec*;
using UITEvent = const struct UITEventRec*;

// These name one item, each for the suites that work on it.
using UITItem = HostHandle<struct UITItemTag>;
using UITVisualObject = HostHandle<struct UITVisualObjectTag>;
using UITPane = HostHandle<struct UITPaneTag>;
using UITPictureStatic = HostHandle<struct UITPictureStaticTag>;
using UITPicturePushButton = HostHandle<struct UITPicturePushButtonTag>;
using UITPopupList = HostHandle<struct UITPopupListTag>;
using UITHierarchyListBox = HostHandle<struct UITHierarchyListBoxTag>;
using UITMultiColumnListView = HostHandle<struct UITMultiColumnListViewTag>;

using MLPlugin = struct MLPluginRec;  // a plug-in as the dialog manager knows it

// The id of an item from its name in the layout: itemId("desc") is 0x64657363. Four characters count.
constexpr int32_t itemId(const char* name) {
  uint32_t id = 0;
  for (int i = 0; i < 4 && name[i]; ++i) id = id << 8 | static_cast<unsigned char>(name[i]);
  return int32_t(id);
}
inline constexpr int32_t kTDMFirstItem = -1, kTDMOKItem = 1, kTDMCancelItem = 2, kTDMOtherItem = 3, kTDMHelpItem = 4;
inline constexpr int32_t kTDMRootItem = itemId("root");  // holds everything else
inline constexpr int32_t kTDMBadParameter = itemId("PARM");

// All styles that are not named here are modal, too.
enum TDMDialogStyle : int32_t { kTDMModalStyle = 0, kTDMPanelStyle = 2 };
enum TDMCursor : int32_t { kTDMArrowCursor = -4, kTDMHandCursor = -6 };
enum TDMColor : int32_t { kTDMDisabledColor = 7, kTDMTextColor = 15, kTDMWarningColor = 0x10, kTDMLinkColor = 0xFFFF };
enum TDMUnits : int32_t { kTDMNoUnits = 0, kTDMPointUnits = 1, kTDMPercentUnits = 6 };

// The host sends this when the user changed, pressed or committed an item, never for a change by the program.
inline constexpr const char* kTDMUserChangedNotifier = "TDM User Changed Notifier";
// The host sends this for a key in a field, and for a slider that is still held.
inline constexpr const char* kTDMIntermediateChangeNotifier = "TDM Intermediate Change Notifier";
inline constexpr const char* kTDMWindowMovedNotifier = "TDM Window Moved By Drag";
inline constexpr const char* kTDMBoundsChangedNotifier = "TDM Bounds Changed Notifier";
inline constexpr const char* kTDMDeactivateWindowNotifier = "TDM Deactivate Window Notifier";  // never to a modal one

inline constexpr int32_t kTDMKeystrokeAction = -15;
inline constexpr int32_t kTDMHelpKey = 14;

enum UITEventNumber : int32_t {
  kUITClicked = 2,
  kUITPointerOut = 4,
  kUITPointerIn = 35,
  kUITDeleted = 40,
  kUITDraw = 60,  // a picture, or one entry of a list whose entries are drawn
};
