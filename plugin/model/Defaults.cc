#include "plugin/model/Defaults.h"

#include "host/api/HavrView.h"
#include "host/api/StoredCabinets.h"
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

// What a layer would be if the person had changed nothing in it.
CAgg usualLayer(const CAgg& layers, const CAgg& builtIn, HSAtom name) {
  CAgg usual = CAgg::HSAtomMap();
  if (name != Annot_K) {
    usual.combine(layers[HSAtom(Annot_K)], false);
    const CEStr text = CAgg(name).toEStr();
    if (const int32_t colon = text.indexOf(u':'); colon >= 0)
      usual.combine(layers[CAgg(text.substr(0, colon)).toHSAtom()], false);
  }
  if (builtIn.has(name)) usual.combine(builtIn[name], false);
  return usual;
}

HSCabinet changesIn(CAgg layers, const CAgg& builtIn) {
  CAgg usual = CAgg::HSAtomMap();
  for (const auto& [name, layer] : layers.toHSAtomMap()) usual[name] = usualLayer(layers, builtIn, name);
  layers.difference(std::move(usual), true);
  return CAgg2HSCab(std::move(layers)).release();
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

void DefaultsSave(const CAgg& before, const CAgg& after) {
  const CAgg builtIn = DefaultsGetBuiltIn();
  HavrViewUserInterface::changeCabinetPreference(kSection, kKey, changesIn(before, builtIn), changesIn(after, builtIn));
}

HSAtom DefaultsGetUnderlineStyle() {
  const CAgg own = gCPDAnnotFactory->getDefaults(Core::atomFromText(kOwnLayer));
  return own[UnderlineStyle_K].toHSAtom() == Squiggly_K ? Squiggly_K : Underline_K;
}

void DefaultsSetUnderlineStyle(HSAtom subtype) {
  gCPDAnnotFactory->setDefaults(Core::atomFromText(kOwnLayer), kNoAtom, CAgg::HSAtomMap{{UnderlineStyle_K, subtype}});
}
