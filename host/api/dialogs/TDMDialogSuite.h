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
HOST_OPERATION(sTDMDialog, 1000, create,
               TDMDialog(MLPlugin* plugin, const char* name, int32_t layout, TDMDialogStyle style,
                         TDMDialogInitProcedure* init, void* userData, int32_t options));
// Answers the id of the item that ended the dialog; 2 when nobody could be asked.
HOST_OPERATION(sTDMDialog, 3, runDialog, int32_t(TDMDialog dialog));
// Ends the run without the checks that OK makes.
HOST_OPERATION(sTDMDialog, 1002, endModal, void(TDMDialog dialog, int32_t result, bool cancel));
// Calls the dialog's destroy procedure, then those of its items. Does nothing when called from one of them.
HOST_OPERATION(sTDMDialog, 4, destroyDialog, void(TDMDialog dialog));

HOST_OPERATION(sTDMDialog, 5, setDrawProc, void(TDMDialog dialog, void (*procedure)(TDMDialog, TDMDrawer)));
HOST_OPERATION(sTDMDialog, 7, defaultDraw, void(TDMDialog dialog, TDMDrawer drawer));
// The procedure sees every key first, and answers true to use it up.
HOST_OPERATION(sTDMDialog, 8, setTrackProc, void(TDMDialog dialog, bool (*procedure)(TDMDialog, TDMTracker)));
// Offers the key to the item that has the keyboard.
HOST_OPERATION(sTDMDialog, 10, defaultTrack, bool(TDMDialog dialog, TDMTracker tracker));
HOST_OPERATION(sTDMDialog, 13, setNotifyProc, void(TDMDialog dialog, void (*procedure)(TDMDialog, TDMNotifier)));
// The buttons 1, 2 and 3 end a modal run here.
HOST_OPERATION(sTDMDialog, 15, defaultNotify, void(TDMDialog dialog, TDMNotifier notifier));
HOST_OPERATION(sTDMDialog, 19, setDestroyProc, void(TDMDialog dialog, void (*procedure)(TDMDialog)));
HOST_OPERATION(sTDMDialog, 23, setUserData, void(TDMDialog dialog, void* data));
HOST_OPERATION(sTDMDialog, 24, getUserData, void*(TDMDialog dialog));

// Answers null when there is no such item.
HOST_OPERATION(sTDMDialog, 72, getItem, TDMItem(TDMDialog dialog, int32_t id));
HOST_OPERATION(sTDMDialog, 1010, getStyle, TDMDialogStyle(TDMDialog dialog));
HOST_OPERATION(sTDMDialog, 1011, getPlatformWindow, TDMWindow(TDMDialog dialog));
HOST_OPERATION(sTDMDialog, 1012, showDialog, void(TDMDialog dialog, bool on));
// The bounds are on the screen, at (0, 0) until the dialog is placed. It never gets smaller than its items need.
HOST_OPERATION(sTDMDialog, 38, getBounds, void(TDMDialog dialog, HVRect* bounds));
HOST_OPERATION(sTDMDialog, 1013, setBounds, void(TDMDialog dialog, const HVRect* bounds));
HOST_OPERATION(sTDMDialog, 1014, moveTo, void(TDMDialog dialog, int32_t left, int32_t top));
HOST_OPERATION(sTDMDialog, 1020, setTitle, void(TDMDialog dialog, const char16_t* text));
HOST_OPERATION(sTDMDialog, 1021, getTitleLength, int32_t(TDMDialog dialog));
HOST_OPERATION(sTDMDialog, 1022, getTitle, void(TDMDialog dialog, char16_t* buffer, int32_t room));
HOST_OPERATION(sTDMDialog, 1030, setDefaultItem, void(TDMDialog dialog, int32_t id));
HOST_OPERATION(sTDMDialog, 1031, getDefaultItem, int32_t(TDMDialog dialog));
HOST_OPERATION(sTDMDialog, 1032, setCancelItem, void(TDMDialog dialog, int32_t id));
HOST_OPERATION(sTDMDialog, 1033, getCancelItem, int32_t(TDMDialog dialog));
HOST_OPERATION(sTDMDialog, 1034, setFocusItem, void(TDMDialog dialog, TDMItem item));
HOST_OPERATION(sTDMDialog, 1035, getFocusItem, TDMItem(TDMDialog dialog));
// The Help button shows only while there is a page of that name.
HOST_OPERATION(sTDMDialog, 1041, setHelpIdentifier, void(TDMDialog dialog, const char* identifier));
}  // namespace TDMDialogSuite

inline HFT sTDMUITConversionSuite = nullptr;
namespace TDMUITConversionSuite {
// Answers null for a null item.
HOST_OPERATION(sTDMUITConversionSuite, 1, getUitItem, UITItem(TDMItem item));
// Answers null for a box or gap without an id.
HOST_OPERATION(sTDMUITConversionSuite, 1001, getDialogItem, TDMItem(UITItem item));
// Does the same as TDMDialogSuite::create: the dialog's bounds are final, and it is not shown.
HOST_OPERATION(sTDMUITConversionSuite, 2, createDialog,
               TDMDialog(MLPlugin* plugin, const char* name, int32_t layout, TDMDialogStyle style,
                         TDMDialogInitProcedure* init, void* userData, int32_t options, _GtkWidget* parent));
HOST_OPERATION(sTDMUITConversionSuite, 1000, runModal,
               int32_t(MLPlugin* plugin, const char* name, int32_t layout, TDMDialogStyle style,
                       TDMDialogInitProcedure* init, void* userData, int32_t options, _GtkWidget* parent));
// Searches below the root item of a page that has left its dialog; null when there is no such item.
HOST_OPERATION(sTDMUITConversionSuite, 1002, findPanelItem, TDMItem(UITItem root, int32_t id));
}  // namespace TDMUITConversionSuite

inline HFT sTDMHost = nullptr;
namespace TDMHostSuite {
// Commits what was typed into the front dialog.
HOST_OPERATION(sTDMHost, 1000, beforeValidate, void());
}  // namespace TDMHostSuite

inline HFT sTDMNotifier = nullptr;
namespace TDMNotifierSuite {
HOST_OPERATION(sTDMNotifier, 2, isType, bool(TDMNotifier notifier, const char* type));
// Answers null for a notifier of the dialog itself.
HOST_OPERATION(sTDMNotifier, 1000, getItem, TDMItem(TDMNotifier notifier));
}  // namespace TDMNotifierSuite

inline HFT sTDMTracker = nullptr;
namespace TDMTrackerSuite {
HOST_OPERATION(sTDMTracker, 1000, getAction, int32_t(TDMTracker tracker));
HOST_OPERATION(sTDMTracker, 1001, getVirtualKey, int32_t(TDMTracker tracker));
// Answers the character; 13 for Return, 3 for Enter.
HOST_OPERATION(sTDMTracker, 1002, getKeyCode, int32_t(TDMTracker tracker));
}  // namespace TDMTrackerSuite
