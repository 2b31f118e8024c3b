/*
 * Keeps the steps of each document in a done row and an undone row, and moves an entry between
 * them by running its steps through their handlers. New steps come in through add and record,
 * directly or by way of an open group, and recording empties the undone row. While steps run,
 * isRunning_ turns away new ones, and a document that closes then has its history only marked, to
 * be erased afterwards. Recording, undoing and redoing pass the number of the newest done entry to
 * UnsavedChanges.
 */
#include "host/pdf/documents/UndoHistory.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "host/api/HSExtra.h"
#include "host/api/viewer/StoredEdits.h"
#include "host/core/Errors.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/Documents.h"

// Trimming, clearing, a failed run and a step that add turns away all reach release just by
// dropping the pointer.
HVUndoStepRec::~HVUndoStepRec() {
  if (handler->release) viewer::shielded([this] { handler->release(this); });
}

namespace viewer {
namespace {

// Enough for anybody's memory; a deleted comment keeps all it held.
constexpr size_t kLongestHistory = 200;

std::unordered_map<HVDoc, std::unique_ptr<UndoHistory>>& histories() {
  // Never deleted, so no release callback runs from static destruction when the process exits.
  static auto& all = *new std::unordered_map<HVDoc, std::unique_ptr<UndoHistory>>;
  return all;
}

std::string bytesOf(HSText text) {
  const char* bytes = text ? HSExtra::encodedBytes(text, "UTF-8") : nullptr;
  return bytes ? bytes : "";
}

// The title that a step gives itself.
std::string titleOf(const HVUndoStepRec& step, void (*getTitle)(HVUndoStep, HSText)) {
  std::string title;
  if (!getTitle) return title;
  HSText text = HSExtra::newText();
  shielded([&] { getTitle(const_cast<HVUndoStep>(&step), text); });
  title = bytesOf(text);
  HSExtra::destroyText(text);
  return title;
}

// The brackets of all handlers that have steps in one entry.
class Brackets {
 public:
  // Takes each handler once, in the order of their first steps: steps of A, B, A begin A, then B,
  // and end B, then A. The handlers are noted here because failed steps are gone when the
  // destructor runs.
  Brackets(HVDoc document, const std::vector<std::unique_ptr<HVUndoStepRec>>& steps, bool redoing, bool& isRunning)
      : document_(document), redoing_(redoing), isRunning_(isRunning) {
    isRunning_ = true;
    for (const auto& step : steps)
      if (std::find(handlers_.begin(), handlers_.end(), step->handler) == handlers_.end())
        handlers_.push_back(step->handler);
    for (const HVUndoHandler* handler : handlers_)
      if (handler->begin) shielded([&] { handler->begin(document_, redoing_); });
  }
  ~Brackets() {
    for (auto handler = handlers_.rbegin(); handler != handlers_.rend(); ++handler)
      if ((*handler)->end) shielded([&] { (*handler)->end(document_, redoing_); });
    // Cleared after the last end callback, so that those can't record steps or have the history
    // erased under them either.
    isRunning_ = false;
  }
  Brackets(const Brackets&) = delete;
  Brackets& operator=(const Brackets&) = delete;

 private:
  HVDoc document_;
  bool redoing_;
  bool& isRunning_;
  std::vector<const HVUndoHandler*> handlers_;
};

// A step that is refused now may be possible later; one that fails is gone for good, so that the others stay true.
// Answers false for both.
bool runStep(std::unique_ptr<HVUndoStepRec>& step, bool (*verify)(HVUndoStep), bool (*run)(HVUndoStep)) {
  // A callback that is cut short leaves both false, which counts as failure, not as refusal.
  bool isRefused = false, isDone = false;
  shielded([&] {
    isRefused = verify && !verify(step.get());
    isDone = !isRefused && run(step.get());
  });
  if (!isDone && !isRefused) step.reset();
  return isDone;
}

UndoHistory* historyShowing(PDDoc document) {
  const HVDoc shown = HavrView::documentShowing(document);
  return shown ? &UndoHistory::of(shown) : nullptr;
}

}  // namespace

UndoHistory& UndoHistory::of(HVDoc document) {
  auto& history = histories()[document];
  if (!history) history = std::make_unique<UndoHistory>(document);
  return *history;
}

std::string UndoHistory::undoTitle() const {
  if (done_.empty()) return "";
  const Entry& entry = done_.back();
  const HVUndoStepRec& step = *entry.steps.front();
  return !entry.undoTitle.empty() ? entry.undoTitle : titleOf(step, step.handler->getUndoTitle);
}

std::string UndoHistory::redoTitle() const {
  if (undone_.empty()) return "";
  const Entry& entry = undone_.back();
  // A change left to redo has no steps, so there is no handler to ask for a title.
  if (!entry.redoTitle.empty() || entry.steps.empty()) return entry.redoTitle;
  const HVUndoStepRec& step = *entry.steps.front();
  return titleOf(step, step.handler->getRedoTitle);
}

// A step that fails or is refused doesn't stop the others, as &= evaluates both sides. Failed
// steps become null and are removed after the loop, since erasing within it would upset the
// iterators. If a step was not undone, the document no longer matches the number of an entry, so
// the change is reported apart from the steps.
void UndoHistory::runBackwards(Steps& steps) {
  bool isComplete = true;
  {
    Brackets brackets(document_, steps, false, isRunning_);
    for (auto step = steps.rbegin(); step != steps.rend(); ++step)
      isComplete &= runStep(*step, (*step)->handler->verifyUndo, (*step)->handler->undo);
  }
  std::erase(steps, nullptr);
  if (UnsavedChanges* const changes = isComplete || isDropped_ ? nullptr : unsavedChanges()) changes->keepOthers();
}

void UndoHistory::runForwards(Steps& steps) {
  bool isComplete = true;
  {
    Brackets brackets(document_, steps, true, isRunning_);
    for (auto& step : steps) isComplete &= runStep(step, step->handler->verifyRedo, step->handler->redo);
  }
  std::erase(steps, nullptr);
  if (UnsavedChanges* const changes = isComplete || isDropped_ ? nullptr : unsavedChanges()) changes->keepOthers();
}

// Answers false when the document has closed meanwhile: then this history has gone.
bool UndoHistory::runSteps(Steps& steps, void (UndoHistory::*how)(Steps&)) {
  (this->*how)(steps);
  if (!isDropped_) return true;
  // This destroys the history itself. The steps survive because callers pass those of a local
  // entry, but after false they must not touch a member.
  histories().erase(document_);
  return false;
}

bool UndoHistory::run(std::vector<Entry>& from, std::vector<Entry>& to, void (UndoHistory::*how)(Steps&)) {
  if (isRunning_ || from.empty()) return false;
  // Taken off its row before it runs, so that a callback that clears the history doesn't destroy
  // the steps in use. The entry keeps its number: after undoing 5 down to 4, redoing tells 5
  // again.
  Entry entry = std::move(from.back());
  from.pop_back();
  if (!runSteps(entry.steps, how)) return true;
  if (!entry.steps.empty()) to.push_back(std::move(entry));
  tellStep();
  return true;
}

bool UndoHistory::undo() { return run(done_, undone_, &UndoHistory::runBackwards); }

bool UndoHistory::redo() {
  if (isRunning_ || undone_.empty() || !undone_.back().change) return run(undone_, done_, &UndoHistory::runForwards);
  // Moved out first, since a step that the change records clears undone_. isRunning_ stays false
  // here, or add would turn that step away.
  const Entry entry = std::move(undone_.back());
  undone_.pop_back();
  shielded(entry.change);  // which records a step of its own, or closes the document
  return true;
}

void UndoHistory::drop(HVDoc document) {
  auto found = histories().find(document);
  if (found == histories().end()) return;
  // The running entry still needs this object, so runSteps erases it when the steps are through.
  if (found->second->isRunning_)
    found->second->isDropped_ = true;
  else
    histories().erase(found);
}

HVUndoStep UndoHistory::add(const HVUndoHandler* handler, void* data) {
  // Made before the check, so that a step turned away during a run still releases its data.
  auto step = std::make_unique<HVUndoStepRec>(document_, handler, data);
  if (isRunning_) return nullptr;
  HVUndoStep added = step.get();
  if (!groups_.empty()) {
    groups_.front().steps.push_back(std::move(step));
  } else {
    Entry entry;
    entry.steps.push_back(std::move(step));
    record(std::move(entry));
  }
  return added;
}

void UndoHistory::record(Entry entry) {
  undone_.clear();
  entry.number = ++lastNumber_;
  done_.push_back(std::move(entry));
  tellStep();
  if (done_.size() <= kLongestHistory) return;
  // When entry 201 pushes out entry 1, this becomes 1. Undoing the other 200 then tells 1, not 0,
  // because the change of entry 1 is still in the document.
  dropped_ = done_.front().number;
  done_.erase(done_.begin());
  // Keeps the mark before the same entry: a change begun at 200 entries that records one more ends
  // with 200 and a mark of 199, so endChange cuts off just the new one.
  if (changeStart_ > 0) --changeStart_;
}

UnsavedChanges* UndoHistory::unsavedChanges() const {
  Document* const document = findDocument(HavrView::modelDocumentOf(document_));
  return document ? &document->unsavedChanges() : nullptr;
}

void UndoHistory::tellStep() const {
  if (UnsavedChanges* const changes = unsavedChanges()) changes->stepTo(done_.empty() ? dropped_ : done_.back().number);
}

void UndoHistory::latestHasGrown() {
  if (isRunning_ || done_.empty()) return;
  // A fresh number tells the grown entry apart from the state that may have been saved under the
  // old one.
  done_.back().number = ++lastNumber_;
  tellStep();
}

void UndoHistory::beginGroup() { groups_.emplace_back(); }

void UndoHistory::endGroup(std::string undoTitle, std::string redoTitle) {
  if (groups_.empty()) return;
  Entry group = std::move(groups_.back());
  groups_.pop_back();
  if (!undoTitle.empty()) group.undoTitle = std::move(undoTitle);
  if (!redoTitle.empty()) group.redoTitle = std::move(redoTitle);
  if (groups_.empty()) {
    // Recording an empty group would clear the steps to redo for nothing.
    if (!group.steps.empty()) record(std::move(group));
    return;
  }
  // The titles of an inner group stand in until an outer one brings its own.
  Entry& outer = groups_.back();
  if (!group.undoTitle.empty()) outer.undoTitle = std::move(group.undoTitle);
  if (!group.redoTitle.empty()) outer.redoTitle = std::move(group.redoTitle);
}

void UndoHistory::beginChange() {
  if (changeDepth_++ == 0) changeStart_ = done_.size();
}

void UndoHistory::endChange(bool leavesNoRecord) {
  // An end without a beginning is ignored, and of nested changes only the outermost end has its
  // flag heeded.
  if (changeDepth_ == 0 || --changeDepth_ > 0) return;
  // Without this check, resize would add empty entries if the row had become shorter than the
  // mark.
  if (!leavesNoRecord || changeStart_ >= done_.size()) return;
  done_.resize(changeStart_);
  tellStep();
  if (UnsavedChanges* const changes = unsavedChanges()) changes->keepOthers();  // what was done stays
}

void UndoHistory::endRun(bool keep) {
  // The steps of an inner run are already in the outermost group, so only a run that stands alone
  // can wait in run_. It enters neither row, and replaces one that still waited.
  if (keep || groups_.size() != 1) return endGroup("", "");
  run_ = std::move(groups_.back());
  groups_.clear();
}

void UndoHistory::takeBackRun() {
  // Emptied first, so that a run is taken back only once.
  Entry run = std::exchange(run_, {});
  if (!run.steps.empty()) runSteps(run.steps, &UndoHistory::runBackwards);
}

void UndoHistory::leaveToRedo(std::string title, std::function<void()> change) {
  if (isRunning_ || !groups_.empty()) return;
  undone_.clear();
  Entry& entry = undone_.emplace_back();
  entry.redoTitle = std::move(title);
  entry.change = std::move(change);
}

void UndoHistory::clear() {
  // Cleared entries can't be undone any more, so tellStep falls back to the last of them: after
  // clearing entries 1 to 7 it still tells 7.
  if (!done_.empty()) dropped_ = done_.back().number;
  done_.clear();
  undone_.clear();
  run_ = {};
}

void provideUndoHistory() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::beginUndoGroup, [](HVDoc document) { UndoHistory::of(document).beginGroup(); }>();
  view.provide<HavrView::endUndoGroup, [](HVDoc document, HSText undoTitle, HSText redoTitle) {
    UndoHistory::of(document).endGroup(bytesOf(undoTitle), bytesOf(redoTitle));
  }>();
  view.provide<HavrView::addUndoStep, [](HVDoc document, const HVUndoHandler* handler, void* data) {
    return UndoHistory::of(document).add(handler, data);
  }>();
  view.provide<HavrView::undoStepData, [](HVUndoStep step) { return step->data; }>();
  view.provide<HavrView::undoStepDocument, [](HVUndoStep step) { return step->document; }>();
  view.provide<HavrView::isUndoing, [](HVDoc document) { return UndoHistory::of(document).isRunning(); }>();
  view.provide<HavrView::beginGroupedChange, [](HVDoc document) { UndoHistory::of(document).beginChange(); }>();
  view.provide<HavrView::endGroupedChange,
               [](HVDoc document, int32_t flag) { UndoHistory::of(document).endChange(flag != 0); }>();
  view.provide<HavrView::beginUndoRun, [](PDDoc document) {
    // Calls that come with a PDDoc do nothing when no document on screen shows it.
    if (UndoHistory* history = historyShowing(document)) history->beginRun();
  }>();
  view.provide<HavrView::endUndoRun, [](PDDoc document, int32_t flag) {
    if (UndoHistory* history = historyShowing(document)) history->endRun(flag != 0);
  }>();
  view.provide<HavrView::undoRun, [](PDDoc document) {
    if (UndoHistory* history = historyShowing(document)) history->takeBackRun();
  }>();
  view.provide<HavrView::latestStepHasGrown, [](HVDoc document) { UndoHistory::of(document).latestHasGrown(); }>();
  view.provide<HavrView::leaveToRedo,
               [](HVDoc document, HSText title, void (*change)(void*), void* data, void (*release)(void*)) {
                 // Shared, because std::function must be able to copy what it holds. The last copy
                 // to go calls release, whether the change was made, cleared away or declined
                 // inside a group.
                 const std::shared_ptr<void> owned(data, release);
                 UndoHistory::of(document).leaveToRedo(bytesOf(title), [change, owned] { change(owned.get()); });
               }>();
  view.provide<HavrView::clearUndo, [](PDDoc document) {
    if (UndoHistory* history = historyShowing(document)) history->clear();
  }>();

  // Drops what was recorded while the document closed.
  Notifications::documentDidClose.listen(
      nullptr, [](HVDoc document, void*) { UndoHistory::drop(document); }, nullptr);
}

}  // namespace viewer
