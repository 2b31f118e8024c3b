/*
 * Gathers a shown document and the PDF files embedded in it into one flat list, depth first.
 * mPushHVDoc puts in the first entry, mPushNameTree opens the embedded files of an entry, and
 * mPushEmbedded adds each of them and calls mPushNameTree again for a package. A false from the
 * filter travels back through all three and ends the walk. Each entry holds one reference to its
 * document, which the destructor gives back.
 */
#include "plugin/stamps/redaction/CAcquiredPDDocList.h"

#include <set>

#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/viewer/Packages.h"
#include "plugin/appearance/objects/AttachmentTitle.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/platform/unix/FolderListing.h"

namespace {

bool isPackage(PDDoc document) {
  return Mox::hasEntry(Mox::documentCatalog(PDModel::objectStore(document)), Core::atomFromText("Collection"));
}

std::string titleOf(MoxObj key, MoxObj specification) {
  CEStr title;
  CHVAttachGetTitle(specification, title);
  return (title.isEmpty() ? CHSText(key) : CHSText(std::u16string_view(title.utf16()))).utf8();
}

// Whether the file is a PDF document, whatever its name says.
bool holdsPDF(const CHSPathName& file) {
  constexpr int32_t kLatestHeader = 1024;
  // The header may stand anywhere in these first 1024 bytes, so a file with a few stray bytes
  // before it still counts.
  return CHSFile(file, kFileRead).readBytes(kLatestHeader).find("%PDF-") != std::string::npos;
}

// Opens an embedded document, with a reference for the caller; null for a file of another kind.
PDDoc openEmbedded(PDDoc outer, MoxObj key, MoxObj specification) {
  PDEmbeddedRequest request;
  request.name = Mox::stringValue(key, &request.length);
  CPDDoc document;
  // A path that is already known is opened as it is. Only a file extracted below is marked
  // temporary and registered.
  if (const CHSPathName known = CHSPathName::adopt(PDModel::embeddedFilePath(outer, &request), nullptr)) {
    if (holdsPDF(known)) document.open(known, true);
    return document;
  }
  const CHSPathName file =
      CHSPathName::adopt(PDModel::extractEmbeddedFile(CoreTool::fileOfFilespec(specification)), nullptr);
  // A host error is held back here so that the extracted file can be removed first; it is raised
  // again afterwards.
  const bool isDone = guarded([&] {
    if (holdsPDF(file)) document.open(file, true, HavrView::authenticationProcedure());
  });
  if (!PDDoc(document)) {
    const int32_t error = Core::errorCode();
    file.rmFile();
    if (!isDone) raiseHostError(error);
    return {};
  }
  document.setFlags(kDocTemporary);
  PDModel::registerEmbeddedDocument(outer, &request, document);
  return document;
}

}  // namespace

// Goes backwards, so that embedded documents are released before the one that embeds them. Each
// release is guarded by itself, so a failure neither stops the others nor leaves the destructor.
CAcquiredPDDocList::~CAcquiredPDDocList() {
  for (auto entry = entries_.rbegin(); entry != entries_.rend(); ++entry)
    guarded([&] { PDModel::releaseDocument(entry->document); });
}

bool CAcquiredPDDocList::mPushHVDoc(HVDoc shown, const Filter& filter) {
  const PDDoc cover = HavrView::packageDocument(shown), document = cover ? cover : HavrView::modelDocumentOf(shown);
  // The destructor releases every entry, so this document needs a reference too; embedded ones
  // arrive with theirs.
  PDModel::retainDocument(document);
  entries_.push_back({document, "", std::nullopt});
  if (filter && !filter(document)) return false;
  return !HavrView::isPackage(shown) || mPushNameTree(entries_.size() - 1, filter);
}

bool CAcquiredPDDocList::mPushNameTree(size_t outer, const Filter& filter) {
  using Files = std::vector<std::pair<MoxObj, MoxObj>>;
  Files files;
  if (const PDNameTree tree = PDModel::nameTree(entries_[outer].document, "EmbeddedFiles", false);
      PDModel::isNameTreeValid(tree))
    PDModel::enumerateNameTree(
        tree,
        [](MoxObj key, MoxObj value, void* all) {
          static_cast<Files*>(all)->emplace_back(key, value);
          return true;
        },
        &files);
  std::set<std::string> keys;
  for (const auto& [key, specification] : files) {
    // Copied and looked up by index each time, because mPushEmbedded may make entries_ grow and
    // move its elements.
    const std::string folder = entries_[outer].name;
    const std::string name = folder + (folder.empty() ? "" : "/") + titleOf(key, specification);
    // A changed file finds its way back by its key, which therefore must be its own.
    const bool hasOwnKey = Mox::objectType(key) == kMoxString && keys.insert(CHSText(key).utf8()).second;
    PDDoc document;
    const bool isRead =
        hasOwnKey && guarded([&] { document = openEmbedded(entries_[outer].document, key, specification); });
    if (document && !mPushEmbedded({document, name, outer}, filter)) return false;
    // A file with a doubtful key or a failed opening is listed whatever its name. One that was
    // read and is no PDF is listed only if its name ends in .pdf: "photo.png" passes silently,
    // "scan.pdf" does not.
    if (!isRead || (!document && MatchName(name, "*.pdf"))) skipped_.push_back(name);
  }
  return true;
}

bool CAcquiredPDDocList::mPushEmbedded(const Entry& entry, const Filter& filter) {
  // Added before the filter is asked, so that the reference is released even if the filter ends
  // the walk.
  entries_.push_back(entry);
  if (filter && !filter(entry.document)) return false;
  if (!isPackage(entry.document)) return true;
  if (mayEnter(entries_.size() - 1)) return mPushNameTree(entries_.size() - 1, filter);
  skipped_.push_back(entry.name + "/...");
  return true;
}

// Whether the documents inside this one are opened too. A small file can hold packages in packages without end.
bool CAcquiredPDDocList::mayEnter(size_t entry) const {
  constexpr size_t kDeepest = 4, kMostDocuments = 500;
  size_t depth = 0;
  // The shown document has depth 0 and its files depth 1. A package at depth 4 is still entered,
  // one at depth 5 is listed without its contents.
  for (std::optional<size_t> outer = entries_[entry].outer; outer; outer = entries_[*outer].outer) ++depth;
  return depth <= kDeepest && entries_.size() <= kMostDocuments;
}
