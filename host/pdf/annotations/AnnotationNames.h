// The names (/NM) of the annotations of one page. They are the same in whatever encoding a program has written them.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "host/pdf/annotations/AnnotationList.h"

namespace viewer {

class AnnotationNames {
 public:
  explicit AnnotationNames(const AnnotationList& list) : list_(list) {}

  // If two annotations have the same name, answers the first in the list; null when there is none.
  PDAnnot find(std::string_view name);

  // Call this for every change; it costs nothing until somebody looks for a name.
  void forget() { isRead_ = false; }
  void added(PDAnnot annotation);          // after it joined the list
  void willBeRemoved(PDAnnot annotation);  // while it is still there
  void changed(PDAnnot annotation);        // its /NM differs, perhaps

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  const AnnotationList& list_;
  std::unordered_map<std::string, OrderedAnnotations, Hash, std::equal_to<>> byName_;
  std::unordered_map<PDAnnot, std::string_view> names_;  // the keys there
  bool isRead_ = false;
};

}  // namespace viewer
