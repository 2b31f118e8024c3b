// An "smb" URL in one spelling: a single "/" before the share, and the share in lower case. It is for others who build
// on this; nothing here connects to such a share (see CSMBConnector.h).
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
