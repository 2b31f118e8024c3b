// Counted records whose references also cross the border as plain pointers.
#pragma once

#include <utility>

namespace viewer {

struct Counted {
  Counted() = default;
  Counted(const Counted&) = delete;
  Counted& operator=(const Counted&) = delete;
  int references = 0;
};

template <class Record>
class Reference {
 public:
  Reference() = default;
  Reference(Record* record) : record_(record) {
    if (record_) ++record_->references;
  }
  Reference(const Reference& other) : Reference(other.record_) {}
  Reference(Reference&& other) noexcept : record_(std::exchange(other.record_, nullptr)) {}
  Reference& operator=(Reference other) noexcept {
    std::swap(record_, other.record_);
    return *this;
  }
  ~Reference() { release(record_); }

  Record* get() const { return record_; }
  Record* operator->() const { return record_; }
  Record& operator*() const { return *record_; }
  explicit operator bool() const { return record_ != nullptr; }

  // Hands the reference over to somebody outside, who gives it back with release().
  Record* handOver() { return std::exchange(record_, nullptr); }
  static void release(Record* record) {
    if (record && --record->references == 0) delete record;
  }

 private:
  Record* record_ = nullptr;
};

}  // namespace viewer
