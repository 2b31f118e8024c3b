#include "plugin/model/CHVUndoMgr.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "host/api/HSExtra.h"
#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/StoredEdits.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/GivenLook.h"
#include "plugin/model/PlaceOnPage.h"
#include "plugin/model/SubtypeInfo.h"
#include "resources/strings/undo.h"

namespace {

using UndoType = CPDAnnotFactoryObserver::UndoType;

// The comment that a step is about. All its steps share one, so that after an undo has brought the comment back, the
// steps before it find it, too.
struct Subject {
  CPDAnnot* handle = nullptr;  // null while the comment is deleted
  PDAnnot annot = {};          // null once its steps may not touch it any more
};

// PDF objects are copied for each reading, so they always differ. They count only when the change is about them, or
// makes another kind of comment or another stamp, which may not have them.
CAgg::HSAtomMap withoutOtherObjects(CAgg all, const CAgg& change) {
  CAgg::HSAtomMap params = std::move(all.toHSAtomMap());
  const bool losesObjects = change.has(type_K) || change.has(AP_K);
  std::erase_if(params, [&](const auto& entry) {
    const bool isOtherObject = entry.second.getType() == CAgg::kMoxObj && !losesObjects && !change.has(entry.first);
    return entry.first == delay_K || isOtherObject;
  });
  return params;
}

// The present values of those properties, or of all when one of them may have changed others.
CAgg presentValues(const CPDAnnot& annot, const CAgg::HSAtomMap& properties) {
  if (!annot.standAlone(properties)) return annot.getParams();
  CAgg::HSAtomMap values;
  for (const auto& [key, value] : properties) values[key] = annot.getParam(key);
  return values;
}

void makeIndependent(CAgg::HSAtomMap& params) {
  for (auto& [key, value] : params) value.makeIndependent();
}

class CHVUndo {
 public:
  CHVUndo(UndoType type, std::shared_ptr<Subject> subject, const CAgg* params, const CAgg* previous);

  const CPDAnnot* annot() const { return subject_->handle; }
  bool isAbout(const CPDAnnot* annot) const { return subject_->handle == annot; }
  void include(CHVUndo later);            // of the same comment: one step back leads to where this one began
  void forgetUnchanged(const CAgg& now);  // when the change has been made

  bool verify(bool redoing) const;
  void run(bool redoing);
  void getTitle(bool redoing, HSText title) const;

 private:
  // Redoing a creation is the same work as undoing a deletion.
  bool bringsBack(bool redoing) const { return type_ == (redoing ? UndoType::kCreated : UndoType::kDeleted); }
  void changeBack();
  void writeBack();
  void setLock(bool on) const;
  void bringBack();
  void takeAway();
  int32_t pageNumber() const { return page_ ? PDModel::pageNumberFromObject(page_) : -1; }

  UndoType type_;
  std::shared_ptr<Subject> subject_;
  HSAtom subtype_;
  MoxObj page_;                     // where a deleted comment lay: page numbers may change meanwhile
  PlaceOnPage place_;               // there, or on the page that a change or its undoing took it from
  CAgg::HSAtomMap before_, after_;  // of a change
  std::optional<GivenLook> look_;   // before it
};

using Clock = std::chrono::steady_clock;
constexpr std::chrono::milliseconds kMoment{1000};

// The steps that the latest changes of one control have made, one a comment.
struct RepeatedChange {
  std::vector<HSAtom> properties;
  std::vector<CHVUndo*> steps;
  Clock::time_point last{};

  bool isContinuedBy(const std::optional<std::vector<HSAtom>>& control) const {
    return control && *control == properties && Clock::now() - last <= kMoment;
  }
};

class CHVUndoMgr : public CPDAnnotFactoryObserver, public CPDAnnotObserver {
 public:
  CHVUndoMgr() {
    gCPDAnnotFactory->addObserver(this);
    gCPDAnnotFactory->addOmniObserver(this);
    Notifications::selectionWillBeCleared.listen(gExtensionID, &selectionWillBeCleared, nullptr);
  }
  ~CHVUndoMgr() override {
    gCPDAnnotFactory->removeObserver(this);
    gCPDAnnotFactory->removeOmniObserver(this);
    Notifications::selectionWillBeCleared.stopListening(gExtensionID, &selectionWillBeCleared, nullptr);
  }

  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override;
  void beginUndoableBlock(PDDoc document) override;
  void endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText& redoTitle,
                        bool leavesNoRecord) override;
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  void willDie(CPDAnnot* annot) override;
  void didDie(CPDAnnot* annot) override;
  void didAddAnnot(CPDAnnot* annot) override;
  void didClearPDDocAnnotCache(PDDoc document) override;

  void cameBack(const std::shared_ptr<Subject>& subject) { subjects_[subject->handle] = subject; }
  void forget(const CPDAnnot& annot) {
    const auto known = subjects_.extract(&annot);
    const auto deleted = deleted_.extract(nameOf(annot));  // an import has put another in its place
    for (const auto& subject : {known ? known.mapped().lock() : nullptr, deleted ? deleted.mapped().lock() : nullptr}) {
      if (!subject || (subject->handle && subject->handle != &annot)) continue;
      closeSteps();
      *subject = {};
    }
  }
  void release(CHVUndo* step) {
    if (step == beingMade_) beingMade_ = nullptr;
    if (step == lastCreation_) lastCreation_ = nullptr;
    std::erase(repeated_.steps, step);
    delete step;
  }
  // After this, no change joins a step that came before.
  void closeSteps() {
    lastCreation_ = nullptr;
    takesFirstText_ = false;
    repeated_ = {};
  }

  void beginRepeatable(std::vector<HSAtom> properties) { repeatable_ = std::move(properties); }
  void endRepeatable() { repeatable_.reset(); }
  void includeFirstText(const CPDAnnot& annot) {
    takesFirstText_ = lastCreation_ && lastCreation_->isAbout(&annot);
    firstTextEnd_.reset();
  }

 private:
  using Name = std::tuple<PDDoc, int32_t, std::string>;  // with the page on which it is unique

  static Name nameOf(const CPDAnnot& annot) {
    return {annot.getDoc(), annot.getPage(), CPDAnnotMgr::getName(annot.getAnnot()).utf8()};
  }
  std::shared_ptr<Subject> subjectOf(CPDAnnot* annot);
  bool isFirstText(const CPDAnnot* annot, const CAgg* previous);
  static void selectionWillBeCleared(HVDoc document, HSAtom type, void* data, void*);
  CHVUndo* stepBefore(const CPDAnnot* annot);
  void noteLatest(UndoType type, CHVUndo& step);

  std::unordered_map<const CPDAnnot*, std::weak_ptr<Subject>> subjects_;
  std::map<Name, std::weak_ptr<Subject>> deleted_;
  CHVUndo* beingMade_ = nullptr;  // the step of a change that is not complete yet

  std::optional<std::vector<HSAtom>> repeatable_;  // of the control that is changing comments now
  RepeatedChange repeated_;
  CHVUndo* lastCreation_ = nullptr;
  bool takesFirstText_ = false;
  // When the new comment's note was left. A save writes its text before, and then its entries one after the other.
  std::optional<Clock::time_point> firstTextEnd_;
};

std::unique_ptr<CHVUndoMgr> gCHVUndoMgr;

// The null object for a comment on no page.
MoxObj pageOf(const CPDAnnot& annot) { return annot.getPage() < 0 ? MoxObj() : PDModel::pageObject(annot.getPDPage()); }

// Whether that selection is the open note of the comment.
bool isNoteOf(const CPDAnnot& annot, HSAtom selectionType, const void* selectionData) {
  return selectionType == Annotation_K && selectionData &&
         *static_cast<const PDAnnot*>(selectionData) == annot.getAnnot();
}

// Answers null when the document has no history that could take a step now.
HVDoc historyOf(PDDoc document) {
  const HVDoc shown = HavrView::documentShowing(document);
  return shown && !HavrView::isUndoing(shown) ? shown : HVDoc();
}

// --- One step ----------------------------------------------------------------------------------------------

CHVUndo::CHVUndo(UndoType type, std::shared_ptr<Subject> subject, const CAgg* params, const CAgg* previous)
    : type_(type), subject_(std::move(subject)), subtype_(subject_->handle->getSubtype()) {
  if (type == UndoType::kDeleted) page_ = pageOf(*subject_->handle);
  if (type != UndoType::kCreated) place_ = PlaceOnPage::of(*subject_->handle);
  if (type != UndoType::kChanged) return;
  if (!previous) look_ = GivenLook::of(*subject_->handle);
  after_ = withoutOtherObjects(*params, *params);
  before_ = withoutOtherObjects(previous ? *previous : presentValues(*subject_->handle, after_), *params);
  if (previous) {
    forgetUnchanged(*params);
    std::erase_if(after_, [&](const auto& entry) { return previous->hasSameValue(entry.first, entry.second); });
  }
  makeIndependent(before_);
  makeIndependent(after_);
}

void CHVUndo::forgetUnchanged(const CAgg& now) {
  std::erase_if(before_, [&](const auto& entry) { return now.hasSameValue(entry.first, entry.second); });
}

void CHVUndo::include(CHVUndo later) {
  before_.merge(later.before_);  // what was there first stays
  later.after_.merge(after_);
  after_ = std::move(later.after_);
}

bool CHVUndo::verify(bool redoing) const {
  if (bringsBack(redoing) == bool(subject_->handle)) return false;
  return subject_->handle || (PDModel::isAnnotationValid(subject_->annot) && (!page_ || pageNumber() >= 0));
}

void CHVUndo::run(bool redoing) {
  if (type_ == UndoType::kChanged) {
    // The comment is written while it is not locked: the flags of its pop-up follow, and a lock is not among them.
    const bool changesLock = before_.contains(lock_K), locks = changesLock && before_[lock_K].toHSBool() != redoing;
    if (changesLock && !locks) setLock(false);
    const bool changesPage = before_.contains(page_K);
    const PlaceOnPage present = changesPage ? PlaceOnPage::of(*subject_->handle) : PlaceOnPage();
    redoing ? subject_->handle->setParams(after_, kNoTrace) : changeBack();
    if (changesPage && subject_->handle) std::exchange(place_, present).putBack(*subject_->handle);
    if (locks && subject_->handle) setLock(true);
  } else if (bringsBack(redoing)) {
    bringBack();
  } else {
    takeAway();
  }
}

void CHVUndo::changeBack() {
  const auto written = [](CAgg date) { return miTimeRecToString(date.toHSTimeRec(), HSTimeForm::pdfDateWithZone); };
  // The former look comes back only if nobody else has changed the comment since, which its date tells.
  const bool isAsLeft = !look_ || !after_.contains(modDate_K) ||
                        written(subject_->handle->getParam(modDate_K)) == written(after_[modDate_K]);
  writeBack();
  if (look_ && isAsLeft && subject_->handle) look_->putBack(*subject_->handle);
}

// Most properties hang together: moving a shape moves its points. Then all are written, as they were.
void CHVUndo::writeBack() {
  if (subject_->handle->standAlone(before_)) return subject_->handle->setParams(before_, kNoTrace);
  CAgg all = withoutOtherObjects(subject_->handle->getParams(), CAgg());
  all.combine(before_, false);
  if (before_.contains(exdata_K) && !CPDAnnotImpl::given(all, exdata_K)) all[exdata_K] = CAgg::HSAtomMap();  // none
  subject_->handle->setParams(std::move(all), kNoTrace);
}

// "lock" can be read but not written: the viewer has changed it.
void CHVUndo::setLock(bool on) const {
  const PDAnnot annot = subject_->handle->getAnnot();
  const uint32_t flags = PDModel::annotationFlags(annot);
  PDModel::setAnnotationFlags(annot, on ? flags | kAnnotLocked : flags & ~kAnnotLocked);
}

void CHVUndo::bringBack() {
  subject_->handle = gCPDAnnotFactory->restoreAnnot(pageNumber(), subject_->annot);
  if (!subject_->handle) raiseHostError(kErrorBadState);
  gCHVUndoMgr->cameBack(subject_);
  place_.putBack(*subject_->handle);
}

void CHVUndo::takeAway() {
  page_ = pageOf(*subject_->handle);
  place_ = PlaceOnPage::of(*subject_->handle);
  subject_->handle->destroy(false);
}

void CHVUndo::getTitle(bool redoing, HSText title) const {
  constexpr StrIDS kTitles[][2] = {{IDS_UNDO_ANNOT_PROPERTIES, IDS_REDO_ANNOT_PROPERTIES},
                                   {IDS_UNDO_ANNOT_DELETE, IDS_REDO_ANNOT_DELETE},
                                   {IDS_UNDO_ANNOT_CREATE, IDS_REDO_ANNOT_CREATE}};
  CHSText text;
  text.set(kTitles[type_][redoing]);
  withSubtypeInfo(subtype_, [&text](const HVAnnotHandlerInfo& info) {
    if (info.name) text.replace("%s", info.name);
  });
  HSExtra::assignText(title, text.get());
}

// --- What the host calls -------------------------------------------------------------------------------------

CHVUndo& undoOf(HVUndoStep step) { return *static_cast<CHVUndo*>(HavrView::undoStepData(step)); }

template <bool Redoing>
bool verifyStep(HVUndoStep step) {
  return undoOf(step).verify(Redoing);
}

template <bool Redoing>
bool runStep(HVUndoStep step) {
  // What is selected stays so, as far as it still exists; but nobody goes on typing into a text that changes.
  const HVDoc document = HavrView::undoStepDocument(step);
  if (!Redoing && HavrTextServices::activeEditSession(document)) HavrView::clearSelection(document, true);
  gCHVUndoMgr->closeSteps();
  return guarded([step] {
    gCHVReviewRules->setDirty(HavrView::undoStepDocument(step), true);
    undoOf(step).run(Redoing);
  });
}

template <bool Redoing>
void getStepTitle(HVUndoStep step, HSText title) {
  undoOf(step).getTitle(Redoing, title);
}

void forEachPageView(HVDoc document, const auto& work) {
  for (int32_t i = 0, count = HavrView::pageViewCount(document); i < count; i++)
    work(HavrView::pageViewAt(document, i));
}

bool isRedoing = false;

// One drawing and one event for all steps of an entry.
void beginUndoRedo(HVDoc document, bool redoing) {
  isRedoing = redoing;
  forEachPageView(document, HavrView::beginPageViewOperation);
  gCPDAnnotFactory->beginGroupedOps();
}

void endUndoRedo(HVDoc document, bool) {
  gCPDAnnotFactory->endGroupedOps();
  forEachPageView(document, HavrView::endPageViewOperation);
  isRedoing = false;
}

const HVUndoHandler kUndoHandler = {
    .type = "AnnotationsUndo",
    .verifyUndo = &verifyStep<false>,
    .undo = &runStep<false>,
    .verifyRedo = &verifyStep<true>,
    .redo = &runStep<true>,
    .getUndoTitle = &getStepTitle<false>,
    .getRedoTitle = &getStepTitle<true>,
    .release = [](HVUndoStep step) { gCHVUndoMgr->release(&undoOf(step)); },
    .begin = &beginUndoRedo,
    .end = &endUndoRedo,
};

// --- The manager -----------------------------------------------------------------------------------------------

std::shared_ptr<Subject> CHVUndoMgr::subjectOf(CPDAnnot* annot) {
  std::weak_ptr<Subject>& known = subjects_[annot];
  std::shared_ptr<Subject> subject = known.lock();
  if (!subject) known = subject = std::make_shared<Subject>(annot, annot->getAnnot());
  return subject;
}

void CHVUndoMgr::didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) {
  const HVDoc history = historyOf(annot->getDoc());
  if (!history) return;
  gCHVReviewRules->setDirty(history, true);
  if (type == UndoType::kChanged && isFirstText(annot, previous)) return HavrView::latestStepHasGrown(history);
  auto step = std::make_unique<CHVUndo>(type, subjectOf(annot), params, previous);
  if (type == UndoType::kDeleted) willDie(annot);  // which came too early when this is its first step
  CHVUndo* latest = type == UndoType::kChanged ? stepBefore(annot) : nullptr;
  if (latest) {
    latest->include(std::move(*step));
    HavrView::latestStepHasGrown(history);
  } else {
    latest = step.get();
    noteLatest(type, *latest);
  }
  const bool maySpread =
      type == UndoType::kChanged && !previous && !annot->standAlone(*params->getIf<CAgg::kHSAtomMap>());
  if (maySpread) beingMade_ = latest;
  if (latest == step.get()) HavrView::addUndoStep(history, &kUndoHandler, step.release());  // the history's from now on
}

// Redoing the creation brings the comment back as it was taken away, with that text.
bool CHVUndoMgr::isFirstText(const CPDAnnot* annot, const CAgg* previous) {
  const bool isByTheHost = previous;  // as notes are written
  if (!takesFirstText_ || !isByTheHost || !lastCreation_ || !lastCreation_->isAbout(annot)) return false;
  const HVDoc document = historyOf(annot->getDoc());
  if (!firstTextEnd_ && !isNoteOf(*annot, HavrView::selectionType(document), HavrView::selectionData(document)))
    firstTextEnd_ = Clock::now();
  return !firstTextEnd_ || Clock::now() - *firstTextEnd_ < kMoment;
}

void CHVUndoMgr::selectionWillBeCleared(HVDoc, HSAtom type, void* data, void*) {
  CHVUndoMgr& self = *gCHVUndoMgr;
  const CPDAnnot* const annot = self.takesFirstText_ && self.lastCreation_ ? self.lastCreation_->annot() : nullptr;
  if (annot && isNoteOf(*annot, type, data)) self.firstTextEnd_ = Clock::now();
}

// Answers the step that the change continues; null when it is a step of its own.
CHVUndo* CHVUndoMgr::stepBefore(const CPDAnnot* annot) {
  if (!repeated_.isContinuedBy(repeatable_)) return nullptr;
  const auto known = std::ranges::find_if(repeated_.steps, [&](const CHVUndo* step) { return step->isAbout(annot); });
  if (known == repeated_.steps.end()) return nullptr;
  repeated_.last = Clock::now();
  return *known;
}

void CHVUndoMgr::noteLatest(UndoType type, CHVUndo& step) {
  if (type == UndoType::kCreated || takesFirstText_) lastCreation_ = type == UndoType::kCreated ? &step : nullptr;
  takesFirstText_ = false;
  if (!repeated_.isContinuedBy(repeatable_)) repeated_ = {};
  if (!repeatable_) return;
  repeated_.properties = *repeatable_;
  repeated_.steps.push_back(&step);
  repeated_.last = Clock::now();
}

void CHVUndoMgr::paramsDidChange(CPDAnnot* annot, const CAgg& change) {
  if (beingMade_ && beingMade_->isAbout(annot)) std::exchange(beingMade_, nullptr)->forgetUnchanged(annot->getParams());
}

void CHVUndoMgr::beginUndoableBlock(PDDoc document) {
  const HVDoc history = historyOf(document);
  if (!history) return;
  HavrView::beginGroupedChange(history);
  HavrView::beginUndoGroup(history);
}

void CHVUndoMgr::endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText& redoTitle,
                                  bool leavesNoRecord) {
  const HVDoc history = historyOf(document);
  if (!history) return;
  HavrView::endUndoGroup(history, undoTitle.get(), redoTitle.get());
  HavrView::endGroupedChange(history, leavesNoRecord);
}

void CHVUndoMgr::willDie(CPDAnnot* annot) {
  const auto known = subjects_.find(annot);
  if (known == subjects_.end()) return;
  if (const std::shared_ptr<Subject> subject = known->second.lock()) {
    subject->annot = annot->getAnnot();
    if (const Name name = nameOf(*annot); !std::get<std::string>(name).empty()) deleted_[name] = subject;
  }
}

void CHVUndoMgr::didDie(CPDAnnot* annot) {
  const auto known = subjects_.extract(annot);
  if (const std::shared_ptr<Subject> subject = known ? known.mapped().lock() : nullptr) subject->handle = nullptr;
}

// An import can bring back what was deleted here. Then its steps are about the one that came, and undoing the deletion
// does not make a second. What the user makes or pastes has a step of its own by now.
void CHVUndoMgr::didAddAnnot(CPDAnnot* annot) {
  if (deleted_.empty() || subjects_.contains(annot) || !historyOf(annot->getDoc())) return;
  const auto known = deleted_.extract(nameOf(*annot));
  const std::shared_ptr<Subject> subject = known ? known.mapped().lock() : nullptr;
  if (!subject || subject->handle) return;
  subject->handle = annot;
  cameBack(subject);
}

void CHVUndoMgr::didClearPDDocAnnotCache(PDDoc document) {
  std::erase_if(deleted_, [document](const auto& entry) { return std::get<PDDoc>(entry.first) == document; });
  GivenLook::forget(document);
}

}  // namespace

HVRepeatableChange::HVRepeatableChange(std::vector<HSAtom> properties) {
  if (gCHVUndoMgr) gCHVUndoMgr->beginRepeatable(std::move(properties));
}
HVRepeatableChange::~HVRepeatableChange() {
  if (gCHVUndoMgr) gCHVUndoMgr->endRepeatable();
}

void HVUndoIncludesFirstText(const CPDAnnot& annot) {
  if (gCHVUndoMgr) gCHVUndoMgr->includeFirstText(annot);
}

bool HVUndoIsRedoing() { return isRedoing; }

void HVUndoForgets(const CPDAnnot& annot) {
  if (gCHVUndoMgr) gCHVUndoMgr->forget(annot);
}

void HVUndoInit() { gCHVUndoMgr = std::make_unique<CHVUndoMgr>(); }
void HVUndoTerm() { gCHVUndoMgr.reset(); }
