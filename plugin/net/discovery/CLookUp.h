// One question to the network, as a back end has it under way. Destroying it ends it, without waiting.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

class CLookUp {
 public:
  // A browse gives name, type, domain, and "add" or "remove" as operation. A resolve gives what serviceRecord makes, or
  // an empty record when the time is up.
  using Record = std::map<std::string, std::string>;
  using Records = std::vector<Record>;
  struct News {
    Records records;
    bool isOver = false;  // no more will come
  };

  virtual ~CLookUp() = default;
  virtual News takeNews() = 0;  // what has come since the last time

  static Record changeRecord(std::string name, std::string type, std::string domain, bool isAdded);
  // The pairs of the TXT data, which are strings with a byte for their length, and above them target and port.
  static Record serviceRecord(std::string target, uint16_t port, std::string_view txtData);
};
