// The main() of every test program: starts the host, without a window, in this process, with a
// home folder of its own, so that nobody's settings are read or changed. Of what a person has
// installed, and of their session, it sees only what all machines have.
#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <string_view>
#include <vector>

#include "host/app/StartHost.h"
#include "host/plugins/PluginLoader.h"
#include "samples/Places.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

namespace fs = std::filesystem;

// The last of these are for test programs that a test starts.
constexpr std::string_view kKept[] = {
    "PATH=",         "USER=",  "LOGNAME=", "TMPDIR=", "MARQEL_",        "GTEST_",
    "ASAN_",         "UBSAN_", "LD_",      "G_",      "SSL_CERT_FILE=", "DBUS_SYSTEM_BUS_ADDRESS=",
    "XDG_DATA_DIRS="};

void leaveSession() {
  std::vector<char*> kept;
  for (char** variable = environ; *variable; ++variable)
    if (std::ranges::any_of(kKept, [&](auto name) { return std::string_view(*variable).starts_with(name); }))
      kept.push_back(*variable);
  clearenv();
  for (char* const variable : kept) putenv(variable);
  setenv("LC_ALL", "C.UTF-8", 1);
  setenv("GTK_IM_MODULE", "gtk-im-context-simple", 1);  // whichever others are installed
  setenv("FONTCONFIG_FILE", MARQEL_SOURCE "/tests/support/fonts.conf", 1);
}

// No browser, mail program or editor of the desktop is found.
void hidePrograms(const fs::path& data) {
  fs::create_directory(data);
  for (const fs::path& shared : fs::directory_iterator("/usr/share"))
    if (const fs::path name = shared.filename(); name != "applications" && name != "fonts")
      fs::create_symlink(shared, data / name);
  setenv("XDG_DATA_DIRS", data.c_str(), 1);
}

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  leaveSession();
  char home[] = "/tmp/marqel-test-XXXXXX";
  const char* const givenHome = getenv("MARQEL_TEST_HOME");  // of a person in a Cast
  if (!givenHome && !mkdtemp(home)) return 2;
  setenv("HOME", givenHome ? givenHome : home, 1);
  if (!givenHome) hidePrograms(fs::path(home) / ".share");
  viewer::startHost();
  viewer::answerFromQueues();
  const int result = RUN_ALL_TESTS();
  viewer::announceQuit();
  viewer::endPlugins();
  endSynchronizer();
  std::error_code ignored;  // a program that was started there may still write its last
  if (!givenHome) fs::remove_all(home, ignored);
  return result;
}
