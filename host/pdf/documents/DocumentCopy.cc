/*
 * Writes a copy by changing the open document for a moment, saving it under the new path, and
 * putting the old state back. AsTheCopy does both: its constructor notes the old state and makes
 * the changes, its destructor reverts them, also when the save ends with an exception. The helpers
 * above it gather what is to change: the new tree of scripts and the comments whose dates are too
 * late.
 */
#include "host/pdf/documents/DocumentCopy.h"

#include "host/core/Errors.h"
#include "host/pdf/documents/DocumentInfo.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/objects/PdfDates.h"
#include "host/pdf/pages/Pages.h"
#include "host/pdf/saving/Saving.h"

namespace viewer {
namespace {

// Builds the tree anew as one flat list: first the document's scripts, then the changes over them.
// With A and B in the document, a change that has no text for A and a text for C leaves B and C.
QPDFObjectHandle scriptTree(Document& document, const CopyChanges& changes) {
  std::map<std::string, QPDFObjectHandle> actions;
  if (const MoxObj tree = nameTreeOf(document, "JavaScript", false))
    forEachName(tree, [&](MoxObj key, MoxObj action) {
      // Of two entries with the same name the first one stays, since emplace does not overwrite.
      if (objectOf(key).isString()) actions.emplace(objectOf(key).getStringValue(), objectOf(action));
      return true;
    });
  for (const auto& [name, source] : changes.scripts) {
    actions.erase(name);
    if (source)
      actions[name] = QPDFObjectHandle::newDictionary(
          {{"/S", QPDFObjectHandle::newName("/JavaScript")}, {"/JS", QPDFObjectHandle::newUnicodeString(*source)}});
  }
  // In PDF an entry with the value null counts as missing, so a copy without scripts gets no empty
  // tree.
  if (actions.empty()) return QPDFObjectHandle::newNull();
  QPDFObjectHandle list = QPDFObjectHandle::newArray();
  // A name tree must be sorted by the bytes of its names, and the map yields them in that order.
  for (const auto& [name, action] : actions) {
    list.appendItem(QPDFObjectHandle::newString(name));
    list.appendItem(action);
  }
  return QPDFObjectHandle::newDictionary({{"/Names", list}});
}

// Until revision 5 of the protection, the key is made from the permanent identifier.
bool keyHangsOnIdentifier(Document& document) {
  int revision = 0, permissions = 0;
  return document.pdf().isEncrypted(revision, permissions) && revision < 5;
}

// The dictionaries of comments that were changed later than that, with the date that they have.
std::vector<std::pair<QPDFObjectHandle, QPDFObjectHandle>> changedAfter(Document& document, std::time_t moment) {
  // Each pair keeps the very object that was the date, so that it can be put back unaltered. A
  // comment dated exactly at the moment is not listed, nor is one whose date cannot be read.
  std::vector<std::pair<QPDFObjectHandle, QPDFObjectHandle>> later;
  PageList& pages = document.part<PageList>();
  for (int32_t number = 0; number < pages.count(); ++number) {
    QPDFObjectHandle list = pages.at(number).getKey("/Annots");
    if (!list.isArray()) continue;
    for (QPDFObjectHandle annotation : list.getArrayAsVector()) {
      QPDFObjectHandle text = annotation.isDictionary() ? annotation.getKey("/M") : QPDFObjectHandle::newNull();
      const std::optional<PdfDate> date = text.isString() ? readPdfDate(text.getUTF8Value()) : std::nullopt;
      if (date && date->moment() > moment) later.emplace_back(annotation, text);
    }
  }
  return later;
}

// While an object of this class lives, the document is as the copy shall be. So a copy needs no password, and keeps the
// signatures.
class AsTheCopy {
 public:
  // The initialisers note the old state before the body changes anything. The member quiet_ still
  // lives while the destructor's body runs, so it covers the restoring too.
  AsTheCopy(Document& document, const CopyChanges& changes)
      : document_(document),
        catalogue_(document.pdf().getRoot()),
        names_(catalogue_.getKey("/Names")),
        identifiers_(identifiersOf(document)),
        wasModified_(document.store().isModified()),
        quiet_(document.unsavedChanges()) {
    // The changes go into a new dictionary with the same entries. Changing the old one in place
    // would alter names_ as well, and nothing would be left to put back.
    QPDFObjectHandle names = names_.isDictionary() ? QPDFObjectHandle::newDictionary(names_.getDictAsMap())
                                                   : QPDFObjectHandle::newDictionary();
    names.replaceKey("/JavaScript", scriptTree(document, changes));
    catalogue_.replaceKey("/Names", names);
    document.store().changed(catalogue_);
    if (changes.hasFreshIdentifiers) setIdentifiers(document, {newIdentifier(), newIdentifier()});
    if (!changes.latestChange) return;
    dates_ = changedAfter(document, *changes.latestChange);
    for (auto& [comment, date] : dates_) {
      comment.replaceKey("/M", QPDFObjectHandle::newString(pdfDateOf(*changes.latestChange)));
      document.store().changed(comment);
    }
  }
  // Where the catalogue had no names, names_ is null, and putting that back leaves it without
  // them. The mark of modification comes last, after the other steps.
  ~AsTheCopy() {
    for (auto& [comment, date] : dates_) comment.replaceKey("/M", date);
    catalogue_.replaceKey("/Names", names_);
    setIdentifiers(document_, identifiers_);
    document_.store().setModified(wasModified_);
  }
  AsTheCopy(const AsTheCopy&) = delete;
  AsTheCopy& operator=(const AsTheCopy&) = delete;

 private:
  Document& document_;
  QPDFObjectHandle catalogue_, names_;
  const DocumentIdentifiers identifiers_;
  std::vector<std::pair<QPDFObjectHandle, QPDFObjectHandle>> dates_;
  const bool wasModified_;
  const QuietChange quiet_;
};

}  // namespace

void saveCopy(Document& document, const OwnedPath& target, const CopyChanges& changes) {
  // Another permanent identifier would mean another key, and the password would no longer open the
  // copy. The question comes before the first change, so a refusal leaves the document untouched.
  if (changes.hasFreshIdentifiers && keyHangsOnIdentifier(document))
    raise(kErrorBadState, "The protection of this document allows no copy that counts as another document.");
  // Declared before the changes and so released after them: the document still lives when they are
  // reverted.
  const DocumentReference open(document);
  PDSaveParameters parameters;
  parameters.flags = kSaveClean | kSaveCopy;
  parameters.newPath = target.get();
  parameters.fileSystem = target.fileSystem();
  const AsTheCopy changed(document, changes);
  PDModel::saveDocumentWithParameters(document.handle(), &parameters);
}

}  // namespace viewer
