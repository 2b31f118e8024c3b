/*
 * Decides which of two comments or records comes first, and sorts lists of comments by that. Each
 * operand is wrapped in a Subject, which reads a property when it is first asked for and then
 * keeps it. isLess takes the answer of compareByKey and, on a tie, walks down the fixed order. The
 * call operators build two Subjects for each comparison, while sort builds one per comment and
 * keeps it until the list is in order. The last functions give the orders their localized names.
 */
#include "plugin/model/CPDAnnotLess.h"

#include <algorithm>
#include <compare>
#include <limits>
#include <optional>
#include <string>

#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnot.h"
#include "resources/strings/sorting.h"

using enum CPDSortBy;

// A comment or record that is being compared. What was read stays: a sort compares each comment many times.
class CPDAnnotLess::Subject {
 public:
  // Either annot_ or record_ is set, and the readers choose by annot_. Both are borrowed, so the
  // comment or record must outlive its Subject.
  explicit Subject(const CPDAnnot* annot) : annot_(annot) {}
  explicit Subject(const CAgg& record) : record_(&record) {}

  int32_t page() {
    return known(page_, [this] { return annot_ ? annot_->getPage() : (*record_)[page_K].toHSInt32(); });
  }
  int32_t seqNum() {
    return known(seqNum_, [this] { return get(seqNum_K).toHSInt32(); });
  }
  const std::u16string& name() {
    return known(name_, [this] { return get(name_K).toEStr().utf16(); });
  }
  const std::u16string& author() { return common().author; }
  const std::u16string& type() { return common().type; }
  int64_t modified() { return common().modified; }  // seconds
  // Kept apart from Common, since turning it needs the rotation of the page. Two comments on
  // different pages never get as far as asking for it. A record's rectangle is taken as it stands.
  const HSFixedRect& rect() {
    return known(rect_, [this] { return annot_ ? RectAsRead(*annot_, common().rect) : common().rect; });
  }

 private:
  // What comments that are equal otherwise are compared by: one reading costs hardly more than one property. The texts
  // are UTF-16, since the bytes of different encodings have no order.
  struct Common {
    std::u16string author, type;
    int64_t modified;
    HSFixedRect rect;
  };
  // Stands in for a missing date, so such a comment counts as later than any dated one and comes
  // before them.
  static constexpr int64_t kNewest = std::numeric_limits<int64_t>::max();

  template <class Value, class Read>
  static const Value& known(std::optional<Value>& value, Read read) {
    if (!value) value = read();
    return *value;
  }
  CAgg get(HSAtom key) const { return annot_ ? annot_->getParam(key) : (*record_)[key]; }

  const Common& common() {
    return known(common_, [this] {
      // One request fetches all four properties of a comment. For a record `own` stays empty, and
      // `params` refers to the record itself without copying it.
      const CAgg own = annot_ ? annot_->getParams({author_K, type_K, modDate_K, rect_K}) : CAgg();
      const CAgg& params = annot_ ? own : *record_;
      const CAgg& date = params[modDate_K];
      return Common{params[author_K].toEStr().utf16(), params[type_K].toEStr().utf16(),
                    date.getType() != CAgg::kVoid ? miTimeSeconds(date.toHSTimeRec()) : kNewest,
                    params[rect_K].toFixedRect()};
    });
  }

  const CPDAnnot* annot_ = nullptr;
  const CAgg* record_ = nullptr;
  std::optional<int32_t> page_, seqNum_;
  std::optional<std::u16string> name_;
  std::optional<Common> common_;
  std::optional<HSFixedRect> rect_;
};

HSFixedRect RectAsRead(const CPDAnnot& annot, const HSFixedRect& rect) {
  int32_t rotation = 0;
  // If the host raises here, the rotation stays 0 and the rectangle comes back unturned.
  guarded([&] { rotation = PDModel::pageRotation(annot.getPDPage()); });
  return HFFixedRectRotate(rect, -rotation);
}

std::strong_ordering CPDAnnotLess::compareByKey(Subject& a, Subject& b) const {
  switch (key_) {
    case kSortByPage:
    case kSortByPageAndName:
      return a.page() <=> b.page();
    case kSortBySeqNum:
      return a.seqNum() <=> b.seqNum();
    case kSortByAuthor:
      return a.author() <=> b.author();
    case kSortByModDate:
      // The operands are swapped, so that the later date comes first without `descending`.
      return b.modified() <=> a.modified();
    case kSortByType:
      return a.type() <=> b.type();
    default:
      return std::strong_ordering::equal;
  }
}

bool CPDAnnotLess::isLess(Subject& a, Subject& b) const {
  std::strong_ordering order = compareByKey(a, b);
  // Only a difference in the chosen key is turned round. With authors "Ann" and "Bob" the order is
  // less: that answers true when ascending and false when descending. Equal keys must not get
  // here, or each of two comments would be less than the other when descending.
  if (order != 0) return (order < 0) != descending_;
  // Names run upwards even when the pages descend, and nothing further is compared.
  if (key_ == kSortByPageAndName) return a.name() < b.name();

  order = a.page() <=> b.page();
  // Tops of 700 and 650 put the 700 first, as page coordinates grow upwards. After equal sequence
  // numbers the place is left out, and the author follows the page directly.
  if (order == 0 && key_ != kSortBySeqNum) {
    order = b.rect().top <=> a.rect().top;
    if (order == 0) order = a.rect().left <=> b.rect().left;
  }
  if (order == 0) order = a.author() <=> b.author();
  if (order == 0) order = b.modified() <=> a.modified();
  if (order == 0) order = a.type() <=> b.type();
  return order < 0;
}

template <class A, class B>
bool CPDAnnotLess::isLess(const A& a, const B& b) const {
  // What these two read is gone after the call. For a whole list, sort() saves reading it again in
  // each comparison.
  Subject first(a), second(b);
  return isLess(first, second);
}

bool CPDAnnotLess::operator()(const CPDAnnot* a, const CPDAnnot* b) const { return isLess(a, b); }
bool CPDAnnotLess::operator()(const CAgg& a, const CPDAnnot* b) const { return isLess(a, b); }
bool CPDAnnotLess::operator()(const CPDAnnot* a, const CAgg& b) const { return isLess(a, b); }
bool CPDAnnotLess::operator()(const CAgg& a, const CAgg& b) const { return isLess(a, b); }

void CPDAnnotLess::sort(std::vector<CPDAnnot*>& annots) const {
  std::vector<std::pair<Subject, CPDAnnot*>> subjects;
  subjects.reserve(annots.size());
  for (CPDAnnot* annot : annots) subjects.emplace_back(annot, annot);
  // The sort moves pointers, not Subjects with their texts. They are taken once `subjects` is
  // full, as growing it would move the elements away from under them.
  std::vector<std::pair<Subject, CPDAnnot*>*> order;
  order.reserve(annots.size());
  for (auto& subject : subjects) order.push_back(&subject);
  std::ranges::stable_sort(order, [this](auto* a, auto* b) { return isLess(a->first, b->first); });
  std::ranges::transform(order, annots.begin(), [](auto* subject) { return subject->second; });
}

// --- For a person -------------------------------------------------------------------------------------------

namespace {

CEStr localized(StrIDS id) { return CEStr::adopt(EStrNewFromIDImpl(id)); }

}  // namespace

std::map<CEStr, CPDSortBy, CEStrLess> CPDAnnotLess::getUINames() {
  // The map is ordered by the translated label, not by the number of the key.
  return {{localized(IDS_SORT_PAGE), kSortByPage},
          {localized(IDS_SORT_AUTHOR), kSortByAuthor},
          {localized(IDS_SORT_TYPE), kSortByType},
          {localized(IDS_SORT_DATE), kSortByModDate}};
}

CEStr CPDAnnotLess::getDesc() const {
  // Stays for the keys that getUINames leaves out, such as kSortBySeqNum.
  CEStr name = localized(IDS_SORT_INTERNAL);
  for (const auto& [label, key] : getUINames())
    if (key == key_) name = label;
  return localized(descending_ ? IDS_SORT_RVS : IDS_SORT_FWD).replace("%s", name);
}
