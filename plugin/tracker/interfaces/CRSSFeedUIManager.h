// The registry of feed interfaces, by the key that feeds name as their driver.
//
//   CRSSFeedUIManager::sm_instance->getFeedUI(driverURL)->getTitle(url);
//
// A script may replace an interface at any time, also from inside it. Keep the key for later; who keeps the pointer
// for the length of a call or a menu keeps the old interface alive so long.
#pragma once

#include <map>
#include <memory>

#include "plugin/core/ObserverList.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"

// Called after the resource manager's start, and before its end.
void FeedUIInit();
void FeedUITerm();

class CRSSFeedUIObserver {
 public:
  virtual void didAddUI(const CEStr& key) = 0;
  virtual void didUpdateUI(const CEStr& key) = 0;
  virtual void didRemoveUI(const CEStr& key) = 0;

 protected:
  ~CRSSFeedUIObserver() = default;
};

class CRSSFeedUIManager {
 public:
  static CRSSFeedUIManager* sm_instance;  // null before the plug-in's start and after its end

  // An interface that replaces another gets no didLoad, and the other no willUnload.
  void addFeedUI(const CEStr& key, std::shared_ptr<CRSSFeedUI> ui);
  void notifyDidAdd(const CEStr& key);

  std::shared_ptr<CRSSFeedUI> findFeedUI(const CEStr& key) const;  // null when none is registered
  std::shared_ptr<CRSSFeedUI> getFeedUI(const CEStr& key);         // the default one then
  std::shared_ptr<CRSSFeedUI> getDefaultFeedUI();                  // which is not registered
  std::vector<CEStr> getFeedUIs() const;                           // the keys, in their order

  ObserverList<CRSSFeedUIObserver>& observers() { return observers_; }

  void releaseViews();  // didReleaseViews for every interface, the default one last
  void setContextOwner(CRSSFeedUI& ui);

 private:
  ObserverList<CRSSFeedUIObserver> observers_;
  std::map<CEStr, std::shared_ptr<CRSSFeedUI>, CEStrLessNumbersFirst> registry_;
  std::shared_ptr<CRSSFeedUI> default_;
  std::weak_ptr<CRSSFeedUI> contextOwner_;
};
