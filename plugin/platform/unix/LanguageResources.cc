#include "plugin/platform/unix/LanguageResources.h"

#include <dlfcn.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <string>
#include <string_view>

#include "host/api/HavrView.h"
#include "plugin/core/PluginIdentity.h"

namespace {

constexpr std::string_view kEnglish = "ENU";
constexpr std::string_view kLanguages[] = {"ITA", "DEU", "CHT", "CHS", "DAN", "ESP", kEnglish, "FRA",
                                           "NOR", "KOR", "JPN", "NLD", "SUO", "PTB", "SVE"};

void* gResourceModule = nullptr;

// The preference holds the three letters in its low bytes, the first one highest.
constexpr int32_t preferenceValue(std::string_view language) {
  return language[0] << 16 | language[1] << 8 | language[2];
}

// English unless one of the others is named: the value becomes part of a file name.
std::string_view chosenLanguage() {
  const int32_t preference = HavrView::integerPreference("HVPrivate", "UnixLanguageStartup", 0);
  const char* variable = std::getenv("HAVR_LANG");
  const auto* chosen = preference != 0 ? std::ranges::find(kLanguages, preference, &preferenceValue)
                                       : std::ranges::find(kLanguages, std::string_view(variable ? variable : ""));
  return chosen == std::end(kLanguages) ? kEnglish : *chosen;
}

}  // namespace

bool mdCommonInit() {
  const std::string_view language = chosenLanguage();
  void* library = nullptr;
  if (language != kEnglish) library = dlopen(("Marqel." + std::string(language)).c_str(), RTLD_NOW);
  gResourceModule = library ? library : gHandle;
  return true;
}

void* mdGetLocaleDependentResourceHandle() { return gResourceModule; }
