/*
 * Draws shapes, lines, captions, polygons and ink in many styles on three pages and saves them as
 * one PDF to be looked at. What it checks by itself is that the comments are created and get an
 * appearance entry. Each block fills a parameter set and passes it to the add function, which puts
 * in type and page. The pages differ in crop box and rotation, and positions are counted from the
 * crop box's corner, so the three should show the same layout in user space.
 */
#include <cmath>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/PointLists.h"
#include "tests/plugin/model/ShownComments.h"

namespace {
class ShapesScratch : public WithPlugin {};
PDColorValue rgb(double r, double g, double b) {
  // Brings parts from 0 to 1 into 16.16 fixed point, where 65536 stands for full strength.
  return {kColorRGB, {HSFixed(r * 65536), HSFixed(g * 65536), HSFixed(b * 65536)}};
}
// Takes left, bottom, right, top and reorders them, because CFPRect begins with the bottom.
CAgg rectOf(double l, double b, double r, double t) { return CFPRect{b, l, r, t}; }
}  // namespace

TEST_F(ShapesScratch, sheet) {
  const ShownComments document{{"page /MediaBox [0 0 612 792]"},
                               {"page /MediaBox [0 0 700 900] /CropBox [50 60 662 852] /Rotate 90"},
                               {"page /MediaBox [-100 -100 700 900] /CropBox [-50 -60 562 732] /Rotate 180"}};
  // Lower left corners of the three crop boxes, which are all 612 by 792. On the second page 662 -
  // 50 is 612 and 852 - 60 is 792.
  const double originX[] = {0, 50, -50}, originY[] = {0, 60, -60};
  for (int page = 0; page < 3; ++page) {
    const double ox = originX[page], oy = originY[page];
    // The parameters come by value, so type and page can be filled in without touching the
    // caller's set. kNoTrace passes the creation by the undo history.
    const auto add = [&](HSAtom type, CAgg params) {
      params[type_K] = type;
      params[page_K] = page;
      CPDAnnot* annot = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
      EXPECT_TRUE(annot);
      annot->generateAppearance(true);
      EXPECT_TRUE(Mox::hasEntry(PDModel::annotationObject(annot->getAnnot()), AP_K));
    };
    const PDColorValue red = rgb(.85, .1, .1), blue = rgb(.1, .3, .8), yellow = rgb(1, .95, .6),
                       green = rgb(.1, .55, .2);
    // Runs on from squares to circles, so i / 7 is the row: squares 0 to 6 in row 0, circles 7 to
    // 13 in row 1, 75 units lower.
    int i = 0;
    for (HSAtom type : {HSAtom(Square_K), HSAtom(Circle_K)}) {
      for (int k = 0; k < 7; ++k, ++i) {
        CAgg p;
        p[rect_K] = rectOf(ox + 20 + k * 83, oy + 700 - (i / 7) * 75, ox + 88 + k * 83, oy + 755 - (i / 7) * 75);
        p[strokeColor_K] = blue;
        if (k == 1) p[width_K] = 8.0, p[fillColor_K] = yellow, p[opacity_K] = 0.5;
        if (k == 2) p[fillColor_K] = yellow, p[width_K] = 2.0;
        if (k == 3) p[style_K] = HSAtom(Dashed_K), p[dash_K] = CAgg::Vector{6.0, 3.0}, p[width_K] = 2.0;
        // From here on the borders are clouds: plain, then stronger with a fill, and last without
        // any line width, so that the fill alone shows the bumps.
        if (k == 4) p[borderEffectStyle_K] = HSAtom(C_K), p[borderEffectIntensity_K] = 1.0, p[strokeColor_K] = red;
        if (k == 5)
          p[borderEffectStyle_K] = HSAtom(C_K), p[borderEffectIntensity_K] = 2.0, p[fillColor_K] = yellow,
          p[strokeColor_K] = red;
        if (k == 6)
          p[borderEffectStyle_K] = HSAtom(C_K), p[borderEffectIntensity_K] = 1.0, p[fillColor_K] = green,
          p[width_K] = 0.0, p[opacity_K] = 0.4;
        add(type, p);
      }
    }
    // Arrows.
    const HSAtom styles[] = {None_K,        Square_K, Circle_K,     Diamond_K,      OpenArrow_K,
                             ClosedArrow_K, Butt_K,   ROpenArrow_K, RClosedArrow_K, Slash_K};
    for (int k = 0; k < 10; ++k) {
      for (int w = 0; w < 3; ++w) {
        CAgg p;
        // Three columns of lines, each 80 long and 110 apart, with a row for each end style 18
        // below the last. The tenth row lies at 600 - 9 * 18 = 438.
        p[points_K] = toAgg(CFPPoints{{ox + 30 + w * 110, oy + 600 - k * 18}, {ox + 110 + w * 110, oy + 600 - k * 18}});
        p[arrowBegin_K] = styles[k];
        p[arrowEnd_K] = styles[k];
        p[strokeColor_K] = w == 2 ? red : blue;
        if (w == 1) p[fillColor_K] = yellow;
        p[width_K] = w == 0 ? 1.0 : w == 1 ? 2.0 : 2.0;
        // The third column joins dashes with filled ends, where the two could get in each other's
        // way.
        if (w == 2) p[style_K] = HSAtom(Dashed_K), p[dash_K] = CAgg::Vector{4.0, 2.0}, p[fillColor_K] = red;
        add(Line_K, p);
      }
    }
    // Captions.
    for (int k = 0; k < 9; ++k) {
      CAgg p;
      const double y = oy + 590 - k * 42;
      // The fourth line is 50 long instead of 200 and gets the longer text, so the caption is
      // short of room. The sixth rises by 20 to show a caption on a slope.
      p[points_K] = toAgg(CFPPoints{{ox + 370, y}, {ox + (k == 3 ? 420 : 570), y + (k == 5 ? 20 : 0)}});
      // Runs from right to left, the case in which a caption that just followed the line would
      // stand on its head.
      if (k == 4) p[points_K] = toAgg(CFPPoints{{ox + 570, y}, {ox + 370, y}});
      p[intent_K] = HSAtom(LineDimension_K);
      p[contents_K] = k == 3 ? "12.5 centimetres" : "2.35 m";
      p[strokeColor_K] = red;
      if (k == 0) p[leaderLength_K] = 0.0, p[leaderExtend_K] = 0.0, p[leaderOffset_K] = 0.0;
      if (k == 1) p[captionStyle_K] = HSAtom(Top_K);
      if (k == 6)
        p[capOffsetH_K] = 10, p[capOffsetV_K] = 22, p[leaderLength_K] = 0.0, p[leaderExtend_K] = 0.0,
        p[leaderOffset_K] = 0.0;
      // A negative leader length sends the leaders to the other side of the line.
      if (k == 7) p[capOffsetH_K] = 60, p[leaderLength_K] = -10.0;
      if (k == 8) p[capOffsetH_K] = -60, p[capOffsetV_K] = -22;
      add(Line_K, p);
    }
    // Polylines, polygons.
    for (int k = 0; k < 4; ++k) {
      CAgg p;
      const double x = ox + 30 + k * 85, y = oy + 330;
      p[vertices_K] = toAgg(CFPPoints{{x, y}, {x + 20, y + 50}, {x + 40, y + 5}, {x + 60, y + 55}});
      p[strokeColor_K] = green;
      p[width_K] = double(k + 1);
      p[arrowBegin_K] = HSAtom(Circle_K);
      // The ends take turns between open and closed arrows while the width grows from 1 to 4, so
      // heads can be compared at several sizes.
      p[arrowEnd_K] = k % 2 ? HSAtom(ClosedArrow_K) : HSAtom(OpenArrow_K);
      if (k == 3) p[fillColor_K] = green;
      add(PolyLine_K, p);
    }
    for (int k = 0; k < 6; ++k) {
      CAgg p;
      const double x = ox + 30 + k * 95, y = oy + 130;
      // Three outlines: a plain quadrilateral, a block with a notch cut from the top, and a star.
      // The block repeats its first point at the end, which gives a side of length 0 that a cloud
      // has to cope with. The star takes ten steps of 36 degrees, with radius 38 and 15 by turns.
      CFPPoints star;
      if (k < 3)
        star = {{x, y}, {x + 70, y + 10}, {x + 50, y + 70}, {x + 10, y + 60}};
      else if (k < 5)
        star = {{x, y},           {x + 70, y},      {x + 70, y + 70}, {x + 45, y + 70},
                {x + 35, y + 20}, {x + 25, y + 70}, {x, y + 70},      {x, y}};
      else
        for (int a = 0; a < 10; ++a)
          star.push_back({x + 35 + (a % 2 ? 15 : 38) * std::sin(a * M_PI / 5),
                          y + 35 + (a % 2 ? 15 : 38) * std::cos(a * M_PI / 5)});
      p[vertices_K] = toAgg(star);
      p[strokeColor_K] = red;
      if (k == 1 || k == 4) p[fillColor_K] = yellow;
      // From the third polygon on the edges are clouds. The fourth has double strength, so its
      // bumps can be compared with those of the fifth on the same outline.
      if (k > 1) p[borderEffectStyle_K] = HSAtom(C_K), p[borderEffectIntensity_K] = k == 3 ? 2.0 : 1.0;
      add(Polygon_K, p);
    }
    // Ink.
    for (int k = 0; k < 6; ++k) {
      CAgg p;
      // A stroke of one point has no direction and no length, so it needs care to show up at all.
      CFPPoints wave, dot{{ox + 30 + k * 95, oy + 100}};
      for (int t = 0; t < 60; ++t)
        wave.push_back({ox + 30 + k * 95 + t * 1.3, oy + 50 + 25 * std::sin(t * (k + 1) * 0.1) * std::cos(t * .07)});
      CFPPoints zig{{ox + 50 + k * 95, oy + 90},
                    {ox + 55 + k * 95, oy + 110},
                    {ox + 60 + k * 95, oy + 90},
                    {ox + 65 + k * 95, oy + 110}};
      // All three strokes belong to one comment and share its colour, width and opacity. In the
      // last, half transparent and 6 wide, places where ink crosses itself can be judged.
      p[gestures_K] = CAgg::Vector{toAgg(wave), toAgg(dot), toAgg(zig)};
      p[strokeColor_K] = k % 2 ? blue : red;
      p[width_K] = 1.0 + k;
      p[opacity_K] = k == 5 ? 0.5 : 1.0;
      add(Ink_K, p);
    }
  }
  PDSaveParameters parameters;
  parameters.flags = kSaveFull;
  // The file is read back after the save, since the sheet is a copy of what was written.
  PDModel::saveDocumentWithParameters(document, &parameters);
  viewer::writeWholeFile("/tmp/shapes-sheet.pdf", viewer::readWholeFile(PDModel::documentFile(document)));
}
