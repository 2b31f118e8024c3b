// The URL of a resource, as people, feeds and servers write it: any text is taken, and none throws.
//
//   ResourceUrl("HTTP://Host:80/a%2bb/../ü.xml").key() == ResourceUrl("http://host/%c3%bc.xml").key()
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "synchronizer/shared/uri/URIReference.h"

class ResourceUrl {
 public:
  explicit ResourceUrl(std::string_view text);

  std::string text() const { return std::string(uri_); }  // fit for a request; escapes stay as they were written
  std::string key() const;  // the same for all spellings of one resource, with or without a password
  static std::string keyOf(std::string_view text);  // the same, but a local URL is a name and stays as it is

  std::string scheme() const { return std::string(uri_.scheme); }
  bool isRelative() const { return !uri_.scheme.isSpecified(); }
  bool isHttp() const { return (scheme() == "http" || scheme() == "https") && !server().empty(); }
  bool isFile() const { return scheme() == "file"; }
  std::string server() const { return uri_.hostAndPort(); }
  std::string site() const { return scheme() + "://" + server(); }
  std::string filePath() const;  // empty unless it names a file of this machine

  // Answers name and password, with a colon between them and their escapes; empty without a password.
  std::string login() const;
  ResourceUrl withoutLogin() const;  // a mere name stays

  ResourceUrl resolve(std::string_view reference) const;
  // Answers none unless the reference is relative and stays on this site, which "//other.host/" does not.
  std::optional<ResourceUrl> resolveOnSite(std::string_view reference) const;
  ResourceUrl folder() const;    // the one that it lies in, also when it is a folder itself
  ResourceUrl asFolder() const;  // with a "/" at its end
  ResourceUrl child(std::string_view name) const;
  // Answers its path from that folder on, without escapes; empty when it lies elsewhere, or hides a separator.
  std::string pathBelow(const ResourceUrl& folder) const;

 private:
  explicit ResourceUrl(URIReference uri) : uri_(std::move(uri)) {}
  std::string normalPath() const;

  URIReference uri_;
};
