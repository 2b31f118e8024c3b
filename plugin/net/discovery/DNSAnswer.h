// What the answer of a name server says about services. One that is cut off or malformed counts up to that place.
//
// Names end in a dot and have their bytes as they are; only a dot or backslash inside a label gets a backslash, so that
// the resolver understands the name again.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

struct DNSAnswer {
  struct SRVInfo {
    uint16_t port = 0;
    std::string target;
  };

  explicit DNSAnswer(std::span<const uint8_t> message);

  std::vector<std::string> instances;          // of the PTR records
  std::map<std::string, SRVInfo> services;     // by owner
  std::map<std::string, std::string> txtData;  // by owner: the strings of all its TXT records, each with its length
};
