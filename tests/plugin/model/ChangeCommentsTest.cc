/*
 * Runs ChangeComments() over 300 squares in a driven window, once stopped on the way and once to
 * its end. The stopped run must leave the comments, the modified mark and the undo history as they
 * were, while the finished run is a single step.
 */
#include <algorithm>

#include "host/api/viewer/LongWork.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/window/LongWork.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/ChangeComments.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"

namespace {

class ChangeCommentsTest : public WindowDriver {
 protected:
  int countPale() const {
    return int(std::ranges::count_if(gCPDAnnotFactory->getAnnotVector(model),
                                     [](const CPDAnnot* annot) { return annot->getParam(opacity_K).todouble() < 1; }));
  }
};

TEST_F(ChangeCommentsTest, manyAreOneStepWhichCanBeStopped) {
  viewer::gUnnoticedWork = {};
  constexpr int kCount = 300;
  open({{}, {}, {}, std::vector<std::string>(kCount, "/Subtype /Square /F 4 /Rect [100 600 200 700] /IC [1 0 0]")});
  CAnnotScannerSyncScanPDDoc(model);
  std::vector<PDAnnot> comments;
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(model)) comments.push_back(annot->getAnnot());
  ASSERT_EQ(comments.size(), kCount);
  int stopAfter = 100;
  const auto change = [&] {
    run([&] {
      ChangeComments(model, comments, [&](CPDAnnot& annot) {
        annot.setParam(opacity_K, 0.5, kUserEdit);
        // Just the 100th call reaches zero. The second run counts on from 0 to -300 and is never
        // stopped.
        if (--stopAfter == 0) viewer::stopLongWorkFirst(document, {});
      });
    });
    ASSERT_TRUE(waitFor([] { return !HavrViewUserInterface::isAtWork({}); }));
  };
  change();
  // Zero shows that no comment was handed out after the stop; one more would have made it -1.
  EXPECT_EQ(stopAfter, 0) << "it went on";
  EXPECT_EQ(countPale(), 0);
  EXPECT_FALSE(isModified());
  EXPECT_FALSE(viewer::UndoHistory::of(document).canUndo());

  change();
  EXPECT_EQ(countPale(), kCount);
  choose({"Edit", "Undo Multiple Changes"});
  EXPECT_EQ(countPale(), 0);
}

}  // namespace
