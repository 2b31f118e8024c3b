/*
 * Builds small font dictionaries with different encodings and checks how text is turned into their
 * codes and back. A simple font takes one byte a character, from a named encoding, from its
 * Differences or, without an Encoding, from the codes of PDFDocEncoding; an East Asian font
 * follows the CMap it names. The glyph names that Differences use are looked up in a list, which
 * has a test of its own.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "plugin/richtext/fonts/CFontEncodingConverter.h"
#include "plugin/richtext/fonts/EStrFontEncoding.h"
#include "plugin/richtext/fonts/GlyphNames.h"
#include "tests/plugin/richtext/runs/StyledText.h"

namespace {

class CFontEncodingConverterTest : public testing::Test {
 protected:
  MoxObj name(const char* text) { return Mox::newName(objects_, false, Core::atomFromText(text)); }
  static void put(MoxObj dictionary, const char* key, MoxObj value) {
    Mox::putEntry(dictionary, Core::atomFromText(key), value);
  }
  MoxObj dictionary() { return Mox::newDictionary(objects_, true, 4); }

  MoxObj newFont(MoxObj encoding) {
    const MoxObj font = dictionary();
    put(font, "Type", name("Font"));
    put(font, "Subtype", name("Type1"));
    put(font, "BaseFont", name("Sample"));
    if (encoding) put(font, "Encoding", encoding);
    return font;
  }
  PDFont simpleFont(MoxObj encoding) { return PDModel::fontFromObject(newFont(encoding)); }

  // Numbers and names as in a PDF file: {"39", "quotesingle"}.
  PDFont fontWithDifferences(const char* base, std::initializer_list<const char*> differences) {
    const MoxObj encoding = dictionary(), list = Mox::newArray(objects_, false, 4);
    // A number sets the code for the name after it, and further names take the codes that follow:
    // after "128" come uni0416 at 128 and afii10017 at 129.
    for (const char* entry : differences)
      Mox::putElement(list, Mox::arrayLength(list),
                      isdigit(*entry) ? Mox::newInteger(objects_, false, atoi(entry)) : name(entry));
    put(encoding, "BaseEncoding", name(base));
    put(encoding, "Differences", list);
    return simpleFont(encoding);
  }
  PDFont eastAsianFont(const char* collection, const char* encoding) {
    const MoxObj font = newFont(name(encoding)), descendant = dictionary(), system = dictionary(),
                 descendants = Mox::newArray(objects_, false, 1);
    // Takes the place of the Type1 that newFont has put there. In a composite font the collection
    // is named by the descendant, not by the font itself.
    put(font, "Subtype", name("Type0"));
    put(system, "Ordering", Mox::newString(objects_, false, collection, int32_t(strlen(collection))));
    put(descendant, "CIDSystemInfo", system);
    Mox::putElement(descendants, 0, descendant);
    put(font, "DescendantFonts", descendants);
    return PDModel::fontFromObject(font);
  }

  // Has to stand before objects_, which is initialized from it: members are made in the order of
  // their declaration.
  StyledText styled_;
  MoxDoc objects_ = styled_.objects();
};

}  // namespace

TEST_F(CFontEncodingConverterTest, CharactersBecomeTheCodesOfTheFont) {
  const PDFont win = simpleFont(name("WinAnsiEncoding")), mac = simpleFont(name("MacRomanEncoding")),
               plain = simpleFont({}),
               renamed = fontWithDifferences("WinAnsiEncoding", {"39", "quotesingle", "128", "uni0416", "afii10017",
                                                                 "149", "bullet", "200", "unheardof"}),
               other = fontWithDifferences("WinAnsiEncoding", {"128", "Delta"}),
               japanese = eastAsianFont("Japan1", "UniJIS-UCS2-H"), ofBytes = eastAsianFont("Japan1", "90ms-RKSJ-H");
  // What a simple font lacks becomes its bullet, 95, A5 or 80 in the three encodings, and a pair
  // of surrogates becomes a single one. Differences also take away: with 128 renamed the euro is
  // gone, and 200 is lost to a name that stands for no character. In the East Asian font of bytes
  // a question mark takes the place of the Thai letter.
  const struct {
    PDFont font;
    const char16_t* text;
    // Needs its length where a zero byte would end a plain literal, as in the two bytes that come
    // out without a font.
    std::string_view codes;
  } cases[] = {
      {win, u"a\u20AC\u2022\u00E9\u0416", "a\x80\x95\xE9\x95"},
      {mac, u"a\u20AC\u2022\u00E9\u02C7\u0416", "a\xDB\xA5\x8E\xFF\xA5"},
      {plain, u"a\u20AC\u0416", "a\xA0\x80"},
      {renamed, u"'\u0416\u0410\u20AC\u00C8", "'\x80\x81\x95\x95"},
      {other, u"\u0416\u20AC\u2206", "\x95\x95\x80"},
      {win, u"\U0001F600", "\x95"},
      {japanese, u"\u3042", {"\x30\x42", 2}},
      {ofBytes, u"a\u3042\u0E01b", "a\x82\xA0?b"},
      {{}, u"a", {"\0a", 2}},
  };
  for (const auto& [font, text, codes] : cases) EXPECT_EQ(CFontEncodingConverter(font).toFontEncoding(text), codes);
}

TEST_F(CFontEncodingConverterTest, SomeSignsHaveOtherPlacesInTheFarEast) {
  // The collection decides, not the character alone: a backslash becomes a yen sign in Japan1, a
  // wide won sign in Korea1, and stays as it is in CNS1.
  EXPECT_EQ(CFontEncodingConverter(eastAsianFont("Japan1", "UniJIS-UCS2-H")).remapCJK(u'\\'), u'\u00A5');
  EXPECT_EQ(CFontEncodingConverter(eastAsianFont("Korea1", "UniKS-UCS2-H")).remapCJK(u'\u00A3'), u'\uFFE1');
  EXPECT_EQ(CFontEncodingConverter(eastAsianFont("Korea1", "KSCms-UHC-H")).remapCJK(u'\\'), u'\uFFE6');
  EXPECT_EQ(CFontEncodingConverter(eastAsianFont("CNS1", "UniCNS-UTF16-H")).remapCJK(u'\\'), u'\\');
}

TEST_F(CFontEncodingConverterTest, TextsGoIntoAFontAndBack) {
  const std::pair<PDFont, const char*> cases[] = {
      {simpleFont(name("WinAnsiEncoding")), "dash \x96 \x93"},
      {simpleFont(name("MacRomanEncoding")), "dash \xD0 \xD2"},
      {simpleFont({}), "dash \x85 \x8D"},
      {eastAsianFont("Japan1", "UniJIS-UCS2-H"), nullptr},
  };
  for (const auto& [font, codes] : cases) {
    const CEStr original = "dash \u2013 \u201C";
    CEStr text = original;
    _EStrRec record = *text.get();
    EStrSetEncodingWithPDFont(&record, font);
    EXPECT_EQ(record.encoding(), EStrGetPDFontEncoding(font));
    // The East Asian font has no expected bytes here; it is held to its encoding and to the way
    // back.
    if (codes) {
      EXPECT_EQ(record.bytes(), codes);
    }
    EStrSetEncodingToUCSFromPDFont(&record, font);
    EXPECT_EQ(CEStr(&record), original);
  }
}

TEST(GlyphNames, TheListIsWhole) {
  // "uni" takes four hexadecimal digits, so the G spoils the name. What gives no single unit,
  // because it is unknown, empty or stands for two, comes back as 0.
  const std::pair<const char*, char16_t> cases[] = {{"A", u'A'},
                                                    {"zukatakana", u'\u30BA'},
                                                    {"eacute", u'\u00E9'},
                                                    {"Euro", u'\u20AC'},
                                                    {"afii10017", u'\u0410'},
                                                    {"uni20AC", u'\u20AC'},
                                                    {"uni20AG", u'\0'},
                                                    {"unheardof", u'\0'},
                                                    {"", u'\0'},
                                                    {"dalethatafpatah", u'\0'}};  // two characters
  for (const auto& [name, unit] : cases) EXPECT_EQ(UnitOfGlyphName(name), unit) << name;
}
