/*
 * Checks that the box reported for marked content encloses what is painted inside it, under the
 * right number. boxesOf wraps a content stream into a one-page document whose resources supply
 * font, graphics state, shading and property list, and writes the boxes as text to compare with
 * the table.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "host/content/MarkedContent.h"
#include "host/pdf/pages/Pages.h"
#include "tests/support/TextDocument.h"

namespace {

// "number: left,bottom,right,top" of each piece, rounded.
std::string boxesOf(const std::string& content) {
  // The references count on the order of these calls: 4 is the content, 5 the font, 6 its glyph.
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F 5 0 R >> /ExtGState << /G << /Font [5 0 "
      "R "
      "10] >> >> /Shading << /S << >> >> /Properties << /P << /MCID 7 >> >> >> >>");
  text.addStream("", content);
  // The glyph is 10 units square; the matrix makes that 1 and font size 10 makes it 10 points. So
  // "aa" at 50 50 reaches from 50 to 70.
  text.add(
      "<< /Type /Font /Subtype /Type3 /FontMatrix [.1 0 0 .1 0 0] /FontBBox [0 0 10 10] /FirstChar 97 /LastChar 97 "
      "/Widths [10] /Encoding << /Differences [97 /a] >> /CharProcs << /a 6 0 R >> >>");
  text.addStream("", "10 0 d0 0 0 10 10 re f");
  const TextDocument document(text, 1);
  std::string all;
  for (const auto& [number, box] : viewer::markedContentOf(viewer::pageOf(TestPage(document, 0)).object)) {
    all += std::to_string(number) + ":";
    for (const double side : {box.left, box.bottom, box.right, box.top}) all += ' ' + std::to_string(std::lround(side));
    all += '\n';
  }
  return all;
}

}  // namespace

TEST(MarkedContent, liesWhereItsPiecesArePainted) {
  const std::pair<const char*, const char*> cases[] = {
      {"/P << /MCID 1 >> BDC BT /F 10 Tf 50 50 Td (aa) Tj ET EMC", "1: 50 50 70 60\n"},
      {"/P << /MCID 1 >> BDC BT /G gs 50 50 Td (a) Tj ET EMC", "1: 50 50 60 60\n"},
      {"/P /P BDC q 2 0 0 2 0 0 cm 5 5 10 10 re f Q /Span BMC 50 50 1 1 re f EMC EMC 0 0 9 9 re f", "7: 10 10 51 51\n"},
      {"/P << /MCID 1 >> BDC 20 w 50 50 m 90 50 l S EMC", "1: 40 40 100 60\n"},
      {"/P << /MCID 1 >> BDC q 50 50 10 10 re W n /S sh Q EMC", "1: 50 50 60 60\n"},
      // An operator that no reader understands keeps nobody from the rest.
      {"/P << /MCID 1 >> BDC 5 5 re (odd) Tx 50 50 10 10 re f EMC", "1: 50 50 60 60\n"}};
  for (const auto& [content, boxes] : cases) EXPECT_EQ(boxesOf(content), boxes) << content;
}
