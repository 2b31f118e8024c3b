#include "plugin/net/discovery/CLookUp.h"

#include <algorithm>

namespace {

// Old services put all their pairs into one string, with these between them.
constexpr std::string_view kPairSeparators = "\x01\n";

// Adds the pairs "key=value" of the text to the record. One without a key or without a value is left out.
void addPairs(std::string_view text, CLookUp::Record& record) {
  while (!text.empty()) {
    const std::string_view pair = text.substr(0, text.find_first_of(kPairSeparators));
    if (const std::size_t sign = pair.find('='); sign != pair.npos && sign > 0 && sign + 1 < pair.size())
      record[std::string(pair.substr(0, sign))] = pair.substr(sign + 1);
    text.remove_prefix(std::min(pair.size() + 1, text.size()));
  }
}

}  // namespace

CLookUp::Record CLookUp::changeRecord(std::string name, std::string type, std::string domain, bool isAdded) {
  return {{"name", std::move(name)},
          {"type", std::move(type)},
          {"domain", std::move(domain)},
          {"operation", isAdded ? "add" : "remove"}};
}

CLookUp::Record CLookUp::serviceRecord(std::string target, uint16_t port, std::string_view txtData) {
  Record record;
  while (!txtData.empty() && uint8_t(txtData[0]) < txtData.size()) {
    const std::size_t length = uint8_t(txtData[0]);
    addPairs(txtData.substr(1, length), record);
    txtData.remove_prefix(length + 1);
  }
  record["target"] = std::move(target);
  record["port"] = std::to_string(port);
  return record;
}
