/*
 * Replaces the previous set of copied files with a new one, and tracks in copies_ what it has to
 * remove next time.
 */
#include "plugin/tracker/pages/Supplements.h"

#include <filesystem>

#include "plugin/core/files/CHSPathName.h"

namespace fs = std::filesystem;

namespace {

bool staysInside(const fs::path& name) {
  return name.has_filename() &&
         std::ranges::none_of(name, [](const fs::path& part) { return part == ".." || part == "."; });
}

}  // namespace

void Supplements::set(const Names& names) {
  std::error_code ignored;
  for (const std::string& copy : std::exchange(copies_, {})) fs::remove(copy, ignored);
  CHSPathName source;
  if (folder_.empty() || names.empty() ||
      source.initSpecialFolder(CHSPathName::kApplication, CHSPathName::kRoot, false) != 0)
    return;
  for (const CEStr& text : names) {
    // Dropping the leading slash matters: joining an absolute path would discard the source
    // folder.
    const fs::path name = fs::path(text.utf8().c_str()).relative_path(), copy = folder_ / name.filename();
    // An existing file is not overwritten, so of two names with the same last part the first wins.
    if (staysInside(name) && fs::copy_file(source.platformPath() / name, copy, ignored)) copies_.insert(copy);
  }
}
