/*
 * Converts between a parameter cabinet and a SummaryChoices value, in both directions. Reading
 * starts from the defaults and replaces only what the cabinet holds; writing puts out the full set
 * of keys. That written set also decides which keys a command keeps, since setParameters removes
 * what the defaults lack, so a new parameter has to be written here to survive.
 */
#include "plugin/reports/commands/SummaryChoices.h"

#include "plugin/platform/unix/LocaleText.h"

namespace {

// The parameters that a cabinet holds as they are.
void forEachPlain(auto& choices, auto visit) {
  // One list of keys serves reading and writing, so a field added here takes part in both;
  // `choices` is const when writing. A field has to be exactly a bool, int32_t or double to bind
  // to one of the read overloads.
  visit("SaveInOriginalDir", choices.saveInOriginalDir);
  visit("Print", choices.print);
  visit("Scale", choices.scale);
  visit("IncludeAll", choices.includeAll);
  visit("IncludeEmptyPages", choices.includeEmptyPages);
  visit("FontSize", choices.fontSize);
  visit("StartPage", choices.startPage);
  visit("EndPage", choices.endPage);
  visit("AssocOpacity", choices.assocOpacity);
  visit("PaperWidth", choices.paper.width);
  visit("PaperHeight", choices.paper.height);
}

// The value passed in doubles as the fallback: a missing key leaves it unchanged.
void read(HSCabinet params, const char* key, bool& value) { value = HSExtra::booleanEntry(params, key, value); }
void read(HSCabinet params, const char* key, int32_t& value) { value = HSExtra::integerEntry(params, key, value); }
void read(HSCabinet params, const char* key, double& value) { value = HSExtra::doubleEntry(params, key, value); }
void write(HSCabinet params, const char* key, bool value) { HSExtra::putBoolean(params, key, value); }
void write(HSCabinet params, const char* key, int32_t value) { HSExtra::putInteger(params, key, value); }
void write(HSCabinet params, const char* key, double value) { HSExtra::putDouble(params, key, value); }

// The parameters have a boolean for each layout. If several are true, the first of these counts; with none, it is
// lines.
SummaryLayout layoutIn(HSCabinet params) {
  if (HSExtra::booleanEntry(params, "NoDoc", false)) return SummaryLayout::kCommentsOnly;
  // Missing counts as true, so an empty cabinet means kNumbers; kLines needs UseSeqNum to be
  // present and false.
  if (HSExtra::booleanEntry(params, "UseSeqNum", true)) return SummaryLayout::kNumbers;
  return HSExtra::booleanEntry(params, "TwoUp", false) ? SummaryLayout::kTwoUp : SummaryLayout::kLines;
}

}  // namespace

SummaryChoices::SummaryChoices() : paper(usesLetterPaper() ? kPaperLetter : kPaperA4) {}

SummaryChoices::SummaryChoices(HSCabinet params) : SummaryChoices() {
  forEachPlain(*this, [params](const char* key, auto& value) { read(params, key, value); });
  layout = layoutIn(params);
  // Drops the name that came with the default sheet, which the sides just read may no longer
  // match.
  paper = {paper.width, paper.height};
  sortBy = CPDSortBy(HSExtra::integerEntry(params, "SortBy", int32_t(sortBy)));
  HSFileSystem system = nullptr;
  if (const HSPath path = HSExtra::pathEntry(params, "OutputPath", &system))
    outputPath = CHSPathName::adopt(path, system);
  if (const HSCabinet color = HSExtra::cabinetEntry(params, "AssocColor"))
    assocColor = HSCab2CAgg(color).toPDColorValueRec();
}

HSCabinetOwner SummaryChoices::toParams() const {
  HSCabinetOwner params(HSExtra::newCabinet());
  HSExtra::putInteger(params.get(), "SortBy", int32_t(sortBy));
  HSExtra::putPath(params.get(), "OutputPath", outputPath.getFileSystem(), outputPath.get());
  forEachPlain(*this, [&](const char* key, auto value) { write(params.get(), key, value); });
  write(params.get(), "NoDoc", layout == SummaryLayout::kCommentsOnly);
  write(params.get(), "UseSeqNum", layout == SummaryLayout::kNumbers);
  write(params.get(), "TwoUp", layout == SummaryLayout::kTwoUp);
  HSExtra::putCabinet(params.get(), "AssocColor", HSCabFromPDColorValue(assocColor).release());
  return params;
}
