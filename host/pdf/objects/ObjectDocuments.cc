/*
 * Makes, reads, writes and closes documents that hold just objects, and offers these calls in the
 * host's table. An open document lies in one map under the serial number of its store, and taking
 * it out closes it. Files are read as PDF, after a change to the start of their first line.
 * Writing first tries to copy the finished text of a long document and add the rest behind it;
 * otherwise it puts the objects down anew. A long document uses two stores: one where objects are
 * made and emptied once written, and one that reads the resulting text.
 */
#include "host/pdf/objects/ObjectDocuments.h"

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/api/Mox.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/pdf/objects/FileSyntax.h"
#include "host/pdf/objects/ObjectFiles.h"

namespace viewer {
namespace {

constexpr std::string_view kUsualHeader = "%PDF-", kOwnHeader = "%PDF-1.2";

struct OpenDocument {
  std::unique_ptr<ObjectStore> store;
  // Objects in the syntax of files, up to that end, of a document that was made as a long one.
  std::shared_ptr<const std::string> text = nullptr;
  // An object whose offset in the text is below this can be copied as it stands, as long as it has
  // not changed.
  size_t endOfFinished = 0;
};

// All open object documents, by the index of their handles.
std::unordered_map<uint32_t, OpenDocument>& openDocuments() {
  // Made with new and not deleted, so the map outlasts the destruction of static objects when the
  // program ends.
  static auto& instance = *new std::unordered_map<uint32_t, OpenDocument>;
  return instance;
}

MoxDoc keep(OpenDocument document) {
  // Taken first, because the next line moves the store away.
  const MoxDoc handle = document.store->handle();
  openDocuments().emplace(handle.index, std::move(document));
  return handle;
}

std::string beginningWith(std::string_view header) { return std::string(header) + "\n%\xE2\xE3\xCF\xD3\n"; }

// Writes objects with the numbers that they have, each once.
class NumberedObjects {
 public:
  // Whether it is the first time that this number comes.
  bool meet(int number) {
    // Growing to twice the number makes resizing rare when numbers rise: number 5 gives 11
    // entries, enough up to 10.
    if (size_t(number) >= met_.size()) met_.resize(size_t(number) * 2 + 1);
    last_ = std::max(last_, number);
    return !std::exchange(met_[size_t(number)], 1);
  }

  // Writes the object, and all that it leads to.
  template <class Done>
  void write(const QPDFObjectHandle& first, FileText& file, Done done) {
    // The answer does not matter here: an object that was expected has been met already and still
    // has to be written.
    meet(first.getObjectID());
    for (unwritten_ = {first}; !unwritten_.empty();) {
      const QPDFObjectHandle object = unwritten_.back();
      unwritten_.pop_back();
      // Writing an object calls reference_ for what it refers to, which puts objects not met
      // before on the stack. So long chains of references need no deep recursion.
      file.addObject(numberAsItIs(object), object, reference_);
      done(object);
    }
  }

  void finish(FileText& file, const QPDFObjectHandle& root) const {
    file.finish("/Root " + std::to_string(root.getObjectID()) + " 0 R/Size " + std::to_string(last_ + 1));
  }

 private:
  // Captures this, so the whole object must stay where it was made: in a copy, the function would
  // still mark numbers in the first one.
  const ReferenceNumber reference_ = [this](const QPDFObjectHandle& object) {
    if (meet(object.getObjectID())) unwritten_.push_back(object);
    return numberAsItIs(object);
  };
  std::vector<char> met_;  // by number
  std::vector<QPDFObjectHandle> unwritten_;
  int last_ = 0;
};

bool isComplete(std::string_view bytes) {
  constexpr size_t kTail = 1024;  // where readers look for the end mark
  return bytes.substr(bytes.size() - std::min(bytes.size(), kTail)).find("%%EOF") != bytes.npos;
}

std::unique_ptr<ObjectStore> storeOf(const std::shared_ptr<const std::string>& text) {
  std::shared_ptr<QPDF> pdf = readObjects(text, text->size()).pdf;
  // When memory runs out, readObjects answers without a QPDF instead of raising.
  if (!pdf) raise(kErrorGeneric, kTooMuchForMemory);
  if (!pdf->getTrailer().getKey("/Root").isDictionary()) raise(kErrorGeneric, "The file holds no objects.");
  reserveNumbers(*pdf);
  return std::make_unique<ObjectStore>(std::move(pdf));
}

// Replaces what the file held, piece by piece.
class NewContents {
 public:
  explicit NewContents(HSFile file) : file_(file) { require(setFilePosition(file, 0) == 0); }
  void write(std::string_view bytes) {
    for (size_t done = 0; done < bytes.size();) {
      // A write may take fewer bytes than it was offered, so the loop goes on behind those. A
      // count of 0 has to raise, or the loop would not end. Blocks of 1 MiB keep the length within
      // int32_t.
      const int32_t count = writeFile(file_, bytes.data() + done, int32_t(std::min(kBlock, bytes.size() - done)));
      require(count > 0);
      done += size_t(count);
    }
    size_ += int64_t(bytes.size());
  }
  // The old contents may have been longer; without the cut their rest would follow the new end.
  void finish() const { require(setFileEnd(file_, size_) == 0); }

 private:
  static constexpr size_t kBlock = 1 << 20;
  static void require(bool isDone) {
    if (!isDone) raise(kErrorGeneric, "The file cannot be written.");
  }

  const HSFile file_;
  int64_t size_ = 0;
};

// Answers false when the document was made in another way, or when a finished object has changed since.
bool writeWithFinishedObjects(ObjectStore& store, std::string_view header, const FileText::Taker& take) {
  // The answers of false come before the first take, so the caller can still begin the file in
  // another way.
  const auto open = openDocuments().find(store.handle().index);
  if (open == openDocuments().end() || !open->second.text || store.everythingMayDiffer()) return false;
  const std::string_view text = std::string_view(*open->second.text).substr(0, open->second.endOfFinished);
  const auto table = store.pdf().getXRefTable();
  const auto isFinished = [&](const QPDFObjGen& object) {
    const auto place = table.find(object);
    // Objects made since the opening are not in the table, and those written last lie behind the
    // end. Neither count as finished: they are written from the store, as they are now.
    return place != table.end() && size_t(place->second.getOffset()) < text.size();
  };
  if (std::ranges::any_of(store.changedObjects(), isFinished)) return false;

  constexpr size_t kPiece = 1 << 20;
  const std::string head = beginningWith(header);
  const size_t start = beginningWith(kOwnHeader).size();
  take(head);
  for (size_t at = start; at < text.size(); at += kPiece) take(text.substr(at, kPiece));
  // Counting starts behind what was handed over already, so that the offsets of the objects added
  // next are right.
  FileText file(head.size() + text.size() - start, take);
  NumberedObjects objects;
  for (const auto& [object, place] : table) {
    if (!isFinished(object)) continue;
    // Marked as met, so that the walk from the catalog writes just their numbers and does not add
    // them again.
    objects.meet(object.getObj());
    // Copied objects move by the difference between the heads. A header of 10 characters makes a
    // head of 17 bytes instead of 15, so an object at 100 comes to 102.
    file.keepObject(object.getObj(), size_t(place.getOffset()) - start + head.size());
  }
  const QPDFObjectHandle root = store.pdf().getRoot();
  objects.write(root, file, [](const QPDFObjectHandle&) {});
  objects.finish(file, root);
  return true;
}

}  // namespace

MoxDoc newObjectDocument() {
  auto store = std::make_unique<ObjectStore>();
  store->pdf().getRoot().removeKey("/Pages");
  return keep({std::move(store)});
}

void closeObjectDocument(MoxDoc handle) {
  if (!openDocuments().erase(handle.index)) raise(kErrorDocumentGone, "This is no open object document.");
}

MoxDoc objectDocumentFrom(std::string bytes, std::string_view header) {
  // A header of fewer than five characters is refused, since five bytes are overwritten below.
  if (header.size() < kUsualHeader.size() || !bytes.starts_with(header))
    raise(kErrorBadParameter, "The file is of another kind.");
  if (!isComplete(bytes)) raise(kErrorBadState, "The file is not complete.");
  // "%FDF-1.2" becomes "%PDF-1.2". The length stays the same, so the offsets in the file's table
  // still fit.
  bytes.replace(0, kUsualHeader.size(), kUsualHeader);  // the only difference
  return keep({storeOf(std::make_shared<const std::string>(std::move(bytes)))});
}

void writeObjects(ObjectStore& store, std::string_view header, const std::function<void(std::string_view)>& take) {
  if (writeWithFinishedObjects(store, header, take)) return;
  const std::string head = beginningWith(header);
  take(head);
  FileText file(head.size(), take);
  FileObjects objects;
  // The trailer has to use the number answered here, which need not be the one that the catalog
  // has in the store.
  const int root = objects.add(store.pdf().getTrailer().getKey("/Root"));
  objects.writeTo(file);
  file.finish("/Root " + std::to_string(root) + " 0 R/Size " + std::to_string(objects.lastNumber() + 1));
}

// --- Long ones -------------------------------------------------------------------------------------

class LongObjectDocument::Writing {
 public:
  void expect(const QPDFObjectHandle& object) { objects_.meet(object.getObjectID()); }

  void finish(const QPDFObjectHandle& object) {
    objects_.write(object, file_, [](const QPDFObjectHandle& written) {
      // Something has to stay that can be referred to; and entries that are null would go.
      written.getOwningQPDF()->replaceObject(written.getObjGen(), QPDFObjectHandle::newBool(true));
    });
  }

  OpenDocument open(const QPDFObjectHandle& root) {
    // Taken before the catalog is written, so that the catalog and what is written with it stay
    // outside the finished part.
    const size_t endOfFinished = text_.size();
    objects_.write(root, file_, [](const QPDFObjectHandle&) {});
    objects_.finish(file_, root);
    // The text is moved out, so a document can be opened just once.
    const auto text = std::make_shared<const std::string>(std::move(text_));
    return {storeOf(text), text, endOfFinished};
  }

 private:
  std::string text_ = beginningWith(kOwnHeader);
  // Has to be declared after text_, because members are initialised in this order.
  FileText file_{text_};
  NumberedObjects objects_;
};

LongObjectDocument::LongObjectDocument() : document_(newObjectDocument()), writing_(std::make_unique<Writing>()) {
  // Otherwise a finished object that refers to the catalog would write it too early, and leave
  // true in its place.
  expect(store().pdf().getRoot());
}
LongObjectDocument::~LongObjectDocument() { closeObjectDocument(document_); }
void LongObjectDocument::expect(const QPDFObjectHandle& object) { writing_->expect(object); }
void LongObjectDocument::finish(const QPDFObjectHandle& object) { writing_->finish(object); }
// The result has its own store, so it stays open when the destructor closes document_.
MoxDoc LongObjectDocument::open() { return keep(writing_->open(store().pdf().getRoot())); }

void provideObjectDocuments() {
  HostTable& table = *gMoxHFT;
  table.provide<Mox::newObjectDocument, &newObjectDocument>();
  table.provide<Mox::closeObjectDocument, &closeObjectDocument>();
  table.provide<Mox::documentCatalog, [](MoxDoc document) {
    ObjectStore& store = ObjectStore::of(document);
    return store.handleOf(store.pdf().getTrailer().getKey("/Root"));
  }>();
  table.provide<Mox::openObjectDocument, [](const MoxOpenRecord* record) {
    if (!record || !record->path || !record->header) raise(kErrorBadParameter);
    return objectDocumentFrom(readWholeFile(record->fileSystem, record->path), record->header);
  }>();
  table.provide<Mox::saveObjectDocument, [](MoxDoc document, HSFile file, int32_t, const MoxSaveRecord* record) {
    if (!file || !record || !record->header) raise(kErrorBadParameter);
    ObjectStore& store = ObjectStore::of(document);
    NewContents contents(file);
    writeObjects(store, record->header, [&](std::string_view piece) { contents.write(piece); });
    contents.finish();
    // Comes last, so that a write that raises leaves the document modified. The changed objects
    // stay noted, because the next save compares them with the text in memory, which this one does
    // not renew.
    store.setModified(false);
  }>();
}

}  // namespace viewer
