/*
 * Translates between the text of a default appearance and TextAppearance_t. Reading goes through a
 * cache that lasts as long as the program, keyed by the text's bytes in PDFDoc encoding, so a
 * repeated text is not parsed again while it is known. Writing compares with a freshly made
 * TextAppearance_t to tell what is usual, and puts the font last.
 */
#include "plugin/appearance/objects/TextAppearance.h"

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "host/api/Core.h"
#include "plugin/appearance/objects/DAParser.h"
#include "plugin/appearance/objects/PDFSyntax.h"
#include "plugin/core/HostExceptions.h"

namespace {

// DAGetString writes the spacings in this order, each with the operator beside it.
constexpr struct {
  HSFixed TextAppearance_t::*value;
  std::string_view name;
} kSpacings[] = {
    {&TextAppearance_t::charSpacing, "Tc"},       {&TextAppearance_t::wordSpacing, "Tw"},
    {&TextAppearance_t::horizontalScaling, "Tz"}, {&TextAppearance_t::leading, "TL"},
    {&TextAppearance_t::textRise, "Ts"},
};

void appendOperator(std::string& text, std::span<const HSFixed> numbers, std::string_view name) {
  for (const HSFixed number : numbers) {
    appendPDFNumber(text, number);
    text += ' ';
  }
  text.append(name).append(" ");
}

// Takes as many components as the operator needs: one for gray, three for RGB, the whole array for
// CMYK. Any other colour space writes nothing.
void appendColor(std::string& text, const PDColorValue& color, bool stroke) {
  const std::span<const HSFixed> values = color.value;
  if (color.space == kColorGray) appendOperator(text, values.first(1), stroke ? "G" : "g");
  if (color.space == kColorRGB) appendOperator(text, values.first(3), stroke ? "RG" : "rg");
  if (color.space == kColorCMYK) appendOperator(text, values, stroke ? "K" : "k");
}

}  // namespace

bool DAFromString(const CEStr& text, TextAppearance_t& appearance) {
  // A comment is asked for its font, size and colours one after another, and each of them lies in this text. That of
  // the next comment mostly says the same.
  struct Read {
    TextAppearance_t appearance;
    bool isSound = true;
  };
  constexpr std::size_t kMostKnown = 100;
  static std::map<std::string, Read> known;
  CEStr copy = text;
  std::string bytes(copy.setEncoding(EStrEncoding::pdfDoc).bytes());
  auto read = known.find(bytes);
  if (read == known.end()) {
    // Keeps the cache bounded: with 100 texts known, the next new one empties it first. The entry
    // is added after that, so `read` never points to a cleared one.
    if (known.size() == kMostKnown) known.clear();
    read = known.emplace(bytes, Read()).first;
    // The bytes may be moved only now, after they have served as the key.
    DAParser parser(std::move(bytes), DAParser::kLenient);
    // The result is kept with the entry, so a text that fails is answered from the cache too, with
    // whatever was read before the failure.
    read->second.isSound = guarded([&] { parser.parseString(read->second.appearance); });
  }
  appearance = read->second.appearance;
  return read->second.isSound;
}

std::string DAGetString(const TextAppearance_t& appearance, bool omitDefaults) {
  const TextAppearance_t usual;
  // With omitDefaults, a leading of 0 or a scaling of 100 percent is left out; without it
  // everything is written.
  const auto isWanted = [=](bool isUsual) { return !omitDefaults || !isUsual; };
  std::string text;
  if (isWanted(HFPDColorValueEqual(appearance.strokeColor, usual.strokeColor)))
    appendColor(text, appearance.strokeColor, true);
  if (isWanted(HFPDColorValueEqual(appearance.fillColor, usual.fillColor)))
    appendColor(text, appearance.fillColor, false);
  for (const auto& [value, name] : kSpacings)
    if (isWanted(appearance.*value == usual.*value)) appendOperator(text, {&(appearance.*value), 1}, name);
  if (isWanted(appearance.renderMode == usual.renderMode)) text += std::to_string(appearance.renderMode) + " Tr ";
  appendPDFName(text, Core::atomText(appearance.fontName));
  text += ' ';
  appendPDFNumber(text, appearance.fontSize);
  return text += " Tf";
}
