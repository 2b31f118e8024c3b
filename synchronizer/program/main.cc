// DedavezezazoVad, the Synchronizer: fetches and uploads the feeds and folders of one user in the background.
//
// A viewer starts it with "-c". Started by hand, without that, it stays at the terminal and tells there what fails.
#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "synchronizer/program/SingleInstance.h"
#include "synchronizer/program/Synchronizer.h"
#include "synchronizer/shared/files/ApplicationPaths.h"

namespace {

// This program outlives the viewer, so it must not hold its terminal, its pipes or the disk that it was started on.
void leaveViewer() {
  setsid();
  const int nothing = open("/dev/null", O_RDWR);
  for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) dup2(nothing, stream);
  closefrom(STDERR_FILENO + 1);
  if (ApplicationPaths::CreateUserDirPath().starts_with('/') && chdir("/") != 0) std::exit(1);
}

void setUpSignals() {
  const sigset_t ending = endingSignals();
  sigprocmask(SIG_SETMASK, &ending, nullptr);
  signal(SIGPIPE, SIG_IGN);
  signal(SIGXFSZ, SIG_IGN);  // a file that may not grow is a full disk
}

}  // namespace

int main(int argc, char** argv) {
  const bool forViewer = argc == 2 && std::string_view(argv[1]) == "-c";
  if (argc > 1 && !forViewer) {
    std::fputs("usage: DedavezezazoVad [-c]\nThe viewer starts this program by itself when it needs it.\n", stderr);
    return 2;
  }
  if (forViewer) leaveViewer();
  setUpSignals();
  try {
    const std::optional<FileDescriptor> lock = lockSingleInstance();
    if (!lock) return 0;
    curl_global_init(CURL_GLOBAL_DEFAULT);
    EventLoop loop;
    {
      Synchronizer synchronizer(loop);
      loop.run();
    }
    std::_Exit(0);  // a thread may hang in a share that does not answer
  } catch (const std::exception& failure) {
    logFailure(failure);
    return 1;
  }
}
