/*
 * Waits until uploaded documents are opened, then begins their review and calls the script that
 * invites. The first pending address starts the listening, and the last one to go ends it. An
 * opening is merely queued; a deferred call later compares the document's address with those
 * pending.
 */
#include "plugin/collab/instances/BrowserInvitations.h"

#include <algorithm>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Notifications.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/records/ReviewScripts.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/url/URLComparison.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"

namespace {

std::vector<std::string> gPending;  // while it has any, openings are listened to
std::vector<HVDoc> gOpened;         // wait for the idle time

void stopListening() { Notifications::documentDidOpen.stopListening(gExtensionID, &CollabHVDocDidOpen, nullptr); }

void inviteIfPending(HVDoc view) {
  // Brought into the form of the pending addresses, which are stored without login and
  // percent-encoded.
  std::string address = URLWithoutLogin(DocumentURL(HavrView::modelDocumentOf(view)));
  std::ranges::replace(address, '\\', '/');
  address = PercentEncodeURL(address);
  const auto found = std::ranges::find_if(
      gPending, [&](const std::string& url) { return miCompareUrl(url, address, kCompareAll) == kURLsMatch; });
  if (found == gPending.end()) return;
  // Taken off the list before the review begins, so one entry serves one opening.
  const std::string url = std::move(*found);
  gPending.erase(found);
  if (gPending.empty()) stopListening();
  gCHVCollabMgr->begin(view);
  CSharedCollabObserverDidOpenUploadedBBR(url);
  // Beginning the review may have closed the document.
  if (HavrView::documentIsLive(view))
    CallReviewScript(HavrView::modelDocumentOf(view), "CBBBRInvite", {PercentDecodeURL(url)});
}

void checkOpened(void*) {
  // The list is emptied before the work. A document that opens meanwhile finds it empty, and so
  // schedules a call of its own.
  for (HVDoc view : std::exchange(gOpened, {}))
    if (HavrView::documentIsLive(view)) guarded([&] { inviteIfPending(view); });
}

}  // namespace

void CollabAddURLToInviteList(std::string_view url) {
  if (url.empty()) return;
  // Listens once, with the first address; further ones find the list filled.
  if (gPending.empty()) Notifications::documentDidOpen.listen(gExtensionID, &CollabHVDocDidOpen, nullptr);
  gPending.push_back(URLWithoutLogin(url));
}

void RegisterDocForBBRInvite(const CHSText& url) { CollabAddURLToInviteList(PercentEncodeURL(url.utf8())); }

void CollabHVDocDidOpen(HVDoc document, int32_t, void*) {
  if (gPending.empty() || std::ranges::count(gOpened, document) > 0) return;
  // One deferred call serves all documents that are queued before it runs.
  if (gOpened.empty()) HavrViewUserInterface::callDeferred(&checkOpened, nullptr);
  gOpened.push_back(document);
}

void BrowserInvitationsTerm() {
  if (!gPending.empty()) stopListening();
  HavrViewUserInterface::cancelDeferredCall(&checkOpened, nullptr);
  gPending.clear();
  gOpened.clear();
}
