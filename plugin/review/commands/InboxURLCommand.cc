// The links "havrela:Inbox?KEY=URL", whose URLs are escaped.
#include <map>
#include <utility>

#include "host/api/Notifications.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/commands/CHVURLCommands.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/review-commands.h"
#include "resources/strings/tracker.h"

namespace {

CResourceManager& resources() { return *CResourceManager::sm_instance; }
// An empty URL gives kNoResource without a lookup, so callers can pass the value of a missing key
// untested.
ResourceID known(const std::string& url) { return url.empty() ? kNoResource : resources().isResourceKnown(url, true); }

void tellOfBadAddress(const std::string& url) {
  CHSText message = miGetZString(IDS_INBOX_SUBSCRIBE_BAD_DATA);
  message.replace("{URL}", url);
  CAlert::Message({}, message, nullptr, kAlertWrong, true);
}

// Answers the server; empty, after a message, for what is no address of a feed.
std::string serverOfFeed(const std::string& url, const char* container) {
  miUrlParts parts;
  miCrackUrl(url, parts);
  const URLScheme scheme = parts.schemeType;
  // A host is required even with the file scheme, so a local path without one is refused.
  if (!parts.host.empty() && (scheme == URLScheme::kHTTP || scheme == URLScheme::kHTTPS || scheme == URLScheme::kFile))
    return std::string(parts.host);
  TrackerPanelShow(container, true);
  tellOfBadAddress(url);
  return "";
}

bool trusts(const std::string& url, const std::string& server) {
  constexpr const char* kKey = "SOAP:URLSubscribeWarning";
  constexpr int32_t kOK = 1;
  // A saved 0 means that no answer is stored. A stored 1 accepts and a stored 2 refuses, both
  // without asking again, so the check box can make a refusal lasting too.
  if (const int32_t remembered = CAlert::GetSavedReturnValue(kKey)) return remembered == kOK;
  CHSText message = miGetZString(IDS_INBOX_SUBSCRIBE_URL_CONFIRMATION);
  message.replace("{SERVER}", server);
  message.replace("{URL}", url);
  CAlert alert;
  alert.setMessage(message);
  alert.setIcon(kAlertCaution);
  alert.setButton(kOK);
  alert.setButton(2);
  alert.setCheckBox(false);
  const int32_t answer = alert.execute({});
  if (alert.getCheckBox()) CAlert::SetSavedReturnValue(kKey, answer);
  return answer == kOK;
}

void subscribe(const std::string& url, const char* container) {
  TrackerPanelShow(container, true);
  const std::string server = serverOfFeed(url, container);
  if (server.empty()) return;
  // A feed known already is requested again without a question, a new one is taken only after
  // consent. In both cases it is then added below the tracker's root.
  if (const ResourceID feed = known(url); feed != kNoResource)
    resources().requestResource(feed, false);
  else if (!trusts(url, server))
    return;
  resources().addResource(resources().getRootResourceID(kTrackerRootURN), url, CResource::kRequest, 0);
}

// A feed can be read only while it is in use, and a new one only when the Synchronizer has fetched it. Until then it
// hangs below the root of temporary resources.
class Conversions : public CResourceManager::Observer {
 public:
  void add(const std::string& url) {
    const ResourceID feed = resources().addResource(root(), url, CResource::kRequest, 0);
    // A second request for a waiting feed stops here, so addReference is called once for each
    // entry in waiting_ and release balances it.
    if (feed == kNoResource || waiting_.contains(feed)) return;
    resources().addReference(feed);
    // Listening starts with the first waiting feed and ends with the last one, so emptiness must
    // be tested before the map is filled.
    if (waiting_.empty()) listen(true);
    waiting_[feed] = url;
    // The feed may have been tried before, and then no update need follow; without this call it
    // could wait on.
    convertIfTried(feed);
  }

 private:
  static ResourceID root() { return resources().getRootResourceID("urn://" MARQEL_NAMESPACE_HOST "/Tracker/Temp"); }

  // Drops the feeds that still wait, or the Synchronizer would go on fetching them for ever.
  static void WillQuit(void* conversions) {
    auto& self = *static_cast<Conversions*>(conversions);
    // Stops the observer first and empties the map before releasing, so an update set off by a
    // release finds nothing to convert.
    self.listen(false);
    for (const auto& [feed, url] : std::exchange(self.waiting_, {})) release(feed);
  }

  static void release(ResourceID feed) {
    // Undoes both steps of add: the reference and the place below the temporary root.
    resources().removeReference(feed);
    resources().removeDependency(root(), feed);
  }

  void listen(bool start) {
    if (start) {
      resources().observers().add(this);
      Notifications::applicationWillQuit.listen(gExtensionID, &WillQuit, this);
    } else {
      resources().observers().remove(this);
      Notifications::applicationWillQuit.stopListening(gExtensionID, &WillQuit, this);
    }
  }

  void didUpdateResource(ResourceID id, int32_t, CResource::State) override { convertIfTried(id); }

  void convertIfTried(ResourceID feed) {
    // Updates may concern other resources too, hence the test against waiting_.
    if (!waiting_.contains(feed) || resources().getStatusCode(feed) == ResourceStatus::kNotTried) return;
    // Taken out before the conversion, so that an update arriving during it cannot convert the
    // feed twice.
    const std::string url = waiting_.extract(feed).mapped();
    if (waiting_.empty()) listen(false);
    // Read before release, which may drop the resource along with its type.
    const bool isFeed = resources().getResourceType(feed) != CResource::kNone;
    // guarded keeps an exception from skipping the release below.
    guarded([&] { CRSSFeedUIManager::sm_instance->getDefaultFeedUI()->convertToPDF(url, -1); });
    release(feed);
    if (!isFeed) tellOfBadAddress(url);
  }

  std::map<ResourceID, std::string> waiting_;
} gConversions;

void convert(const std::string& url) {
  if (!serverOfFeed(url, nullptr).empty()) gConversions.add(url);
}

// The links between a review and its offline copy name no container, and mean that of the reviews.
const char* usualContainerOf(const std::string& selection) {
  return selection.starts_with(MARQEL_REVIEW_CONTAINER_URN) ? MARQEL_REVIEW_CONTAINER_URN : kTrackerRootURN;
}

void unsubscribe(const std::string& url, const char* container) {
  TrackerPanelShow(container, true);
  const CEStr title = CRSSFeedUIManager::sm_instance->getDefaultFeedUI()->getTitle(url);
  // known is asked after onRemove has returned, so a feed that has gone in the meantime is left
  // alone.
  if (CRSSFeedUI::onRemove(title) && known(url) != kNoResource)
    resources().removeDependency(resources().getRootResourceID(kTrackerRootURN), known(url));
}

}  // namespace

bool RunInboxURLCommand(HSCabinet parameters) {
  // Leaves before any key is read, so nothing is changed in this case.
  if (!resources().isSynchronizerNeeded()) return false;
  // Values arrive escaped: %3A becomes a colon and %2F a slash before the URL is compared or
  // stored. Keys that come out empty are skipped below.
  const auto valueOf = [&](const char* key) { return PercentDecodeURL(HSCabString(parameters, key)); };
  const std::string named = valueOf("container"), selection = valueOf("selectFeed");
  // Points into named or at a constant, so named must stay alive and unchanged until the last use.
  const char* const container = named.empty() ? usualContainerOf(selection) : named.c_str();
  if (const std::string url = valueOf("addFeed"); !url.empty()) subscribe(url, container);
  if (const ResourceID feed = known(valueOf("updateFeed")); feed != kNoResource)
    resources().requestResource(feed, false);
  if (const std::string url = valueOf("convert"); !url.empty()) convert(url);
  if (const std::string url = valueOf("removeFeed"); known(url) != kNoResource) unsubscribe(url, container);
  TrackerPanelShow(container, true);
  if (!selection.empty()) TrackerPanelSelect(container, selection.c_str(), nullptr);
  return true;
}
