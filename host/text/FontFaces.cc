/*
 * Reads font faces through FreeType and cuts the programs that documents embed with HarfBuzz's
 * subsetter. FontFace::of hands out one shared object for a file and index, and the constructor
 * settles kind, licence and metrics, so those getters read finished fields. The FreeType face
 * carries state, a current charmap and a single glyph slot, so a method that changes the charmap
 * must put it back for the other lookups. Both libraries open the same file, so glyph numbers of
 * one hold for the other. Both kinds of subset prepare an input and hand it to cut, which pins the
 * axes first.
 */
#include "host/text/FontFaces.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_CID_H
#include FT_MULTIPLE_MASTERS_H
#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H
#include FT_TYPE1_TABLES_H
#include <hb-subset.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>
#include <memory>
#include <sstream>
#include <vector>

#include "host/api/PDSysFont.h"
#include "host/core/Errors.h"

namespace viewer {
namespace {

struct DestroyBlob {
  void operator()(hb_blob_t* blob) const { hb_blob_destroy(blob); }
};
struct DestroyFace {
  void operator()(hb_face_t* face) const { hb_face_destroy(face); }
};
struct DestroyInput {
  void operator()(hb_subset_input_t* input) const { hb_subset_input_destroy(input); }
};
using Blob = std::unique_ptr<hb_blob_t, DestroyBlob>;
using Face = std::unique_ptr<hb_face_t, DestroyFace>;
using SubsetInput = std::unique_ptr<hb_subset_input_t, DestroyInput>;

FT_Library library() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

// Copies by length, not up to a zero byte, as font programs hold zeros. The string outlives the
// blob.
std::string bytesOf(hb_blob_t* blob) {
  unsigned length = 0;
  const char* const data = hb_blob_get_data(blob, &length);
  return {data, length};
}

// With no buffer and a length of 0, FreeType only writes the table's size to length. A face that
// is not SFNT gives an error and so counts as having no table.
bool hasTable(FT_Face face, FT_ULong tag) {
  FT_ULong length = 0;
  return FT_Load_Sfnt_Table(face, tag, 0, nullptr, &length) == 0 && length > 0;
}

// The most generous of the bits counts, where a font sets several.
uint32_t protectionOf(FT_UShort licence) {
  constexpr FT_UShort kOnlyBitmaps = 0x200, kRestricted = 0x02, kPreview = 0x04, kEditable = 0x08;
  // This bit wins over the others: 0x208 gives kNoEmbedding although the editable bit is set.
  // Below it the milder bit is tested first, so 0x0C gives 0 and 0x06 gives kNoEditableEmbedding.
  if (licence & kOnlyBitmaps) return kNoEmbedding;
  if (licence & kEditable) return 0;
  if (licence & kPreview) return kNoEditableEmbedding;
  return licence & kRestricted ? uint32_t(kNoEmbedding) : 0;
}

// The font's design has so many units in the height of a line. FreeType tells it of outlines alone.
int unitsOf(FT_Face face) {
  // An answer of 0 makes FontFace::of refuse the face. The constructor divides by this number, so
  // it must not see a 0.
  if (FT_IS_SCALABLE(face)) return face->units_per_EM;
  const auto* const head = static_cast<const TT_Header*>(FT_Get_Sfnt_Table(face, FT_SFNT_HEAD));
  return head && FT_HAS_COLOR(face) && face->num_fixed_sizes > 0 ? head->Units_Per_EM : 0;
}

}  // namespace

const FontFace* FontFace::of(const std::string& file, int index) {
  static std::map<std::pair<std::string, int>, std::unique_ptr<const FontFace>> faces;
  // The entry is made before the file is opened, and stays null when opening fails. A second
  // request for a bad file thus gets null at once, without another try.
  const auto [found, isNew] = faces.try_emplace({file, index});
  if (!isNew) return found->second.get();
  FT_Face face = nullptr;
  if (FT_New_Face(library(), file.c_str(), index, &face) != 0) return nullptr;
  if (unitsOf(face) > 0)
    found->second.reset(new FontFace(file, index, face));
  else
    FT_Done_Face(face);
  return found->second.get();
}

// Takes over the FT_Face, which the destructor closes. With 2048 units to the em, unit_ is 1000 /
// 2048, about 0.488, and turns design units into thousandths.
FontFace::FontFace(std::string file, int index, FT_FaceRec_* face)
    : file_(std::move(file)), index_(index), face_(face), unit_(1000.0 / unitsOf(face)) {
  if (const char* name = FT_Get_Postscript_Name(face_)) name_ = name;
  // The order of these three tests matters, as a later one overrides an earlier one. A face
  // without scalable outlines ends as kPictures whatever tables it has, and kTrueType stays where
  // no test applies.
  if (!FT_IS_SFNT(face_)) outlines_ = Outlines::kType1;
  if (hasTable(face_, TTAG_CFF)) outlines_ = Outlines::kCFF;
  if (!FT_IS_SCALABLE(face_)) outlines_ = Outlines::kPictures;
  FT_Bool isCID = 0;
  // The call fails for formats that know no CIDs, so both its success and its answer count.
  isCID_ = FT_Get_CID_Is_Internally_CID_Keyed(face_, &isCID) == 0 && isCID;
  const FT_UShort licence = FT_Get_FSType_Flags(face_);
  protection_ = protectionOf(licence);
  mayBeCut_ = !(licence & FT_FSTYPE_NO_SUBSETTING);
  readMetrics();
}

// tables_ is still null when nothing was cut, which hb_face_destroy accepts.
FontFace::~FontFace() {
  hb_face_destroy(tables_);
  FT_Done_Face(face_);
}

// Later steps build on earlier ones: the cap height and x-height are guessed from the final
// ascent, and the strikeout position needs the final x-height.
void FontFace::readMetrics() {
  metrics_.left = double(face_->bbox.xMin) * unit_;
  metrics_.bottom = double(face_->bbox.yMin) * unit_;
  metrics_.right = double(face_->bbox.xMax) * unit_;
  metrics_.top = double(face_->bbox.yMax) * unit_;
  metrics_.ascent = face_->ascender * unit_;
  metrics_.descent = std::abs(face_->descender * unit_);
  // What the line height leaves over: a height of 1200, ascent of 900 and descent of 200 give 100.
  // Fonts whose height is less than the sum get 0, not a negative leading.
  metrics_.leading = std::max(0.0, face_->height * unit_ - metrics_.ascent - metrics_.descent);
  // FreeType fills its general line measures for scalable faces only, so faces of pictures take
  // them from the hhea table.
  if (const auto* lines = static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(face_, FT_SFNT_HHEA));
      lines && outlines_ == Outlines::kPictures) {
    metrics_.ascent = lines->Ascender * unit_;
    metrics_.descent = std::abs(lines->Descender * unit_);
    metrics_.leading = lines->Line_Gap * unit_;
  }
  // Guesses for fonts that do not tell: an ascent of 900 gives 630 and 450. The OS/2 table
  // replaces them below, but only from version 2 on, where these two fields first exist.
  metrics_.capHeight = 0.7 * metrics_.ascent;
  metrics_.xHeight = 0.5 * metrics_.ascent;
  metrics_.lineThickness = face_->underline_thickness > 0 ? face_->underline_thickness * unit_ : 50;
  metrics_.underlinePosition = face_->underline_position < 0 ? face_->underline_position * unit_ : -100;
  if (const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2))) {
    if (os2->version >= 2 && os2->sCapHeight > 0) metrics_.capHeight = os2->sCapHeight * unit_;
    if (os2->version >= 2 && os2->sxHeight > 0) metrics_.xHeight = os2->sxHeight * unit_;
  }
  metrics_.strikeoutPosition = metrics_.xHeight / 2;
  if (face_->style_flags & FT_STYLE_FLAG_BOLD) metrics_.stemWidth = 140;
  // The table holds the angle as a 16.16 fixed number: -786432 / 65536 is -12 degrees.
  if (const auto* post = static_cast<const TT_Postscript*>(FT_Get_Sfnt_Table(face_, FT_SFNT_POST)))
    metrics_.italicAngle = double(post->italicAngle) / 65536;
  PS_FontInfoRec info;
  if (FT_Get_PS_Font_Info(face_, &info) == 0) metrics_.italicAngle = double(info.italic_angle);
}

std::string_view FontFace::family() const { return face_->family_name ? face_->family_name : ""; }

// FT_LOAD_NO_SCALE asks for design units, so no size need be set on the face. A glyph that cannot
// be read has width 0.
double FontFace::width(uint32_t glyph) const {
  FT_Fixed advance = 0;
  return FT_Get_Advance(face_, glyph, FT_LOAD_NO_SCALE, &advance) == 0 ? double(advance) * unit_ : 0;
}

GlyphPicture FontFace::picture(uint32_t glyph) const {
  GlyphPicture picture;
  // Takes the first of the face's fixed sizes. On failure, or for a bitmap that is not BGRA, the
  // picture stays empty with width 0.
  if (FT_Select_Size(face_, 0) != 0 || FT_Load_Glyph(face_, glyph, FT_LOAD_COLOR) != 0) return picture;
  const FT_GlyphSlot slot = face_->glyph;
  const FT_Bitmap& bitmap = slot->bitmap;
  if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) return picture;
  picture.width = int(bitmap.width);
  picture.height = int(bitmap.rows);
  // y_ppem counts 64ths of a pixel: at 109 pixels to the em it is 6976, and one pixel is 64000 /
  // 6976, about 9.17 thousandths.
  picture.pixel = 1000 * 64.0 / double(face_->available_sizes[0].y_ppem);
  picture.left = slot->bitmap_left * picture.pixel;
  picture.top = slot->bitmap_top * picture.pixel;
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      // Rows are pitch bytes apart, which can be more than width * 4.
      const unsigned char* const pixel = bitmap.buffer + y * bitmap.pitch + x * 4;  // blue first, times the opacity
      // Turns the order into red, green, blue and divides the opacity out again: 64 at opacity 128
      // becomes 64 * 255 / 128 = 127. Opacity 0 gives black, which avoids a division by zero.
      for (const int part : {2, 1, 0})
        picture.colors += char(pixel[3] ? std::min(255, pixel[part] * 255 / pixel[3]) : 0);
      picture.opacities += char(pixel[3]);
    }
  return picture;
}

uint32_t FontFace::glyphOf(char32_t character) const { return FT_Get_Char_Index(face_, character); }

char32_t FontFace::characterOf(uint32_t glyph) const {
  // The reverse map is built at the first call. Characters come in rising order and try_emplace
  // keeps the first, so a glyph shared by U+0020 and U+00A0 answers U+0020.
  if (characters_.empty()) {
    FT_UInt found = 0;
    for (FT_ULong character = FT_Get_First_Char(face_, &found); found;
         character = FT_Get_Next_Char(face_, character, &found))
      characters_.try_emplace(found, char32_t(character));
    // Keeps the map from staying empty for a face without characters, which would be scanned again
    // at each call.
    characters_.try_emplace(0, 0);
  }
  const auto character = characters_.find(glyph);
  return character == characters_.end() ? 0 : character->second;
}

uint32_t FontFace::glyphOfCode(uint8_t code) const {
  const FT_CharMap usual = face_->charmap;
  uint32_t glyph = 0;
  // Tries the encodings in this order until one has a glyph. Symbol charmaps keep their codes from
  // 0xF000 up, so code 0x41 is looked up as 0xF041.
  for (const auto& [encoding, first] : {std::pair(FT_ENCODING_MS_SYMBOL, 0xF000u),
                                        {FT_ENCODING_ADOBE_CUSTOM, 0u},
                                        {FT_ENCODING_ADOBE_STANDARD, 0u},
                                        {FT_ENCODING_APPLE_ROMAN, 0u}})
    if (FT_Select_Charmap(face_, encoding) == 0 && (glyph = FT_Get_Char_Index(face_, first + code))) break;
  // Set directly because the face may have had no current charmap, and null must be restored too.
  // glyphOf and isSymbolic depend on it.
  face_->charmap = usual;
  return glyph;
}

uint32_t FontFace::glyphOfName(const std::string& name) const { return FT_Get_Name_Index(face_, name.c_str()); }

uint32_t FontFace::cidOf(uint32_t glyph) const {
  FT_UInt cid = 0;
  return isCID_ && FT_Get_CID_From_Glyph_Index(face_, glyph, &cid) == 0 ? cid : glyph;
}

std::set<uint32_t> FontFace::allGlyphs() const {
  std::set<uint32_t> glyphs;
  // Numbers rise, so the hint at the end makes each insertion cheap.
  for (long glyph = 0; glyph < face_->num_glyphs; ++glyph) glyphs.insert(glyphs.end(), uint32_t(glyph));
  return glyphs;
}

std::string FontFace::ordering() const {
  const char *registry = nullptr, *ordering = nullptr;
  FT_Int supplement = 0;
  const bool isKnown = isCID_ && FT_Get_CID_Registry_Ordering_Supplement(face_, &registry, &ordering, &supplement) == 0;
  return isKnown && ordering ? ordering : "";
}

bool FontFace::isSymbolic() const {
  if (face_->charmap && face_->charmap->encoding == FT_ENCODING_MS_SYMBOL) return true;
  // A font that lacks even one of these letters counts as symbolic, for example one with capitals
  // only.
  return !glyphOf('A') || !glyphOf('a') || !glyphOf('e');
}

bool FontFace::hasLayoutTables() const { return hasTable(face_, TTAG_GSUB) || hasTable(face_, TTAG_GPOS); }

// --- Programs for documents -------------------------------------------------------------------------

hb_face_t* FontFace::tables() const {
  if (!tables_) {
    const Blob blob(hb_blob_create_from_file(file_.c_str()));
    // HarfBuzz's face keeps its own reference to the blob, so ours may go at the end of the block.
    // Index 0x20001 means face 1 here; its instance 2 comes in through pinShape.
    tables_ = hb_face_create(blob.get(), unsigned(index_ & 0xFFFF));  // above that: which instance
  }
  return tables_;
}

// From a font with variable shapes, documents get the shape that this face has.
void FontFace::pinShape(void* input) const {
  FT_MM_Var* shapes = nullptr;
  if (!FT_HAS_MULTIPLE_MASTERS(face_) || FT_Get_MM_Var(face_, &shapes) != 0) return;
  std::vector<FT_Fixed> places(shapes->num_axis);
  FT_Get_Var_Design_Coordinates(face_, shapes->num_axis, places.data());
  // Pinning all axes leaves a font without variations. Coordinates are 16.16 numbers: 45875200 /
  // 65536 is a weight of 700.
  for (size_t i = 0; i < places.size(); ++i)
    hb_subset_input_pin_axis_location(static_cast<hb_subset_input_t*>(input), tables(), hb_tag_t(shapes->axis[i].tag),
                                      float(places[i]) / 65536);
  FT_Done_MM_Var(library(), shapes);
}

std::string FontFace::cut(void* input) const {
  pinShape(input);
  // Failure gives an empty string. subset turns that into an error, while subsetOfCharacters
  // passes it on.
  const Face part(hb_subset_or_fail(tables(), static_cast<hb_subset_input_t*>(input)));
  if (!part) return "";
  // For CFF outlines the bare table goes out, without the SFNT file around it, as in wholeProgram.
  const Blob program(outlines_ == Outlines::kCFF ? hb_face_reference_table(part.get(), HB_TAG('C', 'F', 'F', ' '))
                                                 : hb_face_reference_blob(part.get()));
  return bytesOf(program.get());
}

std::string FontFace::subset(const std::set<uint32_t>& glyphs) const {
  const SubsetInput input(hb_subset_input_create_or_fail());
  if (!input) raise(kErrorNoMemory);
  hb_set_t* const wanted = hb_subset_input_glyph_set(input.get());
  if (mayBeCut_)
    for (const uint32_t glyph : glyphs) hb_set_add(wanted, glyph);
  else
    hb_set_add_range(wanted, 0, unsigned(std::max(face_->num_glyphs, 1L) - 1));
  // Retained numbers leave gaps where glyphs were dropped, but text that already names glyphs by
  // number stays right.
  hb_subset_input_set_flags(input.get(), HB_SUBSET_FLAGS_RETAIN_GIDS | HB_SUBSET_FLAGS_NOTDEF_OUTLINE);
  // Glyphs are called by number: nothing that finds or combines them is needed.
  hb_set_t* const dropped = hb_subset_input_set(input.get(), HB_SUBSET_SETS_DROP_TABLE_TAG);
  for (const char* tag :
       {"cmap", "name", "OS/2", "post", "GSUB", "GPOS", "GDEF", "BASE", "JSTF", "MATH", "kern", "gasp", "hdmx", "VDMX",
        "LTSH", "PCLT", "DSIG", "vhea", "vmtx", "VORG", "COLR", "CPAL", "SVG ", "CBDT", "CBLC", "sbix", "meta", "FFTM"})
    hb_set_add(dropped, hb_tag_from_string(tag, 4));
  const std::string program = cut(input.get());
  if (program.empty()) raise(kErrorGeneric, ("The font " + name_ + " cannot be embedded.").c_str());
  return program;
}

std::string FontFace::subsetOfCharacters(const std::set<char32_t>& characters) const {
  if (!mayBeCut_ || outlines_ == Outlines::kType1) return "";
  const SubsetInput input(hb_subset_input_create_or_fail());
  if (!input) raise(kErrorNoMemory);
  for (const char32_t character : characters) hb_set_add(hb_subset_input_unicode_set(input.get()), character);
  // Glyphs may be renumbered here, unlike in subset, since the cmap table is kept and leads from
  // characters to the new numbers.
  hb_subset_input_set_flags(input.get(), HB_SUBSET_FLAGS_NOTDEF_OUTLINE | HB_SUBSET_FLAGS_GLYPH_NAMES);
  hb_set_t* const dropped = hb_subset_input_set(input.get(), HB_SUBSET_SETS_DROP_TABLE_TAG);
  for (const char* tag : {"GSUB", "GPOS", "GDEF", "BASE", "kern"}) hb_set_add(dropped, hb_tag_from_string(tag, 4));
  return cut(input.get());
}

std::string FontFace::wholeProgram() const {
  if (outlines_ == Outlines::kCFF) {
    FT_ULong length = 0;
    // The first call only learns the size, the second fills the string.
    FT_Load_Sfnt_Table(face_, TTAG_CFF, 0, nullptr, &length);
    std::string program(length, 0);
    FT_Load_Sfnt_Table(face_, TTAG_CFF, 0, reinterpret_cast<FT_Byte*>(program.data()), &length);
    return program;
  }
  // For other outlines this is the file as it stands, so a collection comes with all its faces. An
  // unreadable file gives an empty string.
  std::ifstream stream(file_, std::ios::binary);
  std::ostringstream bytes;
  bytes << stream.rdbuf();
  return std::move(bytes).str();
}

}  // namespace viewer
