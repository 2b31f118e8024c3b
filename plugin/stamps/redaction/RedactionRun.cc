/*
 * Applies the marks of a shown document and of the documents embedded in it. run() gathers the
 * entries that have marks and may be changed, asks for confirmation, and lets applyAll take them
 * one by one: consent, cutting, deleting the marks, and saving each embedded document into the one
 * round it. Three members carry the state: done_ counts the finished entries of marked_,
 * isChanged_ tells whether the current one has been altered, and error_ holds a failure. From
 * these finish() builds the report, and run() decides afterwards whether to raise.
 */
#include "plugin/stamps/redaction/RedactionRun.h"

#include <algorithm>
#include <map>

#include "host/api/Mox.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/Packages.h"
#include "host/api/viewer/Redaction.h"
#include "host/api/viewer/RedactionAids.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/LocalizedStrings.h"
#include "plugin/platform/unix/ShowWaitCursor.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "plugin/stamps/redaction/DeleteMarks.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/viewer/HVAlertError.h"
#include "resources/strings/buttons.h"
#include "resources/strings/redaction.h"

namespace {

using HavrViewUserInterface::LongWork;

constexpr int32_t kYes = 1, kNo = 2;
// Stands for a removal that did not take place although nobody cancelled it. It gets a text of its
// own in noteFailure, which then puts kErrorRedactionRefused in its place, so callers do not see
// it.
constexpr int32_t kErrorNoArea = kErrorRedactionRefused + 1;

// The marks of a document as the viewer takes them.
class Regions {
 public:
  // A page that was copied may list the very marks of its original, and shows them as well.
  Regions(PDDoc document, const std::vector<CPDAnnot*>& marks) {
    // One annotation can have several pages here. A mark listed on pages 2 and 5 gets its regions
    // twice, once for each page; one that no page lists gets none.
    const std::multimap<PDAnnot, int32_t> pages = pagesOfAnnotations(document);
    for (const CPDAnnot* mark : marks)
      for (auto [listed, end] = pages.equal_range(mark->getAnnot()); listed != end; ++listed)
        add(*mark, listed->second);
  }

  const std::vector<PDRedactionRegion>& all() const { return regions_; }

  // The pages with marks of which no region has covered anything.
  std::set<int32_t> pagesOfEmptyMarks(const std::vector<int32_t>& emptyRegions) const {
    std::vector<bool> covers(regions_.size(), true);
    for (const int32_t region : emptyRegions) covers.at(size_t(region)) = false;
    std::set<int32_t> pages;
    // With the spans 0-3 and 3-4 and the empty regions 1 and 3, the first mark still covers
    // something through regions 0 and 2, while the second covers nothing, so its page is reported.
    // The ends are exclusive.
    for (const auto& [first, end] : spans_)
      if (std::find(covers.begin() + first, covers.begin() + end, true) == covers.begin() + end)
        pages.insert(regions_[size_t(first)].page);
    return pages;
  }

 private:
  static std::multimap<PDAnnot, int32_t> pagesOfAnnotations(PDDoc document) {
    std::multimap<PDAnnot, int32_t> pages;
    for (int32_t number = 0; number < PDModel::countPages(document); ++number) {
      const CSmartPDPage page(document, number);
      for (int32_t index = 0; index < PDModel::countAnnotations(page); ++index)
        pages.emplace(PDModel::annotationAt(page, index), number);
    }
    return pages;
  }

  void add(const CPDAnnot& mark, int32_t page) {
    PDRedactionRegion region = lookOf(mark);
    region.page = page;
    const auto first = std::ssize(regions_);
    for (const HSFixedQuad& quad : CHVRedact::getRegions(mark)) {
      region.quad = quad;
      regions_.push_back(region);
      // The first quad alone carries the overlay. A mark over three lines thus shows its text
      // once, while the fill goes to all three.
      region.overlayText = nullptr;
      region.overlayAppearance = {};
    }
    spans_.emplace_back(first, std::ssize(regions_));
  }

  // A mark that brings its look along is painted with that alone.
  PDRedactionRegion lookOf(const CPDAnnot& mark) {
    CAgg params = mark.getParams({fillColor_K, rect_K});
    const HSFixedRect rect = params[rect_K].toFixedRect();
    PDRedactionRegion region;
    region.fillColor = params[fillColor_K].toPDColorValueRec();
    // Moves the look without scaling it, so that its origin lies at the lower left corner of the
    // mark's rectangle.
    region.overlayMatrix = {kFixedOne, 0, 0, kFixedOne, rect.left, rect.bottom};
    // A mark without a colour is not filled: the opacity of zero does that, and the gray merely
    // fills the place of the missing colour.
    if (region.fillColor.space == kColorNone) {
      region.fillColor = HFPDColorValueSet(kColorGray, kFixedOne);
      region.fillOpacity = 0;
    }
    if (const MoxObj look = Mox::entryValue(PDModel::annotationObject(mark.getAnnot()), RO_K); isForm(look)) {
      region.overlayAppearance = look;
      region.fillOpacity = 0;
    } else if (CHSText text = mark.getParamAsText(overlayText_K); !text.isEmpty()) {
      // The region just points to the text, which texts_ keeps. The Regions object therefore has
      // to live for as long as its regions are in use.
      region.overlayText = texts_.emplace_back(std::move(text)).get();
    }
    return region;
  }

  static bool isForm(MoxObj object) {
    // Whatever fails these tests counts as no look, and the mark falls back to its colour and
    // overlay text.
    if (Mox::objectType(object) != kMoxStream) return false;
    const MoxObj entries = Mox::streamDictionary(object), subtype = Mox::entryValue(entries, Subtype_K);
    return Mox::objectType(subtype) == kMoxName && Mox::nameValue(subtype) == Form_K &&
           Mox::objectType(Mox::entryValue(entries, BBox_K)) == kMoxArray;
  }

  std::vector<PDRedactionRegion> regions_;
  std::vector<std::pair<std::ptrdiff_t, std::ptrdiff_t>> spans_;  // of each mark
  std::vector<CHSText> texts_;
};

// While an object of this class lives, the pages of the document are not drawn.
class StillPages {
 public:
  explicit StillPages(HVDoc document) {
    for (int32_t index = 0; index < HavrView::pageViewCount(document); ++index)
      HavrView::beginPageViewOperation(views_.emplace_back(HavrView::pageViewAt(document, index)));
  }
  // Guarded one by one: an exception must not leave a destructor, and a view that fails must not
  // keep the others from being released.
  ~StillPages() {
    for (const HVPageView view : views_) guarded([view] { HavrView::endPageViewOperation(view); });
  }
  // A copy would end each operation a second time.
  StillPages(const StillPages&) = delete;
  StillPages& operator=(const StillPages&) = delete;

 private:
  std::vector<HVPageView> views_;
};

}  // namespace

RedactionRun::RedactionRun(CHVRedact& handler, HVDoc document, bool interactive)
    : handler_(handler), document_(document), interactive_(interactive), cancel_(&LongWork::isToStop, nullptr) {}

void RedactionRun::run() {
  if (!HavrViewUserInterface::permitsAsking(document_, kPermPages, kPermModify)) {
    // An interactive run ends quietly here, without a report; any other caller learns of the
    // refusal by the exception.
    if (!interactive_) raiseHostError(kErrorBadState);
    return;
  }
  const bool isDone = guarded([this] {
    gather();
    if (marked_.empty() && skipped_.empty()) CAlert::Message({}, IDS_REDACT_NO_MARKS, nullptr, kAlertNote, true);
    if (!marked_.empty() && !confirm()) {
      // With both lists empty, applyAll and finish have nothing to do and the checks below do not
      // raise: a person who declines causes no error.
      marked_.clear();
      skipped_.clear();
    }
    applyAll();
  });
  if (!isDone) noteFailure();
  // The report has to come before the raising, which ends the run. A stop halfway without an error
  // raises kErrorBadState; a full run that had to skip documents raises kErrorRedactionRefused.
  finish();
  if (error_ != 0) raiseHostError(error_);
  if (done_ < marked_.size()) raiseHostError(kErrorBadState);
  if (!skipped_.empty()) raiseHostError(kErrorRedactionRefused);
}

// --- Before --------------------------------------------------------------------------------------

void RedactionRun::gather() {
  documents_.mPushHVDoc(document_);
  skipped_ = documents_.skipped();
  const std::vector<Entry>& entries = documents_.entries();
  // Climbs from a document to the outermost one, since putBack changes each package on the way. An
  // entry without an outer one passes at once: run() has already asked about the shown document.
  // It is a std::function because it calls itself.
  const std::function<bool(size_t)> mayChange = [&](size_t index) {
    const Entry& entry = entries[index];
    return !entry.outer || (CPDDoc(entry.document).isPermitted(kPermPages, kPermModify) && mayChange(*entry.outer));
  };
  for (size_t index = 0; index < entries.size(); ++index) {
    if (!handler_.mHasRedactions(entries[index].document, true)) continue;
    if (mayChange(index))
      marked_.push_back(index);
    else
      skipped_.push_back(entries[index].name);
  }
}

bool RedactionRun::confirm() const {
  if (!interactive_ || CAlert::GetSavedReturnValue("DontShowThisAgain")) return true;
  return CAlert::Confirm(document_, IDS_REDACT_CONFIRM_APPLY, nullptr, kAlertCaution, true);
}

// Asks for consent to change a document, and first for the packages round it, which change with it.
bool RedactionRun::obtainConsent(size_t index) {
  const Entry& entry = documents_.entries()[index];
  if (entry.outer && !obtainConsent(*entry.outer)) return false;
  int32_t value = 0;
  // Two marked files in one package both lead here for the package, but consent given for the
  // first holds for the second.
  if (std::ranges::count(consented_, index) || !PDModel::needsConsent(entry.document, &value)) return true;
  const HVDoc shown = HavrView::documentShowing(entry.document);
  if (!HavrView::askConsent(shown ? shown : document_, shown ? PDDoc() : entry.document, value, consented_.empty(), 1))
    return false;
  consented_.push_back(index);
  return true;
}

int32_t RedactionRun::countFields(const Entry& entry) {
  const LongWork work(document_, mdGetString(IDS_REDACT_PROGRESS).c_str());
  const HSProgress progress{.cancel = &CancelProcObj::sCancelProc, .cancelData = &cancel_};
  // Built as in removeContent, so that the count refers to the same areas that are cut later.
  const Regions regions(entry.document, handler_.getMarks(entry.document));
  const PDRedactions redactions{
      .regions = regions.all().data(), .regionCount = int32_t(regions.all().size()), .progress = &progress};
  return PDModel::findRedactionLosses(entry.document, &redactions).fields;
}

// The value of a field cannot be cut. Where only a word of it was meant, the rest would go without a way back.
bool RedactionRun::confirmFields(const Entry& entry) {
  // With nobody to ask, the count is not made at all.
  if (!interactive_) return true;
  const int32_t fields = countFields(entry);
  CHSText question(mdGetString(IDS_REDACT_CONFIRM_FIELDS));
  question.replace("%n%", CHSText(fields));
  return fields == 0 || CAlert::Confirm(document_, question, nullptr, kAlertCaution, true);
}

// --- Applying ------------------------------------------------------------------------------------

void RedactionRun::applyAll() {
  if (marked_.empty()) return;
  HavrView::cancelRequested(1);  // an Escape from before is not meant for this
  for (; done_ < marked_.size(); ++done_) {
    // Reset for each document, as noteFailure speaks of the current one alone.
    isChanged_ = false;
    const Entry& entry = documents_.entries()[marked_[done_]];
    // Each return leaves done_ at the entry that was not finished, which is how run() and finish()
    // recognise a stop. Cancelling at the second of three leaves it at 1: one is done, two are not
    // reached. The cancel check stands last so that an Escape during the questions or the counting
    // still has effect before anything is cut.
    if (!obtainConsent(marked_[done_]) || !confirmFields(entry) || cancel_.mCancelled()) return;
    const StillPages still(document_);
    applyTo(entry);
    // Without an exception this means that the removal was cancelled; the entry must not be
    // counted as done.
    if (!isChanged_) return;
  }
}

// Once the content is gone there is no way back, and so no cancelling: a mark may hold the very words that it covers.
void RedactionRun::applyTo(const Entry& entry) {
  const LongWork work(document_, mdGetString(IDS_REDACT_PROGRESS).c_str());
  std::vector<PDAnnot> marks;
  for (const CPDAnnot* mark : handler_.getMarks(entry.document)) marks.push_back(mark->getAnnot());
  if (!removeContent(entry)) {
    if (!cancel_.wasCancelled()) raiseHostError(kErrorNoArea);
    return;
  }
  const ShowWaitCursor waiting;
  // The shown document has changed as soon as its content is cut. An embedded one reaches its
  // package just by the saving in putBack; if something fails before that ends, the report may
  // still say that nothing was removed.
  isChanged_ = !entry.outer;
  // putBack sets no flags on a document that has no outer one, so the first entry gets them here.
  for (const PDDoc changed : {entry.document, documents_.entries().front().document})
    PDModel::setDocumentFlags(changed, kDocRedacted | kDocNeedsFullSave);
  DeleteMarks(entry.document, marks);
  if (const HVDoc shown = HavrView::documentShowing(entry.document)) HavrView::updateDocumentView(shown);
  putBack(entry);
  isChanged_ = true;
  cancel_.mCancelled();  // an Escape that came too late for this document holds for the next one
}

bool RedactionRun::removeContent(const Entry& entry) {
  HSProgress progress{.cancel = &CancelProcObj::sCancelProc, .cancelData = &cancel_};
  progress.monitor = HavrView::progressMonitor(document_, &progress.monitorData);
  progress.report = HavrView::reportProcedure(document_, &progress.reportData);
  const Regions regions(entry.document, handler_.getMarks(entry.document));
  PDRedactionOutcome outcome;
  const PDRedactions redactions{.regions = regions.all().data(),
                                .regionCount = int32_t(regions.all().size()),
                                .progress = &progress,
                                .outcome = &outcome};
  if (!PDModel::applyRedactions(entry.document, &redactions)) return false;
  if (const HVDoc shown = HavrView::documentShowing(entry.document))
    HavrView::recordAppliedRedactions(shown, &redactions);
  // The outcome names regions by their index in the array passed above, so this has to be the same
  // Regions object.
  report_.addEmptyMarks(entry.name, regions.pagesOfEmptyMarks(outcome.emptyRegions));
  report_.addLosses(entry.name, outcome.losses);
  // Passing the pages through a set sorts them and drops duplicates, which the report needs to
  // form runs such as "4-7".
  report_.addPagesShowingOriginals(entry.name,
                                   {outcome.pagesShowingOriginals.begin(), outcome.pagesShowingOriginals.end()});
  report_.addRecognisedPages(entry.name, {outcome.recognisedPages.begin(), outcome.recognisedPages.end()});
  return true;
}

// Saving an embedded document puts it into the one round it. The shown one is the person's to save.
void RedactionRun::putBack(const Entry& entry) {
  if (!entry.outer) return;
  PDModel::setDocumentFlags(entry.document, kDocRedacted | kDocNeedsFullSave);
  PDSaveParameters parameters;
  PDModel::saveDocumentWithParameters(entry.document, &parameters);
  // Works from the inside out: a file in package B, itself in package A, is saved into B, then B
  // into A. A has no outer one and is left unsaved.
  putBack(documents_.entries()[*entry.outer]);
}

// --- Afterwards ----------------------------------------------------------------------------------

void RedactionRun::noteFailure() {
  error_ = Core::errorCode();
  const std::string reason = error_ == kErrorNoArea ? mdGetString(IDS_REDACT_NO_AREA) : HVErrorText(error_);
  // If gather() fails before it has marked anything, there is no entry to name.
  const std::string name = done_ < marked_.size() ? documents_.entries()[marked_[done_]].name : "";
  report_.addFailure(name, isChanged_ ? reason : reason + "\n\n" + mdGetString(IDS_REDACT_NOTHING_REMOVED));
  // An error of 0 would look like success to finish() and run(), so it too becomes a real code.
  if (error_ == kErrorNoArea || error_ == 0) error_ = kErrorRedactionRefused;
}

std::vector<std::string> RedactionRun::namesOf(size_t first, size_t last) const {
  CHSText title;
  HavrView::documentTitle(document_, title.ensure());
  std::vector<std::string> names;
  for (size_t index = first; index < last; ++index) {
    const Entry& entry = documents_.entries()[marked_[index]];
    // The shown document goes by its title, embedded ones by their name in the package.
    names.push_back(entry.outer ? entry.name : title.utf8());
  }
  return names;
}

void RedactionRun::finish() {
  if (!interactive_) return;
  const bool hasStopped = error_ != 0 || done_ < marked_.size();
  if (hasStopped && error_ == 0) {
    if (done_ == 0) return;  // the person has stopped it, and all is as before
    report_.addCancel();
  }
  if (hasStopped) {
    report_.addDone(namesOf(0, done_));
    // After an error, the entry at done_ is already named by addFailure and is left out. If the
    // second of four fails, the first is listed as done and the last two as not reached. After a
    // cancel, the entry at done_ belongs to those not reached.
    report_.addNotReached(namesOf(done_ + (error_ != 0), marked_.size()));
  }
  report_.addSkipped(skipped_);
  // The examination is offered after a full run alone, and takes the report with it. Other
  // outcomes show the report by itself, for instance when all documents with marks were skipped.
  if (!hasStopped && done_ > 0)
    offerExamination();
  else if (!report_.isEmpty())
    CAlert::Message(document_, report_.text(), nullptr, error_ != 0 ? kAlertWrong : kAlertCaution, true);
}

void RedactionRun::offerExamination() const {
  constexpr const char* kKey = "Redact:RemoveHidden";
  const std::string warning = mdGetString(IDS_REDACT_CHECK_RESULT) + "\n\n" + report_.text();
  int32_t answer = CAlert::GetSavedReturnValue(kKey);
  // Zero means that no answer has been saved. The box below saves a No as well as a Yes, so either
  // spares the question next time.
  if (answer == 0) {
    CAlert alert;
    alert.setMessage(report_.isEmpty() ? mdGetString(IDS_REDACT_APPLIED)
                                       : warning + "\n\n" + mdGetString(IDS_REDACT_EXAMINE));
    alert.setIcon(report_.isEmpty() ? kAlertQuestion : kAlertCaution);
    alert.setButton(kYes, IDS_YES);
    alert.setButton(kNo, IDS_NO);
    alert.setCheckBox(IDS_REDACT_ALWAYS, false);
    answer = alert.execute(document_);
    if (alert.getCheckBox()) CAlert::SetSavedReturnValue(kKey, answer);
  } else if (!report_.isEmpty()) {
    // With a saved answer no question appears that could carry the warning, so it gets a message
    // of its own before the examination starts.
    CAlert::Message(document_, warning, nullptr, kAlertCaution, true);
  }
  if (answer == kYes) HavrView::examineHiddenInformation(document_);
}
