// What stands behind a row of the tracker's tree: a feed, a list of feeds, a group, or an article (CArticleData.h).
//
// It answers mostly by asking the interface that drives its feed, and keeps no record of the resource manager's: those
// die with each update. A driver may do anything inside a call, so whoever asks holds the shared pointer meanwhile.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "host/api/views/HVTreeView.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"

class TrackerTree;

// An element of the Inbox namespace in a channel or an item; false when it is missing.
bool hasInboxFlag(const CAgg& record, const char* name);
// The key that an item names, or the channel for -1. The drivers of reviews run commands, and are for no stranger's
// feed.
CEStr driverNamedBy(ResourceID feed, int32_t item);

class CTrackerData : public std::enable_shared_from_this<CTrackerData> {
 public:
  using Pointer = std::shared_ptr<CTrackerData>;
  enum Type : int32_t { kResource = 0, kArticle = 1, kGroup = 2, kAggregatedResource = 3, kRest = 4 };

  virtual ~CTrackerData() = default;

  virtual Type getType() const = 0;
  virtual const CEStr& getURL() const { return feedURL_; }
  const CEStr& getFeedURL() const { return feedURL_; }
  ResourceID getID() const { return id_; }  // of the feed
  const CEStr& getDriverURL() const { return driverURL_; }
  virtual std::shared_ptr<CRSSFeedUI> getFeedUI() const;
  bool isValid() const;
  // Two with the same identity stand for the same thing, in trees that were built at different times.
  virtual CEStr identity() const { return getURL(); }

  // --- Its place ---------------------------------------------------------------------------------------
  HVTreeNode node() const { return node_; }  // null while it is in no tree
  void attach(HVTreeNode node);
  void detach();
  CTrackerData* getParent() const { return parent_; }
  const CTrackerData& topmost() const { return parent_ ? parent_->topmost() : *this; }
  const std::vector<Pointer>& children() const { return children_; }
  CTrackerData& append(Pointer child);
  CAgg::Vector getNodeGroups() const;  // the names of the groups that it is or lies in, the innermost first

  // --- How it looks ------------------------------------------------------------------------------------
  virtual CEStr getTitle() = 0;
  virtual CEStr getToolTip() = 0;
  virtual HVIconBundle getIcon() const = 0;
  virtual bool isEmphasised() { return false; }
  virtual bool isRead() const { return true; }
  int32_t countUnread();
  void recountUnread();  // at the next request; those above it too

  // --- What the user does ------------------------------------------------------------------------------
  virtual bool canSelect() = 0;
  virtual void willSelect(bool isSelected) {}
  virtual void didSelect(bool isSelected) = 0;
  virtual void execute() = 0;
  virtual bool canRemove() = 0;
  virtual bool onRemove() = 0;
  virtual HVMenu getContextMenu() = 0;
  virtual void convertToPDF() {}
  // The supplements of the nearest feed at or above it.
  virtual Supplements::Names getSupplements() const;

 protected:
  CTrackerData(TrackerTree& tree, ResourceID id, CEStr feedURL, CEStr driverURL);

  virtual void addDependencies() {}
  virtual void removeDependencies() {}
  virtual int32_t countUnreadAnew();  // those of its children

  TrackerTree& tree() const { return tree_; }
  ResourceID getRootID() const;

 private:
  TrackerTree& tree_;
  const ResourceID id_;
  const CEStr feedURL_, driverURL_;
  HVTreeNode node_ = nullptr;
  CTrackerData* parent_ = nullptr;
  std::vector<Pointer> children_;
  std::optional<int32_t> unread_;
};

class CGroupData : public CTrackerData {
 public:
  CGroupData(TrackerTree& tree, ResourceID feed, CEStr feedURL, CEStr driverURL, CEStr name)
      : CTrackerData(tree, feed, std::move(feedURL), std::move(driverURL)), name_(std::move(name)) {}

  Type getType() const override { return kGroup; }
  CEStr identity() const override { return getURL() + "\n" + name_; }
  CEStr getTitle() override { return name_; }
  const CEStr& name() const { return name_; }
  CEStr getToolTip() override { return getFeedUI()->getTip(getURL(), name_); }
  HVIconBundle getIcon() const override;

  bool canSelect() override { return getFeedUI()->canSelect(getRootID(), getURL(), name_); }
  void didSelect(bool isSelected) override { getFeedUI()->didSelect(getRootID(), getURL(), name_, isSelected); }
  void execute() override { getFeedUI()->didDoubleClick(getURL(), name_); }
  bool canRemove() override { return getFeedUI()->canDelete(getRootID(), getURL(), name_); }
  bool onRemove() override { return getFeedUI()->didDelete(getRootID(), getURL(), name_); }
  HVMenu getContextMenu() override;

 private:
  const CEStr name_;
};

// The last row of a feed that has more items than the tree shows: it tells how many.
class CRestData : public CTrackerData {
 public:
  CRestData(TrackerTree& tree, ResourceID feed, CEStr feedURL, size_t count)
      : CTrackerData(tree, feed, std::move(feedURL), ""), count_(count) {}

  Type getType() const override { return kRest; }
  CEStr getTitle() override;
  CEStr getToolTip() override { return getTitle(); }
  HVIconBundle getIcon() const override { return nullptr; }

  bool canSelect() override { return false; }
  void didSelect(bool) override {}
  void execute() override {}
  bool canRemove() override { return false; }
  bool onRemove() override { return false; }
  HVMenu getContextMenu() override { return {}; }

 private:
  const size_t count_;
};

// A feed, also one that could not be loaded.
class CResourceData : public CTrackerData {
 public:
  // The name is for a feed that has none.
  CResourceData(TrackerTree& tree, ResourceID id, CEStr name = "");

  Type getType() const override { return kResource; }
  CEStr getTitle() override;  // with the number of unread items
  CEStr getName() const;
  CEStr getToolTip() override { return getFeedUI()->getTip(getURL()); }
  HVIconBundle getIcon() const override;
  bool isEmphasised() override { return countUnread() > 0; }

  bool canSelect() override { return getFeedUI()->canSelect(getRootID(), getURL()); }
  void willSelect(bool isSelected) override { getFeedUI()->willSelect(getRootID(), getURL(), isSelected); }
  void didSelect(bool isSelected) override { getFeedUI()->didSelect(getRootID(), getURL(), isSelected); }
  void execute() override { getFeedUI()->didDoubleClick(getURL()); }
  bool canRemove() override { return getFeedUI()->canDelete(getRootID(), getURL()); }
  bool onRemove() override;  // asks first
  HVMenu getContextMenu() override;
  void convertToPDF() override { getFeedUI()->convertToPDF(getURL(), -1); }
  Supplements::Names getSupplements() const override;

 private:
  void addDependencies() override;
  void removeDependencies() override;
  int32_t countUnreadAnew() override;

  const CEStr iconURL_, name_;
};

// A list of feeds.
class CAggregatedResourceData : public CResourceData {
 public:
  using CResourceData::CResourceData;

  Type getType() const override { return kAggregatedResource; }
  CEStr getTitle() override { return getName(); }
  HVIconBundle getIcon() const override;
  bool isEmphasised() override { return false; }
  void convertToPDF() override {}
};
