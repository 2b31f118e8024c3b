// The kinds of place where a browser-based review can keep its comments, with their settings over sessions.
#include "host/api/StoredCabinets.h"
#include "plugin/collab/manager/CollabMgrState.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CHVPrefMgr.h"

namespace {

constexpr const char *kSection = "Collab", *kDefaultKey = "Server", *kSettingsKey = "ServerSettings";

}  // namespace

void CHVCollabMgr::State::restoreAnnotStoreSettingsFromPrefs() {
  pendingDefault = CHVPrefMgr::getPref(kSection, kDefaultKey, kAtomEntry).toHSAtom();
  savedSettings = CHVPrefMgr::getPref(kSection, kSettingsKey, kCabinetEntry);
  savedSettings.toHSAtomMap();
}

namespace {

void storeSettings(HSAtom type, const CEStr& settings) {
  const CAgg changed = CAgg::HSAtomMap{{type, CHSText(URLWithoutLogin(settings.utf8()))}};
  HavrViewUserInterface::changeCabinetPreference(kSection, kSettingsKey, nullptr, CAgg2HSCab(changed).release());
}

}  // namespace

const CHVCollabMgr::State::StoreType& CHVCollabMgr::State::storeType(HSAtom name) const {
  static const StoreType kUnknown;
  const auto known = storeTypes.find(name);
  return known == storeTypes.end() ? kUnknown : known->second;
}

CEStr* CHVCollabMgr::addAnnotStore(HSAtom type, const CEStr& uiName, StoreFactory factory, bool hidden) {
  const auto [entry, isNew] =
      state_->storeTypes.try_emplace(type, State::StoreType{.factory = factory, .uiName = uiName, .isHidden = hidden});
  if (!isNew) return nullptr;
  if (type == state_->pendingDefault) state_->pendingDefault = state_->defaultStoreType = kNoAtom;
  if (state_->defaultStoreType == kNoAtom) state_->defaultStoreType = type;
  if (state_->savedSettings.has(type)) entry->second.settings = state_->savedSettings[type].toEStr();
  return &entry->second.settings;
}

std::unique_ptr<CAnnotStore> CHVCollabMgr::createAnnotStore(HSAtom type, PDDoc document, const CEStr& userName) const {
  const StoreFactory factory = state_->storeType(type).factory;
  return factory ? factory(type, document, userName) : nullptr;
}

std::vector<HSAtom> CHVCollabMgr::getAnnotStoreVector() const {
  std::vector<HSAtom> names;
  for (const auto& [name, type] : state_->storeTypes) names.push_back(name);
  return names;
}

HSAtom CHVCollabMgr::getDefaultAnnotStore() const { return state_->defaultStoreType; }

void CHVCollabMgr::setDefaultAnnotStore(HSAtom type) {
  if (!state_->storeTypes.contains(type)) return;
  state_->defaultStoreType = type;
  state_->pendingDefault = kNoAtom;
  gCHVPrefMgr->setPref(kSection, kDefaultKey, kAtomEntry, type);
  observers_.tell([](CHVCollabMgrObserver& observer) { observer.didChangeDefaultStore(); });
}

CEStr* CHVCollabMgr::getAnnotStore(HSAtom type) {
  const auto known = state_->storeTypes.find(type);
  return known == state_->storeTypes.end() ? nullptr : &known->second.settings;
}

void CHVCollabMgr::setAnnotStoreSettings(HSAtom type, const CEStr& settings) {
  CEStr* const present = getAnnotStore(type);
  if (!present) return;
  *present = settings;
  storeSettings(type, settings);
  observers_.tell([&](CHVCollabMgrObserver& observer) { observer.didChangeStoreSettings(type); });
}

CEStr CHVCollabMgr::getAnnotStoreUIName(HSAtom type) const { return state_->storeType(type).uiName; }

bool CHVCollabMgr::isAnnotStoreHidden(HSAtom type) const {
  return state_->storeType(type).isHidden && !HavrView::booleanPreference(kSection, "ShowHiddenStores", false);
}

bool CHVCollabMgr::getAnnotStoreFSBased(HSAtom type) const { return state_->storeType(type).isFSBased; }
bool CHVCollabMgr::getAnnotStoreNoSettings(HSAtom type) const { return state_->storeType(type).hasNoSettings; }
void CHVCollabMgr::setAnnotStoreFSBased(HSAtom type, bool isBased) { state_->storeTypes[type].isFSBased = isBased; }
void CHVCollabMgr::setAnnotStoreNoSettings(HSAtom type, bool hasNone) {
  state_->storeTypes[type].hasNoSettings = hasNone;
}
