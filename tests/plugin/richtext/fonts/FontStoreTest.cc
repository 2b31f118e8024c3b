/*
 * Checks the store of fonts and encodings in a document's form, and the built-in fonts that can be
 * put into it. The FontStore tests make, find and delete entries in a new document and compare the
 * written objects. The BuiltInFonts tests point HAVR_INSTALL_DIR at a folder of their own and
 * place files there to decide which East Asian fonts and scripts are available. What is known
 * about the fonts is remembered after the first question, so files must be installed before it, or
 * FontTerm called before asking again.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "host/api/HSExtra.h"
#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/FontEncodings.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/ScriptResources.h"
#include "tests/plugin/richtext/WrittenObject.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/WithPlugin.h"

namespace {

class FontStore : public testing::Test {
 protected:
  DrawnPage page_;
  // Getting the default store already creates the form, so every test starts with both in place.
  MoxObj store_ = FontGetDefaultStore(page_.objects());
};

// On a machine with no other files for East Asia than the test installs.
class BuiltInFonts : public WithPlugin {
 protected:
  // The variable is set before FontTerm, so that the next question about fonts looks into the new
  // folder and not into what was remembered. The character map is installed for all tests because
  // its Registry turns up in the fonts they describe.
  BuiltInFonts() {
    setenv("HAVR_INSTALL_DIR", folder_.c_str(), 1);
    FontTerm();
    install("CMap", "UniJIS-UCS2-H", "%!PS\n/CIDSystemInfo 3 dict dup begin\n  /Registry (Club) def\n");
  }
  // Both variables go before FontTerm, so nothing learned from this folder reaches later tests.
  // Only one test sets HAVR_CONFIG, and removing an unset variable does no harm.
  ~BuiltInFonts() override {
    unsetenv("HAVR_INSTALL_DIR");
    unsetenv("HAVR_CONFIG");
    FontTerm();
    std::filesystem::remove_all(folder_);
  }
  // Files are empty unless content is given, as for fonts and libraries their presence is enough.
  void install(const char* kind, const char* name, const char* content = "") const {
    write(std::filesystem::path("Resource") / kind, name, content);
  }
  void write(const std::filesystem::path& folder, const char* name, const char* content = "") const {
    std::filesystem::create_directories(folder_ / folder);
    std::ofstream(folder_ / folder / name) << content;
  }

  // Initialised before the constructor's body, which already uses it. HOME must be set, since a
  // path cannot be built from null.
  const std::filesystem::path folder_ = std::filesystem::path(getenv("HOME")) / "installed";
};

std::string entry(MoxObj dictionary, const char* key) { return written(Mox::entryValue(dictionary, atom(key))); }

}  // namespace

TEST_F(FontStore, IsMadeOnceInTheForm) {
  const MoxObj form = Mox::entryValue(Mox::documentCatalog(page_.objects()), InteractiveForm_K);
  EXPECT_TRUE(Mox::isIndirect(form));
  EXPECT_EQ(entry(form, "Fields"), "[ ]");
  EXPECT_EQ(FontGetDefaultStore(page_.objects()), store_);
  EXPECT_FALSE(FontGet(store_, Helv_K));

  const MoxObj font = FontGetOrNew(store_, Helv_K);
  // The same object has to come back, which shows that the second call finds the font instead of
  // making another.
  EXPECT_EQ(FontGetOrNew(store_, Helv_K), font);
  EXPECT_EQ(FontGet(store_, Helv_K), font);
  FontDelete(store_, Helv_K);
  // Deleting a font that is no longer there must do nothing.
  FontDelete(store_, Helv_K);
  EXPECT_FALSE(FontGet(store_, Helv_K));
  EXPECT_FALSE(FontGetOrNew(store_, atom("No Such Font")));
  // The failed attempt above must not leave an entry behind.
  EXPECT_FALSE(FontGet(store_, atom("No Such Font")));
}

TEST_F(FontStore, LatinFontsShareAnEncoding) {
  const MoxObj plain = FontNew(store_, Helv_K), bold = FontNew(store_, HeBl_K), symbols = FontNew(store_, Symb_K);
  EXPECT_EQ(entry(bold, "BaseFont"), "/Helvetica-Bold");
  EXPECT_EQ(entry(bold, "Name"), "/HeBo");
  // Both Latin fonts point to the one encoding object in the store; Symbol, checked last, gets no
  // Encoding entry at all.
  EXPECT_EQ(Mox::entryValue(plain, Encoding_K), EncodingGet(store_, PDFDocEncoding_K));
  EXPECT_EQ(Mox::entryValue(bold, Encoding_K), EncodingGet(store_, PDFDocEncoding_K));
  EXPECT_EQ(written(symbols), "<< /BaseFont /Symbol /Name /Symb /Subtype /Type1 /Type /Font >>");
}

TEST_F(FontStore, EncodingsAreWhole) {
  // differences counts the array's elements, codes and names alike: WinCP1252 has five codes with
  // one name each, which makes 10. A code holds for the first name after it and the following
  // names count on, so in WinCP1250 /Tcaron is 141 and the gap to 143 needs a new code.
  const struct {
    const char* name;
    int32_t differences;
    const char* start;
    int32_t ranges;  // of the map to Unicode
  } cases[] = {
      {"PDFDocEncoding", 140, "[ 24 /breve /caron ", 0},
      {"WinCP1250", 91, "[ 140 /Sacute /Tcaron 143 /Zacute ", 94},
      {"WinCP1251", 113, "[ 128 /afii10051 ", 54},
      {"WinCP1252", 10, "[ 160 /nbspace 173 /sfthyphen 175 /overscore 181 /mu1 183 /middot ]", 29},
      {"WinCP1253", 84, "[ 160 /nbspace /dieresistonos ", 46},
  };
  for (const auto& [name, differences, start, ranges] : cases) {
    const MoxObj encoding = EncodingGetOrNew(store_, atom(name));
    EXPECT_EQ(EncodingGetOrNew(store_, atom(name)), encoding);
    const MoxObj list = Mox::entryValue(encoding, Differences_K);
    EXPECT_EQ(Mox::arrayLength(list), differences) << name;
    EXPECT_TRUE(written(list).starts_with(start)) << written(list);

    const MoxObj map = ToUnicodeGetOrNew(store_, atom(name));
    // PDFDocEncoding has no map to Unicode, which its 0 ranges stand for; the rest of the loop is
    // then skipped.
    ASSERT_EQ(bool(map), ranges != 0) << name;
    if (!map) continue;
    const auto data = viewer::objectOf(map).getStreamData();
    // The buffer is not taken to end in a zero, so its size is passed along.
    const std::string text(reinterpret_cast<const char*>(data->getBuffer()), data->getSize());
    // The first two ranges are the same in every map: 20 to 7E stand for themselves, and 7F
    // becomes the bullet, U+2022. The text is readable here although the stream is stored
    // compressed, as its Filter shows.
    EXPECT_NE(text.find("\n" + std::to_string(ranges) + " beginbfrange\n<20> <7E> <0020>\n<7F> <7F> <2022>\n"),
              text.npos)
        << text;
    EXPECT_EQ(entry(Mox::streamDictionary(map), "Filter"), "[ /FlateDecode ]");
  }
  EXPECT_FALSE(EncodingNew(store_, WinCP1254_K));
}

TEST_F(BuiltInFonts, AreKnownByBothNames) {
  const struct {
    const char *shortName, *baseName, *language, *shown;
    FontKind kind;
  } cases[] = {
      {"HeBo", "Helvetica-Bold", "ENU", "Helvetica Bold", FontKind::kLatin},
      {"HeBO", "Helvetica-BoldOblique", "ENU", "Helvetica Bold-Oblique", FontKind::kLatin},
      {"ZaDb", "ZapfDingbats", "ENU", "Tovra Pi", FontKind::kSymbols},
      {"KaGo", "HeiseiKakuGo-W5-UniJIS-UCS2-H", "JPN", "Heisei Kakugo", FontKind::kJapanese},
      {"HyGo", "HYGoThic-Medium-UniKS-UCS2-H", "KOR", "HYGoThic Medium", FontKind::kKorean},
  };
  // Without these files FontGetAbbrevName would hand back the long Japanese and Korean names
  // unchanged.
  install("CIDFont", "ipag.ttf");
  install("CIDFont", "NanumGothic.ttf");
  for (const auto& [shortName, baseName, language, shown, kind] : cases) {
    EXPECT_EQ(FontGetType(atom(shortName)), kind);
    EXPECT_EQ(FontGetBaseName(atom(shortName)), atom(baseName));
    EXPECT_EQ(FontGetAbbrevName(atom(baseName)), atom(shortName));
    EXPECT_STREQ(FontGetLanguage(atom(shortName)), language);
    EXPECT_STREQ(FontGetLanguage(atom(baseName)), language);
    CHSText text;
    EXPECT_TRUE(FontGetUINameHSText(atom(shortName), text));
    EXPECT_EQ(text.utf8(), shown);
  }
  // A name that is not built in passes through both conversions as it is, and has no language.
  const HSAtom unknown = atom("Arial");
  EXPECT_EQ(FontGetBaseName(unknown), unknown);
  EXPECT_EQ(FontGetAbbrevName(unknown), unknown);
  EXPECT_EQ(FontGetLanguage(unknown), nullptr);
}

TEST_F(BuiltInFonts, OfEastAsiaNeedTheirFiles) {
  EXPECT_EQ(FontStoreGetNumFonts(), 14);
  // With 14 fonts the valid indexes are 0 to 13, so 14 and -1 lie just outside.
  EXPECT_EQ(FontStoreGetNthFontName(14), kNoAtom);
  EXPECT_EQ(FontStoreGetNthFontName(-1), kNoAtom);
  EXPECT_EQ(FontGetAbbrevName(KanjiGothic_K), KanjiGothic_K);
  // The Ex variant knows the short name even when the font's file is missing, unlike the plain one
  // above it.
  EXPECT_EQ(FontGetAbbrevNameEx(KanjiGothic_K), KaGo_K);
  EXPECT_TRUE(isBaseCID(KaGo_K));
  const DrawnPage page;
  // Making the font without its file raises a host error; guarded turns that into false, and the
  // code can be read afterwards.
  EXPECT_FALSE(guarded([&] { FontGetOrNew(FontGetDefaultStore(page.objects()), KaGo_K); }));
  EXPECT_EQ(Core::errorCode(), 0x40030053);

  // The count of 14 is remembered, so the new file would go unnoticed without this call. It then
  // adds two Korean fonts, of which HyGo is the last.
  FontTerm();
  install("CIDFont", "NanumGothic.ttf");
  EXPECT_EQ(FontStoreGetNumFonts(), 16);
  EXPECT_EQ(FontStoreGetNthFontName(15), HyGo_K);
}

TEST_F(BuiltInFonts, OfEastAsiaDescribeThemselves) {
  // This one file is enough for the Japanese, Korean and both Chinese fonts below.
  install("CIDFont", "wqy-microhei.ttc");
  const DrawnPage page;
  const MoxObj store = FontGetDefaultStore(page.objects());
  // Only the start of the width list is compared. "1 2 278" gives the characters 1 to 2 the width
  // 278, and "3 [ 355 ]" gives character 3 alone 355; characters not listed have the default,
  // 1000.
  const struct {
    const char *name, *encoding, *collection, *descendant, *widths;
  } cases[] = {
      {"KaGo", "/UniJIS-UCS2-H", "<< /Ordering (Japan1) /Registry (Club) /Supplement 2 >>", "/HeiseiKakuGo-W5",
       "[ 1 2 278 3 [ 355 ] 4 5 556 6 [ 889 ]"},
      {"MSun", "/UniCNS-UTF16-H", "<< /Ordering (CNS1) /Registry (Club) /Supplement 0 >>", "/MSung-Light",
       "[ 1 2 250 3 [ 408 ] 4 [ 668 ]"},
      {"STSo", "/UniGB-UCS2-H", "<< /Ordering (GB1) /Registry (Club) /Supplement 2 >>", "/STSong-Light", "[ 1 [ 207 ]"},
      {"HySm", "/UniKS-UCS2-H", "<< /Ordering (Korea1) /Registry (Club) /Supplement 1 >>", "/HYSMyeongJo-Medium",
       "[ 1 [ 333 ] 2 3 416"},
  };
  for (const auto& [name, encoding, collection, descendant, widths] : cases) {
    const MoxObj font = FontNew(store, atom(name));
    EXPECT_EQ(entry(font, "Encoding"), encoding);
    const MoxObj inner = Mox::elementValue(Mox::entryValue(font, DescendantFonts_K), 0);
    EXPECT_EQ(entry(inner, "BaseFont"), descendant);
    EXPECT_EQ(entry(inner, "CIDSystemInfo"), collection);
    EXPECT_EQ(entry(inner, "DW"), "1000");
    EXPECT_TRUE(entry(inner, "W").starts_with(widths)) << name << entry(inner, "W");
  }
}

TEST_F(BuiltInFonts, ScriptsThatNeedShapingWantAllTheirFilesAndThoseOfEastAsiaAFont) {
  const auto supported = [] {
    // The answers keep this order, so "ynnnny" means yes for Roman and for the number 31, and no
    // for the four between.
    const int32_t scripts[] = {kScriptRoman, kScriptJapanese, kScriptArabic, kScriptHebrew, kScriptThai, 31};
    std::string answers;
    for (const int32_t script : scripts) answers += HaveSupportForScript(script) ? 'y' : 'n';
    return answers;
  };
  EXPECT_EQ(supported(), "ynnnny");
  for (const char* font : {"Amiri-Regular.ttf", "SILEOT.ttf", "Loma.ttf"}) install("Font", font);
  write("settings/lib", "libthai.so.0");
  EXPECT_EQ(supported(), "ynnnny");  // nobody says where the library is
  // The value is the folder within the installation whose lib holds the library. The answers
  // change without FontTerm, and Japanese stays at no for lack of a font file.
  setenv("HAVR_CONFIG", "settings", 1);
  EXPECT_EQ(supported(), "ynyyyy");
  // One missing font takes Arabic, Hebrew and Thai away together, as they are supported only when
  // all the files are there.
  std::filesystem::remove(folder_ / "Resource" / "Font" / "Loma.ttf");
  EXPECT_EQ(supported(), "ynnnny");
}
