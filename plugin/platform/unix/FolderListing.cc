#include "plugin/platform/unix/FolderListing.h"

#include <dirent.h>

#include <memory>

#include "plugin/core/text/miText.h"

namespace {

struct CloseFolder {
  void operator()(DIR* folder) const { closedir(folder); }
};

}  // namespace

bool MatchName(std::string_view name, std::string_view pattern) {
  std::size_t at = 0, next = 0;
  std::size_t star = std::string_view::npos, covered = 0;  // the last "*", and how far it reaches
  while (at < name.size()) {
    if (next < pattern.size() && pattern[next] == '*') {
      star = next++;
      covered = at;
    } else if (next < pattern.size() && miLowerCase(pattern[next]) == miLowerCase(name[at])) {
      ++next;
      ++at;
    } else if (star != std::string_view::npos) {
      next = star + 1;
      at = ++covered;
    } else {
      return false;
    }
  }
  return next == pattern.size();
}

std::vector<std::string> mdReadDir(const std::string& folder, std::string_view pattern) {
  std::vector<std::string> paths;
  const std::unique_ptr<DIR, CloseFolder> entries(opendir(folder.c_str()));
  while (const dirent* entry = entries ? readdir(entries.get()) : nullptr)
    if (MatchName(entry->d_name, pattern)) paths.push_back(folder + "/" + entry->d_name);
  return paths;
}
