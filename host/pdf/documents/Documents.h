// Open PDF documents: the records behind PDDoc.
//
// A file is open once, however often it is asked for; the record counts its users. Code of the
// host turns a handle into its document with documentOf(), which raises when it is closed.
//
// What others keep for a document (its pages, fonts, undo history) hangs on the document itself:
//
//   PageList& pages = document.part<PageList>();   // made on first use as PageList(document)
//
// Parts go when the document closes, in reverse order of their making, while its objects are still there.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <utility>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/api/PDModel.h"
#include "host/core/files/FileReplacement.h"
#include "host/pdf/documents/BaseFile.h"
#include "host/pdf/documents/UnsavedChanges.h"
#include "host/pdf/objects/ObjectStore.h"

namespace viewer {

class Document {
 public:
  explicit Document(std::unique_ptr<ObjectStore> store);
  ~Document();
  Document(const Document&) = delete;
  Document& operator=(const Document&) = delete;

  PDDoc handle() const { return {store_->handle().index, store_->handle().generation}; }
  ObjectStore& store() { return *store_; }
  QPDF& pdf() { return store_->pdf(); }

  uint32_t flags() const { return flags_ | (unsaved_.exist() ? kDocNeedsSave : 0u); }  // PDDocFlags
  void setFlags(uint32_t bits) {
    if (bits & kDocNeedsSave) unsaved_.note();
    flags_ |= bits & ~uint32_t{kDocNeedsSave};
  }
  void clearFlags(uint32_t bits) {
    if (bits & kDocNeedsSave) unsaved_.forgetAll();
    flags_ &= ~bits;
  }
  UnsavedChanges& unsavedChanges() { return unsaved_; }

  // Answers the file that the document was opened from or last saved to; null for a document never saved.
  HSFile file() const { return file_; }
  // Takes it over and closes the one before. The version is that of a file on a server, which is not asked in passing.
  void setFile(HSFile file, const std::optional<FileVersion>& remoteVersion = {});
  // True when another program has written that file since. A save refuses to overwrite it then, until the file is
  // accepted as it is. For a file on a server both ask that server, and the first raises when it gets no answer.
  bool fileWasChanged() const;
  void acceptFileAsItIs();
  void acceptFile(const std::optional<FileVersion>& version);
  // Answers the open file while it holds what this viewer knows to lie there; else null.
  HSFile fileAsItLies() const { return isFileElse_ ? nullptr : file_; }

  const BaseFile& baseFile() const { return baseFile_; }
  BaseFile& baseFile() { return baseFile_; }
  void setBaseFile(BaseFile file) { baseFile_ = std::move(file); }

  // Answers the text of the objects that lay packed in the file; null when none did.
  const std::string* unpackedObjects() const { return unpackedObjects_.get(); }

  template <class Part>
  Part& part() {
    if (void* found = findPart(typeid(Part))) return *static_cast<Part*>(found);
    auto made = std::make_shared<Part>(*this);
    Part& part = *made;
    addPart(typeid(Part), std::move(made));
    return part;
  }

 private:
  friend class Documents;
  struct AnyPart {
    std::type_index type;
    std::shared_ptr<void> value;
  };
  std::optional<FileVersion> versionOnDisk() const;
  void* findPart(std::type_index type) const;
  void addPart(std::type_index type, std::shared_ptr<void> part);

  std::unique_ptr<ObjectStore> store_;
  std::vector<AnyPart> parts_;
  BaseFile baseFile_;
  std::shared_ptr<const std::string> unpackedObjects_;
  HSFile file_ = nullptr;
  std::optional<FileVersion> fileVersion_;
  bool isFileElse_ = false;  // the version is not that of the open file
  uint32_t flags_ = 0;
  UnsavedChanges unsaved_;
  int32_t references_ = 1;
  bool isOpening_ = false;  // has no contents yet: its password may be asked for
  bool isClosing_ = false;
};

Document& documentOf(PDDoc handle);    // raises kErrorDocumentGone
Document* findDocument(PDDoc handle);  // null for anything that is no open document

// Keeps a document open until the end of a scope.
class DocumentReference {
 public:
  explicit DocumentReference(Document& document);
  ~DocumentReference();
  DocumentReference(const DocumentReference&) = delete;
  DocumentReference& operator=(const DocumentReference&) = delete;

 private:
  Document& document_;
};

// Removes the file from disk; then the document is without one.
void removeFileOf(Document& document);

// Authentication procedures call this to try the password on a document that waits for one.
bool unlock(PDDoc document, const std::string& password);

// An observer is told of what happens to documents, in this order. Objects can be read and written in all of its
// functions.
class DocumentObserver {
 public:
  virtual ~DocumentObserver() = default;
  virtual void documentDidOpen(Document& document) {}
  virtual void documentWillBeSaved(Document& document, const PDSaveParameters& parameters) {}
  virtual void documentWasSaved(Document& document, int32_t error) {}  // always after the one above; 0 = done
  virtual void documentWillClose(Document& document) {}
  virtual void documentCloses(Document& document) {}  // the last word
};
// Observers live as long as the program.
void addDocumentObserver(DocumentObserver& observer);
const std::vector<DocumentObserver*>& documentObservers();

void provideDocuments();

}  // namespace viewer
