// Helps a person to find all that should be redacted.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"

namespace HavrView {

// Opens a dialog that finds a phrase on all pages, and marks the chosen places through the table "COMMENTS".
HOST_OPERATION(gHavrViewHFT, 1033, searchAndRedact, void(HVDoc document));
// True on a character of the page, and on the blank between two words. The point is in device space.
HOST_OPERATION(gHavrViewHFT, 1050, textIsAtPoint, bool(HVPageView pageView, int32_t x, int32_t y));
// Opens a dialog that lists what the file holds besides its pages, and removes the chosen kinds for good.
HOST_OPERATION(gHavrViewHFT, 1410, examineHiddenInformation, void(HVDoc document));

}  // namespace HavrView

namespace PDModel {

// Answers what has to be marked so that all of the selection goes: in a scan, where nobody knows which letter stands
// where, whole words. The caller ends the new selection with destroyTextSelection.
HOST_OPERATION(gPDModelHFT, 1940, newSelectionToRedact, PDTextSelect(PDTextSelect selection));

// Comments keep icons and stamps under names in the document. This removes those that no comment shows.
HOST_OPERATION(gPDModelHFT, 1317, removeUnusedAppearances, void(PDDoc document));

}  // namespace PDModel
