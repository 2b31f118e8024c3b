// Keeps what was in a file while it is written in its place, where a person can find it if that comes to a bad end.
#pragma once

#include <functional>
#include <string>

namespace viewer {

class KeptContents {
 public:
  // The function writes them to the path, which ends in the name. What it raises goes on, and leaves nothing.
  KeptContents(const std::string& name, const std::function<void(const std::string& path)>& write);

  const std::string& path() const { return path_; }
  void forget() const;  // without it they stay, also when the program is killed

 private:
  std::string path_;
};

}  // namespace viewer
