/*
 * Makes comments searchable: the viewer asks a provider for the number of texts on a page, reads
 * them one by one, and trades its hits for a selection object. One CAnnotPDFSObj per searched
 * document lists the comments of one page at a time and answers by page and index, while its
 * observer methods set a flag that the viewer polls to learn that earlier texts are out of date.
 * The selection object owns a heap vector of the comments hit; its callbacks select, deselect and
 * free them, so they work without the searching object.
 */
#include "plugin/model/CAnnotPDFSObj.h"

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"
#include "plugin/viewer/HFHVAnnot.h"

namespace {

// The comments of one document as they are searched: those of the comments list, page by page.
class CAnnotPDFSObj : CPDAnnotFactoryObserver, CPDAnnotObserver, CPDAnnotFilterObserver {
 public:
  // Registers with three lists, and the destructor has to leave the same three, or a later change
  // would call into a freed object.
  explicit CAnnotPDFSObj(PDDoc document) : document_(document) {
    gCPDAnnotFactory->addObserver(this);
    gCPDAnnotFactory->addOmniObserver(this);
    gCPDAnnotFilter->addObserver(this);
  }
  ~CAnnotPDFSObj() override {
    gCPDAnnotFactory->removeObserver(this);
    gCPDAnnotFactory->removeOmniObserver(this);
    gCPDAnnotFilter->removeObserver(this);
  }

  // Lists the page anew at each call, even if it is the listed one, so that the count and the
  // indexes that follow it come from one state of the document.
  int32_t getNumObjects(int32_t page) {
    list(page);
    return int32_t(listed_.size());
  }

  // Answers the text of a comment in which to search; null when there is no such comment.
  const std::u16string* getStr(int32_t page, int32_t index) {
    CPDAnnot* const annot = at(page, index);
    if (!annot) return nullptr;
    // Blanks between the fields keep their words apart: author "Ann", subject "Note" and contents
    // "Hello" give "Ann Note Hello". An empty field still leaves its blank.
    const CAgg params = annot->getParams({author_K, subject_K, contents_K});
    text_ = params[author_K].toEStr().utf16() + u' ' + params[subject_K].toEStr().utf16() + u' ' +
            params[contents_K].toEStr().utf16();
    // The text lives in a member, so the pointer is good until the next comment is read or this
    // object is destroyed.
    return &text_;
  }

  PDAnnot annotAt(int32_t page, int32_t index) {
    CPDAnnot* const annot = at(page, index);
    return annot ? annot->getAnnot() : PDAnnot();
  }

  // Reading the flag resets it, so several changes between two calls are reported once.
  bool clearDirtyFlag() { return std::exchange(isDirty_, false); }

 private:
  // Keeps the handles of the comments rather than CPDAnnot pointers, which would dangle once a
  // comment is deleted; at() looks each handle up again. A page outside the document leaves an
  // empty list.
  void list(int32_t page) {
    listed_.clear();
    listedPage_ = page;
    if (page < 0 || page >= PDModel::countPages(document_)) return;
    gCPDAnnotFactory->internPage(document_, page);
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVectorForPage(document_, page, CPDSortBy::kSortByInternal, false,
                                                                   CPDFilterCategory::kFilterList))
      listed_.push_back(annot->getAnnot());
  }

  // Answers null for a comment that was deleted since the page was listed.
  CPDAnnot* at(int32_t page, int32_t index) {
    // Lists again for another page, but not after a change on the same one. So an index keeps its
    // meaning while a page is read: if comment 0 is deleted, index 1 still finds the same comment.
    if (page != listedPage_) list(page);
    return index >= 0 && std::size_t(index) < listed_.size() ? knownComment(listed_[std::size_t(index)]) : nullptr;
  }

  // --- What makes texts that were read before out of date
  void noteChange(const CPDAnnot* annot) {
    if (annot->getDoc() == document_) isDirty_ = true;
  }
  void didAddAnnot(CPDAnnot* annot) override { noteChange(annot); }
  void willDie(CPDAnnot* annot) override { noteChange(annot); }
  // A change of other properties, such as the colour, leaves the texts and their places as they
  // are and so does not count. One matching key is enough.
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override {
    for (HSAtom key :
         std::initializer_list<HSAtom>{contents_K, richContents_K, author_K, subject_K, page_K, inReplyTo_K, refType_K})
      if (change.has(key)) return noteChange(annot);
  }
  void filterChanged(CPDFilterCategory category, PDDoc document) override {
    if (category == CPDFilterCategory::kFilterList && document == document_) isDirty_ = true;
  }

  PDDoc document_;
  int32_t listedPage_ = -1;
  std::vector<PDAnnot> listed_;  // of that page
  std::u16string text_;
  bool isDirty_ = false;
};

// `client` is what the provider's create function returned. It was made a void* from a
// CAnnotPDFSObj*, so it must be cast back to that very type and not to one of the observer bases.
CAnnotPDFSObj& self(void* client) { return *static_cast<CAnnotPDFSObj*>(client); }

// --- Comments that a search has hit -------------------------------------------------------------------------

constexpr char kKind[] = "simpleAnnotSel";
constexpr char kType[] = "SimpleSelectHub";

using Hits = std::vector<PDAnnot>;

// Hits whose comment has gone meanwhile are left out, so the selection may hold fewer than
// `count`, even none. Until release() the unique_ptr frees the vector if a lookup throws.
HVSelectionObject createSelObj(void* client, const HVFindHit* hits, int32_t count, HSAtom* type) {
  if (type) *type = CAgg(kType).toHSAtom();
  auto annots = std::make_unique<Hits>();
  for (const HVFindHit& hit : std::span(hits, std::size_t(count)))
    if (const PDAnnot annot = self(client).annotAt(hit.page, hit.index)) annots->push_back(annot);
  Hits* const datum = annots.release();
  // The datum is the pointer to the vector, not the vector itself; that is why its size is that of
  // a pointer and hitsOf() dereferences twice.
  return HavrViewUserInterface::newSelectionObject(kKind, &datum, sizeof datum);
}

Hits& hitsOf(HVSelectionObject selection) {
  return **static_cast<Hits**>(HavrViewUserInterface::selectionObjectDatum(selection));
}

void freeHits(HVSelectionObject selection) {
  // The vector goes first, because the pointer to it is read out of the selection object.
  delete &hitsOf(selection);
  HavrViewUserInterface::destroySelectionObject(selection);
}

bool destroySelObj(void*, HVSelectionObject selection, HSAtom type) {
  // Type and kind must both be ours before the datum is touched: hitsOf() would take the datum of
  // another kind for a pointer to a vector.
  if (!selection || type != CAgg(kType).toHSAtom() ||
      HavrViewUserInterface::selectionObjectKind(selection) != CAgg(kKind).toHSAtom())
    return false;
  freeHits(selection);
  return true;
}

// Answers the found comments that are still there, by page.
std::map<int32_t, Hits> presentHits(HVSelectionObject selection) {
  // The map sorts by page, and within a page the hits keep their order. Showing relies on both to
  // find the last one.
  std::map<int32_t, Hits> pages;
  for (PDAnnot annot : hitsOf(selection))
    if (PDModel::isAnnotationValid(annot))
      if (const int32_t page = PDModel::annotationPageNumber(annot); page >= 0) pages[page].push_back(annot);
  return pages;
}

// Selects all hits but scrolls to one: with hits on pages 2 and 5, the view goes to the last hit
// of page 5.
void showHits(HVSelectionObject selection, HVDoc document) {
  const auto pages = presentHits(selection);
  for (const auto& [page, annots] : pages)
    HavrViewUserInterface::selectAnnotations(document, page, annots.data(), int32_t(annots.size()));
  if (!pages.empty())
    HFHVAnnotScrollIntoView(HavrView::pageViewOf(document), pages.rbegin()->first, pages.rbegin()->second.back());
}

void hideHits(HVSelectionObject selection, HVDoc document) {
  for (const auto& [page, annots] : presentHits(selection))
    HavrViewUserInterface::deselectAnnotations(document, annots.data(), int32_t(annots.size()));
}

// --- What the host calls ------------------------------------------------------------------------------------

int32_t getStr(void* client, int32_t, int32_t page, int32_t index, const char16_t** text, HVFindWordInfo* words) {
  // The whole text is passed off as one word. The result counts bytes without the closing zero:
  // "Ann Note Hello" has 14 characters and gives 28. Without a comment it is 0 and `text` stays
  // untouched.
  if (words) words->wordCount = 1;
  const std::u16string* const found = self(client).getStr(page, index);
  if (!found) return 0;
  *text = found->c_str();
  return int32_t(found->size() * sizeof(char16_t));
}

const HVSelectionObjectKind kHitsKind{.name = kKind, .show = &showHits, .hide = &hideHits, .free = &freeHits};

const HVFindProvider kProvider{
    .name = "Markup",
    .create = [](void*, PDDoc document, int32_t) -> void* { return new CAnnotPDFSObj(document); },
    .destroy = [](void* client) { delete static_cast<CAnnotPDFSObj*>(client); },
    .memClean = [](void*) { return int16_t(0); },
    .getNumObjects = [](void* client, int32_t page) { return self(client).getNumObjects(page); },
    .getStr = &getStr,
    .createSelObj = &createSelObj,
    .destroySelObj = &destroySelObj,
    .clearDirtyFlag = [](void* client) { return self(client).clearDirtyFlag(); },
};

}  // namespace

// The viewer receives addresses, which is why both records are constants of the file and not
// locals.
void CAnnotPDFSObjInit() {
  HavrViewUserInterface::registerSelectionObjectKind(&kHitsKind);
  HavrViewUserInterface::registerFindProvider(&kProvider);
}
