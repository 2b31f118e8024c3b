/*
 * Looks for the character maps and fonts in the viewer's resource folder. The questions about
 * files come down to isIn, which counts a failure as a missing file. For a font one file of the
 * script's list is enough, while ResourceFilesAllPresent wants every name it is given. The
 * registry is read out of the text of one character map.
 */
#include "plugin/richtext/fonts/ResourceFiles.h"

#include <algorithm>

#include "host/api/HSExtra.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSFile.h"

namespace {

constexpr std::string_view kJapaneseFonts[] = {
    "ipag.ttf",        "ipam.ttf", "VL-Gothic-Regular.ttf", "NotoSansCJK-Regular.ttc", "NotoSerifCJK-Regular.ttc",
    "wqy-microhei.ttc"};
constexpr std::string_view kTraditionalChineseFonts[] = {"uming.ttc", "NotoSansCJK-Regular.ttc",
                                                         "NotoSerifCJK-Regular.ttc", "wqy-microhei.ttc"};
constexpr std::string_view kSimplifiedChineseFonts[] = {"wqy-zenhei.ttc", "uming.ttc", "NotoSansCJK-Regular.ttc",
                                                        "NotoSerifCJK-Regular.ttc", "wqy-microhei.ttc"};
constexpr std::string_view kKoreanFonts[] = {"NanumGothic.ttf", "NotoSansCJK-Regular.ttc", "NotoSerifCJK-Regular.ttc",
                                             "wqy-microhei.ttc"};

std::span<const std::string_view> fontsOf(int32_t script) {
  switch (script) {
    case kScriptJapanese:
      return kJapaneseFonts;
    case kScriptTraditionalChinese:
      return kTraditionalChineseFonts;
    case kScriptSimplifiedChinese:
      return kSimplifiedChineseFonts;
    case kScriptKorean:
      return kKoreanFonts;
    default:
      // An empty list makes HaveCIDFont answer false for other scripts.
      return {};
  }
}

// The folder is taken by value, because appendFile changes it and the caller goes on to the next
// name with the same folder.
bool isIn(CHSPathName folder, std::string_view name) {
  bool isThere = false;
  guarded([&] {
    folder.appendFile(name);
    isThere = folder.isExistingFile();
  });
  return isThere;
}

}  // namespace

CHSPathName AppResourceFolderGet() {
  CHSPathName folder;
  guarded([&] {
    if (folder.initSpecialFolder(CHSPathName::kApplication, CHSPathName::kRoot, false) == 0)
      folder.appendFolder("Resource");
  });
  return folder;
}

bool ResourceFilesAllPresent(const CHSPathName& folder, std::span<const std::string_view> names) {
  return std::ranges::all_of(names, [&](std::string_view name) { return isIn(folder, name); });
}

bool ResourceFilesAnyPresent(const CHSPathName& folder, std::span<const std::string_view> names) {
  return std::ranges::any_of(names, [&](std::string_view name) { return isIn(folder, name); });
}

bool HaveCIDFont(int32_t script) {
  CHSPathName folder = AppResourceFolderGet();
  folder.appendFolder("CIDFont");
  return ResourceFilesAnyPresent(folder, fontsOf(script));
}

std::string CIDRegistry() {
  constexpr std::string_view kKey = "/Registry (";
  constexpr int32_t kHeadOfFile = 8192;
  std::string map;
  guarded([&] {
    CHSPathName file = AppResourceFolderGet();
    file.appendFolder("CMap");
    file.appendFile("UniJIS-UCS2-H");
    map = CHSFile(file, kFileRead).readBytes(kHeadOfFile);
  });
  // When the file could not be read, map is still empty and the key is not found, which gives the
  // empty answer.
  const std::size_t key = map.find(kKey);
  if (key == map.npos) return {};
  const std::size_t start = key + kKey.size();
  // With "/Registry (Abc) def" at the beginning, start is 11 and the bracket is at 14, so three
  // characters are taken: "Abc".
  return map.substr(start, map.find(')', start) - start);
}
