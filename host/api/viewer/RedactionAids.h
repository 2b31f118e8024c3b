// Helps a person to find all that should be redacted.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"

namespace HavrView {

// Opens a dialog that finds a phrase on all pages, and marks the chosen places through the table "COMMENTS".
inline constexpr HostOperation<&gHavrViewHFT, 1033, void(HVDoc document)> searchAndRedact{"searchAndRedact"};
// True on a character of the page, and on the blank between two words. The point is in device space.
inline constexpr HostOperation<&gHavrViewHFT, 1050, bool(HVPageView pageView, int32_t x, int32_t y)> textIsAtPoint{
    "textIsAtPoint"};
// Opens a dialog that lists what the file holds besides its pages, and removes the chosen kinds for good.
inline constexpr HostOperation<&gHavrViewHFT, 1410, void(HVDoc document)> examineHiddenInformation{
    "examineHiddenInformation"};

}  // namespace HavrView

namespace PDModel {

// Answers what has to be marked so that all of the selection goes: in a scan, where nobody knows which letter stands
// where, whole words. The caller ends the new selection with destroyTextSelection.
inline constexpr HostOperation<&gPDModelHFT, 1940, PDTextSelect(PDTextSelect selection)> newSelectionToRedact{
    "newSelectionToRedact"};

// Comments keep icons and stamps under names in the document. This removes those that no comment shows.
inline constexpr HostOperation<&gPDModelHFT, 1317, void(PDDoc document)> removeUnusedAppearances{
    "removeUnusedAppearances"};

}  // namespace PDModel
