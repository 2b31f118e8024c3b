/*
 * Leads from an offline copy back to its web address. The copy is saved and its record updated
 * before the address opens, because the online document takes the comments from that file.
 */
#include "plugin/collab/offline/ShowDiscussTDMDialog.h"

#include "host/api/HavrSupport.h"
#include "host/api/Pathlet.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/offline-copies.h"

bool ShowDiscussTDMDialog(HVDoc copy) {
  if (!HavrSupport::isTableValid(gPTHFT)) {
    CAlert::Message(copy, IDS_DISCUSS_NO_PATHLET, nullptr, kAlertCaution, true);
    return false;
  }
  CPDOfflineMgr& offline = *gCPDOfflineMgr;
  CPDDoc document = HavrView::modelDocumentOf(copy);
  const std::string url = offline.getUrlFromOfflineCopy(document);
  // The record of the online document would take that for its copy.
  if (url.empty() || offline.docIsRemote(document)) return true;

  if (document.getFlags() & kDocNeedsSave) document.save(kSaveFull);
  offline.modifyOfflineInfo(nullptr, document);
  // Kept whole, so that a failure restores each bit: 0x10 becomes 0x11 for the opening, and 0x10
  // again if that fails.
  const int32_t before = offline.getOfflineWarningState(document);
  offline.setOfflineWarningState(document, before | kOfflineWentBackOnline);  // what opens takes the comments over
  if (!Pathlet::openUrl(copy, url.c_str())) {
    offline.setOfflineWarningState(document, before);
    CAlert::Message(copy, IDS_DISCUSS_BAD_PATHLET, nullptr, kAlertCaution, true);
    return false;
  }
  // Reached only once the address has opened; after a failure the copy stays open.
  HavrViewUserInterface::closeDocumentDeferred(copy, true);
  return true;
}
