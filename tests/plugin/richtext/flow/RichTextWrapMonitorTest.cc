/*
 * Checks that wrapping from the edited paragraph on gives the same lines as wrapping the whole
 * text. A traverser walks the runs, EStrWrapRichText finds the breaks, and the monitor brings them
 * into lines that are kept from one call to the next and tells which of them changed. Runs carry
 * marks of their lines, so both are handed on together. The tests start at the beginning of the
 * paragraph with the earliest edit.
 */
#include <gtest/gtest.h>

#include <random>

#include "plugin/richtext/flow/EStrWrap.h"
#include "plugin/richtext/flow/RichTextWrapMonitor.h"
#include "tests/plugin/richtext/runs/StyledText.h"

namespace {

constexpr HSFixed kWidth = points(60);  // twelve characters

std::string describe(const CRichTextLines& lines) {
  std::string text;
  for (int32_t i = 0; i < lines.size(); ++i) text += StyledText::notation(lines[i]) + '\n';
  return text;
}

class RichTextWrapMonitorTest : public testing::Test {
 protected:
  // Wraps from `start` on into lines that may hold an earlier result. The range names the lines
  // that changed; its first is -1 when none did.
  RichTextWrapMonitor::Range wrap(CRichTextRunVector& runs, CRichTextLines& lines, int32_t start = 0,
                                  HSFixed width = kWidth) {
    CRichTextStringTraverser traverser(runs, styled_.store(), true);
    RichTextWrapMonitor monitor(traverser, lines);
    EStrWrapRichText(traverser, width, nullptr, &monitor, start);
    return monitor.getWrapLineRange();
  }
  // Wraps the runs as if nothing had been wrapped before.
  std::string wrappedAnew(const CRichTextRunVector& runs, HSFixed width = kWidth) {
    // Records and empty lines bring nothing over from earlier wrapping, which makes this the
    // measure for the shorter way.
    std::vector<CAgg> records;
    runs.getCAggFromRuns(records);
    CRichTextStringTraverser traverser(records, styled_.store());
    CRichTextLines lines;
    RichTextWrapMonitor monitor(traverser, lines);
    EStrWrapRichText(traverser, width, nullptr, &monitor);
    return describe(lines);
  }
  StyledText styled_;
};

int32_t paragraphStart(const CRichTextRunVector& runs, int32_t index) {
  const std::u16string text = runs.getUnits();
  // The search begins before the index, so right after a return the index itself is the start.
  // Without a return npos + 1 wraps to 0, the beginning of the text.
  return index <= 0 ? 0 : int32_t(text.rfind(u'\r', std::size_t(index) - 1) + 1);
}

// The same text in the same look: how runs are divided is nobody's business.
std::string withoutSeams(std::string lines) {
  std::string text;
  bool isUnderlined = false, isRunStart = true;
  for (const char c : lines) {
    if (isRunStart) isUnderlined = c == '_';
    isRunStart = c == '|' || c == '\n';
    // The top bit keeps a character's look when the marks go: "_a|_b" and "_ab" give the same
    // text, "ab" another.
    if (c != '|' && c != '_') text += isUnderlined && c != '\n' ? char(c | 0x80) : c;
  }
  return text;
}

}  // namespace

TEST_F(RichTextWrapMonitorTest, ATypedCharacterCostsItsParagraph) {
  CRichTextRunVector runs = styled_.runs("one two three four/.|_five six seven eight/.|nine ten eleven twelve");
  CRichTextLines lines;
  wrap(runs, lines);
  EXPECT_EQ(describe(lines), "one two \nthree four/.\n_five six \n_seven eight/.\nnine ten \neleven \ntwelve\n");
  EXPECT_EQ(wrap(runs, lines).first, -1);  // nothing has changed

  runs.replaceText("x", 23, 23);
  // The return is at 18, so wrapping starts at 19. The two lines of the paragraph before stay, and
  // the third, with index 2, is the first to change.
  const auto [first, last] = wrap(runs, lines, paragraphStart(runs, 23));
  EXPECT_EQ(describe(lines), "one two \nthree four/.\n_fivex six \n_seven eight/.\nnine ten \neleven \ntwelve\n");
  EXPECT_EQ(first, 2);
  EXPECT_LE(last, 3);
}

TEST_F(RichTextWrapMonitorTest, AfterAnyEditTheLinesAreAsIfWrappedAnew) {
  // A fixed seed makes a failure come again in the same round.
  std::mt19937 random(7);
  const auto upTo = [&random](int32_t most) { return int32_t(random() % uint32_t(most + 1)); };
  const char* const words[] = {"a", "be ", " ", "word ", "longer word", "verylongwordindeed", "end\r", "\r", "", ""};
  CRichTextRunVector runs = styled_.runs(
      "one two three/.|_four|five six seven/.|_eight nine ten eleven twelve/.|a b|_c d e f g h i j k l m n/.|end");
  CRichTextLines lines;
  wrap(runs, lines);
  HSFixed width = kWidth;
  for (int round = 0; round < 3000; ++round) {
    int32_t first = INT32_MAX;
    for (int edits = 1 + upTo(1); edits > 0; --edits) {  // sometimes two before the lines follow
      // Up to 90 characters go once the text is over 300 long, else at most 7, and a text under 20
      // gets a new run, so the length stays in bounds.
      const int32_t from = upTo(runs.getCharLen()),
                    to = std::min(from + upTo(runs.getCharLen() > 300 ? 90 : 7), runs.getCharLen());
      if (runs.getCharLen() < 20) runs.insertRun(styled_.runs("_new text here").front(), from);
      runs.replaceText(words[std::size_t(upTo(9))], from, to);
      // Two edits may lie in different paragraphs, so wrapping has to start from the earlier one.
      first = std::min(first, from);
    }
    if (upTo(20) == 0) {  // another width needs all lines
      width = points(20 + upTo(80));
      first = 0;
    }
    wrap(runs, lines, paragraphStart(runs, first), width);
    ASSERT_EQ(withoutSeams(describe(lines)), withoutSeams(wrappedAnew(runs, width))) << "round " << round;
  }
}

TEST_F(RichTextWrapMonitorTest, RecordsWithOldMarksAndFreshLines) {
  CRichTextRunVector runs = styled_.runs("one two three four/.|five six seven");
  CRichTextLines lines;
  wrap(runs, lines);
  const std::string expected = describe(lines);
  // Marks of a line that isn't there must not mislead the wrapping into fresh, empty lines.
  for (CRichTextRun& run : runs) run.updateLine(1000);
  lines.clear();
  wrap(runs, lines);
  EXPECT_EQ(describe(lines), expected);
}

TEST_F(RichTextWrapMonitorTest, AnEmptyTextHasOneLine) {
  for (const char* notation : {"", "_"}) {
    CRichTextRunVector runs = styled_.runs(notation);
    CRichTextLines lines;
    wrap(runs, lines);
    EXPECT_EQ(lines.size(), 1) << notation;
  }
}
