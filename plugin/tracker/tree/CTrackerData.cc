/*
 * Holds what the rows of the tracker's tree have in common, and the rows for groups, feeds and the
 * count of remaining items. A row owns its children and has a plain pointer back to its parent.
 * Unread counts are summed from the children upwards and cached in each row, so a change has to be
 * announced with recountUnread, which clears the caches up to the root. Rows listen for updates
 * only between attach and detach.
 */
#include "plugin/tracker/tree/CTrackerData.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/pages/FeedRecords.h"
#include "plugin/tracker/tree/TrackerTree.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/tracker.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

CResourceManager& resources() { return *CResourceManager::sm_instance; }

HVIconBundle folderIcon() { return miGetIconBundle6FromName("C_Folder_Md_N.png"); }

}  // namespace

bool hasInboxFlag(const CAgg& record, const char* name) { return InboxElement(record, name).toHSBool(); }

CEStr driverNamedBy(ResourceID feed, int32_t item) {
  constexpr int32_t kLongestKey = 2000;  // every row keeps a copy of its feed's
  const CEStr key = resources().getDriverResource(feed, item);
  // Too long a key is treated like none, and the caller then goes on without a driver of its own,
  // or with the feed's in the case of an article.
  if (key.charLen() > kLongestKey) return "";
  // A driver below the tracker's own root is accepted only from a feed with a local address.
  return key.startsWith(kTrackerRootURN) && !isLocalURL(resources().getResourceURL(feed).utf8()) ? "" : key;
}

CTrackerData::CTrackerData(TrackerTree& tree, ResourceID id, CEStr feedURL, CEStr driverURL)
    : tree_(tree), id_(id), feedURL_(std::move(feedURL)), driverURL_(std::move(driverURL)) {}

std::shared_ptr<CRSSFeedUI> CTrackerData::getFeedUI() const {
  return CRSSFeedUIManager::sm_instance->getFeedUI(driverURL_);
}

ResourceID CTrackerData::getRootID() const { return tree_.root(); }
bool CTrackerData::isValid() const { return resources().isResourceKnown(id_); }

void CTrackerData::attach(HVTreeNode node) {
  node_ = node;
  addDependencies();
}

// The entry may outlive its parent, in the hands of a call that is under way.
void CTrackerData::detach() {
  // The node doubles as the sign that the listeners are registered. A second detach, or one for a
  // row that was never attached, therefore removes nothing.
  if (std::exchange(node_, nullptr)) removeDependencies();
  parent_ = nullptr;
}

// Does not touch cached counts: if the parent's has been taken already, it stays as it was until
// recountUnread.
CTrackerData& CTrackerData::append(Pointer child) {
  child->parent_ = this;
  return *children_.emplace_back(std::move(child));
}

CAgg::Vector CTrackerData::getNodeGroups() const {
  CAgg::Vector names;
  // Starts at the row itself if it is a group, otherwise at its parent, and stops at the first row
  // that is not one. An article in group "B" inside group "A" gives "B", "A", the innermost first.
  for (auto* data = getType() == kGroup ? this : parent_; data && data->getType() == kGroup; data = data->parent_)
    names.emplace_back(static_cast<const CGroupData*>(data)->name());
  return names;
}

// Counts only if the cache is empty, and fills it, so drawing a title again does not walk the
// subtree.
int32_t CTrackerData::countUnread() {
  if (!unread_) unread_ = countUnreadAnew();
  return *unread_;
}

int32_t CTrackerData::countUnreadAnew() {
  int32_t count = 0;
  for (const Pointer& child : children_) count += child->countUnread();
  return count;
}

void CTrackerData::recountUnread() {
  // Only this row and those above it can have changed. The caches of its siblings stay and are
  // used for the next sum.
  for (CTrackerData* data = this; data; data = data->parent_) data->unread_.reset();
}

Supplements::Names CTrackerData::getSupplements() const {
  // Passes the question up until a feed's row answers from its resource; without one, the result
  // is empty.
  return parent_ ? parent_->getSupplements() : Supplements::Names();
}

// --- A group -----------------------------------------------------------------------------------------------

HVIconBundle CGroupData::getIcon() const { return folderIcon(); }

HVMenu CGroupData::getContextMenu() {
  const auto ui = getFeedUI();
  ui->startContextMenu(getURL(), name_);
  return ui->getGroupMenu();
}

// --- The rest ----------------------------------------------------------------------------------------------

CEStr CRestData::getTitle() {
  // The text has a "%s" for the number, so with a count of 12 the title contains "12" in its
  // place.
  CHSText title = miGetZString(IDS_TRACKER_MORE_ITEMS);
  title.replace("%s", CHSText(std::to_string(count_)));
  return title.utf8();
}

// --- A feed ------------------------------------------------------------------------------------------------

CResourceData::CResourceData(TrackerTree& tree, ResourceID id, CEStr name)
    : CTrackerData(tree, id, resources().getResourceURL(id), driverNamedBy(id, -1)),
      iconURL_(resources().getIconResource(id, -1)),
      name_(std::move(name)) {}

// The list must match the one in removeDependencies, or the row would keep getting updates after
// it has left the tree.
void CResourceData::addDependencies() {
  for (const CEStr* url : {&iconURL_, &getDriverURL(), &getURL()}) tree().addUpdateListener(*url, *this);
}

void CResourceData::removeDependencies() {
  for (const CEStr* url : {&iconURL_, &getDriverURL(), &getURL()}) tree().removeUpdateListener(*url, *this);
}

int32_t CResourceData::countUnreadAnew() {
  // If the driver wants no unread marks, the result is 0 and the children are not asked.
  return getFeedUI()->shouldMarkUnread(getURL()) ? CTrackerData::countUnreadAnew() : 0;
}

CEStr CResourceData::getTitle() {
  const int32_t unread = countUnread();
  CEStr title = getName();
  // Three unread items turn "News" into "News (3)"; with none the name stands alone.
  if (unread > 0) title += " (" + std::to_string(unread) + ")";
  return title;
}

CEStr CResourceData::getName() const {
  // The given name serves only when the feed's own title is empty or blank. In all other cases,
  // also when no name was given, the driver supplies the title.
  const bool isNameless = !name_.isEmpty() && FeedRecord(getURL())[Title_K].toEStr().strip().isEmpty();
  return isNameless ? name_ : getFeedUI()->getTitle(getURL());
}

HVIconBundle CResourceData::getIcon() const {
  const HVIconBundle own = iconURL_.isEmpty() ? nullptr : resources().getIcon(iconURL_);
  return own ? own : miGetIconBundle6FromName("A_RevTrackerServer_Sm_N.png");
}

bool CResourceData::onRemove() {
  // Uses the name without the unread count. Validity is tested after the first call, so a feed
  // that has gone by then is not passed to the driver, and the result is false.
  if (!CRSSFeedUI::onRemove(getName()) || !isValid()) return false;
  getFeedUI()->didDelete(getRootID(), getURL());
  return true;
}

HVMenu CResourceData::getContextMenu() {
  const auto ui = getFeedUI();
  ui->startContextMenu(getURL(), -1);
  return ui->getFeedMenu();
}

Supplements::Names CResourceData::getSupplements() const { return resources().getResourceSupplements(getID()); }

HVIconBundle CAggregatedResourceData::getIcon() const { return folderIcon(); }
