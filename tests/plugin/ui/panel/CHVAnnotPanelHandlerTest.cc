// The comments list without a window: which rows it has, in which order, and how it follows the document.
#include <random>

#include "host/core/IdleCalls.h"
#include "host/view/panels/Panel.h"
#include "host/view/panels/Panels.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "tests/fixtures/ReviewText.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"

namespace {

using enum SortType;
using Direction = CHVAnnotPanelHandler::SelectionDir;

// Writes small review documents, opens each with the comments panel shown but without a window,
// and compares the list, written out as one string, with the expected text. A test fills a
// ReviewText, passes it to open, then changes comments, filter, sorting or selection and asks rows
// again. The helpers share document and list, which openUnread sets, so that has to come first.
// Some changes reach the list at once, others only in idle work; for these finishIdleWork has to
// run before rows is compared.
class CHVAnnotPanelHandlerTest : public WithPlugin {
 protected:
  void open(const ReviewText& review) {
    openUnread(review);
    finishIdleWork();
  }
  // Leaves the list as it is right after showing, when pages may still be unread. A test may call
  // it a second time: emplace destroys the former document before it opens the new one.
  void openUnread(const ReviewText& review) {
    const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, review.file());
    document.emplace(path);
    // The document is open by now, so a test that fails later leaves no file behind.
    std::remove(path.c_str());
    HavrViewUserInterface::showPanel(document->shown(), AnnotManager_K);
    // Fetched anew for each document, so that a second call does not leave the pointer on the list
    // of the first.
    list = CHVAnnotPanelHandler::getCHVAnnotPanelHandler(document->shown());
  }
  // A test may have failed before it had a document. Otherwise the panel is hidden here, while the
  // document still exists; the members are destroyed only afterwards.
  void TearDown() override {
    if (document) HavrViewUserInterface::hidePanel(document->shown(), AnnotManager_K);
  }

  void finishIdleWork() const {
    CAnnotScannerSyncScanPDDoc(*document);
    // The old text comes back by value, while before is read by reference and so already holds the
    // new rows. If the rows are "A" throughout, the first comparison is "" with "A" and runs idle
    // work, the second is "A" with "A" and ends the loop.
    for (std::string before; std::exchange(before, rows()) != before;) viewer::runIdleWork();
    // One more round for work that changes no text in the rows, and for a list whose text was
    // empty from the start, where the loop does not run at all.
    viewer::runIdleWork();
  }

  // Children stand in brackets: round ones when their row is open, square ones when it is closed. "*" is selected.
  std::string rows() const {
    // brackets holds the closing brackets still owed, the innermost last. Its length is the number
    // of rows around the present place.
    std::string all, brackets;
    // Leaves as many brackets open as the coming row has ancestors. In "Page 1(left(first(deeper"
    // three are owed; "second" has depth 2, so one is closed before it.
    const auto closeTo = [&](int32_t depth) {
      for (; std::ssize(brackets) > depth; brackets.pop_back()) all += brackets.back();
    };
    list->forEachRowBelow(nullptr, [&](CHVPanelItem& row) {
      closeTo(row.depth());
      // A space separates siblings; the first child follows its bracket directly.
      if (!all.empty() && all.back() != '(' && all.back() != '[') all += " ";
      // Rows without an annotation, such as page headers, give the text of column 0. A null text
      // counts as empty.
      const char* const text = row.getData() ? nullptr : list->getItemText(row.item(), 0);
      all += row.getData() ? row.getData()->getParam(contents_K).toEStr().utf8() : text ? text : "";
      if (row.isSelected()) all += "*";
      // A row without children gets no brackets, so the string does not tell whether such a row is
      // open.
      if (!row.firstChild()) return;
      all += row.isOpen() ? '(' : '[';
      brackets += row.isOpen() ? ')' : ']';
    });
    closeTo(0);
    return all;
  }

  // Compares the whole text and takes the first match, so a text that is asked for has to be
  // unique in its document.
  CPDAnnot* comment(const std::string& text) const {
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(*document))
      if (annot->getParam(contents_K).toEStr() == CEStr(text)) return annot;
    ADD_FAILURE() << "no comment says " << text;
    return nullptr;
  }
  // The row is found through the annotation and dereferenced unchecked, so this is only for
  // comments that have a row at that moment.
  CHVPanelItem& row(const std::string& text) const { return *CHVPanelItem::of(comment(text)); }
  // Chooses in the panel directly, as there is no window to click in.
  void click(const CHVPanelItem& row, viewer::Panel::Choice choice = viewer::Panel::Choice::kAlone) const {
    viewer::shownPanelOf(document->shown())->choose(row.item(), choice);
  }

  std::optional<ShownComments> document;
  CHVAnnotPanelHandler* list = nullptr;
};

TEST_F(CHVAnnotPanelHandlerTest, listsThreadsAndStatesByPageAndPlace) {
  ReviewText review(3);
  // Added first but on the last page, so the order in the file cannot explain its place. Pages
  // count from 0 here and from 1 in the headers; the page between has no comment and gets no
  // header.
  review.note(2, 500, "Ann", "last");
  const int low = review.note(0, 100, "Ann", "low");
  const int left = review.note(0, 700, "Ann", "left");
  // Its top edge at 700 is as high as that of "left", so the horizontal place decides between
  // them.
  review.note(0, 0, "Ann", "right", "/Rect [300 680 320 700]");
  // The rectangle reaches up to 750, above the others, but the line itself only to 400. Its row
  // comes after those at 700 and before the one at 100, so the rectangle does not decide.
  review.note(0, 0, "Ann", "line", "/Subtype /Line /L [10 10 50 400] /Rect [0 0 60 750]");
  review.note(0, 600, "Ann", "hidden", "/F 2");
  // A member of a group is no answer: it gets no row under "left" and is missing from the counts
  // below.
  review.reply(left, "Ann", "member", "/RT /Group");
  review.reply(review.reply(left, "Bob", "first"), "Ann", "deeper");
  review.reply(left, "Bob", "second");
  // The second state answers the first and is by the same person, so only Accepted gets a row.
  review.state(review.state(left, "Bob", "Rejected"), "Bob", "Accepted");
  // Two persons have judged here, so a "Status" row gathers both states, the later one first.
  review.state(review.state(low, "Ann", "Cancelled"), "Bob", "Completed");
  // Neither a checkmark nor a state of an unknown model gets a row.
  review.state(low, "Ann", "Marked", "Marked");
  review.state(low, "Ann", "Odd", "Unknown");
  open(review);
  EXPECT_EQ(rows(),
            "Page 1(left(Accepted first(deeper) second) right line low(Status(Completed Cancelled))) Page 3(last)");
  // The three replies are "first", "deeper" and "second": those at every depth count, not just the
  // direct ones.
  const CHVAnnotPanelHandler::Counts below = list->classifyChildren(&row("left"));
  EXPECT_EQ(std::tuple(below.comments, below.replies, below.states), std::tuple(0, 3, 1));
  EXPECT_FALSE(document->isModified());
}

// In a review the replies of others stay where they are when a comment goes to another page.
TEST_F(CHVAnnotPanelHandlerTest, whatAnswersACommentOnAnotherPageIsListed) {
  // Makes every document an open review in which only comments by "Ann" are one's own.
  struct Review : CHVReviewRules {
    bool isOpenForCollab(HVDoc) const override { return true; }
    bool ownAnnots(HVDoc, const std::vector<CPDAnnot*>& annots) const override {
      return std::ranges::all_of(annots, [](CPDAnnot* annot) { return annot->getParam(author_K).toEStr() == "Ann"; });
    }
  } rules;
  ReviewText review(2);
  review.reply(review.reply(review.note(0, 700, "Ann", "note"), "Bob", "answer"), "Ann", "thanks");
  open(review);
  EXPECT_EQ(rows(), "Page 1(note(answer(thanks)))");
  // The rules are global, while the replacement lives on this test's stack. The usual ones have to
  // be back before the test ends, or the pointer would outlive its object.
  CHVReviewRules* const usual = gCHVReviewRules;
  CHVReviewRulesReplace(&rules);
  // Only the note goes to the other page. The answer by "Bob" stays and becomes a comment of its
  // own there, with "thanks" still below it.
  comment("note")->setParam(page_K, 1, kUserEdit);
  finishIdleWork();
  EXPECT_EQ(rows(), "Page 1(answer(thanks)) Page 2(note)");
  CHVReviewRulesReplace(usual);
}

// An import there may take minutes.
TEST_F(CHVAnnotPanelHandlerTest, waitsForNoStepInAnotherDocument) {
  ReviewText review(1);
  review.note(0, 700, "Ann", "first");
  open(review);
  const ShownComments other{{}};
  const auto add = [&](const char* text) {
    gCPDAnnotFactory->newAnnot(*document, CAgg::HSAtomMap{{type_K, Text_K}, {page_K, 0}, {contents_K, text}}, kNoTrace);
  };
  // Stays open until the test ends, so the list has to take up "second" while a step is under way
  // in the other document.
  const CPDUndoableBlock elsewhere(other);
  add("second");
  EXPECT_EQ(rows(), "Page 1(first second)");
  // Now a step is open in the list's own document as well, and "third" has to wait.
  const CPDUndoableBlock here(*document);
  add("third");
  EXPECT_EQ(rows(), "Page 1(first second)");
}

TEST_F(CHVAnnotPanelHandlerTest, aScreenReaderHearsWhatTheIconsShow) {
  ReviewText review(1);
  const int note = review.note(0, 700, "Ann", "Too high");
  review.reply(note, "Bob", "No");
  review.state(note, "Bob", "Accepted");
  open(review);
  // Column 1 holds the spoken text; rows reads column 0.
  const auto spoken = [&](const char* text) { return std::string(list->getItemText(row(text).item(), 1)); };
  EXPECT_EQ(spoken("Too high"), "Sticky Note, Status Accepted, Ann  Too high");
  EXPECT_EQ(spoken("No"), "Reply, Bob  No");
  // The checkmark is spoken between the kind of comment and the status.
  list->markedToggle({comment("Too high")});
  EXPECT_EQ(spoken("Too high"), "Sticky Note, Checkmark, Status Accepted, Ann  Too high");
}

TEST_F(CHVAnnotPanelHandlerTest, groupsInEachOfTheSevenWays) {
  ReviewText review(1);
  const int a = review.note(0, 700, "Zoe", "a", "/C [1 0 0] /M (D:20260110110000Z)");
  const int b = review.note(0, 600, "emil", "b", "/C [0 0 1] /M (D:20260301120000Z) /Subtype /Squiggly");
  review.note(0, 500, "", "c", "/C [1] /M (none) /Subtype /Underline");
  // 14:00 at two hours ahead of UTC is 12:00 UTC, an hour later than "a" on the same day. Both
  // share a date group, and the newer one comes first: "da".
  const int d = review.note(0, 400, "Zoe", "d", "/C [1 1 0] /M (D:20260110140000+02'00')");
  review.state(a, "Bob", "Accepted");
  review.state(b, "Bob", "Rejected");
  review.state(d, "Eve", "Completed");
  review.state(b, "Bob", "Marked", "Marked");
  open(review);
  // The square brackets in the strings further down show that rows stay closed through the
  // sorting.
  list->collapseAll();
  // Writes " | " before each header but the first and the texts of the comments without spaces.
  // Replies and states add nothing.
  const auto groups = [&](CommentSorting sorting) {
    list->setSorting(std::move(sorting));
    std::string all;
    list->forEachRowBelow(nullptr, [&](CHVPanelItem& row) {
      if (row.getType() == CHVPanelItem::kSort) all += all.empty() ? "" : " | ";
      if (row.getType() == CHVPanelItem::kAnnot) all += row.getData()->getParam(contents_K).toEStr().utf8();
    });
    return all;
  };
  // The unreadable date of "c" does not drop it: it gets a group of its own after the others.
  EXPECT_EQ(groups({kSortByDate}), "b | da | c");
  EXPECT_EQ(groups({kSortByType}), "ad | bc");
  EXPECT_EQ(groups({kSortByColor}), "c | d | b | a");
  EXPECT_EQ(groups({kSortByPage}), "abcd");
  // Called for its sorting alone. Only Bob's judgement counts: "d" was judged by Eve, so it stands
  // under None although its own row still shows Completed.
  groups({kSortByState, Review_K, "Bob"});
  EXPECT_EQ(rows(), "Rejected[b[Rejected]] Accepted[a[Accepted]] None[c d[Completed]]");
  EXPECT_EQ(groups({kSortByMarked, Marked_K, "Bob"}), "acd | b");
  // Upper and lower case do not matter here; by character codes "Zoe" would come before "emil".
  // The comment without an author comes first.
  EXPECT_EQ(groups({kSortByAuthor}), "c | b | ad");
  EXPECT_TRUE(rows().starts_with("No author[c]"));
}

TEST_F(CHVAnnotPanelHandlerTest, aChangeWithoutALegibleDateCountsAsTheBeginning) {
  ReviewText review(1);
  // Three digits for the minutes of the offset make /M unreadable. The creation date then decides,
  // and it is on the day of the other comment, so both rows have the same header.
  review.note(0, 700, "Ann", "made elsewhere", "/M (D:20220110160211+00'112') /CreationDate (D:20220110120000Z)");
  review.note(0, 600, "Ann", "on that day", "/M (D:20220110110000Z)");
  open(review);
  list->setSorting({kSortByDate});
  EXPECT_EQ(row("made elsewhere").parent(), row("on that day").parent());
}

TEST_F(CHVAnnotPanelHandlerTest, underOneHeaderThePagesComeOneAfterTheOther) {
  ReviewText review(2);
  review.note(1, 700, "Ann", "second page, top");
  review.note(0, 100, "Ann", "foot");
  review.note(0, 600, "Ann", "middle");
  open(review);
  list->setSorting({kSortByAuthor});
  // The page counts before the height: by height alone, the comment at 700 on the second page
  // would be first.
  EXPECT_EQ(rows(), "Ann[middle foot second page, top]");
}

TEST_F(CHVAnnotPanelHandlerTest, followsChangesDeletionsAndTheirUndoing) {
  ReviewText review(2);
  const int top = review.note(0, 700, "Ann", "top");
  review.reply(review.reply(top, "Bob", "reply"), "Ann", "deeper");
  review.note(0, 600, "Ann", "below");
  review.note(1, 600, "Ann", "alone");
  open(review);
  click(row("below"));
  // The new top edge at 770 is above the 700 of "top", so the row moves up. It keeps its
  // selection, and no idle work is needed.
  comment("below")->setParam(rect_K, CFPRect{.bottom = 750, .left = 0, .right = 20, .top = 770}, kUserEdit);
  EXPECT_EQ(rows(), "Page 1(below* top(reply(deeper))) Page 2(alone)");

  comment("alone")->destroy(true);
  // The reply takes the place of the deleted comment and keeps its own reply below it.
  comment("top")->destroy(true);
  EXPECT_EQ(rows(), "Page 1(below* reply(deeper))");
  document->history().undo();
  EXPECT_EQ(rows(), "Page 1(below* top(reply(deeper)))");
  document->history().undo();
  // A hidden comment in the middle of a thread does not hide what answers it: "deeper" gets a row
  // of its own.
  comment("reply")->setParam(hidden_K, true, kUserEdit);
  finishIdleWork();
  EXPECT_EQ(rows(), "Page 1(below* top deeper) Page 2(alone)");
  document->history().undo();

  // With the first page gone, the second one becomes Page 1, and the header has to follow.
  PDModel::deletePages(*document, 0, 0, nullptr, nullptr);
  finishIdleWork();
  EXPECT_EQ(rows(), "Page 1(alone)");
  comment("alone")->destroy(true);
  finishIdleWork();
  EXPECT_EQ(rows(), "This document has no comments.");
}

TEST_F(CHVAnnotPanelHandlerTest, whoeverLooksWhileTheFirstOfAGroupGoesFindsTheOthersAfterwards) {
  ReviewText review(1);
  const int first = review.note(0, 700, "Ann", "first");
  review.reply(first, "Ann", "member", "/RT /Group");
  open(review);
  // Runs idle work from within the deletion, so that the list is asked to bring itself up to date
  // while the comment is only partly gone.
  struct : CPDAnnotObserver {
    std::function<void()> look;
    void paramsWillChange(CPDAnnot*, const CAgg&) override { look(); }
  } observer;
  observer.look = [&] { finishIdleWork(); };
  comment("first")->addObserver(&observer);
  comment("first")->destroy(true);
  finishIdleWork();
  EXPECT_EQ(rows(), "Page 1(member)");
  // Its reference to the deleted comment does not make it a reply; a wrong row type could survive
  // from the moment in between.
  EXPECT_FALSE(static_cast<CHVPanelAnnotItem&>(row("member")).isReply());
}

TEST_F(CHVAnnotPanelHandlerTest, saysWhenAFilterHidesComments) {
  ReviewText review(1);
  review.reply(review.note(0, 700, "Ann", "a"), "Bob", "reply");
  review.note(0, 600, "Bob", "b");
  open(review);
  // Closed so that the next comparison also shows whether the filter leaves the row as it was.
  row("a").setOpen(false);
  const std::string notice = "Comments are hidden because a filter is active in the Show menu.";
  gCPDAnnotFilter->getSettings(*document)[Filter_K][Author_K]["Ann"] = true;
  gCPDAnnotFilter->setSimpleFilter(*document);
  // Bob's comment "b" goes, but his reply stays under the comment that the filter lets through.
  EXPECT_EQ(rows(), notice + " Page 1(a[reply])");
  gCPDAnnotFilter->filterAll(*document, nullptr);
  EXPECT_EQ(rows(), notice);
  gCPDAnnotFilter->clearRules(*document);
  // The row of "a" was away in between, and it comes back open, not closed as it was left.
  EXPECT_EQ(rows(), "Page 1(a(reply) b)");
  EXPECT_FALSE(document->isModified());
}

TEST_F(CHVAnnotPanelHandlerTest, withAFilterWhatShowsCanBeChangedAsAWhole) {
  ReviewText review(1);
  const int change = review.note(0, 700, "Ann", "new words");
  review.reply(change, "Ann", "old words", "/RT /Group");
  review.note(0, 600, "Ann", "hidden");
  open(review);
  list->markedToggle({comment("new words")});
  // Marking the first of a group marks the other member too, though only the first was named.
  EXPECT_TRUE(CHVAnnotPanelHandler::isMarked(*comment("old words")));
  gCPDAnnotFilter->getSettings(*document)[Filter_K][Marked_K] = CAgg::HSAtomMap{{Marked_K, true}};
  gCPDAnnotFilter->setSimpleFilter(*document);
  EXPECT_TRUE(rows().ends_with("Page 1(new words)"));
  click(row("new words"));
  EXPECT_TRUE(list->canDeleteSelection());
  // Has to delete both members. If "old words" stayed, it would be listed as a comment of its own
  // once the filter is cleared.
  list->deleteSelection();
  gCPDAnnotFilter->clearRules(*document);
  EXPECT_EQ(rows(), "Page 1(hidden)");
}

TEST_F(CHVAnnotPanelHandlerTest, allAreSelectedAlsoThoseThatNobodyHasReadYet) {
  constexpr int kPages = 30, kCount = kPages * 100;
  ReviewText review(kPages);
  // Half of the comments are by each author, which the last expectation builds on. All have the
  // same text, so a row cannot be found by it.
  for (int i = 0; i < kCount; i++) review.note(i / 100, 700, i % 2 ? "Ann" : "Bob", "text");
  openUnread(review);
  viewer::Panel& panel = *viewer::shownPanelOf(document->shown());
  // The handler gets the key first, and only then does the panel select its rows. The order
  // matters, as the list has not read all pages yet.
  const auto pressControlA = [&] {
    panel.ask(panel.handler().selection->keyDown, uint16_t('a'), int16_t(kControlModifier));
    panel.selectAll();
  };
  // Makes sure that something is still unread; otherwise the test would show nothing.
  ASSERT_LT(list->classifyChildren(nullptr).comments, kCount);
  pressControlA();
  EXPECT_EQ(std::ssize(list->selectionToCPDAnnotVector({})), kCount);

  openUnread(review);
  list->setSorting({kSortByAuthor});
  ASSERT_LT(list->classifyChildren(nullptr).comments, kCount);
  // The first annotation is by "Bob", so its parent is his header. Deleting there has to take all
  // 1,500 of his comments, also those not read at the time of the click.
  click(*list->getPanelItemForAnnot(gCPDAnnotFactory->fromPDAnnot(0, document->annotation(0, 0)))->parent());
  list->deleteSelection();
  finishIdleWork();
  EXPECT_EQ(list->classifyChildren(nullptr).comments, kCount / 2) << "a header stands for all below it";
}

TEST_F(CHVAnnotPanelHandlerTest, aReplyBearsTheNameThatThePersonHasChosen) {
  ReviewText review(1);
  review.note(0, 700, "Ann", "note");
  open(review);
  // Defaults and preference are global, so both are put back at the end for the tests that follow.
  const CAgg defaults = gCPDAnnotFactory->getAllDefaults();
  gCHVPrefMgr->setPref("alwaysUseIdent", false);
  gCPDAnnotFactory->setDefaults(Annot_K, kNoAtom, CAgg::HSAtomMap{{author_K, "Dr. Bob"}});
  click(row("note"));
  list->replyExecute();
  EXPECT_EQ(list->singleSelection()->getParam(author_K).toEStr(), "Dr. Bob");
  gCPDAnnotFactory->setAllDefaults(defaults, true);
  gCHVPrefMgr->setPref("alwaysUseIdent", true);
}

TEST_F(CHVAnnotPanelHandlerTest, listAndPagesSelectTheSameWithoutAnEcho) {
  ReviewText review(2);
  review.reply(review.note(0, 700, "Ann", "master"), "Ann", "member", "/RT /Group");
  review.state(review.note(0, 600, "Ann", "b"), "Bob", "Accepted");
  review.note(1, 600, "Ann", "c");
  open(review);
  const auto onPages = [&] { return hvDocSelectionToCPDAnnotVector(document->shown()).size(); };
  // The row stands for its group, so two comments are selected on the pages.
  click(row("master"));
  EXPECT_EQ(onPages(), 2u);
  EXPECT_FALSE(list->canChangeSelection(Direction::kSelectPrevious));
  // Nothing lies before the first comment, so this has no effect. The two steps after it go to "b"
  // and "c" and pass over the state and the header between them.
  list->changeSelection(Direction::kSelectPrevious);
  list->changeSelection(Direction::kSelectNext);
  list->changeSelection(Direction::kSelectNext);
  EXPECT_EQ(rows(), "Page 1(master b(Accepted)) Page 2(c*)");
  EXPECT_EQ(hvDocSelectionToCPDAnnotVector(document->shown()), std::vector{comment("c")});

  list->collapseAll();
  // Selecting on the page opens the header above "b" but neither "b" itself nor the other page.
  HVScrollToCPDAnnot(HavrView::pageViewOf(document->shown()), comment("b"), true);
  EXPECT_EQ(rows(), "Page 1(master b*[Accepted]) Page 2[c]");
  HavrView::clearSelection(document->shown(), true);
  viewer::runIdleWork();
  EXPECT_FALSE(list->hasAnnotSelection());
}

TEST_F(CHVAnnotPanelHandlerTest, aHeaderStandsForItsCommentsAndLockedOnesStay) {
  ReviewText review(2);
  review.reply(review.note(0, 700, "Ann", "a"), "Bob", "reply");
  // 132 is 128 for Locked and 4 for Print.
  review.note(1, 700, "Ann", "locked", "/F 132");
  open(review);
  click(row("locked"));
  list->deleteSelection();
  click(*row("a").parent());
  list->deleteSelection();
  EXPECT_EQ(rows(), "Page 2(locked)");
  // One step brings back the comment and its reply, as they were deleted together.
  document->history().undo();
  EXPECT_EQ(rows(), "Page 1(a(reply)) Page 2(locked)");
}

TEST_F(CHVAnnotPanelHandlerTest, aGroupThatUndoBringsBackIsOpenAsBefore) {
  ReviewText review(1);
  review.note(0, 700, "Ann", "a");
  review.note(0, 600, "Bob", "b");
  open(review);
  list->setSorting({kSortByAuthor});
  list->expandAll();
  click(row("a"));
  list->deleteSelection();
  EXPECT_EQ(rows(), "Bob(b)");
  document->history().undo();
  // Headers start closed in this order, so the open one shows that its former state was kept.
  EXPECT_EQ(rows(), "Ann(a) Bob(b)");
}

TEST_F(CHVAnnotPanelHandlerTest, aRangeFromPageToPageTakesOnlyTheCommentsInIt) {
  ReviewText review(3);
  for (int page = 0; page < 3; page++)
    for (const char* text : {"a", "b"}) review.note(page, 700, "Ann", text + std::to_string(page));
  open(review);
  row("a2").parent()->setOpen(false);
  viewer::shownPanelOf(document->shown())->estimateHeights();
  click(row("b0"));
  click(row("a1"), viewer::Panel::Choice::kRange);
  // The header of Page 2 lies within the range but is not selected. It would stand for "b1" too,
  // and the deletion would take that as well.
  EXPECT_EQ(rows(), "Page 1(a0 b0*) Page 2(a1* b1) Page 3[a2 b2]");
  list->deleteSelection();
  ASSERT_EQ(rows(), "Page 1(a0) Page 2(b1) Page 3[a2 b2]");

  viewer::shownPanelOf(document->shown())->estimateHeights();
  click(row("b1"));
  click(*row("a2").parent(), viewer::Panel::Choice::kRange);
  EXPECT_EQ(list->selectionToCPDAnnotVector({}).size(), 3u) << "a closed header has no other way to show them";
}

TEST_F(CHVAnnotPanelHandlerTest, aMarkedRowMovesToItsNewGroupOnceItIsNoLongerSelected) {
  ReviewText review(1);
  review.reply(review.note(0, 700, "Ann", "a"), "Bob", "reply");
  review.note(0, 600, "Ann", "b");
  review.note(0, 500, "Ann", "c");
  open(review);
  list->setSorting({kSortByMarked, Marked_K, CHVActionHandler::getUserName(*document)});
  const auto select = [&](const CHVPanelItem& row) {
    click(row);
    finishIdleWork();
    return rows();
  };
  select(row("a"));
  // The row stays under its old header as long as it or a reply below it is selected, so that it
  // does not jump away from the reader.
  list->markedToggleSelection();
  EXPECT_EQ(rows(), "Unchecked[a*(reply) b c]");
  EXPECT_EQ(select(row("reply")), "Unchecked[a(reply*) b c]");
  EXPECT_EQ(select(row("b")), "Unchecked[b* c] Checked[a(reply)]");

  list->markedToggleSelection();
  // Choosing the header ends the selection of "b", which moves away before the header is used.
  EXPECT_EQ(select(*row("b").parent()), "Unchecked*[c] Checked[a(reply) b]");
  list->deleteSelection();
  EXPECT_EQ(rows(), "Checked[a(reply) b]") << "what has just been checked is not deleted with the rest";
  // A status set on a header applies to all comments below it, so both go back to Unchecked.
  select(*row("b").parent());
  list->setStatusExecute(Marked_K, Unmarked_K);
  EXPECT_EQ(rows(), "Unchecked[a(reply) b]");
}

// Steps in any order: the keys are on what is selected, judging it does not move it, and once nothing is selected, all
// rows stand as in a new list. MARQEL_SEED chooses another run.
TEST_F(CHVAnnotPanelHandlerTest, theKeysStayWithTheSelectionInWhateverOrder) {
  ReviewText review(2);
  for (int i = 1; i < 10; i++) {
    // One digit for i keeps the day at two digits. Each comment has another creation date, so
    // their order is definite.
    const std::string number = std::to_string(i), made = "/CreationDate (D:2026010" + number + "120000Z)";
    const int note = review.note(i % 2, 700 - 50 * i, i % 3 ? "Ann" : "Bob", number, made);
    if (i % 3 == 0) review.reply(note, "Eve", "to " + number);
  }
  open(review);
  HavrView::storeAlertAnswer("Marqel:CheckMarkInfo", 1);
  viewer::Panel& panel = *viewer::shownPanelOf(document->shown());
  const char* const seed = std::getenv("MARQEL_SEED");
  // A fixed seed repeats the same run. The remainder is used instead of a standard distribution,
  // whose results may differ between libraries.
  std::mt19937 random(seed ? unsigned(std::atoi(seed)) : 1);
  const auto upTo = [&](size_t end) { return random() % end; };
  std::vector<CHVPanelItem*> all;
  // The steps capture all and annot by reference; both are filled again before each step, since
  // the rows may have changed.
  CPDAnnot* annot = nullptr;  // of any row

  const std::function<void()> steps[] = {
      [&] { list->markedToggleSelection(); },
      [&] { list->setStatusExecute(Review_K, upTo(2) ? Accepted_K : Rejected_K); },
      [&] { list->markedToggle({annot}); },
      [&] {
        // Only three months, so that comments often meet in the same date group.
        const HSTimeRec date{2026, int16_t(1 + upTo(3)), 1, 12, 0, 0, 0, 0, 0};
        const CFPRect place{.bottom = 0, .left = 0, .right = 20, .top = 20 + double(upTo(700))};
        annot->setParams(CAgg::HSAtomMap{{rect_K, place}, {modDate_K, date}}, kUndoable);
      },
      [&] { click(*all[upTo(all.size())]); },
      [&] { click(*all[upTo(all.size())]); },
      [&] { HVScrollToCPDAnnot(HavrView::pageViewOf(document->shown()), annot, true); },
      [&] { document->history().undo(); },
      [&] {
        // Deletes in one of three cases, so that the comments last for more steps.
        if (upTo(3) == 0) list->deleteSelection();
      },
      [&] {
        const auto type = SortType(upTo(7));
        list->setSorting({type, type == kSortByState ? Review_K : Marked_K, CHVActionHandler::getUserName(*document)});
      },
  };
  // Has to match the order above: steps 0 to 3 change comments without choosing another row.
  constexpr size_t kJudging = 4;  // the first ones

  for (int i = 1; i <= 200 && !HasFailure(); i++) {
    all.clear();
    std::vector<CPDAnnot*> comments;
    list->forEachRowBelow(nullptr, [&](CHVPanelItem& row) {
      all.push_back(&row);
      if (CHVPanelAnnotItem::of(row.getData())) comments.push_back(row.getData());
    });
    if (comments.empty()) break;
    annot = comments[upTo(comments.size())];
    const HVPanelItem before = panel.cursor();
    const size_t step = upTo(std::size(steps));
    SCOPED_TRACE("step " + std::to_string(step) + " in " + rows());
    steps[step]();
    finishIdleWork();
    if (panel.items().selectedCount() > 0) {
      // As long as anything is selected, the cursor has to be on one of the selected rows.
      EXPECT_TRUE(panel.item(panel.cursor()).isSelected()) << rows();
      EXPECT_TRUE(panel.cursor() == before || step >= kJudging || list->sorting().type == kSortByPage) << rows();
    }
    if (i % 10 > 0) continue;
    // Selected rows may wait in their old place, so the selection goes first. Then the rows, moved
    // one by one, have to equal what sorting from scratch gives.
    panel.selectNone();
    finishIdleWork();
    const std::string present = rows();
    list->resort();
    EXPECT_EQ(present, rows());
  }
}

TEST_F(CHVAnnotPanelHandlerTest, takesCirclesStraysTwinsAndDeepThreads) {
  constexpr int kDepth = 10'000;
  ReviewText review(2);
  // Numbers count from 0 in the order of adding, replies and states included. Number 1 is "other",
  // which answers this one, so the two refer to each other.
  review.note(0, 700, "Ann", "one", "/IRT " + review.reference(1));
  review.reply(0, "Ann", "other");
  review.note(0, 600, "Ann", "itself", "/IRT " + review.reference(2));
  review.note(0, 500, "Ann", "stray", "/IRT 1 0 R");
  review.note(0, 400, "Ann", "twin", "/NM (same)");
  // The name is shared with the comment before, so the reply finds its place only if the reference
  // counts and not the name.
  review.reply(review.note(0, 300, "Ann", "second twin", "/NM (same)"), "Bob", "to the second");
  // This is number 7 and answers number 8, the state added next, which answers number 7. Neither
  // gets a row.
  const int circle =
      review.note(0, 20, "Ann", "x", "/F 30 /StateModel (Review) /State (Accepted) /IRT " + review.reference(8));
  review.state(circle, "Bob", "Rejected");
  int last = review.note(1, 700, "Ann", "root");
  // Each reply answers the one before, so code that calls itself once per level would be 10,000
  // calls deep.
  for (int depth = 1; depth <= kDepth; depth++) last = review.reply(last, "Ann", depth == kDepth ? "deepest" : "r");
  open(review);
  EXPECT_TRUE(rows().starts_with("Page 1(one(other) itself stray twin second twin(to the second)) Page 2(root(r(r("));
  // The header has depth 0 and "root" depth 1, so the last of the replies is at 10,001.
  EXPECT_EQ(row("deepest").depth(), kDepth + 1);

  click(row("deepest"));
  list->setStatusExecute(Review_K, Accepted_K);
  list->setSorting({kSortByDate});
  EXPECT_EQ(list->classifyChildren(&row("root")).states, 1);
  // The whole thread moves up by one level when its first comment goes.
  comment("root")->destroy(true);
  EXPECT_EQ(row("deepest").depth(), kDepth);
}

TEST_F(CHVAnnotPanelHandlerTest, theOthersOfAGroupAreListedOnceTheirFirstIsGone) {
  ReviewText review(1);
  const int first = review.note(0, 700, "Ann", "first");
  review.reply(first, "Ann", "second", "/RT /Group");
  review.reply(first, "Ann", "third", "/RT /Group");
  open(review);
  EXPECT_EQ(rows(), "Page 1(first)");
  comment("first")->destroy(true);  // as a script does; the list deletes whole groups
  finishIdleWork();
  // Each former member gets a row of its own; neither is put under the other.
  EXPECT_EQ(rows(), "Page 1(second third)");
  document->history().undo();
  finishIdleWork();
  EXPECT_EQ(rows(), "Page 1(first)");
}

}  // namespace
