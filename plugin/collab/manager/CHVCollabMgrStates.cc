// The models of states that scripts define, and the states that reviewers have given a whole document.
#include "host/api/HavrView.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/StateModels.h"

void CHVCollabMgr::addAction(const CHSText& name, const CHSText& uiName, const CAgg& states,
                             const CHSText& defaultState, bool hidden, bool history, std::vector<HSAtom> order) {
  const HSAtom model = name.getHSAtom();
  gCHVActionHandlers[model] =
      CHVActionHandler(model, uiName, states, defaultState.getHSAtom(), hidden, history, std::move(order));
}

void CHVCollabMgr::removeAction(const CHSText& name) { gCHVActionHandlers.erase(name.getHSAtom()); }

std::vector<CAgg> CHVCollabMgr::getDocumentState(HVDoc document, HSAtom model) const {
  std::vector<CAgg> states;
  const CHVActionHandler* const known = document ? findStateModel(HavrView::modelDocumentOf(document), model) : nullptr;
  if (!known) return states;
  for (const auto& [author, comment] : DocumentGetStateAnnots(document, nullptr, model)) {
    CAgg::Map said = known->getCurrentState(comment);
    const auto own = said.find(CEStr(author.utf16()));
    if (own == said.end()) continue;
    own->second[Annot_K] = comment->getAnnot();
    states.push_back(std::move(own->second));
  }
  return states;
}

std::vector<CAgg> CHVCollabMgr::getApprovalState(HVDoc document) const {
  return getDocumentState(document, ApprovalStatus_K);
}
