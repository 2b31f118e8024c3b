/*
 * Reads and writes properties for one target, a set of comments or a tool, which is fixed at
 * construction. For comments, the annotation factory reports each death into the living set, and
 * the list is pruned against that set when it is next asked for, so reads and writes work on what
 * is left. For a tool, the same calls go to the factory's defaults for a subtype and intent.
 */
#include "plugin/ui/properties/values/CPropsSubject.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"

// Members are initialised in the order of their declaration, so annots_ is filled before living_
// copies from it. Swapping the two declarations would make the set read an unconstructed vector.
CPropsSubject::CPropsSubject(HVDoc document, std::vector<CPDAnnot*> annots)
    : document_(document), isTool_(false), annots_(std::move(annots)), living_(annots_.begin(), annots_.end()) {
  gCPDAnnotFactory->addOmniObserver(this);
}

CPropsSubject::CPropsSubject(HVDoc document, CHVAnnotTool* tool) : document_(document), isTool_(true), tool_(tool) {}

CPropsSubject::~CPropsSubject() {
  if (gCPDAnnotFactory) gCPDAnnotFactory->removeOmniObserver(this);
}

HVDoc CPropsSubject::getDoc() const { return document_ && !HavrView::documentIsDead(document_) ? document_ : HVDoc{}; }

HSAtom CPropsSubject::getToolIntent() const { return tool_ ? tool_->getAnnotIntentForTool() : kNoAtom; }

const std::vector<CPDAnnot*>& CPropsSubject::getAnnots() const {
  if (!getDoc()) {
    annots_.clear();
  } else if (annots_.size() != living_.size()) {
    // The lookup compares addresses and does not dereference them, which matters because some of
    // these pointers are dead.
    std::erase_if(annots_, [this](const CPDAnnot* annot) { return !contains(annot); });
  }
  return annots_;
}

CAgg CPropsSubject::getParams(std::initializer_list<HSAtom> keys, HSAtom subtype, HSAtom intent) const {
  if (!isTool_) return MarqelPropsUIUtil::getParams(getAnnots(), keys);
  const CAgg defaults = gCPDAnnotFactory->getDefaults(subtype, intent);
  CAgg::HSAtomMap params;
  for (const HSAtom key : keys)
    if (defaults.has(key)) params[key] = defaults[key];
  return params;
}

void CPropsSubject::setParams(CAgg params, HSAtom subtype, HSAtom intent) const {
  const auto isSoAlready = [&](const auto& entry) {
    return getParams({entry.first}, subtype, intent).hasSameValue(entry.first, entry.second);
  };
  const auto changes = [&](const CPDAnnot* annot) { return MarqelPropsUIUtil::getsBorder(*annot, params); };
  // Equal values alone do not end the call: a style that comes without a width must still be
  // written when one of the comments has a width of 0.
  if (std::ranges::all_of(params.toHSAtomMap(), isSoAlready) && std::ranges::none_of(getAnnots(), changes)) return;
  if (isTool_) return gCPDAnnotFactory->setDefaults(subtype, intent, params);
  MarqelPropsUIUtil::setParams(getDoc(), getAnnots(), std::move(params));
}

void CPropsSubject::setSubtype(HSAtom subtype) const {
  if (getAnnots().empty() || MarqelPropsUIUtil::getParams(getAnnots(), {type_K})[type_K].toHSAtom() == subtype) return;
  MarqelPropsUIUtil::setParams(getDoc(), getAnnots(), CAgg::HSAtomMap{{type_K, subtype}});
  MarqelPropsUIUtil::selectAnnots(getDoc(), getAnnots());  // they are new annotations to the viewer
}
