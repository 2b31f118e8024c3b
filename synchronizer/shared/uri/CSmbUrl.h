// An "smb" URL in one spelling: a single "/" before the share, and the share in lower case.
#pragma once

#include <string>

#include "synchronizer/shared/uri/URIReference.h"

class CSmbUrl : public URIReference {
 public:
  CSmbUrl(std::string_view url, bool repair);
  const std::string& getShare() const { return share_; }  // empty when the path names none

  static std::string shareOf(const URIReference& uri);  // as it is written there

 private:
  std::string share_;
};
