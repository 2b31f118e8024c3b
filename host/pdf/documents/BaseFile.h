// The file that a save adds changes to: as it was opened, or as it was last written anew.
//
// What was opened is in memory, since its objects are read from there. What was written to this machine's disk is not:
// the document's file begins with it, and it is read from there when a save needs it.
#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <qpdf/QPDFObjGen.hh>
#include <string>
#include <utility>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/core/files/FileReplacement.h"

namespace viewer {

class BaseFile {
 public:
  BaseFile() = default;  // there is none: the document is new
  // The document is as it was read; objects have the same numbers in the file as in memory.
  BaseFile(std::shared_ptr<const std::string> bytes, int firstFreeNumber)
      : bytes_(std::move(bytes)), size_(bytes_->size()), firstFree_(firstFreeNumber) {}
  // The document is as it was written. The pairs are the number in memory, ascending, and that in the file. Without
  // bytes, these are on the disk.
  using Numbers = std::vector<std::pair<int, int>>;
  BaseFile(std::shared_ptr<const std::string> bytes, size_t size, int firstFreeNumber, Numbers numbers)
      : bytes_(std::move(bytes)),
        size_(size),
        numbers_(std::move(numbers)),
        firstFree_(firstFreeNumber),
        isOurs_(true) {}

  size_t size() const { return size_; }
  // Call this with each new file of the document, which begins with this one.
  void liesIn(HSFile file);
  // Answers null when there is none, or when that file is gone or another program has written into it.
  std::shared_ptr<const std::string> bytes(HSFile file) const;

  int firstFreeNumber() const { return firstFree_; }
  bool isOurs() const { return isOurs_; }

  // Answers 0 for an object that the file does not hold.
  int numberOf(QPDFObjGen object) const {
    if (!isOurs_) return object.getObj() < firstFree_ ? object.getObj() : 0;
    const auto found = std::ranges::lower_bound(numbers_, object.getObj(), {}, &Numbers::value_type::first);
    return found == numbers_.end() || found->first != object.getObj() ? 0 : found->second;
  }

 private:
  std::shared_ptr<const std::string> bytes_;
  size_t size_ = 0;
  std::optional<FileVersion> version_;  // of the file that begins with it
  Numbers numbers_;
  int firstFree_ = 1;
  bool isOurs_ = false;
};

}  // namespace viewer
