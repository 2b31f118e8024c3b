// Writes the "description" of a script's dialog or panel in the layout language (docs/scripts.md, resources/README.md),
// and collects what that text cannot carry. Whatever a description holds, it never becomes more than one value there.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "plugin/core/values/CAgg.h"

class CJSConvertToPlyt {
 public:
  struct CPanelBackground {
    std::string itemID;  // "root" for the dialog itself
    int32_t color = 0, direction = 0, type = 0;
    bool operator==(const CPanelBackground&) const = default;
  };

  // UTF-8. With `warn` the dialog has the title and the label that mark those of documents.
  std::string convert(const CAgg& definition, bool warn);

  // What the text of the last conversion could not carry.
  bool isImage(const std::string& itemID) const { return images_.contains(itemID); }
  const std::vector<CPanelBackground>& backgrounds() const { return backgrounds_; }

  // An alignment in the words of layouts that name the direction too, such as "horizontal: align_left "; with
  // `ofChildren`, that of the elements inside. Empty for other values.
  static std::string ParamAlignment(const CAgg& value, bool ofChildren);

 private:
  std::string processElements(const CAgg& parent);
  std::string processDialogElement(const CAgg& element);
  void ParamBackground(const CAgg& element, const std::string& itemID);

  std::set<std::string> images_;
  std::vector<CPanelBackground> backgrounds_;
  bool warn_ = false;
};
