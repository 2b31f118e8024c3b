/*
 * Checks how a wanted font, given as CSS-like properties, is described as text and matched with
 * real fonts. Most tests fill a CSSFontData from a record built by families() and then have it
 * written out or searched for. The searches go through the document's store, the installed fonts,
 * or both for a whole list at once. What was found is read from the resource name, the system font
 * and the two flags for synthetic bold and italic. The UseNonEmbeddable preference is set outside
 * the fixture, so a test that turns it off turns it on again before it ends.
 */
#include <gtest/gtest.h>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/richtext/fonts/CSSFontSearch.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/SysFonts.h"
#include "plugin/richtext/runs/CRichTextState.h"
#include "plugin/richtext/runs/CSSStyleData.h"
#include "tests/plugin/richtext/WrittenObject.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/TestFonts.h"

namespace {

class CSSFontDataTest : public testing::Test {
 protected:
  DrawnPage page_;
  MoxObj store_ = FontGetDefaultStore(page_.objects());
};

// Builds a record that holds nothing but the family list, in the order given; callers add weight,
// style and stretch to the map afterwards.
CAgg families(std::initializer_list<const char*> names) {
  CAgg::Vector list;
  for (const char* name : names) list.emplace_back(atom(name));
  return CAgg::HSAtomMap{{RichTextFormat::sm_fontFamilyKey, list}};
}

}  // namespace

TEST_F(CSSFontDataTest, WritesItsDescription) {
  // Each row pairs a record with the exact text expected. A size of 0 is written as 12.0pt. The
  // stretch "red;color:blue" is no CSS keyword and is left out, as it would otherwise start a
  // declaration of its own. A name with a space, a comma or an apostrophe is quoted, and the
  // apostrophe in O'Neil becomes \27 so that it does not end the quotes; the space after it closes
  // the escape.
  const struct {
    std::initializer_list<const char*> families;
    int32_t weight;
    const char *style, *stretch;
    double size;
    const char* text;
  } cases[] = {
      {{"Times New Roman", "Arial", "serif"},
       700,
       "italic",
       "normal",
       12,
       "font: italic bold 'Times New Roman',Arial,serif 12.0pt"},
      {{"serif"}, 400, "normal", "normal", 10.5, "font: serif,serif 10.5pt"},
      {{"Symbol", "Courier"}, 400, "oblique", "condensed", 0, "font: Courier,Symbol 12.0pt;font-stretch:condensed"},
      {{"Helvetica"}, 450, "normal", "red;color:blue", 12, "font:  Helvetica 12.0pt"},
      {{"O'Neil; color:red"}, 300, "normal", "normal", 12, "font: 300 'O\\27 Neil; color:red' 12.0pt"},
      {{"Jan,Feb"}, 400, "normal", "normal", 12, "font: 'Jan,Feb' 12.0pt"},
  };
  for (const auto& c : cases) {
    CSSFontData data(store_);
    CAgg record = families(c.families);
    record[RichTextFormat::sm_fontWeightKey] = c.weight;
    record[RichTextFormat::sm_fontStyleKey] = atom(c.style);
    record[RichTextFormat::sm_fontStretchKey] = atom(c.stretch);
    data.setPropsFromCAgg(record);
    EXPECT_EQ(data.createCSSFontDescriptor(fixed(c.size)).utf8(), c.text);
  }
}

TEST_F(CSSFontDataTest, WritesTheStyleOfAParagraph) {
  CSSStyleData data(store_);
  data.setPropsFromRichTextState(CRichTextState());
  // A normal stretch writes no font-stretch part, so the text below holds only font, alignment and
  // colour.
  data.stretch = cssNormal_K;
  EXPECT_EQ(data.createCSSStyleDescriptor(-1).utf8(), "font: Helvetica 12.0pt; text-align:left; color:#000000 ");
  // Only the first colour component is given, at full strength, which comes out as #FF0000. Of the
  // two flags only the second is set, and it yields line-through.
  data.setProps(HFPDColorValueSet(kColorRGB, kFixedOne), RichTextAlignment::kCenter, false, true, fixed(9));
  EXPECT_EQ(data.createCSSStyleDescriptor(-1).utf8(),
            "font: Helvetica 9.0pt; text-align:center; color:#FF0000; text-decoration: line-through ");
}

TEST_F(CSSFontDataTest, KeepsTheBestFontOffered) {
  // One installed font as the search would meet it. isTaken says that it replaces the best so far,
  // isExact that cacheMatchingFont returns true for it.
  struct Offer {
    const char* family;
    int32_t weight;
    bool isItalic, isTaken, isExact;
  };
  const struct {
    int32_t weight;
    const char* style;
    std::vector<Offer> offers;
    bool synthBold, synthItalic;
  } cases[] = {
      {700,
       "normal",
       {{"Other", 700, false, false, false}, {"Arial", 400, false, true, false}, {"Arial", 400, true, false, false}},
       true,
       false},
      {700, "normal", {{"Arial", 400, false, true, false}, {"Arial", 700, false, true, true}}, false, false},
      {400, "italic", {{"Arial", 700, false, true, false}, {"Arial", 400, false, true, false}}, false, true},
      {700, "italic", {{"Arial", 400, false, true, false}}, true, true},
  };
  // These fonts serve only as three distinct handles, as many as the longest row has offers; their
  // real properties do not matter, because each row supplies its own. The callback returns false
  // at the third font, which ends the walk.
  std::vector<PDSysFont> fonts;
  FontsForEach([&](PDSysFont font) {
    fonts.push_back(font);
    return fonts.size() < 3;
  });
  for (const auto& c : cases) {
    CSSFontData data(store_);
    data.setPropsFromCAgg(families({"Arial"}));
    data.weight = c.weight;
    data.style = atom(c.style);
    // Starts as no font, and must stay so while only other families are offered. In the first row
    // "Other" is passed over despite its fitting weight, Arial 400 is taken, and the italic Arial
    // does not displace it.
    PDSysFont best;
    for (std::size_t i = 0; i < c.offers.size(); ++i) {
      const Offer& offer = c.offers[i];
      const OSFontProperties properties{.weight = offer.weight, .italic = offer.isItalic, .family = atom(offer.family)};
      EXPECT_EQ(data.cacheMatchingFont(fonts[i], properties), offer.isExact);
      if (offer.isTaken) best = fonts[i];
      EXPECT_EQ(data.getSysFont(), best);
    }
    // The flags tell what the best font lacks: with 700 wanted and only 400 at hand, bold has to
    // be imitated.
    EXPECT_EQ(data.synthBold, c.synthBold);
    EXPECT_EQ(data.synthItalic, c.synthItalic);
  }
}

// If the caller wants no fonts that others may lack, it gets none behind the first of them, however well it fits.
TEST_F(CSSFontDataTest, SearchesTheDocumentUpToAFontThatIsNotWanted) {
  FontNew(store_, atom("Helv"));
  FontNew(store_, atom("LiberationSerif"));
  PIMoxPutName(Mox::entryValue(store_, Font_K), atom("A"), atom("no font"));  // as damaged files have it
  // Starts from fresh data at each call, so an earlier find cannot leak into the next answer. The
  // family is written in lower case to show that case does not matter.
  const auto isFound = [this] {
    CSSFontData data(store_);
    data.setPropsFromCAgg(families({"liberation serif"}));
    return FontGetFromCSSFontProperties(store_, data) && data.getResourceName() == atom("LiberationSerif");
  };
  EXPECT_TRUE(isFound());
  HavrViewUserInterface::setBooleanPreference("CommonFontPrefs", "UseNonEmbeddable", false);
  EXPECT_FALSE(isFound());
  // With Helv gone no unwanted font comes before LiberationSerif. The damaged entry is still there
  // and does not keep it from being found.
  FontDelete(store_, atom("Helv"));
  EXPECT_TRUE(isFound());
  HavrViewUserInterface::setBooleanPreference("CommonFontPrefs", "UseNonEmbeddable", true);
}

TEST_F(CSSFontDataTest, FindsInstalledFontsAndLeavesTheDocumentAlone) {
  // isExact is the value the search returns. Entire Sans yields a system font and still returns
  // false, because only an ExtraLight face answers the wish for weight 400.
  const struct {
    const char *family, *font;
    bool tryBase, isExact;
  } cases[] = {{"Liberation Sans", "LiberationSans", true, true},
               {"Entire Sans", "EntireSans-ExtraLight", true, false},
               {"Courier", "", false, false}};
  for (const auto& [family, font, tryBase, isExact] : cases) {
    CSSFontData data(store_);
    data.setPropsFromCAgg(families({family}));
    EXPECT_EQ(FontNewFromCSSFontProperties(data, tryBase), isExact) << family;
    EXPECT_EQ(data.getSysFont(), SysFontByName(atom(font))) << family;
    // The search only notes the system font in the data; no resource may appear in the store yet.
    EXPECT_FALSE(FontGet(store_, atom(font)));
  }
  // The same family that is refused above with tryBase false is accepted with true, and gets the
  // short name of the built-in font.
  CSSFontData courier(store_);
  courier.setPropsFromCAgg(families({"Courier"}));
  EXPECT_TRUE(FontNewFromCSSFontProperties(courier, true));
  EXPECT_EQ(courier.getResourceName(), atom("Cour"));
}

// None may suffer from what its neighbours in the list are or get.
TEST_F(CSSFontDataTest, FindsAFontForEachOfAList) {
  // The font is entered a second time under "Own" and its first entry is then deleted, so a match
  // has to report the key in the store and not the font's own name.
  Mox::putEntry(PIMoxDictEnsure(store_, Font_K), atom("Own"), FontNew(store_, atom("LiberationSerif")));
  FontDelete(store_, atom("LiberationSerif"));
  HavrViewUserInterface::setBooleanPreference("CommonFontPrefs", "UseNonEmbeddable", false);
  // The second row gets "Own" although Helvetica stands first: a font the document already has
  // goes before a built-in one that would have to be made. Entire Sans has no bold face, hence the
  // synthetic bold. A generic family leads to Cour, and a wholly unknown one falls back to Helv.
  const struct {
    std::initializer_list<const char*> families;
    int32_t weight;
    const char* font;
    bool synthBold;
  } cases[] = {
      {{"Courier"}, 700, "CoBo", false},
      {{"Helvetica", "Liberation Serif"}, 400, "Own", false},
      {{"Liberation Serif"}, 400, "Own", false},
      {{"Liberation Sans"}, 700, "LiberationSans-Bold", false},
      {{"Entire Sans"}, 700, "EntireSans-ExtraLight", true},
      {{"No Such Family", "monospace"}, 400, "Cour", false},
      {{"No Such Family"}, 400, "Helv", false},
  };
  std::vector<CSSFontData> list;
  for (const auto& c : cases) {
    list.emplace_back(store_).setPropsFromCAgg(families(c.families));
    list.back().weight = c.weight;
  }
  // The whole list goes in at once with the preference off. CoBo, made for the first row, must not
  // end the search of the rows behind it.
  FontGetOrNewFromCSSFontProperties(store_, list);
  HavrViewUserInterface::setBooleanPreference("CommonFontPrefs", "UseNonEmbeddable", true);
  for (std::size_t i = 0; i < list.size(); ++i) {
    EXPECT_STREQ(Core::atomText(list[i].getResourceName()), cases[i].font);
    EXPECT_TRUE(FontGet(store_, atom(cases[i].font))) << cases[i].font;
    EXPECT_EQ(list[i].synthBold, cases[i].synthBold) << cases[i].font;
  }
  EXPECT_FALSE(FontGet(store_, atom("HeBo"))) << "nobody uses it";
}
