/*
 * Ties registration to lifetime: the base constructor lists an observer with the one shared
 * notifier, made on first use, and the base destructor takes it off.
 */
#include "plugin/stamps/store/CStampsObserver.h"

CStampsObserver::CStampsObserver() { CStampObserverNotifier::GetCStampObserverNotifier().add(this); }

CStampsObserver::~CStampsObserver() { CStampObserverNotifier::GetCStampObserverNotifier().remove(this); }

CStampObserverNotifier& CStampObserverNotifier::GetCStampObserverNotifier() {
  static auto& notifier = *new CStampObserverNotifier;  // observers may outlive any static object
  return notifier;
}
