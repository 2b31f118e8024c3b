// Hears of every change of the stamp store, from its construction to its end.
//
// A change is announced once it is on disk. The events with "Will" come while the store still lists the old state;
// after StampWillBeDeleted and CategoryWillBeDeleted the stamps are gone, and nobody may point to them any more.
#pragma once

#include "plugin/core/ObserverList.h"
#include "plugin/core/text/CHSText.h"

class CStamp;

class CStampsObserver {
 public:
  CStampsObserver();
  virtual ~CStampsObserver();
  CStampsObserver(const CStampsObserver&) = delete;
  CStampsObserver& operator=(const CStampsObserver&) = delete;

  virtual void StampAdded(const CStamp& stamp) {}
  virtual void StampMarkedFavorite(const CStamp& stamp) {}
  virtual void StampUnMarkedFavorite(const CStamp& stamp) {}
  virtual void StampWillBeDeleted(const CStamp& stamp) {}
  virtual void StampWillBeRenamed(const CStamp& stamp, const CHSText& newDisplayName) {}
  virtual void StampWillBeRecategorized(const CStamp& stamp, const CHSText& newCategory) {}
  virtual void StampWasRecategorized(const CStamp& stamp) {}
  virtual void StampCompressed(const CStamp& stamp) {}
  virtual void StampAppearanceChanged(const CStamp& stamp) {}  // also when the identity that it shows has changed
  virtual void StampDefaultChanged(const CStamp& stamp) {}
  virtual void CategoryAdded(const CHSText& category) {}
  // When the new name is taken, the two categories become one.
  virtual void CategoryWillBeRenamed(const CHSText& oldName, const CHSText& newName) {}
  virtual void CategoryWillBeDeleted(const CHSText& category) {}
};

class CStampObserverNotifier : public ObserverList<CStampsObserver> {
 public:
  static CStampObserverNotifier& GetCStampObserverNotifier();

  template <class Event, class... Arguments>
  static void send(Event event, const Arguments&... arguments) {
    GetCStampObserverNotifier().tell([&](CStampsObserver& observer) { (observer.*event)(arguments...); });
  }
};
