#include "plugin/stamps/redaction/DeleteMarks.h"

#include <map>
#include <set>

#include "host/api/Mox.h"
#include "host/api/viewer/LongWork.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

// Maps annotations to those that name them. Files of other programs have replies on other pages, and of any subtype.
std::multimap<PDAnnot, PDAnnot> followersIn(PDDoc document) {
  std::multimap<PDAnnot, PDAnnot> followers;
  for (int32_t number = 0; number < PDModel::countPages(document); ++number) {
    const CSmartPDPage page(document, number);
    for (int32_t index = 0; index < PDModel::countAnnotations(page); ++index) {
      const PDAnnot annot = PDModel::annotationAt(page, index);
      const HSAtom link = PDModel::annotationSubtype(annot) == Popup_K ? Parent_K : IRT_K;
      const MoxObj named = Mox::entryValue(PDModel::annotationObject(annot), link);
      if (Mox::objectType(named) == kMoxDictionary) followers.emplace(PDModel::annotationFromObject(named), annot);
    }
  }
  return followers;
}

void remove(PDDoc document, PDAnnot annot) {
  const int32_t number = PDModel::annotationPageNumber(annot);
  if (number < 0) return;  // it went with another
  const bool isPopup = PDModel::annotationSubtype(annot) == Popup_K;
  if (CPDAnnot* const comment = isPopup ? nullptr : gCPDAnnotFactory->fromPDAnnot(number, annot))
    return comment->destroy(false);
  const CSmartPDPage page(document, number);
  PDModel::removeAnnotation(page, PDModel::annotationIndex(page, annot));
}

// Removes the annotations from all pages: in damaged files, more than one page may list the same one.
void removeFromAllPages(PDDoc document, const std::set<PDAnnot>& annots) {
  for (int32_t number = 0; number < PDModel::countPages(document); ++number) {
    const CSmartPDPage page(document, number);
    for (int32_t index = PDModel::countAnnotations(page); index-- > 0;)
      if (index < PDModel::countAnnotations(page) && annots.contains(PDModel::annotationAt(page, index)))
        PDModel::removeAnnotation(page, index);
  }
}

}  // namespace

void DeleteMarks(PDDoc document, std::vector<PDAnnot> marks) {
  const std::multimap<PDAnnot, PDAnnot> followers = followersIn(document);
  std::set<PDAnnot> known(marks.begin(), marks.end());
  std::vector<PDAnnot> doomed = std::move(marks);
  for (size_t index = 0; index < doomed.size(); ++index)
    for (auto [follower, end] = followers.equal_range(doomed[index]); follower != end; ++follower)
      if (known.insert(follower->second).second) doomed.push_back(follower->second);

  const CPDUndoableBlock block(document, true);
  for (const PDAnnot annot : doomed) {
    remove(document, annot);
    HavrViewUserInterface::LongWork::isToStop();  // other windows live meanwhile, but nobody can stop it any more
  }
  removeFromAllPages(document, known);
}
