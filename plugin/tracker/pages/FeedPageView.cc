/*
 * Shows a feed's page in an HTML view and decides what a click in it may do. showPageOf() picks
 * the record, error or waiting page and remembers the feed's address and whether the page is an
 * error page. HandleLink() later judges each click by those two fields, so they must be set before
 * the page is loaded. setHTML() raises isLoading_ around the load, which tells the view's own
 * request from a click.
 */
#include "plugin/tracker/pages/FeedPageView.h"

#include "host/api/viewer/HTML.h"
#include "plugin/core/HostStream.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/pages/FeedPages.h"
#include "plugin/tracker/pages/FeedRecords.h"
#include "plugin/viewer/IconBundles.h"

namespace {

// Why the feed cannot be read; empty while there is still hope.
CEStr reasonOfFailure(const CResource& feed) {
  const int32_t status = feed.getStatus();
  if (status == ResourceStatus::kNotTried || ResourceStatus::isGood(status)) return feed.getErrorText();
  const CEStr words = MapHTTPError(status);
  const std::string number = std::to_string(status);
  // The number is added only where the words lack it, and not for statuses from kNoAnswer up.
  const bool isTold = status >= ResourceStatus::kNoAnswer || words.utf8().find(number) != std::string::npos;
  return isTold ? words : words + " (" + number + ")";
}

}  // namespace

HVView NewContextRoot(HVView parent) {
  const CHVTableContainerView root(HVTableContainerView::create(parent, 0, 0));
  root.SetNumColumns(1);
  root.SetExpandAndPadHorizontally(true);
  root.SetExpandAndPadVertically(true);
  root.SetHAlign(kAlignFill);
  root.SetVAlign(kAlignFill);
  return root.view();
}

void SetPageSources(HVView htmlView, const std::string& folder) {
  HVHTMLView::setSources(htmlView, folder.empty() ? nullptr : folder.c_str(),
                         [](const char* name) { return miGetIconBundle6FromName(name); });
}

void FeedPageView::create(HVView parent) {
  if (root_.view()) return;
  root_.SetHVBaseView(NewContextRoot(parent));
  html_.SetHVBaseView(HVHTMLView::create(root_.view()));
  html_.SetHandleHTMLLink(&HandleLink, this, true);
}

void FeedPageView::destroy() {
  guarded([this] { root_.DestroyView(); });
}

void FeedPageView::showPageOf(const CEStr& url, int32_t item, const std::string& supplementFolder, bool isRemovable) {
  if (!html_.view()) return;
  SetPageSources(html_.view(), supplementFolder);
  feedURL_ = url.utf8();
  isErrorPage_ = false;
  if (!IsFeedUnusable(url)) return setHTML(RecordPage(url, FeedRecord(url, item)));
  // The cache surely has the feed here, since IsFeedUnusable is true only for one that it finds.
  const CEStr reason = reasonOfFailure(*CResourceManager::sm_instance->findInDependencyCache(url));
  // No reason means that the feed may still come, so it gets the waiting page.
  isErrorPage_ = !reason.isEmpty();
  setHTML(isErrorPage_ ? ErrorPage(url, reason, isRemovable) : WaitingPage(url));
}

void FeedPageView::clear() { setHTML(kEmptyPage); }

void FeedPageView::setHTML(std::string html) {
  isLoading_ = true;
  guarded([&] { html_.GoToStream(HostStream(StreamFromData(std::move(html))).get()); });
  // Lowered here as well, in case the load made no request; otherwise the first click would pass
  // for the load.
  isLoading_ = false;
}

// The first request is the load itself. A command may end this view.
bool FeedPageView::HandleLink(const char* url, void* view) {
  auto& self = *static_cast<FeedPageView*>(view);
  if (std::exchange(self.isLoading_, false)) return false;
  const std::string link = url;
  // The error page is the program's own, but the feed may be a stranger's. So only the exact
  // removal link counts as the program's, and any other link keeps the standing of the feed.
  const bool isRemoval = self.isErrorPage_ && link == RemovalLink(self.feedURL_);
  FollowLink(link, isRemoval ? LinkSource::program : SourceOfFeed(self.feedURL_));
  return true;
}
