// The file that a save adds changes to: as it was opened, or as it was last written anew.
#pragma once

#include <memory>
#include <qpdf/QPDFObjGen.hh>
#include <string>
#include <vector>

namespace viewer {

class BaseFile {
 public:
  BaseFile() = default;  // there is none: the document is new
  // As it was read; objects have the same numbers in it as in memory.
  BaseFile(std::shared_ptr<const std::string> bytes, int firstFreeNumber)
      : bytes_(std::move(bytes)), firstFree_(firstFreeNumber) {}
  // As it was written: numbers[n] is what object n is called in it, 0 when it was left out.
  BaseFile(std::shared_ptr<const std::string> bytes, int firstFreeNumber, std::vector<int> numbers)
      : bytes_(std::move(bytes)), numbers_(std::move(numbers)), firstFree_(firstFreeNumber), isOurs_(true) {}

  const std::shared_ptr<const std::string>& bytes() const { return bytes_; }
  int firstFreeNumber() const { return firstFree_; }
  bool isOurs() const { return isOurs_; }

  // 0 for an object that it does not hold.
  int numberOf(QPDFObjGen object) const {
    const int number = object.getObj();
    if (!isOurs_) return number < firstFree_ ? number : 0;
    return size_t(number) < numbers_.size() ? numbers_[size_t(number)] : 0;
  }

 private:
  std::shared_ptr<const std::string> bytes_;
  std::vector<int> numbers_;
  int firstFree_ = 1;
  bool isOurs_ = false;
};

}  // namespace viewer
