/*
 * Checks stamps whose look is a given form: how it is fitted, turned, copied between documents and
 * replaced. newForm draws a picture that is red on the left and blue on the right, and newStamp
 * puts it on the page with kPlace as the usual rectangle. The tests then sample both colours,
 * which shows position, direction and opacity at once. Several tests reuse one stamp for a series
 * of edits, so a result also depends on the edits before it having left nothing behind.
 */
#include "plugin/appearance/objects/CachedAP.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/types/icons/CPDStamp.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDStampTest : public WithPlugin {};

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kBlue = 0x0000FF;
const HSFixedRect kPlace = box(100, 100, 200, 200);

// Twice as wide as high: red on the left, blue on the right.
MoxObj newForm(PDDoc document) {
  CLayout layout;
  layout.setFillRGB(kFixedOne, 0, 0);
  layout.rect(0.0, 0.0, 20.0, 20.0);
  layout.fill();
  layout.setFillRGB(0, 0, kFixedOne);
  layout.rect(20.0, 0.0, 20.0, 20.0);
  layout.fill();
  layout.setBBox(box(0, 0, 40, 20));
  return layout.createStream(PDModel::objectStore(document));
}

CPDAnnot* newStamp(PDDoc document, MoxObj form, const HSFixedRect& rect = kPlace) {
  return gCPDAnnotFactory->newAnnot(
      document, CAgg::HSAtomMap{{type_K, Stamp_K}, {page_K, 0}, {AP_K, "#own"}, {APMoxObj_K, form}, {rect_K, rect}},
      kUserEdit);
}

}  // namespace

TEST_F(CPDStampTest, theFormFitsIntoTheRectangle) {
  const ShownComments document{{}};
  const struct {
    HSFixedRect wanted;
    const char* rect;
  } cases[] = {{kPlace, "100 125 200 175"},
               {box(100, 100, 300, 120), "180 100 220 120"},
               {box(100, 100, 100, 110), "90 100 110 110"},  // without a width of its own
               {box(100, 100, 100, 100), "80 90 120 110"}};
  CPDAnnot* const annot = newStamp(document, newForm(document));
  // The form is 40 by 20 and is centred in the wanted place. In 100 by 100 it becomes 100 by 50,
  // from 125 to 175. In 200 by 20 the height limits it to 40 by 20, from 180 to 220. With a height
  // of 10 and no width it becomes 20 by 10, and with neither it keeps its own size around the
  // point.
  for (const auto& one : cases) {
    annot->setParam(rect_K, one.wanted, kUserEdit);
    EXPECT_EQ(numbersOf(annot, Rect_K), one.rect);
  }

  // An empty bounding box gives no ratio to keep, so the stamp takes the whole rectangle instead.
  CLayout point;  // has no proportions
  point.moveto(0.0, 0.0);
  point.stroke();
  point.setBBox({});
  EXPECT_EQ(numbersOf(newStamp(document, point.createStream(PDModel::objectStore(document))), Rect_K),
            "100 100 200 200");
}

TEST_F(CPDStampTest, aTurnedStampIsHitWhereItIsSeen) {
  const ShownComments document{{}};
  CPDAnnot* const annot = newStamp(document, newForm(document));
  // Built from the same form object as the first stamp, so a rotation written into the form itself
  // would show here as well.
  CPDAnnot* const sibling = newStamp(document, annot->getParam(APMoxObj_K).toMoxObj(), box(300, 300, 400, 400));
  const struct {
    int16_t rotation;
    CFPPoint red, blue, beside;
  } cases[] = {{90, {150, 130}, {150, 170}, {110, 150}},
               {45, {132, 132}, {168, 168}, {120, 170}},
               {0, {110, 150}, {190, 150}, {150, 185}},
               {-90, {150, 170}, {150, 130}, {110, 150}}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.rotation);
    // The pair holds the rectangle before the turn. It has to remain 100 by 50 in each round, also
    // after 45 degrees, or the stamp would grow towards its bounding box with every turn.
    CPDRectRotatePair pair = annot->getRectRotatePair();
    EXPECT_NEAR(pair.rect.right - pair.rect.left, 100 * kFixedOne, kFixedOne / 10);
    EXPECT_NEAR(pair.rect.top - pair.rect.bottom, 50 * kFixedOne, kFixedOne / 10);
    pair.rotation = one.rotation;
    annot->setRectRotatePair(pair);
    EXPECT_EQ(colorAt(document, 0, one.red.h, one.red.v), kRed);
    EXPECT_EQ(colorAt(document, 0, one.blue.h, one.blue.v), kBlue);
    EXPECT_EQ(colorAt(document, 0, one.beside.h, one.beside.v), kWhite);
    EXPECT_EQ(annot->hitTest(one.blue.toFixedPoint()), 0);
    EXPECT_GT(annot->hitTest(one.beside.toFixedPoint()), 5 * kFixedOne);
  }
  EXPECT_EQ(colorAt(document, 0, 310, 350), kRed) << "the other stamp with this form was turned too";
  EXPECT_EQ(sibling->getParam(rotate_K).toHSInt32(), 0);
}

TEST_F(CPDStampTest, theFormStandsUprightOnATurnedPage) {
  const ShownComments document{{"page /Rotate 90"}};
  const MoxObj form = newForm(document);
  putCachedAP(document, "Known", form);
  // The middle (150, 150) of kPlace is seen at (150, 642) on the turned page. Without a rotation
  // the form is set upright for the reader, red at 110 and blue at 190. An explicit 0 keeps it
  // aligned with the page, so red is seen above at 682 and blue below at 602.
  const struct {
    CAgg::HSAtomMap params;
    CFPPoint red, blue;  // as the page is seen
  } cases[] = {{{{AP_K, "#own"}, {APMoxObj_K, form}}, {110, 642}, {190, 642}},
               {{{AP_K, "Known"}}, {110, 642}, {190, 642}},
               {{{AP_K, "#own"}, {APMoxObj_K, form}, {rotate_K, 0}}, {150, 682}, {150, 602}}};
  for (const auto& one : cases) {
    CAgg params = one.params;
    params.combine(CAgg::HSAtomMap{{type_K, Stamp_K}, {page_K, 0}, {rect_K, kPlace}}, false);
    CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, params, kUserEdit);
    EXPECT_EQ(colorAt(document, 0, one.red.h, one.red.v), kRed);
    EXPECT_EQ(colorAt(document, 0, one.blue.h, one.blue.v), kBlue);
    // The next stamp goes to the same place, so this one must not lie there when the colours are
    // sampled.
    annot->destroy(false);
  }
}

TEST_F(CPDStampTest, onlyItsFormChangesTheLook) {
  const ShownComments document{{}}, other{{}};
  CPDAnnot* const annot = newStamp(document, newForm(other));
  const MoxObj face = annot->getFace(N_K);
  EXPECT_EQ(Mox::documentOfObject(face), PDModel::objectStore(document));
  annot->setParam(strokeColor_K, HFPDColorValueFromRGB(0, 255, 0), kUserEdit);
  // A form without AP_K beside it does not replace the current one, and neither does a stroke
  // colour, so the face stays the same object.
  annot->setParam(APMoxObj_K, newForm(other), kUserEdit);  // without a name
  EXPECT_EQ(Mox::documentOfObject(annot->getParam(APMoxObj_K).toMoxObj()), PDModel::objectStore(document));
  EXPECT_EQ(annot->getFace(N_K), face);

  annot->setParam(opacity_K, 0.5, kUserEdit);
  EXPECT_EQ(colorAt(document, 0, 110, 150), 0xFF7F7Fu);
  // Writing back the stamp's own parameters must not apply the opacity a second time; red at one
  // half over white stays 0xFF7F7F and gets no paler.
  annot->setParams(annot->getParams(), kUserEdit);
  EXPECT_EQ(colorAt(document, 0, 110, 150), 0xFF7F7Fu);
  annot->setParam(opacity_K, 1.0, kUserEdit);
  EXPECT_EQ(colorAt(document, 0, 110, 150), kRed);
}

TEST_F(CPDStampTest, aBoxTakesThePlaceOfAFormThatNobodyKnows) {
  const ShownComments document{{}};
  CPDAnnot* const annot = newStamp(document, newForm(document));
  const std::string rect = numbersOf(annot, Rect_K);
  // The second round shows that undo restored the stamp's own form and rectangle fully enough for
  // the same change to work again.
  for (int i = 0; i < 2; ++i) {
    annot->setParam(AP_K, "Nobody's", kUserEdit);
    EXPECT_EQ(colorAt(document, 0, 110, 150), kWhite);
    annot->invalAppearance();
    EXPECT_EQ(numbersOf(annot, Rect_K), rect);
    document.history().undo();
    EXPECT_EQ(colorAt(document, 0, 110, 150), kRed) << "its own picture is back";
    EXPECT_EQ(numbersOf(annot, Rect_K), rect);
  }
}
