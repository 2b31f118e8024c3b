/*
 * Gives a test a temporary home folder, and finds, awaits and ends the Synchronizer that runs for
 * it. The process is found through a lock file under the present HOME, so the home in question
 * must be current before any of these functions is called. HOME belongs to the whole test program,
 * and so only one home is current at a time.
 */
#include "tests/support/sync/SynchronizerHome.h"

#include <sys/file.h>

#include <fstream>
#include <sstream>
#include <thread>

#include "synchronizer/shared/db/ResourceLock.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/FileDescriptor.h"

using namespace std::chrono_literals;

pid_t synchronizerProcess() {
  const FileDescriptor lock(ApplicationPaths::CreateUserDirPath() + "Lock", O_RDONLY);
  // Getting the shared lock means that no process holds an exclusive one, hence none runs.
  // Otherwise the file's text is the process number, and an empty text gives 0.
  if (!lock || flock(lock.get(), LOCK_SH | LOCK_NB) == 0) return 0;
  return std::atoi(lock.readAll().value_or("").c_str());
}

void endSynchronizer(int signal) {
  const pid_t process = synchronizerProcess();
  // Another number under the lock counts as the end, too, since a new process may already have
  // taken it. One that has not ended within the minute is killed.
  if (process > 0 && kill(process, signal) == 0 && !eventually([&] { return synchronizerProcess() != process; }))
    kill(process, SIGKILL);
}

bool eventually(const std::function<bool()>& condition) {
  for (const auto deadline = std::chrono::steady_clock::now() + 60s; !condition(); std::this_thread::sleep_for(2ms))
    if (std::chrono::steady_clock::now() > deadline) return false;
  return true;
}

std::string contentsOfFile(const std::filesystem::path& path) {
  std::ostringstream bytes;
  bytes << std::ifstream(path, std::ios::binary).rdbuf();
  return bytes.str();
}

SynchronizerHome::SynchronizerHome(const std::string& name)
    : formerHome_(std::getenv("HOME") ? std::getenv("HOME") : "") {
  char top[] = "/tmp/marqel-sync-XXXXXX";
  if (!mkdtemp(top)) throw std::runtime_error("there is no folder for a home");
  // top_ is what the destructor removes; the home lies inside it, as in
  // /tmp/marqel-sync-Ab12Cd/home.
  std::filesystem::create_directories(home_ = (top_ = top) / name);
  for (const char* variable : {"http_proxy", "https_proxy", "HTTPS_PROXY"}) unsetenv(variable);
  makeCurrent();
}

SynchronizerHome::~SynchronizerHome() {
  // Another home may be current by now, and the process is looked up through HOME. It must end
  // before its files are removed.
  makeCurrent();
  endSynchronizer();
  std::error_code ignored;
  std::filesystem::remove_all(top_, ignored);
  setenv("HOME", formerHome_.c_str(), 1);
}

void SynchronizerHome::makeCurrent() const { setenv("HOME", home_.c_str(), 1); }

std::string SynchronizerHome::storedContents(int resource) const {
  makeCurrent();
  return contentsOfFile(ResourceLock::contentPath(resource));
}
