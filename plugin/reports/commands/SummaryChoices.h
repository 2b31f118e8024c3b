// How a summary is to be: the parameters of the command "Summarize" as one value.
#pragma once

#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotLess.h"
#include "plugin/reports/commands/PaperSizes.h"

struct SummaryChoices {
  enum FontSize : int32_t { kSmall = 1, kMedium = 2, kLarge = 3 };

  SummaryChoices();                           // the defaults
  explicit SummaryChoices(HSCabinet params);  // with the default for what is missing
  HSCabinetOwner toParams() const;

  CPDSortBy sortBy = CPDSortBy::kSortByPage;
  CHSPathName outputPath;  // a folder. These two are for a run without a window
  bool saveInOriginalDir = true;
  bool print = false;
  // The layout: the first of these that is set; with none, lines between separate pages.
  bool noDoc = false, useSeqNum = true, twoUp = false;
  bool includeAll = true;  // else those that the filter shows
  bool includeEmptyPages = true;
  int32_t fontSize = kMedium;
  double scale = 1;                     // only for the description of the parameters
  int32_t startPage = 0, endPage = -1;  // -1: to the last one
  PDColorValue assocColor{kColorRGB};
  double assocOpacity = 1;
  PaperSizeRec paper;
};
