/*
 * Checks the conversion between runs of styled text, XHTML markup and style declarations, without
 * a PDF. Most results are turned into one string that shows text, style and paragraph ends
 * together, so that a failed comparison can be read. Round trips go from runs to markup and back,
 * while tables of foreign markup and declarations test the reading alone. Two readers are used:
 * runsOfMarkup returns nothing for markup it refuses, whereas runsOfText falls back to taking its
 * input as plain text.
 */
#include <gtest/gtest.h>

#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/text/RichMarkup.h"
#include "host/text/StyleStrings.h"

using viewer::RichRun;
using viewer::RichText;
using viewer::RunStyle;

namespace {

std::string utf8(const std::u16string& text) { return viewer::toUTF8(text); }

// One line a run: its text between bars, then its style.
std::string described(const std::optional<RichText>& text) {
  // Refused markup gives "none", but markup that is read and holds no text gives an empty string;
  // the cases rely on the difference.
  if (!text) return "none";
  std::string lines;
  for (const RichRun& run : *text)
    lines += "|" + utf8(run.text) + "|" + declarationsOf(run.style) + (run.endsParagraph ? " end\n" : "\n");
  return lines;
}

PDColorValue rgb(double r, double g, double b) {
  return {kColorRGB, {viewer::toFixed(r), viewer::toFixed(g), viewer::toFixed(b), 0}};
}

}  // namespace

// Ten thousand small elements may not become as many runs: at most 5000 are allowed. The count of
// the letters proves that the limit costs styling or division into runs, but no text.
TEST(RichMarkup, stylesWithoutEndLeaveTheTextWhole) {
  for (const char* each : {"<span>x</span>", "<p>x</p>", "<p/>x"}) {
    std::string markup = "<body>";
    for (int i = 0; i < 10'000; ++i) markup += each;
    const std::optional<RichText> text = viewer::runsOfMarkup(markup + "</body>");
    ASSERT_TRUE(text);
    EXPECT_LE(text->size(), 5000u);
    EXPECT_EQ(std::ranges::count(viewer::plainText(*text), u'x'), 10'000) << each;
  }
}

TEST(RichMarkup, whatIsWrittenComesBackUnchanged) {
  RunStyle times;
  // Quotes, semicolon, backslash and comma have a meaning in declarations, angle brackets and
  // ampersand in XML. This one name therefore has to pass through both kinds of escaping, and must
  // not be split at its comma.
  times.families = {"Times New Roman", "it's; \"odd\" \\ <&>, name", "serif"};
  times.size = 10.5;
  times.weight = 700;
  times.fontStyle = "italic";
  times.stretch = "condensed";
  times.color = rgb(1, 0.2, 0);
  times.underline = true;
  // False says something and is not the same as unset: it has to be written out, or the style that
  // is read back would not be equal.
  times.strikethrough = false;
  times.superscript = false;
  times.subscript = true;
  times.lineSpacing = 12.25;
  RunStyle centered = times;
  centered.alignment = "center";
  RunStyle hebrew;
  hebrew.alignment = "right";
  hebrew.direction = "rtl";

  // Chosen for what XHTML tends to lose: blanks in a row, tabs, line ends inside a run as opposed
  // to ends of paragraphs, and empty paragraphs with a style of their own. The two equal "a" runs
  // must come back as two, not as one.
  const RichText texts[] = {
      {},
      {{u"plain", {}, false}},
      {{u"  blanks  at \t both \n ends  ", {}, false}},
      {{u"one\rrun, <three> & lines\r\r", times, false}},
      {{u"first\r", times, true}, {u"\r", centered, true}, {u"\r", {}, true}, {u"last", centered, false}},
      {{u"a", times, false},
       {u"a", times, false},
       {u"b\r", centered, true},
       {u" \u05E9\u05DC\u05D5\u05DD", hebrew, false}},
      {{u"ends with a line end\r", {}, true}},
      {{u"\u0928\u092E \U0001F600 \u00A0 \uFFFD", hebrew, false}},
  };
  for (const RichText& text : texts) {
    const std::string markup = viewer::markupOf(text);
    const RichText read = viewer::runsOfText(viewer::fromUTF8(markup));
    EXPECT_EQ(described(read), described(text)) << markup;
    // The description above makes a difference readable; this compares the runs themselves, and
    // the next check wants a second writing to give the same markup to the letter.
    EXPECT_TRUE(read == text) << markup;
    EXPECT_EQ(viewer::markupOf(read), markup);
  }
}

TEST(RichMarkup, readsWhatOthersWrite) {
  // In the first case the body sets 12pt, so a span of 50% gets 6pt, and the font shorthand also
  // sets weight 400 and a normal style, which is why each run states them. The line break and
  // indent before the italic word shrink to one blank at the head of its run. The last paragraph
  // of a body gets neither a line end nor an end mark, unless blank lines or an enclosing element
  // follow from the markup.
  const struct {
    const char* markup;
    const char* runs;
  } cases[] = {
      {"<body xmlns='http://www.w3.org/1999/xhtml' style='font:12pt Arial'>\n  <p>Some <b>bold</b> and\r\n  <i>slanted"
       "</i>\n  text.</p>\n  <p dir='ltr'><span style='font-size:50%'>End&#13;here</span></p>\n</body>",
       "|Some |font-family:Arial;font-size:12pt;font-weight:400;font-style:normal\n"
       "|bold|font-family:Arial;font-size:12pt;font-weight:700;font-style:normal\n"
       "| and|font-family:Arial;font-size:12pt;font-weight:400;font-style:normal\n"
       "| slanted|font-family:Arial;font-size:12pt;font-weight:400;font-style:italic\n"
       "| text.\r|font-family:Arial;font-size:12pt;font-weight:400;font-style:normal end\n"
       "|End\rhere|font-family:Arial;font-size:6pt;font-weight:400;font-style:normal\n"},
      {"<div><div><p>a</p></div> <p>b&nbsp;&euro;</p><p/>c<br/>d</div>",
       "|a\r| end\n|b\u00A0&euro;\r| end\n|\r| end\n|c\rd|\n"},
      {"<html><head><title>no</title><style>p "
       "{}</style></head><body><h1>Yes</h1><script>alert()</script></body></html>",
       "|Yes|font-weight:700\n"},
      // Some write the end of a paragraph into it; a second one, "<br/>" and an empty paragraph are blank lines.
      {"<body><p>a<i>b&#13;</i></p><p>c<b>&#13;</b></p><p>&#13;</p><p>d&#13;&#13;</p><p>e<br/></p><p>f&#13;</p></body>",
       "|a|\n|b\r|font-style:italic end\n|c\r| end\n|\r| end\n|d\r\r| end\n|e\r\r| end\n|f|\n"},
      {"<body><title><p>&#13;</p></title></body>", ""},
      {"<body><div>a&#13;<ul></ul></div>b</body>", "|a\r\r| end\n|\r| end\n|b|\n"},
      {"<p>never closed", "none"},
      {"", "none"},
      // From outside nothing is loaded.
      {"<!DOCTYPE p [<!ENTITY x SYSTEM 'file:///etc/hostname'><!ENTITY y 'inside'>]><p>&x;&y;</p>", "|inside|\n"},
  };
  for (const auto& [markup, runs] : cases) EXPECT_EQ(described(viewer::runsOfMarkup(markup)), runs) << markup;
}

TEST(RichMarkup, refusesMarkupThatGrowsBeyondReason) {
  std::string deep, bomb = "<!DOCTYPE p [<!ENTITY a 'aaaaaaaaaaaaaaaaaaaa'>";
  for (int i = 0; i < 100000; ++i) deep += "<b>";
  // Each entity from b to i names the one before it 20 times, and a has 20 letters. So b stands
  // for 400 letters and i for 20 to the ninth power, 512 billion, from a few hundred bytes of
  // markup.
  for (char name = 'b'; name < 'j'; ++name) {
    bomb += std::string("<!ENTITY ") + name + " '";
    for (int i = 0; i < 20; ++i) bomb += std::string("&") + char(name - 1) + ";";
    bomb += "'>";
  }
  EXPECT_FALSE(viewer::runsOfMarkup(deep));
  EXPECT_FALSE(viewer::runsOfMarkup(bomb + "]><p>&i;</p>"));
}

// People write about markup; only whole documents of ours and others' count as such.
TEST(RichMarkup, plainTextStaysAsItIs) {
  // Each text comes back as one unstyled run with its line ends untouched. The last one begins
  // like a whole document but breaks off, so it cannot be parsed and is kept as text.
  for (const char16_t* text : {u"a < b", u"<b>not bold</b>", u"<body>see http</body>", u"line\rline\nline\r\n",
                               u"<?xml version=\"1.0\"?><body xmlns=\"http://www.w3.org/1999/xhtml\"><p>cut of"}) {
    const RichText runs = viewer::runsOfText(text);
    ASSERT_EQ(runs.size(), 1u);
    EXPECT_EQ(utf8(runs[0].text), utf8(text));
    EXPECT_TRUE(runs[0].style.saysNothing());
  }
}

TEST(StyleStrings, readsDeclarationsInEveryFashion) {
  // A pixel is three quarters of a point, so 12px gives 9pt, and the line height of 1.5 times that
  // gives 13.5pt. In rgb(0, 128, 100%) the parts become 00, 80 and FF. The escape \27 is an
  // apostrophe and swallows the blank after it. Values that are malformed or out of range are
  // skipped one by one and leave the style unset.
  const struct {
    const char* text;
    const char* style;
  } cases[] = {
      {"font:sans-serif 12pt", "font-family:sans-serif;font-size:12pt;font-weight:400;font-style:normal"},
      {"font: italic bold 'Times New Roman',Arial,serif 12.0pt; text-align:right; color:#FF0000; text-decoration:"
       "underline line-through ",
       "font-family:'Times New Roman',Arial,serif;font-size:12pt;font-weight:700;font-style:italic;color:#FF0000;"
       "text-decoration:underline line-through;text-align:right"},
      {"FONT: 300 12px/1.5 Times New Roman, serif",
       "font-family:'Times New Roman',serif;font-size:9pt;font-weight:300;font-style:normal;line-height:13.5pt"},
      {"font:  Helvetica 12.0pt;font-stretch:condensed",
       "font-family:Helvetica;font-size:12pt;font-weight:400;font-style:normal;font-stretch:condensed"},
      {"font: ,serif 12.0pt", "font-family:serif;font-size:12pt;font-weight:400;font-style:normal"},
      {"font-family:'a;b\\27 c',\"d\\\"\"; /* color:red; */ color: rgb(0, 128, 100%)",
       "font-family:'a;b\\'c','d\"';color:#0080FF"},
      {"vertical-align:super;color:#abc;text-decoration:none",
       "color:#AABBCC;text-decoration:none;vertical-align:super"},
      {"nonsense;;color;color:;:red;font-size:-4pt;font-size:1e9pt;font-weight:heavy;text-align:up;color:#12345;x:'",
       ""},
  };
  for (const auto& [text, expected] : cases) {
    RunStyle style;
    viewer::readDeclarations(text, style);
    EXPECT_EQ(declarationsOf(style), expected) << text;
    RunStyle again;
    // The expected string is itself a declaration, so reading it must lead to the same style as
    // the looser original.
    viewer::readDeclarations(expected, again);
    EXPECT_TRUE(again == style) << expected;
  }
}
