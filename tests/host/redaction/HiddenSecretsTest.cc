// The proof: a small file for each way in which a secret can lie under a mark, read by others before and after.
#include <regex>

#include "tests/host/redaction/SampleFile.h"

namespace {

// Each reader is blind somewhere. A row names those that must find the secret before the removal.
enum Reader { kBytes = 1, kPoppler = 2, kMupdf = 4, kPdfminer = 8, kImages = 16, kAllOfText = 15 };

// In a sample, @S is the secret, @H the same in codes of two bytes, and @N a number that stands for it. @G shows it
// with a move for each glyph, @B with a text object for each, @M with a step of the matrix for each.
struct Hiding {
  // Becomes the last part of the test's name, so it must be unique in the table and consist of
  // letters, digits or underscores.
  const char* name;
  // A set of Reader bits: kBytes | kMupdf is 5, and kAllOfText is 1 + 2 + 4 + 8, the four without
  // kImages. A reader that is left out is not asked at all, neither before the removal nor after
  // it.
  int readers;
  // The first of its objects has the number 10, the next 11 and so on, and the rows refer to them
  // by these numbers. Content that uses /X finds its font in object 10; rows that need nothing
  // there put null, which keeps the numbers of the others right. In an object with a bar, the
  // dictionary entries of a stream stand before the bar and its data after it.
  Sample sample;
  const char* rewriting = "";  // options with which qpdf writes the file first
};

// A number in TJ moves the pen by thousandths of the font size, to the right if it is negative. At
// size 12, -2000 opens a gap of 24 points before the secret and -4500 one of 54 points after it,
// which keeps both neighbours clear of the mark.
const std::string kLine = "BT /F 12 Tf 60 100 Td [(before) -2000 (@S) -4500 (after)] TJ ET ";
// The secret alone, starting at x 120 on the line y 100, where the mark lies.
const std::string kWord = "BT /F 12 Tf 120 100 Td (@S) Tj ET ";
// Stands 70 points above the line of the secret, so it has to look the same after the removal.
// Several rows also use it as the content of a second page.
const std::string kPublic = "BT /F 12 Tf 20 170 Td (public) Tj ET ";
// Has the size of the page, so its box cuts nothing off, and brings its own font, so its content
// does not lean on the resources of the page. The text ends within the dictionary: rows may add
// entries before they set the bar and the content.
const std::string kForm = "/Type /XObject /Subtype /Form /BBox [0 0 300 200] /Resources << /Font << /F 5 0 R >> >> ";
// With one channel of 8 bits a pixel is one byte, so letters can serve as pixels: an S is the grey
// value 83. This is how a word can be hidden in an image and searched for as text.
const std::string kGrey = "/Subtype /Image /ColorSpace /DeviceGray /BitsPerComponent 8 ";
// Twenty pixels in a row, of which the eighth to the thirteenth lie under the mark.
const std::string kStrip = kGrey + "/Width 20 /Height 1 ", kPixels = "|abcdefg@Shijklmn";
// Spreads the image over 300 points, so that each of twenty pixels is 15 wide. The seven pixels
// before the secret end at 105 and its six pixels reach to 195.
const std::string kOverStrip = "q 300 0 0 10 0 100 cm /I Do Q ";
// Works only in a row whose second object, number 11, is the layer.
const std::string kLayerOff = "/OCProperties << /OCGs [11 0 R] /D << /OFF [11 0 R] >> >>";
// Left open at its end, so that each row adds its own /Encoding and the closing brackets; the
// second object of the row must be the ToUnicode map. The widths are listed by character number:
// 67 has 700, 68 has 0, 69 has 400, 82 to 84 have 650. With numbers equal to the letter codes,
// SECRET is 3450 units wide, or 41.4 points at size 12. In the row with the embedded CMap the two
// bytes 80 02 lead to 66 + 2 = 68, the character without a width.
const std::string kComposite =
    "<< /Type /Font /Subtype /Type0 /BaseFont /A /ToUnicode 11 0 R /DescendantFonts [<< /Type /Font /Subtype "
    "/CIDFontType2 /BaseFont /A /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >> "
    "/FontDescriptor << /Type /FontDescriptor /FontName /A /Flags 4 >> /W [67 [700 0 400] 82 84 650] /DW 500 >>] ";
// Maps the codes 0020 to 007E to themselves, which gives text readers the letters of a font that
// is not embedded. The leading bar makes it a stream with no dictionary entries of its own.
const std::string kToUnicode =
    "|/CIDInit /ProcSet findresource begin 12 dict begin begincmap 1 begincodespacerange <0000> <FFFF> "
    "endcodespacerange 1 beginbfrange <0020> <007E> <0020> endbfrange endcmap end end";
// Closed at its end, unlike kComposite. The encoding is a predefined CMap that mixes codes of one
// and two bytes, and the file carries only its name: whoever splits a string into characters has
// to know the lengths from elsewhere. Characters 231 to 389 are half as wide as the default of
// 1000.
const std::string kJapanese =
    "<< /Type /Font /Subtype /Type0 /BaseFont /A /Encoding /90ms-RKSJ-H /DescendantFonts [<< /Type /Font /Subtype "
    "/CIDFontType0 /BaseFont /A /CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 2 >> "
    "/FontDescriptor << /Type /FontDescriptor /FontName /A /Flags 4 >> /W [231 389 500] >>] >>";
// The cell and its steps are as large as the page, so the pattern paints once across it and the
// coordinates inside the cell are those of the page.
const std::string kCell = "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 300 200] /XStep 300 /YStep 200 ";
// Begins the dictionary of an annotation whose rectangle lies on the line of the secret. Rows put
// the opening brackets before it and the subtype after it.
const std::string kUnderMark = "/Type /Annot /Rect [120 95 160 115] ";

// Outlines and strokes have no letters, so there the secret is the fraction of a coordinate:
// 140.@N becomes 140.7351, which only the bytes can show. Some rows test the difference between
// pen and ink. The glyph that paints far from its place starts with the pen at 98.5 and advances
// by 1, but fills 40.7351 points from 118.5 on. The letters without a width are all drawn from 99,
// since the pen does not move between them.
const Hiding kHidings[] = {
    // Glyphs
    {"inALine", kAllOfText, {kLine}},
    {"inAString", kAllOfText, {"BT /F 12 Tf 1 Tc 30 Tw 29 100 Td (before @S  after) Tj ( more) Tj ET"}},
    {"quoteOperators",
     kBytes | kPoppler | kMupdf,
     {"BT /F 12 Tf 40 TL 120 180 Td (one) ' (@S) ' (two) ' ET BT /F 12 Tf 40 TL 120 140 Td 2 1 (@S) \" (th ree) ' ET"}},
    {"aMoveForEachGlyph",
     kPoppler | kMupdf | kPdfminer,
     {"BT /F 12 Tf 20 100 Td (a) Tj 100 0 Td @G 50 0 Td (b) Tj 0 -40 Td (c) Tj ET"}},
    {"aTextObjectForEachGlyph", kPoppler | kPdfminer, {kPublic + "@B"}},
    {"aMatrixForEachGlyph",
     kPoppler | kPdfminer,
     {"q 1 0 0 1 120 100 cm @M 1 0 0 1 -168.672 -100 cm " + kPublic + "1 0 0 1 120 100 cm @M Q " + kPublic}},
    {"turnedAndScaled",
     kBytes | kPoppler | kMupdf,
     {"0 2 -2 0 150 0 cm BT /F 4 Tf 80 Tz 1 Ts 20 0 Td [(low) -7000 (@S) -4000 (high)] TJ ET"}},
    {"askew", kBytes, {"BT /F 5 Tf .7 .7 -.7 .7 100 55 Tm [(low) -9500 (@S) -6000 (high)] TJ ET"}},
    {"white", kAllOfText, {"1 g " + kLine}},
    {"invisible", kAllOfText, {"3 Tr " + kLine}},
    {"covered", kAllOfText, {kLine + "0 g 110 95 80 20 re f"}},
    {"clippedAway", kBytes | kPoppler | kPdfminer, {"0 0 10 10 re W n " + kLine}},
    {"asAClip", kAllOfText, {"q 7 Tr " + kWord + "0 0 300 200 re f Q " + kPublic}},
    {"outsideTheCropBox", kBytes | kPdfminer, {kLine, "", {}, "/CropBox [0 0 300 80] /Rotate 0 "}},
    {"inALayerThatIsOff",
     kBytes | kPdfminer,
     {"/OC /L BDC " + kLine + "EMC",
      "/Properties << /L 11 0 R >>",
      {"null", "<< /Type /OCG /Name (L) >>"},
      "",
      kLayerOff}},
    {"lettersWithoutAWidth",  // the pen is left of the mark, the letter under it
     kBytes,
     {kPublic + "BT /X 30 Tf 99 95 Td (@S) Tj ET",
      "",
      {"<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /FirstChar 67 /LastChar 84 /Widths [0 0 0 0 0 0 0 0 0 0 0 "
       "0 "
       "0 0 0 0 0 0] /FontDescriptor << /Type /FontDescriptor /FontName /Helvetica /Flags 32 >> >>"}}},
    {"aFontThatLiesAboutItsHeight",
     kBytes | kPoppler,
     {"BT /X 20 Tf 105 100 Td (@S) Tj ET",
      "",
      {"<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /FontDescriptor << /Type /FontDescriptor /FontName "
       "/Helvetica "
       "/Flags 32 /Ascent 2900 /Descent -1 >> >>"}}},
    {"composite",
     kAllOfText,
     {"BT /X 12 Tf 60 100 Td [<00430045> -4000 <@H> -4500 <00530054>] TJ ET",
      "",
      {kComposite + "/Encoding /Identity-H >>", kToUnicode}}},
    {"vertical",
     kBytes | kPoppler,
     {"BT /X 4 Tf 150 150 Td [<00430045> 6500 <@H> 4000 <00530054>] TJ ET",
      "",
      {kComposite + "/Encoding /Identity-V >>", kToUnicode}}},
    {"namedCMap",
     kBytes | kPoppler | kMupdf,
     {"BT /X 12 Tf 60 100 Td [(\x88\x9F"
      "a) -3000 (@S\x88\xA0) -4500 (\x88\x9F)] TJ ET",
      "",
      {kJapanese}}},
    {"embeddedCMap",
     kBytes,
     {"BT /X 12 Tf 60 100 Td [(C\x80\x01) -4000 (\x80\x02@S) -4500 (E)] TJ ET",
      "",
      {kComposite + "/Encoding 12 0 R >>", kToUnicode,
       "/Type /CMap /CMapName /M|begincmap 2 begincodespacerange <00> <7F> <8000> <80FF> endcodespacerange "
       "2 begincidrange <00> <7F> 0 <8000> <80FF> 66 endcidrange endcmap"}}},
    {"type3",
     kBytes | kPoppler,
     {"BT /X 1 Tf 20 100 Td [(CE) -90000 (@S) -50000 (T)] TJ ET",
      "",
      {"<< /Type /Font /Subtype /Type3 /FontMatrix [.1 0 0 .1 0 0] /FontBBox [0 0 80 90] /FirstChar 67 /LastChar 84 "
       "/Widths [70 0 60 0 0 0 0 0 0 0 0 0 0 0 0 80 75 65] /Encoding << /Differences [67 /C 69 /E 82 /R /S /T] >> "
       "/CharProcs << /C 11 0 R /E 11 0 R /R 11 0 R /S 11 0 R /T 11 0 R >> >>",
       "|60 0 0 0 50 90 d1 0 0 50 90 re f"}}},
    {"aGlyphThatPaintsFarFromItsPlace",
     kBytes,
     {"BT /X 1 Tf 98.5 100 Td (a) Tj ET",
      "",
      {"<< /Type /Font /Subtype /Type3 /FontMatrix [1 0 0 1 0 0] /FontBBox [0 0 1 1] /FirstChar 97 /LastChar 97 "
       "/Widths [1] "
       "/Encoding << /Differences [97 /a] >> /CharProcs << /a 11 0 R >> >>",
       "|1 0 d0 20 0 40.@N 9 re f"}}},
    {"inTheNameOfAFontThatGoes",
     kBytes,
     {kPublic + "BT /X 12 Tf 120 100 Td (a) Tj ET",
      "",
      {"<< /Type /Font /Subtype /Type1 /BaseFont /@S /FirstChar 97 /LastChar 97 /Widths [500] >>"},
      "",
      "",
      kPublic}},
    {"inAComment", kAllOfText, {"% @S\n" + kLine}},

    // The ways in which content is kept
    {"splitOverStreams",
     kAllOfText,
     {"",
      "",
      {"|q q BT /F 12 Tf 60 100 Td [(before) -2000", "|(@S) -4500 (after)] TJ ET"},
      "/Contents [10 0 R 11 0 R] "}},
    {"unbalanced", kBytes | kMupdf | kPdfminer, {"q Q Q q 1 0 0 1 0 1 cm q /Span BMC " + kLine + "BT"}},
    {"objectStreams",
     kAllOfText,
     {kLine, "", {"<< " + kUnderMark + "/Subtype /Link /A << /S /URI /URI (@S) >> >>"}, "/Annots [10 0 R] "},
     "--object-streams=generate"},
    {"encrypted", kAllOfText, {kLine}, "--encrypt '' owner 128 --use-aes=y --"},
    {"linearized", kAllOfText, {kLine}, "--linearize"},

    // Forms
    {"inFormsWithinForms",
     kAllOfText,
     {"2 0 0 2 0 0 cm /O Do",
      "/XObject << /O 11 0 R >>",
      {"null",
       "/Subtype /Form /BBox [0 0 300 200] /Matrix [.5 0 0 .5 0 0] /Resources << /XObject << /I 12 0 R >> >>|/I Do ",
       kForm + "|" + kLine}}},
    {"inAFormThatBorrowsItsFont",
     kBytes | kPoppler | kMupdf,
     {"/F 12 Tf /O Do /P Do",
      "/XObject << /O 11 0 R /P 12 0 R >>",
      {"null", "/Subtype /Form /BBox [0 0 300 200]|BT 120 100 Td (@S) Tj 0 50 Td (stays) Tj ET",
       "/Subtype /Form /BBox [0 0 300 200]|BT /C 12 Tf 20 20 Td (stays too) Tj ET"}}},
    {"outsideTheBoxOfAForm",
     kBytes | kPoppler,
     {"/O Do", "/XObject << /O 11 0 R >>", {"null", "/Subtype /Form /BBox [0 0 10 10]|" + kLine}}},
    {"inAFormThatOthersOnlyList",
     kAllOfText,
     {"/O Do", "/XObject << /O 11 0 R >>", {"null", kForm + "|" + kLine}, "", "", kPublic}},
    {"inASoftMask",
     kBytes,
     {"/M gs 0 0 300 200 re f",
      "/ExtGState << /M << /SMask << /S /Luminosity /G 11 0 R >> >> >>",
      {"null", kForm + "/Group << /S /Transparency /CS /DeviceGray >>|1 g " + kLine},
      "",
      "",
      kPublic}},
    {"inAPattern",
     kBytes | kMupdf,
     {"/Pattern cs /P scn 110 95 80 20 re f 0 g " + kPublic,
      "/Pattern << /P 11 0 R >>",
      {"null", kCell + "/Resources << /Font << /F 5 0 R >> >>|" + kWord},
      "",
      "",
      kPublic}},

    // Images
    {"partOfAnImage",
     kBytes | kImages,
     {kOverStrip, "/XObject << /I 11 0 R >>", {"null", kStrip + kPixels}, "", "", kPublic}},
    {"aWholeImage",
     kBytes | kImages,
     {"60 0 0 10 120 100 cm /I Do", "/XObject << /I 11 0 R >>", {"null", kStrip + kPixels}}},
    {"anInlineImage",
     kBytes | kImages,
     {"300 0 0 10 0 100 cm BI /W 20 /H 1 /BPC 8 /CS /G ID " + kPixels.substr(1) + " EI"}},
    {"theSoftMaskOfAnImage",
     kBytes | kImages,
     {kOverStrip,
      "/XObject << /I 11 0 R >>",
      {"null", kGrey + "/Width 1 /Height 1 /SMask 12 0 R|a", kStrip + kPixels}}},
    {"alternatesAndMetadataOfAnImage",
     kBytes,
     {kOverStrip,
      "/XObject << /I 11 0 R >>",
      {"null", kStrip + "/Alternates [<< /Image 12 0 R >>] /Metadata 13 0 R|abcdefghijklmnopqrst", kStrip + kPixels,
       "|@S"}}},
    {"theHiddenRestOfACroppedImage",
     kBytes | kImages,
     {"120 95 40 20 re W n " + kOverStrip, "/XObject << /I 11 0 R >>", {"null", kStrip + "|@Sabcdefghijklmn"}}},

    // Paths
    {"aFilledOutline", kBytes, {"20 20 m 40 20 l 40 40 20 40 20 30 c h 120 100 m 140.@N 100 l 130 110 l h f"}},
    {"aFillThatReachesIn", kBytes, {".5 g 20 100 m 150 100 l 160.@N 105 l 150 110 l 20 110 l f"}},
    {"aRingThatReachesIn",
     kBytes,
     {"50 60 m 150 60 l 150 100 l 140.@N 110 l 50 110 l h 60 70 m 60 100 l 130 100 l 130 70 l h f"}},
    {"aFillThatWindsTwiceRoundAHole",
     kBytes,
     {"20 20 m 150 20 l 150 95 l 150.@N 98 l 150 100 l 20 100 l 20 20 l 90 20 l 90 80 l 20 80 l h 30 70 40 -40 re f"}},
    {"aStroke", kBytes, {"4 w 1 J 20 100 m 120 100 l 150.@N 110 l 180 100 l 280 100 l 280 20 l s"}},
    {"aDashedStroke", kBytes, {"3 w [7 5] 2 d 20 100 m 150.@N 100 l 280 100 l S"}},
    {"aClip", kBytes, {"20 20 30 30 re 120 100 m 140.@N 100 l 130 110 l h W n 0 0 300 200 re f"}},
    {"aPathThatIsNotPainted", kBytes, {kWord + "120 100 m 140.@N 100 l n 120 100 m 140.@N 100 l"}},
    {"theMatrixOfAnOutline", kBytes, {kPublic + "q 1 0 0 1 140.@N 100 cm 0 0 m 9 0 l 5 9 l f Q"}},
    {"aHatchedFill",
     kBytes,
     {"/Pattern cs /P scn 20 100 m 150.@N 100 l 150 110 l 20 110 l f",
      "/Pattern << /P 11 0 R >>",
      {"null",
       "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 4 4] /XStep 4 /YStep 4 /Resources << >>|0 0 2 2 re f"}}},
    {"aShadingInAClip",
     kBytes,
     {"20 100 m 150.@N 100 l 150 110 l 20 110 l W n /S sh",
      "/Shading << /S << /ShadingType 2 /ColorSpace /DeviceGray /Coords [0 0 300 0] /Function << /FunctionType 2 /N 1 "
      "/Domain [0 1] >> >> >>"}},

    // Texts that stand for the content
    {"actualText", kBytes | kPoppler, {"/Span << /ActualText (@S) >> BDC BT /F 12 Tf 80 100 Td (abcdefgh) Tj ET EMC"}},
    {"aMarkedPoint", kBytes, {"BT /F 12 Tf 120 100 Td /Span << /ActualText (@S) >> DP (abc) Tj ET"}},
    {"aPropertyList",
     kBytes,
     {"/Span /P BDC /O Do EMC",
      "/Properties << /P << /Alt (@S) /E (@S) >> >> /XObject << /O 11 0 R >>",
      {"null", kForm + "|BT /F 12 Tf 80 100 Td (abcdefgh) Tj ET"},
      "",
      "",
      kPublic}},
    {"theStructureTree",
     kBytes,
     {"/P << /MCID 0 >> BDC BT /F 12 Tf 120 100 Td (a) Tj ET EMC " + kOverStrip,
      "/XObject << /I 15 0 R >>",
      {"null", "<< /Type /StructTreeRoot /K 12 0 R >>", "<< /S /Sect /T (@S) /Pg 3 0 R /K [13 0 R 14 0 R] >>",
       "<< /S /P /ActualText (@S) /E (@S) /K 0 >>", "<< /S /Figure /Alt (@S) /K << /Type /OBJR /Obj 15 0 R >> >>",
       kStrip + kPixels},
      "",
      "/StructTreeRoot 11 0 R"}},
    {"attributesInTheStructureTree",
     kBytes,
     {"/P << /MCID 0 >> BDC " + kWord + "EMC",
      "",
      {},
      "",
      "/StructTreeRoot << /K << /S /Table /Pg 3 0 R /K 0 /A [<< /O /Table /Summary (@S) >> << /O /UserProperties /P "
      "[<< /N (n) /V (@S) >>] >>] >> >>"}},
    {"theSourceAttachedToAFormula",
     kBytes,
     {"/P << /MCID 0 >> BDC BT /F 12 Tf 120 100 Td (a) Tj ET EMC",
      "",
      {"null", "<< /Type /Filespec /F (a.tex) /EF << /F 12 0 R >> >>", "|@S"},
      "",
      "/Names << /EmbeddedFiles << /Names [(a) 11 0 R] >> >> /StructTreeRoot << /K << /S /Formula /AF [11 0 R] /Pg 3 0 "
      "R /K 0 >> >>"}},
    {"theSourceAttachedToThePage",
     kBytes,
     {kLine,
      "",
      {"null", "<< /Type /Filespec /F (a.tex) /EF << /F 12 0 R >> >>", "|@S"},
      "/AF [11 0 R] ",
      "/Names << /EmbeddedFiles << /Names [(a) 11 0 R] >> >>"}},
    {"theSourceAttachedToAPictureAndToAComment",
     kBytes,
     {"300 0 0 10 0 100 cm /I Do",
      "/XObject << /I 13 0 R >>",
      {"null", "<< /Type /Filespec /F (a.csv) /EF << /F 12 0 R >> >>", "|@S", kStrip + "/AF [11 0 R] " + kPixels,
       "<< /Type /Annot /Subtype /Square /IC [0] /Rect [110 95 120 110] /AF [15 0 R] >>",
       "<< /Type /Filespec /F (b.csv) /EF << /F 16 0 R >> >>", "|@S"},
      "/Annots [14 0 R] ",
      "/Names << /EmbeddedFiles << /Names [(a) 11 0 R (b) 15 0 R] >> >>"}},
    {"onlyTheParentTree",
     kBytes,
     {"/P << /MCID 1 >> BDC BT /F 12 Tf 120 100 Td (a) Tj ET EMC",
      "",
      {"null", "<< /Type /StructTreeRoot /ParentTree << /Nums [4 [null 12 0 R]] >> >>",
       "<< /S /P /Alt (@S) /P << /T (@S) >> >>"},
      "/StructParents 4 ",
      "/StructTreeRoot 11 0 R"}},

    // Annotations
    {"aCommentWithPopupAndReply",
     kBytes,
     {kPublic,
      "",
      {"null", "<< " + kUnderMark + "/Subtype /Text /F 2 /Contents (@S) /Popup 12 0 R >>",
       "<< /Subtype /Popup /Rect [0 0 9 9] /Parent 11 0 R /Contents (@S) >>",
       "<< /Subtype /Text /F 2 /Rect [0 0 9 9] /IRT 11 0 R /Contents (@S) >>",
       "<< /Type /StructTreeRoot /K << /S /Annot /Alt (@S) /K << /Type /OBJR /Obj 11 0 R >> >> >>"},
      "/Annots [13 0 R 11 0 R 12 0 R] ",
      "/StructTreeRoot 14 0 R /OpenAction << /S /Hide /T 11 0 R >>"}},
    {"anAttachedFile",
     kBytes,
     {kPublic,
      "",
      {"null", "<< " + kUnderMark + "/Subtype /FileAttachment /FS 12 0 R >>",
       "<< /Type /Filespec /F (@S) /EF << /F 13 0 R >> >>", "|@S"},
      "/Annots [11 0 R] ",
      "/Names << /EmbeddedFiles << /Names [(@S) 12 0 R] >> >>"}},
    {"aFilm",
     kBytes,
     {kPublic,
      "",
      {"null", "<< " + kUnderMark + "/Subtype /Screen /A << /S /Rendition /OP 0 /AN 11 0 R /R 12 0 R >> >>",
       "<< /S /MR /N (@S) /C << /S /MCD /D 13 0 R >> >>", "<< /Type /Filespec /F (a.mp4) /EF << /F 14 0 R >> >>",
       "|@S"},
      "/Annots [11 0 R] ",
      "/Names << /Renditions << /Names [(@S) 12 0 R] >> /EmbeddedFiles << /Names [(a) 13 0 R] >> >>"}},
    {"aField",
     kBytes | kPoppler | kMupdf,
     {kPublic,
      "",
      {"null", "<< /T (group) /V (@S) /Kids [12 0 R] >>",
       "<< /FT /Tx /T (name) /V (@S) /Parent 11 0 R /Kids [13 0 R 14 0 R] >>",
       "<< /Subtype /Widget /Rect [100 90 200 120] /Parent 12 0 R /AP << /N 15 0 R >> >>",
       "<< /Subtype /Widget /F 2 /Rect [0 0 9 9] /Parent 12 0 R /AP << /N 15 0 R >> >>",
       "/Subtype /Form /BBox [100 90 200 120] /Resources << /Font << /F 5 0 R >> >>|" + kWord},
      "/Annots [13 0 R 14 0 R] ",
      "/AcroForm << /Fields [11 0 R] /CO [12 0 R] /DR << /XObject << /A 15 0 R >> >> >>"}},
    {"aFieldThatIsThereTwice",
     kBytes,
     {.content = kPublic,
      .objects = {"null", "<< " + kUnderMark + "/Subtype /Widget /F 2 /FT /Tx /T (a) /V (@S) >>",
                  "<< /Subtype /Widget /F 2 /Rect [0 0 9 9] /FT /Tx /T (a) /V (@S) >>"},
      .page = "/Annots [11 0 R] ",
      .catalog = "/AcroForm << /Fields [11 0 R 12 0 R] >>",
      .secondContent = kPublic,
      .secondPage = "/Annots [12 0 R]"}},
    {"fieldsThatWereFlattened",
     kAllOfText,
     {kLine,
      "",
      {"null", "<< " + kUnderMark + "/Subtype /Widget /FT /Tx /T (a) /V (@S) /P 3 0 R >>",
       "<< " + kUnderMark + "/Subtype /Widget /FT /Tx /T (b) /V (@S) >>"},
      "",
      "/AcroForm << /Fields [11 0 R] >> /StructTreeRoot << /K << /S /Form /K << /Type /OBJR /Obj 12 0 R >> >> >>"}},
    {"anAppearanceInTheStructureTree",
     kBytes,
     {kPublic,
      "",
      {"null", "<< " + kUnderMark + "/Subtype /Stamp /F 2 /AP << /N 12 0 R >> >>",
       kForm + "|/P << /MCID 0 >> BDC " + kWord + "EMC"},
      "/Annots [11 0 R] ",
      "/StructTreeRoot << /K << /S /P /Alt (@S) /Pg 3 0 R /K << /Type /MCR /MCID 0 /Stm 12 0 R /StmOwn 11 0 R >> >> "
      ">>"}},
    {"aCommentThatStaysUprightOnATurnedPage",
     kBytes,
     {kPublic,
      "",
      {"null", "<< /Subtype /FreeText /F 18 /Rect [110 60 190 85] /Contents (@S) >>"},
      "/Rotate 90 /Annots [11 0 R] "}},
    {"aNamedAppearance",
     kBytes,
     {kPublic,
      "",
      {"null", "<< " + kUnderMark + "/Subtype /Stamp /AP << /N 12 0 R >> >>", kForm + "|" + kWord},
      "/Annots [11 0 R] ",
      "/Names << /AP << /Names [(stamp) 12 0 R] >> >>"}},

    {"inkOutsideItsRectangle",
     kBytes,
     {kPublic,
      "",
      {"null", "<< /Subtype /Ink /Rect [0 0 9 9] /F 2 /InkList [[120 100 140.@N 110]] >>"},
      "/Annots [11 0 R] "}},

    // Copies of the page
    {"aFormerPageThatALinkStillNames",
     kBytes,
     {kLine,
      "",
      {"null", "<< /Type /Page /Parent 2 0 R /Contents 12 0 R >>", "|" + kLine},
      "",
      "/OpenAction [11 0 R /Fit]"}},
    {"aHiddenPageForScriptsToCopy",
     kBytes,
     {kLine,
      "",
      {"null", "<< /Type /Template /Contents 12 0 R >>", "|" + kLine},
      "",
      "/Names << /Templates << /Names [(a) 11 0 R] >> >>"}},
    {"theFileFromWhichItWasMade",
     kBytes,
     {.content = kLine, .objects = {"null", "|@S"}, .trailer = "/AdditionalStreams [/application#2Fzip 11 0 R]"}},
    {"privateDataThatAnotherPageShares",
     kBytes,
     {.content = kLine,
      .objects = {"null", "<< /A << /Private (@S) >> >>"},
      .page = "/PieceInfo 11 0 R ",
      .secondContent = kPublic,
      .secondPage = "/PieceInfo 11 0 R"}},
    {"aSignature",
     kBytes,
     {kLine,
      "",
      {"null", "<< /Type /Sig /ByteRange [0 1 2 3] /Contents (@S) >>"},
      "",
      "/AcroForm << /Fields [<< /FT /Sig /T (s) /V 11 0 R >>] >> /Perms << /UR3 11 0 R >> /DSS << /VRI (@S) >>"}},
    {"thumbnailsAndPrivateData",
     kBytes,
     {"/O Do",
      "/XObject << /O 13 0 R >>",
      {"null", kStrip + kPixels, "|@S", kForm + "/PieceInfo << /A << /Private (@S) >> >> /Metadata 12 0 R|" + kLine,
       "/Type /Metadata|<x><xmp:Thumbnails>@S</xmp:Thumbnails><p:TextLayers>@S</p:TextLayers></x>"},
      "/DPart << /DPM << /Name (@S) >> >> /Thumb 11 0 R /Metadata 12 0 R /PieceInfo << /A << /Private 12 0 R >> >> ",
      "/Metadata 14 0 R /PieceInfo << /Index << /Private 12 0 R >> >>"}},
};

// Two of the same width, whose letters are not.
struct Secret {
  // The word stands in strings, in a font name and in pixel data, so it must be free of brackets,
  // slashes and spaces, and have six letters to fill the strip of twenty pixels. The number
  // follows a decimal point and may hold digits only.
  std::string word, number;
};
// The second word has the same letters in another order. Its total width and length are therefore
// equal, and what follows the secret stands at the same place in both files, while the position of
// single letters differs. Any trace of those positions makes the redacted files unequal.
const Secret kSecret{"SECRET", "7351"}, kOtherSecret{"TCSREE", "1264"};

// Each letter gives the prefix and two lowercase digits: with the prefix 00 an S, which is 53 in
// hexadecimal, becomes 0053. Letters must be ASCII, since a negative char would index outside the
// digits.
std::string inHexadecimal(const std::string& word, const char* prefix) {
  std::string codes;
  for (const char letter : word)
    codes += prefix + std::string{"0123456789abcdef"[letter >> 4], "0123456789abcdef"[letter & 15]};
  return codes;
}

// Works on its own copy of the sample, because the table is shared by all tests and each row is
// filled in twice, once for each secret.
Sample withSecret(Sample sample, const Secret& secret) {
  // Advances at size 12, such as 0.667 * 12 = 8.004 for S. Only the letters of the two secrets are
  // listed; at() throws for any other, so a new word may need new entries.
  const std::map<char, double> widths{{'S', 8.004}, {'E', 8.004}, {'C', 8.664}, {'R', 8.664}, {'T', 7.332}};
  std::string moved, apart, stepped;
  // The same start as in the rows that use these pieces. After six letters x is 168.672 for either
  // word.
  double x = 120;
  for (const char letter : secret.word) {
    const std::string shown = std::string("(") + letter + ") Tj ";
    // Td counts from the start of the line and not from the pen, so the width of each letter has
    // to be given for the next one to follow closely.
    moved += shown + std::to_string(widths.at(letter)) + " 0 Td ";
    // Every text object has its own character spacing, a ten-thousandth of its x: 0.012 for the
    // first letter, then 0.0128 after an S but 0.012733 after a T. The spacing outlasts ET, so a
    // removal has to deal with a state that later text inherits and that tells the two words
    // apart.
    apart +=
        "0 g BT /F 12 Tf " + std::to_string(x / 1e4) + " Tc 1 0 0 1 " + std::to_string(x) + " 100 Tm " + shown + "ET ";
    // The steps of the matrix add up and are not undone here. A row that goes on drawing must take
    // them back itself, as the one does that moves by -168.672, which is 120 + 48.672.
    stepped += "BT /F 12 Tf " + shown + "ET 1 0 0 1 " + std::to_string(widths.at(letter)) + " 0 cm ";
    x += widths.at(letter);
  }
  // Each mark has exactly two characters, the length that is cut out below.
  const std::pair<const char*, std::string> replacements[] = {
      {"@S", secret.word},   {"@H", inHexadecimal(secret.word, "00")},
      {"@N", secret.number}, {"@G", moved},
      {"@B", apart},         {"@M", stepped}};
  std::vector<std::string*> texts{&sample.content, &sample.resources, &sample.catalog};
  for (std::string& object : sample.objects) texts.push_back(&object);
  // The search starts afresh after each replacement until the mark is gone, so a value must never
  // contain its own mark: the loop would not end.
  for (std::string* text : texts)
    for (const auto& [mark, value] : replacements)
      for (size_t at; (at = text->find(mark)) != text->npos;) text->replace(at, 2, value);
  return sample;
}

// Carries one row through the test: fileWith builds the file for a secret, readBy gets what one
// reader sees in it, and isFoundBy looks for the secret in that.
class HiddenSecrets : public SampleTest, public testing::WithParamInterface<Hiding> {
 protected:
  std::string fileWith(const Secret& secret) {
    const std::string plain = write(withSecret(GetParam().sample, secret).bytes());
    // Rows without options for qpdf use the file as it was written.
    if (!*GetParam().rewriting) return plain;
    const std::string path = newPath();
    // The fixed id matters for the last comparison of the test: ids made anew for each run could
    // make the files of the two secrets differ. The command goes through a shell, which is why a
    // row can give an empty password as two quotes.
    printedBy(std::string("qpdf --static-id ") + GetParam().rewriting + " " + plain + " " + path);
    return path;
  }

  std::string readBy(Reader reader, const std::string& path) {
    if (reader == kBytes) return bytesOf(path);
    if (reader == kImages) {  // it writes grey as red, green and blue
      // pdfimages writes a file for each image under a prefix made from the path, which keeps the
      // images of different PDF files apart. The closing true lets the command succeed if there is
      // no image and cat finds nothing.
      const std::string pixels =
          printedBy("pdfimages " + path + " " + path + "-image && cat " + path + "-image* 2>/dev/null; true");
      // Three equal capitals become one, so SSSEEECCC is read as SEC and the word can be found
      // among the pixels.
      return std::regex_replace(pixels, std::regex("([A-Z])\\1\\1"), "$1");
    }
    std::string text = printedBy(reader == kPoppler ? "pdftotext -raw " + path + " -"
                                 : reader == kMupdf ? "mutool draw -q -F txt " + path
                                                    : "pdf2txt -n " + path);
    // Readers put spaces or line ends between letters that were placed singly or run downwards.
    // Without them "S E C R E T" counts as found as well.
    std::erase_if(text, [](char c) { return c == ' ' || c == '\n'; });
    return text;
  }

  bool isFoundBy(Reader reader, const std::string& path) {
    const std::string read = readBy(reader, path);
    // Looks for the word itself, for its codes in one byte and in two bytes each, and for the
    // number. The point before the number keeps the same four digits elsewhere, say in an offset,
    // from being taken for the secret.
    return std::ranges::any_of(std::vector{kSecret.word, inHexadecimal(kSecret.word, ""),
                                           inHexadecimal(kSecret.word, "00"), "." + kSecret.number},
                               [&](const std::string& form) { return read.find(form) != read.npos; });
  }
};

// Pixels that a region touches go as a whole, and those of the samples are 15 points wide.
int changesAwayFromTheMark(const GreyPicture& before, const GreyPicture& after) {
  // Counts the pixels outside the window of x 88 to 211 and y 88 to 121 whose grey differs by more
  // than 40; slighter differences are let pass. The size comes from the first picture, so the
  // second must be as large.
  int changes = 0;
  for (int y = 0; y < before.height; ++y)
    for (int x = 0; x < before.width; ++x)
      if (x < 88 || x >= 212 || y < 88 || y >= 122) changes += std::abs(before.at(x, y) - after.at(x, y)) > 40;
  return changes;
}

// A reader must find the secret in the first file and miss it in the second. The first half shows
// that the reader can see into this hiding place at all; without it the second would prove
// nothing. As each check is an EXPECT, one that fails does not keep the other readers from being
// asked.
TEST_P(HiddenSecrets, areGoneForEveryReader) {
  const std::string before = fileWith(kSecret), after = redacted(before);
  for (const Reader reader : {kBytes, kPoppler, kMupdf, kPdfminer, kImages}) {
    if (!(GetParam().readers & reader)) continue;
    EXPECT_TRUE(isFoundBy(reader, before)) << "reader " << reader;
    EXPECT_FALSE(isFoundBy(reader, after)) << "reader " << reader;
  }
  // Read here, ahead of the second call of redacted at the end of the test.
  EXPECT_TRUE(outcome_.emptyRegions.empty());
  EXPECT_TRUE(outcome_.pagesShowingOriginals.empty());
  // Guards against removing too much: whatever stands away from the mark must still be drawn as
  // before.
  EXPECT_EQ(changesAwayFromTheMark(pictureOf(before), pictureOf(after)), 0);
  // Compares the whole report of qpdf, so an encrypted file must keep its kind of encryption and
  // its permissions, and a plain one must stay plain.
  EXPECT_EQ(printedBy("qpdf --show-encryption " + after), printedBy("qpdf --show-encryption " + before));
  // Nothing at all depends on what the secret was.
  EXPECT_EQ(bytesOf(after), bytesOf(redacted(fileWith(kOtherSecret))));
}

// Each row becomes a test of its own, such as Removal/HiddenSecrets.areGoneForEveryReader/inALine,
// and can be run alone by that name.
INSTANTIATE_TEST_SUITE_P(Removal, HiddenSecrets, testing::ValuesIn(kHidings),
                         [](const auto& row) { return row.param.name; });

// GoogleTest finds this through the namespace of Hiding, so it must stay in the same one.
// Otherwise a failure would show the row as raw bytes.
void PrintTo(const Hiding& hiding, std::ostream* out) { *out << hiding.name; }

}  // namespace
