// The comments list in its window, used with mouse and keyboard.
#include "host/api/HavrSupport.h"
#include "host/api/HavrTextServices.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/LongComments.h"
#include "host/api/views/Containers.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/view/panels/PanelList.h"
#include "host/view/panels/Panels.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "tests/fixtures/ReviewText.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"

namespace {

// Works the comments list in a document window with mouse, keys and menus, and checks what is
// shown, what is selected on the pages and what a saved copy contains. Most tests begin with show,
// which opens the document and waits for its rows, then press, click or type, and compare texts.
// The helpers look up panel and comments anew on each call, because tests hide the list, close
// documents and delete comments in between. Functions of the host that a test replaces, and global
// settings, are put back within that test.
class CommentsListTest : public WindowDriver {
 protected:
  // comments is the number without replies and states. The answers stored first keep the two hints
  // from covering the window. The ASSERT leaves only this helper, so the test itself goes on after
  // a failure.
  void show(const ReviewText& review, int comments) {
    for (const char* tip : {"Marqel:HVSortWarning", "Marqel:CheckMarkInfo"}) HavrView::storeAlertAnswer(tip, 1);
    openBytes(review.file());
    HavrViewUserInterface::showPanel(document, AnnotManager_K);
    ASSERT_TRUE(waitFor([&] { return list().classifyChildren(nullptr).comments == comments; }));
    settle();
  }
  // The list would otherwise stay open for the document of the next test.
  void TearDown() override {
    viewer::hidePanel(document);
    WindowDriver::TearDown();
  }

  CHVAnnotPanelHandler& list() const { return *CHVAnnotPanelHandler::getCHVAnnotPanelHandler(document); }
  viewer::PanelList& rows() const {
    return *static_cast<viewer::PanelList*>(viewer::shownPanelOf(document)->display());
  }
  size_t viewCount() const { return rows().viewCount(); }
  // index counts the annotations of the page, replies and states included: a first reply to the
  // only comment of a page has index 1.
  CPDAnnot* comment(int page, int index) const { return gCPDAnnotFactory->fromPDAnnot(page, annotation(page, index)); }
  std::string textOf(int page, int index) const { return comment(page, index)->getParam(contents_K).toEStr().utf8(); }
  // The set sorts the texts and keeps equal ones once, so the result does not depend on the order
  // of selecting.
  std::string selectedOnPages() const {
    std::set<std::string> texts;
    for (CPDAnnot* annot : hvDocSelectionToCPDAnnotVector(document))
      texts.insert(annot->getParam(contents_K).toEStr().utf8());
    std::string all;
    for (const std::string& text : texts) all += text + ";";
    return all;
  }
  // Reads a saved copy, not the open document, and counts only annotations of the type /Text. An
  // index too high throws, which fails the test.
  std::string savedText(int page, int index) {
    return saved(page, "/Text").at(size_t(index)).getKey("/Contents").getUTF8Value();
  }

  // One comment a page, by "Author 0", "Author 1" ...
  static ReviewText paper(int pages) {
    ReviewText review(pages);
    for (int page = 0; page < pages; page++)
      review.note(page, 700, "Author " + std::to_string(page), "text " + std::to_string(page));
    return review;
  }
};

TEST_F(CommentsListTest, aClickOnARowShowsItsCommentAndAClickOnACommentItsRow) {
  show(paper(30), 30);
  // The callback captures nothing, so what it counts has to be static. It is set to 0 because it
  // keeps its value when the test is repeated in the same process.
  static int changes;
  constexpr auto count = [](HVDoc, HSAtom, void*, void*) { changes++; };
  changes = 0;
  Notifications::selectionWasSet.listen(nullptr, count, nullptr);
  click("Author 2");
  EXPECT_EQ(selectedOnPages(), "text 2;");
  EXPECT_LE(HavrView::firstShownPage(view), 2);
  EXPECT_GE(HavrView::lastShownPage(view), 2);
  // Exactly one: the list does not set the selection again in answer to the pages.
  EXPECT_EQ(changes, 1);

  EXPECT_FALSE(shows("Author 25"));
  // The row is out of view at first, so the list has to scroll to it.
  click(at(110, 690, 25));
  EXPECT_TRUE(shows("Author 25"));
  EXPECT_EQ(list().singleSelection(), comment(25, 0));
  EXPECT_EQ(changes, 2);
  // Has to name the same function as above; otherwise it would go on counting in later tests.
  Notifications::selectionWasSet.stopListening(nullptr, count, nullptr);
  EXPECT_FALSE(isModified());
}

TEST_F(CommentsListTest, theKeysMoveExtendOpenAndDelete) {
  show(paper(30), 30);
  press("F6");
  press("End");
  EXPECT_EQ(selectedOnPages(), "text 29;");
  // The header of page 30 lies between the two comments, so it takes two steps.
  press("shift+Up", 2);
  EXPECT_EQ(selectedOnPages(), "text 28;text 29;");
  press("Home");
  // Closes the header, which hides its comment. Of the two steps to the right, the first opens it
  // again and the second goes to the comment.
  press("Left");
  EXPECT_FALSE(shows("Author 0"));
  press("Right", 2);
  EXPECT_EQ(selectedOnPages(), "text 0;");
  // Passes Page 2, "text 1" and Page 3 to reach "text 2", without giving up the selection of "text
  // 0".
  press("ctrl+Down", 4);
  press("ctrl+space");
  EXPECT_EQ(selectedOnPages(), "text 0;text 2;");
  press("Delete");
  EXPECT_EQ(list().classifyChildren(nullptr).comments, 28);
  press("Down", 2);
  EXPECT_EQ(selectedOnPages(), "text 3;");
  press("ctrl+a");
  EXPECT_EQ(countSelectedAnnots(document), 28u);
}

// Thousands may come one by one, as with Paste.
TEST_F(CommentsListTest, aNewCommentIsNoWorkForTheRowsOfOthers) {
  show(paper(5), 5);
  static int painted;
  constexpr auto count = [](HVView, HVBrush) { painted++; };
  painted = 0;
  // Counts in place of the host's own function, as each row that is drawn anew sets its
  // background.
  HavrSupport::replace<HVContainerView::setBackgroundBrush>(gHVContainerViewFTab, count, nullptr);
  press("ctrl+6");
  // Comes before the expectations, so that the host has its own function again as early as
  // possible.
  HavrSupport::withdraw<HVContainerView::setBackgroundBrush>(gHVContainerViewFTab, count);
  EXPECT_EQ(list().classifyChildren(nullptr).comments, 6);
  // One for the new row; the five others are left alone.
  EXPECT_EQ(painted, 1);
}

TEST_F(CommentsListTest, whoComesByKeySeesWhereTheKeyboardIs) {
  show(paper(2), 2);
  GtkWidget* const pages = focused();
  // at gives the middle of the widget, so half its size leads back to the corner and 1 goes just
  // inside. At a width of 800 that is 400 - 399 = 1.
  const auto corner = [&] {
    const GtkAllocation place = pages->allocation;
    return colorAt(at(pages).movedBy(1 - place.width / 2, 1 - place.height / 2));
  };
  const uint32_t usual = corner();
  press("F6");
  const char* const row = atk_object_get_name(gtk_widget_get_accessible(focused()));
  EXPECT_TRUE(row && *row);
  // Coming into the list by key selects nothing yet.
  EXPECT_TRUE(selectedOnPages().empty());
  press("shift+F6");
  ASSERT_EQ(focused(), pages);
  // The color at the edge tells where the keyboard is, but only for those who came by key: the
  // click below takes it away.
  EXPECT_NE(corner(), usual);
  click(at(300, 600));
  EXPECT_EQ(corner(), usual);
}

TEST_F(CommentsListTest, lettersForNoTextAreRefusedAloud) {
  show(paper(2), 2);
  press("F6");
  type("h");
  EXPECT_TRUE(shows("Nothing takes text yet. To change the text of a comment, press F2."));
}

TEST_F(CommentsListTest, typingThatWasTakenBackIsLeftToRedoAndAnUntouchedEditorToTheDocument) {
  show(paper(1), 1);
  press("F6");
  // The first step stops at the page header, the second at the comment.
  press("Down", 2);
  const std::string before = textOf(0, 0);
  press("F2");
  type(" two");
  // This undo belongs to the editor. Escape then leaves the text unchanged, but the step can still
  // be redone in the document.
  press("ctrl+z");
  press("Escape");
  EXPECT_EQ(textOf(0, 0), before);
  press("ctrl+shift+z");
  EXPECT_EQ(textOf(0, 0), before + " two");

  press("F2");
  // Nothing was typed since F2, so the undo goes to the document and takes back " two" while the
  // editor is open.
  press("ctrl+z");
  EXPECT_EQ(textOf(0, 0), before);
  type("!");
  press("Escape");
  EXPECT_EQ(textOf(0, 0), before + "!") << "the editor goes on with the text as it is now";
  press("F2");
  press("ctrl+z");
  EXPECT_TRUE(shows("In the document: Undo Sticky Note Change")) << testing::PrintToString(texts());
}

// The host reads only a part of texts that are too long together, and refuses to write them.
TEST_F(CommentsListTest, aTextThatCannotBeWrittenIsNotEditedAndAtLeastToldOf) {
  show(paper(1), 1);
  // Stands in for the host's writing function and raises the error that it gives for such texts.
  constexpr auto refuse = [](PDAnnot, HSCabinet) { viewer::raise(kErrorReadInPart); };
  HavrSupport::replace<HavrTextServices::setAnnotationRichContents>(gHavrTextServicesHFT, refuse, nullptr);
  press("F6");
  press("Down", 2);
  const std::string before = textOf(0, 0);
  press("F2");
  type(" two");
  // Queued before Escape, because the alert comes up while the editor is being closed.
  viewer::answerNextAlert(1);
  press("Escape");
  const auto told = viewer::takeAlertLog();
  ASSERT_EQ(told.size(), 1u);
  EXPECT_TRUE(told[0].starts_with("This comment cannot be changed")) << told[0];
  EXPECT_EQ(textOf(0, 0), before);
  HavrSupport::withdraw<HavrTextServices::setAnnotationRichContents>(gHavrTextServicesHFT, refuse);

  const auto isEditing = [&] {
    press("F2");
    // Read before Escape, which ends the editor in any case.
    const bool isOpen = CHVPanelAnnotItem::of(comment(0, 0))->editor();
    press("Escape");
    return isOpen;
  };
  // Shows that the comment can be edited as long as its text is read in full, so the refusal below
  // is due to the part alone.
  EXPECT_TRUE(isEditing());
  constexpr auto readInPart = [](PDAnnot) {
    // Marks the text as going on after what was read. release hands the value over to the caller.
    return CAgg2HSCab(CAgg::Vector{CAgg::Map{{"text", "The beginning"}, {"goesOn", true}}}).release();
  };
  HavrSupport::replace<HavrTextServices::annotationRichContents>(gHavrTextServicesHFT, readInPart, nullptr);
  EXPECT_FALSE(isEditing());
  HavrSupport::withdraw<HavrTextServices::annotationRichContents>(gHavrTextServicesHFT, readInPart);
}

TEST_F(CommentsListTest, aReplyAStatusAndACheckmarkByKeyboardAlone) {
  show(paper(2), 2);
  press("F6");
  press("Down", 2);
  press("Menu");
  // The letter chooses Reply in the menu, and the editor of the new row takes the typing that
  // follows.
  press("l");
  type("Quite so");
  press("Escape");
  // Goes from the new reply back to the comment, so that status and checkmark are not set on the
  // reply.
  press("Up");
  press("Menu");
  choose({"Set Status", "Review", "Accepted"});
  press("Menu");
  choose({"Mark with Checkmark"});
  // Closes the row, which then sums up what is below it.
  press("Left");
  EXPECT_TRUE(shows("(1 Reply) (1 Status)"));

  std::vector<QPDFObjectHandle> notes = saved(0, "/Text");
  // States are saved as notes too: the comment, its reply, the status and the checkmark, in the
  // order in which they were made.
  ASSERT_EQ(notes.size(), 4u);
  EXPECT_EQ(notes[1].getKey("/Contents").getUTF8Value(), "Quite so");
  EXPECT_EQ(notes[1].getKey("/IRT").getObjGen(), notes[0].getObjGen());
  EXPECT_EQ(notes[2].getKey("/State").getUTF8Value(), "Accepted");
  EXPECT_EQ(notes[3].getKey("/State").getUTF8Value(), "Marked");

  press("ctrl+z");
  EXPECT_FALSE(CHVAnnotPanelHandler::isMarked(*comment(0, 0)));
  press("ctrl+z");
  EXPECT_TRUE(shows("(1 Reply)"));
  // Two steps for the reply: one for its text, one for the reply itself.
  press("ctrl+z", 2);
  EXPECT_EQ(list().classifyChildren(nullptr).replies, 0);
}

TEST_F(CommentsListTest, sortsByTheStatesOfAPersonAndExplainsItUntilTheBoxIsTicked) {
  ReviewText review = paper(2);
  review.state(1, "R&D", "Rejected");
  // A name of a single dash could pass for a separator in the menu, and the "&" of the other for a
  // mark of a shortcut letter. Both have to appear as names.
  review.state(0, "-", "Accepted");
  // This person has set a checkmark but no review status, so the menu does not offer the name.
  review.state(0, "Nobody", "Marked", "Marked");
  show(review, 2);
  // show has stored 1 for this message; 0 lets it appear.
  HavrView::storeAlertAnswer("Marqel:HVSortWarning", 0);
  click("Sort By");
  choose({"Status by Person"});
  EXPECT_EQ(menuItems(), (std::vector<std::string>{"- ", "R&D"}));
  choose({"R&D"});
  click("Do not show this message again");
  click("OK");
  // Only the states of the chosen person form groups, so the Accepted of the other one is missing.
  EXPECT_TRUE(shows("Rejected") && shows("None") && !shows("Accepted"));

  click("Sort By");
  choose({"Page"});
  EXPECT_TRUE(shows("Page 1"));
  EXPECT_FALSE(shows("OK"));
}

TEST_F(CommentsListTest, hasItsHeightAgainAfterASmallWindow) {
  show(paper(2), 2);
  const auto listHeight = [this] { return rows().widget()->allocation.height; };
  const GtkAllocation size = documentWindow()->allocation;
  const int usual = listHeight();
  gtk_window_resize(GTK_WINDOW(documentWindow()), size.width, 400);
  // The window gets its new size only some time after the call, so the height is waited for.
  EXPECT_TRUE(waitFor([&] { return listHeight() < usual / 2; }));
  gtk_window_resize(GTK_WINDOW(documentWindow()), size.width, size.height);
  EXPECT_TRUE(waitFor([&] { return listHeight() == usual; })) << listHeight() << " of " << usual;

  gtk_window_resize(GTK_WINDOW(documentWindow()), size.width, size.height - 150);
  settle();
  // Hidden at the smaller height and shown at the larger one: the list must not come back with the
  // height it had when it was hidden.
  HavrViewUserInterface::hidePanel(document, AnnotManager_K);
  settle();
  gtk_window_resize(GTK_WINDOW(documentWindow()), size.width, size.height);
  settle();
  HavrViewUserInterface::showPanel(document, AnnotManager_K);
  settle();
  EXPECT_EQ(listHeight(), usual) << "it has grown while the list was hidden";
}

TEST_F(CommentsListTest, whoReadsCommentsByKeyboardAloneChangesNoneAndKeepsTheirPlace) {
  ReviewText review = paper(3);
  review.reply(0, "Eve", "reply");
  show(review, 3);
  list().expandAll();
  GtkWidget* const pages = focused();
  press("F6");
  press("Down");
  for (const char* text : {"text 0;", "reply;"}) {
    press("Down");
    EXPECT_EQ(selectedOnPages(), text);
    // Return opens the note on the page and Escape closes it again. The list keeps its selection
    // through both.
    press("Return");
    EXPECT_EQ(HavrView::selectionType(document), Annotation_K);
    press("Escape");
    EXPECT_EQ(selectedOnPages(), text);
    EXPECT_FALSE(HavrViewUserInterface::popupIsOpen(list().singleSelection()->getAnnot()));
  }
  // A further Escape, with no note open, leaves the selection as it is.
  press("Escape");
  EXPECT_EQ(selectedOnPages(), "reply;");
  press("Down", 2);
  EXPECT_EQ(selectedOnPages(), "text 1;");
  EXPECT_FALSE(isModified());

  // Here the note was opened with the mouse on the page, so Escape leads back to the page and not
  // to the list.
  doubleClick(at(110, 690, 1));
  press("Escape");
  EXPECT_EQ(focused(), pages) << "that note was opened on the page";
}

TEST_F(CommentsListTest, theRowsOfAFormerGroupAreSelectedAsItsCommentsAre) {
  ReviewText review(1);
  for (int i = 0; i < 3; i++) review.note(0, 700 - 60 * i, "Ann", "text " + std::to_string(i));
  show(review, 3);
  const auto date = [&] { return miTimeSeconds(comment(0, 1)->getParam(modDate_K).toHSTimeRec()); };
  const auto before = date();
  // Without the expansion of headers, only rows that are selected themselves count.
  const auto selectedRows = [&] { return list().selectionToCPDAnnotVector({.expandHeaders = false}).size(); };
  click(at(110, 690));
  // The tops of the other two notes, 60 apart; 10 below each is within its icon.
  for (const int top : {640, 580}) click(at(110, top - 10), "shift");
  // Some commands ask first, others do not, so a message is confirmed only if there is one.
  const auto command = [&](const char* name) {
    rightClick(at(110, 690));
    choose({name});
    if (shows("OK")) click("OK");
  };
  command("Group");
  EXPECT_EQ(selectedRows(), 1u);
  press("ctrl+z");
  EXPECT_EQ(selectedRows(), 3u);
  // Undoing the grouping brings back the date of change too, not only the rows.
  EXPECT_EQ(date(), before);
  press("ctrl+shift+z");
  command("Ungroup");
  EXPECT_EQ(selectedRows(), 3u);
  EXPECT_EQ(selectedOnPages(), "text 0;text 1;text 2;");
}

TEST_F(CommentsListTest, judgingACommentLeavesTheListWhereOneReads) {
  constexpr int kCount = 40;
  ReviewText review(1);
  // Each comment is 18 lower than the one before, so the order of the rows is that of the indexes.
  for (int i = 0; i < kCount; i++) review.note(0, 780 - 18 * i, "Author " + std::to_string(i), "text");
  const auto mark = [&] {
    press("Menu");
    choose({"Mark with Checkmark"});
  };
  const auto accept = [&] {
    press("Menu");
    choose({"Set Status", "Review", "Accepted"});
  };
  // The new status has a row, where Down stops first.
  const std::tuple<SortType, HSAtom, std::function<void()>, int> orders[] = {
      {SortType::kSortByState, Review_K, accept, 2}, {SortType::kSortByMarked, Marked_K, mark, 1}};
  for (const auto& [type, states, judge, rowsToNext] : orders) {
    show(review, kCount);
    list().setSorting({type, states, CHVActionHandler::getUserName(model)});
    list().expandAll();
    settle();
    list().collapseAll();
    press("F6");
    press("Home");
    // Opens the only header and stays on it. Of the 20 steps down, the first reaches index 0 and
    // the last index 19.
    press("Right");
    press("Down", 20);
    for (int next = 19; next < 22; next++) {
      const std::string author = "Author " + std::to_string(next);
      ASSERT_EQ(list().singleSelection(), comment(0, next));
      const int place = at(author, rows().widget()).y;
      judge();
      // The row may shift by less than about a line, although its new status belongs to another
      // group.
      EXPECT_NEAR(at(author, rows().widget()).y, place, 40);
      press("Down", rowsToNext);
    }
    judge();
    // The comment was judged just before. Delete has to take this one alone, not the group to
    // which it now belongs.
    press("Delete");
    EXPECT_EQ(list().classifyChildren(nullptr).comments, kCount - 1);
    EXPECT_FALSE(shows("Author 22")) << "what is deleted is the comment that one sees";
    press("Down");
    // The comment that had index 23 has moved up to 22. The new states stand at the end of the
    // page and do not shift the lower indexes.
    EXPECT_EQ(list().singleSelection(), comment(0, 22)) << "the next one";
    HavrView::closeDocument(document, true);
  }
}

TEST_F(CommentsListTest, newCommentsPushNoSelectedRowAway) {
  show(paper(12), 12);
  click("Author 1");
  const int place = at("Author 1", rows().widget()).y;
  // These go to the first page, above the selected row on the second, and would push it down if
  // the list did not scroll along.
  for (int i = 0; i < 9; i++)
    gCPDAnnotFactory->newAnnot(model, CAgg::HSAtomMap{{type_K, Text_K}, {page_K, 0}}, kUserEdit);
  settle();
  EXPECT_EQ(at("Author 1", rows().widget()).y, place);
}

TEST_F(CommentsListTest, inANarrowWindowTheTextsWrap) {
  ReviewText review(1);
  const std::string text = "a sentence that is much too long for one line of a narrow window";
  review.note(0, 700, "Ann", text);
  show(review, 1);
  gtk_window_resize(GTK_WINDOW(documentWindow()), 380, documentWindow()->allocation.height);
  ASSERT_TRUE(waitFor([&] { return rows().widget()->allocation.width < 400; }));
  settle();
  const GtkAllocation place = widget(text, rows().widget())->allocation;
  EXPECT_LE(place.x + place.width, rows().widget()->allocation.width);
  // The text must not be squeezed into a thin column either.
  EXPECT_GE(place.width, 100);
}

TEST_F(CommentsListTest, aDoubleClickOnACheckBoxIsForOneComment) {
  show(paper(5), 5);
  list().setSorting({SortType::kSortByMarked, Marked_K, CHVActionHandler::getUserName(model)});
  list().expandAll();
  settle();
  click("Author 4");
  GtkSettings* const settings = gtk_settings_get_default();
  gint usual = 0;
  g_object_get(settings, "gtk-double-click-time", &usual, nullptr);
  // A minute, so that the two clicks count as a double click however long settle takes between
  // them.
  g_object_set(settings, "gtk-double-click-time", 60'000, nullptr);
  // The box is 73 to the left of the middle of the name.
  moveTo(at("Author 1", rows().widget()).movedBy(-73, 0));
  for (int i = 0; i < 2; i++) {
    driver::clickButton(1);
    settle();  // the next comment has come there
  }
  // The setting is shared by the whole process, so it is put back before anything is checked.
  g_object_set(settings, "gtk-double-click-time", usual, nullptr);
  EXPECT_EQ(list().singleSelection(), comment(4, 0));
  // After the first click "Author 1" moves to the other group, and another row comes under the
  // pointer. The second click must not tick that one.
  for (int page = 0; page < 5; page++) EXPECT_EQ(CHVAnnotPanelHandler::isMarked(*comment(page, 0)), page == 1) << page;
}

TEST_F(CommentsListTest, aClickDeepInALongTextPutsTheTextCursorThere) {
  std::string lines;
  // The two backslashes put the escape sequence into the file, where it is read as a line break.
  for (int i = 0; i < 81; i++) lines += "line " + std::to_string(i) + "\\n";
  ReviewText review(1);
  review.note(0, 700, "Ann", lines);
  show(review, 1);
  list().expandAll();
  settle();
  const Spot middle = at(rows().widget());
  wheel(middle, 10);
  click(middle);
  type("here");
  press("Escape");
  const std::string text = textOf(0, 0);
  // Line ends are stored as "\r", so their number before the typed word is its line. If the word
  // is missing, the whole text is counted, which is over 60 and fails below.
  const int line = std::ranges::count(text.substr(0, text.find("here")), '\r');
  EXPECT_GT(line, 25) << text;
  EXPECT_LT(line, 60);
}

// None of these comments has a creation date.
TEST_F(CommentsListTest, theShowMenuHidesTheOtherReviewers) {
  show(paper(2), 2);
  HavrView::storeAlertAnswer("Marqel:HVFilterWarning", 1);
  click("Show");
  choose({"Show by Reviewer", "Author 1"});
  EXPECT_TRUE(shows("Comments are hidden because a filter is active in the Show menu."));
  EXPECT_TRUE(shows("text 1") && !shows("text 0"));
  // The note is gone from the page as well, not only from the list.
  EXPECT_EQ(colorAt(110, 690), kWhite);
  click("Show");
  choose({"Show All Comments"});
  EXPECT_TRUE(shows("text 0"));
  // Choosing a filter is no change to the document.
  EXPECT_FALSE(isModified());
}

TEST_F(CommentsListTest, theSearchFindsWhatTheKeyboardHasNoLettersFor) {
  ReviewText review(1);
  // The octal codes are those of PDF text: 374 is a u with two dots, 220 the curved apostrophe.
  // The expected texts below show what they become.
  review.note(0, 700, "M\\374ller", "Don\\220t");
  review.note(0, 600, "Ann", "Caf\\351, in\\rform");
  show(review, 2);
  click("Search");
  // The third phrase is in no text but in an author's name, and it finds that person's comment.
  for (const auto& [phrase, text] :
       {std::pair("don't", "Don\u2019t;"), {"cafe", "Caf\u00E9, in\rform;"}, {"Muller", "Don\u2019t;"}}) {
    press("ctrl+a");
    type(phrase);
    press("Return");
    EXPECT_EQ(selectedOnPages(), text);
  }
  press("ctrl+a");
  // The line break between "in" and "form" separates two words, so they do not match as one.
  type("inform");
  press("Return");
  EXPECT_TRUE(shows("Not found"));
}

TEST_F(CommentsListTest, whoDeletesACommentHearsOfRepliesThatTheFilterNowHides) {
  ReviewText review = paper(2);
  // The second reply answers the first, so deleting the comment leaves two replies behind, at
  // different depths.
  review.reply(review.reply(0, "Bob", "yes"), "Eve", "no");
  show(review, 2);
  gCPDAnnotFilter->getSettings(model)[Filter_K][Author_K]["Author 0"] = true;
  gCPDAnnotFilter->setSimpleFilter(model);
  click("Author 0");
  press("Delete");
  EXPECT_TRUE(shows("2 replies to what you deleted stay in the document. The filter in the Show menu hides them."));
  EXPECT_FALSE(shows("yes"));
  gCPDAnnotFilter->clearRules(model);
  // "yes" has become a comment of its own, so only "no" still counts as a reply.
  EXPECT_EQ(list().classifyChildren(nullptr).replies, 1);
}

TEST_F(CommentsListTest, aReplyFromThePageOpensTheListAndIsTypedInItsRow) {
  // Opened without show, as the command on the page has to bring up the list by itself.
  openBytes(paper(1).file());
  rightClick(at(110, 690));
  choose({"Reply"});
  type("From the page");
  press("Escape");
  EXPECT_EQ(savedText(0, 1), "From the page");
  reopen();
  EXPECT_TRUE(waitFor([&] { return shows("From the page"); }));  // the list stays open for the next document
}

TEST_F(CommentsListTest, whatWasTypedIsKeptHoweverTheEditEnds) {
  // Each entry is a name for the trace and a way to end the edit. Except for Escape, none of them
  // tells the editor to finish.
  const std::pair<const char*, std::function<void()>> endings[] = {
      {"Escape", [&] { press("Escape"); }},
      {"another row", [&] { click("Author 1"); }},
      {"the page", [&] { click(at(400, 700)); }},
      {"another order",
       [&] {
         click("Sort By");
         choose({"Author"});
       }},
      {"a filter", [&] { gCPDAnnotFilter->filterAll(model, nullptr); }},
      {"the list is hidden", [&] { click("Hide this panel"); }},
      {"a script hides the comment", [&] { comment(0, 0)->setParam(hidden_K, true, 0); }},
      {"saving", [] {}},
  };
  for (const auto& [name, end] : endings) {
    SCOPED_TRACE(name);
    show(paper(2), 2);
    list().setSorting({SortType::kSortByDate});
    list().expandAll();
    click("Author 0");
    press("F2");
    press("ctrl+a");
    type("typed");
    end();
    // Read from a saved copy, so it is not enough that the text is still in the editor.
    EXPECT_EQ(savedText(0, 0), "typed");
    HavrView::closeDocument(document, true);
  }
}

TEST_F(CommentsListTest, freeTextShowsAllThatIsTypedInItsRow) {
  // A character of 12 point Courier is 7.2 wide. The box is 28 wide, so fewer than four fit side
  // by side.
  constexpr char kText[] = "/Rect [100 600 128 612] /DA (/Cour 12 Tf) /BS << /W 0 >> /T (Ann) /Contents (ab cd) ";
  for (const std::string form : {"/IT /FreeTextTypewriter", "", "/IT /FreeTextCallout /CL [300 700 200 606 128 606]"}) {
    SCOPED_TRACE(form);
    open({{"/Subtype /FreeText " + form + kText}});
    HavrViewUserInterface::showPanel(document, AnnotManager_K);
    ASSERT_TRUE(waitFor([&] { return list().classifyChildren(nullptr).comments == 1; }));
    settle();
    const CFPRect before = comment(0, 0)->getParam(rect_K).toCFPRect();
    click("ab cd");
    press("End");
    type(" ef gh ij");
    press("Escape");
    EXPECT_EQ(textOf(0, 0), "ab cd ef gh ij");
    const CFPRect box = comment(0, 0)->getParam(rect_K).toCFPRect();
    // The box grows downwards or to the right, so its top edge stays.
    EXPECT_NEAR(box.top, before.top, 0.01);
    if (form.ends_with("Typewriter")) {
      // A typewritten line does not wrap: "ab cd ef gh ij" has 14 characters and needs 100.8.
      EXPECT_NEAR(box.width(), 14 * 7.2, 1);
      EXPECT_NEAR(box.height(), before.height(), 3);
    } else {
      EXPECT_NEAR(box.width(), before.width(), 0.01);
      // Here the width stays, and each of the five pairs of letters needs its own line. That is
      // more than four lines of 12.
      EXPECT_GT(box.height(), 4 * 12);
    }
    // One step takes back the text and the size of the box together.
    press("ctrl+z");
    EXPECT_EQ(textOf(0, 0), "ab cd");
    EXPECT_EQ(comment(0, 0)->getParam(rect_K).toCFPRect(), before);
    HavrView::closeDocument(document, true);
  }
}

TEST_F(CommentsListTest, anAnswerIsNeverTypedIntoACommentThatTakesNone) {
  open({{"/Subtype /FreeText /Rect [100 600 300 640] /DA (/Helv 12 Tf) /T (Ann) /Contents (Is this right?)"}});
  HavrViewUserInterface::showPanel(document, AnnotManager_K);
  ASSERT_TRUE(waitFor([&] { return list().classifyChildren(nullptr).comments == 1; }));
  settle();
  click("Is this right?");
  click("Reply");
  EXPECT_TRUE(shows("OK")) << "it says why";
  // Typed once while the message is open and once after Return has closed it. Neither may end up
  // in the text of the comment.
  type("yes");
  press("Return");
  type("yes");
  EXPECT_EQ(textOf(0, 0), "Is this right?");
  EXPECT_FALSE(isModified());
}

TEST_F(CommentsListTest, typewrittenTextThatIsEmptiedInItsRowGoes) {
  open({{"/Subtype /FreeText /IT /FreeTextTypewriter /Rect [100 600 140 612] /DA (/Cour 9 Tf) /Contents (Name)"}});
  HavrViewUserInterface::showPanel(document, AnnotManager_K);
  ASSERT_TRUE(waitFor([&] { return list().classifyChildren(nullptr).comments == 1; }));
  settle();
  click("Name");
  press("ctrl+a");
  press("BackSpace");
  // The text is empty at this moment, which would remove the comment if the edit ended here.
  // Saving must not end it.
  press("ctrl+s");
  type("Age");
  press("Escape");
  EXPECT_EQ(textOf(0, 0), "Age") << "saving in the middle takes neither the comment nor its row away";
  press("F2");
  press("ctrl+a");
  press("BackSpace");
  // Now the edit does end with an empty text, and the comment goes. One undo brings it back with
  // its last text, "Age".
  press("Escape");
  EXPECT_TRUE(saved(0, "/FreeText").empty());
  press("ctrl+z");
  EXPECT_EQ(textOf(0, 0), "Age");
}

TEST_F(CommentsListTest, lookingAtATextChangesNothingAndLockedOnesAreNotEdited) {
  ReviewText review(1);
  review.note(0, 700, "Ann", "free");
  // 68 is 64 for ReadOnly and 4 for Print; 516 below is 512 for LockedContents and 4 for Print.
  review.note(0, 600, "Bob", "read only", "/F 68");
  review.note(0, 500, "Eve", "locked text", "/F 516");
  // Lies far outside the page.
  review.note(0, 400, "Joe", "far away", "/Rect [40000 380 40020 400]");
  show(review, 4);
  click("free");
  // A click on the text of a row opens its editor; for the three others it only selects the
  // comment.
  EXPECT_TRUE(list().editedRow());
  for (const char* text : {"read only", "locked text", "far away"}) {
    click(text);
    EXPECT_FALSE(list().editedRow());
    EXPECT_EQ(selectedOnPages(), std::string(text) + ";");
  }
  EXPECT_FALSE(isModified());
}

TEST_F(CommentsListTest, commentsComeAndGoUnderAnEditorAndAnOpenMenu) {
  show(paper(3), 3);
  click("text 1");
  press("ctrl+a");
  type("going ");
  // One row above the editor goes and a new one comes on the same page. The editor has to keep its
  // place and what was typed so far.
  comment(0, 0)->destroy(true);
  gCPDAnnotFactory->newAnnot(model, CAgg::HSAtomMap{{type_K, Text_K}, {page_K, 1}}, kUserEdit);
  type("on");
  press("Escape");
  EXPECT_EQ(textOf(1, 0), "going on");

  click("text 2");
  type("lost with its comment");
  rightClick(at(focused()));
  // The comment goes while the menu of its own editor is open, so the command chosen next has no
  // text left to work on.
  comment(2, 0)->destroy(true);
  choose({"Select All"});
  EXPECT_FALSE(list().editedRow());

  rightClick(at("Author 1"));
  // The whole document goes under the open menu. Its Delete then finds neither a comment nor a
  // list.
  HavrView::closeDocument(document, true);
  choose({"Delete"});
  EXPECT_FALSE(HavrView::activeDocument());
}

TEST_F(CommentsListTest, anUndoneDeletionBringsBackWhatWasJustTypedOnThePage) {
  show(paper(1), 1);
  doubleClick(at(110, 690));
  type("typed ");
  click("Delete");
  ASSERT_EQ(list().classifyChildren(nullptr).comments, 0);
  // Typing and deletion are separate steps: the first undo brings back the comment with what was
  // typed, the second the former text.
  press("ctrl+z");
  ASSERT_EQ(list().classifyChildren(nullptr).comments, 1);
  EXPECT_NE(textOf(0, 0).find("typed"), std::string::npos);
  press("ctrl+z");
  EXPECT_EQ(textOf(0, 0), "text 0");
  press("ctrl+shift+z", 2);
  EXPECT_EQ(list().classifyChildren(nullptr).comments, 0);
}

// As scripts can do it.
TEST_F(CommentsListTest, aCommentThatGoesUnderItsOpenPopupComesBackAndGoesAgain) {
  show(paper(1), 1);
  doubleClick(at(110, 690));
  type("typed ");
  run([&] { comment(0, 0)->destroy(true); });
  // The second round runs on a comment that undo has already brought back once before.
  for (int time = 0; time < 2; time++) {
    press("ctrl+z");
    ASSERT_EQ(list().classifyChildren(nullptr).comments, 1);
    press("ctrl+shift+z", 2);
    ASSERT_EQ(list().classifyChildren(nullptr).comments, 0);
  }
}

TEST_F(CommentsListTest, aLongListHasFewViewsAndItsLastRowIsSavedFromTheEditor) {
  constexpr int kPages = 20, kCount = kPages * 30;
  ReviewText review(kPages);
  for (int i = 0; i < kCount; i++)
    review.note(i / 30, 760 - i % 30 * 24, "Author " + std::to_string(i), i % 3 ? "short" : std::string(400, 'x'));
  show(review, kCount);
  click("Author 1");
  press("Page_Down", 5);
  // The list has 600 comments, so views exist only for the rows in and near the visible part.
  EXPECT_LT(viewCount(), 20u);

  // Rows above have only estimated heights; the row under the pointer moves by the wheel's step alone.
  press("End");
  const Spot before = at("Author 596");
  wheel(before, -1);
  EXPECT_EQ(at("Author 596").y, before.y + 60);

  press("F2");
  press("ctrl+a");
  type("the ");
  // Moves the edited row out of view. Typing still goes to it and brings it back.
  wheel(before, -20);
  type("end");
  EXPECT_TRUE(shows("Author 599"));
  viewer::answerNextAlert(1);
  // Copied, as path belongs to the fixture and the next document opened may change it.
  const std::string file = path;
  closeFromFrame(documentWindow());
  ASSERT_TRUE(waitFor([] { return !HavrView::activeDocument(); })) << "it is saved before";
  openCopyOf(file);
  // The last comment is number 599: page 599 / 30 = 19 and index 599 % 30 = 29.
  EXPECT_EQ(textOf(kPages - 1, 29), "the end");
}

TEST_F(CommentsListTest, showsCommentsWithoutDateOrAuthorAndWithHugeOrBrokenTexts) {
  ReviewText review(1);
  // Has neither author nor date nor text.
  review.add(0, "/Subtype /Text /Rect [100 700 120 720]");
  // The name is shown up to its 27th character, the "z", and then cut. The rich text is broken, so
  // the plain one is shown.
  review.note(0, 600, std::string(26, 'a') + "z-cut", "plain", "/RC (<body><p><b>never closed)");
  std::string megabyte;
  while (megabyte.size() < 1'000'000) megabyte += "many words ";
  review.note(0, 500, "Long", megabyte);
  show(review, 3);
  EXPECT_TRUE(shows(std::string(26, 'a') + "z..."));
  click("Expand All");
  EXPECT_TRUE(shows("Indeterminate"));
  EXPECT_TRUE(shows("plain"));
  // Showing such comments must not repair or complete them in the document.
  EXPECT_FALSE(isModified());
}

TEST_F(CommentsListTest, theSelectedCommentsAreExportedWithTheirStates) {
  ReviewText review(1);
  review.state(review.note(0, 700, "Ann", "Wanted"), "Bob", "Accepted");
  review.note(0, 600, "Ann", "Left out");
  show(review, 2);
  // Clicks beside the text, since a click on the text itself would open the editor.
  click(at("Wanted").movedBy(-150, 0));
  const std::string file = viewer::temporaryPlatformPath("fdf");
  // Queued before the command, because the command opens the dialog and waits for its answer.
  viewer::answerNextFileDialog({file});
  click("Options");
  choose({"Export Selected Comments..."});
  const std::string bytes = viewer::readWholeFile(file);
  for (const char* text : {"Wanted", "Accepted"}) EXPECT_NE(bytes.find(text), bytes.npos) << text;
  EXPECT_EQ(bytes.find("Left out"), bytes.npos);

  // Denies only the making of comments and grants everything else.
  PDModel::setPermissionFilter(model, [](PDDoc, int32_t object, int32_t operation) {
    return object == kPermAnnotations && operation == kPermCreate ? kPermDenied : kPermGranted;
  });
  click("Options");
  // The sum is 0 only if neither command is in the menu.
  EXPECT_FALSE(std::ranges::count(menuItems(), "Import Comments...") +
               std::ranges::count(menuItems(), "Export Selected Comments..."));
}

}  // namespace
