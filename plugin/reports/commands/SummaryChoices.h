// How a summary is to be: the parameters of the command "Summarize" as one value.
#pragma once

#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotLess.h"
#include "plugin/reports/commands/PaperSizes.h"

// What a page of the summary shows beside the comments, and what leads from them to their places.
enum class SummaryLayout {
  kCommentsOnly,
  kNumbers,  // numbers; document and comments have pages of their own
  kLines,    // lines, from a page of the document to the facing page of comments
  kTwoUp     // lines, with both pages on one sheet
};

struct SummaryChoices {
  enum FontSize : int32_t { kSmall = 1, kMedium = 2, kLarge = 3 };

  SummaryChoices();                           // the defaults
  explicit SummaryChoices(HSCabinet params);  // with the default for what is missing
  HSCabinetOwner toParams() const;

  CPDSortBy sortBy = CPDSortBy::kSortByPage;
  CHSPathName outputPath;  // a folder. These two are for a run without a window
  bool saveInOriginalDir = true;
  bool print = false;
  SummaryLayout layout = SummaryLayout::kNumbers;
  bool includeAll = true;  // else those that the filter shows
  bool includeEmptyPages = true;
  int32_t fontSize = kMedium;
  double scale = 1;                     // only for the description of the parameters
  int32_t startPage = 0, endPage = -1;  // -1: to the last one
  PDColorValue assocColor{kColorRGB};
  double assocOpacity = 1;
  PaperSizeRec paper;
};
