// The objects of the document that lost something, or lost a use. Each may be drawn elsewhere too, so none is changed:
// what is left of it goes into a copy. Whether the original can leave the file is settled in the end.
#pragma once

#include <map>
#include <set>
#include <string>
#include <unordered_map>

#include "host/pdf/objects/Entries.h"

namespace viewer::content {

struct Original {
  struct Version {
    Object copy;  // none for a stream of a page
    bool isBlank = true;
    std::set<int> pages;
  };

  Object object;
  std::map<std::string, Version> versions = {};  // by what makes them differ
  int pageWithoutIt = -1;                        // one on which all of it went
  bool isUncuttable = false;                     // nothing can be hidden of it while any page draws it

  // True when it holds what was under a mark. Else it is a font or the like.
  bool holdsRemoved() const { return !versions.empty() || pageWithoutIt >= 0; }
};

class Originals {
 public:
  Original& of(const Object& object) { return all_.try_emplace(identityOf(object), Original{object}).first->second; }
  const std::unordered_map<Identity, Original>& all() const { return all_; }

 private:
  std::unordered_map<Identity, Original> all_;
};

}  // namespace viewer::content
