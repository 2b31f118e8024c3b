// The prefixes that are in force while XML is written. Opening and closing a scope costs only what it binds.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

class NamespaceScopes {
 public:
  void push() { starts_.push_back(replaced_.size()); }
  void pop() {
    for (; replaced_.size() > starts_.back(); replaced_.pop_back())
      set(replaced_.back().first, replaced_.back().second);
    starts_.pop_back();
  }
  // Binds the prefix until the innermost scope ends.
  void bind(const std::string& prefix, const std::string& uri) {
    replaced_.emplace_back(prefix, uriOf(prefix));
    set(prefix, uri);
  }

  // Empty for a prefix that is not bound.
  std::string uriOf(const std::string& prefix) const {
    const auto found = uris_.find(prefix);
    return found == uris_.end() ? "" : found->second;
  }
  // The prefix that is bound to the URI; of several, the first in the alphabet.
  std::optional<std::string> prefixOf(const std::string& uri) const {
    const auto found = prefixes_.lower_bound({uri, ""});
    return found != prefixes_.end() && found->first == uri ? std::optional(found->second) : std::nullopt;
  }

 private:
  void set(const std::string& prefix, const std::string& uri) {
    prefixes_.erase({uriOf(prefix), prefix});
    uris_.erase(prefix);
    if (uri.empty()) return;
    uris_.emplace(prefix, uri);
    prefixes_.emplace(uri, prefix);
  }

  std::map<std::string, std::string> uris_;                    // by prefix
  std::set<std::pair<std::string, std::string>> prefixes_;     // URI and prefix
  std::vector<std::pair<std::string, std::string>> replaced_;  // prefixes, and the URIs that they had before
  std::vector<std::size_t> starts_;                            // of the scopes in that list
};
