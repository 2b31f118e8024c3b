// Writes the PDF files that the project shows and measures with:
//   marqel-samples FOLDER   ->  welcome.pdf (opened by ./run without a file), long.pdf (720 pages)
#include <cairo-pdf.h>
#include <pango/pangocairo.h>

#include <cstdio>
#include <filesystem>
#include <memory>
#include <string>

namespace {

// In points, the unit of cairo's PDF surfaces. Between the margins 595 - 2 * 64 = 467 points are
// left for text.
constexpr double kWidth = 595, kHeight = 842, kMargin = 64;

// A PDF under construction; text flows down the page.
class Document {
 public:
  explicit Document(const std::string& path)
      : surface_(cairo_pdf_surface_create(path.c_str(), kWidth, kHeight)), cairo_(cairo_create(surface_)) {
    // Without a fixed date cairo would enter the current time, and each run would give a different
    // file.
    cairo_pdf_surface_set_metadata(surface_, CAIRO_PDF_METADATA_CREATE_DATE, "2026-01-01T00:00:00Z");
  }
  // The context goes first because it draws on the surface. Finishing writes what is left of the
  // file, so the status is asked after that, and before destroy gives up the surface.
  ~Document() {
    cairo_destroy(cairo_);
    cairo_surface_finish(surface_);
    ok_ = cairo_surface_status(surface_) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface_);
    if (!ok_) std::fputs("marqel-samples: a file could not be written\n", stderr);
  }
  // A copy would release the same surface and context a second time.
  Document(const Document&) = delete;
  Document& operator=(const Document&) = delete;

  cairo_t* cairo() { return cairo_; }
  double y() const { return y_; }
  void skip(double height) { y_ += height; }

  // Draws the markup with its top at y_, wrapped between the margins, and moves y_ down by the
  // height it took. Since this is Pango markup, a plain & or < in the text has to be escaped.
  // Nothing here starts a new page: the caller has to end the page before the text runs off it.
  void text(const std::string& markup, const char* font, double gray = 0.13) {
    std::unique_ptr<PangoLayout, void (*)(void*)> layout(pango_cairo_create_layout(cairo_), g_object_unref);
    std::unique_ptr<PangoFontDescription, void (*)(PangoFontDescription*)> description(
        pango_font_description_from_string(font), pango_font_description_free);
    pango_layout_set_font_description(layout.get(), description.get());
    // Pango counts in fractions of a point, PANGO_SCALE to each, so the width has to be
    // multiplied.
    pango_layout_set_width(layout.get(), int((kWidth - 2 * kMargin) * PANGO_SCALE));
    pango_layout_set_line_spacing(layout.get(), 1.25f);
    pango_layout_set_markup(layout.get(), markup.c_str(), -1);
    cairo_set_source_rgb(cairo_, gray, gray, gray);
    cairo_move_to(cairo_, kMargin, y_);
    pango_cairo_show_layout(cairo_, layout.get());
    int height = 0;
    pango_layout_get_pixel_size(layout.get(), nullptr, &height);
    y_ += height;
  }
  void heading(const std::string& markup) {
    skip(16);
    text(markup, "Liberation Sans Bold 14", 0.1);
    skip(6);
  }
  void paragraph(const std::string& markup) {
    text(markup, "Liberation Serif 11.5");
    skip(9);
  }
  // Puts the number at 842 - 64 + 14 = 792, below the lower margin, whatever y_ was before.
  // Showing the page finishes it and gives an empty one, so y_ returns to the upper margin for the
  // next text.
  void endPage(int number) {
    y_ = kHeight - kMargin + 14;
    text(std::to_string(number), "Liberation Sans 8", 0.5);
    cairo_show_page(cairo_);
    y_ = kMargin;
  }

 private:
  cairo_surface_t* surface_;
  cairo_t* cairo_;
  double y_ = kMargin;
  bool ok_ = true;
};

// Draws the chart from the current position down. It uses cairo directly, which doesn't move y_,
// so the height has to be skipped at the end.
void barChart(Document& document) {
  const struct {
    const char* label;
    double value;
  } bars[] = {{"Spring", 0.42}, {"Summer", 0.78}, {"Autumn", 0.61}, {"Winter", 0.93}};
  cairo_t* cairo = document.cairo();
  const double top = document.y(), height = 150, step = (kWidth - 2 * kMargin) / 4;
  cairo_set_line_width(cairo, 0.6);
  for (int line = 0; line <= 4; ++line) {
    const double y = top + height - line * height / 4;
    cairo_set_source_rgb(cairo, 0.85, 0.85, 0.85);
    cairo_move_to(cairo, kMargin, y);
    cairo_line_to(cairo, kWidth - kMargin, y);
    cairo_stroke(cairo);
  }
  double x = kMargin;
  for (const auto& bar : bars) {
    cairo_set_source_rgb(cairo, 0.20, 0.42, 0.64);
    // y grows downwards, so a bar begins where its value ends. Spring with 0.42 starts 87 below
    // the top and is 63 high, which reaches the base at 150. Each bar fills 56% of its step, with
    // 22% free on both sides.
    cairo_rectangle(cairo, x + step * 0.22, top + height * (1 - bar.value), step * 0.56, height * bar.value);
    cairo_fill(cairo);
    cairo_select_font_face(cairo, "Liberation Sans", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(cairo, 9);
    cairo_set_source_rgb(cairo, 0.3, 0.3, 0.3);
    cairo_move_to(cairo, x + step * 0.36, top + height + 13);
    cairo_show_text(cairo, bar.label);
    x += step;
  }
  // The 26 points beyond the chart make room for the labels, whose baseline is 13 below the base.
  document.skip(height + 26);
}

// Makes two pages that show headings, a chart and a table. The file is complete when document goes
// out of scope at the end.
void makeWelcome(const std::string& path) {
  Document document(path);
  document.skip(10);
  document.text("A bridge for Harrow Lane", "Liberation Sans Bold 25", 0.08);
  document.text("Draft for review", "Liberation Sans 12", 0.45);
  document.skip(14);
  document.paragraph(
      "The footbridge at Harrow Lane was closed in October after an inspection found rust in two of its four "
      "bearings. This paper compares a repair with a new bridge, says what each would cost, and asks for a decision "
      "before the spring floods. <i>Please write your comments straight into this file.</i>");
  document.heading("1  Who crosses here");
  document.paragraph(
      "We counted for one week in every season. Most people cross to reach the school and the market; in summer "
      "one in five has a bicycle. The longest way round takes eleven minutes on foot.");
  barChart(document);
  document.text("Figure 1. People a day, in thousands. Winter was counted during the market.", "Liberation Sans 8.5",
                0.4);
  document.heading("2  Two ways forward");
  document.paragraph(
      "<b>Repair.</b> New bearings, a new coat of paint and a wider ramp. The work takes nine weeks and holds for "
      "about fifteen years. The deck stays as narrow as it is: two wheelchairs can't pass each other.");
  document.paragraph(
      "<b>Replace.</b> A timber deck on steel beams, three metres wide, with a ramp on both sides. It takes seven "
      "months, and the lane needs a ferry or a detour meanwhile.");
  document.endPage(1);

  document.heading("3  What it costs");
  const char* rows[][3] = {{"", "Repair", "Replace"},
                           {"Planning and permits", "12 400", "48 000"},
                           {"Work on site", "131 000", "402 500"},
                           {"Detour and signs", "6 200", "31 800"},
                           {"Upkeep over 30 years", "188 000", "74 000"},
                           {"Together", "337 600", "565 300"}};  // one sum is wrong: something to comment on
  cairo_t* cairo = document.cairo();
  for (const auto& row : rows) {
    const double y = document.y();
    for (int column = 0; column < 3; ++column) {
      // The heading row, with its empty first cell, and the row "Together" are bold. The test
      // looks at the first letter alone, so another label that begins with T would turn bold too.
      cairo_select_font_face(cairo, "Liberation Sans", CAIRO_FONT_SLANT_NORMAL,
                             row[0][0] && row[0][0] != 'T' ? CAIRO_FONT_WEIGHT_NORMAL : CAIRO_FONT_WEIGHT_BOLD);
      cairo_set_font_size(cairo, 10.5);
      cairo_set_source_rgb(cairo, 0.13, 0.13, 0.13);
      cairo_text_extents_t size;
      // The width depends on the font and its size, so both have to be set before this.
      cairo_text_extents(cairo, row[column], &size);
      // The first column starts at the margin. The others end at a fixed right edge, 64 + 180 +
      // 110 = 354 and 464, so that the digits of the sums line up.
      cairo_move_to(cairo, column == 0 ? kMargin : kMargin + 180 + column * 110 - size.x_advance, y + 14);
      cairo_show_text(cairo, row[column]);
    }
    cairo_set_source_rgb(cairo, 0.8, 0.8, 0.8);
    cairo_set_line_width(cairo, 0.5);
    cairo_move_to(cairo, kMargin, y + 20.5);
    // The rule ends at 64 + 400 = 464, the right edge of the last column.
    cairo_line_to(cairo, kMargin + 400, y + 20.5);
    cairo_stroke(cairo);
    document.skip(22);
  }
  document.skip(14);
  document.paragraph(
      "A new bridge costs more at first and less every year after. If the upkeep grows as it did in the last ten "
      "years, both cost the same after thirty-four years.");
  document.heading("4  Questions for you");
  document.paragraph("1.  Is a detour of seven months acceptable for the school?");
  document.paragraph("2.  Should the deck carry a small delivery cart?");
  document.paragraph("3.  Which of the two would you choose, and what would change your mind?");
  document.endPage(2);
}

// Each page has a heading and seven paragraphs that differ only in their numbers, so the length
// comes from the count of pages and not from varied contents.
void makeLong(const std::string& path) {
  Document document(path);
  for (int page = 1; page <= 720; ++page) {
    document.heading("Minutes of meeting " + std::to_string(page));
    for (int item = 1; item <= 7; ++item)
      document.paragraph(
          std::to_string(item) +
          ".  The members heard the report, asked for figures from the last two years, and put the question off "
          "until the survey is back. The clerk sends the list of open points to everybody who was there, and to "
          "those who were not.");
    document.endPage(page);
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fputs("usage: marqel-samples FOLDER\n", stderr);
    return 2;
  }
  // Both samples go into this folder, which is created with its parents if need be; files of the
  // same names are replaced.
  const std::string folder = argv[1];
  std::filesystem::create_directories(folder);
  makeWelcome(folder + "/welcome.pdf");
  makeLong(folder + "/long.pdf");
}
