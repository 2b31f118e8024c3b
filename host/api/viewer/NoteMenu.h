// The context menu of a pop-up note, to which plug-ins add with HavrView::registerContextMenuProcedure.
#pragma once

#include "host/api/HavrView.h"

inline constexpr const char* kNoteMenuName = "HVTextAnnotPopupMenu";

namespace HavrView {
// Answers the comment whose note's menu is being built; null at other times.
HOST_OPERATION(gHavrViewHFT, 1107, annotationOfPopupMenu, PDAnnot());
}  // namespace HavrView
