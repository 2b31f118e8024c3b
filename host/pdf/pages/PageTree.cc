#include "host/pdf/pages/PageTree.h"

#include <qpdf/QPDFExc.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <set>
#include <vector>

namespace viewer {
namespace {

class PageTreeRepair {
 public:
  // Answers the number of pages below the node.
  int repairBelow(QPDFObjectHandle node, int depth = 1) {
    isTooDeep_ |= depth > kDeepest;
    if (isTooDeep_) return 0;
    inner_.insert(node.getObjGen());
    QPDFObjectHandle kids = node.getKey("/Kids");
    const std::vector<QPDFObjectHandle> all = kids.getArrayAsVector();
    std::vector<QPDFObjectHandle> good;
    int pages = 0;
    for (QPDFObjectHandle kid : all) {
      const bool isInner = kid.isDictionary() && kid.getKey("/Kids").isArray();
      if (!kid.isDictionary() || (isInner ? kid.isIndirect() && inner_.contains(kid.getObjGen()) : isOneTooMany(kid)))
        continue;
      pages += isInner ? repairBelow(kid, depth + 1) : 1;
      good.push_back(kid);
    }
    if (good.size() < all.size()) {
      kids.setArrayFromVector(good);
      isRepaired_ = true;
    }
    if (QPDFObjectHandle count = node.getKey("/Count"); !count.isInteger() || count.getIntValue() != pages) {
      node.replaceKey("/Count", QPDFObjectHandle::newInteger(pages));
      isRepaired_ = true;
    }
    return pages;
  }

  PageTreeState state() const {
    return isTooDeep_ ? PageTreeState::kUseless : isRepaired_ ? PageTreeState::kRepaired : PageTreeState::kSound;
  }

 private:
  static constexpr int kDeepest = 1000;  // a call for each level, here and in qpdf; no real tree has so many
  static constexpr int kMostRepeated = 1000;

  // A page may be listed again, and is copied then; but not so often that the copies fill the memory.
  bool isOneTooMany(const QPDFObjectHandle& page) {
    return page.isIndirect() && !pages_.insert(page.getObjGen()).second && ++repeated_ > kMostRepeated;
  }

  std::set<QPDFObjGen> inner_, pages_;
  int repeated_ = 0;
  bool isRepaired_ = false;
  bool isTooDeep_ = false;
};

// Some catalogues name a branch in place of the root. Of nodes in a circle none is the root.
QPDFObjectHandle rootAbove(QPDFObjectHandle node) {
  std::set<QPDFObjGen> passed;
  QPDFObjectHandle top = node;
  while (top.getKey("/Parent").isDictionary()) {
    if (!passed.insert(top.getObjGen()).second) return node;
    top = top.getKey("/Parent");
  }
  return top;
}

}  // namespace

PageTreeState repairPageTree(QPDF& pdf) try {
  QPDFObjectHandle catalog = pdf.getRoot();
  if (!catalog.getKey("/Pages").isDictionary()) return PageTreeState::kUseless;
  QPDFObjectHandle root = rootAbove(catalog.getKey("/Pages"));
  catalog.replaceKey("/Pages", root);
  root.removeKey("/Parent");
  if (!root.getKey("/Kids").isArray()) root.replaceKey("/Kids", QPDFObjectHandle::newArray());
  PageTreeRepair repair;
  repair.repairBelow(root);
  return repair.state();
} catch (const QPDFExc&) {  // there is no catalogue
  return PageTreeState::kUseless;
}

}  // namespace viewer
