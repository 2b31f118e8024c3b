// A command as the command line asks for it: --command Summarize --set SortBy=3.
#pragma once

#include <span>
#include <string>

#include "host/api/viewer/Commands.h"

namespace viewer {

class BatchCommand {
 public:
  // Settings are KEY=VALUE. Raises for an unknown name, key or value, and tells those that exist.
  BatchCommand(const std::string& name, std::span<const std::string> settings);
  ~BatchCommand();
  BatchCommand(const BatchCommand&) = delete;
  BatchCommand& operator=(const BatchCommand&) = delete;

  // Runs without a dialog, in the event Batch/Exec. Answers false, after one line on standard error, when it failed.
  bool run(PDDoc document) const;

 private:
  explicit BatchCommand(HVCommand command) : command_(command) {}

  const HVCommand command_;
};

}  // namespace viewer
