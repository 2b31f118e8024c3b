// The tree of one container of the Review Tracker: the resources below its root, for as long as it is acquired.
//
// News of the resource manager and of drivers may come at any time, also while a row is drawn or a driver runs. So they
// are only noted, and a deferred call rebuilds each resource once. TrackerTree.cc keeps the rows up to date,
// TrackerTreeInput.cc has the selection and what the host's view asks.
#pragma once

#include <functional>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/tree/CTrackerData.h"
#include "plugin/ui/framework/views/CHVTreeViewClass.h"

class CArticleData;

class TrackerTree : public std::enable_shared_from_this<TrackerTree>, CResourceManager::Observer, CRSSFeedUIObserver {
 public:
  using Data = CTrackerData::Pointer;
  // Shows the views for the row that is being selected; null when the tree has no rows.
  using ShowViews = std::function<void(CTrackerData* data)>;

  TrackerTree(HVView parent, ResourceID root, ShowViews showViews);
  ~TrackerTree() override;

  ResourceID root() const { return root_; }
  const CHVTreeViewClass& view() const { return view_; }

  // Whether GTK is drawing a row. Its window must not be destroyed then.
  static bool isDescribingRow();

  void acquire();  // builds the rows, and selects the first
  void release();
  void updatePanel(ResourceID id);  // has one of the top level rebuilt
  void applyUpdates();              // those that wait, now

  // --- The selection -----------------------------------------------------------------------------------
  Data selection() const { return selection_; }
  // A feed, or "feed#guid" for an item; the feed when it has no such item.
  void select(const CEStr& url);
  bool hasUnread() const;
  void goToNextUnread();  // from the selection on; after the last one it stays
  void onRemove();

  // --- For the rows ------------------------------------------------------------------------------------
  // The rows of these data are rebuilt when the feed interface of that key changes, or the resource of that URL, if it
  // stands at the top.
  void addUpdateListener(const CEStr& url, CTrackerData& data);
  void removeUpdateListener(const CEStr& url, CTrackerData& data);
  void addArticle(CArticleData& article);
  void removeArticle(CArticleData& article);

 private:
  struct Procedures;
  using ArticleKey = std::tuple<ResourceID, int32_t, CArticleData*>;

  void didAddResource(ResourceID id) override { didUpdateResource(id, 0, CResource::kSuspend); }
  void didUpdateResource(ResourceID id, int32_t status, CResource::State state) override;
  void didMarkRead(const CEStr& url, int32_t item, bool read) override;
  void willRemoveDependency(ResourceID parent, ResourceID child) override;
  void didAddUI(const CEStr& key) override { didUpdateUI(key); }
  void didRemoveUI(const CEStr& key) override { didUpdateUI(key); }
  void didUpdateUI(const CEStr& key) override;
  bool isOutdated(ResourceID id) const;
  void updateTopLevelAbove(ResourceID id);
  void recountUnread(ResourceID feed, int32_t first, int32_t last);
  static void PendingUpdates(void* tree);

  std::vector<ResourceID> savedOrder() const;  // and behind them those that are new
  void refresh(ResourceID id);
  void fill(HVTreeNode node, CTrackerData& data);
  void removeSelected(ResourceID id);
  void keepSomethingSelected();

  CTrackerData* dataOf(HVTreeNode node) const;
  CTrackerData* find(const CEStr& url) const;
  void setSelection(const Data& data, bool isSelected);
  void showAndSelect(HVTreeNode node);
  bool moveItem(const Data& source, const Data& target, HVTreeItemType place, bool isTest);
  void moveInSavedOrder(ResourceID source, ResourceID target, bool isBefore);

  const ResourceID root_;
  const ShowViews showViews_;
  CHVTreeViewClass view_;
  bool isAcquired_ = false, isRefreshing_ = false, isShownEmpty_ = false;

  std::map<ResourceID, Data> topLevel_;      // they own the rows below them
  std::map<ResourceID, uint64_t> versions_;  // of the contents that the rows were made of
  Data selection_;
  std::vector<ResourceID> pending_;
  std::unordered_map<CEStr, std::unordered_set<CTrackerData*>> listeners_;
  std::set<ArticleKey> articles_;
};
