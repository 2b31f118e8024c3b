#include "host/api/viewer/Commands.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/reports/commands/CTDMCollSumm.h"
#include "tests/plugin/reports/Reviewed.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

class SummaryWindowTest : public WindowDriver {
 protected:
  // Answers the text of the summary in front, which is closed afterwards.
  std::string takeSummary() {
    EXPECT_TRUE(waitFor([this] { return viewer::activeDocument() != document; }));
    const HVDoc summary = viewer::activeDocument();
    EXPECT_TRUE(viewer::shownOf(summary).isModified() && !viewer::shownOf(summary).hasFile());
    takePicture("summary-window");
    const std::string file = viewer::temporaryPlatformPath("pdf");
    CPDDoc(HavrView::modelDocumentOf(summary)).save(CHSPathName::fromPlatformPath(file), kSaveFull | kSaveCopy);
    viewer::closeShown(summary);
    settle();
    return commentsIn(file);
  }
  void retype(const char* id, const char* text) {
    click(item(id));
    press("ctrl+a");
    type(text);
  }
};

TEST_F(SummaryWindowTest, eachLayoutIsChosenWithTheMouse) {
  open(reviewedPaper());
  const struct {
    const char *radio, *expected;
    bool hasLines;
  } cases[] = {{"llns", "|zoe reply deeper ann ||bob |||", true},
               {"l2up", "zoe reply deeper ann |bob ||", true},
               {"nums", "|zoe reply deeper ann ||bob |||", false},
               {"nodc", "zoe reply deeper ann bob |", false}};
  for (const auto& [radio, expected, hasLines] : cases) {
    choose({"Comments", "Summarize Comments..."});
    click(item(radio));
    EXPECT_EQ(shows("Connector Line:"), hasLines) << radio;
    EXPECT_FALSE(shows("Save In:"));
    takePicture(std::string("summarize-") + radio);
    click("Create PDF Comment Summary");
    EXPECT_EQ(takeSummary(), expected) << radio;
  }
  EXPECT_FALSE(isModified());

  gCPDAnnotFilter->getSettings(model)[Filter_K][Author_K] = CAgg::Map{{"Ann", true}, {"Bob", true}};
  gCPDAnnotFilter->setSimpleFilter(model);
  choose({"Comments", "Summarize Comments..."});
  click(item("sshw"));
  click("Create PDF Comment Summary");
  EXPECT_EQ(takeSummary(), "ann bob |") << "the layout is remembered, and Zoe's thread is left out";

  gCPDAnnotFilter->clearRules(model);
  gCPDAnnotFactory->fromPDAnnot(1, annotation(1, 0))->setParam(hidden_K, true, kUserEdit);
  choose({"Comments", "Summarize Comments..."});
  click("Create PDF Comment Summary");
  EXPECT_EQ(takeSummary(), "zoe reply deeper ann |");
}

TEST_F(SummaryWindowTest, nothingIsTakenOverBeforeAllIsRight) {
  open(reviewedPaper());
  SummaryChoices choices;
  choices.layout = SummaryLayout::kLines;
  choices.startPage = 12;
  bool isAccepted = false;
  run([&] { isAccepted = uiDoSummTDMDialog(choices, {}, model, true); });
  EXPECT_EQ(textOf(item("pstt")), "3");
  click(item("dtyp"));
  choose({"Selected folder"});
  viewer::answerNextAlert(1);
  click("Create PDF Comment Summary");
  viewer::answerNextFileDialog({"/tmp"});
  click("Browse...");
  retype("asot", "40");
  retype("pend", "2");
  viewer::answerNextAlert(1);
  click("Create PDF Comment Summary");
  EXPECT_EQ(viewer::takeAlertLog(), (std::vector<std::string>{"Select a folder for the Summary",
                                                              "Page range start must be less than page range end"}));
  EXPECT_FALSE(choices.outputPath);
  EXPECT_EQ(choices.assocOpacity, 0.4);
  takePicture("summarize-folder");
  retype("pstt", "2");
  click("Create PDF Comment Summary");
  ASSERT_TRUE(isAccepted);
  EXPECT_EQ(choices.outputPath.platformPath(), "/tmp");
  EXPECT_EQ(std::tuple(choices.saveInOriginalDir, choices.startPage, choices.endPage), std::tuple(false, 1, 1));
}

TEST_F(SummaryWindowTest, escapeStopsTheWork) {
  open({std::vector<std::string>(1500, "/Subtype /Square /Rect [100 600 200 700] /Contents (text)")});
  choose({"Comments", "Summarize Comments..."});
  click("Create PDF Comment Summary");
  EXPECT_TRUE(shows("Summarizing the comments (Esc stops it)"));
  press("Escape");
  EXPECT_FALSE(shows("Summarizing the comments (Esc stops it)"));
  EXPECT_EQ(HavrView::documentCount(), 1);
  EXPECT_TRUE(viewer::takeAlertLog().empty());
}

TEST_F(SummaryWindowTest, deleteAllTellsHowManyAndIsOneStep) {
  const std::string square = "/Subtype /Square /Rect [100 600 200 700]";
  open({{square, square + " /F 128", "/Subtype /Text /F 2 /IRT A1 /StateModel (Marked) /State (Marked)"}, {square}});
  viewer::answerNextAlert(1);
  EXPECT_EQ(HavrView::executeCommand(HavrView::globalCommand(Core::atomFromText("DeleteAll"))), kCommandDone);
  EXPECT_EQ(viewer::takeAlertLog(), std::vector<std::string>{"2 comment(s) were deleted."});
  EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(model).size(), 1u);
  press("ctrl+z");
  EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(model).size(), 4u);
}

TEST_F(SummaryWindowTest, commandsDescribeThemselvesAndFailWithoutADocument) {
  const HVCommand command = HavrView::globalCommand(Core::atomFromText("Summarize"));
  const HSCabinetOwner properties(HSExtra::newCabinet());
  HavrView::commandHandler(HavrView::commandName(command))->getProperties(command, properties.get());
  EXPECT_EQ(HSExtra::countEntries(properties.get()), 7);
  std::string lines;
  for (const char* key : {"1", "2", "3", "4"})
    lines += CHSText(HSExtra::textEntry(HSExtra::cabinetEntry(properties.get(), "ParamsDesc"), key)).utf8() + "|";
  EXPECT_EQ(lines, "Sort By: Page|Save In: Same folder as original|Medium|Use sequence numbers|");

  viewer::answerNextAlert(1);
  EXPECT_EQ(HavrView::executeCommand(HavrView::globalCommand(Core::atomFromText("DeleteAll"))), kCommandFailed);
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
}

}  // namespace
