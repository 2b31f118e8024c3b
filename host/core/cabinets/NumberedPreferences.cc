// The viewer's oldest preferences have numbers, and each number its type.
#include <algorithm>
#include <map>

#include "host/api/HavrView.h"
#include "host/core/Errors.h"
#include "host/core/cabinets/Preferences.h"

namespace viewer {
namespace {

constexpr const char* kSection = "Numbered";
// Valid numbers run from 0 to 156. One that stands in none of the four lists below is a boolean,
// such as 1.
constexpr int32_t kCount = 157;

// The lists must stay sorted, since isOneOf() searches them by halves; the assertion below stops
// the build otherwise. No number may stand in two of them, or the order of the tests would decide
// its type.
constexpr int32_t kIntegers[] = {0,  6,  8,  11, 15, 26,  27,  29,  32,  35,  36,  38,  41,  49,  50,  52,  54,  60, 85,
                                 86, 87, 89, 90, 98, 100, 103, 106, 107, 112, 120, 129, 138, 141, 143, 144, 152, 156};
constexpr int32_t kStrings[] = {20, 33, 40, 42, 43, 44, 45, 57, 77, 91, 92, 93, 102, 110, 111, 128};
constexpr int32_t kFixedNumbers[] = {7, 21, 25, 31, 118, 119, 122, 123, 133};
constexpr int32_t kColors[] = {19, 23, 46, 114, 115, 121, 124};

bool isOneOf(auto& numbers, int32_t number) { return std::ranges::binary_search(numbers, number); }
static_assert(std::ranges::is_sorted(kIntegers) && std::ranges::is_sorted(kStrings) &&
              std::ranges::is_sorted(kFixedNumbers) && std::ranges::is_sorted(kColors));

void check(int32_t number) {
  if (number < 0 || number >= kCount) raise(kErrorBadParameter, "there is no preference of this number");
}

// Each number keeps one color in a map that is never freed, so the pointer stays valid. The next
// call for the same number overwrites what it points to.
const PDColorValue* colorOf(int32_t number, const std::string& key) {
  static auto& colors = *new std::map<int32_t, PDColorValue>;  // what callers hold
  PDColorValue& color = colors[number];
  color = {kColorRGB, {0, 0, 0, 0}};
  const auto* bytes = std::get_if<std::string>(preference(kSection, key.c_str()));
  // A color is stored as its raw bytes. A missing value, or one of another length, leaves the RGB
  // zeros set above.
  if (bytes && bytes->size() == sizeof color) std::copy(bytes->begin(), bytes->end(), reinterpret_cast<char*>(&color));
  return &color;
}

HVPreference preferenceByNumber(int32_t number) {
  check(number);
  const std::string key = std::to_string(number);
  if (isOneOf(kIntegers, number)) return {.integer = preferenceOr<int32_t>(kSection, key.c_str(), 0)};
  if (isOneOf(kFixedNumbers, number)) {
    // Opacity falls back to one, as zero would make popups invisible; the other fixed numbers
    // start at zero.
    const HSFixed fallback = number == kPopupOpacity ? kFixedOne : 0;
    return {.fixed = preferenceOr<HSFixed>(kSection, key.c_str(), fallback)};
  }
  if (isOneOf(kColors, number)) return {.color = colorOf(number, key)};
  if (isOneOf(kStrings, number)) {
    // This is the pointer that the stored value itself holds, not a copy as from
    // stringPreference().
    const auto* string = std::get_if<HeapString>(preference(kSection, key.c_str()));
    return {.string = string ? string->get() : ""};
  }
  return {.boolean = preferenceOr<bool>(kSection, key.c_str(), false)};
}

// Reads the member of the value that fits the number's type, by the same lists as the getter. A
// null color is stored as an empty string, which colorOf() then reads as RGB zeros; a null string
// becomes "".
void setPreferenceByNumber(int32_t number, HVPreference value) {
  check(number);
  const std::string key = std::to_string(number);
  const auto set = [&](CabinetValue stored) { setPreference(kSection, key.c_str(), std::move(stored)); };
  if (isOneOf(kIntegers, number))
    set(value.integer);
  else if (isOneOf(kFixedNumbers, number))
    set(value.fixed);
  else if (isOneOf(kColors, number))
    set(std::string(reinterpret_cast<const char*>(value.color), value.color ? sizeof *value.color : 0));
  else if (isOneOf(kStrings, number))
    set(HeapString(heapCopy(value.string ? value.string : "")));
  else
    set(value.boolean);
}

}  // namespace

void provideNumberedPreferences() {
  gHavrViewHFT->provide<HavrView::preferenceByNumber, &preferenceByNumber>();
  gHavrViewHFT->provide<HavrView::setPreferenceByNumber, &setPreferenceByNumber>();
}

}  // namespace viewer
