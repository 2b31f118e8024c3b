// A person's home folder, with the Synchronizer that may run for it. While one is current, HOME names it.
#pragma once

#include <signal.h>
#include <sys/types.h>

#include <filesystem>
#include <functional>
#include <string>

// Answers the Synchronizer's process for the present HOME; 0 when none runs.
pid_t synchronizerProcess();
// Returns when it has ended.
void endSynchronizer(int signal = SIGTERM);

// Waits for the condition, and answers false after a minute.
[[nodiscard]] bool eventually(const std::function<bool()>& condition);

std::string contentsOfFile(const std::filesystem::path& path);

class SynchronizerHome {
 public:
  explicit SynchronizerHome(const std::string& name = "home");  // a new one, and current
  SynchronizerHome(const SynchronizerHome&) = delete;
  ~SynchronizerHome();  // ends its Synchronizer

  void makeCurrent() const;
  const std::filesystem::path& path() const { return home_; }
  std::string storedContents(int resource) const;

 private:
  std::string formerHome_;
  std::filesystem::path top_, home_;
};
