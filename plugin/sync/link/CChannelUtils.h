// The text of a command and of its reply, "Name?key=value&key=value", as the plug-in writes and reads it.
//
// Texts are UTF-8. Nothing fails: what is malformed is passed over, and what is no number is 0.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "synchronizer/shared/ResourceState.h"

namespace CChannelUtils {

using Parameters = std::map<std::string, std::string, std::less<>>;

struct ParsedMessage {
  std::string name;
  Parameters parameters;  // still escaped

  bool has(std::string_view key) const { return parameters.contains(key); }
  std::string_view raw(std::string_view key) const;  // empty when it is missing
  std::string text(std::string_view key) const;
  int32_t number(std::string_view key) const;
  std::vector<ResourceID> getResourceIDList(std::string_view key) const;
};

std::string encodeParam(std::string_view value);
std::string decodeParam(std::string_view value);  // up to its first zero byte

std::string writeMessage(std::string_view name, const Parameters& parameters);
ParsedMessage parseMessage(std::string_view payload);  // the last "=" of a parameter divides key and value

}  // namespace CChannelUtils
