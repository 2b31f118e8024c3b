/*
 * Paints a line that is already laid out, run after run: the glyphs first, then an outline stroke
 * for emboldened text and bars for underline and strikeout. Positions come from the advances in
 * the layout, not from cairo's own text metrics. Font faces are opened once and kept under the
 * address of their FontFace, so that object must outlive its use here.
 */
#include "host/view/render/TextPainter.h"

#include <cairo-ft.h>

#include <algorithm>
#include <map>
#include <vector>

#include "host/widgets/Colors.h"

namespace viewer {
namespace {

cairo_font_face_t* fontFaceOf(const FontFace& face) {
  static FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  static auto& known = *new std::map<const FontFace*, cairo_font_face_t*>;
  // A failed opening leaves null here, so the next call tries again; cairo takes a null face as
  // its default font.
  cairo_font_face_t*& made = known[&face];
  if (made) return made;
  FT_Face file = nullptr;
  if (FT_New_Face(library, face.file().c_str(), face.index(), &file) != 0) return nullptr;
  return made = cairo_ft_font_face_create_for_ft_face(file, FT_LOAD_NO_HINTING);
}

void setFont(cairo_t* cairo, const GlyphRun& run) {
  cairo_set_font_face(cairo, fontFaceOf(*run.face));
  // With size 10 and slant 0.2, a point one em above the baseline (y = -1) moves 2 to the right.
  const cairo_matrix_t size{run.size, 0, -run.slant * run.size, run.size, 0, 0};
  cairo_set_font_matrix(cairo, &size);
}

std::vector<cairo_glyph_t> glyphsOf(const GlyphRun& run, double left, double baseline) {
  std::vector<cairo_glyph_t> glyphs;
  double x = left + run.x;
  for (const GlyphCluster& cluster : run.clusters)
    for (const Glyph& glyph : cluster.glyphs) {
      // A blank glyph is not drawn, but its advance still counts.
      if (glyph.id != Glyph::kBlank) glyphs.push_back({glyph.id, x + glyph.dx, baseline - run.rise - glyph.dy});
      x += glyph.advance;
    }
  return glyphs;
}

void paintRun(cairo_t* cairo, const GlyphRun& run, double left, double baseline) {
  const std::vector<cairo_glyph_t> glyphs = glyphsOf(run, left, baseline);
  setSourceColor(cairo, run.color);
  setFont(cairo, run);
  cairo_show_glyphs(cairo, glyphs.data(), int(glyphs.size()));
  if (run.isEmboldened) {
    // Half of the stroke falls outside the outline: size 12 gives a width of 0.4, so 0.2 on each
    // side.
    cairo_set_line_width(cairo, run.size / 30);
    cairo_glyph_path(cairo, glyphs.data(), int(glyphs.size()));
    cairo_stroke(cairo);
  }
  const FaceMetrics& metrics = run.face->metrics();
  const auto strike = [&](double position) {
    // Metrics are thousandths of the size: a thickness of 50 at size 12 gives 0.6.
    const double thickness = std::max(0.1, metrics.lineThickness * run.size / 1000);
    cairo_rectangle(cairo, left + run.x, baseline - run.rise - position * run.size / 1000 - thickness / 2, run.width,
                    thickness);
    cairo_fill(cairo);
  };
  if (run.isUnderlined) strike(metrics.underlinePosition);
  if (run.isStruckThrough) strike(metrics.strikeoutPosition);
}

}  // namespace

void paintLine(cairo_t* cairo, const TextLine& line, double left, double baseline) {
  static cairo_font_options_t* options = [] {
    cairo_font_options_t* made = cairo_font_options_create();
    cairo_font_options_set_antialias(made, CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(made, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(made, CAIRO_HINT_METRICS_OFF);
    return made;
  }();
  cairo_set_font_options(cairo, options);
  for (const GlyphRun& run : line.runs)
    if (run.color.space != kColorNone) paintRun(cairo, run, left, baseline);
}

}  // namespace viewer
