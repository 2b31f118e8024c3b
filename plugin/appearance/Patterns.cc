#include "plugin/appearance/Patterns.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/HFFixedRect.h"
#include "plugin/appearance/MoxStream.h"
#include "plugin/appearance/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HFPDColorValue.h"
#include "plugin/core/HostExceptions.h"

namespace {

constinit const CLazyAtom BitsPerSample_K("BitsPerSample"), Coords_K("Coords"), Domain_K("Domain"),
    Function_K("Function"), FunctionType_K("FunctionType"), Range_K("Range"), Shading_K("Shading"),
    ShadingType_K("ShadingType");

struct TilingPattern {
  std::string_view name;
  int32_t width, height;  // of the tile
  int32_t xStep, yStep;
  std::string_view content;
};
constexpr TilingPattern kTilingPatterns[] = {
    {"squiggly", 10, 12, 10, 13, "q 1 i  1 J 1 j 1 w 10 M []0 d 0 1 m 5 11 l 10 1 l S Q "},
    {"nehatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d -4 -4 m 6 6 l -2 -4 m 8 6 l -6 -4 m 4 6 l S Q "},
    {"nwhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d 6 -4 m -4 6 l 8 -4 m -2 6 l 4 -4 m -6 6 l S Q "},
    {"vhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d 1 -2 m 1 4 l S Q "},
    {"hhatch", 2, 2, 2, 2, "q 1 i  1 J 1 j 0.25 w 10 M []0 d -2 1 m 4 1 l S Q "},
};

// Writes entries of one dictionary.
class Entries {
 public:
  explicit Entries(MoxObj dictionary) : dictionary_(dictionary), document_(Mox::documentOfObject(dictionary)) {}

  void name(HSAtom key, HSAtom value) { put(key, Mox::newName(document_, false, value)); }
  void integer(HSAtom key, int32_t value) { put(key, Mox::newInteger(document_, false, value)); }
  void integers(HSAtom key, std::initializer_list<int32_t> values) {
    const MoxObj array = Mox::newArray(document_, false, int32_t(values.size()));
    for (const int32_t value : values) Mox::putElement(array, kMoxArrayEnd, Mox::newInteger(document_, false, value));
    put(key, array);
  }
  void put(HSAtom key, MoxObj value) { Mox::putEntry(dictionary_, key, value); }

 private:
  MoxObj dictionary_;
  MoxDoc document_;
};

MoxObj newTilingPattern(MoxDoc document, const TilingPattern& pattern) {
  const MoxObj stream = MoxStreamNew(document, pattern.content), dictionary = Mox::streamDictionary(stream);
  Entries entries(dictionary);
  entries.name(Type_K, Pattern_K);
  entries.integer(PatternType_K, 1);
  entries.integer(PaintType_K, 2);  // without a colour of its own
  entries.integer(TilingType_K, 3);
  entries.integer(XStep_K, pattern.xStep);
  entries.integer(YStep_K, pattern.yStep);
  entries.integers(BBox_K, {0, 0, pattern.width, pattern.height});
  const MoxObj procedures = PIMoxArrayEnsure(PIMoxDictEnsure(dictionary, Resources_K), ProcSet_K);
  Mox::putElement(procedures, 0, Mox::newName(document, false, PDF_K));
  return stream;
}

MoxObj resourceOf(MoxObj resources, HSAtom kind, HSAtom name) {
  const MoxObj dictionary = Mox::entryValue(resources, kind);
  return Mox::objectType(dictionary) == kMoxDictionary ? Mox::entryValue(dictionary, name) : MoxObj();
}

void removeResource(MoxObj resources, HSAtom kind, HSAtom name) {
  if (resourceOf(resources, kind, name)) Mox::removeEntry(Mox::entryValue(resources, kind), name);
}

HSAtom patternSpaceOver(HSAtom base) {
  return Core::atomFromText(("Pattern+" + std::string(Core::atomText(base))).c_str());
}

}  // namespace

// --- Patterns ------------------------------------------------------------------------------------------

MoxObj PatternNew(MoxObj resources, HSAtom name) {
  const auto* pattern =
      std::ranges::find(kTilingPatterns, std::string_view(Core::atomText(name)), &TilingPattern::name);
  if (pattern == std::end(kTilingPatterns)) return MoxObj();
  MoxObj stream;
  const bool isMade = guarded([&] {
    stream = newTilingPattern(Mox::documentOfObject(resources), *pattern);
    Mox::putEntry(PIMoxDictEnsure(resources, Pattern_K), name, stream);
  });
  return isMade ? stream : MoxObj();
}

MoxObj PatternGet(MoxObj resources, HSAtom name) { return resourceOf(resources, Pattern_K, name); }

MoxObj PatternGetOrNew(MoxObj resources, HSAtom name) {
  const MoxObj pattern = PatternGet(resources, name);
  return pattern ? pattern : PatternNew(resources, name);
}

void PatternDelete(MoxObj resources, HSAtom name) { removeResource(resources, Pattern_K, name); }

// --- Colour spaces ---------------------------------------------------------------------------------------

MoxObj SimplePatternColorSpaceNew(MoxObj resources, HSAtom base) {
  const MoxDoc document = Mox::documentOfObject(resources);
  const MoxObj space = Mox::newArray(document, true, 2);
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
void ColorSpaceDelete(MoxObj resources, HSAtom name) { removeResource(resources, ColorSpace_K, name); }

// --- Shades --------------------------------------------------------------------------------------------------

MoxObj SimpleAxialShadePatternNew(MoxDoc document, std::span<const PDColorValue> colors) {
  std::string samples;
  for (const PDColorValue& color : colors) {
    const HFColorBytes bytes = HFPDColorValueGetRGB(color);
    samples += {char(bytes.red), char(bytes.green), char(bytes.blue)};
  }
  const MoxObj function = MoxStreamNew(document, samples);
  Entries curve(Mox::streamDictionary(function));
  curve.integer(FunctionType_K, 0);
  curve.integers(Domain_K, {0, 1});
  curve.integers(Range_K, {0, 1, 0, 1, 0, 1});
  curve.integers(Size_K, {int32_t(colors.size())});
  curve.integer(BitsPerSample_K, 8);

  const MoxObj shading = Mox::newDictionary(document, false, 4);
  Entries axis(shading);
  axis.integer(ShadingType_K, 2);
  axis.name(ColorSpace_K, DeviceRGB_K);
  axis.integers(Coords_K, {0, 0, 0, 1000});
  axis.put(Function_K, function);

  const MoxObj pattern = Mox::newDictionary(document, true, 3);
  Entries entries(pattern);
  entries.name(Type_K, Pattern_K);
  entries.integer(PatternType_K, 2);
  entries.put(Shading_K, shading);
  return pattern;
}
