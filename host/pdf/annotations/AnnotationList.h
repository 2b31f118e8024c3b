// The annotations that one page lists in /Annots, pop-ups included.
//
// Finding one by index and the index of one takes the same time on a page with fifty thousand.
// Whatever a file lists that is no annotation, or lists twice, is ignored and left as it is.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <qpdf/QPDFObjectHandle.hh>
#include <unordered_map>
#include <vector>

#include "host/pdf/objects/ObjectStore.h"

namespace viewer {

class AnnotationList {
 public:
  AnnotationList(ObjectStore& store, QPDFObjectHandle page) : store_(store), page_(page) {}

  // Takes up what others did to /Annots. Answers true when the list was read anew.
  bool refresh();
  // The next refresh() reads the list anew: somebody replaced one of its elements.
  void forget() { slotCount_ = -1; }
  // True for the array behind this list.
  bool isArray(const QPDFObjectHandle& array) const { return array_.isSameObjectAs(array); }

  int32_t count() const { return int32_t(items_.size()); }
  PDAnnot at(int32_t index) const { return items_[size_t(index)].annotation; }
  int32_t indexOf(PDAnnot annotation) const;  // -1 when it is not listed
  bool contains(PDAnnot annotation) const { return slots_.contains(annotation); }
  bool isBefore(PDAnnot a, PDAnnot b) const { return slots_.at(a) < slots_.at(b); }  // both are listed

  ObjectStore& store() const { return store_; }

  void insert(int32_t index, PDAnnot annotation);  // an index of count() appends
  void remove(int32_t index);
  // Takes the places of removed annotations out of the file's array. This happens from time to time; call it before a
  // save.
  void compact();

 private:
  struct Item {
    PDAnnot annotation;
    int32_t slot;  // where it lies in the array; they ascend
  };
  QPDFObjectHandle ownArray();
  MoxObj container();
  void changed();
  void read();
  int32_t emptySlotBefore(int32_t index);  // makes room if there is none
  void moveSlots(int32_t first, int32_t difference);

  static constexpr int32_t kNone = -2;

  ObjectStore& store_;
  QPDFObjectHandle page_;
  QPDFObjectHandle array_;
  std::deque<Item> items_;  // mostly many in a row go, the first ones first
  std::unordered_map<PDAnnot, int32_t> slots_;
  int32_t slotCount_ = -1;  // length of the array when we last saw it; -1 before the first reading
  int32_t emptySlots_ = 0;  // that we made
  int32_t latest_ = kNone;  // the slot that was last filled between others
  bool hasDoubles_ = false;
};

// Annotations of one list, kept in its order.
class OrderedAnnotations {
 public:
  void insert(const AnnotationList& list, PDAnnot annotation);
  void remove(const AnnotationList& list, PDAnnot annotation);
  bool empty() const { return all_.empty(); }
  const std::vector<PDAnnot>& all() const { return all_; }

 private:
  std::vector<PDAnnot> all_;
};

}  // namespace viewer
