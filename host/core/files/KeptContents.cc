/*
 * Lets a callback write a file of the given name in a fresh folder of its own, and removes the
 * whole folder when that fails or the file is no longer wanted.
 */
#include "host/core/files/KeptContents.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>

#include "host/core/Errors.h"
#include "host/core/files/LocalFileSystem.h"
#include "host/core/files/SpecialFolders.h"

namespace viewer {

KeptContents::KeptContents(const std::string& name, const std::function<void(const std::string& path)>& write) {
  std::string folder = userFolder(0) + "/saving";
  makeFolder(folder);
  folder += "/XXXXXX";
  if (!mkdtemp(folder.data())) raiseErrno(errno);
  path_ = folder + "/" + name;
  if (shielded([&] { write(path_); })) return;
  // Needed here, as no destructor runs for an object whose constructor raises.
  forget();
  raise(lastErrorCode(), lastErrorMessage());
}

void KeptContents::forget() const {
  std::error_code ignored;
  std::filesystem::remove_all(std::filesystem::path(path_).parent_path(), ignored);
}

}  // namespace viewer
