/*
 * Rewrites the path of an "smb" URL so that its share has one spelling; a path without a share
 * stays as it was.
 */
#include "synchronizer/shared/uri/CSmbUrl.h"

CSmbUrl::CSmbUrl(std::string_view url, bool repair) : URIReference(url, repair) {
  Component share(shareOf(*this));
  if (share.isEmpty()) return;
  share.toLowerCase();
  share_ = share.getValue();
  const std::string& old = path.getValue();
  // For "//Docs/A/b" the old share starts at 2 and is 4 long, so "/A/b" is kept and the result is
  // "/docs/A/b".
  path = Component("/" + share_ + old.substr(old.find_first_not_of('/') + share_.size()));
}

std::string CSmbUrl::shareOf(const URIReference& uri) {
  const std::string path(uri.path);
  const std::size_t start = path.find_first_not_of('/');
  return start == std::string::npos ? "" : path.substr(start, path.find('/', start) - start);
}
