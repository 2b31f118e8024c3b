/*
 * Checks how a page becomes a form XObject and how that form is drawn, by itself or as the page's
 * new contents. Small PDF sources are put together here, opened and converted, and the form is
 * mostly placed through a CLayout on a fresh page whose pixels are then compared. The form is
 * centred on the origin and already turned by the page's Rotate, so tests move it by (50, 50) to
 * see it.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/layout/HFPDFormFromPage.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostStream.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/TextDocument.h"

namespace {

// A page turned by 90 degrees, its lower left corner at (10, 20): red on the left, blue below, both at (20, 30).
PdfText turnedPage(const char* annotations = "") {
  PdfText text;
  // Objects are numbered from 1 in the order of add, and the references rely on it: the two
  // streams are 4 and 5, and what a test adds comes after them.
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  // Box, rotation and resources stand in the Pages node, so the page inherits them. Multiply makes
  // the overlap of red and blue black.
  text.add(
      "<< /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [10 20 90 80] /Rotate 90"
      " /Resources << /ExtGState << /G << /BM /Multiply >> >> >> >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents [4 0 R 5 0 R] /Annots [" + std::string(annotations) + "] >>");
  text.addStream("", "1 0 0 rg 10 20 20 60 re f");
  text.addStream("", "/G gs 0 0 1 rg 10 20 80 20 re f\n");
  return text;
}

}  // namespace

TEST(HFPDFormFromPage, ShowsThePageUprightRoundTheOrigin) {
  const TextDocument document(turnedPage(), 1);
  const TestPage source(document, 0);
  const DrawnPage target;
  for (const MoxObj form : {HFPDFormFromPage(target.objects(), source),
                            HFPDFormFromMoxPage(target.objects(), PDModel::pageObject(source))}) {
    ASSERT_TRUE(form);
    EXPECT_EQ(HostStream(Mox::openStream(form, kMoxStreamDecoded)).readToEnd(),
              "q\n1 0 0 rg 10 20 20 60 re f\n/G gs 0 0 1 rg 10 20 80 20 re f\nQ\n");
    const DrawnPage page;
    CLayout layout;
    layout.addXObjectResource(FRM_K, kNoAtom, form);
    // Turned, the 80 by 60 page is 60 wide and 80 high, so round (50, 50) it covers 20 to 80
    // across and 10 to 90 up.
    layout.concatMatrix({.h = fixed(50), .v = fixed(50)});
    layout.doForm(FRM_K, true);
    EXPECT_EQ(layout.getBBox(), box(20, 10, 80, 90));
    layout.addPageContents(page);
    EXPECT_EQ(page(25, 50), 0x0000FFu) << "what was below is on the left";
    EXPECT_EQ(page(50, 85), 0xFF0000u) << "what was on the left is at the top";
    EXPECT_EQ(page(25, 85), 0x000000u);
  }
}

TEST(HFPDFormFromPage, TakesAPartOnWhitePaper) {
  const TextDocument document(turnedPage(), 1);
  const TestPage source(document, 0);
  const DrawnPage page;
  // The box is in the page's own coordinates, before the turn. Its 40 by 40 part lands on 30 to 70
  // both ways: (60, 40) is bare paper, (60, 65) is red, and (80, 65) lies outside and keeps the
  // green.
  const HFPDFormOptions options{.whiteBackground = true, .box = box(10, 20, 50, 60)};
  CLayout layout;
  layout.setFillRGB(0, fixed(1), 0);
  layout.rect(0.0, 0.0, 100.0, 100.0);
  layout.fill();
  layout.addXObjectResource(FRM_K, kNoAtom, HFPDFormFromPageEx(page.objects(), source, options));
  layout.concatMatrix({.h = fixed(50), .v = fixed(50)});
  layout.doForm(FRM_K, false);
  layout.addPageContents(page);
  EXPECT_EQ(page(60, 40), 0xFFFFFFu);
  EXPECT_EQ(page(60, 65), 0xFF0000u);
  EXPECT_EQ(page(80, 65), 0x00FF00u);
}

// A stamp goes out into the world: what its box hides must not be in it.
TEST(HFPDFormFromPage, APartCanComeWithoutTheRest) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 200 100] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont "
      "/Courier >> >> /XObject << /I 5 0 R >> >> >>");
  // At size 10 the first word runs from 20 to 44 and the -3000 adds 30, so the second starts at
  // 74, beyond the box's edge at 60. One TJ thus has to be taken apart. The image, from 150 on,
  // goes together with its resource.
  text.addStream(
      "",
      "1 0 0 rg 0 0 200 100 re f 0 g BT /F 10 Tf 20 50 Td [(seen) -3000 (SECRET)] TJ ET q 40 0 0 40 150 0 cm "
      "/I Do Q");
  text.addStream("/Subtype /Image /Width 6 /Height 1 /ColorSpace /DeviceGray /BitsPerComponent 8", "PIXELS");
  const TextDocument document(text, 1);
  const TestPage source(document, 0);
  const DrawnPage page;
  const HFPDFormOptions options{.box = box(10, 10, 60, 90), .dropsRest = true};
  const MoxObj form = HFPDFormFromPageEx(page.objects(), source, options);
  ASSERT_TRUE(form);
  const std::string content = HostStream(Mox::openStream(form, kMoxStreamDecoded)).readToEnd();
  EXPECT_NE(content.find("seen"), content.npos);
  EXPECT_EQ(content.find("SECRET"), content.npos);
  EXPECT_FALSE(Mox::hasEntry(Mox::entryValue(Mox::streamDictionary(form), Resources_K), Core::atomFromText("XObject")));
  CLayout layout;
  layout.addXObjectResource(FRM_K, kNoAtom, form);
  layout.concatMatrix({.h = fixed(50), .v = fixed(50)});
  layout.doForm(FRM_K, false);
  layout.addPageContents(page);
  for (const auto& [x, y] : {std::pair(27, 12), {73, 87}}) EXPECT_EQ(page(x, y), 0xFF0000u);  // to the very edge
}

TEST(HFPDFormFromPage, AWholePageComesWithoutTheTextBeyondThePaper) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 200 100] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont "
      "/Courier >> >> >> >>");
  text.addStream("", "BT /F 10 Tf 20 50 Td (seen) Tj 400 0 Td (SECRET) Tj ET");
  const TextDocument document(text, 1);
  const DrawnPage page;
  // No box is given, so the paper is the limit: the second text starts at 420 on a page 200 wide.
  const MoxObj form = HFPDFormFromPageEx(page.objects(), TestPage(document, 0), {.dropsRest = true});
  ASSERT_TRUE(form);
  const std::string content = HostStream(Mox::openStream(form, kMoxStreamDecoded)).readToEnd();
  EXPECT_NE(content.find("seen"), content.npos);
  EXPECT_EQ(content.find("SECRET"), content.npos);
}

TEST(HFPDFormFromPage, ThePageCanBeDrawnWithItsOwnForm) {
  const TextDocument document(turnedPage(), 1);
  const TestPage page(document, 0);
  const uint32_t before[] = {colorAt(page, 20, 30), colorAt(page, 80, 30), colorAt(page, 20, 70)};
  const MoxObj dictionary = PDModel::pageObject(page);
  // The form has to be made while the page still has its contents and resources; both are taken
  // away below.
  const MoxObj form = HFPDFormFromPage(PDModel::objectStore(document), page);
  const HostBlock<char> contents = HFCreateWrapperContents(dictionary, Core::atomFromText("A B"));
  // The centre of the MediaBox is ((10 + 90) / 2, (20 + 80) / 2) = (50, 50). The matrix turns the
  // upright form back, as the page's Rotate will turn it again, and the space in the name is
  // written as #20.
  EXPECT_STREQ(contents.get(), "q 0 1 -1 0 50 50 cm /A#20B Do Q");
  const MoxObj oddPage = Mox::newDictionary(PDModel::objectStore(document), false, 1);
  PIMoxPutRect(oddPage, Core::atomFromText("MediaBox"), box(0, 0, 595, 842));
  EXPECT_STREQ(HFCreateWrapperContents(oddPage, FRM_K).get(), "q 1 0 0 1 297.5 421 cm /FRM Do Q");
  Mox::putEntry(dictionary, Contents_K, MoxObj());
  Mox::putEntry(dictionary, Resources_K, MoxObj());
  CLayout layout;
  layout.addXObjectResource(Core::atomFromText("A B"), kNoAtom, form);
  layout.setDesc(contents.get());
  layout.addPageContents(page);
  const uint32_t after[] = {colorAt(page, 20, 30), colorAt(page, 80, 30), colorAt(page, 20, 70)};
  for (int i = 0; i < 3; ++i) EXPECT_EQ(after[i], before[i]) << i;

  // The upright form of 60 by 80, turned by 90 degrees, is 80 by 60. Its lower left corner ends at
  // the origin, and the shift of 300 leaves no trace.
  HFPDFormMakeStampAppearance(form, 90, {.h = fixed(300)});
  const HSFixedMatrix matrix = PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K);
  HSFixedRect shown = PIMoxGetRect(Mox::streamDictionary(form), BBox_K);
  HavrSupport::transformRect(&shown, &matrix, &shown);
  EXPECT_EQ(shown, box(0, 0, 80, 60));
}

TEST(HFPDFormFromPage, OnlyAnnotationsThatAreSeenBecomePartOfIt) {
  // In F, 2 means hidden and 32 no view. A reply is left out if what it answers is on the page,
  // unless RT makes it part of a group.
  const struct {
    const char* annotation;
    bool isTaken;
  } cases[] = {
      {"/AP << >>", true},
      {"", false},
      {"/AP << >> /F 2", false},
      {"/AP << >> /F 32", false},
      {"/AP << >> /IRT 6 0 R", false},
      {"/AP << >> /IRT 6 0 R /RT /R", false},
      {"/AP << >> /IRT 6 0 R /RT /Group", true},
      {"/AP << >> /IRT 7 0 R", true},  // what it answers is on no page
  };
  std::string annotations = "6 0 R ";
  for (const auto& c : cases)
    annotations += "<< /Type /Annot /Subtype /Unheard /Rect [0 0 9 9] " + std::string(c.annotation) + " >>";
  PdfText text = turnedPage(annotations.c_str());
  // These are objects 6 and 7. Just 6 is listed in Annots, and first, so the cases start at index
  // 1.
  for (int i = 0; i < 2; i++) text.add("<< /Type /Annot /Subtype /Unheard /Rect [0 0 9 9] >>");
  const TextDocument document(text, 1);
  const TestPage page(document, 0);
  for (int32_t i = 1; const auto& [annotation, isTaken] : cases)
    EXPECT_EQ(ShouldFlattenAnnot(page, PDModel::annotationAt(page, i++), false), isTaken) << annotation;
}
