/*
 * Looks up and changes values by section and key, where each section is a StoredCabinet with a
 * file of its own. Reads go through preference(), which tries the stored entry and then the
 * built-in defaults; the typed functions around it add a caller's fallback or hand out a copy.
 * Changes to stored values run through change(), which refreshes the section, puts or removes the
 * entry, writes the file and then calls the observers. providePreferences() enters these functions
 * in two host tables, which must exist by then.
 */
#include "host/core/cabinets/Preferences.h"

#include <cstdio>
#include <map>
#include <vector>

#include "host/api/HavrView.h"
#include "host/api/StoredCabinets.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/cabinets/CabinetChanges.h"
#include "host/core/cabinets/StoredCabinets.h"
#include "host/core/files/SpecialFolders.h"

namespace viewer {
namespace {

constexpr const char* kAnswers = "AlertAnswers";
constexpr const char* kNotAgain = "DontShowAgain";

std::vector<PreferenceObserver>& observers() {
  static auto& instance = *new std::vector<PreferenceObserver>;
  return instance;
}

// The first call for a section reads its file; later ones answer the same object without a look at
// the disk. A null name means the section "". References stay valid, since a map does not move its
// entries and none is removed.
StoredCabinet& sectionOf(const char* name) {
  static auto& sections = *new std::map<std::string, StoredCabinet, std::less<>>;
  const std::string_view wanted = name ? name : "";
  const auto found = sections.find(wanted);
  if (found != sections.end()) return found->second;
  // The escaped name cannot leave the folder: "My/Prefs" becomes "My_002fPrefs".
  const std::string path = userFolder(kRootFolder) + "/preferences/" + escapedName(wanted);
  return sections.try_emplace(std::string(wanted), path).first->second;
}

// Defaults that hold although callers name another fallback.
HSCabinetRec& defaults() {
  // Built at the first call and never freed. preference() finds these before preferenceOr() uses
  // its fallback, so a caller who passes false still gets true.
  static HSCabinetRec& sections = []() -> HSCabinetRec& {
    constexpr HSListEntry entries[] = {
        {"CommonFontPrefs:UseNonEmbeddable", true}, {"CommonFontPrefs:UseSymbolicNonEmbeddable", true}, {}};
    return *HSExtra::putEntryList(nullptr, entries);
  }();
  return sections;
}

// The new value comes from the section as it is by now; nothing removes the entry.
template <class NewValue>
void change(const char* section, const char* key, NewValue newValue) {
  if (!key) raise(kErrorBadParameter, "a preference needs a key");
  StoredCabinet& stored = sectionOf(section);
  // Takes in what other viewers have written, so that newValue() starts from the present state.
  stored.refresh();
  if (std::optional<CabinetValue> value = newValue(stored.contents()))
    stored.contents().put(key, *std::move(value));
  else
    stored.contents().remove(key);
  // When the disk refuses, the choice holds for this run at least.
  if (!shielded([&] { stored.write(); }))
    std::fprintf(stderr, "marqel-viewer: the preferences \"%s\" could not be written\n", section ? section : "");
  // Observers are called even if the write failed, since the new value holds in memory. They get
  // the section as the caller gave it, which may be null. None may add another observer meanwhile,
  // as that can move the vector under this loop.
  for (const PreferenceObserver& observer : observers()) observer(section, key);
}

// The text that a setter takes over, or nothing for null.
template <class Owner, class Thing>
void setOwned(const char* section, const char* key, Thing* thing) {
  if (thing)
    setPreference(section, key, Owner(thing));
  else
    setPreference(section, key, std::nullopt);
}

// The type chosen here is the one by which the value is found again: an integer that is read as a
// real yields the fallback.
template <class Type>
void set(const char* section, const char* key, Type value) {
  setPreference(section, key, CabinetValue(value));
}

// The caller owns the copy. Null stands for a missing value and for one of another type.
char* stringPreference(const char* section, const char* key) {
  const auto* string = std::get_if<HeapString>(preference(section, key));
  return string ? heapCopy(string->get()) : nullptr;
}

HSText textPreference(const char* section, const char* key) {
  const auto* text = std::get_if<OwnedText>(preference(section, key));
  return text ? new HSTextRec(**text) : nullptr;
}

// The caller owns the copy, and changes to it reach the stored table only when it is handed back
// to a setter.
HSCabinet cabinetPreference(const char* section, const char* key) {
  sectionOf(section).refresh();  // tables are read before they are changed, or after another viewer has
  const auto* cabinet = std::get_if<OwnedCabinet>(preference(section, key));
  return cabinet ? (*cabinet)->copy().release() : nullptr;
}

// Merges an edit into what is stored by now, and takes over both tables. With before {a: 1}, after
// {a: 2} and {a: 1, b: 3} stored, the result is {a: 2, b: 3}: another viewer's b survives.
void changeCabinetPreference(const char* section, const char* key, HSCabinet before, HSCabinet after) {
  // The tables are compared as entries, since a table may be a list.
  const auto asEntry = [key](OwnedCabinet cabinet) {
    OwnedCabinet entries = newCabinet();
    // A null table counts as an empty one, so a table can be compared with none at all.
    entries->put(key, cabinet ? std::move(cabinet) : newCabinet());
    return entries;
  };
  const OwnedCabinet base = asEntry(OwnedCabinet(before)), changed = asEntry(OwnedCabinet(after));
  // Without a difference nothing is written and no observer is called.
  if (*base == *changed) return;
  change(section, key, [&](HSCabinetRec& stored) -> std::optional<CabinetValue> {
    const HSCabinet present = stored.cabinet(key);
    // Brings into the edited table whatever differs between the base and the stored one.
    takeChanges(*changed, *base, *asEntry(present ? present->copy() : nullptr));
    // A table that ends up empty is removed rather than stored.
    if (changed->cabinet(key)->size() == 0) return std::nullopt;
    return std::move(*changed->find(key));
  });
}

// --- Answers to alerts ---

// Answers where to keep an alert's answer that is asked anew in every run; null for all others.
int32_t* answerOfThisRun(const char* key) {
  // Lives in memory only, so it is zero again in the next run.
  static int32_t answer = 0;
  return key && std::string_view(key) == "DontShowThisAgain" ? &answer : nullptr;
}

// Zero means no answer: it removes the entry, and alertAnswer() gives zero for a missing one.
void storeAlertAnswer(const char* key, int32_t value) {
  if (int32_t* answer = answerOfThisRun(key))
    *answer = value;
  else
    setPreference(kAnswers, key, value ? std::optional<CabinetValue>(value) : std::nullopt);
}

int32_t alertAnswer(const char* key) {
  const int32_t* answer = answerOfThisRun(key);
  return answer ? *answer : preferenceOr<int32_t>(kAnswers, key, 0);
}

void provideReading(HostTable& view) {
  view.provide<HavrView::booleanPreference, &preferenceOr<bool>>();
  view.provide<HavrView::integerPreference, &preferenceOr<int32_t>>();
  view.provide<HavrView::realPreference, &preferenceOr<double>>();
  view.provide<HavrView::atomPreference, [](const char* section, const char* key, HSAtom fallback) {
    return preferenceOr(section, key, AtomValue{fallback}).atom;
  }>();
  view.provide<HavrView::stringPreference, &stringPreference>();
  view.provide<HavrView::textPreference, &textPreference>();
  view.provide<HavrView::cabinetPreference, &cabinetPreference>();
  // Built-in defaults do not count here, so this can be false where preference() finds a value.
  view.provide<HavrView::preferenceIsStored, [](const char* section, const char* key) {
    return key && sectionOf(section).contents().find(key) != nullptr;
  }>();
  view.provide<HavrView::storeAlertAnswer, &storeAlertAnswer>();
  view.provide<HavrView::alertAnswer, &alertAnswer>();
  view.provide<HavrView::setDontShowAgain,
               [](const char* key, int32_t flag) { set<bool>(kNotAgain, key, flag != 0); }>();
  view.provide<HavrView::dontShowAgain, [](const char* key) { return preferenceOr<bool>(kNotAgain, key, false); }>();
}

void provideWriting(HostTable& view) {
  view.provide<HavrViewUserInterface::setBooleanPreference, &set<bool>>();
  view.provide<HavrViewUserInterface::setIntegerPreference, &set<int32_t>>();
  view.provide<HavrViewUserInterface::setRealPreference, &set<double>>();
  view.provide<HavrViewUserInterface::setAtomPreference,
               [](const char* section, const char* key, HSAtom value) { set(section, key, AtomValue{value}); }>();
  view.provide<HavrViewUserInterface::setStringPreference, &setOwned<HeapString, char>>();
  view.provide<HavrViewUserInterface::setTextPreference, &setOwned<OwnedText, HSTextRec>>();
  view.provide<HavrViewUserInterface::setCabinetPreference, &setOwned<OwnedCabinet, HSCabinetRec>>();
  view.provide<HavrViewUserInterface::removePreference,
               [](const char* section, const char* key) { setPreference(section, key, std::nullopt); }>();
  view.provide<HavrViewUserInterface::changeCabinetPreference, &changeCabinetPreference>();
  // Unlike change(), this waits for the disk and lets an error reach the caller.
  view.provide<HavrViewUserInterface::savePreferences, [](const char* section) { sectionOf(section).write(true); }>();
}

}  // namespace

// Points into the cabinet, so copy the value before the entry is changed. The disk is not asked
// again: what other viewers write shows once something refreshes the section.
const CabinetValue* preference(const char* section, const char* key) {
  if (!key) return nullptr;
  if (const CabinetValue* stored = sectionOf(section).contents().find(key)) return stored;
  const HSCabinet known = defaults().cabinet(section ? section : "");
  return known ? known->find(key) : nullptr;
}

void setPreference(const char* section, const char* key, std::optional<CabinetValue> value) {
  // The value is moved out, which works because change() calls this just once.
  change(section, key, [&](HSCabinetRec&) { return std::move(value); });
}

void observePreferences(PreferenceObserver observer) { observers().push_back(std::move(observer)); }

void providePreferences() {
  provideReading(*gHavrViewHFT);
  provideWriting(*gHavrViewUserInterfaceHFT);
  provideNumberedPreferences();
  provideIdentity();
  provideLanguage();
}

}  // namespace viewer
