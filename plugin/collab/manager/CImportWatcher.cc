#include "plugin/collab/manager/CImportWatcher.h"

#include "host/api/Notifications.h"
#include "host/api/viewer/Panels.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/manager/CCollisionWarning.h"
#include "plugin/collab/manager/CIdleTasks.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

constexpr int32_t kBeforeOthers = -100, kAfterOthers = 100;

}  // namespace

CImportWatcher::CImportWatcher(CIdleTasks& idleTasks, CCollisionWarning& collisionWarning,
                               std::function<bool(HVDoc document)> isStoreAtWork)
    : idleTasks_(idleTasks), collisionWarning_(collisionWarning), isStoreAtWork_(std::move(isStoreAtWork)) {
  gCPDAnnotFactory->addObserver(this);
  Notifications::commentsWillBeImported.listen(gExtensionID, &WillImportAnnotsEBR, this);
  Notifications::commentsWereImported.listen(gExtensionID, &DidImportAnnots, this, kBeforeOthers);
  Notifications::commentsWereImported.listen(gExtensionID, &DidImportAnnotsEBR, this, kAfterOthers);
}

CImportWatcher::~CImportWatcher() {
  gCPDAnnotFactory->removeObserver(this);
  guarded([this] {
    Notifications::commentsWillBeImported.stopListening(gExtensionID, &WillImportAnnotsEBR, this);
    Notifications::commentsWereImported.stopListening(gExtensionID, &DidImportAnnots, this);
    Notifications::commentsWereImported.stopListening(gExtensionID, &DidImportAnnotsEBR, this);
  });
}

void CImportWatcher::willPaste(PDDoc document, CAgg& params) {
  gCHVCollabMgr->prepNewAnnotParams(HavrView::documentShowing(document), params);
}

void CImportWatcher::willImportAnnot(PDDoc document, PDPage page, const CEStr& name) {
  toTakeOver_[document].emplace_back(document, PDModel::pageNumber(page), name);
}

void CImportWatcher::WillImportAnnotsEBR(PDDoc document, void* self) {
  static_cast<CImportWatcher*>(self)->collisionWarning_.importBegins(document);
}

void CImportWatcher::DidImportAnnotsEBR(PDDoc document, void* self) {
  static_cast<CImportWatcher*>(self)->collisionWarning_.importEnds(document);
}

void CImportWatcher::DidImportAnnots(PDDoc document, void* self) {
  CImportWatcher& watcher = *static_cast<CImportWatcher*>(self);
  watcher.DoTakeover(document);
  const HVDoc shown = HavrView::documentShowing(document);
  if (shown && !watcher.isStoreAtWork_(shown) && gCHVPrefMgr->getPref("commentPanelOnImport").toHSBool())
    watcher.idleTasks_.add(shown, [shown] { HavrViewUserInterface::showPanel(shown, AnnotManager_K); });
}

void CImportWatcher::DoTakeover(PDDoc document) {
  const auto imported = toTakeOver_.extract(document);
  if (!imported) return;
  for (const CPDAnnotID& id : imported.mapped())
    if (CPDAnnot* annot = id.getCPDAnnot()) guarded([&] { AssumeAuthorshipSingle(annot); });
}
