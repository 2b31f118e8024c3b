// The built-in context menus. Their commands act on what the last startContextMenu named.
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"
#include "plugin/tracker/interfaces/MenuCommands.h"
#include "plugin/tracker/pages/FeedRecords.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/feed-interfaces.h"

namespace {

CResourceManager& resources() { return *CResourceManager::sm_instance; }

// The login is taken off so that it does not land on the clipboard.
void copyAddress(const CEStr& url) { HavrView::setClipboardText(CHSText(URLWithoutLogin(url.utf8())).get()); }

// Builds one menu and ties each item to a command of the interface. The commands live in the
// interface's MenuCommands, not here, so they outlast the builder, which is gone once the menu is
// returned.
class MenuBuilder {
 public:
  MenuBuilder(CRSSFeedUI& ui, MenuCommands& commands, const char* title, const char* name)
      : ui_(ui), commands_(commands), menu_(HavrView::newMenu(title, name, gExtensionID)) {
    // The commands of the interface's previous built-in menu are dropped before new ones are
    // attached.
    commands_.clear();
  }
  HVMenu release() { return menu_.release(); }

  using Condition = bool(CRSSFeedUI&);
  template <class Execute>
  void add(StrIDS title, const char* name, Execute execute, Condition* isEnabled = nullptr) {
    HVMenuItemReference item(
        HavrView::newMenuItemWithText(CHSText(miGetZString(title)).get(), name, nullptr, 0, 0, nullptr, gExtensionID));
    // The closures hold a plain reference to the interface, which does not keep it alive. The weak
    // pointer beside them is there so that an item does nothing once the interface is gone. The
    // condition is wrapped rather than evaluated, so it can follow a context that changes after
    // the menu was built; without one the item is enabled.
    commands_.attach(
        item.get(), ui_.weak_from_this(),
        {[&ui = ui_, execute] { execute(ui); }, [&ui = ui_, isEnabled] { return !isEnabled || isEnabled(ui); }});
    HFHVMenuAppend(menu_.get(), std::move(item));
  }
  void addSeparator() { HFHVMenuAddSeparator(menu_.get(), HavrView::kMenuEnd); }

 private:
  CRSSFeedUI& ui_;
  MenuCommands& commands_;
  HVMenuReference menu_;
};

bool hasLink(CRSSFeedUI& ui) { return ui.canDoubleClick(ui.getContextURL(), ui.getContextItem()); }
// Also false after noteSelection has emptied the context, since there is no resource then. That
// disables the commands for marking all and for PDF.
bool hasNoError(CRSSFeedUI& ui) {
  return ui.getContextResourceID() != kNoResource && !IsFeedUnusable(ui.getContextURL());
}

// The choice of overload matters: a derived interface overrides the one for feeds and the one for
// items separately.
void doOpenItem(CRSSFeedUI& ui) {
  ui.getContextItem() == -1 ? ui.didDoubleClick(ui.getContextURL())
                            : ui.didDoubleClick(ui.getContextURL(), ui.getContextItem());
}
void doRefresh(CRSSFeedUI& ui) { resources().requestResource(ui.getContextResourceID(), true); }
// Copies the link that the record names: with item -1 the feed's own, otherwise the item's. The
// address that the feed is subscribed under is copied by doCopySubscriptionURL.
void doCopyURL(CRSSFeedUI& ui) { copyAddress(FeedRecord(ui.getContextURL(), ui.getContextItem())[Link_K].toEStr()); }
void doCopySubscriptionURL(CRSSFeedUI& ui) { copyAddress(ui.getContextURL()); }
void doConvertToPDF(CRSSFeedUI& ui) { ui.convertToPDF(ui.getContextURL(), ui.getContextItem()); }

template <bool IsRead>
void doMarkAll(CRSSFeedUI& ui) {
  resources().setIsRead(ui.getContextResourceID(), IsRead);
}
template <bool IsRead>
void doMark(CRSSFeedUI& ui) {
  resources().setIsRead(ui.getContextResourceID(), ui.getContextItem(), IsRead);
}

void addConversion(MenuBuilder& menu) {
  menu.addSeparator();
  menu.add(IDS_RSS_CONVERT_TO_PDF, "RSSPanel::ConvertToPDF", &doConvertToPDF, &hasNoError);
}

}  // namespace

// Both overloads replace the whole context, so no item or group of an earlier menu is left over.
void CRSSFeedUI::startContextMenu(const CEStr& url, int32_t item) { context_ = {url, item}; }
void CRSSFeedUI::startContextMenu(const CEStr& url, const CEStr& group) { context_ = {url, -1, group}; }

ResourceID CRSSFeedUI::getContextResourceID() const {
  return context_.url.isEmpty() ? kNoResource : resources().isResourceKnown(context_.url, true);
}

HVMenu CRSSFeedUI::getFeedMenu() {
  const CEStr url = context_.url;
  // Feed and root are captured by value, so the removal hits the feed that the menu was opened
  // for, even if the context or the selection changes before the answer to onRemove. The other
  // commands read the context when they run.
  const auto doRemoveFeed = [url, root = lastRoot_](CRSSFeedUI& ui) {
    if (onRemove(ui.getTitle(url))) ui.didDelete(root, url);
  };
  MenuBuilder menu(*this, *menuCommands_, "FeedMenu", "RSSPanel::FeedMenu");
  // Without a link that may be followed, the feed menu leaves the entry out, while the item menu
  // shows it disabled.
  if (canDoubleClick(url)) {
    menu.add(IDS_RSS_OPEN_ITEM, "RSSPanel::OpenFeed", &doOpenItem);
    menu.addSeparator();
  }
  if (canDelete(lastRoot_, url)) menu.add(IDS_RSS_REMOVE_FEED, "RSSPanel::RemoveFeed", doRemoveFeed);
  menu.add(IDS_RSS_REFRESH_FEED, "RSSPanel::RefreshFeed", &doRefresh);
  menu.addSeparator();
  menu.add(IDS_RSS_COPY_FEED_URL, "RSSPanel::CopyURL", &doCopyURL, &hasLink);
  menu.add(IDS_RSS_COPY_SUBSCRIPTION_URL, "RSSPanel::CopySubscriptionURL", &doCopySubscriptionURL);
  if (shouldMarkUnread(url)) {
    menu.addSeparator();
    // Marking all as read is offered when something is unread; with a count of 0 just the opposite
    // command appears.
    if (resources().countUnread(getContextResourceID()) != 0)
      menu.add(IDS_RSS_MARK_ALL_AS_READ, "RSSPanel::MarkAllRead", &doMarkAll<true>, &hasNoError);
    menu.add(IDS_RSS_MARK_ALL_AS_UNREAD, "RSSPanel::MarkAllUnread", &doMarkAll<false>, &hasNoError);
  }
  // A list of feeds gets no PDF command, whatever canConvertToPDF says.
  const bool isList = resources().getResourceType(getContextResourceID()) == CResource::kOPML;
  if (!isList && canConvertToPDF()) addConversion(menu);
  return menu.release();
}

HVMenu CRSSFeedUI::getItemMenu() {
  MenuBuilder menu(*this, *menuCommands_, "ItemMenu", "RSSPanel::ItemMenu");
  // Without a record for the feed the answer is a menu with no items, not null.
  if (FeedRecord(context_.url).getType() == CAgg::kVoid) return menu.release();
  menu.add(IDS_RSS_OPEN_ITEM, "RSSPanel::OpenItem", &doOpenItem, &hasLink);
  menu.add(IDS_RSS_COPY_ARTICLE_URL, "RSSPanel::CopyArticleURL", &doCopyURL, &hasLink);
  if (shouldMarkUnread(context_.url)) {
    // One entry appears, for the opposite of the present state: a read item can be marked as
    // unread.
    if (resources().isRead(getContextResourceID(), context_.item))
      menu.add(IDS_RSS_ITEM_MARK_AS_UNREAD, "RSSPanel::Mark As Unread", &doMark<false>);
    else
      menu.add(IDS_RSS_ITEM_MARK_AS_READ, "RSSPanel::Mark As Read", &doMark<true>);
  }
  if (canConvertToPDF()) addConversion(menu);
  return menu.release();
}
