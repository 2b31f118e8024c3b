/*
 * Checks the fonts installed on the system and the PDF fonts made from them. System fonts are
 * looked up by name and asked for family, style, script and licence limits; content fonts are then
 * created from them, completed, and examined through their dictionaries. Encodings and content
 * fonts are released by hand, system fonts are not. The results depend on the named fonts being
 * present, down to exact glyph widths.
 */
#include <gtest/gtest.h>

#include "host/api/HSExtra.h"
#include "host/api/PDFEditRead.h"
#include "host/api/PDFEditWrite.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/pdf/objects/StreamData.h"
#include "host/text/SystemFonts.h"
#include "tests/support/TestFonts.h"

using viewer::atom;

namespace {

// Just the name is given, and the other wishes keep their defaults. A name that no font has yields
// a null font, as the check with NoSuchFont shows.
PDSysFont fontNamed(const char* name) {
  const PDSysFontAttributes wanted{.name = atom(name)};
  return PDSysFont::fontForAttributes(&wanted, sizeof wanted, 1);
}

PDSysFontAttributes attributesOf(const char* name) {
  PDSysFontAttributes attributes;
  PDSysFont::fontAttributes(fontNamed(name), &attributes, sizeof attributes);
  return attributes;
}

// Keeps two kinds of emptiness apart: kNoAtom becomes "none" and atom 0 the empty string. The
// ordering of LiberationSans, for one, is "none".
std::string word(HSAtom atom) { return atom == kNoAtom ? "none" : atom == 0 ? "" : viewer::atomText(atom); }

QPDFObjectHandle dictionaryOf(PDEFont font) {
  // Completing comes first, so that the checks on widths, descriptor and font program see the
  // finished dictionary.
  PDFEditWrite::completeContentFont(font, 0);
  return viewer::objectOf(PDFEditRead::contentFontObject(font));
}

}  // namespace

TEST(InstalledFonts, areListedInOneOrderWithTheirTrueNames) {
  std::vector<PDSysFont> first, second;
  // Captures nothing, so that it can be passed as a plain function; the list to fill travels
  // through the untyped pointer.
  const auto collect = [](PDSysFont font, void* list) {
    static_cast<std::vector<PDSysFont>*>(list)->push_back(font);
    return true;
  };
  PDSysFont::enumerateFonts(collect, &first);
  PDSysFont::enumerateFonts(collect, &second);
  // Compares the handles, so both the order and the handles themselves have to be the same in two
  // listings.
  EXPECT_EQ(first, second);

  // The width of a face belongs to its stretch, not to its family: DejaVuSerifCondensed-Italic is
  // of the family DejaVu Serif with SemiCondensed. A font without a known generic family has an
  // empty one.
  const struct {
    const char *name, *family, *stretch, *generic;
    int8_t style;
    int32_t weight, script;
  } cases[] = {
      {"LiberationSans", "Liberation Sans", "Normal", "sans-serif", kRegularStyle, 400, kScriptRoman},
      {"LiberationMono-BoldItalic", "Liberation Mono", "Normal", "monospace", kBoldItalicStyle, 700, kScriptRoman},
      {"DejaVuSerifCondensed-Italic", "DejaVu Serif", "SemiCondensed", "serif", kItalicStyle, 400, kScriptRoman},
      {"Amiri-Bold", "Amiri", "Normal", "", kBoldStyle, 700, kScriptArabic},
      {"Loma", "Loma", "Normal", "", kRegularStyle, 400, kScriptThai},
      {"EzraSIL", "Ezra SIL", "Normal", "", kRegularStyle, 400, kScriptHebrew},
      {"WenQuanYiMicroHei", "WenQuanYi Micro Hei", "Normal", "sans-serif", kRegularStyle, 400,
       kScriptSimplifiedChinese},
  };
  for (const auto& [name, family, stretch, generic, style, weight, script] : cases) {
    const PDSysFont font = fontNamed(name);
    ASSERT_TRUE(font) << name;
    OSFontProperties properties;
    PDSysFont::fontProperties(font, &properties);
    EXPECT_EQ(word(PDSysFont::fontName(font)), name);
    EXPECT_EQ(word(PDSysFont::fontFamilyName(font)), family);
    EXPECT_STREQ(PDSysFont::fontFaceName(font), family);
    EXPECT_EQ(PDSysFont::fontStyleCode(font), style) << name;
    EXPECT_EQ(word(properties.family), family);
    EXPECT_EQ(word(properties.stretch), stretch) << name;
    EXPECT_EQ(word(properties.generic), generic) << name;
    EXPECT_EQ(properties.weight, weight) << name;
    EXPECT_EQ(properties.script, script) << name;
  }
  EXPECT_FALSE(fontNamed("NoSuchFont"));
  // Six capitals and a plus sign are the mark of a subset in PDF font names, and the lookup
  // ignores them.
  EXPECT_EQ(fontNamed("ABCDEF+LiberationSans"), fontNamed("LiberationSans"));
}

TEST(InstalledFonts, tellWhatTheirLicenceForbids) {
  EXPECT_EQ(attributesOf("LiberationSans").protection, 0u);
  EXPECT_EQ(attributesOf("LockedSans-ExtraLight").protection, uint32_t(kNoEmbedding));
  EXPECT_EQ(attributesOf("ViewedSans-ExtraLight").protection, uint32_t(kNoEditableEmbedding));
  EXPECT_EQ(attributesOf("EntireSans-ExtraLight").protection, 0u);
  EXPECT_EQ(word(attributesOf("LiberationSans").ordering), "none");
  // GB1 is the ordering of the character collection for simplified Chinese, in line with the
  // script expected of this font above.
  EXPECT_EQ(word(attributesOf("WenQuanYiMicroHei").ordering), "GB1");
}

// The plug-in makes fonts of documents in this way.
TEST(ContentFonts, bringTheLettersOfTheirEncodingAndNoMore) {
  const PDEEncoding encoding = PDFEditWrite::encodingFromTable(kNoAtom, PDFEditWrite::pdfDocEncodingGlyphNames());
  const PDEFont font = PDFEditWrite::newContentFontEncoded(fontNamed("DejaVuSans"), encoding, kNoAtom, 0x81);
  // The encoding may be released as soon as the font is made; everything below works without it.
  PDFEditWrite::releaseEncoding(encoding);
  QPDFObjectHandle dictionary = dictionaryOf(font);
  EXPECT_TRUE(PDFEditRead::isContentFontEmbedded(font));
  EXPECT_TRUE(dictionary.getKey("/BaseFont").getName().ends_with("+DejaVuSans"));
  const int first = int(dictionary.getKey("/FirstChar").getIntValue());
  // The array starts at /FirstChar, so the code has to be shifted: if that were 32, the width of
  // 'A', code 65, would be item 33.
  const auto width = [&](int code) { return dictionary.getKey("/Widths").getArrayItem(code - first).getIntValue(); };
  EXPECT_EQ(width('A'), 684);
  EXPECT_EQ(width(0xA0), 636);  // the euro sign
  const std::string program = viewer::decodedData(dictionary.getKey("/FontDescriptor").getKey("/FontFile2"));
  EXPECT_LT(program.size(), 100000u);  // of 750 kB
  // The way back from the content font leads to the very system font it was made from.
  EXPECT_EQ(PDSysFont::fontForContentFont(font, 7), fontNamed("DejaVuSans"));

  // The same font, met in a document.
  const PDEFont found = PDFEditRead::contentFontFromObject(PDFEditRead::contentFontObject(font));
  // Read from the dictionary, the name comes without the subset mark that /BaseFont carries.
  PDSysFontAttributes attributes;
  PDFEditRead::contentFontAttributes(found, &attributes, sizeof attributes);
  EXPECT_EQ(word(attributes.name), "DejaVuSans");
  EXPECT_TRUE(PDFEditRead::isContentFontEmbedded(found));
  OSFontProperties properties;
  PDFEditRead::contentFontProperties(found, &properties, 1);
  EXPECT_EQ(word(properties.family), "DejaVu Sans");
  PDFEditRead::releaseContentFont(found);
  PDFEditRead::releaseContentFont(font);
  // Once released, the font is refused with an error instead of being read.
  EXPECT_FALSE(viewer::shielded([&] { PDFEditRead::contentFontObject(font); }));
}

TEST(ContentFonts, respectLicencesAndTellOfMissingCollections) {
  const PDSysFont locked = fontNamed("LockedSans-ExtraLight");
  // With 0x81 the locked font is refused outright; with 0x84, below, it is accepted but stays a
  // mere name, without a font program in its descriptor.
  EXPECT_FALSE(viewer::shielded([&] { PDFEditWrite::newContentFont(locked, 0x81); }));
  const PDEFont named = PDFEditWrite::newContentFont(locked, 0x84);
  EXPECT_FALSE(dictionaryOf(named).getKey("/FontDescriptor").hasKey("/FontFile2"));
  EXPECT_FALSE(PDFEditRead::isContentFontEmbedded(named));
  PDFEditRead::releaseContentFont(named);

  EXPECT_FALSE(viewer::shielded([] { PDFEditWrite::encodingFromCMap(atom("UniMars-UCS2-H")); }));
  // The code of the error can still be asked for after the shielded call has returned.
  EXPECT_EQ(viewer::lastErrorCode(), 0x40030055);

  const PDEEncoding chinese = PDFEditWrite::encodingFromCMap(atom("UniGB-UCS2-H"));
  const PDSysFont hei = fontNamed("WenQuanYiMicroHei");
  EXPECT_NE(PDSysFont::fontCreationFlags(hei, chinese), -1);
  const PDEFont font = PDFEditWrite::newContentFontEncoded(hei, chinese, kNoAtom, 0x84);
  PDFEditWrite::releaseEncoding(chinese);
  QPDFObjectHandle dictionary = dictionaryOf(font);
  EXPECT_EQ(dictionary.getKey("/Encoding").getName(), "/UniGB-UCS2-H");
  // An encoding from a CMap makes a composite font. Its character collection is stated in the
  // descendant font, not at the top, and the ordering there has to match the CMap.
  QPDFObjectHandle system = dictionary.getKey("/DescendantFonts").getArrayItem(0).getKey("/CIDSystemInfo");
  EXPECT_EQ(system.getKey("/Ordering").getStringValue(), "GB1");
  EXPECT_FALSE(system.getKey("/Registry").getStringValue().empty());
  PDFEditRead::releaseContentFont(font);
}
