/*
 * Decides whether comments take part in printing, viewing, changing, listing and so on, and turns
 * the stored settings of a document into the rules for that. A query walks from the comment up its
 * thread until a hook, a flag, a rule or an answer already known ends it; that answer is then
 * noted for the comments passed on the way. Rules and settings share one entry per document, which
 * setRule or getSettings creates and the closing of the document removes. Setting a rule also
 * tells the observers.
 */
#include "plugin/model/CPDAnnotFilter.h"

#include <algorithm>

#include "host/api/CoreTool.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"

using enum CPDFilterCategory;

// Null until CPDAnnotFilterInit and again after CPDAnnotFilterTerm.
std::unique_ptr<CPDAnnotFilter> gCPDAnnotFilter;

namespace {

constexpr int32_t kLastPriority = 1000;

bool permitsChanges(PDDoc document) {
  return PDModel::requestPermission(document, kPermAnnotations, kPermModify, nullptr) == kPermGranted;
}

// The flag is read as a property, so that changes count which are still held back.
bool hasFlag(const CPDAnnot& annot, HSAtom flag) { return annot.getParam(flag).toHSBool(); }
bool isLocked(const CPDAnnot& annot) {
  // Either flag is enough to bar a change. canEditLock looks at readOnly alone, or a locked
  // comment could not be unlocked.
  const CAgg flags = annot.getParams({lock_K, readOnly_K});
  return flags[lock_K].toHSBool() || flags[readOnly_K].toHSBool();
}

bool isGroupMember(const CPDAnnot& annot) { return annot.getParam(refType_K).toHSAtom() == Group_K; }
// Takes both: a comment marked as Group that answers nothing has no one to lead it, and is listed
// itself.
bool isLed(const CPDAnnot& annot) { return annot.isInReplyTo() && isGroupMember(annot); }

// Whom the comment goes with: a reply with what it answers, a member of a group with the first of it. In files of
// others each member may name the one before it, thousands in a row.
CPDAnnot* leaderOf(const CPDAnnot& annot) {
  if (!annot.isInReplyTo()) return nullptr;
  if (!isGroupMember(annot)) return annot.getInReplyTo();
  // Jumps straight to the first of the group, so the walk in should() takes one step here however
  // long the chain is.
  return gCPDAnnotFactory->fromPDAnnot(annot.getPage(), CoreTool::firstOfGroup(annot.getPDPage(), annot.getAnnot()));
}

}  // namespace

CPDAnnotFilter::CPDAnnotFilter() {
  // The last to hear of it: others ask while the comments go.
  Notifications::modelDocumentWillClose.listen(gExtensionID, &CPDAnnotFilter::willClose, this, kLastPriority);
}

CPDAnnotFilter::~CPDAnnotFilter() {
  // The registration holds a bare pointer to this object, so it has to go before the object does.
  Notifications::modelDocumentWillClose.stopListening(gExtensionID, &CPDAnnotFilter::willClose, this);
}

void CPDAnnotFilter::willClose(PDDoc document, void* filter) {
  // Rules and settings go together. A later getSettings for the same document would start a fresh,
  // empty entry.
  static_cast<CPDAnnotFilter*>(filter)->documents_.erase(document);
}

// --- The decision -------------------------------------------------------------------------------------------

template <class Subject>
CPDAnnotFilterHook::Answer CPDAnnotFilter::askHooks(FilterCategory category, const Subject& subject) const {
  CPDAnnotFilterHook::Answer answer = CPDAnnotFilterHook::kNoOpinion;
  hooks_.tell([&](CPDAnnotFilterHook& hook) {
    // The first hook with an opinion wins; those after it are passed over. The type of the subject
    // picks the overload: one comment, or the whole list.
    if (answer == CPDAnnotFilterHook::kNoOpinion) answer = hook.should(category, subject);
  });
  return answer;
}

bool CPDAnnotFilter::shouldImplied(FilterCategory category, const CPDAnnot& annot) {
  switch (category) {
    case kFilterPrint:
      // Plain replies neither print nor show on the page, whatever their flags. Members of a group
      // do, since they are drawn parts of their own.
      return hasFlag(annot, print_K) && (!annot.isInReplyTo() || isGroupMember(annot));
    case kFilterView: {
      // noView hides a comment unless toggleNoView is set too; hidden wins over both.
      const bool isVisible = !hasFlag(annot, hidden_K) && (!hasFlag(annot, noView_K) || hasFlag(annot, toggleNoView_K));
      return isVisible && (!annot.isInReplyTo() || isGroupMember(annot));
    }
    case kFilterModify:
      return permitsChanges(annot.getDoc()) && !isLocked(annot);
    case kFilterList:
    case kFilterListAlt:
      // A group is listed through its first member, so led members drop out. Plain replies stay.
      return !gCPDAnnotFactory->isGeneric(&annot) && !isLed(annot);
    case kFilterExport:
      return !gCPDAnnotFactory->isGeneric(&annot);
    case kFilterPublish:
      return !gCPDAnnotFactory->isGeneric(&annot) && annot.wasAdded();
    default:
      return true;
  }
}

bool CPDAnnotFilter::passesRule(FilterCategory category, const CPDAnnot* annot) const {
  return getRule(category, annot->getDoc()).should(annot);
}

// No result when the rules decide.
std::optional<bool> CPDAnnotFilter::decideWithoutRules(FilterCategory category, CPDAnnot* annot) const {
  const CPDAnnotFilterHook::Answer answer = askHooks(category, annot);
  if (answer != CPDAnnotFilterHook::kNoOpinion) return answer == CPDAnnotFilterHook::kAccept;
  // The implied conditions can only reject. When they are met the rules still have their say,
  // hence no result instead of true.
  return shouldImplied(category, *annot) ? std::nullopt : std::optional(false);
}

// No result when its parent decides; `annot` is the parent then.
std::optional<bool> CPDAnnotFilter::decide(FilterCategory category, CPDAnnot*& annot) const {
  // For kFilterModify this was asked before the walk began. Asking again here would let the lock
  // of a parent bar changes to its replies.
  if (category != kFilterModify)
    if (const std::optional<bool> decision = decideWithoutRules(category, annot)) return decision;
  // Relies on the numbers of the enum: 0 to 4 are the categories that setShownRule writes. Export
  // and publish judge each comment by itself.
  const bool followsParent = category <= kFilterListAlt;  // those that have the rule of what is shown
  CPDAnnot* const parent = followsParent ? leaderOf(*annot) : nullptr;
  if (!parent) return passesRule(category, annot);
  // Moves the caller's position one step up the thread; the empty result tells it to go on.
  annot = parent;
  return {};
}

bool CPDAnnotFilter::should(FilterCategory category, CPDAnnot* annot, Decisions& known) const {
  // A lock is for one comment. The rule, which says what is shown, is for the whole thread.
  if (category == kFilterModify)
    if (const std::optional<bool> decision = decideWithoutRules(category, annot)) return *decision;
  // Holds the comments passed on the way up. If C answers B and B answers A, listing C collects C,
  // B, A; when A fails its rule, all three are noted as false, and a later query for B ends at
  // once.
  std::vector<const CPDAnnot*> thread;
  std::optional<bool> decision;
  for (CPDAnnot* at = annot; !decision;) {
    // The entry goes in without a value before the decision is made. Meeting such an empty entry
    // again means the walk has come back to its own path, and the loop ends without a decision.
    const auto [entry, isNew] = known.try_emplace(at);
    if (!isNew) {
      decision = entry->second;
      break;
    }
    thread.push_back(at);
    decision = decide(category, at);
  }
  // Without a decision the replies form a cycle: then each stands for itself.
  for (const CPDAnnot* one : thread) known[one] = decision ? *decision : passesRule(category, one);
  return *known[annot];
}

bool CPDAnnotFilter::should(FilterCategory category, CPDAnnot* annot) const {
  Decisions known;
  return category == kFilterAll || should(category, annot, known);
}

bool CPDAnnotFilter::should(FilterCategory category, PDAnnot annot) const {
  if (category == kFilterAll) return true;
  // A comment with a handle gets the full decision. Without one there are no hooks or rules to
  // ask, so it takes part in everything except changes, which depend on permission and flags.
  if (CPDAnnot* const handle = knownComment(annot)) return should(category, handle);
  if (category != kFilterModify) return true;
  bool permitted = false;  // also when the document cannot be asked
  guarded([&] {
    permitted = permitsChanges(CPDDoc(annot)) && !(PDModel::annotationFlags(annot) & (kAnnotLocked | kAnnotReadOnly));
  });
  return permitted;
}

bool CPDAnnotFilter::should(FilterCategory category, const std::vector<CPDAnnot*>& annots) const {
  if (category == kFilterAll || annots.empty()) return true;
  // Hooks see the list as a whole first and may settle it. Otherwise they are asked again for
  // single comments, as part of each decision.
  const CPDAnnotFilterHook::Answer answer = askHooks(category, annots);
  if (answer != CPDAnnotFilterHook::kNoOpinion) return answer == CPDAnnotFilterHook::kAccept;
  Decisions known;
  return std::ranges::all_of(annots, [&](CPDAnnot* annot) { return should(category, annot, known); });
}

void CPDAnnotFilter::keep(FilterCategory category, std::vector<CPDAnnot*>& annots) const {
  if (category == kFilterAll) return;
  // Shared by the whole list, so a thread with many replies is walked up once and not for each
  // reply.
  Decisions known;
  known.reserve(annots.size());
  std::erase_if(annots, [&](CPDAnnot* annot) { return !should(category, annot, known); });
}

bool CPDAnnotFilter::canEditLock(const std::vector<CPDAnnot*>& annots) const {
  // An empty list gives true, as it does in should() for lists.
  return std::ranges::all_of(
      annots, [](const CPDAnnot* annot) { return permitsChanges(annot->getDoc()) && !hasFlag(*annot, readOnly_K); });
}

// --- Rules --------------------------------------------------------------------------------------------------

void CPDAnnotFilter::setRule(FilterCategory category, PDDoc document, CPDAnnotFilterRule rule) {
  documents_[document].rules[category] = std::move(rule);
  filterChanged(category, document);
}

CPDAnnotFilterRule CPDAnnotFilter::getRule(FilterCategory category, PDDoc document) const {
  const auto known = documents_.find(document);
  // Looks up without creating an entry. A document or category without a rule gets the default
  // one, which lets everything through.
  if (known == documents_.end()) return {};
  const auto rule = known->second.rules.find(category);
  return rule != known->second.rules.end() ? rule->second : CPDAnnotFilterRule();
}

void CPDAnnotFilter::setShownRule(PDDoc document, const CPDAnnotFilterRule& rule) {
  // Each category is set by itself, so observers hear of five changes. Rules for export and
  // publish stay as they are.
  for (FilterCategory category : {kFilterPrint, kFilterView, kFilterModify, kFilterList, kFilterListAlt})
    setRule(category, document, rule);
}

void CPDAnnotFilter::filterChanged(FilterCategory category, PDDoc document) {
  observers_.tell([&](CPDAnnotFilterObserver& observer) { observer.filterChanged(category, document); });
}

// The settings come first: observers of the rules read them.
void CPDAnnotFilter::filterAll(PDDoc document, const HSTimeRec* since) {
  CAgg& settings = getSettings(document);
  // Drops what was chosen before, so that isFilterSet gives false afterwards; Expiration does not
  // count there.
  settings[Filter_K] = CAgg::HSAtomMap();
  if (since) settings[Filter_K][Expiration_K] = *since;
  settings[hidden_K] = true;
  using Rule = CPDAnnotFilterMegaRule;
  if (since) {
    setShownRule(document, Rule(Rule::kCreationDate, Rule::kGreaterOrEqual, *since));
  } else {
    // The negation of the default rule, which accepts everything: nothing passes.
    setShownRule(document, CPDAnnotFilterRuleNot({}));
  }
}

void CPDAnnotFilter::clearRules(PDDoc document) {
  CAgg& settings = getSettings(document);
  settings[Filter_K] = CAgg();
  settings[hidden_K] = false;
  setShownRule(document, {});
}

namespace {

// What is chosen in a part of the simple filter: the keys with true.
std::vector<CAgg> chosenIn(CAgg part) {
  // {"Ann": true, "Bob": false} gives a list with just "Ann".
  std::vector<CAgg> chosen;
  for (const auto& [key, isChosen] : part.toMap())
    if (isChosen.toHSBool()) chosen.push_back(key);
  return chosen;
}

std::vector<CAgg> chosenStates(CAgg models) {
  std::vector<CAgg> chosen;
  // Flattens two levels into pairs: {Review: {Accepted: true, Rejected: false}} gives one entry
  // with stateModel Review and state Accepted, the form in which the kState rule reads its
  // operands.
  for (const auto& [model, states] : models.toMap())
    for (CAgg& state : chosenIn(states))
      chosen.push_back(CAgg::HSAtomMap{{stateModel_K, model}, {state_K, std::move(state)}});
  return chosen;
}

}  // namespace

void CPDAnnotFilter::setSimpleFilter(PDDoc document) {
  using Rule = CPDAnnotFilterMegaRule;
  const CAgg filter = getSettings(document)[Filter_K];
  const auto rule = [&](HSAtom part, Rule::FilterConsideration consideration, auto choose) -> CPDAnnotFilterRule {
    // A missing or empty part must not restrict, so it yields the default rule. A part with
    // nothing but false goes on to a rule without operands, which no comment fits.
    if (filter[part].getType() == CAgg::kVoid || filter[part].isCollectionTypeEmpty()) return {};
    return Rule(consideration, Rule::kEqual, choose(filter[part]));
  };
  // Marks are stored without a model, so they are wrapped in one to pass through chosenStates like
  // other states.
  const auto chosenMarks = [](const CAgg& states) { return chosenStates(CAgg::HSAtomMap{{Marked_K, states}}); };
  // Choices within a part are alternatives, the parts add up: with Markup under Class and two
  // authors chosen, a comment must be of that class and by one of the two.
  CPDAnnotFilterRule all =
      CPDAnnotFilterRuleAnd({rule(Author_K, Rule::kAuthor, chosenIn), rule(Class_K, Rule::kTypeClass, chosenIn),
                             rule(Marked_K, Rule::kState, chosenMarks), rule(state_K, Rule::kState, chosenStates)});
  if (filter.has(Expiration_K))
    all = CPDAnnotFilterRuleOr({all, Rule(Rule::kCreationDate, Rule::kGreaterOrEqual, filter[Expiration_K])});
  setShownRule(document, all);
}

bool CPDAnnotFilter::isEmptyRule(PDDoc document) const {
  const auto known = documents_.find(document);
  return known != documents_.end() && known->second.settings[hidden_K].toHSBool();
}

bool CPDAnnotFilter::isFilterSet(PDDoc document) const {
  const auto known = documents_.find(document);
  if (known == documents_.end()) return false;
  // Counts a part that has keys, even if all are false, since such a part hides everything.
  // Expiration alone is no restriction.
  const CAgg& filter = known->second.settings[Filter_K];
  const auto restricts = [&](HSAtom part) {
    const CAgg::CAggType type = filter[part].getType();
    return (type == CAgg::kMap || type == CAgg::kHSAtomMap) && !filter[part].isCollectionTypeEmpty();
  };
  return restricts(Class_K) || restricts(Author_K) || restricts(state_K) || restricts(Marked_K);
}

void CPDAnnotFilterInit() { gCPDAnnotFilter = std::make_unique<CPDAnnotFilter>(); }
// Destroying the filter also takes its listener out of the close notification.
void CPDAnnotFilterTerm() { gCPDAnnotFilter.reset(); }
