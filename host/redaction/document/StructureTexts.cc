/*
 * Takes the describing texts out of structure elements that lost content, and out of the elements
 * above them, whose texts may repeat what is gone. The constructor turns marked pages, originals
 * and covered annotations into lookup tables. With these, clean() collects the losers and then
 * climbs from each. On the way down the tree, kids that refer to removed annotations are dropped,
 * and references to objects that a marked page has copied are turned to its copies.
 */
#include "host/redaction/document/StructureTexts.h"

#include <algorithm>
#include <map>

namespace viewer::content {
namespace {

void removeTexts(Object element) {
  for (const char* key : {"/ActualText", "/Alt", "/E", "/T", "/AF", "/Phoneme"}) element.removeKey(key);
  // Attributes describe tables and printed fields in words; /P is a list of any names and values.
  for (const Object& attributes : itemsOf(element.getKey("/A")))
    if (Object entries = entriesOf(attributes); entries.isDictionary())
      for (const char* key : {"/Summary", "/Short", "/Desc", "/P"}) entries.removeKey(key);
}

class Structure {
 public:
  Structure(std::span<const MarkedPage> pages, const Originals& originals, const CoveredAnnotations& annotations)
      : originals_(originals), annotations_(annotations) {
    for (const MarkedPage& page : pages) {
      pages_.emplace(identityOf(page.object), &page);
      for (const auto& [owner, number] : page.cutContent) {
        cut_.emplace(identityOf(owner), number);
        cut_.emplace(nullptr, number);  // for elements that name no page
        // The numbers are positions in the array that the parent tree keeps for the owner:
        // /StructParents 7 with numbers 3 and 5 gives wanted_[7] = {3, 5}. The bare wanted_[...]
        // below only make an empty list, which is enough where a key leads straight to one
        // element.
        wanted_[numberEntry(owner, "/StructParents", -1)].push_back(number);
      }
      for (const auto& [original, copy] : page.copies) wanted_[numberEntry(copy, "/StructParent", -1)];
    }
    for (const auto& [identity, original] : originals.all())
      if (original.holdsRemoved()) wanted_[numberEntry(original.object, "/StructParent", -1)];
    for (const auto& [identity, annotation] : annotations.all()) wanted_[numberEntry(annotation, "/StructParent", -1)];
  }

  // Takes the texts out of all elements that have lost content, and answers their attached files. The elements are
  // looked for in both ways that a file has, down the tree and by its parent tree: in many files one of them is wrong.
  std::vector<Object> clean(const Object& root) {
    std::vector<Object> files;
    // Goes before the climb, which needs the parents_ filled here.
    goDown(root);
    goThroughParentTree(entry(root, "/ParentTree"));
    Seen done;
    while (!losers_.empty()) {
      Object element = losers_.back();
      losers_.pop_back();
      if (!element.isDictionary() || !done.isNew(element)) continue;
      // Must be copied before removeTexts(), which takes /AF away.
      std::ranges::copy(itemsOf(element.getKey("/AF")), std::back_inserter(files));
      removeTexts(element);
      // Climbs both by /P and by the parents met on the way down, since either may be missing. A
      // null /P is dropped when its turn comes.
      losers_.push_back(element.getKey("/P"));
      for (auto [above, end] = parents_.equal_range(identityOf(element)); above != end; ++above)
        losers_.push_back(above->second);
    }
    return files;
  }

 private:
  void goDown(const Object& root) {
    std::vector<std::pair<Object, Identity>> open{{root, nullptr}};  // with the page that was named last
    while (!open.empty()) {
      auto [element, page] = open.back();
      open.pop_back();
      if (!nodes_.isNew(element)) continue;
      page = pageOf(element, page);
      std::vector<Object> kids = itemsOf(entry(element, "/K"));
      for (Object& kid : kids) {
        // Asked for each kid, also for bare numbers, which stand for marked content. The call also
        // exchanges references for copies.
        if (hasLost(kid, pageOf(kid, page))) losers_.push_back(element);
        if (!kid.isDictionary()) continue;
        // Noted even if the kid was visited before, so that an element under two parents leads to
        // both.
        parents_.emplace(identityOf(kid), element);
        open.emplace_back(kid, page);
      }
      const auto isGone = [this](const Object& kid) {
        return annotations_.contains(kid) || annotations_.contains(entry(kid, "/Obj")) ||
               annotations_.contains(entry(kid, "/StmOwn"));
      };
      if (std::erase_if(kids, isGone)) {
        element.replaceKey("/K", Object::newArray(kids));
        losers_.push_back(element);
      }
    }
  }

  static Identity pageOf(const Object& node, Identity inherited) {
    Object page = entry(node, "/Pg");
    return page.isDictionary() ? identityOf(page) : inherited;
  }

  // Tells whether the kid points at lost content, and on a marked page turns its /Stm and /Obj to
  // the copies. The kid is a handle to a shared object, so that change reaches the tree.
  bool hasLost(Object kid, Identity page) {
    Object number = kid.isInteger() ? kid : entry(kid, "/MCID"), form = entry(kid, "/Stm");
    bool isLoser = false;
    if (number.isInteger()) {
      // A form with its own /StructParents numbers its content itself: number 4 is then looked up
      // as {form, 4}, otherwise as {page, 4}. Where no page is named the key is {null, 4}, which
      // matches a cut 4 of any marked page.
      const bool hasOwnNumbers = !entry(form, "/StructParents").isNull();
      isLoser = cut_.contains({hasOwnNumbers ? identityOf(form) : page, number.getIntValue()});
    }
    const auto marked = pages_.find(page);
    // On a page that is named but not marked, referring to an original does not by itself make a
    // loser.
    if (const auto original = originals_.all().find(identityOf(entry(kid, "/Obj"))); original != originals_.all().end())
      isLoser = isLoser || !page || marked != pages_.end();
    if (marked == pages_.end()) return isLoser;
    for (const char* key : {"/Stm", "/Obj"})
      if (const auto copy = marked->second->copies.find(identityOf(entry(kid, key)));
          copy != marked->second->copies.end())
        kid.replaceKey(key, copy->second);
    return isLoser;
  }

  void goThroughParentTree(const Object& tree) {
    Seen seen;
    for (std::vector<Object> open{tree}; !open.empty();) {
      const Object node = open.back();
      open.pop_back();
      if (!seen.isNew(node)) continue;
      std::ranges::copy(itemsOf(entry(node, "/Kids")), std::back_inserter(open));
      std::vector<Object> pairs = itemsOf(entry(node, "/Nums"));
      for (size_t i = 0; i + 1 < pairs.size(); i += 2) {
        const auto wanted = wanted_.find(numberOf(pairs[i]));
        if (wanted == wanted_.end()) continue;
        Object& elements = pairs[i + 1];
        // A value that is no array is the element itself. Of an array only the cut numbers count,
        // and those outside its range are ignored.
        if (!elements.isArray()) losers_.push_back(elements);
        for (const int number : wanted->second)
          if (elements.isArray() && number >= 0 && number < elements.getArrayNItems())
            losers_.push_back(elements.getArrayItem(number));
      }
    }
  }

  const Originals& originals_;
  const CoveredAnnotations& annotations_;
  std::unordered_map<Identity, const MarkedPage*> pages_;
  std::set<std::pair<Identity, long long>> cut_;  // marked content, by its page or form
  std::map<double, std::vector<int>> wanted_;     // by keys of the parent tree
  Seen nodes_;
  std::unordered_multimap<Identity, Object> parents_;
  std::vector<Object> losers_;
};

}  // namespace

// A document without a structure tree gives an empty answer.
std::vector<Object> removeStructureTexts(Object catalog, std::span<const MarkedPage> pages, const Originals& originals,
                                         const CoveredAnnotations& annotations) {
  Object root = catalog.getKey("/StructTreeRoot");
  return root.isDictionary() ? Structure(pages, originals, annotations).clean(root) : std::vector<Object>();
}

}  // namespace viewer::content
