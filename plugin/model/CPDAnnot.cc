/*
 * Passes reads and writes of a comment's properties to the CPDAnnotImpl behind its handle and
 * tells observers before and after a change. A write in setParams first settles what is held back,
 * then moves the replies, tells observers, records the undo step, writes, and finally draws.
 * Nested calls share three counters: useDepth_ keeps the handle alive, paramsDepth_ puts off
 * drawing, and changeDepth_ silences inner changes. Observers may delete the comment while they
 * are told, so dying_ has to be tested again before work goes on.
 */
#include "plugin/model/CPDAnnot.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/MoveComment.h"
#include "plugin/model/PlaceOnPage.h"
#include "plugin/model/PresentFace.h"
#include "plugin/model/Replies.h"
#include "plugin/model/WithinReach.h"

// What the dictionary goes through meanwhile is our own doing.
class CPDAnnot::ParamsScope {
 public:
  explicit ParamsScope(CPDAnnot& annot) : use_(annot), annot_(annot) { annot_.paramsDepth_++; }
  ~ParamsScope() { annot_.paramsDepth_--; }

 private:
  // Members end after the destructor's body, so paramsDepth_ is lowered before this one lets go of
  // the handle, which may delete it.
  Use use_;
  CPDAnnot& annot_;
};

// Pairs the two reports even when the function between them returns early. It keeps only a
// reference to the record, which must outlive it; entries added meanwhile are therefore seen by
// paramsDidChange, but not by paramsWillChange.
class CPDAnnot::Change {
 public:
  Change(CPDAnnot& annot, const CAgg& params) : annot_(annot), params_(params) { annot_.paramsWillChange(params_); }
  ~Change() { annot_.paramsDidChange(params_); }
  Change(const Change&) = delete;
  Change& operator=(const Change&) = delete;

 private:
  CPDAnnot& annot_;
  const CAgg& params_;
};

// impl_ still exists while the observers are told, since members end after this body.
CPDAnnot::~CPDAnnot() {
  observers_.tell([this](CPDAnnotObserver& observer) { observer.didDie(this); });
  gCPDAnnotFactory->omniObservers_.tell([this](CPDAnnotObserver& observer) { observer.didDie(this); });
}

CSmartPDPage CPDAnnot::getPDPage() const { return CSmartPDPage(getDoc(), getPage()); }

bool CPDAnnot::hasMarqelSubtype() const { return getSubtype() == Popup_K || !gCPDAnnotFactory->isGeneric(this); }

bool CPDAnnot::hasTextRelatedSubtype() const {
  const HSAtom subtype = getSubtype();
  return subtype == Caret_K || subtype == Highlight_K || subtype == Squiggly_K || subtype == StrikeOut_K ||
         subtype == Underline_K;
}

// --- Properties ----------------------------------------------------------------------------------------

CAgg CPDAnnot::answer(CPDParamsRequest request) const {
  const CKeepPDDocFlags keepFlags(getDoc());
  request.fill(type_K, [this] { return getSubtype(); });
  request.fill(delay_K, [this] { return delayedParams_.has_value(); });
  impl_->getParams(request);
  // Filled in last, so that a held-back value hides the written one: with opacity 1 in the
  // document and 0.5 held back, 0.5 is read.
  if (delayedParams_)
    for (const auto& [key, value] : *delayedParams_) request.fill(key, [&value = value] { return value; });
  return std::move(request).takeParams();
}

CAgg CPDAnnot::getParams() const { return answer(CPDParamsRequest()); }
CAgg CPDAnnot::getParams(std::initializer_list<HSAtom> keys) const { return answer(CPDParamsRequest(keys)); }
CAgg CPDAnnot::getParam(HSAtom key) const { return std::move(answer(CPDParamsRequest({key}))[key]); }
CHSText CPDAnnot::getParamAsText(HSAtom key) const { return getParam(key).toCHSText(); }

void CPDAnnot::setParam(HSAtom key, CAgg value, uint32_t trace) {
  CAgg params;
  params[key] = std::move(value);
  setParams(std::move(params), trace);
}

// An empty record stands alone, too.
bool CPDAnnot::standAlone(const CAgg::HSAtomMap& params) const {
  return std::ranges::all_of(params, [this](const auto& entry) { return impl_->standsAlone(entry.first); });
}

// Answers true when the changes are to be written now: then `params` has all of them.
bool CPDAnnot::releaseDelayed(CAgg& params) {
  // Example: {delay: true, width: 1} is held back as {width: 1}. Then {width: 2, opacity: 0.5} has
  // no delay, so holding back goes on with {width: 2, opacity: 0.5}. At last {delay: false} takes
  // both into the record, and the answer is true.
  CAgg::HSAtomMap& given = params.toHSAtomMap();
  const auto delay = given.find(delay_K);
  const bool isDelayed = delay != given.end() ? delay->second.toHSBool() : delayedParams_.has_value();
  if (delay != given.end()) given.erase(delay);
  if (delayedParams_) {
    given.merge(*delayedParams_);  // what is given stays
    delayedParams_.reset();
  }
  // Even an empty map is kept: that delayedParams_ has a value, not what is in it, marks the
  // state.
  if (isDelayed) delayedParams_ = std::move(given);
  return !isDelayed;
}

void CPDAnnot::setParams(CAgg params, uint32_t trace) {
  // Tested before anything is held back or written, so raising leaves the handle as it was.
  // Changes without a trace skip this test.
  if (trace != kNoTrace && !IsWithinReach(getAnnot())) raiseHostError(kErrorOutOfReach);
  if (!releaseDelayed(params)) return;
  const Use use(*this);
  CAgg* const page = CPDAnnotImpl::given(params, page_K);
  // What this returns is kept until the function ends, past the writing and the drawing below.
  const auto stepWithReplies = page ? MoveRepliesToPage(*this, page->toHSInt32(), trace) : nullptr;
  {
    // Declared before Change and so ended after it: paramsDidChange is heard while inSetParams()
    // is still true, and an observer that asks for a new appearance then gets none until the end.
    const ParamsScope scope(*this);
    const Change change(*this, params);
    if (dying_) return;  // an observer wants it no more
    if (trace & kStampModDate && !params.has(modDate_K)) params[modDate_K] = miTimeGetTime();
    // Told before the first write, while the old values can still be read from the comment.
    if (trace & kUndoable) gCPDAnnotFactory->didPerformUndoable(CPDAnnotFactoryObserver::kChanged, this, &params);
    // Goes before the other properties, because it may replace impl_; they then reach the new
    // annotation.
    if (CAgg* subtype = CPDAnnotImpl::given(params, type_K)) setSubtype(subtype->toHSAtom());
    // A copy, so that params stays whole for paramsDidChange, whatever is taken out of this one.
    CAgg others = params;
    TakeMove(*impl_, others);
    impl_->setParams(others);
    if (trace != kNoTrace && impl_->isAppearanceDirty()) PDModel::makeRoomForDrawing(getAnnot());
  }
  // Has to wait for the scope above to end, as nothing is drawn while paramsDepth_ is above 0. In
  // a nested call it still is, and the outermost one draws.
  if (!dying_) generateAppearance(false);
}

void CPDAnnot::setSubtype(HSAtom subtype) {
  const HSAtom oldSubtype = getSubtype();
  if (subtype == oldSubtype || gCPDAnnotFactory->isGenericType(subtype)) return;
  const ParamsScope scope(*this);
  CAgg changed;
  changed[type_K] = subtype;
  const Change change(*this, changed);
  if (dying_) return;

  CAgg params = getParams();
  // Replies and place are read while the old annotation is still on its page; both are needed
  // again once the new one exists.
  const std::vector<PDAnnot> replies = impl_->getReplies();
  const PlaceOnPage place = PlaceOnPage::of(*this);
  impl_->removeFromPage();
  params[type_K] = subtype;
  // An intent equal to the old subtype is no intent of its own and follows: a Square with intent
  // Square becomes a Circle with intent Circle. Another intent stays.
  const bool hasOwnIntent = params[intent_K].toHSAtom() != oldSubtype;
  if (!hasOwnIntent) params[intent_K] = subtype;
  std::unique_ptr<CPDAnnotImpl> newImpl = gCPDAnnotFactory->newAnnotImpl(getDoc(), params);
  // impl_ is still the old one here, so the handle can go on with it.
  if (!newImpl) {
    params[type_K] = oldSubtype;
    if (!hasOwnIntent) params[intent_K] = oldSubtype;
    impl_->setParams(params);  // back onto its page
    place.putBack(*this);
    return;
  }
  gCPDAnnotFactory->rebind(this, std::move(newImpl));
  place.putBack(*this);
  // The replies still refer to the dictionary of the old annotation.
  for (PDAnnot reply : replies) Mox::putEntry(PDModel::annotationObject(reply), IRT_K, impl_->getDictionary());
}

void CPDAnnot::paramsWillChange(const CAgg& change) {
  const Use use(*this);
  // A nested change only counts: setParams with a new type tells at depth 1, setSubtype within it
  // goes to 2 and back in silence, and the step from 1 to 0 tells again.
  if (changeDepth_++ > 0) return;
  const auto tell = [&](CPDAnnotObserver& observer) { observer.paramsWillChange(this, change); };
  observers_.tell(tell);
  gCPDAnnotFactory->omniObservers_.tell(tell);
}

void CPDAnnot::paramsDidChange(const CAgg& change) {
  const Use use(*this);
  if (changeDepth_ == 0 || --changeDepth_ > 0) return;  // 0: it began before this handle was made
  const auto tell = [&](CPDAnnotObserver& observer) { observer.paramsDidChange(this, change); };
  observers_.tell(tell);
  gCPDAnnotFactory->omniObservers_.tell(tell);
  // Guarded, as this also runs from the destructor of Change.
  guarded([this] { impl_->maybeUpgradeOldNote(); });
}

// --- Appearance ----------------------------------------------------------------------------------------

void CPDAnnot::generateAppearance(bool force) {
  if (paramsDepth_ > 0) return;  // whoever changes the properties does it at the end
  // Marks what drawing does to the dictionary as our own, and makes a nested call return at once.
  const ParamsScope scope(*this);
  guarded([&] { impl_->generateAppearance(force); });
}

void CPDAnnot::invalAppearance() {
  // Calls the implementation directly, so it draws even amid a change of properties, and a failure
  // reaches the caller.
  const ParamsScope scope(*this);
  impl_->setAppearanceDirty();
  impl_->generateAppearance(true);
}

MoxObj CPDAnnot::getFace(HSAtom face) {
  guarded([&] {
    const CKeepPDDocFlags keepFlags(getDoc());
    // Draws only when the face is missing. If drawing fails or is put off, PresentFace works with
    // what there is.
    if (!Mox::entryValue(Mox::entryValue(impl_->getDictionary(), AP_K), face)) generateAppearance(true);
  });
  return PresentFace(getAnnot(), face);
}

// --- Replies -------------------------------------------------------------------------------------------

CPDAnnot* CPDAnnot::getInReplyTo() const {
  const int32_t page = getPage();
  if (page < 0) return nullptr;
  const PDAnnot replyee = CoreTool::repliedTo(CSmartPDPage(getDoc(), page), getAnnot());
  // May make a handle for the comment answered, unlike getReferencedAnnot, which only looks for
  // one.
  return PDModel::isAnnotationValid(replyee) ? gCPDAnnotFactory->fromPDAnnot(page, replyee) : nullptr;
}

CPDAnnot* CPDAnnot::getTopLevelReplyParent() {
  // Files may have comments that answer each other in a cycle; the host takes one of those links for absent.
  CPDAnnot* annot = this;
  while (CPDAnnot* replyee = annot->getInReplyTo()) annot = replyee;
  return annot;
}

CPDAnnot* CPDAnnot::getReferencedAnnot() const {
  const PDAnnot replyee = impl_->getReplyee();
  return replyee ? knownComment(replyee) : nullptr;
}

// Until the file is saved, a reply still names a comment that was deleted.
bool CPDAnnot::isInReplyTo() const {
  const int32_t page = Mox::hasEntry(impl_->getDictionary(), IRT_K) ? getPage() : -1;
  return page >= 0 && CoreTool::repliedTo(CSmartPDPage(getDoc(), page), getAnnot());
}

// --- Life ----------------------------------------------------------------------------------------------

namespace {

// Without the comment nobody would ever see the hidden notes that record its states.
std::vector<PDAnnot> statesThatGoAlong(const CPDAnnot& annot) {
  // Annotations and not handles, since a handle may have ended before destroy gets to it.
  std::vector<PDAnnot> states;
  if (!annot.getParam(stateModel_K).toEStr().isEmpty()) return states;  // it is one itself
  for (const CPDAnnot* state : CHVActionHandler::getStates(&annot))
    if (MayLeavePage(*state)) states.push_back(state->getAnnot());
  return states;
}

}  // namespace

void CPDAnnot::destroy(bool undoable) {
  const Use use(*this);
  // Writes what is held back, so that the step recorded below starts from the comment as it reads.
  // This runs observers, hence the next test.
  if (delayedParams_) setParam(delay_K, false, kNoTrace);
  if (dying_) return;  // an observer was faster
  const std::vector<PDAnnot> states = undoable ? statesThatGoAlong(*this) : std::vector<PDAnnot>();
  // From here on a second destroy returns early, and setParams stops before writing.
  willDie();
  int32_t error = 0;
  {
    const CPDUndoableBlock block(getDoc(), !undoable);
    if (undoable) gCPDAnnotFactory->didPerformUndoable(CPDAnnotFactoryObserver::kDeleted, this);
    CAgg changed;
    changed[page_K] = -1;
    const Change change(*this, changed);
    // A failure is kept until the states are gone and the handle is dropped, and raised only then.
    if (!guarded([this] { impl_->removeFromPage(); })) error = Core::errorCode();
    for (const PDAnnot state : states)
      if (CPDAnnot* const note = knownComment(state)) note->destroy(true);
  }
  // The handle now owns itself and is deleted when the last Use ends, here or in a caller.
  gCPDAnnotFactory->drop(this);
  if (error != 0) raiseHostError(error);
}

void CPDAnnot::willDie() {
  const Use use(*this);
  // drop() calls this again after destroy(); observers hear it once.
  if (std::exchange(dying_, true)) return;
  const auto tell = [this](CPDAnnotObserver& observer) { observer.willDie(this); };
  observers_.tell(tell);
  gCPDAnnotFactory->omniObservers_.tell(tell);
  setWasAdded(false);
}

void CPDAnnot::setWasAdded(bool added) {
  // Counts only real switches: true set twice adds 1, and a later false takes it off again.
  if (std::exchange(added_, added) != added) gCPDAnnotFactory->countAdded(getDoc(), added ? 1 : -1);
}
