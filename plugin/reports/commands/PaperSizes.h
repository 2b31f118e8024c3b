// The sheets that a summary can be made for.
#pragma once

#include "host/api/HostTypes.h"
#include "resources/StrIDS.h"
#include "resources/strings/summaries.h"

// A sheet in fixed-point numbers, counted in points of 1/72 inch: Letter is 8.5 by 11 inches, thus
// 612 by 792.
struct PaperSizeRec {
  HSFixed width, height;
  // A record built from bare sides, as SummaryChoices does when it reads parameters, keeps this -1
  // even if its sides equal those of a sheet in the table.
  StrIDS name{-1};  // -1: not from the table

  // Takes whole points and scales them here; a width of 612 is stored as 612 * kFixedOne.
  static constexpr PaperSizeRec of(int32_t width, int32_t height, StrIDS name) {
    return {width * kFixedOne, height * kFixedOne, name};
  }
};

// All of them, in the order of the dialog.
inline constexpr PaperSizeRec gSummPaperSizes[] = {
    PaperSizeRec::of(792, 1224, IDS_PAPERSIZE_11x17),    PaperSizeRec::of(842, 1190, IDS_PAPERSIZE_A3),
    PaperSizeRec::of(595, 842, IDS_PAPERSIZE_A4),        PaperSizeRec::of(420, 595, IDS_PAPERSIZE_A5),
    PaperSizeRec::of(515, 728, IDS_PAPERSIZE_B5JIS),     PaperSizeRec::of(728, 1031, IDS_PAPERSIZE_B4JIS),
    PaperSizeRec::of(522, 756, IDS_PAPERSIZE_EXECUTIVE), PaperSizeRec::of(612, 1008, IDS_PAPERSIZE_LEGAL),
    PaperSizeRec::of(612, 792, IDS_PAPERSIZE_LETTER),    PaperSizeRec::of(1224, 792, IDS_PAPERSIZE_TABLOID),
    PaperSizeRec::of(1224, 1584, IDS_PAPERSIZE_ANSI_C),  PaperSizeRec::of(1584, 2448, IDS_PAPERSIZE_ANSI_D),
    PaperSizeRec::of(2448, 3168, IDS_PAPERSIZE_ANSI_E),  PaperSizeRec::of(2016, 2880, IDS_PAPERSIZE_ANSI_F),
    PaperSizeRec::of(648, 864, IDS_PAPERSIZE_ARCH_A),    PaperSizeRec::of(864, 1296, IDS_PAPERSIZE_ARCH_B),
    PaperSizeRec::of(1296, 1728, IDS_PAPERSIZE_ARCH_C),  PaperSizeRec::of(1728, 2592, IDS_PAPERSIZE_ARCH_D),
    PaperSizeRec::of(2592, 3456, IDS_PAPERSIZE_ARCH_E),  PaperSizeRec::of(2160, 3024, IDS_PAPERSIZE_ARCH_E1),
    PaperSizeRec::of(1872, 2736, IDS_PAPERSIZE_ARCH_E2), PaperSizeRec::of(1944, 2808, IDS_PAPERSIZE_ARCH_E3),
    PaperSizeRec::of(499, 709, IDS_PAPERSIZE_B5ISO),     PaperSizeRec::of(709, 1001, IDS_PAPERSIZE_B4ISO),
    PaperSizeRec::of(1417, 2004, IDS_PAPERSIZE_B2ISO),   PaperSizeRec::of(2004, 2835, IDS_PAPERSIZE_B1ISO),
    PaperSizeRec::of(1032, 1460, IDS_PAPERSIZE_B3JIS),   PaperSizeRec::of(1460, 2064, IDS_PAPERSIZE_B2JIS),
    PaperSizeRec::of(2064, 2920, IDS_PAPERSIZE_B1JIS),   PaperSizeRec::of(2920, 4127, IDS_PAPERSIZE_B0JIS),
};
// Both are picked by position: counting from 0, A4 is entry 2 and Letter entry 8. Inserting or
// moving a row ahead of them would silently change the default sheet, so these indices have to be
// adjusted along with the table.
inline constexpr PaperSizeRec kPaperA4 = gSummPaperSizes[2], kPaperLetter = gSummPaperSizes[8];
