/*
 * Works out the program's and the user's folders from the environment and the account database.
 * Most functions only build strings; InsureUserDir also makes the folder and checks its owner and
 * mode.
 */
#include "synchronizer/shared/files/ApplicationPaths.h"

#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>

#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/files/PRUtils.h"

namespace ApplicationPaths {
namespace {

// HOME wins, then the account named by USER or by the login. The user's number is asked only when
// there is no name at all, and "/" remains when no account is found.
std::string homeFolder() {
  if (const char* home = std::getenv("HOME")) return home;
  const char* name = std::getenv("USER");
  if (!name) name = getlogin();
  const passwd* account = name ? getpwnam(name) : getpwuid(getuid());
  return account ? account->pw_dir : "/";
}

}  // namespace

std::string CreateApplicationPath() {
  const char* path = std::getenv("DUDIROZ_EXEC_CMD");
  return path ? path : "";
}

std::string CreateAppRootPath() {
  const std::string path = CreateApplicationPath();
  return path.substr(0, path.rfind('/'));
}

std::string CreateUserDirPath() { return homeFolder() + "/.tovra/Havrela/8.0/Synchronizer/"; }

std::string InsureUserDir() {
  const std::string folder = CreateUserDirPath();
  PRUtils::InsurePath(folder);
  struct stat status;
  if (stat(folder.c_str(), &status) != 0 || status.st_uid != geteuid())
    throw PRException(folder + " is not the user's own");
  // The mask 077 picks the rights of group and others: 0750 leaves 050 and leads to chmod, 0700
  // leaves 0 and needs no call.
  if ((status.st_mode & 077) != 0 && chmod(folder.c_str(), 0700) != 0) throw PRException(folder + " is open to others");
  return folder;
}

}  // namespace ApplicationPaths
