// The tagged structure of a document, as far as it tells where its elements lie on the pages.
#include <unordered_map>
#include <unordered_set>

#include "host/api/PDSRead.h"
#include "host/content/MarkedContent.h"
#include "host/core/FixedNumbers.h"
#include "host/core/ForeignNames.h"
#include "host/core/HostStart.h"
#include "host/exchange/ExchangeStart.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

using namespace content;

std::vector<Object> kidsOf(const Object& element) { return itemsOf(entry(element, "/K")); }

// Answers the number of marked content; nothing unless it lies in a page's own stream.
std::optional<int> contentNumberOf(Object kid) {
  // A kid is either the bare number or a dictionary with /MCID. With /Stm the number counts within
  // another stream, where it may equal one of the page's; the dictionary itself is then taken,
  // which is no integer, and the answer is nothing.
  Object number = kid.isDictionary() && !kid.hasKey("/Stm") ? kid.getKey("/MCID") : kid;
  return number.isInteger() ? std::optional(number.getIntValueAsInt()) : std::nullopt;
}

// A kid may name its own; an element that names none lies on that of an element above it.
Object pageOfKid(Object element, const Object& kid) {
  // Bounds the climb, as damaged parents may form a ring.
  constexpr int kFarthest = 100;
  Object page = entry(kid, "/Pg");
  // Looks at the element itself before its parents. When none names a page, what comes back is no
  // dictionary, and callers must expect that.
  for (int steps = 0; !page.isDictionary() && element.isDictionary() && steps < kFarthest; ++steps) {
    page = element.getKey("/Pg");
    element = element.getKey("/P");
  }
  return page;
}

// Keeps two things for its document: which elements own which numbers on a page, read from the
// tree once when first needed, and the boxes of those numbers, measured page by page on demand. A
// change of contents drops the boxes but not the owners.
class Structure : public PageObserver {
 public:
  explicit Structure(Document& document) : document_(document) { addPageObserver(*this); }
  // Without this, the next change of a page would be told to an object that is gone.
  ~Structure() override { removePageObserver(*this); }

  std::optional<Box> boxOf(const Object& page, int number) {
    const auto [known, isNew] = boxes_.try_emplace(page.getObjectID());
    // The map is kept even when it is empty, so a page without marked content is not measured
    // again at each question.
    if (isNew) known->second = markedContentOf(page);
    const auto box = known->second.find(number);
    return box != known->second.end() ? std::optional(box->second) : std::nullopt;
  }

  // An element reaches round all its content on the page, so that the room between two lines belongs to it.
  Object elementAt(const Object& page, Point point) {
    if (!isRead_) readTree();
    Object smallest = Object::newNull();
    double least = Box::kFar;
    // Just the numbers that an element holds itself are counted, not those of the elements below
    // it.
    for (const auto& [element, numbers] : owners_[page.getObjectID()]) {
      Box all;
      for (const int number : numbers) all.add(boxOf(page, number).value_or(Box()));
      // The smallest box wins: where a paragraph of 200 by 50 and a link of 40 by 12 both contain
      // the point, 480 is less than 10000 and the link is answered. Of equal areas the one met
      // first stays.
      if (all.contains(point) && all.width() * all.height() < least)
        smallest = element, least = all.width() * all.height();
    }
    return smallest;
  }

 private:
  // One element's content on one page. An element that runs over two pages has an owner in the
  // list of each.
  struct Owner {
    Object element;
    std::vector<int> numbers;
  };

  void readTree() {
    // Set before the walk, so that one broken off by an exception is not begun again.
    isRead_ = true;
    std::unordered_set<Identity> seen;
    for (std::vector<Object> open{entry(document_.pdf().getRoot(), "/StructTreeRoot")}; !open.empty();) {
      Object element = open.back();
      open.pop_back();
      // Guards against elements reached twice, or a tree that leads back into itself, which would
      // keep the loop going forever.
      if (!element.isDictionary() || !seen.insert(identityOf(element)).second) continue;
      for (const Object& kid : kidsOf(element))
        if (const std::optional<int> number = contentNumberOf(kid))
          note(element, pageOfKid(element, kid), *number);
        else
          open.push_back(kid);
    }
  }

  void note(const Object& element, const Object& page, int number) {
    std::vector<Owner>& owners = owners_[page.getObjectID()];
    // Comparing with the last owner is enough, because readTree notes all the numbers of one
    // element before it turns to another.
    if (owners.empty() || !owners.back().element.isSameObjectAs(element)) owners.push_back({element, {}});
    owners.back().numbers.push_back(number);
  }

  void pageContentsChanged(Document& document, int32_t) override {
    // Changes in other documents are reported here too. The boxes of all pages go, since they are
    // kept by object number and not by the page number that is passed.
    if (&document == &document_) boxes_.clear();
  }

  Document& document_;
  bool isRead_ = false;
  // The key of both maps is the number of the page's object.
  std::unordered_map<int, std::vector<Owner>> owners_;
  std::unordered_map<int, std::map<int, Box>> boxes_;
};

MoxObj elementAtPoint(PDPage handle, const HSFixedPoint* point) {
  const Page page = pageOf(handle);
  return page.document->store().handleOf(
      page.document->part<Structure>().elementAt(page.object, {toDouble(point->h), toDouble(point->v)}));
}

HSAtom elementKid(MoxObj handle, int32_t index, MoxObj* kidHandle, MoxObj* pageHandle) {
  const Object element = objectOf(handle);
  Object kids = entry(element, "/K");
  // A single kid may stand without an array and then has index 0; any other index gives null.
  Object kid = kids.isArray() ? kids.getArrayItem(index) : index == 0 ? kids : Object::newNull();
  const bool isReference = hasName(kid, "/Type", "/OBJR");
  Object page = pageOfKid(element, kid);
  *kidHandle = ObjectStore::of(handle).handleOf(isReference ? kid.getKey("/Obj") : kid);
  *pageHandle = page.isDictionary() ? ObjectStore::of(handle).handleOf(page) : MoxObj();
  if (isReference) return atom("OBJR");
  if (contentNumberOf(kid)) return atom("MC");
  // Elements are known by their /S. Content in a stream other than the page's ends here too and
  // gets no atom.
  return entry(kid, "/S").isName() ? atom("StructElem") : kNoAtom;
}

// The page must be the one the kid lies on, as the same numbers occur on other pages. Without a
// box the answer is false and the rectangle stays untouched.
bool markedContentBox(MoxObj kid, PDPage handle, HSFixedRect* rect) {
  const Page page = pageOf(handle);
  const std::optional<int> number = contentNumberOf(objectOf(kid));
  const std::optional<Box> box = number ? page.document->part<Structure>().boxOf(page.object, *number) : std::nullopt;
  if (box) *rect = {toFixed(box->left), toFixed(box->top), toFixed(box->right), toFixed(box->bottom)};
  return box.has_value();
}

}  // namespace

void provideStructure() {
  HostTable& table = *gPDSReadHFT;
  table.provide<PDSRead::structureType, [](MoxObj element) {
    // The name carries its slash, which is cut off; an element without a type gives an empty text.
    Object type = entry(objectOf(element), "/S");
    return atomOfStranger(type.isName() ? type.getName().substr(1) : "");
  }>();
  table.provide<PDSRead::elementAtPoint, &elementAtPoint>();
  table.provide<PDSRead::countKids, [](MoxObj element) { return int32_t(kidsOf(objectOf(element)).size()); }>();
  table.provide<PDSRead::elementKid, &elementKid>();
  table.provide<PDSRead::markedContentBox, &markedContentBox>();
}

}  // namespace viewer
