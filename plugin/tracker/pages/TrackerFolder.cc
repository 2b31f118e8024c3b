/*
 * Makes a private temporary folder with the tracker's folder inside it, and removes both at the
 * end.
 */
#include "plugin/tracker/pages/TrackerFolder.h"

#include <cstdlib>
#include <filesystem>

#include "host/api/PreferenceTypes.h"
#include "plugin/core/files/CHSPathName.h"

namespace fs = std::filesystem;

TrackerFolder::TrackerFolder() {
  CHSPathName temporary;
  if (temporary.initSpecialFolder(CHSPathName::kUser, kTemporaryFolder, true) != 0) return;
  std::string outer = temporary.platformPath() + "/XXXXXX";
  // Writes the unique name over the X's in place and makes a folder that only its owner can enter.
  if (!mkdtemp(outer.data())) return;
  const fs::path folder = fs::path(outer) / "TovraTracker";
  std::error_code error;
  if (fs::create_directory(folder, error))
    path_ = folder;
  else
    fs::remove(outer, error);
}

TrackerFolder::~TrackerFolder() {
  std::error_code ignored;
  // path_ names the inner folder, so its parent must go.
  if (!path_.empty()) fs::remove_all(fs::path(path_).parent_path(), ignored);
}
