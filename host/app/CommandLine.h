// The viewer's options.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace viewer {

struct CommandLine {
  std::vector<std::string> files;  // and addresses; one at most unless windows open
  bool isSample = false;           // nobody named a file
  bool isReview = false;           // the file is an address, and opens for its review
  std::string picture;             // where to draw a page; empty: nowhere
  int page = 1;
  std::string save;                   // where to save; empty: nowhere
  std::vector<std::string> scripts;   // one after the other
  std::string command;                // of a plug-in; empty: none
  std::vector<std::string> settings;  // its parameters, each KEY=VALUE

  // True when the program does its job without a window, and ends.
  bool isBatch() const { return !picture.empty() || !save.empty() || !scripts.empty() || !command.empty(); }
};

// Answers nothing, after a line on standard error, for a command line that makes no sense.
std::optional<CommandLine> readCommandLine(int argc, char** argv);

// Answers "png" or "jpeg", by the name of the file; null for what the viewer cannot write.
const char* pictureTypeOf(const std::string& path);

}  // namespace viewer
