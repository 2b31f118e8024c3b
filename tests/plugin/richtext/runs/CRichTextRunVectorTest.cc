/*
 * Checks the edits of a whole text that is kept as a list of runs: finding, splitting, replacing,
 * inserting, copying and merging. Each case writes the text before and after in the notation of
 * StyledText, so a wrong look, a wrong division or a lost paragraph end shows as a different
 * string. Edits go through edited(), which also checks that the runs' indexes still follow each
 * other without gaps. Ranges are counted in characters, carriage returns included, and leave out
 * their end.
 */
#include <gtest/gtest.h>

#include <functional>

#include "plugin/richtext/runs/CRichTextRunVector.h"
#include "tests/plugin/richtext/runs/StyledText.h"

namespace {

class CRichTextRunVectorTest : public testing::Test {
 protected:
  // The text after the edit; indexes have to follow each other.
  std::string edited(const char* notation, const std::function<void(CRichTextRunVector&)>& edit) {
    CRichTextRunVector text = styled_.runs(notation);
    edit(text);
    int32_t start = 0;
    for (const CRichTextRun& run : text) {
      // Each run has to start where the one before it ended, beginning with 0, whatever the edit
      // removed or added.
      EXPECT_EQ(run.getCharOffset(), start) << notation;
      start = run.getEndIndex();
    }
    return StyledText::notation(text);
  }
  StyledText styled_;
};

}  // namespace

TEST_F(CRichTextRunVectorTest, FindsRunsAndSplitsThem) {
  const struct {
    int32_t index;
    bool split, preferPrevious;
    // Index 2 lies between the runs: the earlier one is found if preferred, else the later.
    // Splitting at 3 cuts "cd" and finds "d". At 4, the end, there is no later run, and an index
    // of 9 is brought back to the end.
    const char *found, *text;
  } cases[] = {{0, true, true, "ab", "_ab|cd"},  {2, true, false, "cd", "_ab|cd"}, {2, false, true, "ab", "_ab|cd"},
               {3, true, false, "d", "_ab|c|d"}, {4, true, false, "", "_ab|cd"},   {9, false, true, "cd", "_ab|cd"}};
  for (const auto& [index, split, preferPrevious, found, text] : cases) {
    CRichTextRunVector runs = styled_.runs("_ab|cd");
    const auto run = runs.getRunAtIndex(index, split, preferPrevious);
    EXPECT_EQ(run == runs.end() ? CEStr("") : run->getText(), found) << index;
    EXPECT_EQ(StyledText::notation(runs), text) << index;
  }
}

TEST_F(CRichTextRunVectorTest, NewTextTakesTheLookOfTheOld) {
  const struct {
    const char *text, *replacement;
    int32_t from, to;
    // New characters take the old ones' places one by one: in the first case X replaces b in the
    // underlined run and Y replaces c in the plain one. Surplus characters go to the last run
    // touched, and emptied runs disappear. Text put between two runs joins the earlier one, unless
    // that ends a paragraph. Without any run there is no look to take, and the text stays empty.
    const char* result;
  } cases[] = {
      {"_ab|cd", "XY", 1, 3, "_aX|Yd"},
      {"_ab|cd", "WXYZ12", 0, 4, "_WX|YZ12"},
      {"_ab|cd", "Z", 0, 4, "_Z"},
      {"ab|_cd|ef", "", 2, 4, "abef"},
      {"_ab|cd", "", 2, 4, "_ab"},
      {"_ab|cd", "", 0, 4, ""},
      {"_ab|cd", "", -5, 99, ""},
      {"_ab|cd", "X", 2, 2, "_abX|cd"},
      {"_ab|cd", "X", 0, 0, "_Xab|cd"},
      {"Helo world/.|_next", "ell", 1, 3, "Hello world/.|_next"},  // the paragraph still ends
      {"_ab|cd.|ef", "X", 0, 4, "_X.|ef"},
      {"ab/.|_cd", "X", 3, 3, "ab/.|_Xcd"},
      {"ab/.|cd", "X", 3, 4, "ab/.|Xd"},
      {"", "X", 0, 0, ""},
  };
  for (const auto& [text, replacement, from, to, result] : cases) {
    EXPECT_EQ(edited(text, [&, &replacement = replacement, &from = from,
                            &to = to](CRichTextRunVector& runs) { runs.replaceText(replacement, from, to); }),
              result)
        << text << ' ' << replacement << ' ' << from;
  }
}

TEST_F(CRichTextRunVectorTest, RunsAndTextsAreInserted) {
  const struct {
    const char *text, *inserted;
    int32_t from, to;
    // The two ways differ when the looks are equal: a single run melts into its neighbours,
    // "abXcd", while a vector leaves its runs apart, "ab|X|cd". If a paragraph's whole text is
    // replaced, the new run takes over its end.
    const char *asRun, *asText;
  } cases[] = {
      {"abcd/.", "_X", 2, 2, "ab|_X|cd/.", "ab|_X|cd/."},
      {"abcd/.", "X", 2, 2, "abXcd/.", "ab|X|cd/."},
      {"abcd", "_X", 1, 3, "a|_X|d", "a|_X|d"},
      {"ab/.|cd/.", "_X", 3, 6, "ab/.|_X.", "ab/.|_X."},
      {"ab", "_X", 0, 2, "_X", "_X"},
      {"", "_X", 0, 0, "_X", "_X"},
  };
  for (const auto& [text, inserted, from, to, asRun, asText] : cases) {
    const CRichTextRunVector source = styled_.runs(inserted);
    // Plain copies for the lambdas below, since not every compiler lets a lambda capture a
    // structured binding.
    const int32_t start = from, end = to;
    EXPECT_EQ(edited(text, [&](CRichTextRunVector& runs) { runs.insertRun(source.front(), start, end); }), asRun);
    EXPECT_EQ(edited(text, [&](CRichTextRunVector& runs) { runs.insertRunVector(source, start, end); }), asText);
  }
}

TEST_F(CRichTextRunVectorTest, CopiesMergesAndParagraphs) {
  // Characters 1 to 4 are copied, so both runs are cut, and the paragraph end behind "f" is not
  // taken along.
  EXPECT_EQ(edited("", [this](CRichTextRunVector& runs) { styled_.runs("_abc|def/.").copyRunsInRange(runs, 1, 5); }),
            "_bc|de");
  // Runs of one look are joined, but never across the end of a paragraph, so "d" stays on its own.
  EXPECT_EQ(edited("a|b|c/.|d", [](CRichTextRunVector& runs) { runs.mergeRuns(runs.begin(), runs.end()); }), "abc/.|d");
  EXPECT_EQ(edited("", [](CRichTextRunVector& runs) { runs.mergeRuns(runs.begin(), runs.end()); }), "");
  EXPECT_EQ(edited("a/b/|_c", [](CRichTextRunVector& runs) { EXPECT_TRUE(runs.carriageReturnsToParagraphs()); }),
            "a/.|b/.|_c");
}

TEST_F(CRichTextRunVectorTest, MeasuresAndTellsWhatARangeHasInCommon) {
  CRichTextRunVector runs = styled_.runs("_ab|cd  ");
  EXPECT_EQ(runs.getIndexFromOffset(points(16)), 3);
  EXPECT_EQ(runs.getIndexFromOffset(points(99)), 6);
  EXPECT_EQ(runs.getOffsetFromIndex(3, true), points(15));
  EXPECT_EQ(runs.getOffsetFromIndex(6, true), points(30));
  // With false the two spaces at the end are left out: four characters of 5 points make 20, not
  // 30.
  EXPECT_EQ(runs.getOffsetFromIndex(6, false), points(20));
  // The ends of a range may come in either order; this one covers just the underlined run.
  EXPECT_TRUE(runs.getStateInRange(2, 0).isUniform(RichTextProperty::kUnderline));
  EXPECT_FALSE(runs.getStateInRange(1, 3).isUniform(RichTextProperty::kUnderline));
  // An empty range between two runs takes the state of the run that follows, here the plain "cd".
  EXPECT_FALSE(runs.getStateInRange(2, 2).isUnderlined());
  EXPECT_FALSE(runs.getStateInRange(6, 6).isUniform(RichTextProperty::kFontSize));  // nothing follows
}
