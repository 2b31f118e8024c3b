#include "host/pdf/documents/Saving.h"

#include <pthread.h>

#include <algorithm>
#include <charconv>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <qpdf/Buffer.hh>
#include <qpdf/Pl_String.hh>
#include <qpdf/QPDFWriter.hh>
#include <qpdf/QUtil.hh>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/files/FileInPieces.h"
#include "host/core/files/FileLock.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/DocumentInfo.h"
#include "host/pdf/documents/DocumentSecurity.h"
#include "host/pdf/documents/Encryption.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "host/pdf/objects/FileSyntax.h"
#include "host/pdf/objects/ObjectFiles.h"

namespace viewer {
namespace {

// Where a save puts the file.
class Destination {
 public:
  Destination(Document& document, const PDSaveParameters& parameters)
      : path_(parameters.newPath ? copyPath(parameters.fileSystem, parameters.newPath) : pathOf(document.file()),
              parameters.newPath ? parameters.fileSystem : fileSystemOf(document.file())) {}

  // Forgets what was written so far.
  void begin() {
    bytes_ = std::make_shared<std::string>();
    size_ = 0;
    local_.reset();
    if (const std::string path = platformPath(path_.fileSystem(), path_.get()); !path.empty()) local_.emplace(path);
  }
  void write(std::string_view bytes) {
    size_ += bytes.size();
    if (local_)
      local_->write(bytes);
    else
      *bytes_ += bytes;
  }
  size_t size() const { return size_; }
  // What was written, as a file to add changes to.
  BaseFile baseFile(int firstFreeNumber, BaseFile::Numbers numbers) const {
    return {local_ ? nullptr : bytes_, size_, firstFreeNumber, std::move(numbers)};
  }
  // A file on a server is locked from now on, until this goes.
  void reserve() {
    if (isRemote(path_.fileSystem())) remote_.emplace(path_.get());
  }
  // Raises when the document has this file and another program has written it. Of two programs that save at the same
  // time the second finds what the first has written: nobody comes between the question and the new file.
  void finish(Document& document) {
    const auto mayReplace = [&] { return !isFileOf(document) || !document.fileWasChanged(); };
    if (local_) {
      std::optional<FileLock> lock;
      const auto mayReplaceLocked = [&] {
        lock.emplace(platformPath(path_.fileSystem(), path_.get()));
        return mayReplace();
      };
      if (!local_->finish(true, mayReplaceLocked)) raise(kErrorFileChanged);
      return;
    }
    if (!mayReplace()) raise(kErrorFileChanged);
    if (remote_)
      remote_->write(*bytes_);
    else
      writeWholeFile(path_.fileSystem(), path_.get(), *bytes_);
  }

  std::string contents() const { return readWholeFile(path_.fileSystem(), path_.get()); }
  bool isFileOf(Document& document) const {
    if (!document.file()) return false;
    const OwnedPath own(document.file());
    return own.fileSystem() == path_.fileSystem() && HavrSupport::isSamePath(own.fileSystem(), own.get(), path_.get());
  }
  // What was written becomes the document's file.
  void giveTo(Document& document) {
    const bool wasItsOwn = isFileOf(document);
    HSFile file = remote_ ? remote_->takeFile() : nullptr;
    if (const int32_t error = file ? 0 : openFile(path_.fileSystem(), path_.get(), kFileRead, &file)) raise(error);
    document.setFile(file);
    document.baseFile().liesIn(file);
    if (remote_ && !wasItsOwn) document.acceptFileAsItIs();
  }

 private:
  OwnedPath path_;
  std::optional<FileInPieces> local_;
  std::optional<RemoteSave> remote_;
  std::shared_ptr<std::string> bytes_;  // for all others
  size_t size_ = 0;
};

// What the document knows about its new file.
struct NewFile {
  DocumentIdentifiers identifiers;
  BaseFile base;
  std::vector<QPDFObjectHandle> incomplete = {};  // objects that were written without their link to a deleted comment
};

SignatureQuestion* gSignatureQuestion = nullptr;

// Replies, pop-ups, actions and the structure tree may still lead to a comment that no page lists any more.
bool isDeletedComment(Document& document, QPDFObjectHandle object) {
  if (!object.isIndirect() || !object.isDictionary() || !object.hasKey("/Rect")) return false;
  QPDFObjectHandle subtype = object.getKey("/Subtype");
  if (!subtype.isName() || subtype.isNameAndEquals("/Widget") || subtype.isNameAndEquals("/Popup")) return false;
  return !document.part<Annotations>().pageOf(annotationOf(document.store().handleOf(object)));
}

// The flag goes with the first save. What that has left out is still in memory, and is to stay out of later ones.
class RedactionHistory {
 public:
  explicit RedactionHistory(Document& document) : document_(document) {}
  void willBeSaved() { isRedacted_ = isRedacted_ || document_.flags() & kDocRedacted; }
  bool isRedacted() const { return isRedacted_; }

 private:
  Document& document_;
  bool isRedacted_ = false;
};

// After a redaction nothing at all is to keep what may repeat the removed words: a deleted mark and its replies, a
// former version of a page, to which some link still leads, a hidden page for scripts to copy, or a field that only the
// structure tree remembers.
bool isLeftOut(Document& document, const std::string& key, QPDFObjectHandle value) {
  if ((key == "/IRT" || key == "/Parent" || key == "/Obj" || key == "/T") && isDeletedComment(document, value))
    return true;
  if (!value.isIndirect() || !document.part<RedactionHistory>().isRedacted() || !value.isDictionary()) return false;
  if (key == "/Obj" && value.getKey("/Subtype").isNameAndEquals("/Widget"))
    return !document.part<Annotations>().pageOf(annotationOf(document.store().handleOf(value)));
  if (value.isDictionaryOfType("/Template")) return true;
  if (value.isDictionaryOfType("/Page")) return document.part<PageList>().numberOf(value) < 0;
  const bool hasWords =
      value.getKey("/Subtype").isNameAndEquals("/Redact") || value.hasKey("/Contents") || value.hasKey("/IRT");
  return hasWords && isDeletedComment(document, value);
}

// Without << and >>. What describes the old table is left out.
std::string trailerEntries(Document& document, const DocumentIdentifiers& identifiers,
                           const ReferenceNumber& reference) {
  DictionaryEntries trailer = withoutTable(document.pdf().getTrailer());
  trailer["/ID"] = QPDFObjectHandle::newArray(
      {QPDFObjectHandle::newString(identifiers.permanent), QPDFObjectHandle::newString(identifiers.instance)});
  std::string text;
  appendDictionary(text, trailer, reference);
  return text.substr(2, text.size() - 4);
}

DocumentIdentifiers newIdentifiers(Document& document) {
  DocumentIdentifiers identifiers = identifiersOf(document);
  identifiers.instance = newIdentifier();
  // The key of a protected file hangs on its permanent identifier, also on an empty one.
  if (identifiers.permanent.empty() && !document.pdf().isEncrypted()) identifiers.permanent = identifiers.instance;
  return identifiers;
}

// --- All anew --------------------------------------------------------------------------------------

class Progress : public QPDFWriter::ProgressReporter {
 public:
  explicit Progress(const PDSaveParameters& parameters)
      : monitor_(parameters.monitor), clientData_(parameters.monitorData) {
    if (monitor_ && monitor_->begin) monitor_->begin(clientData_);
    if (monitor_ && monitor_->setDuration) monitor_->setDuration(100, clientData_);
  }
  ~Progress() override {
    if (monitor_ && monitor_->end) monitor_->end(clientData_);
  }
  void reportProgress(int percent) override {
    if (monitor_ && monitor_->setValue) monitor_->setValue(percent, clientData_);
  }

 private:
  const HSProgressMonitor* monitor_;
  void* clientData_;
};

DocumentIdentifiers identifiersIn(const std::string& bytes) {
  const size_t start = bytes.rfind("/ID [<");
  const size_t end = start == bytes.npos ? start : bytes.find(']', start);
  if (end == bytes.npos) return {};
  QPDFObjectHandle pair = QPDFObjectHandle::parse(bytes.substr(start + 4, end - start - 3));
  return {pair.getArrayItem(0).getStringValue(), pair.getArrayItem(1).getStringValue()};
}

// The library makes them from the second of the day and the title: two files may get the same. Where a file had none,
// both are one. The key of a protected file hangs on the permanent one, which has to stay.
void replaceIdentifiers(std::string& bytes, bool isProtected) {
  const auto [permanent, instance] = identifiersIn(bytes);
  const std::string own = newIdentifier();
  if (instance.size() != own.size() || (isProtected && permanent == instance)) return;
  const std::string old = '<' + QUtil::hex_encode(instance), written = '<' + QUtil::hex_encode(own);
  for (size_t at = 0; (at = bytes.find(old, at)) != bytes.npos; at += old.size())
    bytes.replace(at, old.size(), written);
}

// The text of a file that grows beyond the expected size lies in memory twice for a while.
std::shared_ptr<const std::string> write(QPDFWriter& writer, bool isProtected, size_t expectedSize) {
  const auto bytes = std::make_shared<std::string>();
  bytes->reserve(expectedSize);
  Pl_String output("file", nullptr, *bytes);
  writer.setOutputPipeline(&output);
  writer.setStreamDataMode(qpdf_s_preserve);
  writer.write();
  replaceIdentifiers(*bytes, isProtected);
  return bytes;
}

// Runs the work with room on the stack to call itself for each of so many objects.
template <class Work>
void runWithDeepStack(size_t objects, Work work) {
  constexpr size_t kUsualStack = size_t(8) << 20, kForEach = 2048;
  std::exception_ptr failure;
  auto guardedWork = [&] {
    try {
      work();
    } catch (...) {
      failure = std::current_exception();
    }
  };
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, kUsualStack + objects * kForEach);
  pthread_t thread;
  const int error = pthread_create(
      &thread, &attributes,
      [](void* data) -> void* {
        (*static_cast<decltype(guardedWork)*>(data))();
        return nullptr;
      },
      &guardedWork);
  pthread_attr_destroy(&attributes);
  if (error) raise(kErrorNoMemory);
  pthread_join(thread, nullptr);
  if (failure) std::rethrow_exception(failure);
}

// That of the file as it was, with room for what is new.
size_t expectedSizeOf(Document& document) {
  constexpr size_t kForAnObject = 512;
  return document.baseFile().size() + document.store().changedObjects().size() * kForAnObject;
}

int firstFreeNumberOf(QPDFWriter& writer) { return writer.getWrittenXRefTable().rbegin()->first.getObj() + 1; }

std::vector<QPDFObjectHandle> allObjectsOf(QPDF& pdf) {
  for (const auto& [number, entry] : pdf.getXRefTable()) pdf.getObject(number);  // or not all are in the list
  return pdf.getAllObjects();
}

// As long as this lives, the objects stand in the document as they are to be written: names with a # as the writer of
// the library wants them, and without links to deleted comments.
class WritableObjects {
 public:
  enum class Names { kForLibrary, kAsTheyAre };
  using Test = std::function<bool(const std::string& key, const QPDFObjectHandle&)>;  // no key in an array
  explicit WritableObjects(QPDF& pdf, Names names = Names::kForLibrary, Test isDeleted = nullptr)
      : WritableObjects() {  // a failure takes changes back
    names_ = names;
    isDeleted_ = std::move(isDeleted);
    for (const QPDFObjectHandle& object : allObjectsOf(pdf)) change(current_ = object);
  }
  ~WritableObjects() {
    for (auto change = changes_.rbegin(); change != changes_.rend(); ++change) (*change)();
  }
  WritableObjects(const WritableObjects&) = delete;
  WritableObjects& operator=(const WritableObjects&) = delete;

  const std::vector<QPDFObjectHandle>& unlinked() const { return unlinked_; }

 private:
  WritableObjects() = default;
  bool isUnwritable(const std::string& name) const {
    return names_ == Names::kForLibrary && name.find('#') != name.npos;
  }

  void change(QPDFObjectHandle object) {
    switch (object.getTypeCode()) {
      case ::ot_stream:
        return change(object.getDict());
      case ::ot_dictionary:
        for (auto& [key, value] : object.getDictAsMap()) changeEntry(object, key, value);
        return;
      case ::ot_array: {
        int index = 0;
        for (const QPDFObjectHandle& item : object.getArrayAsVector()) changeItem(object, index++, item);
        return;
      }
      default:
        return;
    }
  }
  void changeItem(QPDFObjectHandle& array, int index, const QPDFObjectHandle& item) {
    const bool isDeleted = leadsToDeleted("", item);
    if (isDeleted) unlinked_.push_back(current_);
    const auto name = isDeleted ? QPDFObjectHandle::newNull() : writable(item);
    if (!name) return;
    array.setArrayItem(index, *name);
    changes_.push_back([array, index, item]() mutable { array.setArrayItem(index, item); });
  }
  void changeEntry(QPDFObjectHandle& dictionary, const std::string& key, const QPDFObjectHandle& value) {
    if (leadsToDeleted(key, value)) {
      removeEntry(dictionary, key);
      if (key == "/IRT") removeEntry(dictionary, "/RT");
      return unlinked_.push_back(current_);
    }
    const auto name = writable(value);
    if (!name && !isUnwritable(key)) return;
    dictionary.removeKey(key);
    const std::string newKey = isUnwritable(key) ? writableName(key).getName() : key;
    dictionary.replaceKey(newKey, name ? *name : value);
    changes_.push_back([dictionary, key, newKey, value]() mutable {
      dictionary.removeKey(newKey);
      dictionary.replaceKey(key, value);
    });
  }
  void removeEntry(QPDFObjectHandle& dictionary, const std::string& key) {
    if (!dictionary.hasKey(key)) return;
    const QPDFObjectHandle value = dictionary.getKey(key);
    dictionary.removeKey(key);
    changes_.push_back([dictionary, key, value]() mutable { dictionary.replaceKey(key, value); });
  }
  bool leadsToDeleted(const std::string& key, const QPDFObjectHandle& value) const {
    return value.isIndirect() && isDeleted_ && isDeleted_(key, value);
  }
  // What to write in place of the object, if anything; what lies in it is changed where it is.
  std::optional<QPDFObjectHandle> writable(QPDFObjectHandle object) {
    if (object.isIndirect()) return {};
    if (object.isName() && isUnwritable(object.getName())) return writableName(object.getName());
    change(object);
    return {};
  }

  Names names_ = Names::kForLibrary;
  Test isDeleted_;
  QPDFObjectHandle current_;
  std::vector<QPDFObjectHandle> unlinked_;
  std::vector<std::function<void()>> changes_;
};

// Mostly nothing is, and then no value has to be looked through for links to it.
bool mayHaveToLeaveOut(Document& document) {
  return document.part<RedactionHistory>().isRedacted() ||
         std::ranges::any_of(allObjectsOf(document.pdf()),
                             [&](const QPDFObjectHandle& object) { return isDeletedComment(document, object); });
}

// By their numbers in memory; `numberOf` answers that in the file, or 0.
template <class NumberOf>
BaseFile::Numbers numbersInFile(QPDF& pdf, NumberOf numberOf) {
  BaseFile::Numbers numbers;
  for (const QPDFObjectHandle& object : pdf.getAllObjects())
    if (const int number = numberOf(object)) numbers.emplace_back(object.getObjectID(), number);
  return numbers;
}

// Files that need nothing of what only the library can write.
bool isPlain(Document& document) {
  QPDF& pdf = document.pdf();
  return !pdf.isEncrypted() && !document.unpackedObjects() &&
         std::ranges::all_of(pdf.getXRefTable(), [](const auto& place) { return place.first.getGen() == 0; });
}

// Takes half the time of the library.
NewFile writePlain(Document& document, const PDSaveParameters& parameters, Destination& destination) {
  Progress progress(parameters);
  QPDF& pdf = document.pdf();
  std::optional<WritableObjects> writable;
  if (mayHaveToLeaveOut(document))
    writable.emplace(pdf, WritableObjects::Names::kAsTheyAre, std::bind_front(&isLeftOut, std::ref(document)));
  const size_t expectedSize = std::max<size_t>(1, expectedSizeOf(document));
  destination.begin();
  const std::string head = "%PDF-" + pdf.getPDFVersion() + "\n%\xE2\xE3\xCF\xD3\n";
  destination.write(head);
  FileText file(head.size(), [&](std::string_view text) {
    destination.write(text);
    progress.reportProgress(int(std::min<size_t>(100, destination.size() * 100 / expectedSize)));
  });
  FileObjects objects;
  const DocumentIdentifiers identifiers = newIdentifiers(document);
  const std::string trailer = trailerEntries(document, identifiers, objects.references());
  objects.writeTo(file);
  const int size = objects.lastNumber() + 1;
  file.finish(trailer + "/Size " + std::to_string(size));

  BaseFile::Numbers numbers = numbersInFile(pdf, [&](const QPDFObjectHandle& object) { return objects.find(object); });
  return {identifiers, destination.baseFile(size, std::move(numbers)),
          writable ? writable->unlinked() : std::vector<QPDFObjectHandle>()};
}

NewFile writeWithLibrary(Document& document, const PDSaveParameters& parameters, Destination& destination) {
  QPDF& pdf = document.pdf();
  const WritableObjects objects(pdf, WritableObjects::Names::kForLibrary,
                                std::bind_front(&isLeftOut, std::ref(document)));
  const bool isLinearized = parameters.flags & kSaveLinearized;
  QPDFWriter writer(pdf);
  writer.registerProgressReporter(std::make_shared<Progress>(parameters));
  writer.setPreserveEncryption(!isLinearized);
  if (document.unpackedObjects()) writer.setObjectStreamMode(qpdf_o_generate);
  auto bytes = write(writer, pdf.isEncrypted(), expectedSizeOf(document));
  int firstFreeNumber = firstFreeNumberOf(writer);
  BaseFile::Numbers numbers = numbersInFile(
      pdf, [&](const QPDFObjectHandle& object) { return writer.getRenumberedObjGen(object.getObjGen()).getObj(); });

  if (isLinearized) {
    // qpdf does this only once with one set of objects, and moves what pages inherit: not with ours.
    const auto copy = newPDF();
    copy->processMemoryFile("document", bytes->data(), bytes->size());
    const WritableObjects objectsOfCopy(*copy);
    QPDFWriter linearizer(*copy);
    linearizer.setLinearization(true);
    if (pdf.isEncrypted()) linearizer.copyEncryptionParameters(pdf);
    std::shared_ptr<const std::string> linearized;
    // qpdf follows every reference.
    runWithDeepStack(copy->getObjectCount(), [&] { linearized = write(linearizer, pdf.isEncrypted(), bytes->size()); });
    firstFreeNumber = firstFreeNumberOf(linearizer);
    for (auto& [own, number] : numbers) number = linearizer.getRenumberedObjGen(QPDFObjGen(number, 0)).getObj();
    bytes = linearized;
  }
  destination.begin();
  destination.write(*bytes);
  return {identifiersIn(*bytes), destination.baseFile(firstFreeNumber, std::move(numbers)), objects.unlinked()};
}

NewFile writeWhole(Document& document, const PDSaveParameters& parameters, Destination& destination) {
  const bool isLinearized = parameters.flags & kSaveLinearized;
  if (document.unpackedObjects() && !canReadAll(*document.unpackedObjects()))
    raise(kErrorNoMemory,
          "There is not enough memory to write this document anew. Save adds your changes to its file.");
  return isLinearized || !isPlain(document) ? writeWithLibrary(document, parameters, destination)
                                            : writePlain(document, parameters, destination);
}

// --- Old contents and changes ------------------------------------------------------------------------

// Where the file's last table begins; 0 when that cannot be told.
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
  // With the bytes of its base file.
  Changes(Document& document, const std::string& old)
      : document_(document), base_(document.baseFile()), old_(old), nextNumber_(base_.firstFreeNumber()) {
    if (document.pdf().isEncrypted()) encryption_.emplace(document.pdf());
  }

  // False when an object has to be written that the base file cannot take.
  bool writeTo(Destination& destination, const DocumentIdentifiers& identifiers) {
    const size_t previousTable = startOfTable(old_);
    if (!previousTable) return false;
    destination.begin();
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

  // Those that were referred to so far, and all that they lead to.
  void addNewOnes(FileText& file) {
    while (!unwritten_.empty()) {
      const auto [object, number] = unwritten_.back();
      unwritten_.pop_back();
      add(file, object, number);
    }
  }

  void add(FileText& file, QPDFObjGen own, int number) {
    const QPDFObjectHandle object = withoutLostGroup(document_.pdf().getObject(own));
    if (!encryption_) return file.addObject(placeOf(own, number), object, reference_);
    isPossible_ = isPossible_ && encryption_->canEncrypt(object);
    if (isPossible_) encryption_->addObject(file, placeOf(own, number), object, reference_);
  }

  // What is no longer written about whom a comment answers leaves nothing to say of how it does.
  QPDFObjectHandle withoutLostGroup(QPDFObjectHandle object) {
    const QPDFObjectHandle answered =
        object.isDictionary() && object.hasKey("/RT") ? object.getKey("/IRT") : QPDFObjectHandle::newNull();
    if (!answered.isIndirect() || numberOf(answered).number) return object;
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

// Whether the library had to mend what added changes would build on: the cross-references, or the tree of pages.
class Repairs {
 public:
  explicit Repairs(Document& document) : pdf_(document.pdf()) {}

  bool wereNeeded() {
    // Wrong references show only when their object is read. Small files are searched for them, so that a save mends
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

// Nothing when the changes cannot be added.
std::optional<NewFile> writeChanges(Document& document, Destination& destination) {
  if (document.store().everythingMayDiffer() || !canTakeChanges(document)) return {};
  const auto old = document.baseFile().bytes(document.file());
  if (!old || !old->starts_with("%PDF-")) return {};
  NewFile file{newIdentifiers(document), BaseFile()};  // it goes on with the one that it has
  if (!Changes(document, *old).writeTo(destination, file.identifiers)) return {};
  return file;
}

// --- Saving ------------------------------------------------------------------------------------------

void confirmBreakingSignatures(Document& document) {
  const std::optional<bool> goesOn = gSignatureQuestion ? gSignatureQuestion(document) : std::nullopt;
  if (!goesOn) raise(kErrorBadState, "The file would have to be written anew, and that would break its signatures.");
  if (!*goesOn) raise(kErrorSaveCancelled);
}

void writeFile(Document& document, const PDSaveParameters& parameters) {
  Destination destination(document, parameters);
  document.part<RedactionHistory>().willBeSaved();
  std::optional<NewFile> changes;
  if (!(parameters.flags & (kSaveFull | kSaveLinearized | kSaveCollectGarbage)) &&
      !(document.flags() & (kDocNeedsFullSave | kDocRedacted)))
    changes = writeChanges(document, destination);
  const bool isWhole = !changes;
  if (isWhole && isSigned(document)) confirmBreakingSignatures(document);
  NewFile file = isWhole ? writeWhole(document, parameters, destination) : *std::move(changes);
  destination.reserve();
  destination.finish(document);

  setIdentifiers(document, file.identifiers);
  if (destination.isFileOf(document)) document.acceptFileAsItIs();
  if (parameters.flags & kSaveCopy) return;
  if (isWhole) {
    document.setBaseFile(std::move(file.base));
    document.store().forgetChanges();
    // Undo may bring the deleted comment back: then the next save writes the link.
    for (const QPDFObjectHandle& object : file.incomplete) document.store().changed(object);
  }
  if (parameters.newPath) {
    if (document.flags() & kDocTemporary && !destination.isFileOf(document)) removeFileOf(document);
    document.clearFlags(kDocTemporary);
  } else {
    updateEmbeddedFile(document, [&] { return destination.contents(); });
  }
  destination.giveTo(document);
  document.clearFlags(kDocNeedsSave | kDocNeedsFullSave | kDocRedacted);
  document.store().setModified(false);
}

void saveDocument(PDDoc handle, PDSaveParameters* parameters) {
  Document& document = documentOf(handle);
  if (!parameters) raise(kErrorBadParameter);
  if (!parameters->newPath && !document.file()) raise(kErrorBadState, "This document has no file yet.");
  if (!parameters->newPath && isUnderReview(document.file()))
    raise(kErrorFileAccess, "A document under review is not written back to its address.");

  const DocumentReference open(document);  // whoever hears of the save may close it
  for (DocumentObserver* observer : documentObservers()) observer->documentWillBeSaved(document, *parameters);
  const bool done = shielded([&] {
    try {
      writeFile(document, *parameters);
    } catch (const std::exception&) {
      raiseCurrentException();
    }
  });
  const int32_t error = done ? 0 : lastErrorCode();
  const std::string message = done ? "" : lastErrorMessage();
  for (DocumentObserver* observer : documentObservers()) observer->documentWasSaved(document, error);
  if (!done) raise(error, message.c_str());
}

}  // namespace

uint32_t flagsForSaveAs(Document& document) { return isSigned(document) ? 0 : kSaveFull | kSaveCollectGarbage; }

void askBeforeBreakingSignatures(SignatureQuestion* question) { gSignatureQuestion = question; }

void provideSaving() { gPDModelHFT->provide<PDModel::saveDocumentWithParameters, &saveDocument>(); }

}  // namespace viewer
