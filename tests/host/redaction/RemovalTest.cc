// The removal as a whole: what it refuses, what it tells, what it paints, and what saving does afterwards.
#include "host/api/CoreTool.h"
#include "host/core/Refusal.h"
#include "host/pdf/pages/PageText.h"
#include "host/redaction/RemovalCheck.h"
#include "tests/host/redaction/SampleFile.h"

namespace {

using testing::IsNotSubstring;
using testing::IsSubstring;
using Numbers = std::vector<int32_t>;

// Runs the removal on small PDF files, each described by a Sample, and judges the results from
// outside: with pdftotext, with pictures of the pages, and by searching for the word SECRET.
// apply() works on an open document and returns the refusal as text, which is empty when there is
// none; redacted() goes from one file to another. What else a removal reports is read from
// outcome_ and hasChanged_. These describe the latest run, so a test has to look at them before it
// starts another.
const std::string kLine = "BT /F 12 Tf 60 100 Td [(before) -2000 (SECRET) -4500 (after)] TJ ET ";
// In the strings for objects, what stands before the | goes into the dictionary, and what follows
// it is the data of the stream.
const std::string kForm = "/Subtype /Form /BBox [0 0 300 200] ";
const std::string kGrey = "/Subtype /Image /ColorSpace /DeviceGray /BitsPerComponent 8 ";
// The additional objects of a Sample are numbered from 10, so 11 is the second one; samples that
// use this put null in the first place.
const std::string kImage = "/XObject << /I 11 0 R >>";

class Removal : public SampleTest {};

TEST_F(Removal, refusesWhatIsNotCertainAndChangesNothing) {
  const std::string overMark = "300 0 0 200 0 0 cm /I Do";
  // A cell measures 50 by 50. The fill of 150 by 150 below repeats it nine times, and a mark that
  // meets some copies cannot be served by changing the one cell that they share.
  const std::string pattern =
      "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 50 50] /XStep 50 /YStep 50 "
      "/Resources << /Font << /F 5 0 R >> >>|BT /F 9 Tf (cell) Tj ET";
  // Objects 11 to 40 are forms that each draw the next one three times, and 41 is empty. Drawing
  // 11 would therefore draw 41 3^30 times, about 2 * 10^14, though the file is tiny and no form
  // contains itself.
  std::vector<std::string> multiplying{"null"};
  for (int i = 0; i < 30; ++i)
    multiplying.push_back(kForm + "/Resources << /XObject << /I " + std::to_string(12 + i) +
                          " 0 R >> >>|/I Do /I Do /I Do");
  multiplying.push_back(kForm + "|");
  const std::string letter = "BT /X 90 Tf 60 80 Td (W) Tj ET";
  // At size 90 one unit of this font is .9 points. The sharp letter below ends its two lines at x
  // 9, with half an angle of about 3.2 degrees between them. A line width of 10 makes the mitre
  // reach 5 / sin(3.2) = 90 units further, which the limit of 40 allows. From 60 the ink so runs
  // to about 60 + (9 + 90) * .9 = 149, far beyond the letter's width of 9 units and into the mark.
  const std::string drawnFont =
      "<< /Type /Font /Subtype /Type3 /FontMatrix [.01 0 0 .01 0 0] /FontBBox [0 0 9 9] /FirstChar 87 /LastChar 87 "
      "/Widths [9] /Encoding << /Differences [87 /W] >> /CharProcs << /W 11 0 R >> >>";
  const struct {
    const char* reason;
    Sample sample;
  } cases[] = {
      {"Page 1: Its content is damaged", {kLine + "(never closed"}},
      {"damaged", {"BT /F 12 Tf 120 100 Td (SECRET) (other) Tj ET"}},
      {"damaged", {kLine + "(SECRET) Tx"}},
      {"cannot be decoded", {"", "", {"/Filter /FlateDecode|x\x9Cnonsense"}, "/Contents [4 0 R 10 0 R] "}},
      {"missing", {"BT /Nowhere 12 Tf (a) Tj ET"}},
      {"missing", {"/Nowhere Do"}},
      {"without a font", {"BT (a) Tj ET"}},
      {"how wide", {"BT /X 12 Tf (a) Tj ET", "", {"<< /Subtype /Type1 /BaseFont /Unknown >>"}}},
      {"codes",
       {"BT /X 12 Tf (odd) Tj ET", "", {"<< /Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< >>] >>"}}},
      {"character map",
       {"BT /X 12 Tf (ab) Tj ET", "", {"<< /Subtype /Type0 /Encoding /..#2Fx /DescendantFonts [<< >>] >>"}}},
      {"codes",  // some readers take its lines for glyphs, others pass over them
       {"BT /X 12 Tf (ab) Tj ET",
        "",
        {"<< /Subtype /Type0 /Encoding 11 0 R /DescendantFonts [<< >>] >>",
         "|begincodespacerange <00> <FF> endcodespacerange beginbfchar <61> <0003> endbfchar"}}},
      {"draw each other", {"/I Do", kImage, {"null", kForm + "|/I Do"}}},
      {"more than can be gone through", {"/I Do", kImage, multiplying}},
      {"cannot be decoded", {overMark, kImage, {"null", kGrey + "/Width 9 /Height 9|short"}}},
      {"cannot be decoded", {overMark, kImage, {"null", kGrey + "/Width 9 /Height 9 /Filter /JPXDecode|nonsense"}}},
      {"cannot be decoded",
       {"60 0 0 10 120 100 cm /I Do", kImage, {"null", kGrey + "/Width 9 /Height 9|short"}, "", "", overMark}},
      {"too large", {overMark, kImage, {"null", kGrey + "/Width 100000 /Height 100000|"}}},
      {"only a part of a pattern",
       {"/Pattern cs /P scn 0 0 150 150 re f", "/Pattern << /P 11 0 R >>", {"null", pattern}}},
      {"only a part of a pattern",  // outlines that show only once
       {"/Pattern cs /P scn 0 0 300 200 re f",
        "/Pattern << /P 11 0 R >>",
        {"null",
         "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 300 200] /XStep 300 /YStep 200 /Resources << >>|120 100 "
         "9 9 re f"}}},
      {"also used",
       {"/Pattern cs /P scn 110 95 9 9 re f 0 0 50 50 re f", "/Pattern << /P 11 0 R >>", {"null", pattern}}},
      {"only a part of a pattern or shading",
       {"/S sh",
        "/Shading << /S 11 0 R >>",
        {"null",
         "/ShadingType 4 /ColorSpace /DeviceGray /BitsPerCoordinate 8 /BitsPerComponent 8 /BitsPerFlag 8 /Decode [0 "
         "255 0 255 0 1]|"}}},
      {"XFA", {kLine, "", {}, "", "/AcroForm << /Fields [] /XFA [] >>"}},
      // Only the check can see this: a letter with a corner that is very sharp.
      {"The check found something", {letter, "", {drawnFont, "|9 0 d0 40 M 10 w 0 24.5 m 9 25 l 0 25.5 l S"}}},
      {"fill the whole page", {letter, "", {drawnFont, "|9 0 d0 /S sh"}}},
  };
  for (const auto& [reason, sample] : cases) {
    SCOPED_TRACE(sample.content);
    const PDDoc document = open(write(sample.bytes()));
    EXPECT_PRED_FORMAT2(IsSubstring, reason, apply(document, {kUsualRegion}));
    // A refusal sets no flag on the document, kDocRedacted among them.
    EXPECT_EQ(PDModel::documentFlags(document), 0u);
  }
}

TEST_F(Removal, aRefusalOnALaterPageLeavesTheEarlierOnes) {
  const std::string path = write(Sample{kLine, "", {}, "", "", kLine + ")"}.bytes());
  const PDDoc document = open(path);
  // A full copy before and after the attempt: equal bytes show that the first page, which could
  // have been done, was not touched either.
  const std::string before = bytesOf(save(document, kSaveFull | kSaveCopy));
  // Regions count pages from 0, the message counts them from 1.
  EXPECT_EQ(apply(document, {kUsualRegion, regionAt(100, 90, 200, 120, 1)}), "Page 2: Its content is damaged.");
  EXPECT_EQ(bytesOf(save(document, kSaveFull | kSaveCopy)), before);
  // Damage on a page without marks is no reason.
  EXPECT_EQ(apply(document, {kUsualRegion}), "");
}

// The check is given results that the removal would never make.
TEST_F(Removal, theCheckFindsWhatWasLeftOrMoved) {
  using namespace viewer;
  using namespace content;
  // The gap of 7000 thousandths at size 12 is 84 points wide. The case with 7500 makes it 90, so
  // the words behind it stand 6 points too far to the right, and the check has to say that they
  // would move.
  const std::string before = "BT /F 12 Tf 60 100 Td [(before) -7000 (and after it)] TJ ET ";
  // Each first string is the content after a pretended removal. Text counts as left over even if
  // nobody sees it: drawn in mode 3, which paints nothing, or on the layer /L, which is switched
  // off. The same holds for the grey box on that layer.
  const std::pair<std::string, const char*> cases[] = {
      {before, "passed"},
      {before + "3 Tr BT /F 12 Tf 120 100 Td (a) Tj ET", "text that would stay"},
      {before + "/OC /L BDC BT /F 12 Tf 120 100 Td (a) Tj ET EMC", "text that would stay"},
      {before + "/Span << /ActualText () >> BDC 3 Tr BT /F 12 Tf 120 100 Td (a) Tj ET EMC", "text that would stay"},
      {"BT /F 12 Tf 60 100 Td [(before) -7500 (and after it)] TJ ET", "would move"},
      {before + "/OC /L BDC .9 g 120 100 3 3 re f EMC", "something that would stay"}};
  for (const auto& [after, verdict] : cases) {
    const Sample sample{before,
                        "/Properties << /L 11 0 R >>",
                        {"|" + after, "<< /Type /OCG /Name (L) >>"},
                        "",
                        "/OCProperties << /OCGs [11 0 R] /D << /OFF [11 0 R] >> >>"};
    QPDF& pdf = viewer::documentOf(open(write(sample.bytes()))).pdf();
    MarkedPage page{0, pdf.getObject(3, 0)};
    page.regions.add(Region::of(regionAt(100, 90, 170, 120).quad, 0).value());
    // The page object keeps its old content, while this stream stands for the result. The check
    // needs both, as it can tell only by comparing them that something has moved.
    page.contents = pdf.getObject(10, 0);
    page.resources = page.object.getKey("/Resources");
    Effort effort(nullptr, nullptr, 1);
    // Stays as it is when the check throws nothing, so that passing can be compared like the other
    // verdicts.
    std::string reason = "passed";
    try {
      checkRemoval({&page, 1}, effort);
    } catch (const Refusal& refusal) {
      reason = refusal.reason;
    }
    EXPECT_PRED_FORMAT2(IsSubstring, verdict, reason) << after;
  }
}

TEST_F(Removal, neighboursThatAMarkOnlyGrazesStay) {
  // The operator ' goes down one line before it draws, so with a leading of 10 the lines stand at
  // 110, 100 and 90. The mark from 95.5 to 110.5 reaches the foot of the upper line by half a
  // point. If letters are 6 points wide, it also overlaps the a, which ends at 106, and the e,
  // which starts at 124, by half a point each. All of these must stay.
  const std::string lines = "BT /C 10 Tf 10 TL 100 120 Td (above) ' (abcde) ' (below) ' ET";
  const std::string after = redacted(write(Sample{lines}.bytes()), {regionAt(105.5, 95.5, 124.5, 110.5)});
  EXPECT_EQ(printedBy("pdftotext -raw " + after + " -"), "above\na e\nbelow\n\f");

  // Each letter reaches over the next; only of the W ink lies under the mark.
  const std::string tight = write(Sample{"BT /C 10 Tf -.4 Tc 100 100 Td (Wabcde\\)) Tj ET"}.bytes());
  for (const auto& [left, rest] : {std::pair(105.1, "W )\n\f"), std::pair(103.5, ")\n\f")})
    EXPECT_EQ(printedBy("pdftotext -raw " + redacted(tight, {regionAt(left, 95, 134.1, 110)}) + " -"), rest);

  // Large letters in tight lines. Where a mark takes one that lies mostly beside it, it is counted.
  const std::string title = write(Sample{"BT /F 40 Tf 32 TL 50 150 Td (FROM) Tj T* (DICT) Tj ET"}.bytes());
  EXPECT_EQ(printedBy("pdftotext -raw " + redacted(title, {regionAt(45, 141, 200, 180)}) + " -"), "DICT\n\f");
  EXPECT_EQ(outcome_.losses, PDRedactionLosses());
  // The baselines lie at 150 and 118. With its lower edge at 141 the mark already overlaps the
  // tops of DICT, yet the word stays. At 134 it goes too, and its four letters are reported as a
  // loss, while those of FROM, which the mark was meant for, are not.
  redacted(title, {regionAt(45, 134, 200, 180)});
  EXPECT_EQ(outcome_.losses, PDRedactionLosses{.letters = 4});

  std::string widths;
  for (int code = 97; code <= 122; ++code) widths += " 500";
  // The descriptor claims an ascent of 1100, so at size 10 on the baseline 100 the box of each
  // letter would reach up to 111 and into the mark that begins at 105.2. Going by the boxes would
  // remove the whole word; the outlines have to decide.
  const Sample high{
      "BT /X 10 Tf 100 100 Td (aches) Tj ET",
      "",
      {"<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /FirstChar 97 /LastChar 122 /Widths [" + widths +
       "] /FontDescriptor << /Type /FontDescriptor /FontName /Helvetica /Flags 32 /Ascent 1100 /Descent "
       "-210 >> >>"}};
  EXPECT_EQ(printedBy("pdftotext -raw " + redacted(write(high.bytes()), {regionAt(90, 105.2, 140, 120)}) + " -"),
            "ac es\n\f")
      << "of a font that would have room for higher letters, only the h reaches that far";

  // Letters that are drawn on their heads, in text that turns them back; and upright ones, which are closer together.
  for (const auto& [text, a, hyphen] : {std::tuple("1 0 0 -1 100 112 Tm (ba) Tj 0 12 Td", "0 0 50 70", "0 25 50 5"),
                                        {"100 110 Td (ba) Tj 0 -10 Td", "0 0 50 -70", "0 -25 50 -5"}}) {
    // Both variants give the same upright picture. In the first, the matrix of the font and that
    // of the text each turn y round, so the a reaches from 112 up to 119, and 0 12 Td goes down to
    // 100. In the second the outlines are upside down instead, and the lines stand at 110 and 100.
    // The mark ends at 109.5, so the lower line goes and the upper one stays. The code of b draws
    // a hyphen, hence the "-a".
    const Sample flipped{
        std::string("BT /X 10 Tf ") + text + " (aa) Tj ET",
        "",
        {"<< /Type /Font /Subtype /Type3 /FontMatrix [.01 0 0 -.01 0 0] /FontBBox [0 -110 60 70] /FirstChar 97 "
         "/LastChar 98 /Widths [60 60] /Encoding << /Differences [97 /a 98 /hyphen] >> /CharProcs << /a 11 0 R /hyphen "
         "12 0 R >> /Resources << >> >>",
         std::string("|60 0 d0 ") + a + " re f", std::string("|60 0 d0 ") + hyphen + " re f"}};
    EXPECT_EQ(printedBy("pdftotext -raw " + redacted(write(flipped.bytes()), {regionAt(99, 97, 115, 109.5)}) + " -"),
              "-a\n\f");
  }
}

TEST_F(Removal, ofVerticalTextExactlyTheMarkedSignsGo) {
  // Under Identity-V four hex digits make one code, so the string holds three signs, which run
  // down the page from 180.
  const Sample sample{
      "BT /X 20 Tf 150 180 Td <0cd40e8a07a0> Tj ET",
      "",
      {"<< /Type /Font /Subtype /Type0 /BaseFont /Ryumin-Light /Encoding /Identity-V /DescendantFonts [<< "
       "/Type /Font /Subtype /CIDFontType0 /BaseFont /Ryumin-Light /CIDSystemInfo << /Registry (Adobe) "
       "/Ordering (Japan1) /Supplement 1 >> /DW 1000 >>] >>"}};
  const std::string path = write(sample.bytes());
  const auto text = viewer::PageText::of(viewer::documentOf(open(path)), 0);
  PDRedactionRegion region = kUsualRegion;
  for (const auto& [sign, rest] : {std::pair(0, "本\n語\n\f"), {1, "日\n語\n\f"}, {2, "日\n本\n\f"}}) {
    // The mark is exactly the box that PageText reports for the sign, so its neighbours touch the
    // mark at an edge and must survive that.
    region.quad = text->quad(sign);
    EXPECT_EQ(printedBy("pdftotext -raw " + redacted(path, {region}) + " -"), rest);
  }
}

// Poppler cuts off the line that it comes to last where its selection ends.
TEST_F(Removal, theLastLineCanGoWhileAnotherRunsOutOfThePaper) {
  const std::string longLine(120, 'x');
  const std::string after =
      redacted(write(Sample{"BT /C 10 Tf 20 150 Td (" + longLine + ") Tj 0 -50 Td (last) Tj ET"}.bytes()),
               {regionAt(10, 90, 90, 120)});
  // Looks for the line in the file itself, since pdftotext may cut it off.
  EXPECT_PRED_FORMAT2(IsSubstring, longLine, bytesOf(after));
}

TEST_F(Removal, commentsAndLinksGoWhenTheyDrawUnderAMarkAndAreCounted) {
  const std::string round = "/Rect [20 20 280 180] ", inside = "/Rect [110 95 190 115] ";
  // The line of an underline lies in the edge of its word, or below it.
  const std::string underlined = "/Subtype /Underline /AP << /N 12 0 R >> /QuadPoints ";
  // A strip 4 high at the foot of a box of 160, which is scaled to the rectangle of the
  // annotation. In a rectangle from 88 to 118 it becomes .75 high and ends at 88.75, below a mark
  // that begins at 90; the underline still goes, because its word lies under the mark. In one from
  // 119 to 149 the strip lies inside a mark that ends at 120, yet it stays, as it belongs to the
  // line above.
  const std::string atTheFoot = "/Subtype /Form /BBox [0 0 260 160]|0 0 260 4 re f";
  // The box is as large as the rectangle in round, so its points are those of the page less 20.
  // The field text at 90 80 is thus drawn at 110 100, under the mark, and that at 9 9 stays in the
  // corner at 29 29. An outline stroked with S leaves the middle free, while B fills it.
  const std::string border = "/Subtype /Form /BBox [0 0 260 160]|2 w 1 1 258 158 re ";
  // Annotation, expected losses, and object 12 where an appearance is named. Without one the shape
  // itself decides: the ink line along the left and upper edge passes the mark by, but the
  // diagonal from 20 20 to 280 180 is at height 100 when x is 150. The underlines come with their
  // corners in two orders, and both have to mean the same word.
  const struct {
    std::string annotation;
    PDRedactionLosses losses;
    std::string appearance = "null";
  } cases[] = {
      {round + "/Subtype /Square", {}},
      {round + "/Subtype /Square /IC [1 0 0]", {.comments = 1}},
      {round + "/Subtype /Square /AP << /N 12 0 R >>", {}, border + "S"},
      {round + "/Subtype /Square /AP << /N 12 0 R >>", {.comments = 1}, border + "B"},
      {round + "/Subtype /Ink /InkList [[20 20 20 180 280 180]]", {}},
      {round + "/Subtype /Ink /InkList [[20 20 280 180]]", {.comments = 1}},
      {"/Rect [110 88 190 118] " + underlined + "[110 118 190 118 110 90 190 90]", {.comments = 1}, atTheFoot},
      {"/Rect [110 88 190 118] " + underlined + "[110 90 190 90 190 118 110 118]", {.comments = 1}, atTheFoot},
      {"/Rect [110 119 190 149] " + underlined + "[110 149 190 149 110 119 190 119]", {}, atTheFoot},
      {inside + "/Subtype /Text /AP << /N 12 0 R >>", {.comments = 1}, border + "n"},
      {"/Rect [100 119 200 131] /Subtype /Link", {}},  // of the line above
      {inside + "/Subtype /Link", {.links = 1}},
      {"/Rect [100 119 200 131] /Subtype /Widget /T (a)", {}},
      {round + "/Subtype /Widget /T (a) /V (many words)", {.fields = 1}},
      {round + "/Subtype /Widget /T (a) /V (in its corner) /AP << /N 12 0 R >>", {}, border + "S 9 9 20 9 re f"},
      {round + "/Subtype /Widget /T (a) /V (many words) /AP << /N 12 0 R >>",
       {.fields = 1},
       border + "S 90 80 9 9 re f"},
      {"/Rect [100 90 200 120] /Subtype /Widget /T (a) /V (unseen) /AP << /N 12 0 R >>", {.fields = 1}, border + "n"},
  };
  for (const auto& [annotation, losses, appearance] : cases) {
    SCOPED_TRACE(annotation);
    const Sample sample{kLine, "", {"null", "<< /Type /Annot " + annotation + " >>", appearance}, "/Annots [11 0 R] "};
    const PDDoc document = open(write(sample.bytes()));
    const PDRedactions request{.regions = &kUsualRegion, .regionCount = 1};
    // Asked before the removal, as a warning to the user would be; the forecast and the later
    // count must agree.
    const PDRedactionLosses foretold = PDModel::findRedactionLosses(document, &request);
    ASSERT_EQ(apply(document, {kUsualRegion}), "");
    EXPECT_EQ(outcome_.losses, losses);
    EXPECT_EQ(foretold, losses);
    const viewer::PageReference page(viewer::documentOf(document), 0);
    // The sample has one annotation. It is gone if something was counted and still there if not,
    // so nothing disappears without being reported.
    EXPECT_EQ(PDModel::countAnnotations(page), losses == PDRedactionLosses() ? 1 : 0);
  }
}

TEST_F(Removal, whatIsDrawnElsewhereTooStaysThereAndThosePagesAreNamed) {
  const Sample inForm{"/I Do", kImage, {"null", kForm + "|" + kLine}, "", "", "/I Do"};
  const Sample inStream{"", "", {}, "/Contents 8 0 R ", "", kLine};
  // Twenty pixels over 300 points are 15 points each. The letters SECRET are the pixels 7 to 12
  // and cover 105 to 195, which lies within a mark from 100 to 200.
  const Sample inImage{
      "300 0 0 10 0 100 cm /I Do", kImage, {"null", kGrey + "/Width 20 /Height 1|abcdefgSECREThijklmn"}, "", "",
      "300 0 0 10 0 100 cm /I Do"};
  for (const Sample& sample : {inForm, inStream, inImage}) {
    const std::string before = write(sample.bytes()), after = redacted(before);
    // The list holds page indexes from 0, so 1 is the second page, whose picture must not change.
    EXPECT_EQ(outcome_.pagesShowingOriginals, Numbers{1});
    EXPECT_EQ(pictureOf(after, 2).pixels, pictureOf(before, 2).pixels);
    EXPECT_NE(pictureOf(after, 1).pixels, pictureOf(before, 1).pixels);

    // With the mark on both pages no user of the shared object is left, and its old data must
    // leave the file as well.
    EXPECT_PRED_FORMAT2(IsNotSubstring, "SECRET",
                        bytesOf(redacted(write(sample.bytes()), {kUsualRegion, regionAt(100, 90, 200, 120, 1)})));
    EXPECT_EQ(outcome_.pagesShowingOriginals, Numbers());
    // Each page shows what the other has lost.
    redacted(write(sample.bytes()), {kUsualRegion, regionAt(50, 90, 90, 120, 1)});
    EXPECT_EQ(outcome_.pagesShowingOriginals, (Numbers{0, 1}));
  }
}

TEST_F(Removal, namesTheRegionsThatCoverNothing) {
  const PDDoc document = open(write(Sample{kLine}.bytes()));
  // One region without width, and one on a page that does not exist. Neither is an error: the
  // answer is no refusal, but also no change.
  const std::vector<PDRedactionRegion> useless{regionAt(120, 100, 120, 110), regionAt(100, 90, 200, 120, 7)};
  EXPECT_EQ(apply(document, useless), "");
  EXPECT_FALSE(hasChanged_);
  EXPECT_EQ(outcome_.emptyRegions, (Numbers{0, 1}));
  EXPECT_EQ(PDModel::documentFlags(document), 0u);

  // The numbers reported are places in this list. Number 2 lies on blank paper and number 3 far
  // outside the page; the one useful region among them is still carried out.
  EXPECT_EQ(apply(document, {useless[0], kUsualRegion, regionAt(10, 10, 20, 20), regionAt(9000, 9000, 9100, 9100)}),
            "");
  EXPECT_TRUE(hasChanged_);
  EXPECT_EQ(outcome_.emptyRegions, (Numbers{0, 2, 3}));
}

TEST_F(Removal, paintsFillsAndOverlaysOutsideTheStateThatThePageLeftOpen) {
  // The content ends inside a q, with a clip of one square point, a scale of 2 and invisible text.
  // Anything simply appended would inherit all three, so the fill would be clipped away and the
  // overlay text could not be seen.
  const Sample sample{kLine + "q 0 0 1 1 re W n 2 0 0 2 0 0 cm 3 Tr",
                      "",
                      {"/Subtype /Form /BBox [500 500 520 520]|.5 g 500 500 20 20 re f", "<< /No /Form >>"}};
  const PDDoc document = open(write(sample.bytes()));
  viewer::ObjectStore& store = viewer::documentOf(document).store();
  const TestText code("Личное 😀");
  std::vector<PDRedactionRegion> regions{kUsualRegion, regionAt(10, 10, 30, 30), regionAt(40, 10, 60, 30)};
  regions[0].fillColor = {kColorRGB, {0, 0, 0}};
  regions[0].overlayText = code;
  regions[1].overlayAppearance = store.handleOf(store.pdf().getObject(10, 0));
  // The form has its box at 500 500, while the region begins at 10 10. Merely shifting the form by
  // 10 would draw it at 510, out of sight; the grey expected at 20 20 shows that the corner of the
  // box is taken into account.
  regions[1].overlayMatrix.h = regions[1].overlayMatrix.v = 10 * kFixedOne;
  // Object 11 is not a form. That is no reason to refuse: the region just stays white.
  regions[2].overlayAppearance = store.handleOf(store.pdf().getObject(11, 0));
  ASSERT_EQ(apply(document, regions), "");

  const std::string after = save(document);
  const GreyPicture picture = pictureOf(after);
  EXPECT_EQ(picture.at(102, 92), 0);
  EXPECT_EQ(picture.at(98, 92), 255);
  EXPECT_NEAR(picture.at(20, 20), 128, 10);
  EXPECT_EQ(picture.at(50, 20), 255);
  // pdftotext measures from the top, so 80 to 110 on a page 200 high is 90 to 120 from its foot.
  EXPECT_EQ(printedBy("pdftotext -x 100 -y 80 -W 100 -H 30 -raw " + after + " -"), "Личное 😀\n\f");
  EXPECT_PRED_FORMAT2(IsSubstring, "smask", printedBy("pdfimages -list " + after)) << "coloured letters are pictures";
}

TEST_F(Removal, showsProgressAndCanBeCancelledUntilTheLast) {
  // Patience is the progress value at which this person cancels. The field open goes up with begin
  // and down with end, so it must be 0 again even after a removal that was broken off.
  struct Person {
    int32_t patience, duration = 0, value = 0, open = 0;
  };
  const HSProgressMonitor monitor{
      .begin = [](void* data) { ++static_cast<Person*>(data)->open; },
      .end = [](void* data) { --static_cast<Person*>(data)->open; },
      .setDuration = [](int32_t all, void* data) { static_cast<Person*>(data)->duration = all; },
      .setValue = [](int32_t value, void* data) { static_cast<Person*>(data)->value = value; }};
  const auto cancel = [](void* data) {
    return static_cast<Person*>(data)->value >= static_cast<Person*>(data)->patience;
  };
  const PDDoc document = open(write(Sample{kLine, "", {}, "", "", kLine}.bytes()));
  // Cancels one step later in each round and uses the same document throughout, so every attempt
  // also shows that the one before left it fit for another. The loop ends with the first removal
  // that goes through, and the limit of 100 stops it if none does.
  for (int32_t patience = 1; !hasChanged_ && patience < 100; ++patience) {
    EXPECT_EQ(PDModel::documentFlags(document), 0u);
    Person person{patience};
    const HSProgress progress{.monitor = &monitor, .monitorData = &person, .cancel = cancel, .cancelData = &person};
    EXPECT_EQ(apply(document, {kUsualRegion, regionAt(100, 90, 200, 120, 1)}, &progress), "");
    EXPECT_EQ(person.open, 0);
    // If the duration is 5, a patience of 5 still cancels at the last value and nothing changes;
    // with 6 the value never gets there and the change is made. A cancelled removal is told by
    // hasChanged_, as the text of refusal is empty either way.
    EXPECT_EQ(hasChanged_, patience > person.duration);
  }
  EXPECT_TRUE(hasChanged_);
}

TEST_F(Removal, earlierRevisionsAndDeletedMarksLeaveTheFile) {
  // Three places keep the word besides the page: the note in the mark 11, the page 12 that no page
  // tree lists, and its stream 13. The opening action refers to both 11 and 12, so following
  // references from the catalog would carry them into a new file.
  const Sample sample{kLine,
                      "",
                      {"null", "<< /Subtype /Redact /Rect [100 90 200 120] /Contents (SECRET) >>",
                       "<< /Type /Page /Contents 13 0 R >>", "|" + kLine},
                      "/Annots [11 0 R] ",
                      "/OpenAction << /S /Hide /T [11 0 R] /Next << /S /GoTo /D [12 0 R /Fit] >> >>"};
  const PDDoc first = open(write(sample.bytes()));
  PDModel::setDocumentInfo(first, "Title", "SECRET", 6);
  save(first);
  PDModel::setDocumentInfo(first, "Title", "public", 6);
  const std::string bytes = viewer::readWholeFile(save(first));
  // Makes sure that saving only appended to the file. Without this the old title would not be in
  // it, and the rest of the test would prove nothing about earlier revisions.
  ASSERT_TRUE(bytes.starts_with(sample.bytes()));

  const PDDoc document = open(write(bytes));
  ASSERT_EQ(apply(document, {kUsualRegion}), "");
  const viewer::PageReference page(viewer::documentOf(document), 0);
  // The removal leaves the mark's own annotation in place; deleting it is up to the caller.
  ASSERT_EQ(PDModel::countAnnotations(page), 1);
  PDModel::removeAnnotation(page, 0);
  // Copies come first, then two plain saves in a row, so that the second follows one made after
  // the removal, and a full save at the end.
  for (const uint32_t flags :
       {uint32_t(kSaveCopy), uint32_t(kSaveCopy | kSaveLinearized), 0u, 0u, uint32_t(kSaveFull)}) {
    // Gives each save something new to write.
    PDModel::setDocumentInfo(document, "Author", "later", 5);
    const std::string path = save(document, flags);
    EXPECT_PRED_FORMAT2(IsNotSubstring, "SECRET", viewer::readWholeFile(path) + bytesOf(path)) << flags;
  }
}

TEST_F(Removal, anEmbeddedDocumentLeavesNoOldVersionInItsPackage) {
  const std::string inner = "/Type /EmbeddedFile|" + Sample{kLine}.bytes();
  // The inner file is stored twice, under /F and /UF, and object 14 is reachable both as a
  // thumbnail of the filespec and through /PieceInfo. Every one of these ways must be closed when
  // the package is saved.
  const Sample package{
      "",
      "",
      {"null", "<< /Type /Filespec /F (inner.pdf) /EF << /F 12 0 R /UF 13 0 R >> /Thumb 14 0 R >>", inner, inner,
       "|SECRET"},
      "",
      "/Names << /EmbeddedFiles << /Names [(key) 11 0 R] >> >> /PieceInfo << /Index << /Private 14 0 R >> >>"};
  const PDDoc outer = open(write(package.bytes()));
  viewer::ObjectStore& store = viewer::documentOf(outer).store();
  const viewer::OwnedPath extracted(
      PDModel::extractEmbeddedFile(CoreTool::fileOfFilespec(store.handleOf(store.pdf().getObject(11, 0)))));
  const std::filesystem::path path = viewer::platformPath(nullptr, extracted.get());
  // True when neither the group nor others have any right. The extracted copy still contains the
  // secret, so its directory is tested as well.
  const auto isPrivate = [](const std::filesystem::path& one) {
    using enum std::filesystem::perms;
    return (std::filesystem::status(one).permissions() & (group_all | others_all)) == none;
  };
  EXPECT_EQ(path.filename(), "inner.pdf");
  EXPECT_TRUE(isPrivate(path) && isPrivate(path.parent_path()));

  const PDDoc document = PDModel::openDocument(extracted.get(), nullptr, nullptr, true);
  // Marks the extracted file as temporary, and by the end of closeDocument it has to be gone.
  PDModel::setDocumentFlags(document, kDocTemporary);
  const PDEmbeddedRequest request{.name = "key", .length = 3};
  // Ties the open document to its entry in the package. This comes before the removal, because
  // that must set kDocRedacted on the package too.
  PDModel::registerEmbeddedDocument(outer, &request, document);
  ASSERT_EQ(apply(document, {kUsualRegion}), "");
  EXPECT_TRUE(PDModel::documentFlags(outer) & kDocRedacted);
  save(outer);  // too early; the next save must not build on this one
  PDSaveParameters inPlace;
  // Has to happen before the package is saved for the last time, since this brings the new version
  // into it.
  PDModel::saveDocumentWithParameters(document, &inPlace);
  PDModel::closeDocument(document);
  EXPECT_FALSE(std::filesystem::exists(path));

  const std::string after = save(outer);
  EXPECT_PRED_FORMAT2(IsNotSubstring, "SECRET", viewer::readWholeFile(after) + bytesOf(after));
  // The attachment must still open as a document and keep its other words; the absence of SECRET
  // alone would also fit an empty one.
  EXPECT_EQ(printedBy("qpdf --show-attachment=key " + after + " | pdftotext -raw - -"), "before after\n\f");
}

}  // namespace
