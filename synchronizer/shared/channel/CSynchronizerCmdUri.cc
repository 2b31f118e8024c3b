#include "synchronizer/shared/channel/CSynchronizerCmdUri.h"

#include "synchronizer/shared/uri/UriUtils.h"

const std::string& CSynchronizerCmdUri::getParameterValue(std::string_view key) const {
  static const std::string empty;
  const auto found = parameters_.find(key);
  return found == parameters_.end() ? empty : found->second;
}

std::string CSynchronizerCmdUri::getUri() const {
  std::string text = name_.empty() ? "" : UriUtils::escape(name_) + "?";
  const char* separator = "";
  for (const auto& [key, value] : parameters_) {
    text += separator + UriUtils::escape(key) + "=" + UriUtils::escape(value);
    separator = "&";
  }
  return text;
}

void CSynchronizerCmdUri::parse(std::string_view text) {
  std::size_t end = text.find('?');
  name_ = UriUtils::unescape(text.substr(0, end));
  while (end != std::string_view::npos) {
    text.remove_prefix(end + 1);
    end = text.find('&');
    parseParameter(text.substr(0, end));
  }
}

void CSynchronizerCmdUri::parseParameter(std::string_view parameter) {
  const std::size_t equals = parameter.find('=');
  if (parameter.empty() || equals == 0) return;
  const std::string_view value = equals == std::string_view::npos ? "" : parameter.substr(equals + 1);
  setParameterValue(UriUtils::unescape(parameter.substr(0, equals)), UriUtils::unescape(value));
}
