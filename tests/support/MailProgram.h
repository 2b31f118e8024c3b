// While it lives, mail goes to a program that notes its arguments and reads the attachment a moment later.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "host/core/files/Files.h"

class MailProgram {
 public:
  struct Call {
    std::vector<std::string> arguments;
    std::string attachment;
  };

  // A script of the test's own should also write "arguments" and "file", and touch "done" last,
  // since call() takes that as the sign that the rest is complete. The pause makes a sender that
  // deletes the attachment too early noticeable.
  explicit MailProgram(
      const std::string& script = R"(printf '%s\n' "$@" >arguments; sleep 0.7; cp "$3" file; touch done)") {
    std::filesystem::create_directory(folder_);
    // After the cd the script's files land in this folder, so the attachment has to come as an
    // absolute path.
    viewer::writeWholeFile(folder_ + "/xdg-email", "#!/bin/sh\ncd " + folder_ + "\n" + script + "\n");
    std::filesystem::permissions(folder_ + "/xdg-email", std::filesystem::perms::owner_all);
    // Standing first in the path, this xdg-email is found before an installed one.
    setenv("PATH", (folder_ + ":" + searchPath_).c_str(), 1);
  }
  ~MailProgram() {
    setenv("PATH", searchPath_.c_str(), 1);
    std::filesystem::remove_all(folder_);
  }
  MailProgram(const MailProgram&) = delete;
  MailProgram& operator=(const MailProgram&) = delete;

  bool wasCalled() const { return std::filesystem::exists(folder_ + "/arguments"); }

  // Waits for it.
  Call call() const {
    // Gives up after 3000 waits of 10 ms, about 30 seconds, and then reads what is there.
    for (int tries = 0; tries < 3000 && !std::filesystem::exists(folder_ + "/done"); ++tries)
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Call call{.arguments = {}, .attachment = viewer::readWholeFile(folder_ + "/file")};
    std::istringstream lines(viewer::readWholeFile(folder_ + "/arguments"));
    for (std::string line; std::getline(lines, line);) call.arguments.push_back(line);
    return call;
  }

 private:
  // The old path is read before the constructor's body changes it, so the destructor can put it
  // back.
  const std::string folder_ = viewer::temporaryPlatformPath(""), searchPath_ = getenv("PATH");
};
