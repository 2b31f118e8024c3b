// The links "havrela:Inbox?KEY=URL", whose URLs are escaped.
#include "plugin/core/miHVAlert.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/commands/CHVURLCommands.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/panel/TrackerPanel.h"

namespace {

CResourceManager& resources() { return *CResourceManager::sm_instance; }
ResourceID known(const std::string& url) { return url.empty() ? kNoResource : resources().isResourceKnown(url, true); }

// Empty, after a message, for what is no address of a feed.
std::string serverOfFeed(const std::string& url, const char* container) {
  miUrlParts parts;
  miCrackUrl(url, parts);
  const URLScheme scheme = parts.schemeType;
  if (!parts.host.empty() && (scheme == URLScheme::kHTTP || scheme == URLScheme::kHTTPS || scheme == URLScheme::kFile))
    return std::string(parts.host);
  TrackerPanelShow(container, true);
  CHSText message = miGetZString(IDS_INBOX_SUBSCRIBE_BAD_DATA);
  message.replace("{URL}", url);
  miHVAlert({}, kAlertWrong, kAlertOK, message);
  return "";
}

bool trusts(const std::string& url, const std::string& server) {
  constexpr const char* kKey = "SOAP:URLSubscribeWarning";
  constexpr int32_t kOK = 1;
  if (const int32_t remembered = HavrView::alertAnswer(kKey)) return remembered == kOK;
  CHSText message = miGetZString(IDS_INBOX_SUBSCRIBE_URL_CONFIRMATION);
  message.replace("{SERVER}", server);
  message.replace("{URL}", url);
  HVAlert alert{.icon = kAlertCaution, .message = message.get(), .checkBoxShown = true, .kind = kAlertOKCancel};
  const int32_t answer = HavrView::showAlert(&alert);
  if (alert.checkBox) HavrView::storeAlertAnswer(kKey, answer);
  return answer == kOK;
}

void subscribe(const std::string& url, const char* container) {
  TrackerPanelShow(container, true);
  const std::string server = serverOfFeed(url, container);
  if (server.empty()) return;
  if (const ResourceID feed = known(url); feed != kNoResource)
    resources().requestResource(feed, false);
  else if (!trusts(url, server))
    return;
  resources().addResource(resources().getRootResourceID(kTrackerRootURN), url, CResource::kRequest, 0);
}

void convert(const std::string& url) {
  if (serverOfFeed(url, nullptr).empty()) return;
  const ResourceID root = resources().getRootResourceID("urn://" MARQEL_NAMESPACE_HOST "/Tracker/Temp");
  if (root == kNoResource) return;
  const ResourceID added =
      known(url) == kNoResource ? resources().addResource(root, url, CResource::kRequest, 0) : kNoResource;
  guarded([&] { CRSSFeedUIManager::sm_instance->getDefaultFeedUI()->convertToPDF(url, -1); });
  if (added != kNoResource) resources().removeDependency(root, added);
}

void unsubscribe(const std::string& url, const char* container) {
  TrackerPanelShow(container, true);
  if (CRSSFeedUI::onRemove() && known(url) != kNoResource)
    resources().removeDependency(resources().getRootResourceID(kTrackerRootURN), known(url));
}

}  // namespace

bool RunInboxURLCommand(HSCabinet parameters) {
  if (!resources().isSynchronizerNeeded()) return false;
  const auto valueOf = [&](const char* key) { return PercentDecodeURL(HSCabString(parameters, key)); };
  const std::string named = valueOf("container");
  const char* const container = named.empty() ? kTrackerRootURN : named.c_str();
  if (const std::string url = valueOf("addFeed"); !url.empty()) subscribe(url, container);
  if (const ResourceID feed = known(valueOf("updateFeed")); feed != kNoResource)
    resources().requestResource(feed, false);
  if (const std::string url = valueOf("convert"); !url.empty()) convert(url);
  if (const std::string url = valueOf("removeFeed"); known(url) != kNoResource) unsubscribe(url, container);
  TrackerPanelShow(container, true);
  if (const std::string url = valueOf("selectFeed"); !url.empty()) TrackerPanelSelect(container, url.c_str(), nullptr);
  return true;
}
