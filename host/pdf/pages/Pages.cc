/*
 * Keeps the numbered list of a document's pages and hands out counted handles to them. A handle
 * names a place in one table that all documents share, together with the generation it was given
 * in; a place that is freed moves to the next generation, so old handles raise. Each PageList
 * remembers by object number which handle a page has. Insertion and removal both drop the cached
 * page numbers, raise the version, mark the store as changed and then tell the observers. The
 * functions for boxes and rotation read entries inherited through the page tree and fall back to
 * usable values.
 */
#include "host/pdf/pages/Pages.h"

#include <algorithm>
#include <bit>
#include <qpdf/QPDF.hh>
#include <utility>
#include <vector>

#include "host/api/CoreTool.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/DocumentHold.h"
#include "host/pdf/objects/Rectangles.h"

namespace viewer {
namespace {

// PDPage handles point at such a place. A place is used again with another generation.
struct Place {
  Page page;
  uint32_t generation = 1;
};

struct Places {
  std::vector<Place> all{1};  // a handle of index 0 is null
  std::vector<uint32_t> free;
};

// Never destroyed, so a document closed while the process exits can still free its places.
Places& places() {
  static Places& instance = *new Places;
  return instance;
}

// The reference points into a vector that acquire() may enlarge, so don't keep it across such a
// call.
Place& placeOf(PDPage handle) {
  std::vector<Place>& all = places().all;
  if (handle.index == 0 || handle.index >= all.size() || all[handle.index].generation != handle.generation)
    raise(kErrorBadParameter, "this page was given back or its document closed");
  return all[handle.index];
}

// A handle of generation 1 stops matching here, as its place now has generation 2. The page is
// cleared too, which lets go of its object.
void freePlace(PDPage handle) {
  Place& place = placeOf(handle);
  place.page = {};
  ++place.generation;
  places().free.push_back(handle.index);
}

std::vector<PageObserver*>& observers() {
  static auto& all = *new std::vector<PageObserver*>;
  return all;
}

constexpr HSFixedRect kLetter{0, 792 * kFixedOne, 612 * kFixedOne, 0};

// The new page gets the number after + 1, so -1 makes it page 0. The caller owns the returned
// reference and has to release it.
PDPage newPage(PDDoc handle, int32_t after, const HSFixedRect* mediaBox) {
  requireNoHold(handle);
  Document& document = documentOf(handle);
  PageList& pages = document.part<PageList>();
  const QPDFObjectHandle page = pages.insertBlank(after, *mediaBox);
  notify(Notifications::pagesWereInserted, handle, after, handle, after + 1, after + 1, 0);
  notify(Notifications::pagesDidChange, handle, kPagesInserted, after + 1, after + 1, 0);
  return pages.acquire(page);
}

void deletePages(PDDoc handle, int32_t first, int32_t last, const HSProgressMonitor*, void*) {
  PageList& pages = documentOf(handle).part<PageList>();
  if (first < 0 || last < first || last >= pages.count()) raise(kErrorBadParameter, "there are no such pages");
  requireNoHold(handle);
  notify(Notifications::pagesWillBeDeleted, handle, first, last);
  // A failure is held back until both notifications have carried its code, so whoever heard that
  // pages will be deleted also hears how it ended.
  const int32_t error = failureOf([&] { pages.remove(first, last); });
  notify(Notifications::pagesWereDeleted, handle, first, last, error);
  notify(Notifications::pagesDidChange, handle, kPagesDeleted, first, last, error);
  if (error) raiseAgain(error);
}

}  // namespace

// Handles still held outside become stale here and raise, rather than lead to a document that is
// gone.
PageList::~PageList() {
  for (const auto& [number, handle] : acquired_) freePlace(handle);
}

int32_t PageList::count() { return int32_t(document_.pdf().getAllPages().size()); }

QPDFObjectHandle PageList::at(int32_t number) {
  const std::vector<QPDFObjectHandle>& all = document_.pdf().getAllPages();
  if (number < 0 || size_t(number) >= all.size()) raise(kErrorBadParameter, "there is no such page");
  return all[size_t(number)];
}

// The first call after a change numbers all pages in one pass; later calls only look up.
int32_t PageList::numberOf(const QPDFObjectHandle& page) {
  if (numbers_.empty()) {
    int32_t number = 0;
    for (const QPDFObjectHandle& each : document_.pdf().getAllPages()) numbers_.emplace(each.getObjectID(), number++);
  }
  auto found = numbers_.find(page.getObjectID());
  return found == numbers_.end() ? -1 : found->second;
}

QPDFObjectHandle PageList::insertBlank(int32_t after, const HSFixedRect& mediaBox) {
  if (after < -1 || after >= count()) raise(kErrorBadParameter, "there is no such page");
  QPDF& pdf = document_.pdf();
  QPDFObjectHandle page = QPDFObjectHandle::newDictionary();
  page.replaceKey("/Type", QPDFObjectHandle::newName("/Page"));
  page.replaceKey("/MediaBox", arrayOf(normalised(mediaBox)));
  page.replaceKey("/Resources", QPDFObjectHandle::newDictionary());
  // Numbers and handles are both kept by object number, so the page needs one of its own before it
  // joins the tree.
  page = pdf.makeIndirectObject(page);
  if (after < 0)
    pdf.addPage(page, true);
  else
    pdf.addPageAt(page, false, at(after));
  // Pages behind the new one have moved up by one. The old numbers must go before observers are
  // told, since these may ask for numbers.
  numbers_.clear();
  ++version_;
  document_.store().changed();
  tellPageObservers([&](PageObserver& observer) { observer.pagesChanged(document_); });
  return page;
}

void PageList::remove(int32_t first, int32_t last) {
  // Going backwards keeps the remaining numbers valid: for 2 to 4 it removes 4, 3, 2. Forwards,
  // the page once numbered 4 would be at 3 after the first step.
  for (int32_t number = last; number >= first; --number) document_.pdf().removePage(at(number));
  numbers_.clear();
  ++version_;
  document_.store().changed();
  tellPageObservers([&](PageObserver& observer) { observer.pagesChanged(document_); });
}

// A page already referred to only has its count raised. Otherwise it takes a free place, or a new
// one at the end of the table, and starts from 0 references, which the last step makes 1.
PDPage PageList::acquire(const QPDFObjectHandle& page) {
  auto [known, isNew] = acquired_.try_emplace(page.getObjectID());
  PDPage& handle = known->second;
  Places& all = places();
  if (isNew) {
    if (all.free.empty()) {
      all.free.push_back(uint32_t(all.all.size()));
      all.all.emplace_back();
    }
    handle.index = all.free.back();
    all.free.pop_back();
    handle.generation = all.all[handle.index].generation;
    all.all[handle.index].page = {&document_, page, 0};
  }
  ++all.all[handle.index].page.references;
  return handle;
}

// Answers a copy, which stays usable when the table grows or the place is freed.
Page pageOf(PDPage handle) { return placeOf(handle).page; }

void retainPage(PDPage handle) { ++placeOf(handle).page.references; }

void releasePage(PDPage handle) {
  Page& page = placeOf(handle).page;
  if (--page.references > 0) return;
  // This has to come before freePlace(), which clears the document and object that are read here.
  page.document->part<PageList>().acquired_.erase(page.object.getObjectID());
  freePlace(handle);
}

QPDFObjectHandle inheritedEntry(QPDFObjectHandle page, const std::string& key) {
  static const std::string kParent = "/Parent";
  QPDFObjectHandle former;  // files from strangers may go in circles: one of these is met again
  size_t steps = 0;
  for (QPDFObjectHandle node = page; node.isDictionary(); node = node.getKey(kParent)) {
    if (node.hasKey(key)) return node.getKey(key);
    if (node.isSameObjectAs(former) || !node.hasKey(kParent)) break;
    // Remembers the nodes at steps 1, 2, 4, 8 and so on, so the gaps outgrow any circle. With
    // three nodes in a circle, the one remembered at step 4 is met again on the seventh visit.
    if (std::has_single_bit(++steps)) former = node;
  }
  return QPDFObjectHandle::newNull();
}

int32_t rotationOf(const QPDFObjectHandle& page) {
  QPDFObjectHandle entry = inheritedEntry(page, "/Rotate");
  if (!entry.isInteger()) return 0;
  // The remainder of a negative number is negative in C++, hence the second step: -90 becomes 270,
  // and 450 becomes 90. What is no quarter turn, such as 45, counts as 0.
  const int32_t rotation = int32_t((entry.getIntValue() % 360 + 360) % 360);
  return rotation % 90 == 0 ? rotation : 0;
}

HSFixedRect mediaBoxOf(const QPDFObjectHandle& page) {
  const std::optional<HSFixedRect> box = rectOf(inheritedEntry(page, "/MediaBox"));
  return box && !isEmpty(*box) ? *box : kLetter;
}

HSFixedRect cropBoxOf(const QPDFObjectHandle& page) {
  const HSFixedRect media = mediaBoxOf(page);
  const std::optional<HSFixedRect> box = rectOf(inheritedEntry(page, "/CropBox"));
  if (!box) return media;
  // A crop box can't reach beyond the media box; if the two don't overlap, the whole media box is
  // shown.
  const HSFixedRect crop = intersected(*box, media);
  return isEmpty(crop) ? media : crop;
}

HSFixedMatrix shownMatrixOf(const QPDFObjectHandle& page) {
  const HSFixedRect box = cropBoxOf(page);
  switch (rotationOf(page)) {
    case 90:
      // x becomes y - bottom and y becomes right - x, so the lower right corner lands at the
      // origin. A box of 612 by 792 is shown 792 wide and 612 high.
      return {0, -kFixedOne, kFixedOne, 0, -box.bottom, box.right};
    case 180:
      return {-kFixedOne, 0, 0, -kFixedOne, box.right, box.top};
    case 270:
      return {0, kFixedOne, -kFixedOne, 0, box.top, -box.left};
    default:
      return {kFixedOne, 0, 0, kFixedOne, -box.left, -box.bottom};
  }
}

void addPageObserver(PageObserver& observer) { observers().push_back(&observer); }
void removePageObserver(PageObserver& observer) { std::erase(observers(), &observer); }
// An observer removed by an earlier one is skipped, and one added meanwhile isn't told of this
// change.
void tellPageObservers(const std::function<void(PageObserver&)>& tell) {
  const std::vector<PageObserver*> all = observers();  // they may leave meanwhile
  for (PageObserver* observer : all)
    if (std::find(observers().begin(), observers().end(), observer) != observers().end()) tell(*observer);
}

void providePages() {
  HostTable& model = *gPDModelHFT;
  model.provide<PDModel::countPages, [](PDDoc document) { return documentOf(document).part<PageList>().count(); }>();
  model.provide<PDModel::acquirePage, [](PDDoc document, int32_t number) {
    PageList& pages = documentOf(document).part<PageList>();
    return pages.acquire(pages.at(number));
  }>();
  model.provide<PDModel::newPage, &newPage>();
  model.provide<PDModel::deletePages, &deletePages>();
  model.provide<PDModel::releasePage, &releasePage>();
  model.provide<PDModel::retainPage, [](PDPage page) {
    if (page) retainPage(page);
  }>();
  model.provide<PDModel::pageNumber, [](PDPage page) { return pageOf(page).number(); }>();
  model.provide<PDModel::pageDocument, [](PDPage page) { return pageOf(page).document->handle(); }>();
  model.provide<PDModel::pageObject, [](PDPage handle) {
    const Page page = pageOf(handle);
    return page.document->store().handleOf(page.object);
  }>();
  model.provide<PDModel::pageNumberFromObject, [](MoxObj dictionary) {
    ObjectStore* store = ObjectStore::find(dictionary);
    const QPDFObjectHandle object = objectIfAny(dictionary);
    // Objects that belong to no open document get -1, like those that the page list doesn't
    // contain.
    if (!store || !store->document() || !object.isInitialized()) return -1;
    return store->document()->part<PageList>().numberOf(object);
  }>();
  model.provide<PDModel::pageRotation, [](PDPage page) { return rotationOf(pageOf(page).object); }>();
  model.provide<PDModel::pageMediaBox,
                [](PDPage page, HSFixedRect* rect) { *rect = mediaBoxOf(pageOf(page).object); }>();
  model.provide<PDModel::pageCropBox, [](PDPage page, HSFixedRect* rect) { *rect = cropBoxOf(pageOf(page).object); }>();
  model.provide<PDModel::pageDefaultMatrix,
                [](PDPage page, HSFixedMatrix* matrix) { *matrix = shownMatrixOf(pageOf(page).object); }>();
  model.provide<PDModel::pageShownBox, [](PDPage handle, HSFixedRect* rect) {
    const QPDFObjectHandle page = pageOf(handle).object;
    *rect = transformed(shownMatrixOf(page), cropBoxOf(page));
  }>();
}

}  // namespace viewer
