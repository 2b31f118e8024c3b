/*
 * Carries styled runs between RichText and the cabinets that callers hand over. runsOf() and
 * styleOf() read cabinets, and putRuns() and putStyle() write them. A property that is not set
 * stays empty on the way in and is left out on the way out; that lets fillFrom() add defaults
 * later without touching what a run says itself. The helpers at the top accept values of several
 * kinds and treat unusable ones as not set.
 */
#include "host/text/RichText.h"

#include <algorithm>

#include "host/api/Core.h"
#include "host/api/HavrTextServices.h"
#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"

namespace viewer {
namespace {

template <class Value>
void fill(std::optional<Value>& value, const std::optional<Value>& fallback) {
  if (!value) value = fallback;
}

bool isSameColor(const std::optional<PDColorValue>& a, const std::optional<PDColorValue>& b) {
  // Two colours that are not set are equal; a set one never equals one that is not.
  if (!a || !b) return a.has_value() == b.has_value();
  // The whole array counts, also components that the colour space has no use for.
  return a->space == b->space && std::ranges::equal(a->value, b->value);
}

// Names stay for good, and the texts of strangers may name any number of fonts: only so many new ones are taken.
HSAtom atomOfFamily(const std::string& family) {
  constexpr size_t kLongest = 255;
  static int room = 4096;
  // Known names are answered first, so they use up no room, whatever their length.
  if (HSAtom known; Core::existingAtom(family.c_str(), &known)) return known;
  // putStyle() leaves out a family that gets no atom.
  if (family.size() > kLongest || room == 0) return kNoAtom;
  --room;
  return atom(family);
}

// --- Values, in whatever kind a caller has put them ---------------------------------------------------

std::optional<double> numberIn(const HSCabinetRec& cabinet, std::string_view key) {
  // A size of 12 may come as any of these three kinds, and each gives 12.0.
  if (const auto* value = cabinet.get<double>(key)) return *value;
  if (const auto* value = cabinet.get<int32_t>(key)) return *value;
  if (const auto* value = cabinet.get<uint32_t>(key)) return *value;
  return std::nullopt;
}

// Takes an atom or a text. A zero atom, kNoAtom and an empty text count as not set, so that a
// default can still fill the property.
std::optional<std::string> wordIn(const HSCabinetRec& cabinet, std::string_view key) {
  if (const auto* value = cabinet.get<AtomValue>(key))
    return value->atom == 0 || value->atom == kNoAtom ? std::nullopt
                                                      : std::optional<std::string>(atomText(value->atom));
  const std::optional<std::u16string> text = cabinet.textOrString(key);
  return text && !text->empty() ? std::optional(toUTF8(*text)) : std::nullopt;
}

// A stored false is an answer of its own: it keeps fillFrom() from putting in a default of true.
std::optional<bool> flagIn(const HSCabinetRec& cabinet, std::string_view key) {
  if (const auto* value = cabinet.get<bool>(key)) return *value;
  return std::nullopt;
}

// Entry "0" names the colour space, and "1" to "4" hold the components. Without a name there is no
// colour; an unknown name counts as gray, and missing components are 0. So "RGB" with only "1" set
// to 1 is pure red.
std::optional<PDColorValue> colorIn(const HSCabinetRec& cabinet, std::string_view key) {
  const HSCabinet color = cabinet.cabinet(key);
  const std::optional<std::string> space = color ? wordIn(*color, "0") : std::nullopt;
  if (!space) return std::nullopt;
  PDColorValue result{*space == "RGB"    ? kColorRGB
                      : *space == "CMYK" ? kColorCMYK
                      : *space == "T"    ? kColorNone
                                         : kColorGray,
                      {}};
  for (int i = 0; i < 4; ++i) result.value[i] = toFixed(numberIn(*color, std::to_string(i + 1)).value_or(0));
  return result;
}

// Editors name the sides of a style sheet: "cssLeft".
std::string alignmentWord(std::string word) {
  // "css" alone stays as it is, since nothing would be left after the cut.
  if (!word.starts_with("css") || word.size() < 4) return word;
  word.erase(0, 3);
  // Sets the bit that makes a capital small: "cssLeft" is "Left" by now and becomes "left".
  word[0] = char(word[0] | 0x20);
  return word;
}

// The reverse of colorIn(). It writes only the components that the space has: three for RGB, four
// for CMYK, one for gray and none for "T".
OwnedCabinet cabinetOfColor(const PDColorValue& color) {
  const auto [name, count] = color.space == kColorRGB    ? std::pair("RGB", 3)
                             : color.space == kColorCMYK ? std::pair("CMYK", 4)
                             : color.space == kColorNone ? std::pair("T", 0)
                                                         : std::pair("G", 1);
  OwnedCabinet cabinet = newCabinet();
  cabinet->put("0", OwnedText(newText(name)));
  for (int i = 0; i < count; ++i) cabinet->put(std::to_string(i + 1).c_str(), toDouble(color.value[i]));
  return cabinet;
}

}  // namespace

// A new property of RunStyle must be added to this list, or styles that differ only in it pass for
// equal. The colour stands apart because isSameColor() compares it.
bool operator==(const RunStyle& a, const RunStyle& b) {
  const auto rest = [](const RunStyle& style) {
    return std::tie(style.families, style.font, style.size, style.weight, style.fontStyle, style.stretch,
                    style.underline, style.strikethrough, style.superscript, style.subscript, style.alignment,
                    style.direction, style.lineSpacing);
  };
  return rest(a) == rest(b) && isSameColor(a.color, b.color);
}

void RunStyle::fillFrom(const RunStyle& defaults) {
  // Families and font go together. If a run names either of them, the other is not taken from the
  // defaults, where it might speak of a different font.
  if (families.empty() && !font) {
    families = defaults.families;
    font = defaults.font;
  }
  fill(size, defaults.size);
  fill(weight, defaults.weight);
  fill(fontStyle, defaults.fontStyle);
  fill(stretch, defaults.stretch);
  fill(color, defaults.color);
  fill(underline, defaults.underline);
  fill(strikethrough, defaults.strikethrough);
  fill(superscript, defaults.superscript);
  fill(subscript, defaults.subscript);
  fill(alignment, defaults.alignment);
  fill(direction, defaults.direction);
  fill(lineSpacing, defaults.lineSpacing);
}

RunStyle styleOf(HSCabinet cabinet) {
  RunStyle style;
  if (!cabinet) return style;
  if (const HSCabinet families = cabinet->cabinet("fontFamily"))
    for (const auto& [key, value] : families->entries())
      if (std::optional<std::string> family = wordIn(*families, key)) style.families.push_back(*std::move(family));
  style.font = wordIn(*cabinet, "textFont");
  style.size = numberIn(*cabinet, "textSize");
  // Zero and less count as not set, and the upper limit keeps the value within an int32_t: 1200
  // becomes 1000.
  if (const std::optional<double> weight = numberIn(*cabinet, "fontWeight"))
    if (*weight > 0) style.weight = int32_t(std::min(*weight, 1000.0));
  style.fontStyle = wordIn(*cabinet, "fontStyle");
  style.stretch = wordIn(*cabinet, "fontStretch");
  style.color = colorIn(*cabinet, "textColor");
  style.underline = flagIn(*cabinet, "underline");
  style.strikethrough = flagIn(*cabinet, "strikethrough");
  style.superscript = flagIn(*cabinet, "superscript");
  style.subscript = flagIn(*cabinet, "subscript");
  if (std::optional<std::string> word = wordIn(*cabinet, "alignment")) style.alignment = alignmentWord(*word);
  style.direction = wordIn(*cabinet, "paradir");
  style.lineSpacing = numberIn(*cabinet, "linespacing");
  return style;
}

// The record has no way to say that a value is absent. So zero sizes, false flags, an empty font
// and alignments other than 1 and 2 leave their property empty, for defaults to fill. The colour
// is taken over in every case.
RunStyle styleOf(const ATSTextAttributesRec& attributes) {
  RunStyle style;
  if (attributes.font && !unitsOf(attributes.font).empty()) style.font = utf8Of(attributes.font);
  if (attributes.size > 0) style.size = toDouble(attributes.size);
  if (attributes.bold) style.weight = 700;
  if (attributes.italic) style.fontStyle = "italic";
  style.color = attributes.color;
  if (attributes.alignment == 1) style.alignment = "center";
  if (attributes.alignment == 2) style.alignment = "right";
  if (attributes.lineSpacing > 0) style.lineSpacing = toDouble(attributes.lineSpacing);
  return style;
}

RichText runsOf(HSCabinet cabinet) {
  RichText text;
  if (!cabinet) return text;
  for (const auto& [key, value] : cabinet->entries()) {
    const HSCabinet run = cabinet->cabinet(key);
    // Entries that are no cabinets are passed over, and a null cabinet gives no runs.
    if (!run) continue;
    text.push_back({run->textOrString("text").value_or(u""), styleOf(run), run->valueOr("endParagraph", false)});
  }
  return text;
}

void putStyle(HSCabinetRec& cabinet, const RunStyle& style) {
  const auto put = [&cabinet]<class Value>(const char* key, const std::optional<Value>& value) {
    if (value) cabinet.put(key, *value);
  };
  const auto putWord = [&cabinet](const char* key, const std::optional<std::string>& word) {
    if (word) cabinet.put(key, AtomValue{atom(*word)});
  };
  if (!style.families.empty()) {
    OwnedCabinet families = newCabinet();
    for (const std::string& family : style.families)
      if (const HSAtom name = atomOfFamily(family); name != kNoAtom) families->put(nullptr, AtomValue{name});
    // When no family got an atom, the key is left out altogether, and a later reader finds the
    // families not set.
    if (!families->entries().empty()) cabinet.put("fontFamily", std::move(families));
  }
  putWord("textFont", style.font);
  put("textSize", style.size);
  put("fontWeight", style.weight);
  putWord("fontStyle", style.fontStyle);
  putWord("fontStretch", style.stretch);
  if (style.color) cabinet.put("textColor", cabinetOfColor(*style.color));
  put("underline", style.underline);
  put("strikethrough", style.strikethrough);
  put("superscript", style.superscript);
  put("subscript", style.subscript);
  putWord("alignment", style.alignment);
  putWord("paradir", style.direction);
  put("linespacing", style.lineSpacing);
}

// Adds to what the cabinet already holds; it does not clear it first.
void putRuns(HSCabinetRec& cabinet, const RichText& text) {
  for (const RichRun& run : text) {
    OwnedCabinet entry = newCabinet();
    entry->put("text", OwnedText(newText(run.text)));
    putStyle(*entry, run.style);
    // Written only when true, as runsOf() reads a missing entry as false.
    if (run.endsParagraph) entry->put("endParagraph", true);
    cabinet.put(nullptr, std::move(entry));
  }
}

OwnedCabinet cabinetOf(const RichText& text) {
  OwnedCabinet cabinet = newCabinet();
  putRuns(*cabinet, text);
  return cabinet;
}

std::u16string plainText(const RichText& text) {
  std::u16string plain;
  for (const RichRun& run : text) {
    plain += run.text;
    // Adds the line end that a paragraph lacks, but none after the last run: "a" and "b" give
    // "a\rb", whether or not the first already ends with "\r". Addresses are compared, so an
    // earlier run with the same content is not taken for the last.
    if (run.endsParagraph && !run.text.ends_with(u'\r') && &run != &text.back()) plain += u'\r';
  }
  return plain;
}

}  // namespace viewer
