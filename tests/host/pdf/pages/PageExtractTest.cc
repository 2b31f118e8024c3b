/*
 * Writes single pages out as files of their own and compares how they look with the page in the
 * full document. The pictures are drawn by poppler into small pixel arrays, so a lost resource,
 * layer, rotation or annotation changes a pixel. Size limits check that unused resources and
 * attached files stay behind. The last test draws through the viewer's own class, as it is about
 * more annotations than the library accepts.
 */
#include <cairo.h>
#include <gtest/gtest.h>
#include <poppler.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "host/api/Mox.h"
#include "host/core/HostStart.h"
#include "host/core/files/Files.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/Pages.h"
#include "host/view/render/Pixels.h"
#include "tests/support/TextDocument.h"

namespace {

using viewer::PageParts;

// The page as poppler draws it, one number a pixel.
std::vector<uint32_t> pictureOf(const std::string& bytes, int pageNumber) {
  constexpr int kSize = 100;
  // The array starts out white, and pixels that nothing is drawn on keep that value, which the
  // tests on fields count.
  std::vector<uint32_t> pixels(kSize * kSize, 0xFFFFFFFF);
  GBytes* data = g_bytes_new(bytes.data(), bytes.size());
  PopplerDocument* document = poppler_document_new_from_bytes(data, nullptr, nullptr);
  g_bytes_unref(data);
  // A file that cannot be opened gives an empty vector, which is unlike the 10000 pixels of a page
  // that was drawn.
  if (!document) return {};
  PopplerPage* page = poppler_document_get_page(document, pageNumber);
  // The surface draws straight into the vector's memory, so the vector must keep its size and
  // place until the surface is destroyed.
  cairo_surface_t* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()),
                                                                 CAIRO_FORMAT_RGB24, kSize, kSize, kSize * 4);
  cairo_t* canvas = cairo_create(surface);
  poppler_page_render(page, canvas);
  cairo_destroy(canvas);
  cairo_surface_destroy(surface);
  g_object_unref(page);
  g_object_unref(document);
  return pixels;
}

// Two pages that share a large dictionary of resources; the second has a stamp, a layer and a link back.
PdfText twoPages(const std::string& contents = "7 0 R") {
  PdfText text;
  // The layer, object 9, is switched off here in the catalog and not on the page. A file of one
  // page needs this entry too, or the hidden rectangle would show.
  text.add("<< /Type /Catalog /Pages 2 0 R /OCProperties << /OCGs [9 0 R] /D << /OFF [9 0 R] >> >> >>");
  text.add("<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 100 100] /Resources 5 0 R >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 6 0 R >>");
  // The page has a rotation of its own but takes its size and its resources from the parent, so a
  // copy needs both sorts of entries.
  text.add("<< /Type /Page /Parent 2 0 R /Contents [" + contents + "] /Annots [8 0 R 11 0 R] /Rotate 90 >>");
  std::string forms;
  // The forms are objects 12 to 61; /F7 is object 19 and /F9 is object 21. An object added by a
  // test becomes number 62.
  for (int i = 0; i < 50; ++i) forms += "/F" + std::to_string(i) + " " + std::to_string(12 + i) + " 0 R ";
  text.add("<< /XObject << " + forms + ">> /Properties << /Layer 9 0 R >> >>");
  text.addStream("", "1 0 0 rg 0 0 50 50 re f");
  // The rectangle in the layer would paint nearly the whole page black, so a lost layer setting
  // cannot go unnoticed between the two forms.
  text.addStream("", "/F7 Do /OC /Layer BDC 0 0 99 99 re f EMC /F9 Do");
  // /P leads back to the page and from there, through its parent, to the other page; /IRT leads to
  // the second annotation. Copying must cope with such circles.
  text.add("<< /Type /Annot /Subtype /Stamp /Rect [60 60 90 90] /P 4 0 R /IRT 11 0 R /AP << /N 10 0 R >> >>");
  text.add("<< /Type /OCG /Name (Hidden) >>");
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 30 30]", "0 0 1 rg 0 0 30 15 re f");
  // This one has no appearance of its own, so its green border is drawn from the entries for
  // colour and width.
  text.add("<< /Type /Annot /Subtype /Square /Rect [10 60 40 90] /P 4 0 R /C [0 1 0] /BS << /W 4 >> /F 4 >>");
  // Form i is a green bar 10 wide that begins at 2 * i, so /F7 begins at 14 and /F9 at 18. The
  // 2000 letters of filler make the 48 unused forms weigh some 96000 bytes, far above the limit of
  // 10000 in the test.
  for (int i = 0; i < 50; ++i)
    text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 99 99] /Resources << >>",
                   "0 1 0 rg " + std::to_string(i * 2) + " 5 10 40 re f %" + std::string(2000, 'x'));
  return text;
}

TEST(PageExtract, aPageLooksTheSameInAFileOfItsOwn) {
  const PdfText text = twoPages();
  const TextDocument handle(text, 1);
  viewer::Document& document = viewer::documentOf(handle);
  const QPDFObjectHandle page = document.part<viewer::PageList>().at(1);
  const std::string all = viewer::pageFile(document, page);
  // The new file has one page, number 0, which is compared with page 1 of the full document.
  EXPECT_EQ(pictureOf(all, 0), pictureOf(text.file(1), 1));
  EXPECT_LT(all.size(), 10000u) << "48 forms of the page's resources are not used on it";

  const auto contents = pictureOf(viewer::pageFile(document, page, PageParts::kContents), 0);
  const auto annotations = pictureOf(viewer::pageFile(document, page, PageParts::kAnnotations), 0);
  EXPECT_NE(contents, annotations);
  EXPECT_NE(contents, pictureOf(all, 0));

  // Unsaved changes are in it.
  const MoxDoc store = PDModel::objectStore(handle);
  // The first annotation is the stamp. Its left edge moves from 60 to 20, which stretches the
  // appearance from 30 to 70 points, and only the document in memory knows of it.
  const MoxObj stamp = Mox::elementValue(Mox::entryValue(document.store().handleOf(page), viewer::atom("Annots")), 0);
  Mox::putElement(Mox::entryValue(stamp, viewer::atom("Rect")), 0, Mox::newInteger(store, false, 20));
  EXPECT_NE(pictureOf(viewer::pageFile(document, page), 0), pictureOf(all, 0));
}

TEST(PageExtract, aStreamThatCannotBeReadTakesNothingElseAway) {
  // Object 62 is a second content stream with a filter that does not exist. The page must look
  // like the one that has the first stream alone.
  PdfText text = twoPages("7 0 R 62 0 R");
  text.addStream("/Filter /Magic", "abcd");
  const TextDocument handle(text, 1);
  viewer::Document& document = viewer::documentOf(handle);
  const std::string page = viewer::pageFile(document, document.part<viewer::PageList>().at(1));
  EXPECT_EQ(pictureOf(page, 0), pictureOf(twoPages().file(1), 1));
}

TEST(PageExtract, anAttachmentIsDrawnWithoutItsFile) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Annots [4 0 R] >>");
  text.add("<< /Type /Annot /Subtype /FileAttachment /Rect [10 10 40 40] /FS << /F (a) /EF << /F 5 0 R >> >> >>");
  text.addStream("", std::string(100000, 'x'));
  const TextDocument model(text, 1);
  viewer::Document& document = viewer::documentOf(model);
  const std::string file = viewer::pageFile(document, document.part<viewer::PageList>().at(0), PageParts::kAnnotations);
  // The attached file has 100000 bytes, so the limit holds only if it is left out.
  EXPECT_LT(file.size(), 2000u);
  // The page has no contents, so its annotations alone give the full picture.
  EXPECT_EQ(pictureOf(file, 0), pictureOf(text.file(1), 0));
}

TEST(PageExtract, fieldsShowTheirValuesWithoutAnAppearance) {
  // Draws a page with one text field whose value is "Ann". The first argument goes into the form
  // dictionary and the second into the widget; object 6 is an appearance that draws nothing.
  const auto page = [](const std::string& form, const std::string& field) {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [4 0 R] /DA (/Helv 20 Tf) " + form + " >> >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
    text.add("<< /Type /Page /Parent 2 0 R /Annots [5 0 R] >>");
    text.add("<< /FT /Tx /T (name) /V (Ann) /Kids [5 0 R] >>");
    text.add("<< /Type /Annot /Subtype /Widget /Parent 4 0 R /F 4 /Rect [10 10 90 50] " + field + " >>");
    text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 80 40]", "");
    const TextDocument model(text, 1);
    viewer::Document& document = viewer::documentOf(model);
    return pictureOf(viewer::pageFile(document, document.part<viewer::PageList>().at(0), PageParts::kAnnotations), 0);
  };
  const std::vector<uint32_t> empty = page("", "/AP << /N 6 0 R >>"), filled = page("", "");
  // An appearance that is there is used even if it is empty, so the value does not show and the
  // page stays white.
  EXPECT_EQ(std::ranges::count(empty, 0xFFFFFFFF), int(empty.size()));
  EXPECT_GT(std::ranges::count(filled, 0xFF000000), 20);
  // The rectangle is 80 by 40, so the border has two rows of 80 pixels and two columns of the 38
  // between them: 236 in all.
  EXPECT_EQ(std::ranges::count(page("", "/MK << /BC [0 0 1] >>"), 0xFF0000FF), 2 * (80 + 38))
      << "a border of one point";
  EXPECT_EQ(page("/NeedAppearances true", "/AP << /N 6 0 R >>"), filled) << "an appearance of the time before";
}

// The drawing library refuses to draw any of so many on one page.
TEST(PageExtract, tenThousandCommentsAreDrawnAndAllOthers) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
  std::string annotations;
  // The first 10000 stamps cover the lower left quarter and the one after them the upper right, so
  // the last can be told from the others.
  for (int i = 0; i <= 10'000; ++i)
    annotations += "<< /Subtype /Stamp /Rect [" + std::string(i < 10'000 ? "0 0 50 50" : "50 50 100 100") +
                   "] /AP << /N 4 0 R >> >> ";
  text.add("<< /Type /Page /Parent 2 0 R /Annots [" + annotations + "] >>");
  // The form is one point square and is stretched to the rectangle of the stamp that shows it.
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 1 1]", "0 0 1 rg 0 0 1 1 re f");
  const TextDocument model(text, 1);
  viewer::Document& document = viewer::documentOf(model);
  const std::string file = viewer::pageFile(document, document.part<viewer::PageList>().at(0));
  const viewer::Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 100, 100));
  const viewer::Owned<cairo_t, &cairo_destroy> canvas(cairo_create(surface.get()));
  viewer::OpenPageFile(file).draw(canvas.get());
  const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface.get()));
  // Rows count from the top: row 75, column 25 lies in the lower left quarter of the page, and row
  // 25, column 75 in the upper right. An image surface starts out transparent, so a place without
  // a stamp would be 0 and not opaque blue.
  EXPECT_EQ(pixels[75 * 100 + 25], 0xFF0000FF);
  EXPECT_EQ(pixels[25 * 100 + 75], 0xFF0000FF) << "the last one";
}

}  // namespace
