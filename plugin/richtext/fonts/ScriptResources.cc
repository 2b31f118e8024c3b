#include "plugin/richtext/fonts/ScriptResources.h"

#include <cstdlib>
#include <map>
#include <span>
#include <string_view>

#include "host/api/HSExtra.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CFontManager.h"
#include "plugin/richtext/fonts/CharacterCollections.h"
#include "plugin/richtext/fonts/ResourceFiles.h"

namespace {

constexpr std::string_view kJapaneseMaps[] = {"83pv-RKSJ-H",
                                              "90ms-RKSJ-H",
                                              "90ms-RKSJ-V",
                                              "90msp-RKSJ-H",
                                              "90msp-RKSJ-V",
                                              "90pv-RKSJ-H",
                                              "Add-RKSJ-H",
                                              "Add-RKSJ-V",
                                              "EUC-H",
                                              "EUC-V",
                                              "Ext-RKSJ-H",
                                              "Ext-RKSJ-V",
                                              "H",
                                              "V",
                                              "UniJIS-UCS2-H",
                                              "UniJIS-UCS2-V",
                                              "UniJIS-UCS2-HW-H",
                                              "UniJIS-UCS2-HW-V",
                                              "UniJIS-UTF16-H",
                                              "UniJIS-UTF16-V"};
constexpr std::string_view kTraditionalChineseMaps[] = {
    "B5pc-H",      "B5pc-V",    "HKscs-B5-H", "HKscs-B5-V",    "ETen-B5-H",     "ETen-B5-V",      "ETenms-B5-H",
    "ETenms-B5-V", "CNS-EUC-H", "CNS-EUC-V",  "UniCNS-UCS2-H", "UniCNS-UCS2-V", "UniCNS-UTF16-H", "UniCNS-UTF16-V"};
constexpr std::string_view kSimplifiedChineseMaps[] = {
    "GB-EUC-H",   "GB-EUC-V", "GBpc-EUC-H", "GBpc-EUC-V",   "GBK-EUC-H",    "GBK-EUC-V",     "GBKp-EUC-H",
    "GBKp-EUC-V", "GBK2K-H",  "GBK2K-V",    "UniGB-UCS2-H", "UniGB-UCS2-V", "UniGB-UTF16-H", "UniGB-UTF16-V"};
constexpr std::string_view kKoreanMaps[] = {"KSC-EUC-H",      "KSC-EUC-V",      "KSCms-UHC-H",  "KSCms-UHC-V",
                                            "KSCms-UHC-HW-H", "KSCms-UHC-HW-V", "KSCpc-EUC-H",  "UniKS-UCS2-H",
                                            "UniKS-UCS2-V",   "UniKS-UTF16-H",  "UniKS-UTF16-V"};
constexpr std::string_view kArabicHebrewThaiFonts[] = {"Amiri-Regular.ttf", "SILEOT.ttf", "Loma.ttf"};

std::span<const std::string_view> mapsOf(int32_t script) {
  switch (script) {
    case kScriptJapanese:
      return kJapaneseMaps;
    case kScriptTraditionalChinese:
      return kTraditionalChineseMaps;
    case kScriptSimplifiedChinese:
      return kSimplifiedChineseMaps;
    case kScriptKorean:
      return kKoreanMaps;
    default:
      return {};
  }
}

bool haveAll(const char* folderName, std::span<const std::string_view> files) {
  CHSPathName folder = AppResourceFolderGet();
  folder.appendFolder(folderName);
  return ResourceFilesAllPresent(folder, files);
}

// Whether all character maps are there that files may name for the script.
bool haveCharacterMaps(int32_t script) { return haveAll("CMap", mapsOf(script)); }

// The viewer's settings say in which of its folders the library lies.
bool haveLineBreaks() {
  const char* const configuration = std::getenv("HAVR_CONFIG");
  CHSPathName folder;
  if (!configuration || folder.initSpecialFolder(CHSPathName::kApplication, CHSPathName::kRoot, false) != 0)
    return false;
  folder.appendFolder(configuration);
  folder.appendFolder("lib");
  constexpr std::string_view kLibrary[] = {"libthai.so.0"};
  return ResourceFilesAllPresent(folder, kLibrary);
}

}  // namespace

bool HaveSupportForScript(int32_t script) {
  if (CollectionOfScript(script)) return haveCharacterMaps(script) && HaveCIDFont(script);
  const bool needsShaping = script == kScriptArabic || script == kScriptHebrew || script == kScriptThai;
  return !needsShaping || (haveAll("Font", kArabicHebrewThaiFonts) && haveLineBreaks());
}

bool CFontManager::CheckRequiredResources(int32_t script, MoxDoc document) {
  static std::map<int32_t, bool> known;  // what is installed later counts after the next start
  const CharacterCollection* const collection = CollectionOfScript(script);
  if (!collection) return true;
  const auto [answer, isNew] = known.try_emplace(script);
  if (!isNew) return answer->second;
  answer->second = haveCharacterMaps(script) && FontGetType(collection->builtInFont) != FontKind::kNone;
  if (!answer->second) ReportMissingCollection(collection->missingError, document);
  return answer->second;
}
