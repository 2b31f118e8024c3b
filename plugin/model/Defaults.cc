/*
 * Lays the stored changes over the built-in layers when loading, and stores only what differs from
 * the built-in ones when saving. The underline style does not touch the preferences here: it is
 * read and set through gCPDAnnotFactory, in a layer of its own.
 */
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

// A layer that holds what another has, too, keeps it: the other may change later.
HSCabinet changesIn(CAgg layers, CAgg builtIn) {
  // Gives the built-in side an empty layer wherever it has none, as for kOwnLayer, so that the
  // difference finds a map on both sides.
  for (const auto& [name, layer] : layers.toHSAtomMap()) builtIn[name].toHSAtomMap();
  layers.difference(std::move(builtIn), true);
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
  // The login name steps in only when neither the built-in nor the stored layers name an author.
  if (author.getType() == CAgg::kVoid) author = loginName();
  return layers;
}

void DefaultsSave(const CAgg& before, const CAgg& after) {
  const CAgg builtIn = DefaultsGetBuiltIn();
  HavrViewUserInterface::changeCabinetPreference(kSection, kKey, changesIn(before, builtIn), changesIn(after, builtIn));
}

HSAtom DefaultsGetUnderlineStyle() {
  const CAgg own = gCPDAnnotFactory->getDefaults(Core::atomFromText(kOwnLayer));
  // Any other value, and a missing one, counts as Underline.
  return own[UnderlineStyle_K].toHSAtom() == Squiggly_K ? Squiggly_K : Underline_K;
}

void DefaultsSetUnderlineStyle(HSAtom subtype) {
  gCPDAnnotFactory->setDefaults(Core::atomFromText(kOwnLayer), kNoAtom, CAgg::HSAtomMap{{UnderlineStyle_K, subtype}});
}
