/*
 * Keeps the table of state models and reads and writes the hidden notes in which people's states
 * are recorded. Reading starts in getStates(), which puts the notes of all models below a comment
 * into one order; the other queries filter that list by model and let a later note of an author
 * replace an earlier one. Writing goes through setState(), which uses the same order to find the
 * author's last note, and then either changes it or answers it with a new one. Nothing is cached:
 * each query goes back to the document's notes.
 */
#include "plugin/model/CHVActionHandler.h"

#include <string>
#include <tuple>
#include <unordered_set>

#include "host/api/CoreTool.h"
#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/Mnemonics.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/model/StateModels.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/review-states.h"

std::map<HSAtom, CHVActionHandler> gCHVActionHandlers;

// Needs at least one state, since the first becomes the default. A model entered again under the
// same atom replaces the earlier one. A state without a picture gets no Icon entry, which is what
// getIcon() checks.
void addStateModel(HSAtom model, StrIDS title, std::initializer_list<BuiltInState> states, bool hidden, bool history) {
  CAgg::HSAtomMap table;
  std::vector<HSAtom> order;
  for (const auto& [state, name, icon] : states) {
    table[state][Name_K] = CHSText(miGetZString(name));
    if (icon) table[state][Icon_K] = icon;
    order.push_back(state);
  }
  gCHVActionHandlers[model] = {model, miGetZString(title), std::move(table), order.front(), hidden, history, order};
}

// The two differ in how they record: each new review state adds a note, so the audit trail grows,
// while a check mark is one note per person that is rewritten.
void CHVActionHandlersInit() {
  addStateModel(Review_K, IDS_STATE_MODEL_REVIEW,
                {{None_K, IDS_STATE_NONE, "C_StateNone_Sm_N.png"},
                 {Accepted_K, IDS_STATE_ACCEPTED, "C_StateAccepted_Sm_N.png"},
                 {Rejected_K, IDS_STATE_REJECTED, "C_StateRejected_Sm_N.png"},
                 {Cancelled_K, IDS_STATE_CANCELLED, "C_StateCancelled_Sm_N.png"},
                 {Completed_K, IDS_STATE_COMPLETED, "C_StateCompleted_Sm_N.png"}},
                /*hidden=*/false, /*history=*/true);
  addStateModel(Marked_K, IDS_STATE_MODEL_MARKED,
                {{Unmarked_K, IDS_STATE_UNMARKED, "A_OffCheckmark_Sm_N.png"},
                 {Marked_K, IDS_STATE_MARKED, "A_OnCheckmark_Sm_N.png"}},
                /*hidden=*/true, /*history=*/false);
}

void CHVActionHandlersTerm() { gCHVActionHandlers.clear(); }

CHVActionHandler::CHVActionHandler(HSAtom model, CHSText title, CAgg states, HSAtom defaultState, bool hidden,
                                   bool history, std::vector<HSAtom> order)
    : model_(model),
      title_(std::move(title)),
      states_(std::move(states.toHSAtomMap())),
      order_(std::move(order)),
      defaultState_(defaultState),
      hidden_(hidden),
      history_(history) {
  // Reads the member, because the parameter `states` has been moved from by now.
  if (!order_.empty()) return;
  for (const auto& [state, record] : states_) order_.push_back(state);
}

// A state that the model does not know, perhaps from another program's file, reads as the text of
// its atom.
CHSText CHVActionHandler::getStateName(HSAtom state) const {
  const auto known = states_.find(state);
  if (known == states_.end()) return CAgg(state).toCHSText();
  CHSText name = known->second[Name_K].toCHSText();
  HavrViewUserInterface::stripMnemonic(name.ensure());
  return name;
}

HVIconBundle CHVActionHandler::getIcon(HSAtom state) const {
  const auto known = states_.find(state);
  return known != states_.end() && known->second.has(Icon_K)
             ? miGetIconBundle6FromName(known->second[Icon_K].toEStr().utf8())
             : nullptr;
}

// --- The notes that record states ---------------------------------------------------------------------------

namespace {

// All three signs are needed: a visible reply does not count even if it carries a state and a
// model.
bool isStateNote(const CPDAnnot& note, const CAgg& params) {
  return PDModel::annotationFlags(note.getAnnot()) & kAnnotHidden && !params[state_K].toEStr().isEmpty() &&
         !params[stateModel_K].toEStr().isEmpty();
}

}  // namespace

// Each note comes after the one that it answers; when several could come next, the earliest does. The order of the
// page's list does not count: it differs between the copies of a document under review.
std::vector<CPDAnnot*> CHVActionHandler::getStates(const CPDAnnot* annot) {
  // Works with a queue of notes whose predecessor has been taken. Say A (10:00) and B (10:05)
  // answer the comment, and D answers A but is dated 09:50 by a slow clock. A and B wait; A is
  // taken and D joins; D is now the earliest, then comes B. The result is A, D, B, though by date
  // alone D would precede the note that it answers.
  std::vector<CPDAnnot*> notes;
  if (annot->getPage() < 0) return notes;
  const CSmartPDPage page = annot->getPDPage();
  // Holds the comment itself from the start, so that replies which form a circle come to an end
  // and no note is listed twice.
  std::unordered_set<const CPDAnnot*> seen{annot};
  std::map<std::tuple<int64_t, std::u16string, std::size_t>, CPDAnnot*> waiting;  // by date, name and place in the list
  const auto addReplies = [&](PDAnnot replyee) {
    const int32_t count = CoreTool::replyCount(page, replyee);
    for (int32_t i = 0; i < count; i++) {
      CPDAnnot* const note = commentOf(CoreTool::replyAtIndex(page, replyee, i));
      if (!note || !seen.insert(note).second) continue;
      // Replies that are no state notes are not followed, so a state given to an ordinary reply
      // does not count for the comment above it. The size of `seen` grows with each insertion and
      // makes every key unique; without it, emplace would drop a second note of the same date and
      // name.
      const CAgg params = note->getParams({state_K, stateModel_K, modDate_K, name_K});
      if (isStateNote(*note, params))
        waiting.emplace(
            std::tuple(miTimeSeconds(params[modDate_K].toHSTimeRec()), params[name_K].toEStr().utf16(), seen.size()),
            note);
    }
  };
  addReplies(annot->getAnnot());
  while (!waiting.empty()) {
    notes.push_back(waiting.extract(waiting.begin()).mapped());
    addReplies(notes.back()->getAnnot());
  }
  return notes;
}

// Stricter than notesOf(): a note of this model whose state is unknown is passed over in reading,
// yet setState() still appends after it.
bool CHVActionHandler::isOurs(const CAgg& note) const {
  return note[stateModel_K].toHSAtom() == model_ && isValidState(note[state_K].toHSAtom());
}

bool CHVActionHandler::isPrivate(const CAgg& note) { return note[stateModel_K].toHSAtom() == Marked_K; }

const CPDAnnot* CHVActionHandler::publicOne(const CPDAnnot* annot) {
  while (annot && isPrivate(annot->getParams({stateModel_K}))) annot = annot->getInReplyTo();
  return annot;
}

// --- What was said ------------------------------------------------------------------------------------------

CAgg::Map CHVActionHandler::currentStateInternal(const StateNotes& notes) const {
  // Relies on the order of `notes`: if Ann's notes say accepted and then rejected, the second
  // overwrites the first and rejected remains.
  CAgg::Map states;
  for (const CPDAnnot* note : notes) {
    CAgg record = note->getParams({stateModel_K, author_K, state_K, modDate_K});
    if (!isOurs(record)) continue;
    record[Annot_K] = note->getAnnot();
    const CEStr author(record[author_K].toEStr().utf16());  // one key, however the file has encoded it
    states[author] = std::move(record);
  }
  return states;
}

// The name is converted like the keys in currentStateInternal(); otherwise the same name in
// another encoding might not be found.
HSAtom CHVActionHandler::getCurrentState(const CPDAnnot* annot, const CEStr& author) const {
  const CAgg::Map states = getCurrentState(annot);
  const auto own = states.find(CEStr(author.utf16()));
  return own != states.end() ? own->second[state_K].toHSAtom() : defaultState_;
}

// Without these two checks, silence could pass for a state: where there are no notes,
// getCurrentState() answers the default, which would equal a `state` of kNoAtom in a model without
// one, or the default state for a comment that is on no page.
bool CHVActionHandler::isStateSet(const CPDAnnot* annot, HSAtom state, const CEStr& author) const {
  return state != kNoAtom && annot->getPage() >= 0 && getCurrentState(annot, author) == state;
}

bool CHVActionHandler::isStateSet(const CPDAnnot* annot, HSAtom state) const {
  const CEStr user = getUserName(annot->getDoc());
  return !user.isNull() && isStateSet(annot, state, user);
}

// Looks at two properties first and fetches the full set just for notes that belong to the model.
std::vector<CAgg> CHVActionHandler::getAuditTrail(const CPDAnnot* annot) const {
  std::vector<CAgg> trail;
  for (const CPDAnnot* note : getStates(annot))
    if (isOurs(note->getParams({stateModel_K, state_K}))) trail.push_back(note->getParams());
  return trail;
}

// Collects the notes once for all models. What counts is each author's last word: somebody who
// accepted and then went back to the default does not make this true.
bool CHVActionHandler::hasAnyNonDefaultState(const CPDAnnot* annot, bool includeHidden) {
  const StateNotes notes = getStates(annot);
  if (notes.empty()) return false;
  for (const auto& [name, model] : stateModelsOf(annot->getDoc())) {
    if (model.isHidden() && !includeHidden) continue;
    for (const auto& [author, record] : model.currentStateInternal(notes))
      if (record[state_K].toHSAtom() != model.getDefaultState()) return true;
  }
  return false;
}

CEStr CHVActionHandler::getUserName(PDDoc document) {
  const HVDoc shown = HavrView::documentShowing(document);
  return shown ? authorOfNewAnnots(shown) : CEStr();
}

// --- Saying something ---------------------------------------------------------------------------------------

CHVActionHandler::StateNotes CHVActionHandler::notesOf(StateNotes notes, const CEStr& author) const {
  // The list came by value, so it can be thinned out in place. The order stays, and back() is the
  // author's latest note.
  std::erase_if(notes, [&](const CPDAnnot* note) {
    const CAgg params = note->getParams({stateModel_K, author_K});
    return params[stateModel_K].toHSAtom() != model_ || params[author_K].toEStr() != author;
  });
  return notes;
}

// Raises before anything has changed.
void CHVActionHandler::setState(CPDAnnot* annot, HSAtom state) const {
  const PDDoc document = annot->getDoc();
  const HVDoc shown = HavrView::documentShowing(document);
  if (!shown || !HavrView::documentPermits(shown, kPermAnnotations, kPermCreate)) raiseHostError(kErrorBadState);

  CAgg params;
  params[type_K] = Text_K;
  // Has to come before the text is composed and the own notes are sought, as both take the author
  // from `params`.
  prepNewAnnotParams(shown, params);
  const CEStr name = CAgg(state).toEStr();
  params[state_K] = name;
  params[stateModel_K] = CAgg(model_).toEStr();
  params[contents_K] = CEStr::adopt(EStrNewFromIDImpl(IDS_ACTION_CONTENT))
                           .replace("{action}", name)
                           .replace("{user}", params[author_K].toEStr());

  // Joins the changes to several notes, or the new note and its link, into one step to undo.
  const CPDUndoableBlock block(document);
  const StateNotes own = notesOf(getStates(annot), params[author_K].toEStr());
  if (!history_ && !own.empty()) {
    // Somebody who worked on two copies has two notes once they are merged, and the clock of one may have been ahead.
    for (CPDAnnot* note : own) note->setParams(params, kUserEdit);
    return;
  }
  // It answers nobody else's, which may be taken back. By the dates alone, two of one second could change places.
  const CPDAnnot* const replyee = own.empty() ? annot : own.back();
  // Page, flag and replyee are added here and not earlier, so that a rewritten note, handled
  // above, keeps its place in the thread.
  params[page_K] = annot->getPage();
  params[hidden_K] = true;
  params[inReplyTo_K] = replyee->getParam(name_K);
  CPDAnnot* const note = gCPDAnnotFactory->newAnnot(document, params, kUserEdit);
  if (!note) raiseHostError(kErrorGeneric);
  // Files may have two comments of that name.
  if (note->getInReplyTo() != replyee) CoreTool::linkReply(annot->getPDPage(), replyee->getAnnot(), note->getAnnot());
}
