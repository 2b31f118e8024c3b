// The language that the viewer speaks, from the user's locale.
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "host/api/HavrView.h"
#include "host/core/Encodings.h"
#include "host/core/cabinets/Preferences.h"

namespace viewer {
namespace {

// Longer names must stand before their beginnings: "zh_TW.UTF-8" would otherwise match "zh" and
// give CHS.
constexpr struct {
  const char* locale;  // how its name begins; the first that fits counts
  const char* code;
} kLanguages[] = {{"zh_TW", "CHT"}, {"zh_HK", "CHT"}, {"zh", "CHS"}, {"ja", "JPN"}, {"ko", "KOR"}, {"da", "DAN"},
                  {"de", "DEU"},    {"es", "ESP"},    {"fi", "SUO"}, {"fr", "FRA"}, {"it", "ITA"}, {"nb", "NOR"},
                  {"nl", "NLD"},    {"no", "NOR"},    {"pt", "PTB"}, {"sv", "SVE"}};

// A variable that is set but empty counts as unset, and the next one is asked.
std::string localeName() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* name = std::getenv(variable); name && *name) return name;
  return "";
}

// Turns "de_DE.UTF-8" into "de-DE". Answers false, with the record untouched, when the locale
// names no language or the name and its zero byte do not fit.
bool acceptedLanguage(HVAcceptedLanguage* language) {
  std::string name = localeName();
  // Without a "." or "@" the search answers npos, and the minimum keeps the whole name.
  name.resize(std::min(name.find_first_of(".@"), name.size()));
  if (name.empty() || name == "C" || name == "POSIX" || name.size() >= sizeof language->language) return false;
  for (char& character : name)
    if (character == '_') character = '-';
  std::strcpy(language->language, name.c_str());
  return true;
}

}  // namespace

// Worked out once, at the first call: the pointer stays valid, and a changed preference counts
// from the next start. A preference of 0x444555 gives "DEU"; 0 leaves the choice to the locale.
const char* languageCode() {
  static const std::string code = [] {
    // Three letters in the low bytes, where somebody wants another language than the desktop's.
    if (const int32_t chosen = preferenceOr<int32_t>("HVPrivate", "UnixLanguageStartup", 0))
      return std::string{char(chosen >> 16), char(chosen >> 8), char(chosen)};
    const std::string locale = localeName();
    for (const auto& language : kLanguages)
      if (locale.starts_with(language.locale)) return std::string(language.code);
    // English locales end here, as do "C", an empty name and languages that are not in the table.
    return std::string("ENU");
  }();
  return code.c_str();
}

void provideLanguage() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::languageCode, &languageCode>();
  view.provide<HavrView::languageEncoding, [] { return kPlatformEncoding; }>();
  view.provide<HavrView::acceptedLanguage, &acceptedLanguage>();
  view.provide<HavrView::productName, [](HSText text) { setText(text, "Marqel Viewer"); }>();
}

}  // namespace viewer
