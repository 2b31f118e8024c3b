/*
 * Moves comments between a document and FDF data, and reports each exchange as a count, or as a
 * negative number when it failed. For export, comments are gathered page by page, filtered,
 * grouped by page and handed to the host with their pop-ups. For import, one shared routine runs
 * the host's operation with a test that selects comments by author and by the caller's own
 * condition. A refresh opens the new file first, then removes the old comments and imports the new
 * ones. Global switches are set only while the host call runs.
 */
#include "plugin/review/exchange/CommentExchange.h"

#include <algorithm>
#include <chrono>
#include <set>
#include <thread>

#include "host/api/Mox.h"
#include "plugin/core/Temporarily.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAllAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"

namespace {

using Annots = std::vector<CPDAnnot*>;

// Raised errors end here. The absolute value makes the result negative whatever sign the code has:
// an error of 5 or of -5 is returned as -5. Calls may be nested, because a negative count from an
// inner call passes through unchanged.
int32_t countOrError(const auto& work) {
  int32_t count = 0;
  return guarded([&] { count = work(); }) ? count : -std::abs(Core::errorCode());
}

// The order is that in which they lie on the page. The monitor is told of each page: it may let other windows live.
Annots annotsOf(PDDoc document, CPDFilterCategory category, const ExchangeOptions& options = {}) {
  Annots all;
  for (int32_t page = 0, count = PDModel::countPages(document); page < count; ++page) {
    // Called with 0 for each page, so it is a sign of life and not a measure of progress. Monitor
    // and function may each be null.
    if (options.monitor && options.monitor->setValue) options.monitor->setValue(0, options.monitorData);
    // The page's annotations must be interned before the factory is asked for them.
    gCPDAnnotFactory->internPage(document, page);
    Annots onPage = gCPDAnnotFactory->getAnnotVectorForPage(document, page);
    gCPDAnnotFilter->keep(category, onPage);
    all.insert(all.end(), onPage.begin(), onPage.end());
  }
  return all;
}

void keepThoseOf(const CEStr& author, Annots& annots) {
  std::erase_if(annots, [&](const CPDAnnot* annot) { return annot->getParam(author_K).toEStr() != author; });
}

CEStr reviewerOf(PDDoc document, const ExchangeOptions& options) {
  // Only a null reviewer is replaced by the current user's name. An empty one is kept and compared
  // as it is.
  return options.reviewer.isNull() ? CHVActionHandler::getUserName(document) : options.reviewer;
}

// --- Out -----------------------------------------------------------------------------------------

ExportedNotes exportAnnots(PDDoc document, Annots annots, const ExchangeOptions& options) {
  if (options.ownOnly) keepThoseOf(reviewerOf(document, options), annots);
  // One entry for each page of the document, empty ones included, because the position in the list
  // is what tells the host the page.
  std::vector<std::vector<PDAnnot>> pages(std::size_t(PDModel::countPages(document)));
  for (const CPDAnnot* annot : annots) {
    // A negative page becomes a very large number in the unsigned type, so the one test below
    // drops it along with pages past the end.
    const auto page = std::size_t(annot->getPage());
    if (page >= pages.size()) continue;
    pages[page].push_back(annot->getAnnot());
    // The pop-up follows its comment in the same list, since it would not be exported by itself.
    if (const PDAnnot popup = annot->getPresentPopup()) pages[page].push_back(popup);
  }
  std::vector<PDAnnotList> lists;
  // The lists point into the vectors of pages, which must not change or go before the export
  // returns.
  for (const std::vector<PDAnnot>& page : pages) lists.push_back({int32_t(page.size()), page.data()});

  // Both globals are read during the export and get their former values back at the end of the
  // function, also when it raises.
  const Temporarily names(gbPreserveAnnotNames, options.preserveNames);
  const Temporarily filtration(gbIgnoreFiltration, options.ignoreFiltration);
  ExportedNotes notes;
  notes.fdf = FDFDocument(PDModel::exportAnnotations(document, lists.data(), options.monitor, options.monitorData,
                                                     nullptr, nullptr, &notes.count));
  // A success always carries a document, if need be an empty one. ExportNotesTo relies on this
  // when it takes a missing document for a failed export.
  if (!notes.fdf) notes.fdf = FDFCreate();
  return notes;
}

ExportedNotes notesOrError(const auto& work) {
  ExportedNotes notes;
  // If the work raises, the assignment inside does not happen: the document stays null and the
  // count becomes the negative error.
  notes.count = countOrError([&] { return (notes = work()).count; });
  return notes;
}

// --- In ------------------------------------------------------------------------------------------

bool isByAuthor(MoxObj comment, const CEStr& author) {
  const MoxObj name = Mox::entryValue(comment, T_K);
  // A comment without an author entry belongs to nobody, not even to an empty name.
  return name && CEStr(CHSText(name).get()) == author;
}

int32_t importWith(const auto& operation, PDDoc document, auto source, const ExchangeOptions& options) {
  return countOrError([&] {
    const Temporarily bringsBack(gbBringsDeletedBack, options.bringsDeletedBack);
    const CEStr reviewer = reviewerOf(document, options);
    auto isWanted = [&](MoxObj comment) {
      // With ownOnly set, a comment must pass both tests. Without it only the caller's condition
      // counts, and without that too every comment is wanted.
      return (!options.ownOnly || isByAuthor(comment, reviewer)) && (!options.accepts || options.accepts(comment));
    };
    // The host takes a plain function and a pointer. The lambda therefore captures nothing and
    // reaches isWanted through that pointer, which holds since isWanted lives until the operation
    // returns.
    return operation(
        document, source, nullptr, options.monitor, options.monitorData,
        [](MoxObj comment, void* test) { return (*static_cast<decltype(isWanted)*>(test))(comment); }, &isWanted);
  });
}

int64_t lengthOf(const CHSPathName& path) {  // negative when there is no such file
  HSItemProperties properties;
  return path.getProps(properties) && properties.exists ? properties.length : -1;
}

// Retries while another process may still be writing the file. Example: the first attempt fails
// and waits 3 seconds. The second fails at 2000 bytes and waits 1 second: if the length is still
// 2000, nobody is writing and the error is raised, but at 2500 a third attempt follows. A missing
// file, or the 300th failure, ends it at once.
FDFDocument openWhenComplete(const CHSPathName& path, const ExchangeOptions& options) {
  if (!options.waitsForWriter) return FDFOpen(path);
  using namespace std::chrono_literals;
  constexpr int kMostAttempts = 300;
  for (int attempt = 1;; ++attempt) {
    if (FDFDocument fdf; guarded([&] { fdf = FDFOpen(path); })) return fdf;
    // Saved at once, as the calls below might replace the current error before it is raised.
    const int32_t error = Core::errorCode();
    const int64_t length = lengthOf(path);
    if (length < 0 || attempt == kMostAttempts) raiseHostError(error);
    std::this_thread::sleep_for(attempt == 1 ? 3s : 1s);
    if (attempt > 1 && lengthOf(path) == length) raiseHostError(error);
  }
}

using Refs = std::set<CAnnotRef, CAnnotRefLess>;

Refs refsIn(const FDFDocument& fdf) {
  Refs refs;
  const MoxObj comments = Mox::entryValue(FDFDictionary(fdf), Annots_K);
  // An entry that is missing or not an array gives a length of 0, and the set stays empty.
  // Elements that are not dictionaries are passed over.
  for (int32_t at = Mox::objectType(comments) == kMoxArray ? Mox::arrayLength(comments) : 0; at-- > 0;)
    if (const MoxObj comment = Mox::elementValue(comments, at); Mox::objectType(comment) == kMoxDictionary)
      refs.insert(RefOfIncoming(comment));
  return refs;
}

// A comment that is deleted takes its states along. Those of one that comes back wait for it.
void removeNotes(PDDoc document, const CEStr& author, const Refs& comeBack) {
  guarded([&] {
    Annots annots = annotsOf(document, CPDFilterCategory::kFilterPublish);
    // A null author removes the comments of everybody, within the filter for publishing.
    if (!author.isNull()) keepThoseOf(author, annots);
    // Puts the comments that come back in front and returns the range of the others. Example: the
    // document has A, B and C and the file brings A and B. These two are destroyed with false, so
    // their states stay, and C is destroyed with true.
    const auto deleted = std::ranges::partition(annots, [&](const CPDAnnot* annot) {
      return comeBack.contains(CAnnotRef::of(annot->getParams({name_K, page_K})));
    });
    gCPDAnnotFactory->destroy({annots.begin(), deleted.begin()}, false);
    gCPDAnnotFactory->destroy({deleted.begin(), deleted.end()}, true);
  });
}

}  // namespace

ExportedNotes CollabExportNotes(PDDoc document, const ExchangeOptions& options) {
  return notesOrError(
      [&] { return exportAnnots(document, annotsOf(document, CPDFilterCategory::kFilterPublish, options), options); });
}

ExportedNotes MarqelExportNotes(PDDoc document, const ExchangeOptions& options) {
  return notesOrError(
      [&] { return exportAnnots(document, annotsOf(document, CPDFilterCategory::kFilterAll, options), options); });
}

// The given comments must share one document. It is taken from the first, and those not found in
// it are left out.
ExportedNotes MarqelExportNotes(Annots annots, const ExchangeOptions& options) {
  if (annots.empty()) return {};
  return notesOrError([&] {
    const PDDoc document = annots.front()->getDoc();
    // Sorted by pointer, merely to allow the binary search. The order of the export comes from
    // annotsOf, so the notes go out as they lie on the pages and not as the caller listed them.
    std::ranges::sort(annots);
    Annots inOrder = annotsOf(document, CPDFilterCategory::kFilterAll, options);
    std::erase_if(inOrder, [&](CPDAnnot* annot) { return !std::ranges::binary_search(annots, annot); });
    return exportAnnots(document, std::move(inOrder), options);
  });
}

int32_t ExportNotesTo(const ExportedNotes& notes, const CHSPathName& path) {
  return countOrError([&] {
    // After a failed export there is no document: nothing is written, and the negative count is
    // returned as it came.
    if (notes.fdf) FDFSaveToFile(notes.fdf, path);
    return notes.count;
  });
}

CAnnotRef RefOfIncoming(MoxObj comment) {
  const MoxObj page = Mox::entryValue(comment, Page_K);
  // A page that is missing or not an integer becomes -1, which no page of a document has.
  return {CEStr(CHSText(Mox::entryValue(comment, NM_K)).get()),
          Mox::objectType(page) == kMoxInteger ? Mox::integerValue(page) : -1};
}

int32_t CollabImportMoxDocNotes(PDDoc document, MoxDoc fdf, const ExchangeOptions& options) {
  return importWith(PDModel::importAnnotationsFromFDF, document, fdf, options);
}

int32_t CollabImportNotes(PDDoc document, PDDoc source, const ExchangeOptions& options) {
  return importWith(PDModel::importAnnotationsFromDocument, document, source, options);
}

int32_t CollabImportFDFNotes(PDDoc document, const CHSPathName& path, const ExchangeOptions& options) {
  return countOrError([&] { return CollabImportMoxDocNotes(document, openWhenComplete(path, options), options); });
}

void CollabRemoveNotes(PDDoc document, const CEStr& author) { removeNotes(document, author, {}); }

int32_t CollabRefreshFDFNotes(PDDoc document, const CEStr& author, const CHSPathName& path,
                              const ExchangeOptions& options) {
  return countOrError([&] {
    // The order protects the present comments: the file is read and the permission asked before
    // anything is removed, so a failure in either leaves the document as it was. The references
    // must also be gathered before the removal, which needs them to tell what comes back.
    const FDFDocument fdf = openWhenComplete(path, options);
    if (PDModel::requestPermission(document, kPermAnnotations, kPermImport, nullptr) != kPermGranted)
      raiseHostError(PDModel::kErrorImportForbidden);
    removeNotes(document, author, refsIn(fdf));
    return CollabImportMoxDocNotes(document, fdf, options);
  });
}
