// Tells whether two objects of one document, or of two, say the same: a comment in a file, and the one that it came
// from. References count for what they lead to.
//
// One comparison for many pairs looks at what they share, such as fonts, only once. Nobody may change the objects
// meanwhile.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "host/pdf/objects/Entries.h"

namespace viewer {

class EqualContents {
 public:
  // Leaves those entries of the two dictionaries out. Answers false also for what is very large or cannot be read.
  bool areEqual(const Object& one, const Object& other, const std::set<std::string>& except = {});

 private:
  using Pair = std::pair<Identity, Identity>;
  void openEntries(Object one, Object other, const std::set<std::string>& except);
  bool areAlike(Object one, Object other);

  std::vector<std::pair<Object, Object>> open_;  // chains of references may be longer than the stack is deep
  std::set<Pair> met_;
  std::set<Pair> shared_;  // indirect objects that earlier comparisons have found equal
};

}  // namespace viewer
