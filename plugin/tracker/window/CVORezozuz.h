// The window of the Review Tracker: the tabs of its containers and their trees at the left; at the right the toolbar,
// the page that the selection's interface shows, and the row of its enclosure.
//
// There is one at most. It can be closed from inside any call that it makes, so its callers hold the shared pointer; a
// closed one does nothing.
#pragma once

#include <memory>
#include <vector>

#include "host/api/views/ViewWindows.h"
#include "plugin/tracker/pages/EnclosureRow.h"
#include "plugin/tracker/pages/TrackerFolder.h"
#include "plugin/tracker/tree/Enclosure.h"
#include "plugin/tracker/window/CHVContainer.h"
#include "plugin/ui/framework/views/StaticViews.h"

class CVORezozuz : public std::enable_shared_from_this<CVORezozuz> {
 public:
  static std::shared_ptr<CVORezozuz>& sm_instance;  // null while the window is closed

  // Makes the window, which does not show yet: register containers and sources, then activate it.
  static std::shared_ptr<CVORezozuz> CreateInboxPanel();
  static void DestroyInboxPanel();
  CVORezozuz();

  void registerContainer(const RSTrackerContainerParam& param);
  void registerSource(const RSTrackerSourceParam& param);
  void activate(const char* containerID);  // adds the subscriptions; null, or an unknown one, shows the first
  void ShowInboxWindow();

  void setContainer(const char* containerID);  // an unknown one changes nothing
  const CHVContainer* currentContainer() const { return current_; }
  void select(const CEStr& url);
  void showViews(CTrackerData* data);  // for the row that is being selected; null for a tree without rows

  HVWindow window() const { return window_; }
  std::string temporaryFolder() const { return folder_ ? folder_->path() : ""; }

 private:
  static void WindowEvent(int32_t kind, HVWindow window, void*);
  static void HVWinDidClose(HVWindow window);
  void makeLeftPane();
  void makeRightPane();
  void close(bool destroysWindow);
  void explainEmptyTree();
  CHVContainer* findContainer(const char* containerID) const;
  void switchTo(CHVContainer* container);
  std::optional<Enclosure> selectedEnclosure() const;

  HVWindow window_;
  std::optional<TrackerFolder> folder_;
  CHVSplitterView splitter_;
  CHVTabStripView tabStrip_;
  CHVFlipContainerView pageArea_;
  CHVToolBarView containerButtons_, driverButtons_;  // each row shows while it has any
  std::weak_ptr<CRSSFeedUI> ownerOfButtons_;
  CHVTableContainerView contextArea_, explanationArea_;
  CHVStaticTextView explanation_;
  std::optional<EnclosureRow> enclosureRow_;
  std::vector<std::unique_ptr<CHVContainer>> containers_;
  CHVContainer* current_ = nullptr;
};
