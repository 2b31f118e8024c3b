/*
 * Fills the toolbar of the tab for subscribed feeds and carries out its commands. A table lists
 * the buttons, and templates turn plain functions on a tree or a row into the callbacks that the
 * host expects, with the container as their data. Commands work on the tree's selection, except
 * Subscribe, which asks for an address, adds the feed below the tree's root and selects its row.
 * Buttons are made when the container is shown and destroyed when it is hidden.
 */
#include "plugin/tracker/window/CHVDefaultContainer.h"

#include "host/api/viewer/Prompts.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/CQSProxy.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/tracker.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

constexpr int16_t kLabelPriority = 1000;
constexpr int32_t kShowsLabel = 3;

CResourceManager& resources() { return *CResourceManager::sm_instance; }
CHSText textOf(StrIDS id) { return miGetZString(id); }

// --- Subscribing -------------------------------------------------------------------------------------------

bool isFeedAddress(const std::string& text) {
  miUrlParts parts;
  return miCrackUrl(text, parts) == kURLDone && parts.schemeType != URLScheme::kNone &&
         parts.schemeType != URLScheme::kUnknown && (!parts.host.empty() || parts.schemeType == URLScheme::kFile);
}

// What a person has typed or copied, as an address: "example.org/news", "feed://example.org/news", a file's path.
// Anything else stays as it is.
std::string completeAddress(std::string text) {
  if (text.starts_with("feed:")) text.erase(0, text.starts_with("feed://") ? 7 : 5);
  if (text.starts_with('/')) return CHSPathName::fromPlatformPath(text).urlPath();
  const size_t hostEnd = std::min(text.find_first_of(":/?#"), text.size()), dot = text.find('.');
  const bool isHost = dot > 0 && dot + 1 < hostEnd && text.find(' ') == std::string::npos;
  return isHost && text.find("://") == std::string::npos ? "http://" + text : text;
}

std::string proposedAddress() {
  CHSText text;
  // The host's proposal is used only if it is an address already; otherwise the prompt starts out
  // empty.
  return HavrView::proposedURL(text.get()) && isFeedAddress(text.utf8()) ? text.utf8() : "";
}

// Answers none for Cancel.
std::optional<std::string> askAddress(const std::string& proposal) {
  const CQS::Context context = QSHFT::applicationContext();
  const CQS::Val answer = context.globalObject()["app"]["response"](
      CQS::Val(textOf(IDS_INBOX_SUBSCRIBE), context), CQS::Val(textOf(IDS_INBOX_SUBSCRIBE_TITLE), context),
      CQS::Val(CHSText(proposal), context));
  // The prompt answers a string for OK, even an empty one, and something else for Cancel. So empty
  // text is not taken for Cancel: onSubscribe rejects it and asks again.
  if (answer.type() != kQSString) return std::nullopt;
  return CEStr(answer.text().get()).strip().utf8();
}

void subscribe(TrackerTree& tree, const std::string& url) {
  // This has to be asked before addResource, after which the URL would be known in any case.
  const bool isKnown = resources().isResourceKnown(url, true) != kNoResource;
  const ResourceID feed = resources().addResource(tree.root(), url, CResource::kRequest, 0);
  if (feed == kNoResource) return CAlert::Message({}, IDS_INBOX_SUBSCRIBE_FAILED, nullptr, kAlertWrong, true);
  if (isKnown) resources().requestResource(feed, false);
  // The row must be due for rebuilding before select, which applies the waiting updates and then
  // looks for it. The search uses the URL that the manager has for the feed, which may differ from
  // the one typed.
  tree.updatePanel(feed);
  tree.select(resources().getResourceURL(feed));
}

void onSubscribe(TrackerTree& tree) {
  // Each round offers the last text again, in its completed form, so that a mistake can be
  // corrected. The loop ends with Cancel or with the first address that is accepted.
  for (std::optional<std::string> url = proposedAddress(); (url = askAddress(*url));) {
    url = completeAddress(*url);
    // Text that is no feed address is still accepted when the manager knows it as a resource.
    if (isFeedAddress(*url) || (!url->empty() && resources().isResourceKnown(*url, true) != kNoResource))
      return subscribe(tree, *url);
    CHSText message = textOf(IDS_INBOX_SUBSCRIBE_BAD_DATA);
    message.replace("{URL}", *url);
    CAlert::Message({}, message, nullptr, kAlertWrong, true);
  }
}

// --- Commands for the selection ----------------------------------------------------------------------------

bool canRemove(CTrackerData& data) { return data.canRemove(); }
bool canRefresh(CTrackerData& data) {
  const bool isFeed = data.getType() == CTrackerData::kResource || data.getType() == CTrackerData::kAggregatedResource;
  return isFeed ? !data.getURL().startsWith("local://")
                : resources().getStatusCode(data.getID()) != ResourceStatus::kOK;
}
bool canConvertToPDF(CTrackerData& data) {
  const bool hasItems = data.getType() == CTrackerData::kResource || data.getType() == CTrackerData::kArticle;
  // The row's type is tested first, so the driver is asked only for feeds and items.
  return hasItems && data.getFeedUI()->canConvertToPDF();
}

void onRemove(TrackerTree& tree) { tree.onRemove(); }
void onNextUnread(TrackerTree& tree) { tree.goToNextUnread(); }

void onRefresh(TrackerTree& tree) {
  // The pointer is held in a local variable, so the data stay alive during the request even if the
  // selection changes.
  if (const TrackerTree::Data data = tree.selection()) resources().requestResource(data->getID(), true);
}

void onConvertToPDF(TrackerTree& tree) {
  if (const TrackerTree::Data data = tree.selection()) data->convertToPDF();
}

// --- The toolbar -------------------------------------------------------------------------------------------

template <void (*Command)(TrackerTree&)>
void run(void* container) {
  // tree() returns a shared pointer, and this temporary keeps the tree alive until the command
  // returns, even if the command closes the window.
  Command(*static_cast<CHVContainer*>(container)->tree());
}

template <bool (*Test)(CTrackerData&)>
bool holds(void* container) {
  const TrackerTree::Data data = static_cast<CHVContainer*>(container)->tree()->selection();
  // Without a selection the answer is false, which disables the button.
  return data && Test(*data);
}

bool hasUnread(void* container) { return static_cast<CHVContainer*>(container)->tree()->hasUnread(); }

// An entry of the toolbar. A null condition, as for Subscribe, means that the command does not
// depend on the selection or on unread items.
struct Button {
  const char* name;
  const char* icon = nullptr;  // none: a separator
  StrIDS label = {}, help = {};
  HavrView::ExecuteProcedure* execute = nullptr;
  HavrView::ConditionProcedure* enabled = nullptr;
};

// The buttons appear on the toolbar in this order.
constexpr Button kButtons[] = {
    {"Subscribe", "A_Add_Lg_N.png", IDS_RSS_SUBSCRIBE_BUTTON, IDS_RSS_SUBSCRIBE_BUTTON_HELP, &run<onSubscribe>},
    {"Remove", "A_Remove_Lg_N.png", IDS_RSS_REMOVE_BUTTON, IDS_RSS_REMOVE_BUTTON_HELP, &run<onRemove>,
     &holds<canRemove>},
    {"S0"},
    {"Sync", "A_SendReceive_Lg_N.png", IDS_RSS_REFRESH_BUTTON, IDS_RSS_REFRESH_BUTTON_HELP, &run<onRefresh>,
     &holds<canRefresh>},
    {"NextUnread", "A_Down_Lg_N.png", IDS_RSS_NEXT_UNREAD_BUTTON, IDS_RSS_NEXT_UNREAD_BUTTON_HELP, &run<onNextUnread>,
     &hasUnread},
    {"ConvertToPDF", "C_PDF_Lg_N.png", IDS_RSS_CONVERT_TO_PDF_BUTTON, IDS_RSS_CONVERT_TO_PDF_BUTTON_HELP,
     &run<onConvertToPDF>, &holds<canConvertToPDF>},
};

// The parameter is a CHVContainer pointer on purpose: the host hands it back as void*, and run,
// holds and hasUnread cast it to exactly that type.
HVToolButton newButton(const Button& wanted, CHVContainer* container) {
  const HSAtom name = CHSText(std::string("CHVDefaultContainer:") + wanted.name).getHSAtom();
  // Separators leave here, before the label, help and callbacks that they do not have.
  if (!wanted.icon) return HavrView::newButton(name, nullptr, 0, true);
  const HVToolButton button = HavrView::newButton(name, miGetIconBundle6FromName(wanted.icon), 1, false);
  HavrView::setButtonLabel(button, textOf(wanted.label).get(), kLabelPriority);
  HavrView::setButtonHelpText(button, miGetZString(wanted.help).c_str());
  HavrView::setButtonFlags(button, kShowsLabel);
  HavrView::setButtonExecute(button, wanted.execute, container);
  HavrView::setButtonEnabled(button, wanted.enabled, container);
  return button;
}

}  // namespace

CHVDefaultContainer::CHVDefaultContainer(CVORezozuz& tracker, HVView tabStrip, HVView pageArea)
    : CHVContainer(tracker, tabStrip, pageArea,
                   {.containerID = kTrackerRootURN,
                    .title = textOf(IDS_RSS_INBOX_PANEL_NAME).get(),
                    .icon = miGetIconBundle6FromName("A_SubscriptionsTracker_Lg_N.png")}) {}

bool CHVDefaultContainer::showToolbar(HVToolbar toolbar) {
  for (const Button& button : kButtons)
    HavrView::addButton(toolbar, buttons_.emplace_back(newButton(button, this)), false, nullptr);
  // True makes the tracker show the toolbar's view.
  return true;
}

void CHVDefaultContainer::hideToolbar() {
  // The list is emptied before the first button is destroyed, so a second call finds nothing to
  // destroy and the next showToolbar starts afresh.
  for (const HVToolButton button : std::exchange(buttons_, {})) HavrView::destroyButton(button);
}
