/*
 * Keeps the feed interfaces by key and records which of them owns the shared context area.
 * FeedUIInit hooks up the runner for feed code and the taker for driver objects, and the taker
 * puts each new interface into the registry through addFeedUI. FeedUITerm undoes this before the
 * manager goes. The registry holds shared pointers but the context owner is a weak one, so a
 * replaced interface lives on just as long as a caller still holds it.
 */
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"

#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/FeedCode.h"
#include "plugin/sync/script/CRSSModule.h"
#include "plugin/tracker/interfaces/CJSRSSFeedUI.h"
#include "synchronizer/shared/FeedNames.h"

CRSSFeedUIManager* CRSSFeedUIManager::sm_instance = nullptr;

void FeedUIInit() {
  if (CRSSFeedUIManager::sm_instance) return;
  // The instance must exist before the hooks are set, because the taker uses it.
  CRSSFeedUIManager::sm_instance = new CRSSFeedUIManager;
  CResourceManager::sm_instance->feedCode().setRunner(&addJSFeedUI);
  SetFeedDriverTaker([](const CEStr& key, QSObject driver) {
    CRSSFeedUIManager::sm_instance->addFeedUI(key, createJSFeedUI(key, driver));
  });
}

void FeedUITerm() {
  if (!CRSSFeedUIManager::sm_instance) return;
  // The hooks go first, so that no new driver arrives while the views are released. The exchange
  // below clears sm_instance before the destructor runs.
  SetFeedDriverTaker(nullptr);
  if (CResourceManager::sm_instance) CResourceManager::sm_instance->feedCode().setRunner(nullptr);
  CRSSFeedUIManager::sm_instance->releaseViews();
  delete std::exchange(CRSSFeedUIManager::sm_instance, nullptr);
}

void CRSSFeedUIManager::addFeedUI(const CEStr& key, std::shared_ptr<CRSSFeedUI> ui) {
  // A new key gets an empty slot here, so a null `old` means an addition. Otherwise `old` keeps
  // the replaced interface alive through the calls below, even when its own script asked for the
  // replacement.
  const std::shared_ptr<CRSSFeedUI> old = std::exchange(registry_[key], std::move(ui));
  if (!old) return notifyDidAdd(key);
  if (contextOwner_.lock() == old) {
    contextOwner_.reset();
    old->willLoseContextFocus();
  }
  old->didReleaseViews();
  observers_.tell([&](CRSSFeedUIObserver& observer) { observer.didUpdateUI(key); });
}

void CRSSFeedUIManager::notifyDidAdd(const CEStr& key) {
  // The copied pointer keeps the interface alive if its didLoad replaces it.
  const std::shared_ptr<CRSSFeedUI> ui = findFeedUI(key);
  if (!ui) return;
  ui->didLoad();
  observers_.tell([&](CRSSFeedUIObserver& observer) { observer.didAddUI(key); });
}

std::shared_ptr<CRSSFeedUI> CRSSFeedUIManager::findFeedUI(const CEStr& key) const {
  const auto found = registry_.find(key);
  return found == registry_.end() ? nullptr : found->second;
}

std::shared_ptr<CRSSFeedUI> CRSSFeedUIManager::getFeedUI(const CEStr& key) {
  const std::shared_ptr<CRSSFeedUI> ui = findFeedUI(key);
  return ui ? ui : getDefaultFeedUI();
}

std::shared_ptr<CRSSFeedUI> CRSSFeedUIManager::getDefaultFeedUI() {
  if (!default_) default_ = std::make_shared<CRSSFeedUI>("urn://" MARQEL_NAMESPACE_HOST "/Tracker/DefaultUI");
  return default_;
}

std::vector<CEStr> CRSSFeedUIManager::getFeedUIs() const {
  std::vector<CEStr> keys;
  for (const auto& [key, ui] : registry_) keys.push_back(key);
  return keys;
}

void CRSSFeedUIManager::releaseViews() {
  contextOwner_.reset();
  // The loop runs over a copy, so a script that registers an interface meanwhile does not disturb
  // it.
  for (const auto& [key, ui] : std::map(registry_)) guarded([&ui = ui] { ui->didReleaseViews(); });
  if (default_) default_->didReleaseViews();
}

void CRSSFeedUIManager::setContextOwner(CRSSFeedUI& ui) {
  // The new owner is on record before the old one is told. An owner that shows its view again is
  // not told to hide it.
  const std::shared_ptr<CRSSFeedUI> old = std::exchange(contextOwner_, ui.weak_from_this()).lock();
  if (!old || old.get() == &ui) return;
  old->willLoseContextFocus();
  old->hideContextView();
}
