// Removing what lies under marks, with the check by poppler.
#include <optional>
#include <qpdf/Pl_DCT.hh>
#include <qpdf/Pl_String.hh>
#include <random>
#include <stdexcept>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "host/api/viewer/Redaction.h"
#include "tests/fixtures/PdfText.h"

namespace {

// Each page has a copy of the content, and lists a font and perhaps an image.
std::string fileOf(int pages, const std::string& content, const std::string& image = "", const std::string& data = "") {
  PdfText pdf;
  std::string kids;
  // Objects 1 to 4 are the catalog, the page tree, the font and the image. Page i then takes 5 +
  // 2i and its content 6 + 2i, so page 1 is object 7 with content 8. The calls below must add them
  // in exactly this order.
  for (int i = 0; i < pages; ++i) kids += std::to_string(5 + 2 * i) + " 0 R ";
  pdf.add("<< /Type /Catalog /Pages 2 0 R >>");
  pdf.add("<< /Type /Pages /MediaBox [0 0 595 842] /Count " + std::to_string(pages) + " /Kids [" + kids +
          "] /Resources << /Font << /F 3 0 R >> /XObject << /I 4 0 R >> >> >>");
  pdf.add("<< /Type /Font /Subtype /Type1 /BaseFont /Times-Roman >>");
  // Added even when no image is given, as the resources name object 4 and the page numbers start
  // after it.
  pdf.addStream("/Subtype /Image " + image, data);
  for (int i = 0; i < pages; ++i) {
    pdf.add("<< /Type /Page /Parent 2 0 R /Contents " + std::to_string(6 + 2 * i) + " 0 R >>");
    pdf.addStream("", content);
  }
  return pdf.file(1);
}

// Sets 55 lines, 13 points apart, the first at 777 and the last at 75. The strings are split
// inside words, as kerned text often is, so a mark can cut through pieces of a line.
std::string fileOfText(int pages) {
  std::string content = "BT /F 11 Tf 13 TL 60 790 Td ";
  for (int line = 0; line < 55; ++line)
    content +=
        "T* [(The quick bro) 20 (wn fox jumps o) 15 (ver the lazy dog, and the fi) 10 (ve boxing wizards jump "
        "quickly after it, too.)] TJ\n";
  return fileOf(pages, content + "ET");
}

// A4 at 300 dots an inch: grainy paper with dark strokes in lines.
std::string fileOfScan(int components) {
  constexpr unsigned kWidth = 2480, kHeight = 3508;
  std::minstd_rand random;
  std::string pixels, jpeg;
  // Text lines repeat every 54 rows, of which 25 carry strokes, 4 pixels wide in every 23 and
  // shifted by 7 from line to line. The grain adds 0 to 11, so paper reaches 246 at most and fits
  // a byte. With three components each gets the same value.
  for (unsigned y = 0; y < kHeight; ++y)
    for (unsigned x = 0; x < kWidth; ++x)
      pixels.append(size_t(components), char((y % 54 < 25 && (x + y / 54 * 7) % 23 < 4 ? 30 : 235) + random() % 12));
  Pl_String end("scan", nullptr, jpeg);
  Pl_DCT encoder("scan", &end, kWidth, kHeight, components, components == 1 ? JCS_GRAYSCALE : JCS_RGB);
  encoder.writeString(pixels);
  // The end of the JPEG is written only here, so the string must not be used before.
  encoder.finish();
  return fileOf(1, "595 0 0 842 0 0 cm /I Do",
                std::string("/Width 2480 /Height 3508 /BitsPerComponent 8 /Filter /DCTDecode /ColorSpace ") +
                    (components == 1 ? "/DeviceGray" : "/DeviceRGB"),
                jpeg);
}

bench::Measurement::Work removing(std::string file, int pages, int marksOfPage) {
  std::vector<PDRedactionRegion> regions;
  for (int i = 0; i < pages * marksOfPage; ++i) {
    // Mark 3 of two a page lies on page 1 with its bottom at 306 + 260 = 566. Both heights meet a
    // line of fileOfText, with baselines at 309 and 569, since 260 is twenty lines of 13 points.
    const HSFixed left = 200 * kFixedOne, right = 260 * kFixedOne, bottom = (306 + i % marksOfPage * 260) * kFixedOne;
    const HSFixed top = bottom + 12 * kFixedOne;
    regions.push_back({.quad = {{left, top}, {right, top}, {left, bottom}, {right, bottom}},
                       .page = i / marksOfPage,
                       .fillColor = {kColorGray, {0}},
                       .overlayAppearance = {},
                       .overlayMatrix = {}});
  }
  // Applying redactions changes the document, so every run opens a new one. The optional lets
  // opening and closing stand in uncounted blocks while the document lives across the step between
  // them.
  return [file = std::move(file), regions] {
    std::optional<bench::ShownDocument> document;
    bench::uncounted([&] { document.emplace(file); });
    // Points into the captured regions, which the work owns, so the pointer holds for the whole
    // call.
    const PDRedactions request{.regions = regions.data(), .regionCount = int32_t(regions.size())};
    if (!PDModel::applyRedactions(*document, &request)) throw std::logic_error("nothing was removed");
    bench::uncounted([&] { document.reset(); });
  };
}

const bench::Measurement onePage("removal: a mark on a page of text", [] { return removing(fileOfText(1), 1, 1); });
// Passes 1 as the number of pages although the file has 500, so that only page 0 gets a mark.
// Against the measurement above it shows what the other pages cost.
const bench::Measurement amongMany("removal: a mark on one of 500 pages",
                                   [] { return removing(fileOfText(500), 1, 1); });
const bench::Measurement greyScan("removal: a mark on a grey scan, 300 dpi",
                                  [] { return removing(fileOfScan(1), 1, 1); });
const bench::Measurement colorScan("removal: a mark on a colour scan, 300 dpi",
                                   [] { return removing(fileOfScan(3), 1, 1); });
const bench::Measurement manyPages("removal: 1,000 marks on 500 pages",
                                   [] { return removing(fileOfText(500), 500, 2); });

}  // namespace
