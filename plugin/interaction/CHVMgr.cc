#include "plugin/interaction/CHVMgr.h"

#include "host/api/Notifications.h"
#include "host/api/viewer/Tools.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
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
  const auto node = objects.extract(record);
  return node ? node.mapped() : nullptr;
}

// A page that fails does not keep the others from getting their appearances.
void makeMissingAppearances(HVPageView pageView, int32_t, void*) {
  const HVDoc shown = pageView ? HavrView::documentOfPageView(pageView) : HVDoc();
  const PDDoc document = shown ? HavrView::modelDocumentOf(shown) : PDDoc();
  if (!document) return;
  const int32_t first = HavrView::firstShownPage(pageView), last = HavrView::lastShownPage(pageView);
  int32_t error = 0;
  HavrViewUserInterface::bracketAppearances(pageView, 1);
  for (int32_t page = std::max(first, 0); page <= last; page++)
    if (!guarded([&] { gCPDAnnotFactory->generateAllAppearances(document, page, page); })) error = Core::errorCode();
  HavrViewUserInterface::bracketAppearances(pageView, 0);
  if (error != 0) raiseHostError(error);
}

}  // namespace

CHVMgr::CHVMgr() {
  gCPDAnnotFilter->addObserver(this);
  Notifications::shownPagesDidChange.listen(gExtensionID, &makeMissingAppearances, nullptr);
}

CHVMgr::~CHVMgr() {
  Notifications::shownPagesDidChange.stopListening(gExtensionID, &makeMissingAppearances, nullptr);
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
