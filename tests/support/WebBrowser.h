// While it lives, links go to a program that only notes them.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "host/core/files/Files.h"

// Puts a shell script called xdg-open into a folder at the front of PATH, so that a lookup of that
// name finds the script, which appends its first argument to a file that links() reads back.
class WebBrowser {
 public:
  WebBrowser() {
    std::filesystem::create_directory(folder_);
    viewer::writeWholeFile(folder_ + "/xdg-open", "#!/bin/sh\nprintf '%s\\n' \"$1\" >>" + folder_ + "/links\n");
    std::filesystem::permissions(folder_ + "/xdg-open", std::filesystem::perms::owner_all);
    setenv("PATH", (folder_ + ":" + searchPath_).c_str(), 1);
  }
  ~WebBrowser() {
    setenv("PATH", searchPath_.c_str(), 1);
    std::filesystem::remove_all(folder_);
  }
  WebBrowser(const WebBrowser&) = delete;
  WebBrowser& operator=(const WebBrowser&) = delete;

  std::vector<std::string> links() const {  // so far
    std::vector<std::string> all;
    // Before the first link there is no such file; the stream then fails and the list stays empty.
    std::ifstream lines(folder_ + "/links");
    for (std::string line; std::getline(lines, line);) all.push_back(line);
    return all;
  }

 private:
  // Read before the constructor's body changes PATH, so this is the value to put back.
  const std::string folder_ = viewer::temporaryPlatformPath(""), searchPath_ = getenv("PATH");
};
