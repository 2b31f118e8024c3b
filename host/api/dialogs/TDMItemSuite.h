// The suite for the items of dialogs. No operation sends a notifier. Texts are UTF-16 with a zero at the end; the texts
// of buttons have "&" before the access key, all others are plain.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

inline HFT sTDMItem = nullptr;
namespace TDMItemSuite {
using InitProcedure = int32_t(TDMItem item);
// Puts the item at that place in the dialog, outside its layout. Null for an unknown type, and when the init procedure
// does not answer 0.
HOST_OPERATION(sTDMItem, 1000, create,
               TDMItem(TDMDialog dialog, int32_t id, const char* type, const HVRect* bounds, InitProcedure* init,
                       void* userData, int32_t options));
HOST_OPERATION(sTDMItem, 1001, destroyItem, void(TDMItem item));
HOST_OPERATION(sTDMItem, 22, getId, int32_t(TDMItem item));
// Answers "TDM Text Check Box Type" and the like.
HOST_OPERATION(sTDMItem, 1022, getType, const char*(TDMItem item));
// Answers the window in which the item lies, or null.
HOST_OPERATION(sTDMItem, 1020, getDialog, TDMDialog(TDMItem item));
// Answers null for an item of another kind.
HOST_OPERATION(sTDMItem, 1023, getList, TDMList(TDMItem item));
HOST_OPERATION(sTDMItem, 1024, getHierarchyList, TDMHierarchyList(TDMItem item));

HOST_OPERATION(sTDMItem, 1010, setDrawProc, void(TDMItem item, void (*procedure)(TDMItem, TDMDrawer)));
HOST_OPERATION(sTDMItem, 1011, setTrackProc, void(TDMItem item, bool (*procedure)(TDMItem, TDMTracker)));
HOST_OPERATION(sTDMItem, 1012, setNotifyProc, void(TDMItem item, void (*procedure)(TDMItem, TDMNotifier)));
HOST_OPERATION(sTDMItem, 1013, setDestroyProc, void(TDMItem item, void (*procedure)(TDMItem)));
HOST_OPERATION(sTDMItem, 1014, setUserData, void(TDMItem item, void* data));
HOST_OPERATION(sTDMItem, 1015, getUserData, void*(TDMItem item));
HOST_OPERATION(sTDMItem, 1016, defaultDraw, void(TDMItem item, TDMDrawer drawer));
// Always answers false: the item handles the key once nobody has used it up.
HOST_OPERATION(sTDMItem, 1017, defaultTrack, bool(TDMItem item, TDMTracker tracker));
// Passes the notifier on to the dialog, panel or page.
HOST_OPERATION(sTDMItem, 1018, defaultNotify, void(TDMItem item, TDMNotifier notifier));

// The label that stands before the item follows.
HOST_OPERATION(sTDMItem, 35, enableItem, void(TDMItem item, bool on));
HOST_OPERATION(sTDMItem, 1030, showItem, void(TDMItem item, bool on));
HOST_OPERATION(sTDMItem, 1031, redrawItem, void(TDMItem item));
// The bounds are inside the dialog. Bounds that are set last until the next layout.
HOST_OPERATION(sTDMItem, 1032, getBounds, void(TDMItem item, HVRect* bounds));
HOST_OPERATION(sTDMItem, 1033, setBounds, void(TDMItem item, const HVRect* bounds));
HOST_OPERATION(sTDMItem, 1034, getLocalWidth, int32_t(TDMItem item));
// From now on a static text wraps and is as high as its text, or that high. The other items and the dialog follow.
HOST_OPERATION(sTDMItem, 1035, fitToText, void(TDMItem item, int32_t leastHeight));

HOST_OPERATION(sTDMItem, 76, setText, void(TDMItem item, const char16_t* text));
HOST_OPERATION(sTDMItem, 1040, getTextLength, int32_t(TDMItem item));
HOST_OPERATION(sTDMItem, 1041, getText, void(TDMItem item, char16_t* buffer, int32_t room));
HOST_OPERATION(sTDMItem, 1042, setMaxTextLength, void(TDMItem item, int32_t count));
HOST_OPERATION(sTDMItem, 1043, selectAllText, void(TDMItem item));
HOST_OPERATION(sTDMItem, 1044, setCaret, void(TDMItem item, int32_t position));
HOST_OPERATION(sTDMItem, 1050, getBoolean, bool(TDMItem item));
HOST_OPERATION(sTDMItem, 1051, setBoolean, void(TDMItem item, bool on));

// Sliders, progress bars and fields have a number. A field shows a number that is set also when it lies outside the
// range. One that the user enters there is brought into the range by a field with arrows or a list, and taken back by
// others.
HOST_OPERATION(sTDMItem, 94, setInteger, void(TDMItem item, int32_t value));
HOST_OPERATION(sTDMItem, 95, getInteger, int32_t(TDMItem item));
HOST_OPERATION(sTDMItem, 98, setFloat, void(TDMItem item, float value));
HOST_OPERATION(sTDMItem, 99, getFloat, float(TDMItem item));
HOST_OPERATION(sTDMItem, 100, setMinimum, void(TDMItem item, int32_t value));
HOST_OPERATION(sTDMItem, 104, setMaximum, void(TDMItem item, int32_t value));
HOST_OPERATION(sTDMItem, 112, setStep, void(TDMItem item, float step));
HOST_OPERATION(sTDMItem, 88, setUnits, void(TDMItem item, TDMUnits units));
HOST_OPERATION(sTDMItem, 116, setDigitsOnly, void(TDMItem item, bool on));

// Static texts have these styles. The fonts are those of the layout language.
inline constexpr int32_t kUnderlined = 0x10;
HOST_OPERATION(sTDMItem, 1070, getFont, int32_t(TDMItem item));
HOST_OPERATION(sTDMItem, 1071, setFont, void(TDMItem item, int32_t font));
HOST_OPERATION(sTDMItem, 1072, setColor, void(TDMItem item, TDMColor color));
HOST_OPERATION(sTDMItem, 1073, setCursor, void(TDMItem item, TDMCursor cursor));
// Shows one of the plug-in's pictures, else one of the viewer's icons.
HOST_OPERATION(sTDMItem, 1074, setPictureByName, void(TDMItem item, const char* name));
}  // namespace TDMItemSuite
