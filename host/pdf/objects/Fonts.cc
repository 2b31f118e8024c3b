#include "host/pdf/objects/Fonts.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <map>
#include <vector>

#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/ForeignNames.h"
#include "host/core/Texts.h"
#include "host/pdf/objects/FontPrograms.h"
#include "host/pdf/objects/Numbers.h"

namespace viewer {
namespace {

constexpr double kUnknownWidth = 500;

// Fonts tell of each of their codes once. Ranges that do it again and again would take for ever.
constexpr int kMostCodes = 0x10000;

// Answers the name without its slash, or an empty string when the entry is missing or of another
// type. The callers compare against names without a slash.
std::string nameEntry(QPDFObjectHandle dictionary, const char* key) {
  QPDFObjectHandle name = dictionary.getKey(key);
  return name.isName() ? name.getName().substr(1) : "";
}

// Something that is no dictionary is itself tested for being a number. So a missing descriptor,
// which is null, leads to the fallback without being asked for a key.
double numberEntry(QPDFObjectHandle dictionary, const char* key, double fallback) {
  QPDFObjectHandle number = dictionary.isDictionary() ? dictionary.getKey(key) : dictionary;
  return number.isNumber() ? numberOf(number) : fallback;
}

// The measures of the fonts that every viewer has; documents need not tell them.
struct StandardFont {
  const char* name;
  int16_t left, bottom, right, top, capHeight, xHeight, ascent, descent, stemWidth;
};
constexpr StandardFont kStandardFonts[] = {
    {"Helvetica", -166, -225, 1000, 931, 718, 523, 718, -207, 88},
    {"Helvetica-Bold", -170, -228, 1003, 962, 718, 532, 718, -207, 140},
    {"Helvetica-Oblique", -170, -225, 1116, 931, 718, 523, 718, -207, 88},
    {"Helvetica-BoldOblique", -174, -228, 1114, 962, 718, 532, 718, -207, 140},
    {"Times-Roman", -168, -218, 1000, 898, 662, 450, 683, -217, 84},
    {"Times-Bold", -168, -218, 1000, 935, 676, 461, 683, -217, 139},
    {"Times-Italic", -169, -217, 1010, 883, 653, 441, 683, -217, 76},
    {"Times-BoldItalic", -200, -218, 996, 921, 669, 462, 683, -217, 121},
    {"Courier", -23, -250, 715, 805, 562, 426, 629, -157, 51},
    {"Courier-Bold", -113, -250, 749, 801, 562, 439, 629, -157, 106},
    {"Courier-Oblique", -27, -250, 849, 805, 562, 426, 629, -157, 51},
    {"Courier-BoldOblique", -57, -250, 869, 801, 562, 439, 629, -157, 106},
    {"Symbol", -180, -293, 1090, 1010, 0, 0, 0, 0, 85},
    {"ZapfDingbats", -1, -143, 981, 820, 0, 0, 0, 0, 90},
};

PDFontMetrics usualMetrics(const std::string& baseName) {
  const auto* known = std::ranges::find(kStandardFonts, baseName, &StandardFont::name);
  // The rows hold left, bottom, right, top, but the metrics take left, top, right, bottom. The box
  // becomes fixed numbers, while the other measures stay whole thousandths.
  if (known != std::end(kStandardFonts))
    return {known->left * kFixedOne, known->top * kFixedOne, known->right * kFixedOne, known->bottom * kFixedOne,
            known->ascent,           known->descent,         known->xHeight,           known->capHeight,
            known->stemWidth};
  const FontProgram* program = FontProgram::standIn(baseName);
  return program ? program->metrics() : PDFontMetrics();
}

// The characters behind the codes of a font, from its /ToUnicode.
class CharacterMap : public QPDFObjectHandle::ParserCallbacks {
 public:
  // Without a stream the map stays empty, and find() answers null for each code, so that the fonts
  // fall back on their encoding.
  explicit CharacterMap(QPDFObjectHandle stream) {
    if (!stream.isStream()) return;
    try {
      stream.parseAsContents(this);
    } catch (const std::exception&) {  // what was read so far will do
    }
  }
  const std::u16string* find(uint32_t code) const {
    auto found = characters_.find(code);
    return found == characters_.end() ? nullptr : &found->second;
  }

 private:
  // Operands gather until an operator comes, and every operator clears them. So the count in "2
  // beginbfchar" is gone by the time "endbfchar" takes the pairs.
  void handleObject(QPDFObjectHandle object) override {
    if (!object.isOperator()) return operands_.push_back(object);
    const std::string name = object.getOperatorValue();
    if (name == "endbfchar") {
      for (size_t i = 0; i + 1 < operands_.size(); i += 2) add(codeOf(operands_[i]), unitsOf(operands_[i + 1]), 0);
    } else if (name == "endbfrange") {
      for (size_t i = 0; i + 2 < operands_.size(); i += 3) addRange(operands_[i], operands_[i + 1], operands_[i + 2]);
    }
    operands_.clear();
  }
  void handleEOF() override {}

  void addRange(QPDFObjectHandle first, QPDFObjectHandle last, QPDFObjectHandle target) {
    const uint32_t begin = codeOf(first), end = std::min(codeOf(last), 0xFFFFu);  // no font here has longer codes
    // With <41> <43> <0061> the codes 0x41 to 0x43 become a, b and c; an array gives each code a
    // text of its own instead. The counter runs on over all ranges of the map, so many overlapping
    // ones are stopped as well.
    for (uint32_t code = begin; code <= end && codesTold_ < kMostCodes; ++code, ++codesTold_) {
      if (!target.isArray())
        add(code, unitsOf(target), code - begin);
      else if (int(code - begin) < target.getArrayNItems())
        add(code, unitsOf(target.getArrayItem(int(code - begin))), 0);
    }
  }
  void add(uint32_t code, std::u16string units, uint32_t offset) {
    // A target that is no string, or an empty one, leaves the code as it was; otherwise the later
    // entry wins.
    if (units.empty()) return;
    // Only the last unit counts up, so a target of several characters keeps its beginning.
    units.back() = char16_t(units.back() + offset);
    characters_[code] = std::move(units);
  }
  // Reads the bytes with the highest first: <20AC> is 0x20AC. The length of the code is not kept,
  // so <41> and <0041> are the same.
  static uint32_t codeOf(QPDFObjectHandle string) {
    uint32_t code = 0;
    if (string.isString())
      for (unsigned char byte : string.getStringValue()) code = code << 8 | byte;
    return code;
  }
  static std::u16string unitsOf(QPDFObjectHandle string) {
    return string.isString() ? decoded(string.getStringValue(), "UTF-16BE") : std::u16string();
  }

  std::vector<QPDFObjectHandle> operands_;
  std::map<uint32_t, std::u16string> characters_;
  int codesTold_ = 0;  // in ranges
};

// --- Fonts of one byte a character -------------------------------------------------------------------

class SimpleFont : public Font {
 public:
  explicit SimpleFont(QPDFObjectHandle dictionary) : Font(dictionary) {
    // The encoding has to come before the widths: without a /Widths list, these are looked up by
    // the characters it has set.
    readEncoding(dictionary.getKey("/Encoding"));
    QPDFObjectHandle descriptor = dictionary.getKey("/FontDescriptor");
    readDescriptor(descriptor);
    readWidths(descriptor);
  }

  double width(std::string_view bytes) const override {
    double sum = 0;
    for (unsigned char byte : bytes) sum += widths_[byte];
    return sum;
  }
  std::u16string text(std::string_view bytes) const override {
    std::u16string units;
    for (unsigned char byte : bytes) {
      // /ToUnicode goes first, as it can also give several characters for one code, such as the
      // letters of a ligature. A code that neither source knows adds nothing.
      if (const std::u16string* mapped = map_.find(byte))
        units += *mapped;
      else if (characters_[byte])
        units += characters_[byte];
    }
    return units;
  }
  int32_t encodingIndex() const override {
    return base_ == "WinAnsiEncoding" ? 2 : base_ == "MacRomanEncoding" ? 0 : -1;
  }
  int32_t script() const override { return isPictures() ? -1 : 0; }

 private:
  bool isPictures() const { return baseName() == "Symbol" || baseName() == "ZapfDingbats"; }

  void readEncoding(QPDFObjectHandle encoding) {
    // encodingName() is empty when /Encoding is a dictionary, so the name of the base comes from
    // inside it.
    base_ = encoding.isDictionary() ? nameEntry(encoding, "/BaseEncoding") : encodingName();
    const HSEncoding known = base_ == "WinAnsiEncoding"    ? "CP1252"
                             : base_ == "MacRomanEncoding" ? "MACINTOSH"
                                                           : kPDFDocEncoding;
    // Codes below 0x20 get a character only from /Differences. Zero stands for no character, and
    // whatever does not decode to exactly one valid unit stays that way.
    for (int code = 0x20; code < 0x100; ++code) {
      const char byte = char(code);
      const std::u16string character = decoded({&byte, 1}, known);
      if (character.size() == 1 && character[0] != 0xFFFD) characters_[size_t(code)] = character[0];
    }
    QPDFObjectHandle differences = encoding.isDictionary() ? encoding.getKey("/Differences") : encoding;
    if (!differences.isArray()) return;
    long long code = 0;
    for (QPDFObjectHandle& item : differences.getArrayAsVector()) {
      // A number sets the code and each name moves it on by one: in [39 /quotesingle /a] the
      // second name belongs to 40. A name that nobody knows stores 0 and so takes away the
      // character of the base encoding.
      if (item.isInteger()) code = item.getIntValue();
      if (!item.isName()) continue;
      if (code >= 0 && code < 256) characters_[size_t(code)] = characterOfGlyph(item.getName().substr(1));
      ++code;
    }
  }

  void readWidths(QPDFObjectHandle descriptor) {
    QPDFObjectHandle list = dictionary_.getKey("/Widths");
    // Held within 0 and 256 before it becomes an int, so that the index below cannot overflow. At
    // 256 no code reaches the list, and all get the missing width.
    const int first = int(std::clamp(numberEntry(dictionary_, "/FirstChar", 0), 0.0, 256.0));
    const double missing = numberEntry(descriptor, "/MissingWidth", 0);
    // Fonts made of drawings have a measure of their own.
    QPDFObjectHandle matrix = dictionary_.getKey("/FontMatrix");
    // A matrix that begins with 0.01 gives a unit of 10, so a told width of 60 becomes 600
    // thousandths. The usual 0.001 gives 1.
    const double unit = matrix.isArray() && matrix.getArrayNItems() == 6 && matrix.getArrayItem(0).isNumber()
                            ? numberOf(matrix.getArrayItem(0)) * 1000
                            : 1;
    for (int code = 0; code < 256; ++code) {
      double& width = widths_[size_t(code)];
      if (!list.isArray()) {
        width = characters_[size_t(code)] ? usualWidth(characters_[size_t(code)]) : 0;
        continue;
      }
      const int index = code - first;
      // Outside the list the descriptor takes the place of the entry. It is no number, so the line
      // below chooses the missing width.
      QPDFObjectHandle told = index >= 0 && index < list.getArrayNItems() ? list.getArrayItem(index) : descriptor;
      width = told.isNumber() ? numberOf(told) * unit : missing;
    }
  }

  double widthOfCharacter(char16_t character) const override {
    const auto code = std::ranges::find(characters_, character);
    return code == characters_.end() ? usualWidth(character) : widths_[size_t(code - characters_.begin())];
  }

  std::string base_;
  // By code; 0 where the code has no character.
  std::array<char16_t, 256> characters_{};
  std::array<double, 256> widths_{};
  CharacterMap map_{dictionary_.getKey("/ToUnicode")};
};

// --- Fonts of two bytes a character ------------------------------------------------------------------

// Answers the glyph by which a character map shows a space; the others of ASCII follow it. All collections begin with
// letters of their own widths; these maps take others, half as wide as an ideograph.
uint16_t glyphOfSpace(std::string_view map) {
  // The names end before the letter for the writing direction, so that -H and -V both match. The
  // hyphen matters: "90ms-RKSJ-H" gives 231, but "90msp-RKSJ-H" is none of these and gives 1.
  constexpr std::pair<std::string_view, uint16_t> kHalfWidthMaps[] = {
      {"UniJIS-UCS2-HW-", 231}, {"90ms-RKSJ-", 231}, {"Add-RKSJ-", 231},  {"Ext-RKSJ-", 231},  {"EUC-", 231},
      {"GB-EUC-", 813},         {"GBK-EUC-", 813},   {"ETen-B5-", 13648}, {"CNS-EUC-", 13648}, {"KSC-EUC-", 8094},
      {"KSCms-UHC-HW-", 8094},
  };
  for (const auto& [start, glyph] : kHalfWidthMaps)
    if (map.starts_with(start)) return glyph;
  return 1;
}

// The codes are of one of three kinds, settled in the constructor: UTF-16 units, glyph numbers, or
// bytes of an older encoding that are decoded before anything else.
class CompositeFont : public Font {
 public:
  explicit CompositeFont(QPDFObjectHandle dictionary) : Font(dictionary) {
    QPDFObjectHandle descendants = dictionary.getKey("/DescendantFonts");
    QPDFObjectHandle descendant = descendants.isArray() && descendants.getArrayNItems() > 0
                                      ? descendants.getArrayItem(0)
                                      : QPDFObjectHandle::newDictionary();
    // An empty dictionary takes the place of a broken descendant, so the steps below find nothing
    // and leave the defaults.
    if (!descendant.isDictionary()) descendant = QPDFObjectHandle::newDictionary();
    readDescriptor(descendant.getKey("/FontDescriptor"));
    QPDFObjectHandle system = descendant.getKey("/CIDSystemInfo");
    QPDFObjectHandle ordering = system.isDictionary() ? system.getKey("/Ordering") : system;
    if (ordering.isString()) ordering_ = ordering.getStringValue();
    const auto isEncodedIn = [this](const char* part) { return encodingName().find(part) != std::string::npos; };
    isUnicode_ = isEncodedIn("UCS2") || isEncodedIn("UTF16");
    space_ = glyphOfSpace(encodingName());
    // script() reads ordering_ and isUnicode_, so both have to be set by now. Only the four known
    // collections pass; a font with "90ms-RKSJ-H" and "Japan1" is decoded by the encoding of its
    // script, while Identity codes stay glyph numbers.
    if (!isUnicode_ && !encodingName().empty() && !isEncodedIn("Identity") && script() > 0)
      hostEncoding_ = encodingOfScript(script());
    usual_ = numberEntry(descendant, "/DW", 1000);
    readWidths(descendant.getKey("/W"));
  }

  double width(std::string_view bytes) const override {
    // Such text mixes characters of one and two bytes, so it is decoded first and then measured by
    // character. The class has to be named, because the width() here hides the one for Unicode
    // text.
    if (hostEncoding_) return Font::width(decoded(bytes, hostEncoding_));
    double sum = 0;
    // Takes whole pairs only; a single byte at the end is left out.
    for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
      const uint16_t code = codeAt(bytes, i);
      sum += isUnicode_ ? widthOfCharacter(char16_t(code)) : widthOfGlyph(code);
    }
    return sum;
  }
  std::u16string text(std::string_view bytes) const override {
    if (hostEncoding_) return decoded(bytes, hostEncoding_);
    std::u16string units;
    for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
      const uint16_t code = codeAt(bytes, i);
      // Without an entry in /ToUnicode, a code is text only if it is Unicode itself. A glyph
      // number tells no character and is left out.
      if (const std::u16string* mapped = map_.find(code))
        units += *mapped;
      else if (isUnicode_)
        units += char16_t(code);
    }
    return units;
  }
  HSAtom collection() const override { return ordering_.empty() ? kNoAtom : atomOfStranger(ordering_); }
  int32_t script() const override {
    // The encoding decides before the collection does, so a Unicode font answers 32 even when its
    // ordering is "Japan1".
    if (isUnicode_) return 32;
    const std::pair<const char*, int32_t> scripts[] = {{"Japan1", 1}, {"CNS1", 2}, {"Korea1", 3}, {"GB1", 25}};
    for (const auto& [name, script] : scripts)
      if (ordering_ == name) return script;
    return -1;
  }

 private:
  static uint16_t codeAt(std::string_view bytes, size_t i) {
    // The bytes are made unsigned first; otherwise one from 0x80 up would be negative and spoil
    // the other half. 0x82 and 0xA0 give 0x82A0.
    return uint16_t(uint8_t(bytes[i]) << 8 | uint8_t(bytes[i + 1]));
  }
  double widthOfGlyph(uint16_t glyph) const {
    auto found = widths_.find(glyph);
    return found == widths_.end() ? usual_ : found->second;
  }
  // Letters that are not in ASCII, and half-width forms, take half the room of an ideograph.
  double widthOfCharacter(char16_t character) const override {
    // With the space at glyph 231, "A" is 33 further on, at 264. So the widths that /W tells for
    // glyphs also serve for Unicode codes.
    if (character >= u' ' && character <= u'~') return widthOfGlyph(uint16_t(space_ + character - u' '));
    const bool isNarrow = character < 0x0100 || (character >= 0xFF61 && character <= 0xFFDC);
    return isNarrow ? usual_ / 2 : usual_;
  }

  void readWidths(QPDFObjectHandle list) {
    if (!list.isArray()) return;
    const std::vector<QPDFObjectHandle> items = list.getArrayAsVector();
    int codesTold = 0;
    // The list mixes two forms: [1 [500 600] 10 20 250] gives 500 to glyph 1, 600 to glyph 2 and
    // 250 to the glyphs 10 to 20. Each turn therefore moves on by two or three items. At the first
    // item that fits neither form reading ends, and what was read before stays.
    for (size_t i = 0; i + 1 < items.size();) {
      QPDFObjectHandle first = items[i], second = items[i + 1];
      if (!first.isInteger()) return;
      int code = int(std::clamp(first.getIntValue(), 0LL, 0xFFFFLL));
      if (second.isArray()) {
        for (QPDFObjectHandle& width : second.getArrayAsVector())
          if (width.isNumber()) widths_[uint16_t(code++)] = numberOf(width);
        i += 2;
      } else {
        if (i + 2 >= items.size() || !second.isInteger()) return;
        QPDFObjectHandle width = items[i + 2];
        const int last = int(std::clamp(second.getIntValue(), 0LL, 0xFFFFLL));
        // Counts over all ranges of the list together, so repeated ones cannot hold up the loading
        // of a font.
        for (; width.isNumber() && code <= last && codesTold < kMostCodes; ++code, ++codesTold)
          widths_[uint16_t(code)] = numberOf(width);
        i += 3;
      }
    }
  }

  std::string ordering_;
  bool isUnicode_ = false;
  uint16_t space_ = 1;
  HSEncoding hostEncoding_ = nullptr;  // of fonts whose codes are bytes of an older encoding
  double usual_ = 1000;
  std::unordered_map<uint16_t, double> widths_;
  CharacterMap map_{dictionary_.getKey("/ToUnicode")};
};

// --- For the table -----------------------------------------------------------------------------------

MoxObj dictionaryOf(PDFont font) { return {font.index, font.generation}; }

// The caller gets a share of its own and can keep the font for as long as it needs it.
std::shared_ptr<const Font> sharedFont(PDFont font) {
  ObjectStore& store = ObjectStore::of(dictionaryOf(font));
  if (store.document()) return store.document()->part<Fonts>().of(dictionaryOf(font));
  raise(kErrorBadParameter, "this font belongs to no document");
}
// The reference stays good after the temporary pointer is gone, because the Fonts of the document
// holds a share too.
const Font& fontOf(PDFont font) { return *sharedFont(font); }

PDFont fontFromObject(MoxObj object) {
  QPDFObjectHandle dictionary = objectIfAny(object);
  if (!dictionary.isInitialized() || !dictionary.isDictionary()) return {};
  // Either sign is enough, so a dictionary that lacks /Type still passes if it names a /BaseFont.
  // Everything else becomes an empty PDFont.
  const bool isFont =
      dictionary.getKey("/Type").isNameAndEquals("/Font") || !nameEntry(dictionary, "/BaseFont").empty();
  return isFont ? PDFont{object.index, object.generation} : PDFont();
}

// 556 thousandths at size 12 are 6.672.
HSFixed scaled(double thousandths, HSFixed size) { return toFixed(thousandths / 1000 * toDouble(size)); }

// A measuring object for callers that know only its table of procedures. It holds a share of the
// font, and its widths are for size 1: 556 thousandths come out as 0.556.
struct Widths : PDWidth {
  static PDWidth* of(std::shared_ptr<const Font> font) {
    static const Procedures procedures = {
        nullptr,
        [](PDWidth* self, const char* bytes, int32_t length) {
          return scaled(static_cast<Widths*>(self)->font->width({bytes, size_t(length)}), kFixedOne);
        },
        {},
        [](PDWidth* self) { delete static_cast<Widths*>(self); }};
    // Belongs to the caller from here on; the last procedure in the table deletes it.
    auto* widths = new Widths;
    widths->procedures = &procedures;
    widths->font = std::move(font);
    return widths;
  }
  std::shared_ptr<const Font> font;
};

int32_t textToUnicode(PDFont font, const char* bytes, int32_t length, uint8_t* units, int32_t size) {
  const std::u16string text = fontOf(font).text({bytes, size_t(length)});
  const int32_t needed = int32_t(text.size()) * 2;
  // Nothing is written when the room is too small. The answer is then the size needed, made
  // negative: two units with room for 3 bytes give -4, so a caller can ask with size 0 first.
  if (needed > size) return -needed;
  for (char16_t unit : text) {
    *units++ = uint8_t(unit >> 8);
    *units++ = uint8_t(unit);
  }
  return needed;
}

}  // namespace

// Runs before the members of the derived classes are made, whose character maps are read from
// dictionary_.
Font::Font(QPDFObjectHandle dictionary)
    : dictionary_(dictionary),
      baseName_(nameEntry(dictionary, "/BaseFont")),
      encodingName_(nameEntry(dictionary, "/Encoding")) {}

// Goes through the virtual widthOfCharacter(), so each kind of font measures Unicode text by its
// own widths.
double Font::width(std::u16string_view text) const {
  double sum = 0;
  for (char16_t unit : text) sum += widthOfCharacter(unit);
  return sum;
}

double Font::usualWidth(char32_t character) const {
  const FontProgram* program = FontProgram::standIn(baseName_);
  const double width = program ? program->width(character) : -1;
  return width < 0 ? kUnknownWidth : width;
}

void Font::readDescriptor(QPDFObjectHandle descriptor) {
  // Begins with the usual measures, so that each entry the descriptor lacks, or tells wrongly,
  // keeps a sensible value.
  metrics_ = usualMetrics(baseName_);
  if (!descriptor.isDictionary()) return;
  const std::pair<const char*, int16_t*> numbers[] = {{"/Ascent", &metrics_.ascent},
                                                      {"/Descent", &metrics_.descent},
                                                      {"/XHeight", &metrics_.xHeight},
                                                      {"/CapHeight", &metrics_.capHeight},
                                                      {"/StemV", &metrics_.stemWidth}};
  // Held within 16 bits first, as converting a larger double would be undefined.
  for (const auto& [key, value] : numbers)
    *value = int16_t(std::clamp(numberEntry(descriptor, key, *value), -32768.0, 32767.0));
  if (metrics_.descent > 0) metrics_.descent = int16_t(-metrics_.descent);  // some files tell how deep
  QPDFObjectHandle box = descriptor.getKey("/FontBBox");
  if (!box.isArray() || box.getArrayNItems() != 4) return;
  HSFixed* const sides[] = {&metrics_.boxLeft, &metrics_.boxBottom, &metrics_.boxRight, &metrics_.boxTop};
  // Collected here first, so that a box with one bad entry changes none of the four sides.
  double told[4];
  for (int i = 0; i < 4; ++i) {
    if (!box.getArrayItem(i).isNumber()) return;
    told[i] = numberOf(box.getArrayItem(i));
  }
  // Many files write [0 0 0 0]; the usual box then stays.
  if (told[1] >= told[3]) return;  // nothing told
  for (int i = 0; i < 4; ++i) *sides[i] = toFixed(told[i]);
}

std::shared_ptr<const Font> Fonts::of(MoxObj dictionary) {
  std::shared_ptr<const Font>& font = fonts_[dictionary];
  // The entry is there before the object is checked. If that fails it stays empty, and the next
  // call tries again instead of answering null.
  if (font) return font;
  QPDFObjectHandle object = objectOf(dictionary);
  if (!object.isDictionary()) raise(kErrorBadParameter, "this is no font");
  // Every other subtype, also an unknown one, is read with one byte for each character.
  if (nameEntry(object, "/Subtype") == "Type0")
    font = std::make_shared<const CompositeFont>(object);
  else
    font = std::make_shared<const SimpleFont>(object);
  return font;
}

void provideFonts() {
  HostTable& model = *gPDModelHFT;
  model.provide<PDModel::fontFromObject, &fontFromObject>();
  model.provide<PDModel::fontObject, &dictionaryOf>();
  // Cuts the name to fit and always ends it with a zero: "Arial" with size 4 gives "Ari". With no
  // room at all the buffer stays untouched.
  model.provide<PDModel::fontBaseName, [](PDFont font, char* buffer, int32_t size) {
    if (size <= 0) return;
    const std::string& name = fontOf(font).baseName();
    buffer[name.copy(buffer, size_t(size) - 1)] = 0;
  }>();
  // Read straight from the dictionary, so asking for the subtype does not build the font.
  model.provide<PDModel::fontSubtype,
                [](PDFont font) { return atomOfStranger(nameEntry(objectOf(dictionaryOf(font)), "/Subtype")); }>();
  model.provide<PDModel::fontMetrics, [](PDFont font, PDFontMetrics* metrics, int32_t size) {
    // Copies no more than the caller has room for, so one that knows a shorter structure gets its
    // beginning. A negative size counts as 0.
    std::memcpy(metrics, &fontOf(font).metrics(), std::min(size_t(std::max(size, 0)), sizeof *metrics));
  }>();
  model.provide<PDModel::fontCollection, [](PDFont font) { return fontOf(font).collection(); }>();
  model.provide<PDModel::fontScript, [](PDFont font) { return fontOf(font).script(); }>();
  model.provide<PDModel::fontEncodingIndex, [](PDFont font) { return fontOf(font).encodingIndex(); }>();

  model.provide<PDModel::fontWidths, [](PDFont font) { return Widths::of(sharedFont(font)); }>();
  model.provide<PDModel::fontTextToUnicode, &textToUnicode>();
}

}  // namespace viewer
