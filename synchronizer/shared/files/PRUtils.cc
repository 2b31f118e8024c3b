/*
 * Makes folders and uniquely named empty files, and turns failures into PRException. The shorter
 * CreateTempFile supplies the time as a prefix and leaves the rest to the longer one.
 */
#include "synchronizer/shared/files/PRUtils.h"

#include <prtime.h>
#include <sys/stat.h>

#include <cerrno>

#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/FileDescriptor.h"

namespace PRUtils {

void InsurePath(const std::string& path) {
  // The search starts at 1 to skip the root: "/a/b/c" makes "/a" and "/a/b", but not "c". EEXIST
  // is accepted because another process may make the folder between the two calls.
  for (std::size_t end = path.find('/', 1); end != std::string::npos; end = path.find('/', end + 1)) {
    const std::string folder = path.substr(0, end);
    if (access(folder.c_str(), F_OK) != 0 && mkdir(folder.c_str(), 0700) != 0 && errno != EEXIST)
      throw PRException("no path " + folder + " could be created  for path " + path);
  }
}

std::string GetTempDir() {
  const std::string folder = ApplicationPaths::CreateUserDirPath() + "inprogress/";
  // Makes one level only, so the user's folder has to exist already.
  if (mkdir(folder.c_str(), 0700) != 0 && errno != EEXIST) throw PRException("unable to create dir " + folder);
  return folder;
}

std::string CreateTempFile(const std::string& dir, const std::string& prefix) {
  const std::string base = dir + prefix + ".";
  InsurePath(base);
  for (int number = 0; number < 255; number++) {
    const std::string path = base + std::to_string(number);
    // O_EXCL tests and claims the name in one step, so two processes cannot get the same file. The
    // descriptor closes at once and the empty file holds the name.
    if (FileDescriptor(path, O_WRONLY | O_CREAT | O_EXCL)) return path;
    if (const int error = errno; error != EEXIST) throw PRException("cannot make " + path, error);
  }
  throw PRException("unable to create temp file.  max temp files exist");
}

// Cut to 32 bits, the microseconds repeat after about 72 minutes; the number behind the prefix
// then tells the files apart.
std::string CreateTempFile(const std::string& dir) { return CreateTempFile(dir, std::to_string(uint32_t(PR_Now()))); }

}  // namespace PRUtils
