/*
 * Keeps the maps from the host's records to tools and annotation handlers, and refreshes the page
 * view when the view filter changes. The maps own nothing: removing an entry hands the pointer
 * back to the caller. HVMgrInit makes the one manager, which observes gCPDAnnotFilter from its
 * constructor on, so the filter has to exist by then.
 */
#include "plugin/interaction/CHVMgr.h"

#include "host/api/viewer/Tools.h"
#include "plugin/model/CPDAnnotFactory.h"

std::unique_ptr<CHVMgr> gCHVMgr;

namespace {

template <class Record, class Object>
Object* find(const std::map<Record, Object*>& objects, Record record) {
  const auto found = objects.find(record);
  return found == objects.end() ? nullptr : found->second;
}

template <class Record, class Object>
Object* take(std::map<Record, Object*>& objects, Record record) {
  // Finds and removes in one step; an unknown record gives an empty node.
  const auto node = objects.extract(record);
  return node ? node.mapped() : nullptr;
}

}  // namespace

CHVMgr::CHVMgr() { gCPDAnnotFilter->addObserver(this); }

CHVMgr::~CHVMgr() {
  // At shutdown the filter may have ended first, and then there is nothing to leave.
  if (gCPDAnnotFilter) gCPDAnnotFilter->removeObserver(this);
}

CHVTool* CHVMgr::getCHVTool(const HVTool* record) const { return find(tools_, record); }
CHVTool* CHVMgr::removeCHVTool(const HVTool* record) { return take(tools_, record); }
CHVAnnotHandler* CHVMgr::getCHVAnnotHandler(const HVAnnotHandler* record) const { return find(handlers_, record); }
CHVAnnotHandler* CHVMgr::removeCHVAnnotHandler(const HVAnnotHandler* record) { return take(handlers_, record); }

void CHVMgr::filterChanged(CPDFilterCategory category, PDDoc document) {
  if (category != CPDFilterCategory::kFilterView) return;
  if (const HVDoc shown = HavrView::documentShowing(document))
    if (const HVPageView pageView = HavrView::pageViewOf(shown)) HavrViewUserInterface::refreshPageView(pageView);
}

CHVMgr& HVMgrInit() {
  if (!gCHVMgr) gCHVMgr = std::make_unique<CHVMgr>();
  return *gCHVMgr;
}

void HVMgrTerm() { gCHVMgr.reset(); }
