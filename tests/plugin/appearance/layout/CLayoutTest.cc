/*
 * Draws with CLayout and checks the result at three levels: the content text it writes, the
 * objects it creates, and the colours on a page. The layout remembers its graphics state and
 * writes an operator only when something changes, so many tests compare the exact text. While
 * drawing it also gathers resources, the bounding box and the widest line. createStream turns all
 * this into a form object, and addPageContents puts it on a page. The later tests cover forms
 * wrapped in groups for opacity, and pages that share their resources.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>
#include <numbers>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/TextDocument.h"

namespace {

constexpr PDColorValue kNothing = HFPDColorValueSet(kColorNone);
constexpr double kPi = std::numbers::pi;

HSAtom atom(const char* text) { return Core::atomFromText(text); }

struct Case {
  const char* name;
  void (*draw)(CLayout&);
  const char* content;
};

// Each case gets a layout of its own, because the remembered state of one would suppress operators
// in the next.
void expectContents(std::initializer_list<Case> cases) {
  for (const Case& c : cases) {
    CLayout layout;
    c.draw(layout);
    EXPECT_EQ(layout.getDesc(), c.content) << c.name;
  }
}

}  // namespace

TEST(CLayout, WritesOnlyWhatChanges) {
  expectContents({
      {"what holds at the start",
       [](CLayout& l) {
         // These values already hold at the start, so nothing may be written.
         l.resetGState();
         l.setOpacities(kFixedOne, kFixedOne, Normal_K);
       },
       ""},
      {"lines",
       [](CLayout& l) {
         // The second round asks for what already holds and writes nothing; only the empty dash
         // after the loop is a change again.
         for (int i = 0; i < 2; ++i) {
           l.setLineWidth(fixed(0.75));
           l.setLineCap(1);
           l.setDash({.lengths = {fixed(3), fixed(2)}, .count = 2});
         }
         l.setDash({});
       },
       "0.75 w\n1 J\n[3 2 ] 0 d\n[] 0 d\n"},
      {"a dash with a false count",
       [](CLayout& l) {
         // The count claims 1000 lengths, but the array holds ten, and no more than those may be
         // read.
         _DashRec dash{.count = 1000};
         dash.lengths.fill(kFixedOne);
         l.setDash(dash);
       },
       "[1 1 1 1 1 1 1 1 1 1 ] 0 d\n"},
      {"saved states",
       [](CLayout& l) {
         // A restore without a save writes nothing. After the real one the width is back at its
         // old value, so setting 2 has to be written a second time.
         l.grestore();  // without gsave
         l.gsave();
         l.setLineWidth(fixed(2));
         l.grestore();
         l.setLineWidth(fixed(2));
       },
       "q\n2 w\nQ\n2 w\n"},
      {"colours",
       [](CLayout& l) {
         // Three equal parts are written as gray. Setting no colour writes nothing but replaces
         // the remembered one, so the same gray appears again after it. Numbers are cut to four
         // decimals: a third becomes 0.3333.
         l.setFillRGB(fixed(0.5), fixed(0.5), fixed(0.5));
         l.setFillColor(kNothing);
         l.setFillGray(fixed(0.5));
         l.setStrokeRGB(fixed(1), 0, fixed(1.0 / 3));
         l.setStrokeCMYK(0, 0, 0, fixed(1));
         l.setFillCMYK(fixed(1), 0, 0, 0);
       },
       "0.5 g\n0.5 g\n1 0 0.3333 RG\n0 0 0 1 K\n1 0 0 0 k\n"},
      {"a colour after a pattern, and the pattern again",
       [](CLayout& l) {
         // The g operator also changes the colour space. Going back to the pattern therefore needs
         // both cs and scn again, and the gray after the pattern must not be skipped although it
         // was set before.
         l.setFillGray(fixed(0.5));
         for (int i = 0; i < 2; ++i) {
           l.setFillColorSpace(PatternDeviceRGB_K);
           l.setFillColorN(squiggly_K, {fixed(1), 0, 0});
           l.setFillGray(fixed(0.5));
         }
       },
       "0.5 g\n"
       "/Pattern+DeviceRGB cs\n1 0 0 /squiggly scn\n0.5 g\n"
       "/Pattern+DeviceRGB cs\n1 0 0 /squiggly scn\n0.5 g\n"},
      {"opacity",
       [](CLayout& l) {
         // An empty blend mode writes nothing, and neither does the repeated 0.5. The last 0.5 is
         // a change again and gets a third state, R2, instead of going back to R0.
         l.setBlendMode(kNoAtom);
         for (const double opacity : {0.5, 0.5, 0.3, 0.5}) l.setFillOpacity(fixed(opacity));
       },
       "/R0 gs\n/R1 gs\n/R2 gs\n"},
  });
}

// Whoever changes the state for a while can put back what was there.
TEST(CLayout, TellsItsState) {
  CLayout layout;
  layout.setFlat(fixed(5));
  layout.setLineCap(2);
  layout.setLineJoin(1);
  layout.setMiterLimit(fixed(4));
  layout.setOpacities(fixed(0.5), fixed(0.25), Multiply_K);
  layout.setTextCharacterSpacing(fixed(1));
  layout.setTextWordSpacing(fixed(2));
  layout.setTextHorizontalScaling(fixed(90));
  layout.setTextLeading(fixed(14));
  layout.setTextFont(atom("Helv"), fixed(9));
  layout.setTextRender(3);
  layout.setStrokeColorSpace(atom("Spot"));
  layout.setFillColorSpace(PatternDeviceRGB_K);
  // The text is taken before the pattern colour is set, since only the colour space is copied
  // below. The space must still be told correctly once a colour in it has been chosen.
  const std::string state = layout.getDesc();
  layout.setFillColorN(squiggly_K, {fixed(1), 0, 0});  // a colour of that space

  // If a getter told a wrong value, the second layout would write a different operator or leave
  // one out, and the two texts would differ.
  CLayout again;
  again.setFlat(layout.getFlat());
  again.setLineCap(layout.getLineCap());
  again.setLineJoin(layout.getLineJoin());
  again.setMiterLimit(layout.getMiterLimit());
  again.setOpacities(layout.getFillOpacity(), layout.getStrokeOpacity(), layout.getBlendMode());
  again.setTextCharacterSpacing(layout.getTextCharacterSpacing());
  again.setTextWordSpacing(layout.getTextWordSpacing());
  again.setTextHorizontalScaling(layout.getTextHorizontalScaling());
  again.setTextLeading(layout.getTextLeading());
  again.setTextFont(layout.getTextFont(), layout.getTextFontSize());
  again.setTextRender(layout.getTextRender());
  again.setStrokeColorSpace(layout.getStrokeColorSpace());
  again.setFillColorSpace(layout.getFillColorSpace());
  EXPECT_EQ(again.getDesc(), state);
}

TEST(CLayout, DrawsShapes) {
  expectContents({
      {"rectangles from any corner",
       [](CLayout& l) {
         // This form takes a corner, a width and a height, the next one a box. That box has its
         // left and right and its top and bottom swapped, and still gives the same operator.
         l.rect(10.0, 20.0, 30.0, 40.0);
         l.rect(box(40, 60, 10, 20));
       },
       "10 20 30 40 re\n10 20 30 40 re\n"},
      {"an ellipse", [](CLayout& l) { l.ellipse(box(9, 0, 0, 9)); },
       "4.5 9 m\n7 9 9 7 9 4.5 c\n9 2 7 0 4.5 0 c\n2 0 0 2 0 4.5 c\n0 7 2 9 4.5 9 c\nh\n"},
      {"curves with one control point",
       [](CLayout& l) {
         // v uses the current point as its first control point, and y uses the end as its second,
         // so each needs only two points.
         l.moveto(0.0, 0.0);
         l.curvetoV({fixed(1), fixed(2)}, {fixed(3), 0});
         l.curvetoY({fixed(4), fixed(2)}, {fixed(6), 0});
       },
       "0 0 m\n1 2 3 0 v\n4 2 6 0 y\n"},
      {"an eighth of a circle, and back",
       [](CLayout& l) {
         // The last flag decides whether the arc begins with a move, the one before it whether it
         // runs from the end back to the start. The second arc thus continues at the point where
         // the first one stopped.
         l.arcto(0, 0, 10, 0, kPi / 4, false, true);
         l.arcto(0, 0, 10, 0, kPi / 4, true, false);
       },
       "10 0 m\n10 2.6522 8.9464 5.1957 7.0711 7.0711 c\n8.9464 5.1957 10 2.6522 10 0 c\n"},
      {"arcs that are none",
       [](CLayout& l) {
         // Equal angles leave just the move to the start, (10 cos 1, 10 sin 1). Angles or radii
         // that are not finite write nothing at all.
         l.arcto(0, 0, 10, 1, 1, false, true);
         l.arcto(0, 0, std::numeric_limits<double>::quiet_NaN(), 0, 1, false, true);
         l.arcto(0, 0, 10, 0, std::numeric_limits<double>::infinity(), false, true);
       },
       "5.403 8.4147 m\n"},
  });
  // An end before the start lies a turn on; thousands of turns are not drawn one by one.
  const struct {
    double start, end;
    int pieces;
  } arcs[] = {{0, kPi / 2, 2}, {0, 2 * kPi, 8}, {0, 100 * kPi / 180, 4}, {1, 1 - kPi / 2, 8}, {0, 1e9, 16}};
  // 90 degrees take two pieces and 100 already four. From 1 to 1 - pi / 2 the arc goes on to the
  // next turn and sweeps 270 degrees.
  for (const auto& [start, end, pieces] : arcs) {
    CLayout layout;
    layout.arcto(0, 0, 10, start, end, false, true);
    // Here c stands only in curve operators, so counting the letter counts the pieces.
    EXPECT_EQ(std::ranges::count(layout.getDesc(), 'c'), pieces) << end;
    // The end point has to be right within two fixed-point steps, even after the turns of 1e9 have
    // been cut down.
    EXPECT_NEAR(layout.getCurrentPoint().h, fixed(10 * std::cos(end)), 2) << end;
  }
}

TEST(CLayout, PaintsWithTheColorsThereAre) {
  // Without a colour the stroke or the fill is left out, and n ends the path when neither remains.
  // Without a stroke the closing operators fall back to a plain fill, which closes open paths by
  // itself.
  const struct {
    void (CLayout::*paint)();
    const char *both, *fill, *stroke, *none;
  } cases[] = {
      {&CLayout::stroke, "S", "n", "S", "n"},
      {&CLayout::fill, "f", "f", "n", "n"},
      {&CLayout::fillStroke, "B", "f", "S", "n"},
      {&CLayout::eofillStroke, "B*", "f*", "S", "n"},
      {&CLayout::eofill, "f*", "f*", "n", "n"},
      {&CLayout::closePathStroke, "s", "n", "s", "n"},
      {&CLayout::closePathFillStroke, "b", "f", "s", "n"},
      {&CLayout::closePathEOFillStroke, "b*", "f*", "s", "n"},
  };
  for (const auto& c : cases) {
    // The order matches the bits of i: bit 0 takes the stroke colour away and bit 1 the fill
    // colour, so 1 leaves the fill and 2 the stroke.
    const char* const expected[] = {c.both, c.fill, c.stroke, c.none};
    for (int i = 0; i < 4; ++i) {
      CLayout layout;
      if (i & 1) layout.setStrokeColor(kNothing);
      if (i & 2) layout.setFillColor(kNothing);
      (layout.*c.paint)();
      EXPECT_EQ(layout.getDesc(), std::string(expected[i]) + "\n");
      // Only a path that was stroked counts for the line width, so n and f leave it at 0.
      EXPECT_EQ(layout.getMaxLineWidth(), strchr("nf", expected[i][0]) ? 0 : kFixedOne) << expected[i];
    }
  }
}

TEST(CLayout, KnowsTheBoxOfWhatItDrew) {
  CLayout layout;
  layout.setLineWidth(fixed(4));
  layout.concatMatrix({.a = fixed(2), .d = fixed(2), .h = fixed(100)});
  layout.rect(10.0, 20.0, 30.0, 40.0);
  layout.stroke();
  // The rectangle 10 20 40 60 is doubled and moved to 120 40 180 120. The line is 4 * 2 = 8 wide,
  // and half of it, 4, is added on each side.
  EXPECT_EQ(layout.getBBox(), box(116, 36, 184, 124));
  // The adjusted box adds 2 more on each side, but a box set by hand, as below, comes back
  // unchanged.
  EXPECT_EQ(layout.getAdjustedBBox(), box(114, 34, 186, 126));
  layout.setBBox(box(0, 0, 10, 10));
  EXPECT_EQ(layout.getAdjustedBBox(), box(0, 0, 10, 10));
}

TEST(CLayout, FormsAreTurnedAboutTheirMiddle) {
  const DrawnPage page;
  CLayout layout;
  // A layout without content gives no form. newPath() below writes an operator, so that there is
  // one.
  EXPECT_FALSE(layout.createStream(page.objects()));
  layout.setBBox(box(10, 20, 110, 70));
  layout.newPath();
  // At 0 and 180 degrees the box 10 20 110 70 lands on 0 0 100 50, at 90 and 270 degrees on 10 -10
  // 60 90. For example, 90 degrees take the corner (10, 20) to (80 - 20, 10 - 20) = (60, -10).
  const struct {
    int16_t rotation;
    HSFixedMatrix matrix;
  } cases[] = {
      {0, {.h = fixed(-10), .v = fixed(-20)}},
      {90, {0, fixed(1), fixed(-1), 0, fixed(80), fixed(-20)}},
      {180, {fixed(-1), 0, 0, fixed(-1), fixed(110), fixed(70)}},
      {270, {0, fixed(-1), fixed(1), 0, fixed(-10), fixed(100)}},
  };
  for (const auto& [rotation, matrix] : cases) {
    const MoxObj form = layout.createStream(page.objects(), rotation);
    EXPECT_EQ(PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K), matrix) << rotation;
  }
}

TEST(CLayout, PiecesOfContentShareOneForm) {
  const DrawnPage page;
  CLayout layout;
  std::string content;
  for (const double opacity : {0.5, 0.25}) {
    layout.gsave();
    layout.setFillOpacity(fixed(opacity));
    layout.rect(100 * opacity, 0.0, 20.0, 20.0);
    layout.fill();
    // The Q is added by hand. Restart() drops the text with its q, so the grestore() after it
    // brings back the state but writes nothing.
    content += layout.getDesc() + "Q\n";
    layout.Restart();
    layout.grestore();
    EXPECT_EQ(layout.getDesc(), "");
  }
  // The layout still holds the resources of both pieces. Had the second piece reused the name of
  // the first, both rectangles would show the same opacity.
  layout.setDesc(content);
  layout.addPageContents(page);
  EXPECT_NEAR(page(60, 10) & 0xFF, 0x80, 1);
  EXPECT_NEAR(page(30, 10) & 0xFF, 0xC0, 1);
}

TEST(CLayout, FormsAreGroupsOnlyWhileTheyShallBe) {
  const DrawnPage page;
  CLayout layout;
  layout.newPath();
  // The first flag asks for an isolated group, the second for a knocked out one. Undoing the group
  // has to clear both as well.
  layout.makeTransparencyGroup(true, false);
  EXPECT_TRUE(layout.isTransparencyGroup() && layout.isIsolated() && !layout.isKnockedOut());
  EXPECT_TRUE(Mox::hasEntry(Mox::streamDictionary(layout.createStream(page.objects())), Group_K));
  layout.makeNotTransparencyGroup();
  EXPECT_FALSE(layout.isTransparencyGroup() || layout.isIsolated() || layout.isKnockedOut());
  EXPECT_FALSE(Mox::hasEntry(Mox::streamDictionary(layout.createStream(page.objects())), Group_K));
}

TEST(CLayout, LongContentIsCompressed) {
  const DrawnPage page;
  // 256 bytes stay as they are and 257 are compressed; decoding gives back the same content either
  // way.
  for (const std::size_t size : {256, 257}) {
    CLayout layout;
    layout.setDesc(std::string(size, ' '));
    const MoxObj stream = layout.createStream(page.objects());
    EXPECT_EQ(Mox::hasEntry(Mox::streamDictionary(stream), Filter_K), size > 256);
    EXPECT_EQ(HostStream(Mox::openStream(stream, kMoxStreamDecoded)).readToEnd(), layout.getDesc());
  }
}

TEST(CLayout, ClipsByTheEvenOddRuleAndMarksContent) {
  const DrawnPage page;
  CLayout layout;
  layout.rect(0.0, 0.0, 40.0, 40.0);
  // Lies inside the first rectangle and runs the same way round. The even-odd rule makes it a
  // hole, while the nonzero rule would have kept it.
  layout.rect(10.0, 10.0, 20.0, 20.0);
  layout.eoclip();
  // A clip takes effect only when the path is ended, here without painting it.
  layout.newPath();
  const std::size_t start = layout.getDesc().size();
  layout.mcSequence(atom("Span"));
  // The dictionary goes into the resources and is named by P0. The sequence after it is closed by
  // passing no atom.
  layout.mcPoint(atom("Here"), Mox::newDictionary(page.objects(), false, 1));
  layout.mcSequence(kNoAtom);
  EXPECT_EQ(std::string(layout.getDesc()).substr(start), "/Span BMC\n/Here /P0 DP\nEMC\n");
  layout.setFillRGB(0, fixed(1), 0);
  layout.rect(0.0, 0.0, 40.0, 40.0);
  layout.fill();
  layout.addPageContents(page);
  EXPECT_EQ(page(5, 5), 0x00FF00u);
  EXPECT_EQ(page(20, 20), 0xFFFFFFu);
}

TEST(CLayout, ResourcesComeAlong) {
  const DrawnPage page, other;
  CLayout mark;
  mark.setFillRGB(0, fixed(1), 0);
  mark.rect(0.0, 0.0, 20.0, 20.0);
  mark.fill();
  const HSAtom name = atom("A mark");
  CLayout layout;
  // The form belongs to another document, so it has to be brought over before the page can show
  // it.
  layout.addXObjectResource(name, kNoAtom, mark.createStream(other.objects()));
  layout.addXObjectResource(name, kNoAtom, MoxObj());  // the first one stays
  layout.addFontResource(atom("Helv"));                // found or made in the document
  layout.doForm(name, true);
  EXPECT_EQ(layout.getBBox(), box(0, 0, 21, 21));  // with room for a line
  EXPECT_EQ(layout.generateResourceName(XObject_K, "Im"), atom("Im1"));

  const MoxObj form = layout.createStream(page.objects());
  const MoxObj resources = Mox::entryValue(Mox::streamDictionary(form), Resources_K);
  EXPECT_EQ(Mox::objectType(Mox::entryValue(Mox::entryValue(resources, Font_K), atom("Helv"))), kMoxDictionary);
  // The form of the layout is drawn through a second one, so the green square appears only if the
  // resources of both levels are there.
  CLayout contents;
  contents.addXObjectResource(Form_K, kNoAtom, form);
  contents.doForm(Form_K, false);
  contents.addPageContents(page);
  EXPECT_EQ(page(10, 10), 0x00FF00u);
  EXPECT_EQ(page(30, 10), 0xFFFFFFu);
}

TEST(CLayout, WrapsFormsForOpacityAndBack) {
  const DrawnPage page;
  CLayout mark;
  mark.setFillRGB(fixed(1), fixed(1), 0);
  mark.rect(0.0, 0.0, 50.0, 50.0);
  mark.fill();
  const MoxObj form = mark.createStream(page.objects());
  // Full opacity in normal mode changes nothing, so the form itself comes back without a group. In
  // the same way, unwrapping a form that was not wrapped returns it as it is.
  EXPECT_EQ(CLayout::maybeWrapForOpacity(form, kFixedOne, Normal_K), form);
  EXPECT_EQ(CLayout::maybeUnwrapFromOpacity(form), form);

  CLayout layout;
  layout.setFillRGB(0, fixed(1), fixed(1));
  layout.rect(0.0, 0.0, 100.0, 25.0);
  layout.fill();
  // The blend mode alone is reason enough for a group, even at full opacity.
  const MoxObj wrapped = CLayout::maybeWrapForOpacity(form, kFixedOne, Multiply_K);
  layout.addXObjectResource(Form_K, kNoAtom, wrapped);
  layout.doForm(Form_K, false);
  layout.addPageContents(page);
  EXPECT_EQ(page(10, 40), 0xFFFF00u);
  // Yellow multiplied by the cyan band leaves green, the one part both have. Above the band yellow
  // meets white and stays yellow.
  EXPECT_EQ(page(10, 10), 0x00FF00u);

  const MoxObj inside = CLayout::maybeUnwrapFromOpacity(wrapped);
  EXPECT_NE(inside, wrapped);
  EXPECT_EQ(CLayout::maybeUnwrapFromOpacity(inside), inside);
  MoxObj half = CLayout::maybeWrapForOpacity(form, fixed(0.5), Normal_K);
  EXPECT_EQ(HostStream(Mox::openStream(half, kMoxStreamDecoded)).readToEnd(), "/R0 gs\n/MWFOForm Do\n");
  // However often it changes, no form lies deeper than before.
  for (int i = 0; i < 3; i++) {
    // The old wrapping is taken off before a new one is put on. Wrapping the wrapped form would
    // add one level with each change and multiply the opacities.
    EXPECT_EQ(CLayout::maybeUnwrapFromOpacity(half), form);
    half = CLayout::maybeWrapForOpacity(CLayout::maybeUnwrapFromOpacity(half), fixed(0.25), Normal_K);
  }
}

// Earlier versions left such stamps: each change of the opacity has put a group round the last one.
TEST(CLayout, FindsTheFormInsideManyGroups) {
  const DrawnPage page;
  CLayout mark;
  mark.rect(0.0, 0.0, 50.0, 50.0);
  mark.fill();
  const MoxObj form = mark.createStream(page.objects());
  // Puts one group around a form, drawn under the given name.
  const auto drawing = [&](MoxObj inside, HSAtom name) {
    CLayout group;
    group.makeTransparencyGroup(false, false);
    group.addXObjectResource(name, kNoAtom, inside);
    group.doForm(name, true);
    return group.createStream(page.objects());
  };
  MoxObj nested = form;
  // 300 groups lie inside each other under the ordinary name, and only the outermost one uses the
  // name that wrapping gives. Unwrapping has to go through them all and return the innermost form.
  for (int i = 0; i < 300; i++) nested = drawing(nested, Form_K);
  EXPECT_EQ(CLayout::maybeUnwrapFromOpacity(drawing(nested, atom("MWFOForm"))), form);
}

// Two pages inherit a state R0 that hides everything; the first also leaves its contents magnified.
TEST(CLayout, PageContentsDisturbNothingAndNobody) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add(
      "<< /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 100 100]"
      " /Resources << /ExtGState << /R0 << /ca 0 >> >> >> >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R >>");
  // The scale by 5 and the state R0 are still in force when this stream ends, so content simply
  // appended to it would be magnified and invisible.
  text.addStream("", "1 0 0 rg 0 0 100 50 re f 5 0 0 5 0 0 cm /R0 gs 0 0 20 20 re f");
  const TextDocument document(text, 1);
  const TestPage first(document, 0), second(document, 1);
  CLayout layout;
  // The layout also calls its first state R0, while the page inherits an R0 of opacity 0. The two
  // must not be mixed up.
  layout.setFillOpacity(fixed(0.5));
  layout.rect(0.0, 0.0, 20.0, 100.0);
  layout.fill();
  layout.addPageContents(first);
  // Black at half opacity over white gives about 0x80. Five times larger, the strip would also
  // cover (50, 80), which has to stay white.
  EXPECT_NEAR(colorAt(first, 10, 80) & 0xFF, 0x80, 1);
  EXPECT_EQ(colorAt(first, 50, 25), 0xFF0000u);
  EXPECT_EQ(colorAt(first, 50, 80), 0xFFFFFFu);
  // Both pages use the same contents stream and inherited resources, so a change made in place
  // would show here.
  EXPECT_EQ(colorAt(second, 10, 80), 0xFFFFFFu);
}
