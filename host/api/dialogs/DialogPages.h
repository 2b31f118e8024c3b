// Additions for the dialogs of scripts: a warning that stays in sight, and pages.
#pragma once

#include "host/api/dialogs/TDMDialogSuite.h"

// The label of this id cannot be scrolled away or hidden by a background, and the frame of its window always closes it.
inline constexpr int32_t kTDMWarningItem = itemId("____");

namespace TDMDialogSuite {
// Each dialog gets the other's items with all their state, its margins and background, its first focus and tab order.
HOST_OPERATION(sTDMDialog, 1100, exchangeContents, void(TDMDialog dialog, TDMDialog other));
}  // namespace TDMDialogSuite
