// A model of review states, such as accepted and rejected, or marked with a checkmark: what each person has said of a
// comment.
//
// The states lie in the document. Each is a hidden note that answers the comment, with the name of the state, of its
// model and of the person. If one person has set several, the last one counts.
#pragma once

#include <map>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "resources/StrIDS.h"

class CPDAnnot;

class CHVActionHandler {
 public:
  CHVActionHandler() = default;  // a model without states
  // `states` maps the atom of each state to a record, whose "Icon" is the name of a picture. With `history` a new state
  // joins the earlier ones; without, each person has one, which changes.
  // `order` is that of the states in menus; without it they come by their atoms.
  CHVActionHandler(HSAtom model, CHSText title, CAgg states, HSAtom defaultState, bool hidden, bool history,
                   std::vector<HSAtom> order = {});

  HSAtom getModel() const { return model_; }
  const CHSText& getTitle() const { return title_; }
  const CAgg::HSAtomMap& getStateTable() const { return states_; }
  const std::vector<HSAtom>& getStateList() const { return order_; }
  CHSText getStateName(HSAtom state) const;                 // for reading: without the mark of its access key
  HSAtom getDefaultState() const { return defaultState_; }  // of those who have said nothing; kNoAtom: none
  bool isHidden() const { return hidden_; }                 // not offered to people
  bool isValidState(HSAtom state) const { return states_.contains(state); }
  HVIconBundle getIcon(HSAtom state) const;  // null when it has none

  // The notes that record the states of a comment, of all models, in the order in which they were set.
  static std::vector<CPDAnnot*> getStates(const CPDAnnot* annot);

  // A check mark is for the person who has set it: reviews leave out the notes that record them.
  static bool isPrivate(const CAgg& note);
  // The comment itself, or the next one above that the others have, too: what answers a private note would be lost to
  // them. May be null.
  static const CPDAnnot* publicOne(const CPDAnnot* annot);

  // Each author's state, by author: {stateModel, author, state, modDate, Annot}, the last being the note.
  CAgg::Map getCurrentState(const CPDAnnot* annot) const { return currentStateInternal(getStates(annot)); }
  // The same for who asks several models about one comment, and has its notes.
  CAgg::Map currentStateInternal(const std::vector<CPDAnnot*>& notes) const;
  // The state that one person has set; the default state when that person has said nothing.
  HSAtom getCurrentState(const CPDAnnot* annot, const CEStr& author) const;
  bool isStateSet(const CPDAnnot* annot, HSAtom state, const CEStr& author) const;
  bool isStateSet(const CPDAnnot* annot, HSAtom state) const;  // by the present user
  // All properties of the notes of this model.
  std::vector<CAgg> getAuditTrail(const CPDAnnot* annot) const;
  static bool hasAnyNonDefaultState(const CPDAnnot* annot, bool includeHidden);

  static CEStr getUserName(PDDoc document);  // who the present user is there; no text when the document is not shown

  // Sets the state for the present user, as one undoable step. Raises when the document is not shown or forbids it.
  void setState(CPDAnnot* annot, HSAtom state) const;

 private:
  using StateNotes = std::vector<CPDAnnot*>;
  StateNotes notesOf(StateNotes notes, const CEStr& author) const;
  bool isOurs(const CAgg& note) const;

  HSAtom model_ = kNoAtom;
  CHSText title_;
  CAgg::HSAtomMap states_;
  std::vector<HSAtom> order_;
  HSAtom defaultState_ = kNoAtom;
  bool hidden_ = false;
  bool history_ = false;
};

// The models in use, by name: "Review" and "Marked" from the start, others when a review or a script enters them.
extern std::map<HSAtom, CHVActionHandler> gCHVActionHandlers;
struct BuiltInState {
  HSAtom state;
  StrIDS name;
  const char* icon = nullptr;
};
// The first state is the default.
void addStateModel(HSAtom model, StrIDS title, std::initializer_list<BuiltInState> states, bool hidden, bool history);

void CHVActionHandlersInit();
void CHVActionHandlersTerm();
