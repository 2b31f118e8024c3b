/*
 * Works the comment view menu as a user would and checks which comments remain visible. SetUp
 * opens two pages with markups, replies that carry states, and authors whose names could be
 * mistaken for menu syntax. The tests choose items or press shortcuts, then ask the global filter,
 * the pixels or the menu for the outcome. The order of choices matters, because filters stay set
 * from one choice to the next.
 */
#include <gtest/gtest.h>

#include "host/pdf/documents/UndoHistory.h"
#include "host/view/menus/Menus.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/ui/filter/CHVFilterMenu.h"
#include "tests/support/WindowDriver.h"

namespace {

using Texts = std::vector<std::string>;

class CHVFilterMenuTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    // With this answer stored the warning does not come up and interrupt the tests. The test about
    // the warning sets it back to 0.
    HavrView::storeAlertAnswer("Marqel:HVFilterWarning", 1);
    // Comments written after a filter was set show in spite of it. These dates are old enough to
    // keep the comments subject to the filters.
    const std::string old = " /CreationDate (D:20200101000000Z) /M (D:20200101000000Z)";
    const std::string state = "/Subtype /Text /F 30 /Rect [0 0 20 20] /T (" + me() + ")" + old;
    // On the first page the circle (A2) has been accepted and the note (A3) marked by the current
    // user; the square has neither state. The authors on the second page are a lone hyphen, the
    // name of a command and a blank.
    open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0] /T (Ann)" + old,
           "/Subtype /Circle /Rect [300 600 400 700] /T (Bob & Co)" + old,
           "/Subtype /Text /Rect [100 500 120 520] /T (Ann)" + old,
           state + " /IRT A2 /StateModel (Review) /State (Accepted)",
           state + " /IRT A3 /StateModel (Marked) /State (Marked)"},
          {"/Subtype /Text /Rect [100 500 120 520] /T (-)", "/Subtype /Text /Rect [100 400 120 420] /T (Marqel:Delete)",
           "/Subtype /Text /Rect [100 300 120 320] /T ( )"}});
  }

  static std::string me() { return authorOfNewAnnots({}).utf8(); }  // the filter goes by one's own states

  // The subtypes of the first three comments, as far as they show.
  std::string shown() {
    // The answer comes from the filter itself, so it does not depend on what has been painted so
    // far.
    std::string all;
    for (int index = 0; index < 3; ++index)
      if (CPDAnnot* annot = gCPDAnnotFactory->fromPDAnnot(0, annotation(0, index));
          gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, annot))
        all += std::string(Core::atomText(annot->getSubtype())) + " ";
    return all;
  }
  void filter(std::string_view submenu, std::string_view item) {
    choose({"Comments", "Comment View", submenu});
    // The states sit one level deeper than the other choices, below the name of their model.
    if (submenu == "Show by Status") choose({"Review"});
    choose({item});
  }
};

// Choices within one submenu widen the result, while different submenus narrow each other. Drawing
// Markups with Ann leaves the square; adding Notes brings in her note, and adding Bob & Co the
// circle. Choosing a ticked item again takes it back, as the second Accepted does. Each row builds
// on the state left by the rows before.
TEST_F(CHVFilterMenuTest, choicesAddUpAndAreTakenBack) {
  const struct {
    const char *submenu, *item, *shown;
  } steps[] = {
      {"Show by Type", "Drawing Markups", "Square Circle "},
      {"Show by Reviewer", "Ann", "Square "},
      {"Show by Type", "Notes", "Square Text "},
      {"Show by Reviewer", "Bob & Co", "Square Circle Text "},
      {"Show by Type", "Drawing Markups", "Text "},
      {"Show by Reviewer", "Bob & Co", "Text "},
      {"Show by Type", "All Types", "Square Text "},
      {"Show by Reviewer", "All Reviewers", "Square Circle Text "},
      {"Show by Status", "Accepted", "Circle "},
      {"Show by Status", "Accepted", "Square Circle Text "},
      {"Show by Checked State", "Checked", "Text "},
      {"Show by Checked State", "Checked and Unchecked", "Square Circle Text "},
  };
  for (const auto& [submenu, item, expected] : steps) {
    filter(submenu, item);
    EXPECT_EQ(shown(), expected) << item;
  }
  EXPECT_FALSE(isModified());
}

TEST_F(CHVFilterMenuTest, whatWasWrittenSinceAFilterWasSetShowsAlsoWhenAnotherIsTakenBack) {
  filter("Show by Type", "Notes");
  constexpr HSTimeRec kSet{2021, 1, 1, 0, 0, 0, 0, 0, 0}, kWritten{2022, 1, 1, 0, 0, 0, 0, 0, 0};
  // The filter is dated back to 2021 and the circle is dated 2022, so the circle counts as written
  // since. If a later choice renewed the filter's date, the circle would become older than the
  // filter and vanish. The square of 2020 stays hidden throughout.
  gCPDAnnotFilter->getSettings(model)[Filter_K][Expiration_K] = kSet;
  gCPDAnnotFactory->fromPDAnnot(0, annotation(0, 1))->setParam(creationDate_K, kWritten, kNoTrace);
  for (const auto& [submenu, item] :
       {std::pair("Show by Reviewer", "All Reviewers"), std::pair("Show by Checked State", "Checked and Unchecked")}) {
    filter(submenu, item);
    EXPECT_EQ(shown(), "Circle Text ") << item;
  }
}

TEST_F(CHVFilterMenuTest, shortcutsHideAndShowAllBeforeTheMenuWasEverOpen) {
  press("ctrl+shift+8");
  // The point is the middle of the square, whose interior is red, so white means that the square
  // is hidden.
  EXPECT_EQ(colorAt(150, 650), kWhite);
  press("ctrl+8");
  EXPECT_EQ(colorAt(150, 650), kRed);
}

TEST_F(CHVFilterMenuTest, theWarningComesUntilItsBoxIsTicked) {
  // The first OK leaves the box alone, so the second shortcut warns again. There the box is
  // ticked, and the third shortcut must go through without a warning.
  HavrView::storeAlertAnswer("Marqel:HVFilterWarning", 0);
  press("ctrl+shift+8");
  click("OK");
  press("ctrl+8");
  click("Do not show this message again");
  click("OK");
  press("ctrl+shift+8");
  EXPECT_FALSE(shows("OK"));
}

TEST_F(CHVFilterMenuTest, reviewersOfAllPagesAreListedWhateverTheirNames) {
  choose({"Comments", "Comment View", "Show by Reviewer"});
  Texts names = menuItems();
  // The current user is listed too, because of the two state replies, but that name depends on the
  // machine.
  std::erase(names, me());
  // The hyphen comes out with a space behind it, which keeps it from being read as a separator,
  // and the blank author has no entry.
  EXPECT_EQ(names, (Texts{"All Reviewers", "- ", "Ann", "Bob & Co", "Marqel:Delete"}));
  // The author's name is only the title. As an item name it would be found in place of the command
  // that has the same name.
  EXPECT_FALSE(viewer::findMenuItem(viewer::menuBar(), Core::atomFromText("Marqel:Delete")));
}

TEST_F(CHVFilterMenuTest, openingAllPopupsIsNoChange) {
  const auto isOpen = [this](int page, int index) {
    return HavrViewUserInterface::popupOfCommentIsOpen(annotation(page, index));
  };
  choose({"Comments", "Comment View", "Open All Pop-Ups"});
  EXPECT_TRUE(isOpen(0, 0) && isOpen(1, 0));
  // Index 3 is a reply that carries a state, and its pop-up must stay closed.
  EXPECT_FALSE(isOpen(0, 3));
  press("ctrl+7");
  EXPECT_FALSE(isOpen(0, 0) || isOpen(1, 0));
  EXPECT_FALSE(isModified());
  EXPECT_FALSE(viewer::UndoHistory::of(document).canUndo());
  // The date in the saved file shows that opening and closing did not touch the comment either.
  EXPECT_EQ(saved(0)[0].getKey("/M").getStringValue(), "D:20200101000000Z");
}

TEST_F(CHVFilterMenuTest, aMenuThatOutlivesItsFillerIsEmpty) {
  const HVMenu menu = HavrView::newMenu("", "Show", nullptr);
  {
    // The inner scope ends the filler while the menu lives on. Items that stayed behind would
    // refer to an object that is gone, so preparing the menu afterwards must find none.
    CHVFilterMenu filler;
    filler.AddToMenu(menu, {.commentsList = true, .scaleToFit = true, .toolbar = true});
    viewer::chooseMenuItem(viewer::findMenuItem(menu, Core::atomFromText("Marqel:ScaleToFitPopups")));
    EXPECT_TRUE(HavrView::booleanPreference("HVGeneral", "ScaleToFitPopups", false));
    // Choosing the item has stored a preference, which would otherwise carry over to other tests.
    HavrViewUserInterface::removePreference("HVGeneral", "ScaleToFitPopups");
  }
  viewer::prepareMenu(menu);
  EXPECT_EQ(HavrView::menuLength(menu), 0);
  HavrView::releaseMenu(menu);
}

}  // namespace
