#include "plugin/collab/shared/DocumentComments.h"

#include "host/api/HavrView.h"
#include "plugin/collab/shared/ReviewComments.h"
#include "plugin/model/CPDAnnotFactory.h"

DocumentComments::DocumentComments(PDDoc document) : document_(document) {
  gCPDAnnotFactory->addObserver(this);
  gCPDAnnotFactory->addOmniObserver(this);
}

DocumentComments::~DocumentComments() {
  gCPDAnnotFactory->removeOmniObserver(this);
  gCPDAnnotFactory->removeObserver(this);
}

const DocumentComments::All& DocumentComments::all() {
  refresh();
  return all_;
}

const DocumentComments::Local* DocumentComments::find(const CAnnotRef& reference) {
  const auto found = all().lower_bound(reference);
  return found == all_.end() || CAnnotRefLess()(reference, found->first) ? nullptr : &found->second;
}

uint64_t DocumentComments::getVersion() {
  refresh();
  return version_;
}

void DocumentComments::didPublish() {
  refresh();
  for (auto& [reference, local] : all_) local.wasEdited = false;
  deleted_.clear();
  version_++;
}

void DocumentComments::didReceive() {
  refresh();
  deleted_.clear();
  version_++;
}

// --- Reading ---------------------------------------------------------------------------------------

// Comments hear nothing of pages that come or go before theirs.
void DocumentComments::refresh() {
  if (const int32_t pageCount = PDModel::countPages(document_); pageCount != std::exchange(pageCount_, pageCount)) {
    gCPDAnnotFactory->internPDDoc(document_);
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document_)) stale_.insert(annot);
  }
  while (!stale_.empty())
    for (CPDAnnot* annot : std::exchange(stale_, {})) read(annot);
}

void DocumentComments::read(CPDAnnot* annot) {
  if (annot->getSubtype() == Popup_K || annot->isDying()) return;
  const CAgg params = annot->getParams({name_K, author_K, modDate_K});
  const CAnnotRef reference{params[name_K].toEStr(), annot->getPage()};
  Local local{annot, params[author_K].toEStr(), params[modDate_K].toHSTimeRec(), SecondsOfDate(params[modDate_K]),
              edited_.erase(annot) > 0};
  if (const auto place = places_.extract(annot)) {
    const auto& [formerReference, former] = *place.mapped();
    local.wasEdited |= former.wasEdited;
    if (formerReference.page != reference.page || formerReference.name != reference.name)
      deleted_.insert(formerReference);
    all_.erase(place.mapped());
  }
  if (reference.page >= 0) places_[annot] = all_.emplace(reference, std::move(local));
  version_++;
}

// --- What happens to comments ----------------------------------------------------------------------

void DocumentComments::didAddAnnot(CPDAnnot* annot) {
  if (annot->getDoc() == document_) stale_.insert(annot);
}

void DocumentComments::didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg*, const CAgg*) {
  if (type != kChanged || annot->getDoc() != document_) return;
  edited_.insert(annot);
  stale_.insert(annot);
}

void DocumentComments::paramsDidChange(CPDAnnot* annot, const CAgg&) {
  if (annot->getDoc() != document_) return;
  stale_.insert(annot);
  if (const HVDoc view = HavrView::documentShowing(document_); view && HavrView::isUndoing(view)) edited_.insert(annot);
}

void DocumentComments::willDie(CPDAnnot* annot) {
  if (const auto place = places_.find(annot); place != places_.end()) {
    deleted_.insert(place->second->first);
  } else if (annot->getDoc() == document_) {
    deleted_.insert({annot->getParam(name_K).toEStr(), annot->getPage()});
  }
}

void DocumentComments::didDie(CPDAnnot* annot) {
  stale_.erase(annot);
  edited_.erase(annot);
  if (const auto place = places_.extract(annot)) {
    all_.erase(place.mapped());
    version_++;
  }
}
