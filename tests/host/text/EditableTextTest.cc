/*
 * Lays short texts out in a given width and checks how the caret steps, where it stands, what a
 * click hits, what edits leave of the styles and which stretch is drawn anew. Positions count
 * UTF-16 units, with "\r" as the end of a paragraph. A width of 500 keeps the short samples from
 * wrapping, while 45 makes the longer ones run over several lines.
 */
#include <gtest/gtest.h>

#include "host/text/EditableText.h"

using viewer::EditableText;
using viewer::RichText;
using viewer::RunStyle;
using Unit = EditableText::Unit;

namespace {

RunStyle plain() {
  RunStyle style;
  style.families = {"Helvetica"};
  style.size = 10;
  return style;
}
RunStyle bold() {
  RunStyle style;
  style.weight = 700;
  return style;
}

EditableText textOf(const RichText& runs, double width) {
  EditableText text(runs, plain());
  text.setWidth(width, true);
  text.layOut();
  return text;
}

// One sign for each UTF-16 unit, "b" where a weight is set: "on" and a bold "X\r" give "..bb".
std::string weightsOf(const RichText& runs) {
  std::string weights;
  for (const viewer::RichRun& run : runs) weights += std::string(run.text.size(), run.style.weight ? 'b' : '.');
  return weights;
}

}  // namespace

TEST(EditableText, theCaretGoesByWhatAReaderTakesForALetterOrAWord) {
  // In the case with the emoji, position 3 comes after a pair of units, so one step back goes to
  // 1; an accent goes along with its letter, from 1 to 3. From 7, at the end of "two", a word
  // forward passes the comma and ends at 14.
  const struct {
    const char16_t* text;
    size_t position;
    Unit unit;
    size_t before, after;
  } cases[] = {
      {u"one two, three", 5, Unit::kCharacter, 4, 6},
      {u"one two, three", 5, Unit::kWord, 4, 7},
      {u"one two, three", 7, Unit::kWord, 4, 14},
      {u"a\U0001F600b", 3, Unit::kCharacter, 1, 4},
      {u"ae\u0301x", 1, Unit::kCharacter, 0, 3},
      {u"ab\rcd", 3, Unit::kCharacter, 2, 4},
      {u"ab\rcd", 2, Unit::kWord, 0, 3},
      {u"ab\rcd", 4, Unit::kLine, 3, 5},
      {u"", 0, Unit::kCharacter, 0, 0},
      {u"", 0, Unit::kWord, 0, 0},
  };
  for (const auto& one : cases) {
    const EditableText text = textOf({{one.text, {}}}, 500);
    EXPECT_EQ(text.before(one.position, one.unit), one.before) << &one - cases;
    EXPECT_EQ(text.after(one.position, one.unit), one.after) << &one - cases;
  }
  const EditableText arabic = textOf({{u"\u0645\u0631\u062D\u0628\u0627", {}}}, 500);
  // Arabic runs from right to left, so the side that false asks for leads on from 2 to 3, and the
  // other one back to 1.
  EXPECT_EQ(arabic.toTheSide(2, false, Unit::kCharacter), 3u);
  EXPECT_EQ(arabic.toTheSide(2, true, Unit::kCharacter), 1u);
}

TEST(EditableText, anAccentThatIsACharacterOfItsOwnTakesNoRoom) {
  const std::u16string apart = u"Ame\u0301lie e\u0302\u0323tre la\u0300 ou\u0300 c'est";
  const EditableText text = textOf({{apart, {}}}, 45),
                     joined = textOf({{u"Am\u00E9lie \u1EC7tre l\u00E0 o\u00F9 c'est", {}}}, 45);
  size_t letter = 0;
  for (size_t position = 0; position <= apart.size(); ++position) {
    // A place between a letter and its accent has no counterpart in the joined text. After the
    // first accent, position 4 is compared with letter 3.
    if (position < apart.size() && apart[position] >= 0x300) continue;
    EXPECT_EQ(text.caretAt(position).x, joined.caretAt(letter).x) << position;
    EXPECT_EQ(text.caretAt(position).top, joined.caretAt(letter++).top) << position;
  }
}

TEST(EditableText, aClickOnTheCaretLeavesItThere) {
  const RichText samples[] = {
      {{u"A text that runs over several lines, in two ", {}}, {u"weights.\r\rAnd a last line", bold()}},
      {{u"\u0645\u0631\u062D\u0628\u0627 \u0628\u0627\u0644\u0639\u0627\u0644\u0645 \u0647\u0630\u0627", {}}},
  };
  for (const RichText& runs : samples) {
    const EditableText text = textOf(runs, 45);
    EXPECT_GT(text.caretAt(text.length()).top, 10);
    for (size_t position = 0; position <= text.length(); ++position) {
      const EditableText::Caret caret = text.caretAt(position);
      // Half the height keeps the click inside the line of the caret, away from the border to the
      // next one.
      EXPECT_EQ(text.positionAt(caret.x, caret.top + caret.height / 2), position);
    }
  }
}

TEST(EditableText, whatIsLeftKeepsItsStyle) {
  EditableText text = textOf({{u"one ", {}}, {u"two\r", bold()}, {u"three", {}}}, 500);
  text.replace(2, 5, {{u"X\rY", bold()}});  // "on" "X\rY" "wo\r" "three"
  EXPECT_EQ(text.units(0, text.length()), u"onX\rYwo\rthree");
  EXPECT_EQ(weightsOf(text.runs(0, text.length())), "..bbbbbb.....");
  text.replace(3, 8, {});  // joins three paragraphs
  EXPECT_EQ(text.units(0, text.length()), u"onXthree");
  text.restyle(3, 5, [](RunStyle& style) { style.weight = 700; });
  EXPECT_EQ(weightsOf(text.runs(0, text.length())), "..bbb...");
  text.replace(0, text.length(), {});
  EXPECT_TRUE(text.runs(0, text.length()).empty());
  EXPECT_GT(text.layOut().height, 0) << "room for the caret";
}

// Typing costs its paragraph, however long the text is.
TEST(EditableText, onlyTheChangedLinesAreDrawnAnew) {
  EditableText text = textOf({{u"one\rtwo\rthree", {}}}, 500);
  const double second = text.caretAt(4).top, third = text.caretAt(8).top;
  // The extent covers what changed since the last layOut(). An "x" at 5 stays in the second
  // paragraph, so the stretch ends where the third begins.
  text.replace(5, 5, {{u"x", {}}});
  const EditableText::Extent typed = text.layOut();
  EXPECT_EQ(typed.changedTop, second);
  EXPECT_EQ(typed.changedBottom, third);
  // A paragraph end at 5 pushes what follows down, so the stretch reaches to the bottom of the
  // text.
  text.replace(5, 5, {{u"\r", {}}});
  const EditableText::Extent moved = text.layOut();
  EXPECT_EQ(moved.changedTop, second);
  EXPECT_EQ(moved.changedBottom, moved.height);
}
