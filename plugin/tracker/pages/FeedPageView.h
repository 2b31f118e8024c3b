// The built-in context view: an HTML view that shows one page, and follows the links that may be followed.
#pragma once

#include <string>

#include "plugin/core/text/CEStr.h"
#include "plugin/tracker/pages/FeedLinks.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/framework/views/StaticViews.h"

// A new table in the parent whose children fill all the room that there is.
HVView NewContextRoot(HVView parent);
// Lets an HTML view use the supplements in the folder, and the plug-in's icons.
void SetPageSources(HVView htmlView, const std::string& folder);

class FeedPageView {
 public:
  ~FeedPageView() { destroy(); }

  void create(HVView parent);  // unless its views are there
  void destroy();
  void setVisible(bool on) { root_.Show(on); }

  // Shows the page of an item, or of the feed for -1. A feed that cannot be read has an error page, which may offer to
  // remove it.
  void showPageOf(const CEStr& url, int32_t item, const std::string& supplementFolder, bool isRemovable);
  void clear();

 private:
  static bool HandleLink(const char* url, void* view);
  void setHTML(std::string html);

  CHVTableContainerView root_;
  CHVHTMLView html_;
  std::string feedURL_;
  bool isErrorPage_ = false;
  bool isLoading_ = false;
};
