/*
 * Starts further viewers and runs registered cleanups when this process ends, be it by exit, quick
 * exit or a signal. The first registration sets up the watching. startViewer() does nothing until
 * setViewerProgram() has named a program.
 */
#include "host/view/OtherViewers.h"

#include <glib.h>
#include <signal.h>
#include <unistd.h>

#include <cstdlib>

#include "host/api/UnixPrivate.h"
#include "host/core/Callback.h"

namespace viewer {
namespace {

bool gTakesUpBrowserReviews = false;
std::string gProgram;

// --- Cleaning up ---------------------------------------------------------------------------------

using Cleanup = Callback<UnixPrivate::CleanupProcedure>;
std::vector<Cleanup>& cleanups() {
  // Never destroyed, so the list still exists when exit handlers run.
  static auto& procedures = *new std::vector<Cleanup>;
  return procedures;
}

pid_t gOwnProcess = 0;

// This also runs in a signal handler. What a forked helper would clean up is not its own.
void runCleanups() {
  if (getpid() != gOwnProcess) return;
  for (const Cleanup& cleanup : cleanups()) cleanup.procedure(cleanup.clientData);
}

void watchForTheEnd() {
  gOwnProcess = getpid();
  std::atexit(&runCleanups);
  std::at_quick_exit(&runCleanups);
  struct sigaction cleanFirst = {}, before = {};
  // The default action is back before the handler runs, so raising the signal again ends the
  // process as it would have ended without cleanups.
  cleanFirst.sa_flags = int(SA_RESETHAND);
  cleanFirst.sa_handler = [](int signal) {
    runCleanups();
    ::raise(signal);
  };
  for (const int signal : {SIGHUP, SIGINT, SIGTERM, SIGABRT, SIGSEGV})
    if (sigaction(signal, nullptr, &before) == 0 && before.sa_handler == SIG_DFL)
      sigaction(signal, &cleanFirst, nullptr);
}

void registerCleanup(UnixPrivate::CleanupProcedure* procedure, void* clientData) {
  if (!gOwnProcess) watchForTheEnd();
  cleanups().push_back({procedure, clientData});
}

}  // namespace

void takeUpBrowserReviews() { gTakesUpBrowserReviews = true; }
void setViewerProgram(const std::string& path) { gProgram = path; }

void startViewer(std::vector<std::string> arguments) {
  if (gProgram.empty()) return;
  // The pointers lead into the strings themselves, which outlive the call below.
  std::vector<char*> command{gProgram.data()};
  for (std::string& argument : arguments) command.push_back(argument.data());
  command.push_back(nullptr);
  // The search path is not used, and a failure to start goes unreported.
  g_spawn_async(nullptr, command.data(), nullptr, G_SPAWN_DEFAULT, nullptr, nullptr, nullptr, nullptr);
}

void provideOtherViewers() {
  HostTable& table = *gUnixPrivateHFT;
  table.provide<UnixPrivate::isPrimaryInstance, [] { return gTakesUpBrowserReviews; }>();
  table.provide<UnixPrivate::registerCleanup, &registerCleanup>();
  table.provide<UnixPrivate::unregisterCleanup, [](UnixPrivate::CleanupProcedure* procedure, void* clientData) {
    // Procedure and data must both match; all equal entries go.
    std::erase(cleanups(), Cleanup{procedure, clientData});
  }>();
}

}  // namespace viewer
