/*
 * Drives the text cursor with keys and mouse and checks the selected text, the marks and the
 * pixels. before(letter, line, page) gives the spot in front of a letter, all counted from 0. The
 * fixture opens three pages, the second without text; tests that need another layout open their
 * own document in its place.
 */
#include <gtest/gtest.h>

#include "host/api/viewer/TextCursor.h"
#include "tests/support/WithPageText.h"

namespace {

class TextCursorTest : public WithPageText {
 protected:
  void SetUp() override {
    WithPageText::SetUp();
    open(pagesOfText({{{"The quick brown fox", "ran", "over (lazy), dogs"}}, {}, {{"Last page"}}}));
    useTool("Select");
  }
};

TEST_F(TextCursorTest, keysMoveAndSelect) {
  // Each row starts anew at letter 10 of the first line, before "brown". Thus Down, Down,
  // shift+Home gives the ten letters "over (lazy": the column is still 10, though "ran" in between
  // has just three.
  const struct {
    std::vector<const char*> keys;
    const char* selected;
  } cases[] = {
      {{"shift+Right", "shift+Right"}, "br"},
      {{"Left", "shift+Left"}, "k"},
      {{"ctrl+shift+Right", "ctrl+shift+Right"}, "brown fox"},
      {{"ctrl+shift+Left"}, "quick "},
      {{"shift+Home"}, "The quick "},
      {{"End", "Right", "shift+End"}, "ran"},
      {{"Down", "Down", "shift+Home"}, "over (lazy"},  // the column outlasts the short line
      {{"shift+End", "Left", "shift+Right"}, "b"},     // an arrow goes to that side of the selection
      {{"Up", "shift+Right"}, "T"},
      {{"Down", "Down", "Down", "shift+Home"}, "Last page"},  // over the page without text
      {{"ctrl+End", "Right", "ctrl+shift+Left"}, "page"},
      {{"shift+End", "Escape", "shift+Left"}, "x"},
  };
  for (const auto& [keys, selected] : cases) {
    click(before(10));
    for (const char* key : keys) press(key);
    EXPECT_EQ(selectedText(), selected) << testing::PrintToString(keys);
  }
}

TEST_F(TextCursorTest, withAnotherToolKeysStillExtendWhatIsSelected) {
  doubleClick(before(6));
  useTool("Hand");
  press("shift+Right", 2);
  EXPECT_EQ(selectedText(), "quick b");
  press("shift+End");
  EXPECT_EQ(selectedText(), "quick brown fox");
}

TEST_F(TextCursorTest, markedAreTheWordsThatASelectionHolds) {
  click(before(10));
  press("End");
  press("shift+Right", 3);
  EXPECT_EQ(selectedText(), "\nra");
  const auto isMarked = [this](double letter, int line) {
    const std::vector<uint32_t> colors =
        pixels(before(letter, line).movedBy(0, -4), before(letter + 1, line).movedBy(0, 4));
    return std::ranges::count(colors, 0xA8CCFFu) > 0;
  };
  EXPECT_TRUE(isMarked(0, 1) && isMarked(1, 1));
  for (const auto& [letter, line] : {std::pair(1, 0), {10, 0}, {18, 0}, {2, 1}, {0, 2}})
    EXPECT_FALSE(isMarked(letter, line)) << letter << " " << line;
}

TEST_F(TextCursorTest, theMouseSelects) {
  drag(before(2, 1), before(10));
  EXPECT_EQ(selectedText(), "brown fox\nra");
  click(before(16), "shift");
  EXPECT_EQ(selectedText(), "fox\nra");
  doubleClick(before(7.5, 2));
  EXPECT_EQ(selectedText(), "lazy");
  // With alt a rectangle is selected: from each line the letters up to column 4.
  drag(at(xOfLetter(-1), yOfLine(0) + 15), at(xOfLetter(4), yOfLine(2) - 15), "alt");
  EXPECT_EQ(selectedText(), "The\nran\nover");

  mouseDown(before(0));
  dragTo(before(9));
  press("Escape");
  mouseUp();
  EXPECT_EQ(selectedText(), "");
}

TEST_F(TextCursorTest, aDragFromBetweenTwoColumnsSelectsInTheOneThatItGoesInto) {
  open(pagesOfText(
      {{{"left one", "left two"}, {}, "", "BT /F 20 Tf 30 TL 250 700 Td (right one) Tj (right two) ' ET"}}));
  drag(before(11, 1), before(5, 0));  // from nearer the right one
  EXPECT_EQ(selectedText(), "one\nleft two");
  // A letter is 12 wide, so this ends after six letters of the right column, which are "right ".
  drag(before(9, 0), at(250 + 12 * 6, yOfLine(1)));
  EXPECT_EQ(selectedText(), "right one\nright ");
}

TEST_F(TextCursorTest, goesTheWayThatTheTextIsRead) {
  // The signs # $ % & come out as Hebrew letters and are read from the right: "&% 12 %$#" begins
  // with # and ends with &, while 12 keeps its own order.
  open(pagesOfText(
      {{{"one $# &% two", "next line"}},
       {{"&% 12 %$#", "%$# &% $#"}},
       {{}, {}, "", "BT /F 20 Tf 0 -1 1 0 300 600 Tm (on a way) Tj 0 1 -1 0 100 400 Tm (more of this) Tj ET"}}));
  doubleClick(before(2, 1));  // lines behind one with Hebrew keep their places
  EXPECT_EQ(selectedText(), "next");
  click(before(0));
  press("shift+End");
  EXPECT_EQ(selectedText(), "one גד אב two");

  // The line has 9 letters, and its right edge is where reading begins, so Left goes forwards.
  click(before(9, 0, 1));
  press("shift+Left", 2);
  EXPECT_EQ(selectedText(), "אב");
  press("shift+End");
  EXPECT_EQ(selectedText(), "אבג 12 גד");
  useTool("Underline");
  drag(before(8, 1, 1), before(4, 1, 1));
  EXPECT_EQ(savedMarks("/Underline", 1), Texts{"1:4-8"});

  // From 600 down to 504 are 96, the eight letters of "on a way" at 12 each. A quadrilateral takes
  // 8 numbers, so 8 means just one.
  drag(at(305, 600, 2), at(305, 504, 2));  // one quadrilateral, also over the word of one letter
  EXPECT_EQ(saved(2, "/Underline").at(0).getKey("/QuadPoints").getArrayNItems(), 8);
}

TEST_F(TextCursorTest, blinksWhileAToolForTextIsActive) {
  const Spot place = before(9), low = place.movedBy(-3, 0), high = place.movedBy(4, 1);
  const std::vector<uint32_t> plain = pixels(low, high);
  click(place);
  // Seen, gone and seen again: a single change could also be a cursor that does not blink.
  EXPECT_TRUE(waitFor([&] { return pixels(low, high) != plain; }));
  EXPECT_TRUE(waitFor([&] { return pixels(low, high) == plain; }));
  EXPECT_TRUE(waitFor([&] { return pixels(low, high) != plain; }));
  useTool("Hand");
  settle();
  EXPECT_EQ(pixels(low, high), plain);
  EXPECT_FALSE(HavrViewUserInterface::insertionPointIsActive(HavrViewUserInterface::insertionPoint(view)));
}

TEST_F(TextCursorTest, followsWhatOthersSelectAndOutlivesItsPage) {
  press("ctrl+a");
  press("Right");
  press("shift+Left");
  EXPECT_EQ(selectedText(), "e");
  const HVInsertionPoint cursor = HavrViewUserInterface::insertionPoint(view);
  EXPECT_EQ(HavrViewUserInterface::pageOfInsertionPoint(cursor), 2);
  press("Left");
  // The cursor stands on the third page, which goes away here. The next key must cope with that,
  // and no cursor is left.
  PDModel::deletePages(model, 1, 2, nullptr, nullptr);
  press("Left");
  EXPECT_EQ(HavrViewUserInterface::insertionPoint(view), nullptr);

  click(at(300, 300));
  EXPECT_NE(HavrViewUserInterface::insertionPoint(view), nullptr);
  open(pagesOfText({{}}));
  click(at(300, 300));
  EXPECT_EQ(HavrViewUserInterface::insertionPoint(view), nullptr);
}

}  // namespace
