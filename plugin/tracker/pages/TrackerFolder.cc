#include "plugin/tracker/pages/TrackerFolder.h"

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

TrackerFolder::TrackerFolder() {
  std::error_code error;
  std::string outer = fs::temp_directory_path(error) / "marqel-tracker-XXXXXX";
  if (error || !mkdtemp(outer.data())) return;
  const fs::path folder = fs::path(outer) / "TovraTracker";
  if (fs::create_directory(folder, error))
    path_ = folder;
  else
    fs::remove(outer, error);
}

TrackerFolder::~TrackerFolder() {
  std::error_code ignored;
  if (!path_.empty()) fs::remove_all(fs::path(path_).parent_path(), ignored);
}
