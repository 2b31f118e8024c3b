// What new comments start with. The stack holds whole sets of layers; the front one is current, the last one lasts.
#include <array>
#include <utility>

#include "plugin/core/HostExceptions.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/Defaults.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"

namespace {

CEStr nameOfLayer(HSAtom subtype, HSAtom intent) { return CAgg(subtype).toEStr() + ":" + CAgg(intent).toEStr(); }

// Makes no atom: feeds bring any intent for any kind, and an atom stays for the whole run.
HSAtom existingLayer(HSAtom subtype, HSAtom intent) {
  HSAtom layer = subtype;
  if (intent != kNoAtom) Core::existingAtom(nameOfLayer(subtype, intent).utf8().c_str(), &layer);
  return layer;
}

// Stands round each change, and stores it. What is pushed on the stack is not stored.
class StoredWhenChanged {
 public:
  explicit StoredWhenChanged(const std::deque<CAgg>& stack) : stack_(stack) {
    if (stack.size() == 1) before_ = stack.front();
  }
  ~StoredWhenChanged() {
    if (stack_.size() == 1) guarded([this] { DefaultsSave(before_, stack_.front()); });
  }
  StoredWhenChanged(const StoredWhenChanged&) = delete;
  StoredWhenChanged& operator=(const StoredWhenChanged&) = delete;

 private:
  const std::deque<CAgg>& stack_;
  CAgg before_;
};

void removeAll(CAgg& layer, const std::vector<HSAtom>& keys) {
  for (HSAtom key : keys) layer.toHSAtomMap().erase(key);
}

}  // namespace

void CPDAnnotFactory::nameBadDefaults() {
  // These properties belong to one comment, not to the next.
  badDefaults_ = {type_K,      intent_K,       name_K,       contents_K,     richContents_K, popupRect_K,
                  popupOpen_K, rotate_K,       rect_K,       point_K,        quads_K,        points_K,
                  vertices_K,  gestures_K,     modDate_K,    print_K,        hidden_K,       noView_K,
                  readOnly_K,  page_K,         seqNum_K,     creationDate_K, inReplyTo_K,    callout_K,
                  exdata_K,    lockContents_K, capOffsetH_K, capOffsetV_K,   caretSymbol_K};
  // A colour chosen for one subtype is not meant for all.
  badGenericDefaults_ = {arrowBegin_K,
                         arrowEnd_K,
                         borderEffectIntensity_K,
                         borderEffectStyle_K,
                         captionStyle_K,
                         dash_K,
                         doCaption_K,
                         fillColor_K,
                         leaderExtend_K,
                         leaderLength_K,
                         leaderOffset_K,
                         linespacing_K,
                         opacity_K,
                         subject_K,
                         strokeColor_K,
                         style_K,
                         textColor_K,
                         textFont_K,
                         textSize_K,
                         width_K};
  badSpecificDefaults_ = {author_K};
}

HSAtom CPDAnnotFactory::getIntentType(HSAtom subtype, HSAtom intent) {
  if (intent == kNoAtom || intent == subtype) return subtype;
  return CAgg(nameOfLayer(subtype, intent)).toHSAtom();
}

void CPDAnnotFactory::maybeLoadDefaults() {
  if (std::exchange(defaultsLoaded_, true)) return;
  defaultsStack_.back().combine(DefaultsLoad(), false);
}

namespace {

// The look of a text is a property of its own (richDefaults). What is given for a part of it holds there, too.
void keepGivenLook(CAgg& defaults, CAgg& params) {
  constexpr std::array kAlignments = {"left", "center", "right"};
  if (!defaults.has(richDefaults_K) || params.has(richDefaults_K)) return;
  CAgg& look = defaults[richDefaults_K];
  if (const CAgg* size = CPDAnnotImpl::given(params, textSize_K)) look["textSize"] = *size;
  if (const CAgg* font = CPDAnnotImpl::given(params, textFont_K)) {
    // The name of a built-in font says more than the family. Without these the look takes them from the font.
    for (const char* key : {"fontFamily", "fontWeight", "fontStyle"}) look.remove(key);
    if (const HSAtom name = font->toHSAtom(); !isBase14(FontGetAbbrevName(name)))
      look["fontFamily"] = CAgg::Vector{FontGetBaseName(name)};
  }
  if (const CAgg* alignment = CPDAnnotImpl::given(params, alignment_K))
    if (const auto place = std::size_t(alignment->toHSInt32()); place < kAlignments.size())
      look["alignment"] = kAlignments[place];
}

}  // namespace

CAgg CPDAnnotFactory::withDefaults(CAgg params) {
  const HSAtom subtype = params.has(type_K) ? params[type_K].toHSAtom() : HSAtom(Annot_K);
  const HSAtom intent = params.has(intent_K) ? params[intent_K].toHSAtom() : kNoAtom;
  CAgg all = getDefaults(subtype, intent);
  keepGivenLook(all, params);
  all.combine(std::move(params), false);
  return all;
}

CAgg CPDAnnotFactory::getDefaults(HSAtom subtype, HSAtom intent) {
  maybeLoadDefaults();
  const CAgg& layers = defaultsStack_.front();
  CAgg::HSAtomMap defaults;
  HSAtom last = kNoAtom;
  for (HSAtom layer : {existingLayer(subtype, intent), subtype, HSAtom(Annot_K)}) {  // what is more particular stays
    if (layer == std::exchange(last, layer)) continue;
    if (const auto* values = layers[layer].getIf<CAgg::kHSAtomMap>()) defaults.insert(values->begin(), values->end());
  }
  return defaults;
}

void CPDAnnotFactory::setDefaults(HSAtom subtype, HSAtom intent, const CAgg& values) {
  maybeLoadDefaults();
  const StoredWhenChanged stored(defaultsStack_);
  CAgg& layers = defaultsStack_.front();
  for (HSAtom layer : {HSAtom(Annot_K), getIntentType(subtype, intent)}) {
    layers[layer].combine(values, false);
    layers[layer].toHSAtomMap();
  }
  if (defaultsStack_.size() == 1) removeBadDefaults();
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.didSetDefaults(subtype, intent, values); });
}

void CPDAnnotFactory::removeBadDefaults() {
  for (auto& [name, layer] : defaultsStack_.front().toHSAtomMap()) {
    removeAll(layer, badDefaults_);
    removeAll(layer, name == Annot_K ? badGenericDefaults_ : badSpecificDefaults_);
  }
}

void CPDAnnotFactory::pushDefaults() {
  maybeLoadDefaults();
  defaultsStack_.push_front(CAgg(defaultsStack_.front()));
}

void CPDAnnotFactory::popDefaults() {
  if (defaultsStack_.size() > 1) defaultsStack_.pop_front();
  const CAgg layers = defaultsStack_.front();
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.didSetDefaults(kNoAtom, kNoAtom, layers); });
}

CAgg CPDAnnotFactory::getAllDefaults() {
  maybeLoadDefaults();
  return defaultsStack_.front();
}

void CPDAnnotFactory::setAllDefaults(const CAgg& layers, bool clean) {
  maybeLoadDefaults();
  const StoredWhenChanged stored(defaultsStack_);
  defaultsStack_.front().combine(layers, false);
  for (auto& [name, layer] : defaultsStack_.front().toHSAtomMap()) layer.toHSAtomMap();
  if (clean && defaultsStack_.size() == 1) removeBadDefaults();
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.didSetDefaults(kNoAtom, kNoAtom, layers); });
}
