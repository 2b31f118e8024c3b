#include "plugin/tracker/tree/CArticleData.h"

#include "host/api/viewer/Attachments.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/tree/TrackerTree.h"
#include "plugin/viewer/IconBundles.h"

namespace {

CResourceManager& resources() { return *CResourceManager::sm_instance; }

CEStr fragmentOf(const CAgg& item, int32_t index) {
  const std::string guid = item.has(Guid_K) ? item[Guid_K].toEStr().utf8() : "";
  if (guid.empty()) return CEStr(index);
  const size_t first = guid.find_first_not_of('#');
  return first == guid.npos ? "" : guid.substr(first, guid.find_last_not_of('#') + 1 - first);
}

CEStr driverOf(ResourceID feed, int32_t index, const CEStr& feedDriverURL) {
  const CEStr own = driverNamedBy(feed, index);
  return own.isEmpty() ? feedDriverURL : own;
}

}  // namespace

CArticleData::Reference::Reference(const CEStr& url) {
  if (url.isEmpty() || isLocalURL(url.utf8())) return;
  const CResource* const resource = resources().findInDependencyCache(url);
  if (resource) resources().addReference(id_ = resource->getID());
}

CArticleData::Reference::~Reference() {
  if (id_ != kNoResource && CResourceManager::sm_instance) guarded([this] { resources().removeReference(id_); });
}

CArticleData::CArticleData(TrackerTree& tree, ResourceID feed, const CEStr& feedURL, int32_t index,
                           const CEStr& feedDriverURL)
    : CTrackerData(tree, feed, feedURL, driverOf(feed, index, feedDriverURL)),
      index_(index),
      url_(feedURL + "#" + fragmentOf(resources().getContents(feed, index), index)),
      subfeedURL_(resources().getArticleResource(feed, index)),
      iconURL_(resources().getIconResource(feed, index)),
      feedDriverURL_(feedDriverURL),
      isHighlighted_(hasInboxFlag(resources().getContents(feed, index), "highlight")),
      subfeed_(subfeedURL_),
      icon_(iconURL_),
      driver_(getDriverURL() == feedDriverURL ? CEStr() : getDriverURL()) {}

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

HVIconBundle CArticleData::getIcon() const {
  HVIconBundle icon = iconURL_.isEmpty() ? nullptr : resources().getIcon(iconURL_);
  if (const std::optional<Enclosure> file = icon ? std::nullopt : enclosure())
    icon = HavrViewUserInterface::iconOfFileName(CHSText(file->getFilename().utf16()).get(), false);
  return icon ? icon : miGetIconBundle6FromName(isRead() ? "C_NoIconAvail_Md_N.png" : "C_NoIconUnreadAvail_Md_N.png");
}

std::optional<int32_t> CArticleData::presentIndex() const {
  const auto isHere = [this](int32_t index) {
    return url_ == getFeedURL() + "#" + fragmentOf(resources().getContents(getID(), index), index);
  };
  if (isHere(index_)) return index_;
  const int32_t count = resources().countArticles(getID());
  for (int32_t index = 0; index < count; ++index)
    if (isHere(index)) return index;
  return std::nullopt;
}

bool CArticleData::isReadAt(int32_t index) const {
  return !isValid() || resources().isRead(getID(), index) || !getFeedUI()->shouldMarkUnread(getFeedURL());
}

bool CArticleData::isRead() const { return isReadAt(index_); }

int32_t CArticleData::countUnreadAnew() { return children().empty() ? !isRead() : CTrackerData::countUnreadAnew(); }

void CArticleData::didSelect(bool isSelected) {
  const std::optional<int32_t> index = isSelected ? presentIndex() : index_;
  if (!index) return;
  if (isSelected && !isReadAt(*index)) resources().setIsRead(getID(), *index, true);
  getFeedUI()->didSelect(getRootID(), getFeedURL(), *index, isSelected);
}

void CArticleData::execute() {
  if (const std::optional<int32_t> index = presentIndex()) getFeedUI()->didDoubleClick(getFeedURL(), *index);
}

HVMenu CArticleData::getContextMenu() {
  const auto ui = getFeedUI();
  ui->startContextMenu(getFeedURL(), index_);
  return ui->getItemMenu();
}
