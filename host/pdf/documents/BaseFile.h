// The file that a save adds changes to: as it was opened, or as it was last written anew.
#pragma once

#include <memory>
#include <qpdf/QPDFObjGen.hh>
#include <string>
#include <unordered_map>
#include <utility>

namespace viewer {

class BaseFile {
 public:
  BaseFile() = default;  // there is none: the document is new
  // As it was read; objects have the same numbers in it as in memory.
  BaseFile(std::shared_ptr<const std::string> bytes, int firstFreeNumber)
      : bytes_(std::move(bytes)), firstFree_(firstFreeNumber) {}
  // As it was written: its numbers by those in memory.
  using Numbers = std::unordered_map<int, int>;
  BaseFile(std::shared_ptr<const std::string> bytes, int firstFreeNumber, Numbers numbers)
      : bytes_(std::move(bytes)), numbers_(std::move(numbers)), firstFree_(firstFreeNumber), isOurs_(true) {}

  const std::shared_ptr<const std::string>& bytes() const { return bytes_; }
  int firstFreeNumber() const { return firstFree_; }
  bool isOurs() const { return isOurs_; }

  // 0 for an object that it does not hold.
  int numberOf(QPDFObjGen object) const {
    if (!isOurs_) return object.getObj() < firstFree_ ? object.getObj() : 0;
    const auto found = numbers_.find(object.getObj());
    return found == numbers_.end() ? 0 : found->second;
  }

 private:
  std::shared_ptr<const std::string> bytes_;
  Numbers numbers_;
  int firstFree_ = 1;
  bool isOurs_ = false;
};

}  // namespace viewer
