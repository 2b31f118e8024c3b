/*
 * Checks the text services of CLayout that need a host context: measuring, sizing and flowing
 * plain and rich text, and drawing barcodes. A test opens a document, hands its object store to
 * initComplexLayout and then looks at the operators in getDesc, at resources or at drawn pixels.
 * Two tests bring the same text into two layouts by different routes and compare the operators,
 * which keeps exact output out of them. Failures are thrown, and errorOf turns them into codes.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/layout/CLRichText.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CHSText.h"
#include "tests/support/DrawnPage.h"

namespace {

// Owns the host document and closes it when the test ends. Tests declare it before their layouts,
// and as locals go in reverse order, the layouts are gone before the document closes.
class Document {
 public:
  Document() : document_(PDModel::newDocument()) {}
  ~Document() { PDModel::closeDocument(document_); }
  operator MoxDoc() const { return PDModel::objectStore(document_); }

 private:
  PDDoc document_;
};

// The order is left, top, right, bottom, so this is 100 wide and 80 high; box() takes the lower
// edge before the upper one.
constexpr HSFixedRect kBox{fixed(10), fixed(100), fixed(110), fixed(20)};
constexpr ATSTextAttributesRec kPlain{.size = fixed(10)};

MoxObj fontsOf(MoxObj form) {
  const MoxObj resources = Mox::entryValue(Mox::streamDictionary(form), Resources_K);
  return Mox::entryValue(resources, Font_K);
}

// Gives 0 if the work ran through, otherwise the error code that Core holds after guarded has
// caught the failure.
template <class Work>
int32_t errorOf(Work&& work) {
  return guarded(work) ? 0 : Core::errorCode();
}

CAgg runs(std::initializer_list<const char*> texts) {
  CAgg::Vector list;
  for (const char* text : texts) {
    CAgg run;
    run["text"] = text;
    list.push_back(run);
  }
  return list;
}

}  // namespace

// The fonts of the host's text are in the resources of whatever comes of the layout, without further ado.
TEST(CLayoutTextServices, TextBringsItsFontsAlong) {
  const Document document;
  CLayout layout;
  layout.setFillGray(kFixedOne / 2);
  layout.initComplexLayout(document);
  layout.flowComplexText(CEStr("Plain"), kPlain, kBox, true);
  layout.flowComplexRichText(runs({"Some ", "runs"}), kPlain, kBox, true);
  // kPlain names no colour and comes out as 0 g. That stands before the q, so the Q does not bring
  // the half gray back.
  EXPECT_TRUE(layout.getDesc().starts_with("0.5 g\n0 g\nq\nBT\n")) << layout.getDesc();
  EXPECT_TRUE(layout.getDesc().ends_with("ET\nQ\n"));
  layout.setBBox(kBox);
  const MoxObj form = layout.createStream(document);
  ASSERT_TRUE(form);
  const std::vector<CLayout::ResourceRec>& resources = layout.getResourceList();
  ASSERT_EQ(resources.size(), 1u);
  EXPECT_EQ(Mox::entryValue(fontsOf(form), resources[0].name), resources[0].object);
}

TEST(CLayoutTextServices, NothingWorksWithoutContextOrSize) {
  const Document document;
  CLayout layout;
  HSFixed width = 0, height = 0;
  const auto flow = [&](const ATSTextAttributesRec& attributes) {
    return errorOf([&] { layout.flowComplexText(CEStr("a"), attributes, kBox, true); });
  };
  EXPECT_EQ(flow(kPlain), kErrorBadState);
  EXPECT_EQ(errorOf([&] { layout.measureComplexText(CEStr("a"), kPlain, width, height); }), kErrorBadState);
  layout.initComplexLayout(document);
  EXPECT_EQ(flow({}), kErrorBadParameter);
  EXPECT_EQ(errorOf([&] { layout.measureComplexText(CEStr("a"), {}, width, height); }), kErrorBadParameter);
  EXPECT_EQ(flow(kPlain), 0);
  const ATSContext first = layout.getComplexLayout();
  // A second call keeps the context it finds instead of making another.
  layout.initComplexLayout(document);
  EXPECT_EQ(layout.getComplexLayout(), first);
  layout.termComplexLayout();
  EXPECT_EQ(flow(kPlain), kErrorBadState);
}

TEST(CLayoutTextServices, MeasuresAndSizes) {
  const Document document;
  CLayout layout;
  layout.initComplexLayout(document);
  HSFixed width = 0, height = 0;
  layout.measureComplexText(CEStr("Hello"), kPlain, width, height);
  // Helvetica's widths for these letters are 722, 556, 222, 222 and 556 thousandths, together
  // 2278, which is 22.78 at size 10.
  EXPECT_NEAR(width, fixed(22.78), fixed(0.05));
  EXPECT_NEAR(height, fixed(11.5), fixed(0.1));
  // The height is ample, so the width decides: twice what size 10 needs gives size 20.
  const HSFixed size = layout.autosizeComplexText(CEStr("Hello"), nullptr, 2 * width, fixed(1000), false);
  EXPECT_NEAR(size, fixed(20), fixed(0.1));
  layout.flowComplexText(CEStr("Hello"), kPlain, kBox, true);
  const HSFixedRect extent = layout.getComplexTextExtent();
  EXPECT_NEAR(extent.right - extent.left, width, 100);
  EXPECT_EQ(extent.top, kBox.top);
}

// First the size is found, then the text goes into its box: just as if all had been told at once.
TEST(CLayoutTextServices, TextThatWasSizedIsDrawn) {
  const Document document;
  const CHSText times("Times");
  ATSTextAttributesRec attributes{
      .font = times.get(), .bold = true, .size = fixed(10), .color = {kColorRGB, {fixed(1), 0, 0}}, .alignment = 2};
  CLayout layout, atOnce;
  layout.initComplexLayout(document);
  layout.setComplexTextAttrs(attributes);
  // The nullptr leaves the attributes set above in force. The size found goes into the record for
  // the second layout.
  attributes.size = layout.autosizeComplexText(CEStr("Two words"), nullptr, fixed(80), fixed(50), false);
  layout.emitComplexText(kBox, true);
  atOnce.initComplexLayout(document);
  atOnce.flowComplexText(CEStr("Two words"), attributes, kBox, true);
  EXPECT_NE(layout.getDesc(), "");
  EXPECT_EQ(layout.getDesc(), atOnce.getDesc());
}

TEST(CLayoutTextServices, TextWithoutAFontGoesOnInThatOfItsSurroundings) {
  const Document document;
  const CHSText courier("Courier");
  CLayout layout, told;
  layout.initComplexLayout(document);
  // Just the font is taken over: the text brings its own size, so 10 counts and not 14.
  layout.primeFudgeForLayoutState(courier.get(), fixed(14));
  layout.flowComplexText(CEStr("Plain"), kPlain, kBox, true);
  told.initComplexLayout(document);
  told.flowComplexText(CEStr("Plain"), {.font = courier.get(), .size = kPlain.size}, kBox, true);
  EXPECT_EQ(layout.getDesc(), told.getDesc());
}

TEST(CLayoutTextServices, UnknownBarcodesAreGray) {
  const DrawnPage page;
  CLayout layout;
  layout.setFillRGB(fixed(1), 0, 0);
  layout.initComplexLayout(page.objects());
  layout.drawBarcode({.symbology = 12345}, kPlain, box(20, 20, 80, 60));
  // Black is left as the fill colour after the barcode, so this rectangle does not come out red.
  layout.rect(0.0, 0.0, 10.0, 10.0);
  layout.fill();
  layout.addPageContents(page);
  EXPECT_EQ(page(50, 40), 0xBFBFBFu);
  EXPECT_EQ(page(50, 70), 0xFFFFFFu);
  EXPECT_EQ(page(5, 5), 0x000000u);
}

TEST(CLayoutTextServices, RichTextGoesOnInTheNextBox) {
  const Document document;
  CLayout layout;
  layout.initComplexLayout(document);
  CLRichText text(layout, runs({"one two three four five six seven eight nine ten eleven twelve"}), kPlain);
  const HSFixedRect low{fixed(0), fixed(30), fixed(59), fixed(0)};
  bool overflow = true;
  int boxes = 0;
  // A call fills one box, goes on where the last one stopped and sets overflow while words are
  // left; the limit of 20 keeps the loop from running on for ever.
  for (; overflow && boxes < 20; ++boxes) EXPECT_LE(layout.flowComplexRichText(text, low, 1, overflow), fixed(30));
  EXPECT_EQ(boxes, 4);

  CLayout closed;
  CLRichText nothing(closed, runs({"a"}), kPlain);
  EXPECT_EQ(errorOf([&] { layout.flowComplexRichText(nothing, low, 1, overflow); }), kErrorBadState);
}
