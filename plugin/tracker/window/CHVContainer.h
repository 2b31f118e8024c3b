// One tab of the Review Tracker with its page: the tree of the resources below one root.
#pragma once

#include <memory>
#include <string>

#include "host/api/SOAPTracker.h"
#include "plugin/tracker/tree/TrackerTree.h"
#include "plugin/ui/framework/views/ContainerViews.h"

class CVORezozuz;

class CHVContainer {
 public:
  CHVContainer(CVORezozuz& tracker, HVView tabStrip, HVView pageArea, const RSTrackerContainerParam& param);
  virtual ~CHVContainer() = default;

  const std::string& id() const { return id_; }
  const CHSText& title() const { return title_; }
  std::shared_ptr<TrackerTree> tree() const { return tree_; }

  void didAcquireSelection();                                    // it is the one that shows
  virtual bool showToolbar(HVToolbar toolbar) { return false; }  // true when it has put buttons there
  virtual void hideToolbar() {}

 private:
  static void DidSelect(void* container);
  static bool IsMarked(void* container);

  CVORezozuz& tracker_;
  const std::string id_;
  const CHSText title_;
  CHVGenericTabView tab_;
  CHVTableContainerView page_;
  std::shared_ptr<TrackerTree> tree_;
};
