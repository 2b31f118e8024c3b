// Settles which originals some page still draws. The others leave the file, also where resources that are inherited or
// common to many pages only list them. The content of a page without marks is read only when it lists one.
#pragma once

#include <set>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "host/redaction/document/CoveredAnnotations.h"

namespace viewer::content {

class Leftovers {
 public:
  // Takes the document as it will be, with those forms as overlays. Refuses when something that cannot be cut would
  // stay.
  Leftovers(Document& document, Workshop& workshop, std::span<const MarkedPage> marked,
            const CoveredAnnotations& annotations, const std::multimap<int, Object>& overlays);

  // Answers the pages that draw what was removed elsewhere.
  const std::set<int>& pagesShowingOriginals() const { return showing_; }
  void remove();

 private:
  struct Drawing {
    Object contents, resources;
    std::vector<Object> forms;  // on top: appearances and overlays
  };
  using Identities = std::unordered_set<Identity>;

  void mapWhatLeadsFrom(const Object& start);
  Identities leadingToOriginals(bool holdingRemoved) const;
  void follow(const Drawing& drawing, int page);
  void noteDrawn(const Object& resource, int page, Identities& seen);
  bool mayLeadToNews(const Object& object) const;
  void judge(const Original& original);
  bool isLeftOver(const Object& object) const;

  Document& document_;
  Workshop& workshop_;
  std::unordered_map<Identity, Object> mapped_;
  std::unordered_multimap<Identity, Identity> holders_;  // what refers to each
  Identities leadingToRemoved_, leadingToOthers_;
  Identities drawn_;          // of the originals
  size_t othersUndrawn_ = 0;  // of those that hold nothing removed
  std::set<int> showing_;
};

}  // namespace viewer::content
