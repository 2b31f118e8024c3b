/*
 * Implements the row of one feed item, which is known by two things: its index when the row was
 * made, and a fragment that stays the same when the feed grows. Display calls use the index, while
 * selecting and opening look up the fragment in the feed as it is now. Titles, menus and actions
 * come from the item's own driver or else from that of the feed. The row holds references to the
 * resources it shows, and listens for updates of their addresses while it is in the tree.
 */
#include "plugin/tracker/tree/CArticleData.h"

#include "host/api/viewer/Attachments.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/tree/TrackerTree.h"
#include "plugin/viewer/IconBundles.h"
#include "synchronizer/shared/CollabHashString.h"

namespace {

CResourceManager& resources() { return *CResourceManager::sm_instance; }

std::string fragmentOf(const CAgg& item) {
  const auto textOf = [&item](HSAtom key) { return item.has(key) ? item[key].toEStr().utf8() : ""; };
  const std::string guid = textOf(Guid_K);
  const size_t first = guid.find_first_not_of('#');
  // Outer "#" are cut off, inner ones stay: for "##a#b##" the first other character is at 2 and
  // the last at 4, which gives "a#b". A guid that is missing or made only of "#" falls through to
  // the hash.
  if (first != guid.npos) return guid.substr(first, guid.find_last_not_of('#') + 1 - first);
  return CollabHashString(textOf(Link_K) + "\n" + textOf(Title_K));
}

CEStr driverOf(ResourceID feed, int32_t index, const CEStr& feedDriverURL) {
  const CEStr own = driverNamedBy(feed, index);
  return own.isEmpty() ? feedDriverURL : own;
}

}  // namespace

std::vector<std::string> fragmentsOfItems(ResourceID feed) {
  std::vector<std::string> fragments;
  std::unordered_map<std::string, int> counts;
  const CResource* const resource = resources().findInDependencyCache(feed, false);
  if (!resource) return fragments;
  // Goes from the last item to the first. Three items with the guid "a" get "a", "a#1" and "a#2"
  // from the bottom up, and a fourth one added at the top becomes "a#3" without renaming the
  // others.
  for (const CAgg& item : resource->getItems() | std::views::reverse) {
    std::string& fragment = fragments.emplace_back(fragmentOf(item));
    if (const int twins = counts[fragment]++) fragment += "#" + std::to_string(twins);
  }
  // Back in feed order, so that a position in the result is the item's index, as presentIndex
  // needs.
  std::ranges::reverse(fragments);
  return fragments;
}

CArticleData::Reference::Reference(const CEStr& url) {
  if (url.isEmpty() || isLocalURL(url.utf8())) return;
  const CResource* const resource = resources().findInDependencyCache(url);
  if (resource) resources().addReference(id_ = resource->getID());
}

CArticleData::Reference::~Reference() {
  // Rows can outlive the resource manager, and then there is nothing left to release.
  if (id_ != kNoResource && CResourceManager::sm_instance) guarded([this] { resources().removeReference(id_); });
}

// The references are declared after the addresses they are made from, and fields are initialised
// in the order of declaration, so that order has to stay. driver_ holds a resource only if the
// item's driver differs from the feed's.
CArticleData::CArticleData(TrackerTree& tree, ResourceID feed, const CEStr& feedURL, int32_t index,
                           const std::string& fragment, const CEStr& feedDriverURL)
    : CTrackerData(tree, feed, feedURL, driverOf(feed, index, feedDriverURL)),
      index_(index),
      url_(feedURL + "#" + fragment),
      subfeedURL_(resources().getArticleResource(feed, index)),
      iconURL_(resources().getIconResource(feed, index)),
      feedDriverURL_(feedDriverURL),
      isHighlighted_(hasInboxFlag(resources().getContents(feed, index), "highlight")),
      subfeed_(subfeedURL_),
      icon_(iconURL_),
      driver_(getDriverURL() == feedDriverURL ? CEStr() : getDriverURL()) {}

// Has to name the same addresses as removeDependencies, or a row taken out of the tree would stay
// a listener.
void CArticleData::addDependencies() {
  for (const CEStr* url : {&subfeedURL_, &iconURL_, &getDriverURL(), &feedDriverURL_})
    tree().addUpdateListener(*url, *this);
  tree().addArticle(*this);
}

void CArticleData::removeDependencies() {
  for (const CEStr* url : {&subfeedURL_, &iconURL_, &getDriverURL(), &feedDriverURL_})
    tree().removeUpdateListener(*url, *this);
  tree().removeArticle(*this);
}

// The choice is made on each call: as long as the item's own driver is not found, that of the feed
// answers.
std::shared_ptr<CRSSFeedUI> CArticleData::getFeedUI() const {
  auto own = CRSSFeedUIManager::sm_instance->findFeedUI(getDriverURL());
  return own ? own : CRSSFeedUIManager::sm_instance->getFeedUI(feedDriverURL_);
}

std::optional<Enclosure> CArticleData::enclosure() const {
  if (!isValid()) return std::nullopt;
  for (const ResourceID id : resources().getResourceEnclosures(getID(), index_))
    if (const Enclosure found(id); !found.getFilename().isEmpty()) return found;
  return std::nullopt;
}

// Tries the item's own icon, then the one for the file name of its enclosure, then a default that
// depends on the read state.
HVIconBundle CArticleData::getIcon() const {
  HVIconBundle icon = iconURL_.isEmpty() ? nullptr : resources().getIcon(iconURL_);
  if (const std::optional<Enclosure> file = icon ? std::nullopt : enclosure())
    icon = HavrViewUserInterface::iconOfFileName(CHSText(file->getFilename().utf16()).get(), false);
  return icon ? icon : miGetIconBundle6FromName(isRead() ? "C_NoIconAvail_Md_N.png" : "C_NoIconUnreadAvail_Md_N.png");
}

std::optional<int32_t> CArticleData::presentIndex() const {
  const std::vector<std::string> fragments = fragmentsOfItems(getID());
  // Cuts the feed's address and the "#" off the row's own address: with a feed address of 20
  // characters the fragment starts at position 20 + 1.
  const auto found = std::ranges::find(fragments, getURL().substr(getFeedURL().charLen() + 1).utf8());
  return found == fragments.end() ? std::nullopt : std::optional(int32_t(found - fragments.begin()));
}

// An item of a feed that is no longer known counts as read, as does one whose driver does not want
// unread marks.
bool CArticleData::isReadAt(int32_t index) const {
  return !isValid() || resources().isRead(getID(), index) || !getFeedUI()->shouldMarkUnread(getFeedURL());
}

bool CArticleData::isRead() const { return isReadAt(index_); }

// A row with children counts them and not itself; one without gives 1 or 0.
int32_t CArticleData::countUnreadAnew() { return children().empty() ? !isRead() : CTrackerData::countUnreadAnew(); }

void CArticleData::didSelect(bool isSelected) {
  // If two items have come in above, a row made with index 3 now stands for item 5, and that one
  // must be marked. If the item is gone, nothing happens. Deselecting passes on the old index.
  const std::optional<int32_t> index = isSelected ? presentIndex() : index_;
  if (!index) return;
  if (isSelected && !isReadAt(*index)) resources().setIsRead(getID(), *index, true);
  getFeedUI()->didSelect(getRootID(), getFeedURL(), *index, isSelected);
}

void CArticleData::execute() {
  if (const std::optional<int32_t> index = presentIndex()) getFeedUI()->didDoubleClick(getFeedURL(), *index);
}

HVMenu CArticleData::getContextMenu() {
  // Kept for both calls, since the menu has to come from the same driver object that was told
  // about the item, and getFeedUI may choose another one the next time.
  const auto ui = getFeedUI();
  ui->startContextMenu(getFeedURL(), index_);
  return ui->getItemMenu();
}
