// Suites for whole dialogs. A dialog is built from the layout of that number in the plug-in's resource context, or for
// the number 0 from the layout file of that name (MLFilesSuite). A broken layout raises.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/Unix.h"
#include "host/api/dialogs/TDMTypes.h"

// This runs when all items exist and nothing is shown yet. Any answer but 0 gives the dialog up.
using TDMDialogInitProcedure = int32_t(TDMDialog dialog);

inline HFT sTDMDialog = nullptr;
namespace TDMDialogSuite {
// Answers null when the init procedure gives up.
inline constexpr HostOperation<&sTDMDialog, 1000,
                               TDMDialog(MLPlugin* plugin, const char* name, int32_t layout, TDMDialogStyle style,
                                         TDMDialogInitProcedure* init, void* userData, int32_t options)>
    create{"create"};
// Answers the id of the item that ended the dialog; 2 when nobody could be asked.
inline constexpr HostOperation<&sTDMDialog, 3, int32_t(TDMDialog dialog)> runDialog{"runDialog"};
// Ends the run without the checks that OK makes.
inline constexpr HostOperation<&sTDMDialog, 1002, void(TDMDialog dialog, int32_t result, bool cancel)> endModal{
    "endModal"};
// Calls the dialog's destroy procedure, then those of its items. Does nothing when called from one of them.
inline constexpr HostOperation<&sTDMDialog, 4, void(TDMDialog dialog)> destroyDialog{"destroyDialog"};

inline constexpr HostOperation<&sTDMDialog, 5, void(TDMDialog dialog, void (*procedure)(TDMDialog, TDMDrawer))>
    setDrawProc{"setDrawProc"};
inline constexpr HostOperation<&sTDMDialog, 7, void(TDMDialog dialog, TDMDrawer drawer)> defaultDraw{"defaultDraw"};
// The procedure sees every key first, and answers true to use it up.
inline constexpr HostOperation<&sTDMDialog, 8, void(TDMDialog dialog, bool (*procedure)(TDMDialog, TDMTracker))>
    setTrackProc{"setTrackProc"};
// Offers the key to the item that has the keyboard.
inline constexpr HostOperation<&sTDMDialog, 10, bool(TDMDialog dialog, TDMTracker tracker)> defaultTrack{
    "defaultTrack"};
inline constexpr HostOperation<&sTDMDialog, 13, void(TDMDialog dialog, void (*procedure)(TDMDialog, TDMNotifier))>
    setNotifyProc{"setNotifyProc"};
// The buttons 1, 2 and 3 end a modal run here.
inline constexpr HostOperation<&sTDMDialog, 15, void(TDMDialog dialog, TDMNotifier notifier)> defaultNotify{
    "defaultNotify"};
inline constexpr HostOperation<&sTDMDialog, 19, void(TDMDialog dialog, void (*procedure)(TDMDialog))> setDestroyProc{
    "setDestroyProc"};
inline constexpr HostOperation<&sTDMDialog, 23, void(TDMDialog dialog, void* data)> setUserData{"setUserData"};
inline constexpr HostOperation<&sTDMDialog, 24, void*(TDMDialog dialog)> getUserData{"getUserData"};

// Answers null when there is no such item.
inline constexpr HostOperation<&sTDMDialog, 72, TDMItem(TDMDialog dialog, int32_t id)> getItem{"getItem"};
inline constexpr HostOperation<&sTDMDialog, 1010, TDMDialogStyle(TDMDialog dialog)> getStyle{"getStyle"};
inline constexpr HostOperation<&sTDMDialog, 1011, TDMWindow(TDMDialog dialog)> getPlatformWindow{"getPlatformWindow"};
inline constexpr HostOperation<&sTDMDialog, 1012, void(TDMDialog dialog, bool on)> showDialog{"showDialog"};
// The bounds are on the screen, at (0, 0) until the dialog is placed. It never gets smaller than its items need.
inline constexpr HostOperation<&sTDMDialog, 38, void(TDMDialog dialog, HVRect* bounds)> getBounds{"getBounds"};
inline constexpr HostOperation<&sTDMDialog, 1013, void(TDMDialog dialog, const HVRect* bounds)> setBounds{"setBounds"};
inline constexpr HostOperation<&sTDMDialog, 1014, void(TDMDialog dialog, int32_t left, int32_t top)> moveTo{"moveTo"};
inline constexpr HostOperation<&sTDMDialog, 1020, void(TDMDialog dialog, const char16_t* text)> setTitle{"setTitle"};
inline constexpr HostOperation<&sTDMDialog, 1021, int32_t(TDMDialog dialog)> getTitleLength{"getTitleLength"};
inline constexpr HostOperation<&sTDMDialog, 1022, void(TDMDialog dialog, char16_t* buffer, int32_t room)> getTitle{
    "getTitle"};
inline constexpr HostOperation<&sTDMDialog, 1030, void(TDMDialog dialog, int32_t id)> setDefaultItem{"setDefaultItem"};
inline constexpr HostOperation<&sTDMDialog, 1031, int32_t(TDMDialog dialog)> getDefaultItem{"getDefaultItem"};
inline constexpr HostOperation<&sTDMDialog, 1032, void(TDMDialog dialog, int32_t id)> setCancelItem{"setCancelItem"};
inline constexpr HostOperation<&sTDMDialog, 1033, int32_t(TDMDialog dialog)> getCancelItem{"getCancelItem"};
inline constexpr HostOperation<&sTDMDialog, 1034, void(TDMDialog dialog, TDMItem item)> setFocusItem{"setFocusItem"};
inline constexpr HostOperation<&sTDMDialog, 1035, TDMItem(TDMDialog dialog)> getFocusItem{"getFocusItem"};
// The Help button shows only while there is a page of that name.
inline constexpr HostOperation<&sTDMDialog, 1041, void(TDMDialog dialog, const char* identifier)> setHelpIdentifier{
    "setHelpIdentifier"};
}  // namespace TDMDialogSuite

inline HFT sTDMUITConversionSuite = nullptr;
namespace TDMUITConversionSuite {
// Answers null for a null item.
inline constexpr HostOperation<&sTDMUITConversionSuite, 1, UITItem(TDMItem item)> getUitItem{"getUitItem"};
// Answers null for a box or gap without an id.
inline constexpr HostOperation<&sTDMUITConversionSuite, 1001, TDMItem(UITItem item)> getDialogItem{"getDialogItem"};
// Does the same as TDMDialogSuite::create: the dialog's bounds are final, and it is not shown.
inline constexpr HostOperation<&sTDMUITConversionSuite, 2,
                               TDMDialog(MLPlugin* plugin, const char* name, int32_t layout, TDMDialogStyle style,
                                         TDMDialogInitProcedure* init, void* userData, int32_t options,
                                         _GtkWidget* parent)>
    createDialog{"createDialog"};
inline constexpr HostOperation<&sTDMUITConversionSuite, 1000,
                               int32_t(MLPlugin* plugin, const char* name, int32_t layout, TDMDialogStyle style,
                                       TDMDialogInitProcedure* init, void* userData, int32_t options,
                                       _GtkWidget* parent)>
    runModal{"runModal"};
// Searches below the root item of a page that has left its dialog; null when there is no such item.
inline constexpr HostOperation<&sTDMUITConversionSuite, 1002, TDMItem(UITItem root, int32_t id)> findPanelItem{
    "findPanelItem"};
}  // namespace TDMUITConversionSuite

inline HFT sTDMHost = nullptr;
namespace TDMHostSuite {
// Commits what was typed into the front dialog.
inline constexpr HostOperation<&sTDMHost, 1000, void()> beforeValidate{"beforeValidate"};
}  // namespace TDMHostSuite

inline HFT sTDMNotifier = nullptr;
namespace TDMNotifierSuite {
inline constexpr HostOperation<&sTDMNotifier, 2, bool(TDMNotifier notifier, const char* type)> isType{"isType"};
// Answers null for a notifier of the dialog itself.
inline constexpr HostOperation<&sTDMNotifier, 1000, TDMItem(TDMNotifier notifier)> getItem{"getItem"};
}  // namespace TDMNotifierSuite

inline HFT sTDMTracker = nullptr;
namespace TDMTrackerSuite {
inline constexpr HostOperation<&sTDMTracker, 1000, int32_t(TDMTracker tracker)> getAction{"getAction"};
inline constexpr HostOperation<&sTDMTracker, 1001, int32_t(TDMTracker tracker)> getVirtualKey{"getVirtualKey"};
// Answers the character; 13 for Return, 3 for Enter.
inline constexpr HostOperation<&sTDMTracker, 1002, int32_t(TDMTracker tracker)> getKeyCode{"getKeyCode"};
}  // namespace TDMTrackerSuite
