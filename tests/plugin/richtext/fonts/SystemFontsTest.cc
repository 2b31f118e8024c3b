// Installed fonts under their names, and in documents. Liberation and DejaVu come with the packages that we need.
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/FontNewFromSysFont.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/FontStyleEntries.h"
#include "plugin/richtext/fonts/SysFonts.h"
#include "plugin/richtext/fonts/SystemFontNames.h"
#include "tests/plugin/richtext/Replace.h"
#include "tests/plugin/richtext/WrittenObject.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/TestFonts.h"
#include "tests/support/WithPlugin.h"

namespace {

class SystemFonts : public WithPlugin {
 protected:
  // store_ is made from page_.objects(), so page_ has to be declared, and thereby constructed,
  // before it.
  DrawnPage page_;
  MoxObj store_ = FontGetDefaultStore(page_.objects());
};

}  // namespace

TEST_F(SystemFonts, HaveNames) {
  // Style 1 asks for the bold font, 2 for the italic one and 3 for both, as "LiberationSans-Bold",
  // "LiberationSerif-Italic" and "HeBO" show. The number after a comma is a charset: 204 puts
  // "WinCP1251+" before the name of the same Liberation Serif italic, 0 puts nothing there.
  const struct {
    const char* face;
    int32_t style;
    bool useTables;
    const char* font;
  } cases[] = {
      {"Liberation Sans", 1, true, "LiberationSans-Bold"},
      {"Liberation Sans", 1, false, "LiberationSans-Bold"},
      {"Liberation Serif,204", 2, false, "WinCP1251+LiberationSerif-Italic"},
      {"Liberation Serif,0", 2, false, "LiberationSerif-Italic"},
      {"Arial,0", 3, true, "HeBO"},
      {"Courier New,0", 1, true, "CoBo"},
      {"Symbol,0", 1, true, "Symb"},
      {"Gothic,128", 0, true, "KaGo"},
      {"Mincho,128", 0, true, "KaMi"},
      {"No Such Face", 2, true, "HeOb"},
  };
  for (const auto& [face, style, useTables, font] : cases)
    EXPECT_STREQ(Core::atomText(FontNameFromSysFontNameSure(face, style, useTables)), font) << face;
  // Without "Sure" an unknown face gives kNoAtom, whereas the last case above falls back to "HeOb"
  // for the same face.
  EXPECT_EQ(FontNameFromSysFontName("No Such Face", 0), kNoAtom);
  // The loop has already got "HeBO" for "Arial,0" in style 3 by way of the tables. Asked without
  // them, the face must give what plain "Arial" gives, whatever was answered before, so this check
  // has to stay after the loop.
  EXPECT_EQ(FontNameFromSysFontName("Arial,0", 3, false), FontNameFromSysFontName("Arial", 3))
      << "asked after the tables";

  const PDSysFont bold = SysFontByName(atom("LiberationSans-Bold"));
  EXPECT_EQ(UINameCHSTextFromPDSysFont(bold, false).utf8(), "Liberation Sans Bold");
  EXPECT_EQ(UINameCHSTextFromPDSysFont(bold, true).utf8(), "Liberation Sans");
  EXPECT_TRUE(CanAuthorWithFont(atom("Helvetica-Bold")));
  EXPECT_TRUE(CanAuthorWithFont(atom("LiberationSans-Bold")));
  EXPECT_FALSE(CanAuthorWithFont(atom("No Such Font")));
  // 204 is the charset that leads to the "WinCP1251+" name above. A code page without a charset,
  // such as 7, gives 0.
  EXPECT_EQ(ConvertCharsetFromCodePage(1251), 204);
  EXPECT_EQ(ConvertCharsetFromCodePage(7), 0);
}

// A host whose names are not those in the font files, one of which has gone.
TEST_F(SystemFonts, HavePostScriptNames) {
  const Replace<PDSysFont::fontAttributes,
                [](PDSysFont font, PDSysFontAttributes* attributes, int32_t) {
                  const HSAtom name = PDSysFont::fontName(font);
                  // Raised before the attributes are filled in, so the caller gets no names at all
                  // for this font.
                  if (name == atom("LiberationSans-Bold")) raiseHostError(kErrorGeneric);
                  *attributes = {.name = name, .psName = atom((std::string("PS") + Core::atomText(name)).c_str())};
                }>
      attributes(*gPDSysFontHFT);
  // Each pair is tried in both directions. "No Such Font" is not installed, and its name passes
  // through unchanged either way.
  for (const auto& [name, psName] :
       {std::pair("LiberationSerif", "PSLiberationSerif"), {"No Such Font", "No Such Font"}}) {
    EXPECT_EQ(EnsurePSNameForFont(atom(name)), atom(psName));
    EXPECT_EQ(EnsurePDSysFontNameForFont(atom(psName)), atom(name));
  }
  // The error raised for this font must not reach the caller, who gets the name that was asked for
  // instead of a PostScript name.
  EXPECT_EQ(EnsurePSNameForFont(atom("LiberationSans-Bold")), atom("LiberationSans-Bold"));
}

TEST_F(SystemFonts, BecomeFontsOfTheDocument) {
  const MoxObj font = FontNew(store_, atom("LiberationSans-Bold"));
  ASSERT_TRUE(font);
  // Once made, the font is found in the store under its name, as the same object and not a second
  // one.
  EXPECT_EQ(FontGet(store_, atom("LiberationSans-Bold")), font);
  EXPECT_EQ(written(Mox::entryValue(font, Name_K)), "/LiberationSans-Bold");
  // The objects are compared, not their contents: the font uses the very encoding that the store
  // keeps under PDFDocEncoding.
  EXPECT_EQ(Mox::entryValue(font, Encoding_K), Mox::entryValue(Mox::entryValue(store_, Encoding_K), PDFDocEncoding_K));
  const MoxObj descriptor = FontDescriptorOf(font);
  // FontFile2 is where a PDF keeps a TrueType program, so the font is embedded in the document.
  EXPECT_TRUE(Mox::hasEntry(descriptor, atom("FontFile2")));
  EXPECT_EQ(written(Mox::entryValue(descriptor, FontFamily_K)), "(Liberation Sans)");
  EXPECT_EQ(written(Mox::entryValue(descriptor, FontWeight_K)), "700");
  EXPECT_EQ(GetFontFamilyFromMoxObj(font), atom("Liberation Sans"));

  // Latin letters have one encoding, whatever code page is asked for.
  const MoxObj cyrillic = FontNew(store_, atom("WinCP1251+LiberationSerif"));
  EXPECT_EQ(written(Mox::entryValue(cyrillic, Name_K)), "/WinCP1251+LiberationSerif");
  // The code page shows in the font's name alone; the encoding is the same object that the bold
  // font has.
  EXPECT_EQ(Mox::entryValue(cyrillic, Encoding_K), Mox::entryValue(font, Encoding_K));
  EXPECT_FALSE(Mox::hasEntry(cyrillic, Flags_K));
}

TEST_F(SystemFonts, CanHaveTheirGlyphsForCodes) {
  const ContentFont font = FontNew_Identity(atom("LiberationSans"), false);
  ASSERT_TRUE(font);
  const MoxObj dictionary = PDFEditRead::contentFontObject(font.get());
  EXPECT_EQ(written(Mox::entryValue(dictionary, Encoding_K)), "/Identity-H");
  // Each of these three requests gives an empty ContentFont, so a caller has to test the result
  // before using it.
  EXPECT_FALSE(FontNew_Identity(Helv_K, false));
  EXPECT_FALSE(FontNew_Identity(atom("No Such Font"), false));
  EXPECT_FALSE(FontNew_Identity(atom("LockedSans-ExtraLight"), true)) << "its licence forbids to embed it";
}
