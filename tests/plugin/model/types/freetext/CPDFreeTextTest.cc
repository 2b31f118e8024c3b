// Text boxes, typewriter and callouts as a reader sees them.
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/types/freetext/CPDFreeText.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDFreeTextTest : public WithPlugin {};

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kBlue = 0x0000FF;
const std::string kBox = "/Subtype /FreeText /Rect [100 100 200 150] ";

// Colour components are fixed-point numbers, so kFixedOne is full intensity and this value is
// drawn as kBlue.
PDColorValue blue() { return {kColorRGB, {0, 0, kFixedOne}}; }

// Reads the entry from the annotation's own dictionary and not through getParam, so a test sees
// the characters that are stored in the PDF and not a value worked out from them.
std::string textOf(CPDAnnot* annot, HSAtom key) {
  return CEStr::adopt(EStrMoxDictGet(PDModel::annotationObject(annot->getAnnot()), key)).utf8();
}

// "abc 12 700 | ..." for runs with text, size and weight.
std::string runsOf(CPDAnnot* annot) {
  // These runs are what the comment makes of /Contents, /RC, /DS and /DA together. A paragraph
  // break shows as "\r" at the end of the run before it, and a comment without text has no runs
  // and gives "".
  CAgg runs = annot->getParam(richContents_K);
  std::string all;
  for (CAgg& run : runs.toVector())
    all += (all.empty() ? "" : " | ") + run["text"].toEStr().utf8() + " " +
           std::to_string(run["textSize"].toHSInt32()) + " " + std::to_string(run["fontWeight"].toHSInt32());
  return all;
}

// A file with that comment, as another program has drawn it: the first of those forms is its picture, object 5.
std::string fileWithPicture(const std::string& comment, const std::vector<std::pair<std::string, std::string>>& forms) {
  // /AP names object 5 before that object exists, so the first stream must be added right after
  // the objects of a page with exactly one comment. A second form becomes object 6, on which the
  // nested form in wordsThatOnlyThePictureHasStayThere relies.
  PdfText text = ShownComments::textOf({{comment + "/AP << /N 5 0 R >>"}});
  for (const auto& [entries, content] : forms) text.addStream(entries, content);
  const std::string file = viewer::temporaryPlatformPath("pdf");
  viewer::writeWholeFile(file, text.file(1));
  return file;
}

}  // namespace

// Without a style a text has 12 point and weight 400. "/Helv 9 Tf" gives 9, while "/HeBo 0 Tf"
// gives weight 700 but leaves 12, because a size of 0 counts as none. /DS supplies what the markup
// leaves open: "a<b>b</b>" with Arial 8pt becomes two runs of size 8 with the weights 400 and 700.
TEST_F(CPDFreeTextTest, textOfOtherProgramsIsReadWithItsStyle) {
  // The markup of /RC counts as long as its plain text agrees with /Contents. "a\\nb" reaches the
  // PDF as an escaped line break and matches the two paragraphs "a" and "b". "new" does not match
  // "old", so the markup is dropped together with its bold part.
  const struct {
    std::string entries, runs, markup;
  } cases[] = {
      {"/Contents (abc)", "abc 12 400", ">abc</span>"},
      {"/Contents (abc) /DA (/Helv 9 Tf)", "abc 9 400", "font-size:9pt"},
      {"/Contents (abc) /DA (/HeBo 0 Tf)", "abc 12 700", ">abc</span>"},
      {"/Contents (abc) /DS (font: bold Courier 8pt)", "abc 8 700", "Courier"},
      {"/Contents (ab) /RC (<body><p>a<b>b</b></p></body>) /DS (font: Arial 8pt)", "a 8 400 | b 8 700", "<p>a<b>"},
      {"/Contents (abc) /RC (<body><p>abc</p></body>)", "abc 12 400", "<p>abc</p>"},
      {"/Contents (a\\nb) /RC (<body><p><i>a</i></p><p>b</p></body>)", "a\r 12 400 | b 12 400", "<i>a</i>"},
      // A program that knows plain text only has changed it.
      {"/Contents (new) /RC (<body><p>o<b>ld</b></p></body>)", "new 12 400", ">new</span>"},
      {"/DS (font: Arial 8pt)", "", ""},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{kBox + one.entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    EXPECT_EQ(runsOf(annot), one.runs);
    // An empty string is found at position 0, so for the row without text it is the runs that tell
    // the result.
    EXPECT_NE(textOf(annot, RC_K).find(one.markup), std::string::npos) << textOf(annot, RC_K);
    // Working out runs and markup is mere reading and must not mark the document as changed.
    EXPECT_FALSE(document.isModified());
  }
}

TEST_F(CPDFreeTextTest, undoLeavesTheTextAsOthersWroteIt) {
  const std::string style = "font: Arial 8pt", markup = "<body><p><b>a</b>b</p></body>";
  const ShownComments document{{kBox + "/Contents (ab) /DS (" + style + ") /RC (" + markup + ")"}};
  CPDAnnot* const annot = document.comment(0, 0);
  // Moving the box by 10 is an edit that may write style and markup anew. The undo has to bring
  // back the very same characters, not just a text that looks alike.
  annot->setParam(rect_K, CFPRect{110, 110, 210, 160}, kUserEdit);
  document.history().undo();
  EXPECT_EQ(textOf(annot, DS_K), style);
  EXPECT_EQ(textOf(annot, RC_K), markup);
  // Here the text itself is replaced and its markup with it. After the undo the size 8 has to come
  // from /DS again and the weight 700 from the <b> of the markup.
  annot->setParam(contents_K, "new", kUserEdit);
  document.history().undo();
  EXPECT_EQ(runsOf(annot), "a 8 700 | b 8 400");
}

TEST_F(CPDFreeTextTest, onlyTextWithoutAStyleOfItsOwnFollowsTheDefault) {
  const ShownComments document{
      {kBox + "/Contents (abc)", kBox + "/Contents (ab) /RC (<body style=\"font-size:12pt\">a<b>b</b></body>)"}};
  CPDAnnot *const plain = document.comment(0, 0), *const styled = document.comment(0, 1);
  // Both comments get the same new defaults. The plain one has nothing but /Contents and takes
  // them over; the styled one names its size in /RC and stays at 12 although 20 is set, with its
  // bold "b" intact.
  for (CPDAnnot* annot : {plain, styled}) {
    CAgg params;
    params[textSize_K] = 20.0;
    params[textFont_K] = Courier_K;
    params[linespacing_K] = 30.0;
    params[alignment_K] = 1;
    // The stroke colour is set along with the style of the text to see that it does not spill over
    // into textColor.
    params[strokeColor_K] = blue();
    annot->setParams(params, kUserEdit);
  }
  EXPECT_EQ(runsOf(plain), "abc 20 400");
  CAgg run = plain->getParam(richContents_K)[0];
  EXPECT_EQ(run["fontFamily"][0].toEStr(), "Courier");
  EXPECT_EQ(run["alignment"].toEStr(), "center");
  EXPECT_EQ(run["linespacing"].todouble(), 30);
  EXPECT_FALSE(HFPDColorValueEqual(run["textColor"].toPDColorValueRec(), blue())) << "that of the border";
  EXPECT_EQ(runsOf(styled), "a 12 400 | b 12 700");

  // The loop made one undo step for each comment. The step of the styled one came last and is
  // undone first, so it takes the second undo to bring the plain one back to 12.
  document.history().undo();
  document.history().undo();
  EXPECT_EQ(runsOf(plain), "abc 12 400");
}

TEST_F(CPDFreeTextTest, aNewTextHasTheFontAndSizeThatAreAnswered) {
  const ShownComments document{{}};
  // A size is held between 4 and 144: 2 becomes 4, 200 becomes 144 and 12 is kept. The font name
  // is taken apart as well, so "Helvetica-Bold" comes back as the family "Helvetica" with weight
  // 700.
  for (const auto& [given, kept] : {std::pair{2.0, 4}, {200.0, 144}, {12.0, 12}}) {
    CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document,
                                                       CAgg::HSAtomMap{{type_K, FreeText_K},
                                                                       {page_K, 0},
                                                                       {contents_K, "abc"},
                                                                       {textFont_K, "Helvetica-Bold"},
                                                                       {textSize_K, given}},
                                                       kNoTrace);
    EXPECT_EQ(annot->getParam(textSize_K).toHSInt32(), kept);
    EXPECT_EQ(runsOf(annot), "abc " + std::to_string(kept) + " 700");
    EXPECT_EQ(annot->getParam(richContents_K)[0]["fontFamily"][0].toEStr(), "Helvetica");
  }
}

TEST_F(CPDFreeTextTest, sizesAndSpacingsStayLegible) {
  const ShownComments document{{kBox}};
  CPDAnnot* const annot = document.comment(0, 0);
  // Zero passes unchanged, whereas other values are forced into the range from 4 to 144, so -3
  // becomes 4 and not 0. The same limits hold for the line spacing and for the size of the text.
  for (const auto& [given, kept] : {std::pair{0.0, 0.0}, {2.0, 4.0}, {-3.0, 4.0}, {200.0, 144.0}, {12.0, 12.0}})
    for (const HSAtom key : {HSAtom(linespacing_K), HSAtom(textSize_K)}) {
      annot->setParam(key, given, kNoTrace);
      EXPECT_EQ(annot->getParam(key).todouble(), kept) << given;
    }
}

TEST_F(CPDFreeTextTest, boxAndTextStandUprightOnEveryPage) {
  for (const int rotation : {0, 90, 180, 270}) {
    SCOPED_TRACE(rotation);
    const ShownComments document{{"page /CropBox [50 50 450 450] /Rotate " + std::to_string(rotation)}};
    // The visible page is 400 by 400 with its middle at (250, 250). The fields are bottom, left,
    // right, top, so the box is 80 wide and 50 high around that point. Turned with the page, it is
    // 50 wide and 80 high in page coordinates at 90 and 270 degrees, but still looks 80 by 50 to
    // the reader.
    const CFPRect box = CFPRect{-25, -40, 40, 25}.rotate(rotation).offset(250, 250);
    CAgg params;
    params[type_K] = FreeText_K;
    params[page_K] = 0;
    params[rotate_K] = rotation == 0 ? 20 : rotation;  // a slanting text would not fit into the box
    params[rect_K] = box;
    params[width_K] = 2.0;
    params[strokeColor_K] = blue();
    params[richContents_K][0] = CAgg::Map{{"text", "\u2588"}, {"textSize", 20.0}};
    CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
    // From the middle of the page as it is seen.
    const auto seen = [&](double h, double v) { return colorAt(document, 0, 200 + h, 592 + v); };
    // Measured from the middle, (-30, 12) lies in the upper left, where the text begins, (30, -12)
    // in the empty lower right, and (-39, 0) on the border along the left edge at -40. A text
    // turned the wrong way would colour another corner.
    EXPECT_EQ(seen(-30, 12), kRed);
    EXPECT_EQ(seen(30, -12), kWhite);
    EXPECT_EQ(seen(-39, 0), kBlue);
    EXPECT_EQ(annot->getParam(rect_K).toCFPRect(), box);
    // Half of the border of width 2 lies outside the box. /Rect is therefore larger by 1 on each
    // side, /RD records that, and rect_K still answers the box as it was given.
    EXPECT_EQ(numbersOf(annot, RD_K), "1 1 1 1");
  }
}

TEST_F(CPDFreeTextTest, aThickBorderLeavesTheTextLegible) {
  const ShownComments document{
      {"/Subtype /FreeText /Rect [100 100 200 140] /C [1 1 1] /DS (font: 12pt) /BS << /W 8 >>"}};
  // U+2588 fills its whole cell, so the sample need not hit the stroke of a letter. The background
  // is white and a border of width 8 centred on the edge reaches inwards to 104, so a colour at
  // (118, 113) has to come from the text.
  document.comment(0, 0)->setParam(contents_K, "\u2588", kNoTrace);
  EXPECT_NE(colorAt(document, 0, 118, 113), kWhite);
}

TEST_F(CPDFreeTextTest, aThickerBorderMakesTheBoxTallerForTheLastLine) {
  // The box is 64 high for four lines of 12 point, the last of which is a full block. The callout
  // runs upwards and ends at (150, 400), the middle of the lower edge.
  const std::string box = "/Subtype /FreeText /Rect [100 400 200 464] /DS (font: 12pt) ";
  for (const std::string form : {"", "/IT /FreeTextCallout /CL [150 100 150 380 150 400]"})
    for (const double width : {3, 10}) {
      SCOPED_TRACE(form + std::to_string(width));
      const ShownComments document{{box + form}, {}};
      CPDAnnot* const annot = document.comment(0, 0);
      annot->setParam(contents_K, "i\ri\ri\r\u2588", kNoTrace);
      // Taken after the text has been set without trace, so this is the state that the two undos
      // below must reach.
      const CAgg before = annot->getParams({rect_K, callout_K});
      annot->setParam(width_K, width, kUserEdit);
      const CFPRect grown = annot->getParam(rect_K).toCFPRect();
      EXPECT_EQ(grown.top, 464);
      EXPECT_EQ(grown.right, 200);
      // The sample point moves inwards with the border. For width 3 it is 2 * 3 + 5 = 11 away from
      // the left and the lower edge, for width 10 it is 25, and the last line still has to be
      // found there.
      EXPECT_NE(colorAt(document, 0, grown.left + 2 * width + 5, grown.bottom + 2 * width + 5), kWhite);
      if (!form.empty()) {
        // Index 5 is the height of the third point, where the line meets the box. It has to follow
        // the lower edge, or the line would end inside the grown box.
        EXPECT_NEAR(annot->getParam(callout_K)[5].todouble(), grown.bottom, 0.001);
      }

      // A thinner border gives no room back, so the box keeps its grown size. Width, box and
      // callout belong to one undo step: the first undo takes back the width 1, the second
      // restores everything as it was before.
      annot->setParam(width_K, 1.0, kUserEdit);
      EXPECT_EQ(annot->getParam(rect_K).toCFPRect(), grown);
      document.history().undo();
      document.history().undo();
      EXPECT_EQ(annot->getParams({rect_K, callout_K}), before);
      document.history().redo();
      EXPECT_EQ(annot->getParam(rect_K).toCFPRect(), grown);
    }
}

TEST_F(CPDFreeTextTest, aThickerBorderLeavesABoxAloneThatHasRoomOrIsGiven) {
  const CFPRect box{100, 100, 200, 150};
  const std::string tooLong = "/Contents (a\\nb\\nc\\nd) ";
  // The boxes are one without text, one whose line has room, one with four lines whose rectangle
  // is given in the same call, and one with four lines whose border gets thinner. The last goes
  // from 4 to 1 and by the undo back to 4, so one loop can expect width 4 and the old box for them
  // all.
  const ShownComments document{{kBox, kBox + "/Contents (a)", kBox + tooLong, kBox + tooLong + "/BS << /W 4 >>"}};
  document.comment(0, 0)->setParam(width_K, 4.0, kUserEdit);
  document.comment(0, 1)->setParam(width_K, 4.0, kUserEdit);
  document.comment(0, 2)->setParams(CAgg::HSAtomMap{{width_K, 4.0}, {rect_K, box}}, kUserEdit);
  document.comment(0, 3)->setParam(width_K, 1.0, kUserEdit);
  document.history().undo();
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(document.comment(0, i)->getParam(rect_K).toCFPRect(), box) << i;
    EXPECT_EQ(document.comment(0, i)->getParam(width_K).todouble(), 4) << i;
  }
}

TEST_F(CPDFreeTextTest, cloudsAreDrawnWithAndWithoutABorder) {
  for (const std::string border : {"/W 0", "/W 1", "/W 4"}) {
    const ShownComments document{{kBox + "/C [1 1 0] /BE << /S /C /I 1 >> /BS << " + border + " >>"}};
    document.comment(0, 0)->invalAppearance();
    // A straight edge would end at 100 with /W 0 and at 99.5 with /W 1. Colour at 98 therefore
    // shows that the bulges are drawn and filled even where there is no line to stroke.
    EXPECT_NE(colorAt(document, 0, 98, 98), kWhite) << border;  // outside the corner
  }
}

TEST_F(CPDFreeTextTest, wordsThatOnlyThePictureHasStayThere) {
  const std::string blue = "0 0 1 rg 0 0 100 50 re f ";
  const std::string words = blue + "BT 0 g /F 10 Tf [(Hello)] TJ ET";
  // The picture stays when it shows words that /Contents lacks, and an empty string lacks them
  // too. The words may sit in a nested form, here reached by "/Inner Do". A single space is no
  // word, and a picture without words is simply drawn anew.
  const struct {
    std::string entries, picture, resources;
    bool stays;
  } cases[] = {
      {"", words, "", true},
      {"/Contents ()", words, "", true},
      {"", "/Inner Do", "/Resources << /XObject << /Inner 6 0 R >> >>", true},
      {"/Contents (Hello)", words, "", false},
      {"", blue, "", false},
      {"", blue + "BT /F 10 Tf ( ) Tj ET", "", false},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries + one.picture);
    const std::string form = "/Subtype /Form /BBox [0 0 100 50] ";
    const ShownComments document(
        fileWithPicture(kBox + one.entries, {{form + one.resources, one.picture}, {form, words}}));
    CPDAnnot* const annot = document.comment(0, 0);
    EXPECT_EQ(annot->canCopy(), !one.stays);
    annot->setParam(fillColor_K, HFPDColorValueSet(kColorRGB, kFixedOne), kUserEdit);
    // "Hello" starts in the lower left corner of the form, so this point near the upper right
    // shows the background: blue from a kept picture, red from the new fill colour.
    EXPECT_EQ(colorAt(document, 0, 190, 140), one.stays ? kBlue : kRed);
    annot->setParam(opacity_K, 0.5, kUserEdit);
    // The box doubles to 200 by 100 and (290, 190) lies in the added part, so blue there means
    // that the kept picture was stretched and that the opacity did not touch it. A comment drawn
    // anew has a paler red here, which is why it is compared with kBlue alone.
    annot->setParam(rect_K, CFPRect{100, 100, 300, 200}, kUserEdit);
    EXPECT_EQ(colorAt(document, 0, 290, 190) == kBlue, one.stays);

    // New contents replace the picture for good, and full opacity makes the sample pure red.
    // Deleting them leaves the text as empty as at the start, and still the old picture must not
    // come back.
    annot->setParams(CAgg::HSAtomMap{{contents_K, "new"}, {opacity_K, 1.0}}, kUserEdit);
    EXPECT_EQ(colorAt(document, 0, 290, 190), kRed);
    annot->setParam(contents_K, "", kUserEdit);
    EXPECT_EQ(colorAt(document, 0, 290, 190), kRed) << "the person has deleted it";
  }
}

TEST_F(CPDFreeTextTest, aBoxGrowsOnceWhenOurFontNeedsMoreRoomThanThatOfAnotherProgram) {
  // The box is 50 by 20 and has a border of width 0, so that nothing but the text can make it
  // grow.
  const std::string box = "/Subtype /FreeText /Rect [100 400 150 420] /BS << /W 0 >> /DS (font: 12pt) ";
  const struct {
    std::string entries;
    bool isWider, isTaller;
  } cases[] = {
      {"/Contents (Good day)", true, false},
      {"/Contents (a\\nb)", false, true},
      {"/Contents (a\\nb) /IT /FreeTextCallout /CL [120 300 120 380 120 400]", false, true},
      {"/Contents (a)", false, false},
      {"/Contents (a) /IT /FreeTextTypewriter", false, false},
      {"", false, false},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document(fileWithPicture(box + one.entries, {{"/Subtype /Form /BBox [0 0 50 20]", ""}}));
    CPDAnnot* const annot = document.comment(0, 0);
    const CAgg before = annot->getParams({rect_K, callout_K});
    // A change of opacity is enough to have the text drawn with our font, and that is when the box
    // grows. The growth shares the undo step of the opacity: two undos, for rectangle and opacity,
    // restore the old box and callout, and one redo brings the grown box back.
    annot->setParam(opacity_K, 0.5, kUserEdit);
    const CFPRect grown = annot->getParam(rect_K).toCFPRect();
    EXPECT_EQ(grown.width() > 50, one.isWider);
    EXPECT_EQ(grown.height() > 20, one.isTaller);
    EXPECT_TRUE(grown.contains(before[rect_K].toCFPRect()));
    if (CAgg line = annot->getParam(callout_K); !line.toVector().empty()) {
      EXPECT_NEAR(line[5].todouble(), grown.bottom, 0.001);
    }

    annot->setParam(rect_K, before[rect_K], kUserEdit);
    EXPECT_EQ(annot->getParam(rect_K), before[rect_K]) << "the person wants it so";
    // A rectangle set by hand wins over the growth. That must still hold in a second document made
    // from this one, where another change of opacity leaves the box at 50 by 20.
    const ShownComments later(&document);
    later.comment(0, 0)->setParam(opacity_K, 0.8, kUserEdit);
    const CFPRect kept = later.comment(0, 0)->getParam(rect_K).toCFPRect();
    EXPECT_NEAR(kept.width(), 50, 0.01);
    EXPECT_NEAR(kept.height(), 20, 0.01);
    document.history().undo();
    document.history().undo();
    EXPECT_EQ(annot->getParams({rect_K, callout_K}), before);
    document.history().redo();
    EXPECT_EQ(annot->getParam(rect_K).toCFPRect(), grown);
  }
}

TEST_F(CPDFreeTextTest, theRectangleHoldsAllThatIsDrawn) {
  // Without /BS the border is 1 wide and adds 0.5 around the box. A callout whose tip is at 50
  // moves the left side to 49, which makes the left margin 100 - 49 = 51. An odd number of values,
  // an entry that is no number, a single point or two equal points count as no line.
  const std::string callout = kBox + "/IT /FreeTextCallout /Contents (a) /C [1 1 0] ";
  const struct {
    std::string entries, rect, margins;
  } cases[] = {
      {kBox + "/BS << /W 0 >> /Contents (a)", "100 100 200 150", ""},
      {kBox + "/BS << /W 4 >>", "98 98 202 152", "2 2 2 2"},
      // Other programs draw no border round typed text, whatever they write.
      {kBox + "/IT /FreeTextTypewriter /Contents (a)", "100 100 200 150", ""},
      {kBox + "/IT /FreeTextTypewriter /Contents (a) /BS << /W 1 >>", "100 100 200 150", ""},
      {callout + "/CL [50 125 88 125 100 125]", "49 99.5 200.5 150.5", "51 0.5 0.5 0.5"},
      {callout + "/CL [50 125 100 125]", "49 99.5 200.5 150.5", "51 0.5 0.5 0.5"},
      // When no line makes sense, the box is drawn alone.
      {callout, "99.5 99.5 200.5 150.5", "0.5 0.5 0.5 0.5"},
      {callout + "/CL [50 125]", "99.5 99.5 200.5 150.5", "0.5 0.5 0.5 0.5"},
      {callout + "/CL [50 125 88 125 100]", "99.5 99.5 200.5 150.5", "0.5 0.5 0.5 0.5"},
      {callout + "/CL [(a) 125 100 125]", "99.5 99.5 200.5 150.5", "0.5 0.5 0.5 0.5"},
      {callout + "/CL [50 125 50 125 100 125]", "49 99.5 200.5 150.5", "51 0.5 0.5 0.5"},
      {callout + "/CL [100 125 100 125]", "99.5 99.5 200.5 150.5", "0.5 0.5 0.5 0.5"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{one.entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    // The margins have to be worked out from the box and not added to the last /Rect. Otherwise
    // the row with "/W 4" would go from 98 to 96 in the second round.
    for (int i = 0; i < 2; ++i) {  // and stays when it is drawn again
      annot->invalAppearance();
      EXPECT_EQ(numbersOf(annot, Rect_K), one.rect);
      EXPECT_EQ(numbersOf(annot, RD_K), one.margins);
    }
  }
}

TEST_F(CPDFreeTextTest, aNewTypewrittenTextTellsOtherProgramsThatItHasNoBorder) {
  const ShownComments document{{}};
  CAgg params = gCPDAnnotFactory->getDefaults(FreeText_K, FreeTextTypewriter_K);
  params[type_K] = FreeText_K;
  params[intent_K] = FreeTextTypewriter_K;
  params[page_K] = 0;
  const CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
  // By the PDF standard a missing border style means a width of 1. The zero must therefore be
  // written out for a typewritten text and not merely be left to our own drawing.
  const MoxObj border = Mox::entryValue(PDModel::annotationObject(annot->getAnnot()), BS_K);
  ASSERT_EQ(Mox::objectType(border), kMoxDictionary);
  EXPECT_EQ(Mox::fixedValue(Mox::entryValue(border, W_K)), 0);
}

TEST_F(CPDFreeTextTest, theBackgroundOfAnEditorLeavesTheCommentAsItIs) {
  const ShownComments document{{kBox + "/Contents (a) /BS << /W 2 >>"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const MoxObj shape = annot->getSelectedShapeAppearance();
  // The shape is kept and the same object is answered as long as the comment does not change; the
  // new contents at the end must lead to another one.
  EXPECT_EQ(shape, annot->getSelectedShapeAppearance());
  const HSFixedRect editor = CFPRect{80, 104, 196, 146}.toFixedRect();
  HSFixedRect bounds;
  // The editor has its own rectangle, and the bounds come out larger by 5 on each side: 80 - 5 =
  // 75 and 196 + 5 = 201. The comment keeps its /Rect and gets no /AP, so opening an editor alone
  // changes nothing in the document.
  EXPECT_TRUE(annot->generateBackground(&editor, &bounds));
  EXPECT_EQ(CFPRect::fromFixed(bounds), (CFPRect{75, 99, 201, 151}));
  EXPECT_EQ(numbersOf(annot, Rect_K), "100 100 200 150");
  EXPECT_FALSE(Mox::hasEntry(PDModel::annotationObject(annot->getAnnot()), AP_K));
  EXPECT_FALSE(document.isModified());
  annot->setParam(contents_K, "b", kUserEdit);
  EXPECT_NE(shape, annot->getSelectedShapeAppearance());
}
