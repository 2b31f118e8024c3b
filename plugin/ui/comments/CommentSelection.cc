#include "plugin/ui/comments/CommentSelection.h"

#include <algorithm>
#include <unordered_set>

#include "host/api/CoreTool.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostMemory.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/viewer/HFHVAnnot.h"

namespace {

// The annotation of the selection "Annotation", or null.
PDAnnot annotWithKeyboard(HVDoc document) {
  if (HavrView::selectionType(document) != Annotation_K) return {};
  const auto* annot = static_cast<const PDAnnot*>(HavrView::selectionData(document));
  return annot ? *annot : PDAnnot();
}

bool isForeign(PDAnnot annot) {
  if (!PDModel::isAnnotationValid(annot)) return false;
  const HSAtom subtype = PDModel::annotationSubtype(annot);
  return subtype != Popup_K && gCPDAnnotFactory->isGenericType(subtype);
}

bool isInGroup(const CPDAnnot& annot) {
  bool isMember = false;
  guarded([&] { isMember = CoreTool::isInGroup(annot.getPDPage(), annot.getAnnot()); });
  return isMember;
}

template <class Operation, class Subject>
std::vector<PDAnnot> annotsFrom(const Operation& operation, Subject subject) {
  int32_t count = 0;
  PDAnnot* annots = nullptr;
  operation(subject, &count, &annots);
  const HostBlock<PDAnnot> block(annots);
  return {annots, annots + count};
}

}  // namespace

std::vector<PDAnnot> selectedPDAnnots(HVDoc document) {
  return annotsFrom(HavrViewUserInterface::selectedAnnotations, document);
}

std::vector<PDAnnot> pdAnnotsOfSelectionData(void* data) {
  return annotsFrom(HavrViewUserInterface::annotationsOfSelectionData, data);
}

std::vector<CPDAnnot*> hvDocSelectionToCPDAnnotVector(HVDoc document, bool wholeSelectionOnly) {
  if (const PDAnnot annot = annotWithKeyboard(document))
    return pdAnnotArrayToCPDAnnotVector({&annot, 1}, wholeSelectionOnly);
  return pdAnnotArrayToCPDAnnotVector(selectedPDAnnots(document), wholeSelectionOnly);
}

std::vector<CPDAnnot*> pdAnnotArrayToCPDAnnotVector(std::span<const PDAnnot> annots, bool wholeSelectionOnly) {
  std::vector<CPDAnnot*> comments;
  for (const PDAnnot annot : annots) {
    if (CPDAnnot* comment = commentOf(annot))
      comments.push_back(comment);
    else if (wholeSelectionOnly && isForeign(annot))
      return {};
  }
  FillInGroupHoles(comments);
  return comments;
}

uint32_t countSelectedAnnots(HVDoc document) { return uint32_t(hvDocSelectionToCPDAnnotVector(document).size()); }

bool IsAnnotSelected(HVPageView pageView, PDAnnot annot) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  return HavrViewUserInterface::annotationIsSelected(document, annot) ||
         (annot && annotWithKeyboard(document) == annot);
}

void HVScrollToCPDAnnot(HVPageView pageView, CPDAnnot* comment, bool select) {
  const PDAnnot annot = comment->getAnnot();
  const int32_t page = comment->getPage();
  if (select) {
    const HVDoc document = HavrView::documentOfPageView(pageView);
    HavrViewUserInterface::clearAnnotationSelection(document);
    HavrViewUserInterface::selectAnnotations(document, page, &annot, 1);
  }
  HFHVAnnotScrollIntoView(pageView, page, annot);
}

std::vector<CPDAnnot*> groupMembersOf(const CPDAnnot& annot) {
  std::vector<CPDAnnot*> members;
  guarded([&] {
    const CSmartPDPage page = annot.getPDPage();
    for (PDAnnot member = CoreTool::firstOfGroup(page, annot.getAnnot()); member;
         member = CoreTool::nextOfGroup(page, member))
      if (CPDAnnot* comment = commentOf(member)) members.push_back(comment);
  });
  return members;
}

void FillInGroupHoles(std::vector<CPDAnnot*>& annots) {
  std::unordered_set<CPDAnnot*> members;  // most comments are in no group
  for (CPDAnnot* annot : annots)
    if (isInGroup(*annot) && !members.contains(annot))
      for (CPDAnnot* member : groupMembersOf(*annot)) members.insert(member);
  annots.insert(annots.end(), members.begin(), members.end());
  std::ranges::sort(annots);
  annots.erase(std::unique(annots.begin(), annots.end()), annots.end());
}

PDAnnot GetAnnotOrGroupMaster(HVPageView pageView, PDAnnot annot) {
  const PDPage page = HavrView::pageOfPageView(pageView);
  const PDAnnot master = page ? CoreTool::firstOfGroup(page, annot) : PDAnnot();
  return PDModel::isAnnotationValid(master) ? master : annot;
}

HVDoc GetAliveDoc(HVDoc document) {
  if (!document) document = HavrView::activeDocument();
  return HavrView::documentIsLive(document) ? document : HVDoc();
}
