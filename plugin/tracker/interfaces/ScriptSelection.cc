/*
 * Makes the objects by which scripts see a selection or a feed's records. An object with getters
 * carries its own copy of the Place as private data, and the getters look the record up with it
 * when the script reads them. So a selection copies no record until its feed or item is wanted,
 * and a channel comes without its items until Items is read.
 */
#include "plugin/tracker/interfaces/ScriptSelection.h"

#include "host/api/ScriptMembers.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/tracker/pages/FeedRecords.h"

namespace {

using Place = CRSSFeedUI::Place;
constexpr char kPlace[] = "TrackerCxt";

Place* placeOf(QSObject object) { return static_cast<Place*>(QSHFT::getPrivateData(object, kPlace)); }

void attachPlace(QSObject object, const Place& place) {
  QSHFT::setPrivateData(object, kPlace, new Place(place));
  // The copy of the place belongs to the object and is deleted with it.
  QSHFT::setFinalizer(object, [](QSObject ending) {
    delete placeOf(ending);
    QSHFT::setPrivateData(ending, kPlace, nullptr);
    return true;
  });
}

bool SelectionGet(QSObject object, const char* name, QSValue value) {
  const Place& place = *placeOf(object);
  SetFeedRecord(value, place.url, std::string_view(name) == "item" ? place.item : -1);
  return true;
}

// A driver that looks at the channel for every item would otherwise pay for all items each time.
bool getItemsOnce(QSObject channel, const char* name, QSValue value) {
  CAgg items = FeedRecord(placeOf(channel)->url)[Items_K];
  // Numbers a copy, from 0, so that the stored record stays as it is; the third item gets 2.
  for (int32_t index = 0; CAgg & item : items.toVector()) item[Index_K] = index++;
  CAggToQSVal(value, items);
  // The read-only getter has to go before a plain value can take its name. Later reads get this
  // same array.
  QSHFT::deleteProperty(channel, name);
  setScriptProperty(channel, name, value);
  return true;
}

template <QSHFT::Property* Get>
void addGetter(QSObject object, const char* name) {
  using WithPlace = members::ObjectWith<kPlace, members::kNoError>;
  members::addMember<WithPlace>(object, members::readOnly<Get, members::Access::anybody>(name));
}

CAgg withoutItems(const CAgg& channel) {
  // A map may be keyed by atoms or by text, and both are copied; anything else gives an empty map.
  CAgg copy = CAgg::Map();
  if (const CAgg::HSAtomMap* entries = channel.getIf<CAgg::kHSAtomMap>()) {
    for (const auto& [key, value] : *entries)
      if (key != HSAtom(Items_K)) copy[key] = value;
  } else if (const CAgg::Map* named = channel.getIf<CAgg::kMap>()) {
    for (const auto& [key, value] : *named)
      if (key != "Items") copy[key] = value;
  }
  return copy;
}

}  // namespace

void SetFeedRecord(QSValue out, const CEStr& url, int32_t item) {
  const CAgg& record = FeedRecord(url, item);
  // Without a record, `out` stays as it was.
  if (record.getType() == CAgg::kVoid) return;
  const Place place{url, item};
  const bool hasItems = item == -1 && record.has(Items_K);
  CAgg copy = item == -1 ? withoutItems(record) : record;
  item == -1 ? copy[URL_K] = url : copy[Index_K] = item;
  CAggToQSVal(out, copy);
  if (!hasItems) return;
  const ScriptObject channel(out);
  attachPlace(channel, place);
  addGetter<&getItemsOnce>(channel, "Items");
}

void SetSelectionObject(QSValue out, const Place& place) {
  if (place.url.isEmpty()) return QSHFT::setValueUndefined(out);
  QSContext context = QSHFT::contextOfValue(out);
  const auto object = ScriptObject::adopt(QSHFT::newObject(context, kCallerReleases, "selection", nullptr));
  if (!object) raiseHostError(kErrorNoMemory);
  const auto setText = [&](const char* name, const CEStr& text) {
    const ScriptValue value(context);
    CAggToQSVal(value, CAgg(text));
    QSHFT::defineValue(object, name, value, QSHFT::kReadOnly);
  };
  // An item outranks a group: item 3 together with a group gives the type "item" and no member
  // "group".
  const bool isItem = place.item != -1, isGroup = !isItem && !place.group.isEmpty();
  // Attached before the getters are added, because SelectionGet() reads through it.
  attachPlace(object, place);
  setText("type", isItem ? "item" : isGroup ? "group" : "feed");
  addGetter<&SelectionGet>(object, "feed");
  if (isItem) addGetter<&SelectionGet>(object, "item");
  if (isGroup) setText("group", place.group);
  QSHFT::setValueObject(out, object);
}
