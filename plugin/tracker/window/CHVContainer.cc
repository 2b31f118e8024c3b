/*
 * Builds a tab and the page that belongs to it, with a tree of the resources below one root. A
 * click on the tab asks the tracker to switch, and the tracker then calls didAcquireSelection,
 * which shows the page and fills the tree.
 */
#include "plugin/tracker/window/CHVContainer.h"

#include "plugin/tracker/window/CVORezozuz.h"

CHVContainer::CHVContainer(CVORezozuz& tracker, HVView tabStrip, HVView pageArea, const RSTrackerContainerParam& param)
    : tracker_(tracker),
      id_(param.containerID ? param.containerID : ""),
      title_(param.title),
      tab_(HVGenericTabView::create(tabStrip, param.title, param.icon)),
      page_(HVTableContainerView::create(pageArea, 0, 0)) {
  // The tab shows its title only when it has no icon.
  tab_.ShowTitle(!param.icon);
  tab_.SetExecuteProc(&DidSelect, this);
  tab_.SetComputeProc(&IsMarked, this);
  page_.SetExpandAndPadHorizontally(true);
  page_.SetExpandAndPadVertically(true);
  tree_ = std::make_shared<TrackerTree>(page_.view(), CResourceManager::sm_instance->getRootResourceID(id_),
                                        [window = tracker.weak_from_this()](CTrackerData* data) {
                                          // The tree may outlive the window while a callback holds
                                          // it, so the window is only referred to weakly.
                                          if (const auto open = window.lock()) open->showViews(data);
                                        });
}

void CHVContainer::didAcquireSelection() {
  page_.Show(true);
  tree_->view().SetFocus(kFocusByProgram);
  tree_->acquire();
}

void CHVContainer::DidSelect(void* container) {
  const auto& self = *static_cast<CHVContainer*>(container);
  // The temporary shared pointer keeps the tracker alive until the switch is done.
  self.tracker_.shared_from_this()->setContainer(self.id_.c_str());
}

bool CHVContainer::IsMarked(void* container) {
  return static_cast<CHVContainer*>(container)->tracker_.currentContainer() == container;
}
