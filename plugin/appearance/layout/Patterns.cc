/*
 * Makes the patterns, pattern colour spaces and colour shades that appearances paint with, and
 * keeps the first two in a resource dictionary. A tiling pattern is found by its name in a fixed
 * table and stored under that same name. It carries no colour, so painting with it takes a colour
 * space from SimplePatternColorSpaceNew, which pairs Pattern with a base space. The GetOrNew
 * functions look in the resources first and build only what is absent. A shade pattern is just
 * returned, and its caller has to store it.
 */
#include "plugin/appearance/layout/Patterns.h"

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/PKStream.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HFPDColorValue.h"

namespace {

constinit const CLazyAtom PaintType_K{"PaintType"};
constinit const CLazyAtom PatternType_K{"PatternType"};
constinit const CLazyAtom Size_K{"Size"};
constinit const CLazyAtom TilingType_K{"TilingType"};
constinit const CLazyAtom XStep_K{"XStep"};
constinit const CLazyAtom YStep_K{"YStep"};

constinit const CLazyAtom BitsPerSample_K("BitsPerSample"), Coords_K("Coords"), Domain_K("Domain"),
    Function_K("Function"), FunctionType_K("FunctionType"), Range_K("Range"), Shading_K("Shading"),
    ShadingType_K("ShadingType");

struct TilingPattern {
  std::string_view name;
  int32_t width, height;  // of the tile
  int32_t xStep, yStep;
  std::string_view content;
};
// The hatch lines run well past their tile. In nehatch the outer two only touch the corners at (2,
// 0) and (0, 2), yet without them the line would look nicked where tiles meet. The step of
// squiggly is 13 for a height of 12, which leaves a gap of 1 between rows.
constexpr TilingPattern kTilingPatterns[] = {
    {"squiggly", 10, 12, 10, 13, "q 1 i  1 J 1 j 1 w 10 M []0 d 0 1 m 5 11 l 10 1 l S Q "},
    {"nehatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d -4 -4 m 6 6 l -2 -4 m 8 6 l -6 -4 m 4 6 l S Q "},
    {"nwhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d 6 -4 m -4 6 l 8 -4 m -2 6 l 4 -4 m -6 6 l S Q "},
    {"vhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d 1 -2 m 1 4 l S Q "},
    {"hhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d -2 1 m 4 1 l S Q "},
};

void putIntegers(MoxObj dictionary, HSAtom key, std::initializer_list<int32_t> numbers) {
  const MoxDoc document = Mox::documentOfObject(dictionary);
  const MoxObj array = PIMoxArrayEnsure(dictionary, key);
  for (const int32_t number : numbers) Mox::putElement(array, kMoxArrayEnd, Mox::newInteger(document, false, number));
}

MoxObj newTilingPattern(MoxDoc document, const TilingPattern& pattern) {
  // The box is in fixed numbers, while the steps below are written as plain integers.
  const HSFixedRect tile = HFFixedRectSet(0, 0, pattern.width * kFixedOne, pattern.height * kFixedOne);
  const MoxObj stream = PKCreateStreamFromString(document, pattern.content, tile);
  const MoxObj entries = Mox::streamDictionary(stream);
  PIMoxPutName(entries, Type_K, Pattern_K);
  PIMoxPutInteger(entries, PatternType_K, 1);
  PIMoxPutInteger(entries, PaintType_K, 2);  // without a colour of its own
  PIMoxPutInteger(entries, TilingType_K, 3);
  PIMoxPutInteger(entries, XStep_K, pattern.xStep);
  PIMoxPutInteger(entries, YStep_K, pattern.yStep);
  return stream;
}

// A missing kind, or an entry that is not a dictionary, gives the null object, so callers need not
// check the resources first.
MoxObj resourceOf(MoxObj resources, HSAtom kind, HSAtom name) {
  const MoxObj dictionary = Mox::entryValue(resources, kind);
  return Mox::objectType(dictionary) == kMoxDictionary ? Mox::entryValue(dictionary, name) : MoxObj();
}

void removeResource(MoxObj resources, HSAtom kind, HSAtom name) {
  // The lookup has to succeed first, which also proves that the entry of this kind is a
  // dictionary.
  if (resourceOf(resources, kind, name)) Mox::removeEntry(Mox::entryValue(resources, kind), name);
}

HSAtom patternSpaceOver(HSAtom base) {
  // A base of DeviceRGB gives the key Pattern+DeviceRGB. Looking up and storing both go through
  // here, so they agree on the key.
  return Core::atomFromText(("Pattern+" + std::string(Core::atomText(base))).c_str());
}

}  // namespace

// --- Patterns ------------------------------------------------------------------------------------------

MoxObj PatternNew(MoxObj resources, HSAtom name) {
  const auto* pattern =
      std::ranges::find(kTilingPatterns, std::string_view(Core::atomText(name)), &TilingPattern::name);
  // Names outside the table cannot be made, and the resources are then left untouched.
  if (pattern == std::end(kTilingPatterns)) return MoxObj();
  MoxObj stream;
  // A failure while building or storing gives the null object, even if the stream itself was
  // already made.
  const bool isMade = guarded([&] {
    stream = newTilingPattern(Mox::documentOfObject(resources), *pattern);
    Mox::putEntry(PIMoxDictEnsure(resources, Pattern_K), name, stream);
  });
  return isMade ? stream : MoxObj();
}

MoxObj PatternGet(MoxObj resources, HSAtom name) { return resourceOf(resources, Pattern_K, name); }

MoxObj PatternGetOrNew(MoxObj resources, HSAtom name) {
  // Whatever is stored under the name is used, without comparing it to the table.
  const MoxObj pattern = PatternGet(resources, name);
  return pattern ? pattern : PatternNew(resources, name);
}

void PatternDelete(MoxObj resources, HSAtom name) { removeResource(resources, Pattern_K, name); }

// --- Colour spaces ---------------------------------------------------------------------------------------

MoxObj SimplePatternColorSpaceNew(MoxObj resources, HSAtom base) {
  const MoxDoc document = Mox::documentOfObject(resources);
  const MoxObj space = Mox::newArray(document, true, 2);
  // The order matters: Pattern comes first, then the space in which the colour for the uncoloured
  // tiles is given.
  Mox::putElement(space, 0, Mox::newName(document, false, Pattern_K));
  Mox::putElement(space, 1, Mox::newName(document, false, base));
  Mox::putEntry(PIMoxDictEnsure(resources, ColorSpace_K), patternSpaceOver(base), space);
  return space;
}

MoxObj SimplePatternColorSpaceGetOrNew(MoxObj resources, HSAtom base) {
  const MoxObj space = ColorSpaceGet(resources, patternSpaceOver(base));
  return space ? space : SimplePatternColorSpaceNew(resources, base);
}

MoxObj ColorSpaceGet(MoxObj resources, HSAtom name) { return resourceOf(resources, ColorSpace_K, name); }

// --- Shades --------------------------------------------------------------------------------------------------

MoxObj SimpleAxialShadePatternNew(MoxDoc document, std::span<const PDColorValue> colors) {
  std::string samples;
  for (const PDColorValue& color : colors) {
    const HFColorBytes bytes = HFPDColorValueGetRGB(color);
    // Three bytes for each colour, in the order red, green, blue. Red and blue give FF 00 00 00 00
    // FF.
    samples += {char(bytes.red), char(bytes.green), char(bytes.blue)};
  }
  const MoxObj function = MoxStreamNew(document, samples), curve = Mox::streamDictionary(function);
  PIMoxPutInteger(curve, FunctionType_K, 0);
  putIntegers(curve, Domain_K, {0, 1});
  // One pair for each output, so three pairs tell the reader that a sample has three parts.
  putIntegers(curve, Range_K, {0, 1, 0, 1, 0, 1});
  // Has to match the samples above. The colours are spread evenly over 0 to 1: three of them lie
  // at 0, 0.5 and 1, and values in between are interpolated.
  putIntegers(curve, Size_K, {int32_t(colors.size())});
  PIMoxPutInteger(curve, BitsPerSample_K, 8);

  const MoxObj pattern = Mox::newDictionary(document, true, 3);
  PIMoxPutName(pattern, Type_K, Pattern_K);
  PIMoxPutInteger(pattern, PatternType_K, 2);
  const MoxObj shading = PIMoxDictEnsure(pattern, Shading_K);
  PIMoxPutInteger(shading, ShadingType_K, 2);
  PIMoxPutName(shading, ColorSpace_K, DeviceRGB_K);
  // The axis runs straight up from 0 to 1000, with the first colour at the bottom. No Extend entry
  // is written, so by PDF's defaults nothing is painted beyond either end.
  putIntegers(shading, Coords_K, {0, 0, 0, 1000});
  Mox::putEntry(shading, Function_K, function);
  return pattern;
}
