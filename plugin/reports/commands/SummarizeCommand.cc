/*
 * Turns the parameters of a command into one call of the script method MQsummarize on the
 * document, and supplies the dialog and the texts that go with these parameters. The steps rebuild
 * a SummaryChoices from the command's cabinet, so that cabinet is the state they share. The work
 * first checks the document, the permission and the page range, then draws the comments where the
 * layout needs their places, and last hands the choices over as positional arguments. What the
 * script answers becomes the status of the command.
 */
#include "plugin/reports/commands/SummarizeCommand.h"

#include "host/api/HavrSupport.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/TypedComments.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/DocumentInfo.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/reports/commands/CTDMCollSumm.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/viewer/HVDocQueries.h"
#include "resources/strings/summaries.h"

namespace {

CHSText localized(StrIDS id) { return miGetZString(id); }

// --- Parameters ------------------------------------------------------------------------------------

// The parameters that fill in what was not given. Whoever gives "TwoUp" and says nothing of numbers gets two pages on a
// sheet.
HSCabinetOwner newDefaults(HSCabinet given) {
  SummaryChoices choices;
  // Needed because layoutIn tests UseSeqNum before TwoUp. With {"TwoUp": true} given, these
  // defaults hold UseSeqNum false, so the completed parameters read back as kTwoUp; the plain
  // defaults would add UseSeqNum true, and kNumbers would win.
  if (HSExtra::booleanEntry(given, "TwoUp", false)) choices.layout = SummaryLayout::kTwoUp;
  return choices.toParams();
}

CHSText describeDestination(const SummaryChoices& choices) {
  if (choices.print) return localized(IDS_SUMMARY_DEST_PRINTER);
  CHSText line = localized(IDS_SUMMARY_DEST_FOLDER_PARAM_DESC);
  // An output path counts only while SaveInOriginalDir is false; with that flag at its default of
  // true, a given path does not show up in the text.
  line.replace("%s", choices.saveInOriginalDir || !choices.outputPath
                         ? localized(IDS_SUMMARY_DEST_SAME)
                         : choices.outputPath.getNewHSText(CHSPathName::kDisplay));
  return line;
}

CAgg describe(HSCabinet params) {
  const SummaryChoices choices(params);
  CAgg lines = CAgg::Map{{"1", CAgg(CPDAnnotLess(choices.sortBy, false).getDesc()).toCHSText()},
                         {"2", describeDestination(choices)},
                         {"3", localized(choices.scale == 1  ? IDS_SUMMARY_FONTSIZE_NORMAL
                                         : choices.scale > 1 ? IDS_SUMMARY_FONTSIZE_LARGE
                                                             : IDS_SUMMARY_FONTSIZE_SMALL)}};
  if (choices.layout == SummaryLayout::kCommentsOnly) return lines;
  // These two lines tell the layouts apart: kNumbers gives numbers and separate pages, kLines
  // gives lines and separate pages, kTwoUp gives lines and two up.
  lines["4"] = localized(choices.layout == SummaryLayout::kNumbers ? IDS_SUMMARY_USE_SEQ_NUM : IDS_SUMMARY_DRAW_LINES);
  lines["5"] = localized(choices.layout == SummaryLayout::kTwoUp ? IDS_SUMMARY_TWO_UP : IDS_SUMMARY_SEP_PAGES);
  return lines;
}

HSCabinetOwner describeValues() {
  CAgg orders = CAgg::Map();
  for (const auto& [name, order] : CPDAnnotLess::getUINames())
    orders[std::to_string(int(order))] = CAgg(name).toCHSText();
  const CAgg sizes = CAgg::Map{{"1", localized(IDS_SUMMARY_FONTSIZE_SMALL)},
                               {"2", localized(IDS_SUMMARY_FONTSIZE_NORMAL)},
                               {"3", localized(IDS_SUMMARY_FONTSIZE_LARGE)}};
  const CAgg side = CAgg::Map{{"Kind", "Points"}, {"Least", 200.0}, {"Most", 14400.0}};
  return CAgg2HSCab(CAgg::Map{{"SortBy", CAgg::Map{{"Choices", orders}}},
                              {"FontSize", CAgg::Map{{"Choices", sizes}}},
                              {"OutputPath", CAgg::Map{{"Kind", "Folder"}}},
                              {"AssocColor", CAgg::Map{{"Kind", "Color"}}},
                              {"AssocOpacity", CAgg::Map{{"Least", 0.0}, {"Most", 1.0}}},
                              {"StartPage", CAgg::Map{{"Least", 0.0}}},
                              {"EndPage", CAgg::Map{{"Least", -1.0}}},
                              {"PaperWidth", side},
                              {"PaperHeight", side}});
}

HVCommandStatus showDialog(HVCommand command) {
  SummaryChoices choices(MarqelCommandParams(command));
  const HVDoc shown = HavrView::documentOfCommand(command);
  const bool offersFolder = !shown && !choices.print && HavrView::commandInterfacePolicy(command) <= kCommandSilent;
  // The dialog edits a local copy, so cancelling leaves the command's parameters as they were.
  if (!uiDoSummTDMDialog(choices, shown, HavrView::modelDocumentOfCommand(command), offersFolder))
    return kCommandCancelled;
  HavrView::setCommandParameters(command, choices.toParams().get());
  return kCommandReady;
}

// --- Work ------------------------------------------------------------------------------------------

CHSText titleOf(CPDDoc document) {
  CHSText title = documentInfoTitle(document);
  // An untitled document without a file keeps the empty title.
  if (title.isEmpty() && document.getFile()) title = CHSPathName(document.getFile()).getFilename();
  return title;
}

// "Report.PDF" gives "Report.summ.pdf", "scan.tif" gives "scan.tif.summ.pdf".
CHSPathName outputPathFor(CPDDoc document, const SummaryChoices& choices) {
  // Without a file there is neither a folder nor a name to derive from; the empty path reaches the
  // script as undefined.
  if (!document.getFile()) return {};
  const CHSPathName source(document.getFile());
  CHSPathName path = !choices.saveInOriginalDir && choices.outputPath ? choices.outputPath : source.getParent();
  const std::string name = source.isPDF(false) ? source.getBaseName() : source.getFilename();
  if (path) path.appendFile(std::string_view(name + ".summ.pdf"));
  return path;
}

// The script's arguments behind the document, which comes first. What is void is undefined for the script.
CAgg::Vector argumentsFor(CPDDoc document, const SummaryChoices& choices, const CHSPathName& path) {
  // Arguments are positional, so one that does not apply must still hold its place with a void
  // value. A flag made this way is true or undefined, never false.
  const auto when = [](bool isGiven, CAgg value = true) { return isGiven ? value : CAgg(); };
  // Small gives 0.75 * 0.75 = 0.5625 and medium 0.75; for large the argument is left undefined
  // below.
  const double scale = choices.fontSize == SummaryChoices::kSmall ? 0.75 * 0.75 : 0.75;      // large is 1
  const HSAtom system = path ? HavrSupport::fileSystemName(path.getFileSystem()) : kNoAtom;  // the local one has none
  // The order has to match what the script expects. For kLines the three layout flags all stay
  // undefined, and that alone tells it from the other layouts. The page numbers go as chosen, so
  // an end of -1 reaches the script unresolved.
  return {titleOf(document),
          int32_t(choices.sortBy),
          false,  // not reversed
          when(bool(path), path.getNewHSText(CHSPathName::kDisplay)),
          system != kNoAtom ? CAgg(system) : CAgg(),
          when(choices.print),
          when(choices.layout == SummaryLayout::kTwoUp),
          when(choices.layout == SummaryLayout::kNumbers),
          when(choices.fontSize != SummaryChoices::kLarge, scale),
          when(choices.layout == SummaryLayout::kCommentsOnly),
          when(choices.includeAll, int32_t(CPDFilterCategory::kFilterAll)),
          toDouble(choices.paper.width),
          toDouble(choices.paper.height),
          choices.includeEmptyPages,
          choices.startPage,
          choices.endPage,
          choices.assocColor,
          choices.assocOpacity};
}

// Lines and numbers begin at what a comment covers. Where no program has drawn it yet, that is known only afterwards.
// Answers false when the person has stopped it.
bool drawComments(CPDDoc document, int32_t first, int32_t last) {
  HavrViewUserInterface::LongWork work(HavrView::documentShowing(document), "Summarizing the comments");
  for (int32_t page = first; page <= last; ++page) {
    if (!work.goesOn(0, 0)) return false;
    gCPDAnnotFactory->drawPage(document, page);
  }
  return true;
}

HVCommandStatus work(HVCommand command) {
  const CPDDoc document = HavrView::modelDocumentOfCommand(command);
  if (!document.isValid()) return MarqelCommandFails(command, kErrorDocumentGone, localized(IDS_COMMAND_NO_DOCUMENT));
  if (!MarqelDocAllowsSummarize(document))
    return MarqelCommandFails(command, PDModel::kErrorImportForbidden, localized(IDS_SUMMARY_NOT_PERMITTED));
  HavrViewUserInterface::endTyping(document);
  const SummaryChoices choices(MarqelCommandParams(command));
  // The end becomes an inclusive index within the document: of 10 pages, -1 and 20 both give 9,
  // and 4 stays 4. A start of 10 then lies past the last page and fails; so does a start of 0 in a
  // document with no pages, where last is -1.
  const int32_t end = document.getNumPages() - 1, last = choices.endPage < 0 ? end : std::min(choices.endPage, end);
  if (choices.startPage > last) return MarqelCommandFails(command, kErrorBadParameter, localized(IDS_SUMMARY_NO_PAGES));
  // Comments alone need no places on the page, so that layout skips this pass. A stop here ends
  // the command before the script is called.
  if (choices.layout != SummaryLayout::kCommentsOnly && !drawComments(document, std::max(choices.startPage, 0), last))
    return kCommandCancelled;
  // Only a document without a window gets an output path; for a shown one the script receives
  // undefined.
  const CHSPathName path = HavrView::documentOfCommand(command) ? CHSPathName() : outputPathFor(document, choices);

  QSObject target = QSHFT::documentObject(document);
  QSContext context = QSHFT::contextOfObject(target);
  // Declared ahead of the arguments and the result, so it is destroyed after them.
  const ScriptBracket bracket(context);
  const ScriptArguments arguments(context, {QSHFT::newObjectValue(target, kEngineOwns)});
  for (CAgg& argument : argumentsFor(document, choices, path)) {
    QSValue value = QSHFT::newValue(context, kEngineOwns);
    CAggToQSVal(value, argument);
    QSHFT::addArgument(arguments, value);
  }
  const ScriptValue isMade(context);
  // A failed call reports the script's error text, while a call that succeeds but answers false
  // counts as cancelled.
  if (!QSHFT::callMethod(target, "MQsummarize", arguments, isMade))
    return MarqelCommandFails(command, kErrorGeneric, takeScriptError(context));
  return QSHFT::valueToBoolean(isMade) ? kCommandDone : kCommandCancelled;
}

}  // namespace

// Resetting or cancelling the command puts Print back to false, so one printed summary does not
// make later runs print.
const MarqelCommand kSummarizeCommand{.name = "Summarize",
                                      .title = IDS_TITLE_SUMMBATCH,
                                      .work = &work,
                                      .newDefaults = &newDefaults,
                                      .describe = &describe,
                                      .describeValues = &describeValues,
                                      .showDialog = &showDialog,
                                      .reset = [](HSCabinet params) { HSExtra::putBoolean(params, "Print", false); }};

void MarqelSummarize(bool prints) {
  const HVCommand command = HavrView::globalCommand(Core::atomFromText(kSummarizeCommand.name));
  if (!command) return;
  const HSCabinetOwner params(HSExtra::newCabinet());
  // Starting from the command's present parameters keeps the earlier choices; only the two entries
  // below are replaced. Print is written even when false, since an earlier true may still be
  // stored.
  HavrView::commandParameters(command, params.get());
  HSExtra::putInteger(params.get(), "UIPolicy", kCommandInteractive);
  HSExtra::putBoolean(params.get(), "Print", prints);
  HavrView::setCommandParameters(command, params.get());
  HavrView::executeCommand(command);  // raises while it works for another document
}
