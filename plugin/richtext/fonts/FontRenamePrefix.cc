/*
 * Makes, recognises, adds and removes the seven-character prefix of renamed fonts. Adding and
 * removing go through the same entries in renameFont and differ only in the function that turns an
 * old name into a new one. That function answers kNoAtom for an entry that must stay as it is.
 */
#include "plugin/richtext/fonts/FontRenamePrefix.h"

#include <algorithm>
#include <random>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/richtext/fonts/EmbeddedFonts.h"

namespace {

constexpr std::size_t kPrefixLength = 7;

void renameEntry(MoxObj dictionary, HSAtom key, const auto& rename) {
  const MoxObj name = Mox::entryValue(dictionary, key);
  if (Mox::objectType(name) != kMoxName) return;
  if (const HSAtom renamed = rename(Mox::nameValue(name)); renamed != kNoAtom) PIMoxPutName(dictionary, key, renamed);
}

bool renameFont(MoxObj font, const auto& rename) {
  // Without a descriptor it stops before the first change, so no font is left half renamed.
  const MoxObj descriptor = SingleByteFontDescriptor(font);
  if (!descriptor) return false;
  renameEntry(font, Name_K, rename);
  renameEntry(font, BaseFont_K, rename);
  renameEntry(descriptor, FontName_K, rename);
  return true;
}

}  // namespace

std::string FontMakeRenamePrefix() {
  static std::minstd_rand random(std::random_device{}());
  std::string prefix = "AAAFMT-";
  // The number goes onto the letters in base 26, lowest digit first: 6221 has the digits 7, 5 and
  // 9 and gives "HFJFMT-". The largest, 38988, has a fourth digit of 2, which turns F into H, so
  // the letters stay within A to Z and the hyphen is never reached.
  int32_t rest = std::uniform_int_distribution(6221, 6221 + 32767)(random);
  for (char& letter : prefix) {
    if (rest == 0) break;
    letter = char(letter + rest % 26);
    rest /= 26;
  }
  return prefix;
}

bool FontWasRenamed(HSAtom name, std::string& prefix) {
  const std::string_view text = Core::atomText(name), start = text.substr(0, kPrefixLength);
  // The length is tested first because back() needs a text that is not empty.
  const bool isRenamed =
      start.size() == kPrefixLength && (start.back() == '-' || start.back() == '+') &&
      std::ranges::all_of(start.substr(0, kPrefixLength - 1), [](char c) { return 'A' <= c && c <= 'Z'; });
  if (isRenamed) prefix = start;
  return isRenamed;
}

HSAtom FontNameAddPrefix(HSAtom name, std::string_view prefix) {
  return Core::atomFromText((std::string(prefix) + Core::atomText(name)).c_str());
}

HSAtom RemovePrefix(HSAtom name, std::string_view prefix) {
  const std::string_view text = Core::atomText(name);
  return text.starts_with(prefix) ? Core::atomFromText(text.data() + prefix.size()) : kNoAtom;
}

bool AddRenamePrefixToFont(MoxObj font, std::string_view prefix) {
  return renameFont(font, [prefix](HSAtom name) { return FontNameAddPrefix(name, prefix); });
}

bool RemoveRenamePrefixFromFont(MoxObj font, std::string_view prefix) {
  return renameFont(font, [prefix](HSAtom name) { return RemovePrefix(name, prefix); });
}
