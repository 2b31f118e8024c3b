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
inline constexpr HostOperation<&sTDMItem, 1000,
                               TDMItem(TDMDialog dialog, int32_t id, const char* type, const HVRect* bounds,
                                       InitProcedure* init, void* userData, int32_t options)>
    create{"create"};
inline constexpr HostOperation<&sTDMItem, 1001, void(TDMItem item)> destroyItem{"destroyItem"};
inline constexpr HostOperation<&sTDMItem, 22, int32_t(TDMItem item)> getId{"getId"};
// Answers "TDM Text Check Box Type" and the like.
inline constexpr HostOperation<&sTDMItem, 1022, const char*(TDMItem item)> getType{"getType"};
// Answers the window in which the item lies, or null.
inline constexpr HostOperation<&sTDMItem, 1020, TDMDialog(TDMItem item)> getDialog{"getDialog"};
// Answers null for an item of another kind.
inline constexpr HostOperation<&sTDMItem, 1023, TDMList(TDMItem item)> getList{"getList"};
inline constexpr HostOperation<&sTDMItem, 1024, TDMHierarchyList(TDMItem item)> getHierarchyList{"getHierarchyList"};

inline constexpr HostOperation<&sTDMItem, 1010, void(TDMItem item, void (*procedure)(TDMItem, TDMDrawer))> setDrawProc{
    "setDrawProc"};
inline constexpr HostOperation<&sTDMItem, 1011, void(TDMItem item, bool (*procedure)(TDMItem, TDMTracker))>
    setTrackProc{"setTrackProc"};
inline constexpr HostOperation<&sTDMItem, 1012, void(TDMItem item, void (*procedure)(TDMItem, TDMNotifier))>
    setNotifyProc{"setNotifyProc"};
inline constexpr HostOperation<&sTDMItem, 1013, void(TDMItem item, void (*procedure)(TDMItem))> setDestroyProc{
    "setDestroyProc"};
inline constexpr HostOperation<&sTDMItem, 1014, void(TDMItem item, void* data)> setUserData{"setUserData"};
inline constexpr HostOperation<&sTDMItem, 1015, void*(TDMItem item)> getUserData{"getUserData"};
inline constexpr HostOperation<&sTDMItem, 1016, void(TDMItem item, TDMDrawer drawer)> defaultDraw{"defaultDraw"};
// Always answers false: the item handles the key once nobody has used it up.
inline constexpr HostOperation<&sTDMItem, 1017, bool(TDMItem item, TDMTracker tracker)> defaultTrack{"defaultTrack"};
// Passes the notifier on to the dialog, panel or page.
inline constexpr HostOperation<&sTDMItem, 1018, void(TDMItem item, TDMNotifier notifier)> defaultNotify{
    "defaultNotify"};

// The label that stands before the item follows.
inline constexpr HostOperation<&sTDMItem, 35, void(TDMItem item, bool on)> enableItem{"enableItem"};
inline constexpr HostOperation<&sTDMItem, 1030, void(TDMItem item, bool on)> showItem{"showItem"};
inline constexpr HostOperation<&sTDMItem, 1031, void(TDMItem item)> redrawItem{"redrawItem"};
// The bounds are inside the dialog. Bounds that are set last until the next layout.
inline constexpr HostOperation<&sTDMItem, 1032, void(TDMItem item, HVRect* bounds)> getBounds{"getBounds"};
inline constexpr HostOperation<&sTDMItem, 1033, void(TDMItem item, const HVRect* bounds)> setBounds{"setBounds"};
inline constexpr HostOperation<&sTDMItem, 1034, int32_t(TDMItem item)> getLocalWidth{"getLocalWidth"};
// From now on a static text wraps and is as high as its text, or that high. The other items and the dialog follow.
inline constexpr HostOperation<&sTDMItem, 1035, void(TDMItem item, int32_t leastHeight)> fitToText{"fitToText"};

inline constexpr HostOperation<&sTDMItem, 76, void(TDMItem item, const char16_t* text)> setText{"setText"};
inline constexpr HostOperation<&sTDMItem, 1040, int32_t(TDMItem item)> getTextLength{"getTextLength"};
inline constexpr HostOperation<&sTDMItem, 1041, void(TDMItem item, char16_t* buffer, int32_t room)> getText{"getText"};
inline constexpr HostOperation<&sTDMItem, 1042, void(TDMItem item, int32_t count)> setMaxTextLength{"setMaxTextLength"};
inline constexpr HostOperation<&sTDMItem, 1043, void(TDMItem item)> selectAllText{"selectAllText"};
inline constexpr HostOperation<&sTDMItem, 1044, void(TDMItem item, int32_t position)> setCaret{"setCaret"};
inline constexpr HostOperation<&sTDMItem, 1050, bool(TDMItem item)> getBoolean{"getBoolean"};
inline constexpr HostOperation<&sTDMItem, 1051, void(TDMItem item, bool on)> setBoolean{"setBoolean"};

// Sliders, progress bars and fields have a number. A field shows a number that is set also when it lies outside the
// range. One that the user enters there is brought into the range by a field with arrows or a list, and taken back by
// others.
inline constexpr HostOperation<&sTDMItem, 94, void(TDMItem item, int32_t value)> setInteger{"setInteger"};
inline constexpr HostOperation<&sTDMItem, 95, int32_t(TDMItem item)> getInteger{"getInteger"};
inline constexpr HostOperation<&sTDMItem, 98, void(TDMItem item, float value)> setFloat{"setFloat"};
inline constexpr HostOperation<&sTDMItem, 99, float(TDMItem item)> getFloat{"getFloat"};
inline constexpr HostOperation<&sTDMItem, 100, void(TDMItem item, int32_t value)> setMinimum{"setMinimum"};
inline constexpr HostOperation<&sTDMItem, 104, void(TDMItem item, int32_t value)> setMaximum{"setMaximum"};
inline constexpr HostOperation<&sTDMItem, 112, void(TDMItem item, float step)> setStep{"setStep"};
inline constexpr HostOperation<&sTDMItem, 88, void(TDMItem item, TDMUnits units)> setUnits{"setUnits"};
inline constexpr HostOperation<&sTDMItem, 116, void(TDMItem item, bool on)> setDigitsOnly{"setDigitsOnly"};

// Static texts have these styles. The fonts are those of the layout language.
inline constexpr int32_t kUnderlined = 0x10;
inline constexpr HostOperation<&sTDMItem, 1070, int32_t(TDMItem item)> getFont{"getFont"};
inline constexpr HostOperation<&sTDMItem, 1071, void(TDMItem item, int32_t font)> setFont{"setFont"};
inline constexpr HostOperation<&sTDMItem, 1072, void(TDMItem item, TDMColor color)> setColor{"setColor"};
inline constexpr HostOperation<&sTDMItem, 1073, void(TDMItem item, TDMCursor cursor)> setCursor{"setCursor"};
// Shows one of the plug-in's pictures, else one of the viewer's icons.
inline constexpr HostOperation<&sTDMItem, 1074, void(TDMItem item, const char* name)> setPictureByName{
    "setPictureByName"};
}  // namespace TDMItemSuite
