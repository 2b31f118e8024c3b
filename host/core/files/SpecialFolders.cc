/*
 * Turns a category, a folder number and perhaps a name into a path below the user's settings, the
 * installed program or the temporary folder. placeOf chooses the root and answers an empty text
 * for a combination that does not exist; specialFile then keeps the name inside that root, makes
 * the folder if asked and hands out a local path. The environment is read anew at each request,
 * and settingsFolder remembers its last answer so that old settings are taken over only when the
 * place changes.
 */
#include "host/core/files/SpecialFolders.h"

#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstdlib>
#include <filesystem>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/Errors.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"
#include "host/core/files/LocalFileSystem.h"

namespace viewer {
namespace {

std::string homeFolder() {
  // A relative HOME is passed over in favour of the password database, and /tmp is the last
  // resort.
  if (const char* home = std::getenv("HOME"); home && *home == '/') return home;
  const passwd* const user = getpwuid(getuid());
  return user && user->pw_dir ? user->pw_dir : "/tmp";
}

// Follows the desktop's rules: the place is where the variable says, if that is an absolute path.
std::string userPlace(const char* variable, const char* usual) {
  // With XDG_CONFIG_HOME=/x the place is "/x/marqel-viewer"; unset or relative, it is
  // ".config/marqel-viewer" in the home folder.
  const char* const chosen = std::getenv(variable);
  return (chosen && *chosen == '/' ? chosen : homeFolder() + usual) + "/marqel-viewer";
}

// A person who has chosen another place may have settings at the usual one all the same: earlier versions wrote them
// there. They are copied, since a viewer that was started without the variable goes on with them.
void takeOverSettings(const std::string& from, const std::string& to) {
  namespace fs = std::filesystem;
  std::error_code error;
  // A target that exists is never touched, so the copy happens at most once and newer settings
  // survive. It also ends the matter when both places are the same.
  if (fs::exists(to, error) || !fs::is_directory(from, error)) return;
  fs::create_directories(fs::path(to).parent_path(), error);
  std::string draft = to + ".XXXXXX";  // so that no other viewer finds half of them
  if (!mkdtemp(draft.data())) return;
  fs::copy(from, draft, fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);
  // The draft lies beside the target, so the rename shows the whole folder in one step. If another
  // viewer has filled the target first, the rename fails and the draft is thrown away.
  if (!error) fs::rename(draft, to, error);
  if (error) fs::remove_all(draft, error);
}

std::string settingsFolder() {
  static std::string settled;
  const std::string folder = userPlace("XDG_CONFIG_HOME", "/.config");
  if (settled != folder) takeOverSettings(homeFolder() + "/.config/marqel-viewer", folder);
  return settled = folder;
}

std::string programFolder() {
  char path[PATH_MAX];
  // readlink writes no closing null, so the length has to bound the text.
  const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
  const std::string program(path, length > 0 ? size_t(length) : 0);
  return program.substr(0, program.rfind('/'));
}

// Answers the path below the root of the category; null for a folder that does not exist as a category's own.
const char* nameOfFolder(int32_t category, int32_t folder) {
  switch (folder) {
    case kRootFolder:
      return "";
    case kCabinetFolder:
      return category == kUserFolders ? "/cabinets" : nullptr;
    case kStampsFolder:
      return "/stamps";
    default:
      return nullptr;
  }
}

bool isFolder(const std::string& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

std::string placeOf(int32_t category, int32_t folder) {
  // Asked before the names, since nameOfFolder does not know the temporary folder.
  if (category == kUserFolders && folder == kTemporaryFolder) return temporaryFolder();
  const char* const name = nameOfFolder(category, folder);
  if (!name || (category != kUserFolders && category != kApplicationFolders)) return "";
  if (category == kUserFolders) return settingsFolder() + name;
  const char* const installed = std::getenv("HAVR_INSTALL_DIR");
  return (installed && *installed == '/' ? installed : programFolder()) + std::string(name);
}

int32_t specialFile(int32_t category, int32_t folder, std::string_view name, bool create, HSFileSystem* fileSystem,
                    HSPath* path) {
  *fileSystem = nullptr;
  *path = nullptr;
  const std::string place = placeOf(category, folder);
  if (place.empty()) return kErrorBadParameter;
  // normalPath resolves the dots before the comparison: below "/c", the name "a/../b" gives
  // "/c/b", while "/c2/x" fails for want of the slash after "/c".
  const std::string root = normalPath(place), file = name.empty() ? root : normalPath(name, root);
  if (!name.empty() && !file.starts_with(root + "/")) return kErrorBadParameter;  // "../x" from somebody's data
  // Only the category's folder is made, neither the file nor folders within its name. makeFolder
  // raises, and shielded turns that into a code for the caller.
  if (create && !isFolder(place) && !shielded([&] { makeFolder(place); })) return lastErrorCode();
  if (!isFolder(place)) return kErrorFileNotFound;
  *fileSystem = localFileSystem();
  *path = newLocalPath(file);
  return 0;
}

}  // namespace

void makeFolder(const std::string& path) {
  // Goes from the top down: for "/a/b" it makes "/a", then the whole path once no further slash is
  // found. The search starts at 1 to skip the root.
  for (size_t slash = path.find('/', 1);; slash = path.find('/', slash + 1)) {
    const std::string part = path.substr(0, slash);
    // EEXIST is passed over, so folders that are there keep their mode and another process may
    // make one at the same moment.
    if (mkdir(part.c_str(), 0700) != 0 && errno != EEXIST) raise(errorOfErrno(errno), ("cannot make " + part).c_str());
    if (slash == path.npos) return;
  }
}

std::string userFolder(int32_t folder) { return placeOf(kUserFolders, folder); }

std::string userCacheFolder() { return userPlace("XDG_CACHE_HOME", "/.cache"); }

void provideSpecialFolders() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::specialFolder,
               [](int32_t category, int32_t folder, bool create, HSFileSystem* fileSystem, HSPath* path) {
                 return specialFile(category, folder, "", create, fileSystem, path);
               }>();
  view.provide<HavrView::specialFile, [](int32_t category, int32_t folder, const char* name, bool create,
                                         HSFileSystem* fileSystem, HSPath* path) {
    return specialFile(category, folder, name ? name : "", create, fileSystem, path);
  }>();
}

}  // namespace viewer
