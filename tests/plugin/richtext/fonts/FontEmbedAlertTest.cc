/*
 * Checks when the warning about fonts that may not be embedded appears and how the user ends it.
 * tellLicence replaces the host's font attributes, so the font's name decides its licence and
 * kind. The steps run in order against one document, and each depends on the answers given before
 * it.
 */
#include <gtest/gtest.h>

#include "plugin/core/values/HSCab.h"
#include "plugin/richtext/fonts/FontEmbedAlert.h"
#include "plugin/richtext/fonts/SysFonts.h"
#include "plugin/richtext/runs/RichTextFormat.h"
#include "tests/plugin/richtext/Replace.h"
#include "tests/plugin/richtext/WrittenObject.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/TestFonts.h"

namespace {

// "Viewed Sans" and "Locked Sans" may not be embedded; the latter counts as a font of symbols.
void tellLicence(PDSysFont font, PDSysFontAttributes* attributes, int32_t) {
  // "ViewedSans-ExtraLight" is thus a protected font of letters, "LockedSans-ExtraLight" a
  // protected one of symbols, and LiberationSans is free.
  const std::string_view name = Core::atomText(PDSysFont::fontName(font));
  const bool isSymbolic = name.starts_with("Locked");
  *attributes = {.name = PDSysFont::fontName(font),
                 .flags = isSymbolic ? kFontSymbolic : kFontNonsymbolic,
                 .protection = isSymbolic || name.starts_with("Viewed") ? kNoEmbedding : 0u};
}

}  // namespace

class FontEmbedAlertTest : public WithPlugin {};

TEST_F(FontEmbedAlertTest, EndsForLettersAndForSymbolsApart) {
  const Replace<PDSysFont::fontAttributes, &tellLicence> licences(*gPDSysFontHFT);
  const ShownComments document{{}};
  const std::string letters = "The licence of this font does not", symbols = "The licence of this symbol font does not";
  // The order matters: step four ends the warning for letters, so step five is silent, yet step
  // six still warns about symbols until step seven ends that too.
  const struct {
    const char *family, *font;
    bool inCabinet, endsIt;
    std::string warning;
  } steps[] = {
      {"Liberation Sans", "LiberationSans", false, false, ""},
      {"Liberation Sans", "LiberationSans", true, false, ""},
      {"Viewed Sans", "ViewedSans-ExtraLight", false, false, letters},
      {"Viewed Sans", "ViewedSans-ExtraLight", true, true, letters},
      {"Viewed Sans", "ViewedSans-ExtraLight", false, false, ""},
      {"Locked Sans", "LockedSans-ExtraLight", true, false, symbols},
      {"Locked Sans", "LockedSans-ExtraLight", false, true, symbols},
      {"Locked Sans", "LockedSans-ExtraLight", true, false, ""},
  };
  for (const auto& [family, font, inCabinet, endsIt, warning] : steps) {
    SCOPED_TRACE(std::string(family) + (inCabinet ? " in a cabinet" : ""));
    viewer::takeAlertLog();
    // Queued only where a warning is due, since an unused answer would be left for a later step.
    if (!warning.empty()) viewer::answerNextAlert(1, endsIt);
    if (inCabinet) {
      // A cabinet names only the family, so the font must be looked up, while the other branch
      // passes it directly.
      const CAgg run = CAgg::HSAtomMap{{RichTextFormat::sm_fontFamilyKey, CAgg::Vector{atom(family)}}};
      ShowEmbedAlertForHSCab(document.shown(), CAgg2HSCab(CAgg::Vector{run}).get());
    } else {
      ShowEmbedAlertForSysFont(document.shown(), SysFontByName(atom(font)));
    }
    const std::vector<std::string> shown = viewer::takeAlertLog();
    ASSERT_EQ(shown.size(), warning.empty() ? 0u : 1u);
    EXPECT_TRUE(shown.empty() || shown[0].starts_with(warning)) << shown[0];
  }
  EXPECT_FALSE(document.isModified());
  // The choice not to show a warning again outlasts the test, so both keys are reset.
  for (const char* key : {"Common:FontEmbedAlert", "Common:FontEmbedSymbolicAlert"}) HavrView::setDontShowAgain(key, 0);
}
