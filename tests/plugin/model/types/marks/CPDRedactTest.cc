/*
 * Checks the faces, overlay text and document version of redaction marks. Most tests call newMark,
 * which lays a mark over two separate boxes, and then look at its faces: N is the one colorAt
 * shows, while R holds the fill and the overlay text. To see R as pixels, a test stores it under N
 * first. Text is counted in the decoded content stream instead.
 */
#include "host/api/CoreTool.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/types/marks/CPDRedact.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDRedactTest : public WithPlugin {};

constexpr uint32_t kWhite = 0xFFFFFF, kBlue = 0x0000FF;

CPDAnnot* newMark(PDDoc document, CAgg::HSAtomMap params) {
  // These three entries replace whatever the caller passes. The boxes span heights 300 to 340 and
  // 200 to 240, so anything drawn between 240 and 300 lies outside the mark.
  params[type_K] = HSAtom(Redact_K);
  params[page_K] = 0;
  params[quads_K] = CAgg::Vector{box(100, 300, 300, 340), box(100, 200, 300, 240)};
  return gCPDAnnotFactory->newAnnot(document, std::move(params), kUserEdit);
}

int countTextObjects(MoxObj form) {
  const std::string content = HostStream(Mox::openStream(form, kMoxStreamDecoded)).readToEnd();
  int count = 0;
  // Counts the operator that begins a text object, by plain search. Text written literally with
  // these two letters in it would count too, so overlay texts here must not contain them.
  for (size_t at = content.find("BT"); at != content.npos; at = content.find("BT", at + 1)) ++count;
  return count;
}

}  // namespace

TEST_F(CPDRedactTest, theMarkIsAnOutlineAndBecomesAFilledBoxUnderThePointer) {
  const ShownComments document{{}};
  CPDAnnot* const annot = newMark(document, {{fillColor_K, HFPDColorValueFromRGB(0, 0, 255)}});
  const MoxObj dictionary = PDModel::annotationObject(annot->getAnnot());
  const MoxObj faces = Mox::entryValue(dictionary, AP_K), redacted = Mox::entryValue(faces, R_K);
  EXPECT_EQ(colorAt(document, 0, 200, 220), kWhite);
  EXPECT_NE(colorAt(document, 0, 200, 301), kWhite);
  // One form serves as R, D and RO while there is a fill; without a fill RO has to be a form of
  // its own.
  EXPECT_EQ(redacted, Mox::entryValue(faces, D_K));
  EXPECT_EQ(redacted, Mox::entryValue(dictionary, RO_K));
  Mox::putEntry(faces, N_K, redacted);
  EXPECT_EQ(colorAt(document, 0, 200, 220), kBlue);
  EXPECT_EQ(colorAt(document, 0, 200, 270), kWhite);

  annot->setParam(fillColor_K, PDColorValue(), kUserEdit);
  EXPECT_NE(Mox::entryValue(dictionary, RO_K), Mox::entryValue(faces, R_K)) << "the overlay hides nothing then";
}

TEST_F(CPDRedactTest, theOverlayTextStandsInTheFirstBoxOrFillsThemAll) {
  const ShownComments document{{}};
  // Both boxes are 200 by 40, so six lines at size 10 are three in each. Size 0 gives one line in
  // each box, hence two.
  const struct {
    const char* text;
    double size;
    bool repeats;
    int objects;  // one for each line
  } cases[] = {
      {"", 10, true, 0},
      {"Secret", 10, false, 1},
      {"Secret", 10, true, 6},
      {"Secret", 0, true, 2},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.text);
    CPDAnnot* const annot =
        newMark(document, {{overlayText_K, one.text}, {textSize_K, one.size}, {repeat_K, one.repeats}});
    EXPECT_EQ(countTextObjects(annot->getFace(R_K)), one.objects);
    EXPECT_EQ(countTextObjects(annot->getFace(N_K)), 0);
    annot->setParam(repeat_K, false, kUserEdit);
    EXPECT_FALSE(Mox::hasEntry(PDModel::annotationObject(annot->getAnnot()), Repeat_K));
  }
}

TEST_F(CPDRedactTest, textLargerThanItsBoxEndsAtTheEdge) {
  const ShownComments document{{}};
  CPDAnnot* const annot = newMark(document, {{overlayText_K, "ggggg"}, {textSize_K, 40.0}});
  // Only R carries the text, so it takes the place of N before pixels are read.
  Mox::putEntry(Mox::entryValue(PDModel::annotationObject(annot->getAnnot()), AP_K), N_K, annot->getFace(R_K));
  const auto hasInkAt = [&](double y) {
    for (int x = 105; x < 295; ++x)
      if (colorAt(document, 0, x, y) != kWhite) return true;
    return false;
  };
  // The first box ends at 300: descenders of the letters still show at 303, but nothing may spill
  // to 298.
  EXPECT_TRUE(hasInkAt(303));
  EXPECT_FALSE(hasInkAt(298));
}

TEST_F(CPDRedactTest, textTooSmallToReadIsNotRepeated) {
  // At size 0.01 a height of 700 would have room for some 70000 lines; the text is drawn once
  // instead.
  const ShownComments document{
      {"/Subtype /Redact /Rect [0 0 600 700] /DA (/Helv 0.01 Tf 0 g) /Repeat true /OverlayText (Secret)"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->generateAppearance(true);
  EXPECT_EQ(countTextObjects(annot->getFace(R_K)), 1);
}

TEST_F(CPDRedactTest, filesThatAreTooOldForItGetANewerVersion) {
  // The order matters because both cases use one document: a new mark lifts 1.3 to 1.7, and after
  // that 2.0 must not be lowered.
  const struct { int16_t major, minor; } cases[] = {{1, 7}, {2, 0}};  // the document begins with 1.3
  const DrawnPage page;
  for (const auto& one : cases) {
    int16_t major = 0, minor = 0;
    if (one.major == 2) CoreTool::setDocumentVersion(page.objects(), 2, 0);
    newMark(page.document(), {});
    CoreTool::documentVersion(page.objects(), &major, &minor);
    EXPECT_EQ(major, one.major);
    EXPECT_EQ(minor, one.minor);
  }
}
