/*
 * Applies redactions to a document and provides the calls around that to the two function tables.
 * The main path is a Removal with two phases: prepare() cuts the pages into new objects, has them
 * checked and makes the overlays, and exchange() then puts these results in place of the old ones.
 * Both phases share the list of MarkedPage, which cutting fills with new contents, resources,
 * glyphs and attached files. Refusals and cancellation are caught around prepare() alone, so the
 * order of the two phases is what keeps a document whole. Finding losses and cropping a form use
 * the same parts without a Removal.
 */
#include "host/redaction/Removal.h"

#include <algorithm>
#include <map>
#include <optional>

#include "host/api/viewer/Redaction.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/Refusal.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "host/pdf/pages/PageContents.h"
#include "host/pdf/pages/PageText.h"
#include "host/redaction/Overlay.h"
#include "host/redaction/RemovalCheck.h"
#include "host/redaction/document/Leftovers.h"
#include "host/redaction/document/PageCopies.h"
#include "host/redaction/document/StructureTexts.h"
#include "host/view/input/Selections.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Find.h"
#include "host/view/window/Windows.h"

namespace viewer {
namespace content {
namespace {

using Records = std::span<const PDRedactionRegion>;

// Answers the pages that have a region with an area, ascending.
std::vector<MarkedPage> markedPagesOf(Document& document, Records records) {
  // The map is sorted by page number, which gives the ascending order. The place i in the records
  // becomes the number of the region, so that results can be traced back to the request. A record
  // is passed over when its quad gives no region or its page is not in 0 to count - 1.
  PageList& pages = document.part<PageList>();
  std::map<int, Regions> regions;
  for (size_t i = 0; i < records.size(); ++i)
    if (auto region = Region::of(records[i].quad, int32_t(i));
        region && records[i].page >= 0 && records[i].page < pages.count())
      regions[records[i].page].add(std::move(*region));
  std::vector<MarkedPage> marked;
  for (auto& [number, ofPage] : regions) marked.push_back({number, pages.at(number), std::move(ofPage)});
  return marked;
}

// Answers places in the request, ascending. The flags start as false, so a record that never
// became a region counts as empty, too: of three records where number 1 alone has covered
// something, the answer is 0 and 2.
std::vector<int32_t> emptyRegionsOf(std::span<const MarkedPage> pages, size_t count) {
  std::vector<bool> hasCovered(count);
  for (const MarkedPage& page : pages)
    for (const Region& region : page.regions.all()) hasCovered[size_t(region.number())] = region.hasCovered();
  std::vector<int32_t> empty;
  for (size_t i = 0; i < count; ++i)
    if (!hasCovered[i]) empty.push_back(int32_t(i));
  return empty;
}

// A character is judged by the middle between two opposite corners of its quad: from 10 to 20
// across and 30 to 50 along the other axis, that is (15, 40). One that merely touches a region
// with its edge does not count.
bool coversRecognisedText(Document& document, const MarkedPage& page) {
  const auto text = PageText::of(document, page.number);
  const auto isCovered = [&](int32_t position) {
    const HSFixedQuad& quad = text->quad(position);
    const Point middle{(toDouble(quad.topLeft.h) + toDouble(quad.bottomRight.h)) / 2,
                       (toDouble(quad.topLeft.v) + toDouble(quad.bottomRight.v)) / 2};
    return std::ranges::any_of(page.regions.all(), [&](const Region& region) { return region.contains(middle); });
  };
  for (int32_t position = 0; position < text->length(); ++position)
    if (text->isRecognised(position) && isCovered(position)) return true;
  return false;
}

class Removal {
 public:
  // The stages must add up to the calls of finishStage(): one for each page when it is cut, one in
  // checkRemoval and one with its overlay, and a single one after the check. Two pages give 3 * 2
  // + 1 = 7.
  Removal(Document& document, const PDRedactions& request, Records records, std::vector<MarkedPage> pages)
      : document_(document),
        records_(records),
        pages_(std::move(pages)),
        effort_(request.progress, request.progressText, 3 * int32_t(pages_.size()) + 1),
        workshop_(document.pdf(), effort_) {}

  // Leaves the document as it is.
  void prepare() {
    if (!entry(entry(document_.pdf().getRoot(), "/AcroForm"), "/XFA").isNull())
      refuse("The document is an XFA form, which holds its text a second time.");
    std::multimap<int, Object> overlayForms;
    for (MarkedPage& page : pages_) {
      effort_.beginPage();
      onPage(page.number, [&] { cutContents(page, workshop_); });
      for (const Region& region : page.regions.all())
        if (Object form = overlayFormOf(document_, records_[size_t(region.number())]); !form.isNull())
          overlayForms.emplace(page.number, form);
      effort_.finishStage();
    }
    annotations_.emplace(document_, pages_, effort_);
    // The losses come together from three places: the annotations give the first counts, the cut
    // pages add their letters, and removeFilesOf() adds the files during exchange(). Thus
    // outcome() is complete after exchange(), not before.
    losses_ = annotations_->losses();
    for (const MarkedPage& page : pages_) losses_.letters += page.glyphs.lostNeighbours;
    leftovers_.emplace(document_, workshop_, pages_, *annotations_, overlayForms);
    // The check compares the new contents with those that the page objects still hold, so it has
    // to come before exchange().
    checkRemoval(pages_, effort_);
    effort_.finishStage();
    for (const MarkedPage& page : pages_) {
      overlays_.push_back(overlayOf(document_, page, records_));
      if (coversRecognisedText(document_, page)) recognisedPages_.push_back(page.number);
      effort_.finishStage();
    }
  }

  // This is called outside the try block of applyRedactions, where a Refusal or Cancelled would
  // find no handler. A step that may refuse or be cancelled belongs in prepare().
  void exchange() {
    noteRedaction(document_);
    document_.store().changed();
    for (MarkedPage& page : pages_) {
      page.object.replaceKey("/Contents", page.contents);
      page.object.replaceKey("/Resources", page.resources);
      // The page's own associated files join those that the cutting has noted. removeFilesOf()
      // reads the list further down, so it must be complete by then.
      std::ranges::copy(itemsOf(entry(page.object, "/AF")), std::back_inserter(page.attached));
      removeCopiesOfPage(page.object);
    }
    removeCopiesOfPages(document_);
    removeFilesOf(removeStructureTexts(document_.pdf().getRoot(), pages_, workshop_.originals, *annotations_));
    leftovers_->remove();
    annotations_->remove();
    // The overlays come after the new contents are in place, or they would be replaced along with
    // the old ones. They were made in the order of pages_, so one index serves both lists.
    for (size_t i = 0; i < pages_.size(); ++i) {
      const PageReference page(document_, pages_[i].number);
      if (overlays_[i].content.empty())
        PDModel::notifyPageContentsChanged(page);
      else
        appendToPage(pageOf(page), overlays_[i].content, overlays_[i].resources);
    }
  }

  PDRedactionOutcome outcome() const {
    return {emptyRegionsOf(pages_, records_.size()),
            {leftovers_->pagesShowingOriginals().begin(), leftovers_->pagesShowingOriginals().end()},
            losses_,
            recognisedPages_};
  }

 private:
  // Streams are told apart by identity, and a specification counts once if it brings at least one
  // stream not met before. Two specifications of the same stream count as 1, and so does one
  // specification with two new streams.
  void removeFilesOf(std::vector<Object> specifications) {
    for (const MarkedPage& page : pages_) std::ranges::copy(page.attached, std::back_inserter(specifications));
    std::unordered_map<Identity, Object> files;
    for (const Object& specification : specifications) {
      bool isNew = false;
      for (Object& file : valuesOf(entry(specification, "/EF")))
        if (file.isStream()) isNew |= files.emplace(identityOf(file), file).second;
      losses_.files += isNew;
    }
    removeFiles(document_, files);
  }

  // Members are set up in the order of their declaration: effort_ reads the size of pages_, and
  // workshop_ takes effort_, so these three must keep their order.
  Document& document_;
  const Records records_;
  std::vector<MarkedPage> pages_;
  Effort effort_;
  Workshop workshop_;
  PDRedactionLosses losses_;
  std::optional<CoveredAnnotations> annotations_;
  std::optional<Leftovers> leftovers_;
  std::vector<Overlay> overlays_;
  std::vector<int32_t> recognisedPages_;
};

// Null regions are accepted with a count of zero. A negative count is turned away before the cast
// to size_t would make it huge.
Records recordsOf(const PDRedactions* request) {
  if (!request || request->regionCount < 0 || (request->regionCount > 0 && !request->regions))
    raise(kErrorBadParameter);
  return {request->regions, size_t(request->regionCount)};
}

// Looks at the annotations without cutting a page, so the letters and files that a Removal adds to
// the counts are not in the answer. When cancelled, it answers empty losses.
PDRedactionLosses findLosses(PDDoc handle, const PDRedactions* request) {
  Document& document = documentOf(handle);
  std::vector<MarkedPage> pages = markedPagesOf(document, recordsOf(request));
  Effort effort(request->progress, request->progressText, 0);
  try {
    return CoveredAnnotations(document, pages, effort).losses();
  } catch (const Cancelled&) {
    return {};
  }
}

// Answers true when the document was changed, false when there was nothing to work on or the work
// was cancelled. A refusal becomes an error that counts pages from 1: page 0 reads "Page 1: ", and
// a negative page gets no prefix.
bool applyRedactions(PDDoc handle, const PDRedactions* request) {
  Document& document = documentOf(handle);
  const Records records = recordsOf(request);
  const DocumentReference open(document);
  std::vector<MarkedPage> pages = markedPagesOf(document, records);
  // The outcome is set before any work, so that a caller finds no old values in it after an early
  // end. Without pages, all records are listed as empty regions.
  if (request->outcome)
    *request->outcome = {pages.empty() ? emptyRegionsOf({}, records.size()) : std::vector<int32_t>(), {}, {}};
  if (pages.empty()) return false;

  Removal removal(document, *request, records, std::move(pages));
  try {
    removal.prepare();
  } catch (const Cancelled&) {
    return false;
  } catch (const Refusal& refusal) {
    const std::string place = refusal.page < 0 ? "" : "Page " + std::to_string(refusal.page + 1) + ": ";
    raise(kErrorRedactionRefused, (place + refusal.reason).c_str());
  }
  removal.exchange();
  if (request->outcome) *request->outcome = removal.outcome();
  return true;
}

void cropFormToItsBox(MoxObj handle, const HSFixedRect* paper) {
  Object form = objectOf(handle);
  const std::optional<Box> box = Box::of(entry(form, "/BBox"));
  if (!form.isStream() || !box) raise(kErrorBadParameter);
  Effort effort(nullptr, nullptr, 0);
  Workshop workshop(*form.getOwningQPDF(), effort);
  // A refusal is passed on only if the paper reaches out of the box. With a box that ends at 100,
  // a paper up to 100.005 is let through, as the limit is 100.01, while one up to 101 raises the
  // error.
  try {
    onPage(-1, [&] { cropForm(form, *box, workshop); });
  } catch (const Refusal& refusal) {
    constexpr double kRounding = 0.01;
    const Box shown = box->grown(kRounding);
    if (!std::ranges::all_of(Box::of(*paper).corners(), [&](Point corner) { return shown.contains(corner); }))
      raise(kErrorRedactionRefused, refusal.reason.c_str());
  }
}

// Makes the window forget what it keeps of the document, such as finds, undo steps and pictures: nothing there may
// bring back what was removed.
void updateDocumentView(HVDoc handle) {
  ShownDocument& shown = shownOf(handle);
  if (!(documentOf(shown.document()).flags() & kDocRedacted)) return;
  clearSelection(handle);
  forgetFinds(handle);
  showInWindow(handle, "");  // it may tell of marks that are to be applied
  UndoHistory::of(handle).clear();
  if (PageScreen* screen = shown.view().screen()) screen->forgetPictures();
}

}  // namespace
}  // namespace content

void provideRemoval() {
  gPDModelHFT->provide<PDModel::applyRedactions, &content::applyRedactions>();
  gPDModelHFT->provide<PDModel::findRedactionLosses, &content::findLosses>();
  gPDModelHFT->provide<PDModel::cropForm, &content::cropFormToItsBox>();
  gHavrViewHFT->provide<HavrView::updateDocumentView, &content::updateDocumentView>();
  gHavrViewHFT->provide<HavrView::recordAppliedRedactions, [](HVDoc handle, const PDRedactions*) {
    noteRedaction(documentOf(shownOf(handle).document()));
  }>();
}

}  // namespace viewer
