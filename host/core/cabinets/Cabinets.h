// Cabinets: the record behind HSCabinet, an ordered map from keys to typed values.
//
// Settings, parameters of commands, runs of rich text and much else travel in cabinets. An entry
// stays where it is in memory until it is removed or replaced, so that callers may hold its text,
// string or nested cabinet while they change others.
#pragma once

#include <cstdint>
#include <list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>

#include "host/api/HSExtra.h"
#include "host/core/Heap.h"
#include "host/core/Texts.h"

namespace viewer {

struct CabinetDestroyer {
  void operator()(HSCabinet cabinet) const;
};
using OwnedCabinet = std::unique_ptr<HSCabinetRec, CabinetDestroyer>;

struct HeapBlockFreer {
  void operator()(char* block) const { freeBlock(block); }
};
using HeapString = std::unique_ptr<char, HeapBlockFreer>;

struct AtomValue {
  HSAtom atom;
  friend bool operator==(AtomValue, AtomValue) = default;
};

// A pointer of a plug-in; its destroy procedure, if any, runs when the value goes.
class PointerValue {
 public:
  PointerValue(std::string typeName, void* pointer, HSExtra::PointerDestroyer* destroy)
      : typeName_(std::move(typeName)), pointer_(pointer), destroy_(destroy) {}
  PointerValue(PointerValue&& other) noexcept
      : typeName_(std::move(other.typeName_)),
        pointer_(other.pointer_),
        destroy_(std::exchange(other.destroy_, nullptr)) {}
  PointerValue& operator=(PointerValue&& other) noexcept;
  ~PointerValue();

  const std::string& typeName() const { return typeName_; }
  void* pointer() const { return pointer_; }
  bool isOwned() const { return destroy_ != nullptr; }
  void* detach() {
    destroy_ = nullptr;
    return pointer_;
  }

 private:
  std::string typeName_;
  void* pointer_;
  HSExtra::PointerDestroyer* destroy_;
};

using CabinetValue = std::variant<std::monostate, bool, int32_t, uint32_t, AtomValue, double, HeapString, OwnedText,
                                  std::string, PointerValue, OwnedCabinet>;  // std::string: counted bytes
HSEntryKind kindOf(const CabinetValue& value);
bool isEqualValue(const CabinetValue& a, const CabinetValue& b);
// Answers a deep copy; nothing for a pointer that has a destroy procedure, since that may run only once.
std::optional<CabinetValue> copyOf(const CabinetValue& value);

}  // namespace viewer

class HSCabinetRec {
 public:
  using Value = viewer::CabinetValue;
  struct Entry {
    std::string key;
    Value value;
  };

  HSCabinetRec() = default;
  HSCabinetRec(const HSCabinetRec&) = delete;
  HSCabinetRec& operator=(const HSCabinetRec&) = delete;

  size_t size() const { return entries_.size(); }
  const std::list<Entry>& entries() const { return entries_; }

  const Value* find(std::string_view key) const;
  Value* find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).find(key)); }
  // Answers null for a missing entry and for one of another type.
  template <class Type>
  const Type* get(std::string_view key) const {
    return std::get_if<Type>(find(key));
  }
  template <class Type>
  Type valueOr(std::string_view key, Type fallback) const {
    const Type* value = get<Type>(key);
    return value ? *value : fallback;
  }
  HSText text(std::string_view key) const;        // null when there is none
  HSCabinet cabinet(std::string_view key) const;  // the same
  std::optional<std::u16string> textOrString(std::string_view key) const;

  // A new key goes to the end; a known one keeps its place. A null key stands for the next number.
  void put(const char* key, Value value);
  void remove(std::string_view key);
  void clear();
  void swap(HSCabinetRec& other);

  // Visits (key, kind) in order until the visitor answers false. The visitor may change the cabinet.
  template <class Visitor>
  void enumerate(Visitor visit);

  viewer::OwnedCabinet copy() const;
  friend bool operator==(const HSCabinetRec& a, const HSCabinetRec& b);

 private:
  using Position = std::list<Entry>::iterator;
  struct Walk {  // an enumeration under way
    Position next;
    Walk* outer;
  };

  std::string nextNumber() const;
  void noteNumber(std::string_view key);
  Position positionOf(std::string_view key);
  void erase(Position position);

  std::list<Entry> entries_;
  std::unordered_map<std::string_view, Position> index_;  // only when there are many entries
  Walk* walks_ = nullptr;
  uint32_t next_ = 0;  // greater than every key that is a number
};

template <class Visitor>
void HSCabinetRec::enumerate(Visitor visit) {
  Walk walk{entries_.begin(), walks_};
  walks_ = &walk;
  struct End {
    HSCabinetRec& cabinet;
    ~End() { cabinet.walks_ = cabinet.walks_->outer; }
  } end{*this};
  while (walk.next != entries_.end()) {
    const Entry& entry = *walk.next++;
    const std::string key = entry.key;  // the visitor may remove the entry and go on using the key
    if (!visit(key.c_str(), viewer::kindOf(entry.value))) return;
  }
}

namespace viewer {

OwnedCabinet newCabinet();

// Copies every entry of the source; those that are there already are kept or replaced.
void merge(HSCabinetRec& cabinet, const HSCabinetRec& source, bool replace);

// The form of cabinets in files: checked by length and sum, so that what was cut off or damaged is
// noticed, and safe to read whoever wrote it. Pointers are left out.
std::string toBytes(const HSCabinetRec& cabinet);
OwnedCabinet cabinetFromBytes(std::string_view bytes);  // null when they are damaged
// Reads no more bytes than belong to the cabinet.
OwnedCabinet readCabinet(HSStream stream);

}  // namespace viewer
