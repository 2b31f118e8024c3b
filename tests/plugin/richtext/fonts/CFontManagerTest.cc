/*
 * Checks how runs get fonts that are entered in a document's resources. A run's family list,
 * weight and style go into CSSFontData, CFontManager finds a match, and realizeFonts sees to it
 * that the document has the font and the run names it. Runs may come with the resources of another
 * document, from which fonts are then brought or copied. Licences decide whether a font may be
 * embedded, and a font that is there for viewing is renamed to make room.
 */
#include <gtest/gtest.h>

#include <span>

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CFontManager.h"
#include "plugin/richtext/fonts/EmbeddedFonts.h"
#include "plugin/richtext/fonts/FontEmbedAlert.h"
#include "plugin/richtext/fonts/FontRenamePrefix.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/runs/CRichTextRunVector.h"
#include "tests/plugin/richtext/WrittenObject.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/TestFonts.h"
#include "tests/support/WithPlugin.h"

namespace {

class CFontManagerTest : public WithPlugin {
 protected:
  DrawnPage page_;
  // Made from page_, which therefore has to be declared first.
  MoxObj store_ = FontGetDefaultStore(page_.objects());
};

// The family is a list even with a single name, since a run may name others to fall back on.
CAgg run(const char* text, const char* family, int32_t weight = 400, const char* style = "normal") {
  return CAgg::HSAtomMap{{CRichTextRun::sm_textKey, text},
                         {CRichTextRun::sm_fontFamilyKey, CAgg::Vector{atom(family)}},
                         {CRichTextRun::sm_fontWeightKey, weight},
                         {CRichTextRun::sm_fontStyleKey, atom(style)}};
}

}  // namespace

TEST_F(CFontManagerTest, GivesEachRunAFontOfTheDocument) {
  CAgg symbols = run("a", "No Such Family");
  symbols[CRichTextRun::sm_fontFamilyKey].toVector().emplace_back(atom("Symbol"));
  const struct {
    CAgg run;
    const char* font;
    bool synthBold;
  } cases[] = {
      {run("a", "sans-serif"), "Helv", false},
      {run("a", "sans-serif", 700, "italic"), "HeBO", false},
      {run("a", "monospace"), "Cour", false},
      {run("a", "Times-Roman", 700), "TiBo", false},
      {run("a", "Liberation Sans", 700), "LiberationSans-Bold", false},
      {run("a", "liberation sans"), "LiberationSans", false},
      {run("a", "Entire Sans", 700), "EntireSans-ExtraLight", true},
      {run("a", "No Such Family"), "Helv", false},
      {symbols, "Symb", false},
  };
  // The runs are new in each case but the store is the same, so later cases meet fonts that
  // earlier ones entered. Capitals don't matter in a family's name, an unknown family passes on to
  // the next in the list, and Helv is left at the end. Entire Sans gives a light face for 700, so
  // the run is made bold by synthesis.
  for (const auto& [record, font, synthBold] : cases) {
    CRichTextRunVector runs;
    runs.setRunsFromCAgg({record}, store_);
    runs.realizeFonts(page_.objects());
    EXPECT_STREQ(Core::atomText(runs.front().getFont()), font);
    EXPECT_EQ(runs.front().getSynthBold(), synthBold) << font;
    EXPECT_TRUE(FontGet(store_, atom(font))) << font;
    EXPECT_TRUE(runs.front().getFontObj()) << font;
  }
}

TEST_F(CFontManagerTest, ARunTakesNoFontThatWasFoundForAnotherLook) {
  CRichTextRun bold(run("a", "Liberation Sans", 700), 0, store_), plain(run("a", "Liberation Sans"), 0, store_);
  CSSFontData data(store_);
  // Only the weight differs: the data asks for 700 and the plain run is 400, so that run refuses
  // the font found for it.
  data.setPropsFromRichTextRun(bold);
  CFontManager::GetOrCreateMatchingFont(data, false, false);
  EXPECT_FALSE(plain.setFontFromCSSData(data));
  EXPECT_TRUE(bold.setFontFromCSSData(data));
  EXPECT_STREQ(Core::atomText(bold.getFont()), "LiberationSans-Bold");
}

TEST_F(CFontManagerTest, MakesAFontAnewThatTheDocumentLost) {
  const HSAtom name = atom("LiberationSans");
  // The first round makes the font, the second finds it in the document, and the third has to make
  // it anew: a font that was only remembered would no longer be in the store.
  for (const bool isLost : {false, false, true}) {
    if (isLost) FontDelete(store_, name);
    CRichTextRunVector runs;
    runs.setRunsFromCAgg({run("a", "Liberation Sans")}, store_);
    runs.realizeFonts(page_.objects());
    EXPECT_EQ(runs.front().getFont(), name);
    EXPECT_TRUE(runs.front().getFontObj());
  }
}

// Text in a script that the machine has no files for.
TEST_F(CFontManagerTest, GoesOnWithoutMissingFilesAndTellsOnce) {
  // Points to a directory without the font files. FontTerm has to follow, here and after the
  // variable is unset, so that nothing loaded from the former place is used on.
  setenv("HAVR_INSTALL_DIR", getenv("HOME"), 1);
  FontTerm();
  const auto messages = [this] {
    // The warning goes to the standard error stream, so the first call catches it and the second
    // shows that it isn't repeated. In both the run still ends up with a font that the store has.
    testing::internal::CaptureStderr();
    CRichTextRunVector runs;
    runs.setRunsFromCAgg({run("\xE6\x97\xA5\xE6\x9C\xAC\xE3\x81\xAE", "sans-serif")}, store_);
    runs.realizeFonts(page_.objects());
    EXPECT_TRUE(FontGet(store_, runs.front().getFont()));
    return testing::internal::GetCapturedStderr();
  };
  const std::string message = messages();
  EXPECT_NE(message.find("Japanese"), message.npos) << message;
  EXPECT_EQ(messages(), "");
  unsetenv("HAVR_INSTALL_DIR");
  FontTerm();
}

TEST_F(CFontManagerTest, BringsFontsFromOtherDocuments) {
  const DrawnPage other;
  const MoxObj otherStore = FontGetDefaultStore(other.objects());
  const MoxObj font = FontNew(otherStore, atom("LiberationSans"));
  // The prefix has to be in the font as well as in the key under which the store has it, since
  // both are looked at below.
  AddRenamePrefixToFont(font, "QKCFMT-");
  Mox::putEntry(Mox::entryValue(otherStore, Font_K), atom("QKCFMT-LiberationSans"), font);

  CAgg record = run("a", "Liberation Sans");
  record[CRichTextRun::sm_textFontKey] = atom("QKCFMT-LiberationSans");
  const auto realize = [&] {
    CRichTextRunVector runs;
    runs.setRunsFromCAgg({record}, otherStore);
    runs.realizeFonts(page_.objects());
    // The prefix is gone, and the run's resources are now those of this document, not of the one
    // it came from.
    EXPECT_EQ(runs.front().getFont(), atom("LiberationSans"));
    EXPECT_EQ(runs.front().getResources(), store_);
  };
  realize();
  const MoxObj copy = FontGet(store_, atom("LiberationSans"));
  EXPECT_EQ(written(Mox::entryValue(copy, Name_K)), "/LiberationSans");
  EXPECT_TRUE(IsSingleByteFontEmbedded(copy));
  realize();
  EXPECT_EQ(FontGet(store_, atom("LiberationSans")), copy) << "the document's own font stays";
}

TEST_F(CFontManagerTest, CopiesTheFontsThatRunsName) {
  const DrawnPage other;
  const MoxObj otherStore = FontGetDefaultStore(other.objects()), otherFonts = PIMoxDictEnsure(otherStore, Font_K);
  const MoxObj free = FontNew(otherStore, atom("LiberationSans"));
  Mox::putEntry(otherFonts, atom("QKCFMT-Free"), free);
  const MoxObj forViewing = FontNew(otherStore, atom("LiberationSerif"));
  // The licence goes by the name in BaseFont, so this font now counts as one for viewing only.
  PIMoxPutName(forViewing, BaseFont_K, atom("ViewedSans-ExtraLight"));
  Mox::putEntry(otherFonts, atom("ViewedSans-ExtraLight"), forViewing);
  const MoxObj ownFont = FontNew(store_, Helv_K);

  const char* const names[] = {"QKCFMT-Free", "ViewedSans-ExtraLight", "Helv", "No Such Font"};
  std::vector<CAgg> records{run("a", "Liberation Sans")};
  for (const char* name : names) {
    records.push_back(run("a", "Liberation Sans"));
    records.back()[CRichTextRun::sm_textFontKey] = atom(name);
  }
  CRichTextRunVector runs;
  runs.setRunsFromCAgg(records, otherStore);
  for (int time = 0; time < 2; ++time) {
    runs.copyFontsToDR(page_.objects());
    // Helv was there before, and two fonts come from the other document. The unknown name and the
    // run that names no font add nothing, and neither does the second round.
    EXPECT_EQ(Mox::entryCount(Mox::entryValue(store_, Font_K)), 3);
    EXPECT_TRUE(IsSingleByteFontEmbedded(FontGet(store_, atom("QKCFMT-Free"))));
    EXPECT_TRUE(FontGet(store_, atom("ViewedSans-ExtraLight")));
    // The copy comes without the embedded file, as its licence doesn't allow writing with it here.
    EXPECT_FALSE(IsSingleByteFontEmbedded(FontGet(store_, atom("ViewedSans-ExtraLight"))));
    EXPECT_EQ(FontGet(store_, Helv_K), ownFont);
  }
  EXPECT_TRUE(IsSingleByteFontEmbedded(forViewing)) << "the other document keeps its own";
  // Unlike realizeFonts, copying leaves the runs with the resources they came with.
  EXPECT_EQ(runs.back().getResources(), otherStore);
}

TEST_F(CFontManagerTest, WarnsOfAnyFontThatMayNotBeEmbedded) {
  const struct {
    CAgg::Vector runs;
    const char* start;  // of the warning
  } cases[] = {
      {{run("a", "Liberation Sans"), run("b", "sans-serif")}, ""},
      {{run("a", "Locked Sans")}, "The licence of this font"},
      {{run("a", "Viewed Sans"), run("b", "Liberation Sans")}, "Some of the fonts may not"},
  };
  for (const auto& [runs, start] : cases) {
    // The first two are for records and for a cab, the last two for lists of font data.
    FontEmbedWarning warnings[4];
    EXPECT_EQ(CanEmbedAlertInfoForCAgg(runs, store_, warnings[0]), !*start);
    EXPECT_EQ(CanEmbedAlertInfoForHSCab(CAgg2HSCab(runs).get(), store_, warnings[1]), !*start);
    for (FontEmbedWarning& warning : std::span(warnings).last(2)) {  // the second time the document has them
      std::vector<CSSFontData> list;
      for (const CAgg& record : runs) list.emplace_back(store_).setPropsFromCAgg(record);
      EXPECT_EQ(CanEmbedAlertInfoForVector(list, store_, warning), !*start);
    }
    for (const FontEmbedWarning& warning : warnings) {
      // An empty start fits any message, so in the case without a warning the returned values have
      // to tell.
      EXPECT_TRUE(warning.message.utf8().starts_with(start)) << warning.message.utf8();
      EXPECT_FALSE(warning.symbolic);
    }
  }
}

// The fonts of a document that may be shown, but not written with.
TEST_F(CFontManagerTest, FontsForViewingMakeRoom) {
  const MoxObj font = FontNew(store_, atom("LiberationSans"));
  // The font keeps its embedded file but takes the name of one that may only be viewed.
  PIMoxPutName(font, BaseFont_K, atom("ViewedSans-ExtraLight"));
  const HSAtom name = atom("T");
  Mox::putEntry(Mox::entryValue(store_, Font_K), name, font);
  ASSERT_TRUE(IsSingleByteFontEmbedded(font));
  // The store has no Helv, so nothing has to make room and no new name comes back.
  EXPECT_EQ(MakeDocSafeForFont(page_.objects(), Helv_K, true), kNoAtom);
  EXPECT_EQ(MakeDocSafeForFont(page_.objects(), name, false), kNoAtom) << "no installed font takes its place";

  const auto annotation = [this](const char* subtype, const char* appearance) {
    const MoxDoc objects = page_.objects();
    const MoxObj dictionary = Mox::newDictionary(objects, true, 4);
    PIMoxPutName(dictionary, Subtype_K, atom(subtype));
    Mox::putEntry(dictionary, DS_K, Mox::newString(objects, false, "font:T", 6));
    if (appearance)
      Mox::putEntry(dictionary, DA_K, Mox::newString(objects, false, appearance, int32_t(strlen(appearance))));
    Mox::putElement(PIMoxArrayEnsure(PDModel::pageObject(page_), Annots_K), kMoxArrayEnd, dictionary);
    return dictionary;
  };
  // The first text names the font plainly, the second a font whose longer name begins with T, and
  // the third writes T as #54, the escape for the same letter.
  const MoxObj freeText = annotation("FreeText", "0 g /T 12 Tf 2 Tr 14 TL"), other = annotation("FreeText", "/Ti 9 Tf"),
               field = annotation("Link", "1 Tr /#54 0 Tf"), widget = annotation("Widget", nullptr);
  // The two are each other's parent, so a climb from one to the other must come to an end.
  Mox::putEntry(widget, Parent_K, field);
  Mox::putEntry(field, Parent_K, widget);  // as damaged files have it

  // The font gets a prefix in its key, in its BaseFont and in the appearances that use it, so that
  // the old name is free for another font. RemovePrefix leads back to the old name.
  const HSAtom newName = MakeDocSafeForFont(page_.objects(), name, true);
  const std::string text = Core::atomText(newName);
  std::string prefix;
  ASSERT_TRUE(FontWasRenamed(newName, prefix)) << text;
  EXPECT_EQ(text, prefix + "T");
  EXPECT_EQ(RemovePrefix(newName, prefix), name);
  EXPECT_EQ(written(Mox::entryValue(FontGet(store_, newName), BaseFont_K)), "/" + prefix + "ViewedSans-ExtraLight");
  EXPECT_EQ(written(Mox::entryValue(freeText, DA_K)), "(0 g /" + text + " 12 Tf 2 Tr 14 TL)");
  // DS goes when DA is rewritten; where DA names another font, both stay.
  EXPECT_FALSE(Mox::hasEntry(freeText, DS_K));
  EXPECT_EQ(written(Mox::entryValue(other, DA_K)), "(/Ti 9 Tf)");
  EXPECT_TRUE(Mox::hasEntry(other, DS_K));
  // The name is compared with its escape read, but the prefix is put before the name as it was
  // written, so #54 stays.
  EXPECT_EQ(written(Mox::entryValue(field, DA_K)), "(1 Tr /" + prefix + "#54 0 Tf)");
}

TEST(FontRenamePrefix, IsSixCapitalsAndAHyphen) {
  const struct {
    const char *name, *prefix;
  } cases[] = {{"ABCDEF-Arial", "ABCDEF-"}, {"ABCDEF+Arial", "ABCDEF+"}, {"ABCDEF-", "ABCDEF-"}, {"ABCDEF", ""},
               {"ABCDeF-Arial", ""},        {"ABCDE1-Arial", ""},        {"ABCDEF_Arial", ""},   {"Arial", ""}};
  // A plus, as in the names of subset fonts, ends a prefix too, and nothing has to follow it. A
  // small letter or a digit among the six spoils it, and `found` is then empty.
  for (const auto& [name, prefix] : cases) {
    std::string found;
    EXPECT_EQ(FontWasRenamed(atom(name), found), *prefix != 0) << name;
    EXPECT_EQ(found, prefix);
  }
}
