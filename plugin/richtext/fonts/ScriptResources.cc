/*
 * Decides whether the installed files are enough to write text in a script. Scripts with a
 * character collection need all their character maps and a font; Arabic, Hebrew and Thai need a
 * common set of fonts and a library; other scripts need nothing. HaveSupportForScript only answers
 * and looks at the files anew on each call. CheckRequiredResources is concerned with the
 * collections alone, remembers its answer for each script and reports what is missing.
 */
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

// In this list and the three after it, every name counts: a single missing file makes
// haveCharacterMaps false for that script. Names ending in "-H" and "-V" are the maps for
// horizontal and vertical writing.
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
                                              "UniJIS-UTF16-V",
                                              "Adobe-Japan1-0",
                                              "Adobe-Japan1-1",
                                              "Adobe-Japan1-2",
                                              "Adobe-Japan1-3",
                                              "Adobe-Japan1-4",
                                              "Adobe-Japan1-5",
                                              "Adobe-Japan1-6",
                                              "Adobe-Japan1-UCS2",
                                              "90ms-RKSJ-UCS2",
                                              "90pv-RKSJ-UCS2"};
constexpr std::string_view kTraditionalChineseMaps[] = {
    "B5pc-H",         "B5pc-V",          "HKscs-B5-H",   "HKscs-B5-V",   "ETen-B5-H",     "ETen-B5-V",
    "ETenms-B5-H",    "ETenms-B5-V",     "CNS-EUC-H",    "CNS-EUC-V",    "UniCNS-UCS2-H", "UniCNS-UCS2-V",
    "UniCNS-UTF16-H", "UniCNS-UTF16-V",  "HKdla-B5-H",   "HKdla-B5-V",   "HKdlb-B5-H",    "HKdlb-B5-V",
    "HKgccs-B5-H",    "HKgccs-B5-V",     "HKm314-B5-H",  "HKm314-B5-V",  "HKm471-B5-H",   "HKm471-B5-V",
    "Adobe-CNS1-0",   "Adobe-CNS1-1",    "Adobe-CNS1-2", "Adobe-CNS1-3", "Adobe-CNS1-4",  "Adobe-CNS1-5",
    "Adobe-CNS1-6",   "Adobe-CNS1-UCS2", "B5pc-UCS2",    "ETen-B5-UCS2"};
constexpr std::string_view kSimplifiedChineseMaps[] = {
    "GB-EUC-H",      "GB-EUC-V",      "GBpc-EUC-H",  "GBpc-EUC-V",     "GBK-EUC-H",    "GBK-EUC-V",
    "GBKp-EUC-H",    "GBKp-EUC-V",    "GBK2K-H",     "GBK2K-V",        "UniGB-UCS2-H", "UniGB-UCS2-V",
    "UniGB-UTF16-H", "UniGB-UTF16-V", "GBT-EUC-H",   "GBT-EUC-V",      "Adobe-GB1-0",  "Adobe-GB1-1",
    "Adobe-GB1-2",   "Adobe-GB1-3",   "Adobe-GB1-4", "Adobe-GB1-UCS2", "GBK-EUC-UCS2", "GBpc-EUC-UCS2"};
constexpr std::string_view kKoreanMaps[] = {"KSC-EUC-H",         "KSC-EUC-V",      "KSCms-UHC-H",    "KSCms-UHC-V",
                                            "KSCms-UHC-HW-H",    "KSCms-UHC-HW-V", "KSCpc-EUC-H",    "UniKS-UCS2-H",
                                            "UniKS-UCS2-V",      "UniKS-UTF16-H",  "UniKS-UTF16-V",  "KSC-Johab-H",
                                            "KSC-Johab-V",       "Adobe-Korea1-0", "Adobe-Korea1-1", "Adobe-Korea1-2",
                                            "Adobe-Korea1-UCS2", "KSCms-UHC-UCS2", "KSCpc-EUC-UCS2"};
// One list serves three scripts, so a missing file turns down all of them, whichever script was
// asked for.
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
      // No names means that nothing is missing, so haveCharacterMaps would be true for a script
      // without a list. Its callers therefore make sure first that CollectionOfScript knows the
      // script.
      return {};
  }
}

// The folder is one inside the viewer's resource folder, such as "CMap" or "Font".
bool haveAll(const char* folderName, std::span<const std::string_view> files) {
  CHSPathName folder = AppResourceFolderGet();
  folder.appendFolder(folderName);
  return ResourceFilesAllPresent(folder, files);
}

// Whether all character maps are there that files may name for the script, and those from their codes to Unicode.
bool haveCharacterMaps(int32_t script) { return haveAll("CMap", mapsOf(script)); }

// The viewer's settings say in which of its folders the library lies.
bool haveLineBreaks() {
  const char* const configuration = std::getenv("HAVR_CONFIG");
  CHSPathName folder;
  // The variable is tested first, since getenv answers null when it is not set and appendFolder
  // below needs a text. Without the variable the library counts as missing.
  if (!configuration || folder.initSpecialFolder(CHSPathName::kApplication, CHSPathName::kRoot, false) != 0)
    return false;
  folder.appendFolder(configuration);
  // The path becomes the application's root, then the folder named by HAVR_CONFIG, then "lib".
  folder.appendFolder("lib");
  constexpr std::string_view kLibrary[] = {"libthai.so.0"};
  return ResourceFilesAllPresent(folder, kLibrary);
}

}  // namespace

bool HaveSupportForScript(int32_t script) {
  // This question comes first, so the rest of the function deals only with scripts that have no
  // collection.
  if (CollectionOfScript(script)) return haveCharacterMaps(script) && HaveCIDFont(script);
  const bool needsShaping = script == kScriptArabic || script == kScriptHebrew || script == kScriptThai;
  // The line break library is asked for with Arabic and Hebrew too, not just with Thai. A script
  // that needs no shaping is supported without a look at any file.
  return !needsShaping || (haveAll("Font", kArabicHebrewThaiFonts) && haveLineBreaks());
}

bool CFontManager::CheckRequiredResources(int32_t script, MoxDoc document) {
  // The script alone is the key. An answer found for one document holds for all others until the
  // program ends.
  static std::map<int32_t, bool> known;  // what is installed later counts after the next start
  const CharacterCollection* const collection = CollectionOfScript(script);
  if (!collection) return true;
  // A new entry starts as false and gets its real value below. The iterator stays valid meanwhile,
  // as insertions into a map do not move its entries.
  const auto [answer, isNew] = known.try_emplace(script);
  if (!isNew) return answer->second;
  // Here the font is judged by whether the collection's built-in font has a kind, not by the file
  // names that HaveCIDFont looks for.
  answer->second = haveCharacterMaps(script) && FontGetType(collection->builtInFont) != FontKind::kNone;
  // The answer is stored before the report, so later calls for the script find false and return it
  // without reporting again, even for another document.
  if (!answer->second) ReportMissingCollection(collection->missingError, document);
  return answer->second;
}
