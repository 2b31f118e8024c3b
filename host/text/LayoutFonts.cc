/*
 * Gives Pango a font map without fonts that documents cannot take along, and turns the fonts it
 * picks into FontFace objects. rebuild writes fontconfig rules that reject variable fonts, plain
 * bitmap fonts and the files in struck_. When use meets a font that cannot be embedded, it strikes
 * the file, rebuilds the map and answers an empty Use. The old context is released then, so the
 * caller must take the new one and lay the text out again.
 */
#include "host/text/LayoutFonts.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangofc-font.h>
#include <pango/pangofc-fontmap.h>
#include <pango/pangoft2.h>

#include "host/core/Errors.h"

namespace viewer {
namespace {

constexpr int32_t kErrorNoFont = 0x40030078;

std::string escaped(const std::string& text) {
  std::string result;
  for (const char c : text) result += c == '&' ? "&amp;" : c == '<' ? "&lt;" : std::string(1, c);
  return result;
}

}  // namespace

LayoutFonts& LayoutFonts::instance() {
  static LayoutFonts fonts;
  return fonts;
}

LayoutFonts::LayoutFonts() { rebuild(); }

void LayoutFonts::rebuild() {
  std::string rules =
      "<fontconfig><selectfont><rejectfont><pattern><patelt name=\"variable\"><bool>true</bool></patelt></pattern>"
      "<pattern><patelt name=\"outline\"><bool>false</bool></patelt>"
      "<patelt name=\"color\"><bool>false</bool></patelt></pattern>";
  for (const std::string& file : struck_) rules += "<glob>" + escaped(file) + "</glob>";
  rules += "</rejectfont></selectfont></fontconfig>";
  // The rules must be loaded before FcConfigBuildFonts, which applies them while it gathers the
  // fonts.
  FcConfig* const config = FcInitLoadConfig();
  FcConfigParseAndLoadFromMemory(config, reinterpret_cast<const FcChar8*>(rules.c_str()), FcFalse);
  FcConfigBuildFonts(config);

  if (context_) g_object_unref(context_);
  if (map_) g_object_unref(map_);
  map_ = pango_ft2_font_map_new();
  pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(map_), config);
  FcConfigDestroy(config);
  context_ = pango_font_map_create_context(map_);
  pango_context_set_round_glyph_positions(context_, FALSE);  // we set type for paper
}

LayoutFonts::Use LayoutFonts::use(PangoFont* font) {
  if (!PANGO_IS_FC_FONT(font)) raise(kErrorNoFont, "There is no font for this text.");
  FcPattern* const pattern = pango_fc_font_get_pattern(PANGO_FC_FONT(font));
  FcChar8* file = nullptr;
  int index = 0;
  FcBool isEmboldened = FcFalse;
  FcMatrix* matrix = nullptr;
  FcPatternGetString(pattern, FC_FILE, 0, &file);
  FcPatternGetInteger(pattern, FC_INDEX, 0, &index);
  FcPatternGetBool(pattern, FC_EMBOLDEN, 0, &isEmboldened);
  const bool isSlanted = FcPatternGetMatrix(pattern, FC_MATRIX, 0, &matrix) == FcResultMatch && matrix->xx != 0;
  const std::string path = file ? reinterpret_cast<const char*>(file) : "";
  const FontFace* const face = FontFace::of(path, index);
  // The slant is the shear for one unit of height: xy 0.2 with xx 1 gives 0.2.
  if (face && face->isEmbeddable()) return {face, isEmboldened == FcTrue, isSlanted ? matrix->xy / matrix->xx : 0};
  // A layout may still have the fonts of before.
  if (pango_font_get_font_map(font) == map_) {
    // A file struck before should not come back from the new map. If it does, an error ends what
    // could be an endless round of layouts.
    if (!struck_.insert(path).second) raise(kErrorNoFont, "There is no font for this text.");
    rebuild();
  }
  return {};
}

}  // namespace viewer
