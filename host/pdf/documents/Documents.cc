/*
 * Keeps the open documents in one table and governs their life from opening to the last release.
 * Opening enters a document in the table first, then reads its file and hands the objects to its
 * store. A file with a password stays in the state of opening until unlock, called during the
 * authentication procedure, has found the right one. References are counted: the last release
 * tells the observers, removes a temporary file and destroys the document. Observers hear nothing
 * of a document that never came out of opening.
 */
#include "host/pdf/documents/Documents.h"

#include <algorithm>
#include <filesystem>
#include <qpdf/QPDFExc.hh>
#include <qpdf/QUtil.hh>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/api/FileSystemRecord.h"
#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/core/files/LocalFileSystem.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/RemoteSave.h"
#include "host/pdf/documents/NewDocument.h"
#include "host/pdf/objects/LostTables.h"
#include "host/pdf/objects/ObjectFiles.h"
#include "host/pdf/pages/PageTree.h"

namespace viewer {
namespace {

// Answers the size without what some programs and servers leave behind the end: qpdf looks for the way into the file in
// its last kilobyte. Objects behind the end count: they are a newer version of the document that has lost its own end.
size_t sizeOfPDF(const std::string& bytes) {
  constexpr std::string_view kEnd = "%%EOF";
  constexpr size_t kMostBehind = 500;
  const size_t end = bytes.rfind(kEnd);
  // The first question guards the second: substr would throw for npos.
  if (end == bytes.npos || hasObjects(std::string_view(bytes).substr(end))) return bytes.size();
  // With the last mark at 10000, a file of 20000 bytes counts as 10505, and one of 10200 keeps its
  // size.
  return std::min(bytes.size(), end + kEnd.size() + kMostBehind);
}

constexpr char kDamaged[] = "This file is no PDF document, or it is too damaged to be opened.";
constexpr char kLocked[] = "This document is protected by a password.";
constexpr char kOtherProtection[] = "This document is protected in a way that this viewer does not know.";

// Answers no objects when the password is wrong. Raises for files that cannot be read.
FileContents readPDF(const std::shared_ptr<const std::string>& bytes, const char* password, bool repair) {
  // This message stays when readObjects comes back without objects and without an exception.
  const char* fault = kTooMuchForMemory;
  try {
    FileContents contents = readObjects(bytes, sizeOfPDF(*bytes), password, repair);
    if (contents.pdf) return contents;
  } catch (const QPDFExc& error) {
    // A wrong password is no failure here: the caller may try another one. This handler must stand
    // before the general one, which would take these errors too.
    if (error.getErrorCode() == qpdf_e_password) return {};
    fault = error.getErrorCode() == qpdf_e_unsupported ? kOtherProtection : kDamaged;
  } catch (const std::exception&) {
    fault = kDamaged;
  }
  raise(kErrorFileNotOpened, fault);
}

std::vector<DocumentObserver*>& observers() {
  // Made with new and not freed, so it can still be used while the process ends and other static
  // objects go.
  static auto& instance = *new std::vector<DocumentObserver*>;
  return instance;
}

}  // namespace

// --- The document itself -----------------------------------------------------------------------------

Document::Document(std::unique_ptr<ObjectStore> store) : store_(std::move(store)) { store_->setDocument(this); }

// The parts go in reverse order, so one can still use those added before it. The file is closed
// after them, and the store goes last, as a member.
Document::~Document() {
  while (!parts_.empty()) parts_.pop_back();
  setFile(nullptr);
}

// The document owns its file: the one it had is closed here. For a local file remoteVersion is
// ignored.
void Document::setFile(HSFile file, const std::optional<FileVersion>& remoteVersion) {
  closeFile(std::exchange(file_, file));
  // The version is that of the open file. If another file has taken its place on the disk meanwhile, the two versions
  // differ, and the document counts as changed by somebody else.
  fileVersion_ = isRemote(fileSystemOf(file_)) ? remoteVersion : versionOfOpenFile(file_);
  isFileElse_ = false;
}

// Answers nothing for a document without a file or in a file system that is neither remote nor the
// local one. Such a document does not count as changed by others.
std::optional<FileVersion> Document::versionOnDisk() const {
  if (isRemote(fileSystemOf(file_))) return versionOfRemoteFile(OwnedPath(file_).get());
  if (!file_ || fileSystemOf(file_) != localFileSystem()) return std::nullopt;
  return versionOfFile(platformPath(localFileSystem(), OwnedPath(file_).get()));
}

bool Document::fileWasChanged() const {
  const std::optional<FileVersion> now = versionOnDisk();
  // A remote file that differs may still be the work of our own save, so that is asked before
  // somebody else is blamed. If no version was noted, the line below decides, and a file that is
  // there counts as changed.
  if (now && fileVersion_ && isRemote(fileSystemOf(file_)))
    return !isSameRemoteVersion(*now, *fileVersion_) && !isLeftByOwnSave(OwnedPath(file_).get(), *now);
  return now && now != fileVersion_;  // of a file that is gone nothing can be lost
}

void Document::acceptFileAsItIs() {
  std::optional<FileVersion> version;
  // When the look at the file fails, no version is noted, and a file that turns up later counts as
  // changed.
  shielded([&] { version = versionOnDisk(); });
  acceptFile(version);
}

void Document::acceptFile(const std::optional<FileVersion>& version) {
  fileVersion_ = version;
  // Tells that the file under this path need not be the one that is open. setFile takes the mark
  // away.
  isFileElse_ = true;
}

void* Document::findPart(std::type_index type) const {
  // Nearly always the name of a class lies in one place only, and no text has to be compared.
  for (const AnyPart& part : parts_)
    if (part.type.name() == type.name()) return part.value.get();
  // Reached for a part that is missing, or for a class whose name lies in memory more than once,
  // as with several libraries.
  for (const AnyPart& part : parts_)
    if (part.type == type) return part.value.get();
  return nullptr;
}

void Document::addPart(std::type_index type, std::shared_ptr<void> part) { parts_.push_back({type, std::move(part)}); }

// --- All documents -------------------------------------------------------------------------------------

class Documents {
 public:
  // A document shares the numbers of its handle with its store, so the store is looked up and
  // names its document. A store without one gives null.
  static Document* find(PDDoc handle) {
    ObjectStore* store = ObjectStore::find(MoxDoc{handle.index, handle.generation});
    return store ? store->document() : nullptr;
  }

  static Document& add(std::unique_ptr<ObjectStore> store) {
    auto document = std::make_unique<Document>(std::move(store));
    // std::move is just a cast here: emplace takes the pointer after the index has been read from
    // it.
    return *all().emplace(document->handle().index, std::move(document)).first->second;
  }

  // Answers why the path cannot be opened as a file; empty when it is one, or when nothing is there.
  static const char* whatIsNoFile(const std::string& path) {
    // For a path that cannot be looked at, the status is neither folder nor device, and the answer
    // is empty.
    std::error_code ignored;
    const std::filesystem::file_status status = std::filesystem::status(path, ignored);
    if (std::filesystem::is_directory(status)) return "This is a folder, and no file.";
    return std::filesystem::is_other(status) ? "This is a pipe or a device, and no file." : "";
  }

  static PDDoc open(HSPath path, HSFileSystem fileSystem, PDModel::AuthenticateProcedure* authenticate, bool repair) {
    if (!path) raise(kErrorBadParameter);
    // A file that is open already is not read again: the caller gets the same document with one
    // more reference, and has to release it once more.
    if (Document* open = findOpenFile(path, fileSystem)) {
      if (open->isOpening_) tellOfQuestion(*open, authenticate);
      ++open->references_;
      return open->handle();
    }
    HSFile file = nullptr;
    std::optional<FileVersion> remoteVersion;
    if (isRemote(fileSystem))
      file = openRemoteFile(fileSystem, path, remoteVersion);
    else if (const int32_t error = openFile(fileSystem, path, kFileRead, &file))
      raise(error, whatIsNoFile(platformPath(fileSystem, path)));
    // The document enters the table before its file is read, since the authentication procedure
    // gets its handle, and unlock needs to find it by that.
    Document& document = add(std::make_unique<ObjectStore>());
    document.isOpening_ = true;
    // From here on the document owns the file, so the release below closes it when something
    // fails.
    document.setFile(file, remoteVersion);
    try {
      auto bytes = std::make_shared<const std::string>(readWholeFile(file));
      if (isRemote(fileSystem)) refuseWebPage(*bytes);
      // A base for the time being: unlock reads the bytes from it. With 1 as the first free number
      // it claims to hold no objects, until takeContents sets the true number.
      document.setBaseFile({bytes, 1});
      // The empty password opens files without protection, and also those that are protected but
      // ask for no password to be read.
      if (FileContents contents = readPDF(bytes, "", repair); contents.pdf) {
        takeContents(document, std::move(contents));
      } else {
        // A true answer is not enough: unlock must have succeeded meanwhile, since it is
        // takeContents that ends the state of opening.
        if (!authenticate || !authenticate(document.handle()) || document.isOpening_) raise(kErrorFileAccess, kLocked);
      }
    } catch (...) {
      release(document);
      throw;
    }
    for (DocumentObserver* observer : observers()) observer->documentDidOpen(document);
    return document.handle();
  }

  static PDDoc make(std::string contents) {
    auto bytes = std::make_shared<const std::string>(std::move(contents));
    // Read before the document is made, so a failure here leaves nothing to take back.
    FileContents objects = readPDF(bytes, "", false);
    if (!objects.pdf) raise(kErrorFileAccess, kLocked);
    Document& document = add(std::make_unique<ObjectStore>());
    document.isOpening_ = true;
    try {
      document.setBaseFile({bytes, 1});
      takeContents(document, std::move(objects));
    } catch (...) {
      release(document);
      throw;
    }
    // There is no file yet to which changes could be added.
    document.setFlags(kDocNeedsFullSave);
    return document.handle();
  }

  static bool unlock(Document& document, const std::string& password) {
    // For a document that is open already, any password will do.
    if (!document.isOpening_) return true;
    // Older protections take a password in the letters of their time.
    for (const std::string& spelling : QUtil::possible_repaired_encodings(password)) {
      // A wrong spelling gives no objects, and the next is tried; a damaged file raises and ends
      // the search.
      FileContents contents = readPDF(document.baseFile().bytes(document.file()), spelling.c_str(), true);
      if (!contents.pdf) continue;
      takeContents(document, std::move(contents));
      return true;
    }
    return false;
  }

  static void retain(Document& document) { ++document.references_; }

  static void release(Document& document) {
    // Observers may take and give back references while the document closes. Without the second
    // question, the count would reach 0 again and the closing would start anew within itself.
    if (--document.references_ > 0 || document.isClosing_) return;
    document.isClosing_ = true;
    if (!document.isOpening_) {  // else nobody has heard of it
      // Two rounds, so that every observer has heard that the document will close before the first
      // one hears that it does.
      for (DocumentObserver* observer : observers()) observer->documentWillClose(document);
      for (DocumentObserver* observer : observers()) observer->documentCloses(document);
    }
    if (document.flags() & kDocTemporary) removeFileOf(document);
    // Parts still find their document while they go.
    const PDDoc handle = document.handle();
    // The table lets go of the document before it is destroyed at the end of this function, so its
    // destructors do not run in the middle of a change to the table. The caller's reference is
    // dead afterwards.
    std::unique_ptr<Document> dying = std::move(all().at(handle.index));
    all().erase(handle.index);
  }

 private:
  static std::unordered_map<uint32_t, std::unique_ptr<Document>>& all() {
    static auto& instance = *new std::unordered_map<uint32_t, std::unique_ptr<Document>>;
    return instance;
  }

  // Null stands for the local file system. Documents that are closing are passed over, so opening
  // such a path reads the file afresh.
  static Document* findOpenFile(HSPath path, HSFileSystem fileSystem) {
    if (!fileSystem) fileSystem = localFileSystem();
    for (auto& [index, document] : all()) {
      if (!document->file() || document->isClosing_ || fileSystemOf(document->file()) != fileSystem) continue;
      if (isSamePath(fileSystem, OwnedPath(document->file()).get(), path)) return document.get();
    }
    return nullptr;
  }

  // When somebody asks for the password again, the question that is open comes to the front.
  [[noreturn]] static void tellOfQuestion(const Document& document, PDModel::AuthenticateProcedure* authenticate) {
    // Without a procedure there is no question to show, so the caller hears that the file is
    // locked. Otherwise it runs again for the waiting document, and whatever it answers, this
    // second opening ends with an error.
    if (!authenticate) raise(kErrorFileAccess, kLocked);
    authenticate(document.handle());
    raise(kErrorNeedsNoMessage);
  }

  // Repairs the page tree before the store gets the objects: a useless tree raises while the
  // document is still as it was. The base keeps its bytes and gets the number from which new
  // objects may count.
  static void takeContents(Document& document, FileContents contents) {
    const PageTreeState pages = repairPageTree(*contents.pdf);
    if (pages == PageTreeState::kUseless) raise(kErrorFileNotOpened, kDamaged);
    document.setBaseFile({document.baseFile().bytes(document.file()), reserveNumbers(*contents.pdf)});
    document.unpackedObjects_ = std::move(contents.unpacked);
    document.store_->takeContents(std::move(contents.pdf));
    if (contents.isRepaired || pages == PageTreeState::kRepaired) {
      const QuietChange quiet(document.unsaved_);
      document.store_->changed();  // the file still has the faults, and can take no changes
      // A repair on opening is not the user's change, so the document does not count as modified.
      document.store_->setModified(false);
    }
    // Comes last: if a step above raises, the document is still opening, and its release tells no
    // observer.
    document.isOpening_ = false;
  }
};

PDDoc newDocumentOf(std::string bytes) { return Documents::make(std::move(bytes)); }

// For handles that must be good: it raises where findDocument answers null.
Document& documentOf(PDDoc handle) {
  Document* document = Documents::find(handle);
  if (!document) raise(kErrorDocumentGone);
  return *document;
}

Document* findDocument(PDDoc handle) { return Documents::find(handle); }

DocumentReference::DocumentReference(Document& document) : document_(document) { Documents::retain(document_); }
DocumentReference::~DocumentReference() { Documents::release(document_); }

void removeFileOf(Document& document) {
  if (!document.file()) return;
  // The path is copied first, since it is asked from the open file. That is closed before the
  // removal, as some systems refuse to delete an open file.
  const OwnedPath path(document.file());
  document.setFile(nullptr);
  HavrSupport::removeFile(path.fileSystem(), path.get());
  removeFolderOfTemporaryFile(platformPath(path.fileSystem(), path.get()));
}

bool unlock(PDDoc document, const std::string& password) { return Documents::unlock(documentOf(document), password); }

// Keeps the address, and there is no way to take an observer off the list, so it must live as long
// as documents are opened and closed.
void addDocumentObserver(DocumentObserver& observer) { observers().push_back(&observer); }
const std::vector<DocumentObserver*>& documentObservers() { return observers(); }

void provideDocuments() {
  HostTable& table = *gPDModelHFT;
  table.provide<PDModel::openDocument, &Documents::open>();
  // The procedure is looked up when the password is needed, not when the opening starts. This way
  // also allows repairs.
  table.provide<PDModel::openDocumentAskingPassword, [](HSFileSystem fileSystem, HSPath path) {
    return Documents::open(
        path, fileSystem, [](PDDoc document) { return HavrView::authenticationProcedure()(document); }, true);
  }>();
  table.provide<PDModel::newDocument, [] { return Documents::add(std::make_unique<ObjectStore>()).handle(); }>();
  // Closing and releasing are the same: both give back one reference, so a document opened twice
  // stays until the second call.
  static constexpr auto release = [](PDDoc document) { Documents::release(documentOf(document)); };
  table.provide<PDModel::closeDocument, release>();
  table.provide<PDModel::releaseDocument, release>();
  table.provide<PDModel::retainDocument, [](PDDoc document) { Documents::retain(documentOf(document)); }>();

  table.provide<PDModel::documentFlags, [](PDDoc document) { return documentOf(document).flags(); }>();
  table.provide<PDModel::setDocumentFlags,
                [](PDDoc document, uint32_t flags) { documentOf(document).setFlags(flags); }>();
  table.provide<PDModel::clearDocumentFlags,
                [](PDDoc document, uint32_t flags) { documentOf(document).clearFlags(flags); }>();
  table.provide<PDModel::changesSoFar, [](PDDoc document) { return documentOf(document).unsavedChanges().soFar(); }>();
  table.provide<PDModel::forgetChangesSince, [](PDDoc document, PDChangesSoFar before) {
    documentOf(document).unsavedChanges().forgetSince(before);
  }>();
  table.provide<PDModel::objectStore, [](PDDoc document) { return documentOf(document).store().handle(); }>();
  table.provide<PDModel::documentFile, [](PDDoc document) { return documentOf(document).file(); }>();
  // A store can exist without a document, and then the answer is an empty handle instead of an
  // error.
  table.provide<PDModel::documentFromObjectStore, [](MoxDoc store) {
    const ObjectStore* found = ObjectStore::find(store);
    return found && found->document() ? found->document()->handle() : PDDoc();
  }>();

  // Files are read as a whole when they are opened, and their fonts have no protected names.
  table.provide<PDModel::readAheadPages, [](PDDoc, int32_t, int32_t) {}>();
  table.provide<PDModel::documentFileStatus, [](PDDoc) { return uint32_t(0); }>();
  table.provide<PDModel::hostEncoding, []() -> HSEncoding { return "UTF-8"; }>();
}

}  // namespace viewer
