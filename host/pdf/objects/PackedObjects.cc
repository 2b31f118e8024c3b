#include "host/pdf/objects/PackedObjects.h"

#include <unistd.h>

#include <algorithm>
#include <new>
#include <qpdf/Pipeline.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <set>
#include <stdexcept>
#include <utility>

#include "host/core/MemoryLimit.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

constexpr size_t kBytesOfObject = 200;  // in memory
constexpr size_t kAlwaysThere = size_t(400) << 20;
constexpr size_t kForEachPackedByte = 1000;  // real files need less than half of that

// Nor is anybody's computer to stand still for one file.
size_t halfOfTheMemory() { return size_t(sysconf(_SC_PHYS_PAGES)) * size_t(sysconf(_SC_PAGESIZE)) / 2; }

// Adds up about what the objects of a text will take, and stops at the most.
class Estimate : public Pipeline {
 public:
  Estimate(size_t& bytes, size_t most) : Pipeline("estimate", nullptr), bytes_(bytes), most_(most) {}
  void write(unsigned char const* data, size_t length) override {
    add(data, length);
    if (bytes_ > most_) throw std::length_error("too many objects");
  }
  void finish() override {}

 protected:
  virtual void add(unsigned char const* data, size_t length) {
    bytes_ += length;
    for (size_t i = 0; i < length; ++i) {
      const unsigned char c = data[i];
      const bool opens = c == '[' || c == '<' || c == '(' || c == '/';
      const bool isBetween = c <= ' ' || c == ']' || c == '>' || c == ')';
      if (opens || (!isBetween && !isInWord_)) bytes_ += kBytesOfObject;
      isInWord_ = c == '/' || (!opens && !isBetween);
    }
  }
  size_t& bytes_;

 private:
  const size_t most_;
  bool isInWord_ = false;
};

// As if the text had nothing but numbers of one digit. That is quickly told, and enough for nearly all files.
class RoughEstimate : public Estimate {
 public:
  using Estimate::Estimate;

 private:
  void add(unsigned char const*, size_t length) override { bytes_ += length * kBytesOfObject / 2; }
};

template <class Kind>
bool fitIntoMemory(QPDF& pdf, const std::set<int>& packs) {
  const size_t largest = halfOfTheMemory();
  size_t bytes = 0, most = std::min(kAlwaysThere, largest);
  for (const int number : packs) {
    QPDFObjectHandle pack = pdf.getObject(number, 0);
    if (!pack.isStream()) continue;
    most = std::min(most + size_t(storedLength(pack)) * kForEachPackedByte, largest);
    Kind estimate(bytes, most);
    pack.pipeStreamData(&estimate, nullptr, 0, qpdf_dl_all, true, false);
    if (bytes > most) return false;
  }
  return true;
}

// qpdf unpacks them when one is asked for. This looks how much that would be, and keeps nothing.
bool arePackedInEarnest(QPDF& pdf) {
  std::set<int> packs;
  for (const auto& [number, place] : pdf.getXRefTable())
    if (place.getType() == 2) packs.insert(place.getObjStreamNumber());
  return fitIntoMemory<RoughEstimate>(pdf, packs) || fitIntoMemory<Estimate>(pdf, packs);
}

}  // namespace

bool readObjects(QPDF& pdf, std::shared_ptr<InputSource> file, size_t fileSize, const char* password) {
  constexpr size_t kForEachByte = 60;
  try {
    const MemoryLimit limit(kAlwaysThere + kForEachByte * fileSize);
    pdf.processInputSource(std::move(file), password);
  } catch (const std::bad_alloc&) {
    return false;
  }
  return arePackedInEarnest(pdf);
}

}  // namespace viewer
