#include "plugin/model/Defaults.h"

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

constexpr char kSection[] = "Marqel";
constexpr char kKey[] = "Marqel";
constexpr char kOwnLayer[] = "Marqel";

CAgg loginName() {
  CHSText name;
  HavrView::identityText(kLoginName, name.get());
  return CEStr(name.get());
}

// From which a layer takes what it does not say itself.
HSAtom layerBelow(HSAtom layer) {
  const CEStr name = CAgg(layer).toEStr();
  const int32_t colon = name.indexOf(u':');
  return colon < 0 ? HSAtom(Annot_K) : CAgg(name.substr(0, colon)).toHSAtom();
}

}  // namespace

CAgg DefaultsLoad() {
  CAgg layers = DefaultsGetBuiltIn();
  if (const HSCabinetOwner stored{HavrView::cabinetPreference(kSection, kKey)})
    layers.combine(HSCabToCAggWithAtomMap(stored.get()), true);
  for (auto& [name, layer] : layers.toHSAtomMap())
    if (layer.has(richDefaults_K)) layer[richDefaults_K].toMap();  // stored ones come with atoms as keys

  CAgg& author = layers[Annot_K][author_K];
  if (author.getType() == CAgg::kVoid) author = loginName();
  return layers;
}

void DefaultsSave() {
  CAgg changed = gCPDAnnotFactory->getAllDefaults();
  const CAgg builtIn = DefaultsGetBuiltIn();
  CAgg unchanged = CAgg::HSAtomMap();
  for (const auto& [name, layer] : changed.toHSAtomMap()) {
    unchanged[name] = name == Annot_K ? CAgg(CAgg::HSAtomMap()) : gCPDAnnotFactory->getDefaults(layerBelow(name));
    if (builtIn.has(name)) unchanged[name].combine(builtIn[name], false);
  }
  changed.difference(std::move(unchanged), true);

  HSCabinetOwner cabinet = CAgg2HSCab(std::move(changed));
  HavrViewUserInterface::removePreference(kSection, kKey);
  if (HSExtra::countEntries(cabinet.get()) > 0)
    HavrViewUserInterface::setCabinetPreference(kSection, kKey, cabinet.release());
  HavrViewUserInterface::savePreferences(kSection);
}

HSAtom DefaultsGetUnderlineStyle() {
  const CAgg own = gCPDAnnotFactory->getDefaults(Core::atomFromText(kOwnLayer));
  return own[UnderlineStyle_K].toHSAtom() == Squiggly_K ? Squiggly_K : Underline_K;
}

void DefaultsSetUnderlineStyle(HSAtom subtype) {
  gCPDAnnotFactory->setDefaults(Core::atomFromText(kOwnLayer), kNoAtom, CAgg::HSAtomMap{{UnderlineStyle_K, subtype}});
}
