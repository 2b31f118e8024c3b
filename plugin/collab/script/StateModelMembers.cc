// Models of review states that scripts define. Those of a document's scripts are for that document.
//
//   Collab.addStateModel({cName: "Risk", cUIName: "Risk", cDefault: "Low",
//                         oStates: {Low: "Low", High: {cUIName: "High", cIconName: "C_StateRejected_Sm_N.png"}}});
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/StateModels.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"

namespace collabscript {
namespace {

// Filled by addState while the properties of oStates are enumerated. Each key of table stands in
// order exactly once.
struct States {
  CAgg::HSAtomMap table;
  std::vector<HSAtom> order;  // the script's
};

// A missing property becomes an empty text, by which stateOf can tell that no icon was given.
CHSText textOf(QSValue value) {
  return QSHFT::valueType(value) == kQSUndefined ? CHSText() : CHSText::adopt(QSHFT::valueToText(value));
}

// A state is given as a title, or as {cUIName, cIconName}.
CAgg stateOf(QSValue value) {
  // An object for which StringOf finds a string counts as a title too, not as a description.
  if (QSHFT::valueType(value) != kQSObject || StringOf(value)) return CAgg::HSAtomMap{{Name_K, textOf(value)}};
  const ScriptObject description(value);
  CAgg state = CAgg::HSAtomMap{{Name_K, textOf(scriptProperty(description, "cUIName"))}};
  // Without an icon the state has no Icon_K entry at all: "Low" gives only Name_K, while {cUIName:
  // "High", cIconName: "x.png"} gives both.
  if (const CHSText icon = textOf(scriptProperty(description, "cIconName")); !icon.isEmpty())
    state[Icon_K] = icon.utf8();
  return state;
}

bool addState(QSObject, const char* name, QSValue value, void* clientData) {
  States& states = *static_cast<States*>(clientData);
  const HSAtom state = atomForScript(name);
  // If two names lead to the same atom, the first state stays and the second is dropped. Adding to
  // order only after a successful emplace keeps the two in step.
  if (states.table.emplace(state, stateOf(value)).second) states.order.push_back(state);
  return true;
}

// Answers a text that the manager will make an atom of. Raises if there is no room for another atom.
CHSText wordOf(HSText given) {
  const CHSText word = given ? CHSText(given) : CHSText();
  // Called only for its check; the atom itself is dropped here. Callers get it again from the
  // text, or pass the text to the manager.
  atomForScript(word.getString(CHSText::kViewerLanguage).c_str());
  return word;
}

void addStateModel(const MemberCall& call) {
  HSText name = nullptr, title = nullptr, defaultState = nullptr;
  QSObject described = nullptr;
  bool hidden = false, history = true;
  call.parse({{"cName", &name},
              {"cUIName", &title},
              {"oStates", &described},
              {"cDefault", &defaultState, kOptional},
              {"bHidden", &hidden, kOptional},
              {"bHistory", &history, kOptional}});
  // The parser insists that both names are given, but they may still be empty. This is refused
  // before any state is read.
  if (CHSText(name).isEmpty() || CHSText(title).isEmpty()) call.refuse(kQSBadArguments, "a model needs both its names");
  States states;
  QSHFT::enumerateProperties(described, &addState, &states);
  // Without cDefault, first is made from an empty text.
  const CHSText model = wordOf(name), first = wordOf(defaultState);
  // A script that belongs to a document adds the model to that document only; any other script
  // adds it to the manager. The first path takes atoms and the second takes texts, which is why
  // wordOf answers a text.
  if (const PDDoc owner = QSHFT::ownerOfRunningScript())
    addOwnStateModel(owner, {model.getHSAtom(), CHSText(title), std::move(states.table), first.getHSAtom(), hidden,
                             history, std::move(states.order)});
  else
    gCHVCollabMgr->addAction(model, CHSText(title), std::move(states.table), first, hidden, history,
                             std::move(states.order));
}

void removeStateModel(const MemberCall& call) {
  HSText name = nullptr;
  call.parse({{"cName", &name}});
  if (CHSText(name).isEmpty()) call.refuse(kQSBadArguments, "cName is empty");
  const CHSText model = wordOf(name);
  // The same test as in addStateModel, so a model is looked for where a script of this kind would
  // have put it.
  const PDDoc owner = QSHFT::ownerOfRunningScript();
  owner ? removeOwnStateModel(owner, model.getHSAtom()) : gCHVCollabMgr->removeAction(model);
}

void getStateModels(const MemberCall& call) {
  bool withHidden = false;
  call.parse({{"bHidden", &withHidden, kOptional}});
  CAgg::Vector models;
  // The document comes from the context's target object here, not from the owner of the running
  // script as in the two methods above.
  const PDDoc document = DocumentOfScriptObject(QSHFT::targetObject(call.context()));
  for (const auto& [name, model] : stateModelsOf(document))
    if (withHidden || !model.isHidden()) models.emplace_back(CAgg::Map{{"name", name}, {"uiName", model.getTitle()}});
  call.answer(CAgg(std::move(models)));
}

constexpr Member kMembers[] = {
    method<addStateModel, Access::ownDocument>("addStateModel"),
    method<removeStateModel, Access::ownDocument>("removeStateModel"),
    method<getStateModels, Access::ownDocument>("getStateModels"),
};

}  // namespace

Members StateModelMembers() { return kMembers; }

}  // namespace collabscript
