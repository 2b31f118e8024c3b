/*
 * Converts HTML to the bytes of a PDF file. pdfOf calls tryPDF, which lays the page out and writes
 * it in a separate process, so that a crash or endless work there does not take the viewer along.
 * SheetWriter shares out the marks and links of the one long page among sheets, then draws them in
 * order with cairo. Layout is in pixels and paper in points, with one scale between them. An empty
 * string means failure at each stage, and pdfOf answers the first one by trying again with plain
 * text.
 */
#include "host/html/HTMLToPDF.h"

#include <cairo-pdf.h>
#include <gtk/gtk.h>

#include <algorithm>

#include "host/core/PercentEscapes.h"
#include "host/core/SeparateProcess.h"
#include "host/html/MailLinks.h"
#include "host/html/PageBreaks.h"
#include "host/html/PageLayout.h"
#include "host/html/PagePainting.h"

namespace viewer::html {
namespace {

using Mark = LaidOutPage::Mark;

// The margin is in points. A pixel is 1/96 inch and a point 1/72, hence 0.75.
constexpr double kMargin = 42, kPointsOfPixel = 0.75;
constexpr double kSmallest = 0.6;  // a page that is too wide shrinks so far
constexpr size_t kMostSheets = 5000, kLongestPlainText = 2 << 20;

struct Paper {
  double width, height;  // points
};

Paper usualPaper() {
  // A null name asks for the default paper of the user's region.
  GtkPaperSize* size = gtk_paper_size_new(nullptr);
  const Paper paper{gtk_paper_size_get_width(size, GTK_UNIT_POINTS), gtk_paper_size_get_height(size, GTK_UNIT_POINTS)};
  gtk_paper_size_free(size);
  return paper;
}

// Answers the link as the document gets it; empty for one that it had better not have.
std::string linkOnPaper(const std::string& url) {
  const char* scheme = g_uri_peek_scheme(url.c_str());
  const std::string_view kind = scheme ? scheme : "";
  if (kind != "http" && kind != "https" && kind != "mailto") return "";
  const std::string link = kind == "mailto" ? MailLink(url).text() : url;
  // The list contains %, which an address that is already escaped needs, but not the apostrophe,
  // which would end the address early in writeLink.
  return percentEscaped(link, "%:/?#[]@!$&()*+,;=");
}

class SheetWriter {
 public:
  // Turns the height between the margins into pixels for the page breaks: 842 points at a scale of
  // 0.75 give (842 - 84) / 0.75, cut to 1010.
  SheetWriter(const LaidOutPage& page, Paper paper, double scale, PangoFontMap* fonts)
      : page_(page),
        paper_(paper),
        scale_(scale),
        typesetter_(Medium::paper, fonts),
        breaks_(pageBreaks(page, int32_t((paper.height - 2 * kMargin) / scale))) {}

  std::string write() {
    // The breaks are borders, with the start and the end of the page among them, so there is one
    // sheet fewer than breaks.
    const size_t count = breaks_.size() - 1;
    if (count > kMostSheets) return "";
    std::vector<Sheet> sheets(count);
    for (const Mark& mark : page_.marks) {
      // A word stands on one sheet only, so that it is found once.
      const size_t first = sheetAt(mark.area.top),
                   last = mark.kind == Mark::kText ? first : sheetAt(mark.area.bottom - 1);
      for (size_t index = first; index <= last; index++) sheets[index].marks.push_back(&mark);
    }
    for (const LaidOutPage::LinkArea& link : page_.links) sheets[sheetAt(link.area.top)].links.push_back(&link);

    std::string bytes;
    const auto append = [](void* out, const unsigned char* data, unsigned length) {
      static_cast<std::string*>(out)->append(reinterpret_cast<const char*>(data), length);
      return CAIRO_STATUS_SUCCESS;
    };
    cairo_surface_t* surface = cairo_pdf_surface_create_for_stream(append, &bytes, paper_.width, paper_.height);
    const std::string title(page_[page_.title]);
    if (!title.empty() && title.size() < 1000)
      cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, title.c_str());
    cairo_t* cairo = cairo_create(surface);
    for (size_t index = 0; index < count; index++) writeSheet(cairo, sheets[index], breaks_[index], breaks_[index + 1]);
    // Has to be read before the context is destroyed. The surface writes its last bytes when it is
    // finished, so its own status counts only after that.
    const bool isWhole = cairo_status(cairo) == CAIRO_STATUS_SUCCESS;
    cairo_destroy(cairo);
    cairo_surface_finish(surface);
    const bool isWritten = cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    return isWhole && isWritten ? bytes : "";
  }

 private:
  struct Sheet {
    // Points into the laid-out page, which has to outlive the writer.
    std::vector<const Mark*> marks;
    std::vector<const LaidOutPage::LinkArea*> links;
  };

  size_t sheetAt(int32_t y) const {
    // Leaves the outer borders out of the search, so a position above or below the page still gets
    // the first or last sheet. With breaks 0, 1000, 2000, y = 999 gives sheet 0, while 1000 and
    // 5000 give sheet 1.
    return std::upper_bound(breaks_.begin() + 1, breaks_.end() - 1, y) - breaks_.begin() - 1;
  }

  void writeSheet(cairo_t* cairo, const Sheet& sheet, int32_t top, int32_t bottom) {
    const Area shown{0, top, int32_t((paper_.width - kMargin) / scale_), bottom};
    // A word stands on one sheet only, so a part that hangs over the break is let into the bottom
    // margin; cut off, it would be lost.
    const Area withMargin{shown.left, top, shown.right, bottom + int32_t(kMargin / scale_)};
    cairo_save(cairo);
    // Puts the row at top exactly below the upper margin, whichever sheet it is.
    cairo_translate(cairo, kMargin, kMargin - top * scale_);
    cairo_scale(cairo, scale_, scale_);
    for (const Mark* mark : sheet.marks)
      paintMark(cairo, typesetter_, page_, *mark, mark->kind == Mark::kText ? withMargin : shown);
    // Link areas are converted to points by writeLink itself, so the scale must be gone by then,
    // or it would apply twice.
    cairo_restore(cairo);
    for (const LaidOutPage::LinkArea* link : sheet.links)
      writeLink(cairo, link->area.cutTo(shown), top, linkOnPaper(std::string(page_[link->url])));
    cairo_show_page(cairo);
  }

  // The area is in whole points: cairo reads fractions in the user's language.
  void writeLink(cairo_t* cairo, const Area& area, int32_t top, const std::string& url) const {
    if (url.empty() || area.isEmpty()) return;
    const auto points = [this](int32_t pixels, double offset) {
      // Adding 0.5 rounds to the nearest point: 10 pixels at 0.75 with a margin of 42 give 50.
      return std::to_string(int(pixels * scale_ + offset + 0.5));
    };
    const std::string attributes = "rect=[" + points(area.left, kMargin) + " " + points(area.top - top, kMargin) + " " +
                                   points(area.width(), 0) + " " + points(area.height(), 0) + "] uri='" + url + "'";
    cairo_tag_begin(cairo, CAIRO_TAG_LINK, attributes.c_str());
    cairo_tag_end(cairo, CAIRO_TAG_LINK);
  }

  const LaidOutPage& page_;
  const Paper paper_;
  const double scale_;
  Typesetter typesetter_;
  // Must be in ascending order, as sheetAt searches it by halves.
  const std::vector<int32_t> breaks_;
};

std::string tryPDF(const PageSource& source, Paper paper) {
  const auto pixels = [](double side) { return int((side - 2 * kMargin) / kPointsOfPixel); };
  const Viewport viewport{.medium = Medium::paper, .width = pixels(paper.width), .height = pixels(paper.height)};
  SeparateProcess process([&](SeparateProcess::Answer answer) {
    constexpr size_t kBytesInSecond = 200'000;
    // Longer markup gets more time: 1,000,000 bytes give 3 + 5 = 8, and the limit is 30.
    PangoFontMap* fonts = beginLayoutProcess(int(std::min<size_t>(3 + source.markup.size() / kBytesInSecond, 30)));
    const LaidOutPage page = layOut(source, viewport, fonts);
    SeparateProcess::startClock();
    // With room for 681 pixels a page 1000 wide shrinks to 0.681. Below 0.6 it shrinks no further,
    // and what lies beyond the right edge of the paper is cut off.
    const double fit = std::clamp(double(viewport.width) / std::max(page.width, 1), kSmallest, 1.0);
    answer(SheetWriter(page, paper, kPointsOfPixel * fit, fonts).write());
  });
  process.isOver(true);
  // A process that was stopped half-way can leave a partial answer; the end mark of a PDF file
  // tells that the whole of it arrived.
  return process.answer().ends_with("%%EOF\n") ? process.answer() : "";
}

}  // namespace

std::string pdfOf(const PageSource& source) {
  prepareForLayoutProcess();
  const Paper paper = usualPaper();
  const std::string bytes = tryPDF(source, paper);
  // The second attempt drops the markup, which may be what the layout failed on, and limits the
  // length, so that the text at least can become a document.
  return bytes.empty() ? tryPDF(source.asPlainText(kLongestPlainText), paper) : bytes;
}

}  // namespace viewer::html
