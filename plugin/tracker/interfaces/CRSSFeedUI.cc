// The built-in interface but for its menus, which are in CRSSFeedUIMenus.cc.
#include "plugin/tracker/interfaces/CRSSFeedUI.h"

#include <ranges>

#include "host/api/HSExtra.h"
#include "host/api/viewer/HTML.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/interfaces/MenuCommands.h"
#include "plugin/tracker/interfaces/MergeSort.h"
#include "plugin/tracker/interfaces/ModalScope.h"
#include "plugin/tracker/pages/FeedLinks.h"
#include "plugin/tracker/pages/FeedPageView.h"
#include "plugin/tracker/pages/FeedPages.h"
#include "plugin/tracker/pages/FeedRecords.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/framework/CHVCursor.h"
#include "plugin/xml/EntityEncode.h"
#include "resources/strings/feed-interfaces.h"

namespace {

// These are UTF-16 units: besides the ASCII blanks they take in the no-break space, the
// typographic spaces from U+2000 to U+200A and the ideographic space.
bool isSpace(char16_t unit) {
  return unit == ' ' || (unit >= '\t' && unit <= '\r') || unit == 0xA0 || (unit >= 0x2000 && unit <= 0x200A) ||
         unit == 0x3000;
}

// Cuts the text at the first blank between the two lengths.
CEStr shorten(const CEStr& text, int32_t least, int32_t most) {
  if (text.charLen() <= least) return text;
  // With 45 and 55 and a text of 80 units, a blank at index 50 makes the cut there. Without a
  // blank from 45 to 54 it falls at 55, even inside a word.
  int32_t end = least;
  while (end < text.charLen() && end < most && !isSpace(text[end])) end++;
  return text.substr(0, end) + "...";
}

// The plain text, on one line.
CEStr stripTags(const CEStr& html) {
  const std::u16string units = html.utf16();
  // A '<' behind the last '>' opens no tag and is kept, so "1 < 2" comes out unchanged. The same
  // bound makes sure that the find below meets a '>'. With npos in `at`, the increment would wrap
  // to 0 and the loop would start again.
  const size_t lastTagEnd = units.rfind('>');
  std::u16string text;
  for (size_t at = 0; at < units.size(); at++) {
    if (units[at] == '<' && lastTagEnd != std::u16string::npos && at < lastTagEnd)
      at = units.find('>', at);
    else if (!isSpace(units[at]))
      text += units[at];
    else if (!text.empty() && text.back() != ' ')
      text += ' ';
  }
  return CEStr(text).strip();
}

// Every item is searched for each of them, so a stranger gets neither many nor long ones.
constexpr size_t kMostKeys = 20;
constexpr int32_t kLongestKey = 1000;

// A key that is no text, or is longer than kLongestKey, becomes empty. sortBy then keeps the plain
// order; groupingKeys drops such a key when it stands alone, but keeps its place in a list.
CEStr keyOf(const CAgg& element) {
  const CEStr* const text = element.getIf<CAgg::kEStr>();
  return text && text->charLen() <= kLongestKey ? *text : CEStr("");
}

std::vector<CEStr> groupingKeys(const CAgg& channel) {
  // The feed may give one key as the text of groupBy itself, or one or several in "grouping"
  // beneath it. The order of a list is the order of nesting, outermost first.
  const CAgg& rule = InboxElement(channel, "groupBy");
  const CAgg& grouping = rule.getType() == CAgg::kEStr ? rule : InboxChild(rule, "grouping");
  std::vector<CEStr> keys;
  if (const CAgg::Vector* several = grouping.getIf<CAgg::kVector>())
    for (const CAgg& key : *several | std::views::take(kMostKeys)) keys.push_back(keyOf(key));
  else if (const CEStr one = keyOf(grouping); !one.isEmpty())
    keys.push_back(one);
  return keys;
}

// The item's own field wins over one of the same name under Extension_K. groupBy takes a void
// answer for a missing value.
const CAgg& valueOf(const CAgg& item, const CEStr& key) { return item.has(key) ? item[key] : item[Extension_K][key]; }

// Many feeds escape their titles once more than they should. In those of the program they are other people's words.
CEStr readable(const CEStr& url, const CEStr& text) {
  return SourceOfFeed(url.utf8()) == LinkSource::program ? text : DecodeReferences(text);
}

// With item -1 this is the link of the feed itself. canDoubleClick and openLink both read it here
// and pass the same source along, so the check and the opening judge the same address.
std::string linkOf(const CEStr& url, int32_t item) { return FeedRecord(url, item)[Link_K].toEStr().strip().utf8(); }

}  // namespace

CRSSFeedUI::CRSSFeedUI(CEStr key)
    : key_(std::move(key)), page_(std::make_unique<FeedPageView>()), menuCommands_(std::make_unique<MenuCommands>()) {}

// Defined here because the header merely declares FeedPageView and MenuCommands, and the unique
// pointers need the whole types to delete them.
CRSSFeedUI::~CRSSFeedUI() = default;

// --- Selecting, removing, opening ------------------------------------------------------------------

void CRSSFeedUI::didSelect(ResourceID root, const CEStr& url, bool isSelected) { select(root, {url}, isSelected); }

void CRSSFeedUI::didSelect(ResourceID root, const CEStr& url, int32_t item, bool isSelected) {
  select(root, {url, item}, isSelected);
}

void CRSSFeedUI::didSelect(ResourceID root, const CEStr& url, const CEStr& group, bool isSelected) {
  select(root, {url, -1, group}, isSelected);
}

// noteSelection comes first because showPageOf asks canDelete with the lastRoot_ that it sets. A
// group comes with item -1, so the page shown is that of its feed. A deselection leaves the page
// as it stands.
void CRSSFeedUI::select(ResourceID root, const Place& place, bool isSelected) {
  noteSelection(root, place, isSelected);
  if (!isSelected) return;
  showPageOf(place);
  setContextView();
}

// This also keeps an open menu aimed at its row. If the menu is about item 3 and item 5 of the
// same feed is then selected, context_ moves to 5. If the feed itself is selected, context_ is
// emptied and getContextResourceID answers kNoResource. A deselection leaves lastRoot_ alone, as
// the feed menu still needs it.
void CRSSFeedUI::noteSelection(ResourceID root, const Place& place, bool isSelected) {
  selection_ = isSelected ? place : Place();
  if (!isSelected) return;
  lastRoot_ = root;
  // An item's menu may be open while news of the feed move its row, which is then selected anew. If the item has gone,
  // the feed is selected, and not meant.
  if (context_.item != -1 && place.url == context_.url) context_ = place.item != -1 ? place : Place();
}

bool CRSSFeedUI::canDelete(ResourceID root, const CEStr& url) {
  const CResource* const feed = CResourceManager::sm_instance->findInDependencyCache(url);
  return feed && CResourceManager::sm_instance->hasDependency(root, feed->getID(), true);
}

// Nothing is asked or checked here: the feed menu offers the command after canDelete, and calls
// onRemove before this.
bool CRSSFeedUI::didDelete(ResourceID root, const CEStr& url) {
  CResourceManager& resources = *CResourceManager::sm_instance;
  resources.removeDependency(root, resources.isResourceKnown(url, true));
  return true;
}

bool CRSSFeedUI::onRemove(const CEStr& title) {
  const ModalScope modal;
  return miHVAlertCode({}, kAlertQuestion, kAlertOKCancel, IDS_INBOX_REMOVE_CONF, CHSText(title.utf16()), false) ==
         HVAnswer::ok;
}

bool CRSSFeedUI::canDoubleClick(const CEStr& url, int32_t item) {
  return MayFollowLink(linkOf(url, item), SourceOfFeed(url.utf8()));
}

void CRSSFeedUI::didDoubleClick(const CEStr& url) { openLink(url, -1); }
void CRSSFeedUI::didDoubleClick(const CEStr& url, int32_t item) { openLink(url, item); }
void CRSSFeedUI::openLink(const CEStr& url, int32_t item) { FollowLink(linkOf(url, item), SourceOfFeed(url.utf8())); }

// --- Texts -----------------------------------------------------------------------------------------

CEStr CRSSFeedUI::getTitle(const CEStr& url) {
  const CEStr title = readable(url, FeedRecord(url)[Title_K].toEStr());
  return title.isEmpty() ? shorten(URLWithoutLogin(url.utf8()), 45, 55) : title;
}

CEStr CRSSFeedUI::getTitle(const CEStr& url, int32_t item) {
  const CAgg& record = FeedRecord(url, item);
  // The first text that is not empty wins. A blank title gives way to the description without its
  // tags, and if that is empty too, the link stands in.
  for (const CEStr& title : {record[Title_K].toEStr().strip(), stripTags(record[Description_K].toEStr())})
    if (!title.isEmpty()) return readable(url, title);
  return URLWithoutLogin(linkOf(url, item));
}

CEStr CRSSFeedUI::getTitle(const CEStr& url, const CEStr& group) {
  return FeedRecord(url).getType() == CAgg::kVoid ? CEStr(URLWithoutLogin(url.utf8())) : group;
}

CEStr CRSSFeedUI::getTip(const CEStr& url) {
  return IsFeedUnusable(url) ? CEStr(miGetZString(IDS_INBOX_ERROR_TIP)) : getTitle(url);
}

// --- Groups, order, marks --------------------------------------------------------------------------

bool CRSSFeedUI::shouldGroupBy(const CEStr& url) { return !groupingKeys(FeedRecord(url)).empty(); }

std::vector<CEStr> CRSSFeedUI::groupBy(const CEStr& url, int32_t item) {
  std::vector<CEStr> path;
  // A key for which the item has no value adds no level. With the keys "author" and "year", an
  // item that has a year alone gets a path of one group; with neither, the path is empty.
  for (const CEStr& key : groupingKeys(FeedRecord(url)))
    if (const CAgg& value = valueOf(FeedRecord(url, item), key); value.getType() != CAgg::kVoid)
      path.push_back(value.toEStr());
  return path;
}

std::vector<int32_t> CRSSFeedUI::sortBy(const CEStr& url) {
  const CAgg& channel = FeedRecord(url);
  const CEStr key = keyOf(InboxElement(channel, "sortBy"));
  const int32_t count = CountFeedItems(url);
  if (key.isEmpty()) return PlainOrder(count);
  // The values are read once, by index, so that the comparisons need no record. The answer holds
  // indexes; the items stay where they are.
  std::vector<CEStr> values;
  for (int32_t item = 0; item < count; item++) values.push_back(valueOf(channel[Items_K][item], key).toEStr());
  return MergeSort(count, [&](int32_t a, int32_t b) { return CEStrLessNumbersFirst()(values[a], values[b]); });
}

bool CRSSFeedUI::shouldFilter(const CEStr& url) { return CountFeedItems(url) == 0; }

bool CRSSFeedUI::shouldMarkUnread(const CEStr& url) {
  const CAgg& rule = InboxElement(FeedRecord(url), "markUnread");
  // A feed without this rule gets the marks. A rule that is present and false takes them away, and
  // with them the mark commands of both menus.
  return rule.getType() == CAgg::kVoid || rule.toHSBool();
}

// --- Views -----------------------------------------------------------------------------------------

bool CRSSFeedUI::showContextView(HVView parent) {
  // The page has to be created before setContextView makes it visible.
  page_->create(parent);
  setContextView();
  return true;
}

void CRSSFeedUI::setContextView() {
  // Ownership is taken first: the manager makes the previous owner hide its view, so that two
  // views do not show in the shared parent at once.
  CRSSFeedUIManager::sm_instance->setContextOwner(*this);
  page_->setVisible(true);
}

void CRSSFeedUI::hideContextView() { page_->setVisible(false); }

void CRSSFeedUI::clearContextView() {
  setContextView();
  page_->clear();
}

void CRSSFeedUI::showPageOf(const Place& place) {
  page_->showPageOf(place.url, place.item, supplements_.folder(), canDelete(lastRoot_, place.url));
}

void CRSSFeedUI::didReleaseViews() {
  page_->destroy();
  selection_ = {};
  supplements_ = {};  // their folder goes with the window
}

void CRSSFeedUI::setSupplementFolder(const std::string& folder) { supplements_.setFolder(folder); }
void CRSSFeedUI::setSupplements(const Supplements::Names& names) { supplements_.set(names); }

// --- PDF -------------------------------------------------------------------------------------------

bool CRSSFeedUI::canConvertToPDF() { return !IsFeedUnusable(selection_.url); }

CEStr CRSSFeedUI::getPDFRendition(const CEStr& url, int32_t item) {
  const CAgg& channel = FeedRecord(url);
  // Empty tells convertToPDF to stop without an alert, since no conversion was tried.
  return channel.getType() == CAgg::kVoid || IsFeedUnusable(url) ? "" : PrintablePage(url, channel, item);
}

void CRSSFeedUI::convertToPDF(const CEStr& url, int32_t item) {
  const std::string base = URLWithoutLogin(url.utf8());
  const CEStr html = getPDFRendition(url, item);
  if (html.isEmpty()) return;
  const CEStr name = item == -1 ? getTitle(url) : getTitle(url, item);
  // A slash would separate folders in a file's name: "Q1/Q2 report" becomes "Q1-Q2 report".
  const CHSText title = shorten(name, 45, 55).replace("/", "-").utf8();  // it is also offered as the file's name
  const HSCabinetOwner options(HSExtra::newCabinet());
  HSCabPutString(options.get(), "url", base);
  // The lambda ends the life of the busy cursor and the stream before the alert below opens. No
  // document, and a document that cannot be opened, both count as failure.
  const bool isOpened = [&] {
    const CHVCursor busy;
    const PDDoc document =
        PDModel::newDocumentFromStream(HostStream(StreamFromString(html)).get(), "text/html", options.get());
    return document && HavrView::openDocumentWithParameters(document, title.get(), nullptr);
  }();
  if (!isOpened) CAlert::Message({}, IDS_INBOX_NO_PDF, nullptr, kAlertWrong, true);
}
