#include "host/pdf/saving/AddedChanges.h"

#include <charconv>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/pdf/objects/Encryption.h"
#include "host/pdf/saving/LeftOut.h"

namespace viewer {
namespace {

// Answers where the file's last table begins; 0 when that cannot be told.
size_t startOfTable(std::string_view bytes) {
  constexpr std::string_view kMark = "startxref";
  const size_t mark = bytes.rfind(kMark);
  const size_t digits = mark == bytes.npos ? mark : bytes.find_first_of("0123456789", mark + kMark.size());
  size_t start = 0;
  if (digits != bytes.npos) std::from_chars(bytes.data() + digits, bytes.data() + bytes.size(), start);
  if (start) start = bytes.find_first_not_of(" \t\r\n", start);
  return start < bytes.size() ? start : 0;
}

// Writes the changed objects that the base file holds, and those new ones that they lead to.
class Changes {
 public:
  // `old` has the bytes of the document's base file.
  Changes(Document& document, const std::string& old)
      : document_(document), base_(document.baseFile()), old_(old), nextNumber_(base_.firstFreeNumber()) {
    if (document.pdf().isEncrypted()) encryption_.emplace(document.pdf());
  }

  // Answers false when an object has to be written that the base file cannot take.
  bool writeTo(Destination& destination, const DocumentIdentifiers& identifiers) {
    const size_t previousTable = startOfTable(old_);
    if (!previousTable) return false;
    destination.begin(old_.size());
    destination.write(old_);
    if (!old_.ends_with('\n')) destination.write("\n");
    FileText file(old_.size() + (old_.ends_with('\n') ? 0 : 1),
                  [&](std::string_view text) { destination.write(text); });
    std::string trailer = trailerEntries(document_, identifiers, reference_);
    addNewOnes(file);
    for (const QPDFObjGen& changed : document_.store().changedObjects()) {
      if (const int number = base_.numberOf(changed)) add(file, changed, number);
      addNewOnes(file);
    }

    trailer += "/Prev " + std::to_string(previousTable);
    if (old_[previousTable] == 'x') {
      file.finish(trailer + "/Size " + std::to_string(nextNumber_));
    } else {
      file.finishWithStream(nextNumber_, trailer + "/Size " + std::to_string(nextNumber_ + 1));
    }
    return isPossible_;
  }

 private:
  // Objects that this viewer has numbered are all of the first generation.
  FileReference placeOf(QPDFObjGen object, int number) const { return {number, base_.isOurs() ? 0 : object.getGen()}; }

  // Adds the objects that were referred to so far, and all that they lead to.
  void addNewOnes(FileText& file) {
    while (!unwritten_.empty()) {
      const auto [object, number] = unwritten_.back();
      unwritten_.pop_back();
      add(file, object, number);
    }
  }

  void add(FileText& file, QPDFObjGen own, int number) {
    const QPDFObjectHandle object = withoutLostLink(document_.pdf().getObject(own));
    if (!encryption_) return file.addObject(placeOf(own, number), object, reference_);
    isPossible_ = isPossible_ && encryption_->canEncrypt(object);
    if (isPossible_) encryption_->addObject(file, placeOf(own, number), object, reference_);
  }

  // Answers the object without a reply link that leads to no comment on a page: other programs may hide such a reply.
  QPDFObjectHandle withoutLostLink(QPDFObjectHandle object) {
    const QPDFObjectHandle answered =
        object.isDictionary() && object.hasKey("/IRT") ? object.getKey("/IRT") : QPDFObjectHandle::newNull();
    if (!answered.isIndirect() || (!isLeftOut(document_, "/IRT", answered) && numberOf(answered).number)) return object;
    QPDFObjectHandle alone = object.shallowCopy();
    alone.removeKey("/IRT");
    alone.removeKey("/RT");
    return alone;
  }

  FileReference numberOf(const QPDFObjectHandle& object) {
    const QPDFObjGen own = object.getObjGen();
    if (const int number = base_.numberOf(own)) return placeOf(own, number);
    if (const auto known = newNumbers_.find(own.getObj()); known != newNumbers_.end()) return known->second;
    // The key is not known here: what the base file lacks is judged as under the strictest.
    if (QPDFObjectHandle(object).isNull() || isLeftOut(document_, "/Obj", object)) return 0;
    newNumbers_.emplace(own.getObj(), nextNumber_);
    unwritten_.emplace_back(own, nextNumber_);
    return nextNumber_++;
  }

  Document& document_;
  const BaseFile& base_;
  const std::string& old_;
  const ReferenceNumber reference_ = [this](const QPDFObjectHandle& object) { return numberOf(object); };
  std::unordered_map<int, int> newNumbers_;  // new objects are all of the first generation
  std::vector<std::pair<QPDFObjGen, int>> unwritten_;
  std::optional<Encryption> encryption_;
  int nextNumber_;
  bool isPossible_ = true;
};

// Knows whether the library had to repair what added changes would build on: the cross-references, or the tree of
// pages.
class Repairs {
 public:
  explicit Repairs(Document& document) : pdf_(document.pdf()) {}

  bool wereNeeded() {
    // Wrong references show only when their object is read. Small files are searched for them, so that a save repairs
    // them; in a large one that would take longer than the save.
    constexpr size_t kQuicklySearched = 3000;
    if (const auto table = pdf_.getXRefTable(); table.size() <= kQuicklySearched) {
      for (const auto& [number, entry] : table) pdf_.getObject(number).getTypeCode();
      try {
        pdf_.getAllPages();
      } catch (const QPDFExc&) {
        return true;
      }
    }
    for (const QPDFExc& warning : pdf_.getWarnings())  // each is told only once
      for (const char* words : {"reconstruct cross-reference table", "converting to indirect", "creating a new page"})
        wereNeeded_ = wereNeeded_ || warning.getMessageDetail().find(words) != std::string::npos;
    return wereNeeded_;
  }

 private:
  QPDF& pdf_;
  bool wereNeeded_ = false;
};

bool canTakeChanges(Document& document) {
  constexpr int kHighestNumber = 1 << 30;
  const BaseFile& base = document.baseFile();
  if (base.firstFreeNumber() > kHighestNumber) return false;
  // A file that was written anew has its own description of the protection, which the document does not know.
  return base.isOurs() ? !document.pdf().isEncrypted() : !document.part<Repairs>().wereNeeded();
}

}  // namespace

std::optional<NewFile> writeChanges(Document& document, Destination& destination) {
  if (document.store().everythingMayDiffer() || !canTakeChanges(document)) return {};
  const auto old = document.baseFile().bytes(document.file());
  if (!old || !old->starts_with("%PDF-")) return {};
  NewFile file{newIdentifiers(document), BaseFile()};  // it goes on with the one that it has
  if (!Changes(document, *old).writeTo(destination, file.identifiers)) return {};
  return file;
}

}  // namespace viewer
