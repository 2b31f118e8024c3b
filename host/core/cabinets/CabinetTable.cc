// The operations of plug-ins on cabinets.
#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/core/cabinets/StoredCabinets.h"
#include "host/core/files/Files.h"
#include "host/core/files/Streams.h"

namespace viewer {
namespace {

// Reading from no cabinet is like reading from an empty one, so the reading operations need no
// check of their own.
const HSCabinetRec& readable(HSCabinet cabinet) {
  static const HSCabinetRec& none = *new HSCabinetRec;
  return cabinet ? *cabinet : none;
}

// For operations that write: here a null cabinet is an error, since there is nowhere to put the
// entry.
HSCabinetRec& existing(HSCabinet cabinet) {
  if (!cabinet) raise(kErrorBadParameter, "no cabinet given");
  return *cabinet;
}

// A null key reads as the empty key. Operations that add entries pass the key on as it is, because
// put() gives a null key the next number.
std::string_view keyOf(const char* key) { return key ? key : ""; }

template <class Type>
Type valueOr(HSCabinet cabinet, const char* key, Type fallback) {
  // No conversion takes place: an integer entry asked for as unsigned gives the fallback.
  return readable(cabinet).valueOr<Type>(keyOf(key), fallback);
}

template <class Type>
void putValue(HSCabinet cabinet, const char* key, Type value) {
  existing(cabinet).put(key, value);
}

// Takes the thing over; a null one means that there is no such entry.
template <class Owner, class Thing>
void putOwned(HSCabinet cabinet, const char* key, Thing* thing) {
  // Wrapped at once, so that the thing has an owner on every way out. If both thing and key are
  // null, nothing happens.
  Owner owner(thing);
  if (owner)
    existing(cabinet).put(key, std::move(owner));
  else if (key)
    existing(cabinet).remove(key);
}

void putCabinet(HSCabinet cabinet, const char* key, HSCabinet value) {
  // Checked before putOwned() takes the value over, as the cabinet would otherwise own itself and
  // never be freed.
  if (cabinet == value) raise(kErrorBadParameter, "a cabinet cannot hold itself");
  putOwned<OwnedCabinet>(cabinet, key, value);
}

void* pointerEntry(HSCabinet cabinet, const char* key, const char* typeName) {
  const PointerValue* value = readable(cabinet).get<PointerValue>(keyOf(key));
  return value && typeName && value->typeName() == typeName ? value->pointer() : nullptr;
}

void putPointer(HSCabinet cabinet, const char* key, const char* typeName, void* pointer,
                HSExtra::PointerDestroyer* destroy) {
  // Without a destroy procedure the entry does not own its pointer, and copies of the cabinet
  // include it.
  existing(cabinet).put(key, PointerValue(typeName ? typeName : "", pointer, destroy));
}

void* detachPointer(HSCabinet cabinet, const char* key) {
  CabinetValue* value = existing(cabinet).find(keyOf(key));
  PointerValue* held = std::get_if<PointerValue>(value);
  if (!held) return nullptr;
  // detach() must come before remove(), or the destroy procedure would run on the pointer that the
  // caller is about to get.
  void* const pointer = held->detach();
  cabinet->remove(key);
  return pointer;
}

const char* stringEntry(HSCabinet cabinet, const char* key) {
  const HeapString* string = readable(cabinet).get<HeapString>(keyOf(key));
  return string ? string->get() : nullptr;
}

void putBytes(HSCabinet cabinet, const char* key, const void* bytes, int32_t length) {
  // Null bytes or a negative length make an empty entry.
  existing(cabinet).put(key, std::string(static_cast<const char*>(bytes), bytes ? size_t(std::max(length, 0)) : 0));
}

const void* bytesEntry(HSCabinet cabinet, const char* key, int32_t* length) {
  const std::string* bytes = readable(cabinet).get<std::string>(keyOf(key));
  if (length) *length = bytes ? int32_t(bytes->size()) : 0;
  // An empty entry gives length 0 but not null, which tells it from a missing one.
  return bytes ? bytes->data() : nullptr;
}

// An entry of another kind under the key counts as not found, so with create it is replaced by the
// new cabinet.
HSCabinet makeCabinetEntry(HSCabinet cabinet, const char* key, bool create) {
  const HSCabinet found = readable(cabinet).cabinet(keyOf(key));
  if (found || !create) return found;
  OwnedCabinet made = newCabinet();
  const HSCabinet result = made.get();
  existing(cabinet).put(key, std::move(made));
  return result;
}

void removeUnknownEntries(HSCabinet cabinet, HSCabinet defaults) {
  // enumerate() allows removal on the way and passes a copy of the key, so the key outlives its
  // entry. Without defaults every entry goes.
  existing(cabinet).enumerate([&](const char* key, HSEntryKind) {
    if (!readable(defaults).find(key)) cabinet->remove(key);
    return true;
  });
}

void fillMissingEntries(HSCabinet cabinet, HSCabinet defaults) { merge(existing(cabinet), readable(defaults), false); }

// --- Constant lists ---

CabinetValue valueOf(const HSListEntry& entry) {
  const char* const string = entry.string ? entry.string : "";
  switch (entry.kind) {
    case kBooleanEntry:
      return entry.integer != 0;
    case kIntegerEntry:
      return entry.integer;
    case kUnsignedEntry:
      return uint32_t(entry.integer);
    case kDoubleEntry:
      return entry.real;
    case kStringEntry:
      return HeapString(heapCopy(string));
    case kTextEntry:
      return OwnedText(newText(string));
    case kAtomEntry:
      // A null string means no atom, not the atom of an empty word.
      return AtomValue{entry.string ? atom(string) : kNoAtom};
    case kBytesEntry:
      return std::string(string);
    case kCabinetEntry:
      return newCabinet();
    // Kinds without a case above, pointers among them, become null entries.
    default:
      return std::monostate();
  }
}

HSCabinet putEntryList(HSCabinet cabinet, const HSListEntry* entries) {
  // A cabinet made here belongs to the caller.
  const HSCabinet target = cabinet ? cabinet : newCabinet().release();
  for (; entries && entries->key; ++entries) {
    HSCabinet place = target;
    std::string_view key = entries->key;
    // Colons lead into nested cabinets: "a:b:c" finds or makes a, then b within it, and the loop
    // ends with c as the key for the value. Another kind of entry on the way is replaced by a
    // cabinet.
    for (size_t colon = key.find(':'); colon != key.npos; colon = key.find(':')) {
      place = makeCabinetEntry(place, std::string(key.substr(0, colon)).c_str(), true);
      key.remove_prefix(colon + 1);
    }
    place->put(std::string(key).c_str(), valueOf(*entries));
  }
  return target;
}

// --- Paths: a small cabinet that files can hold ---

constexpr const char* kSystemKey = "FileSystem";
constexpr const char* kPathKey = "Path";

void putPath(HSCabinet cabinet, const char* key, HSFileSystem fileSystem, HSPath path) {
  // Filled before it is put, so that a path that cannot be written down leaves the cabinet as it
  // was.
  OwnedCabinet entry = newCabinet();
  entry->put(kSystemKey, AtomValue{HavrSupport::fileSystemName(fileSystem)});
  if (path) {
    char* const text = HavrSupport::devicePathText(fileSystem, path, nullptr);
    if (!text) raise(kErrorBadParameter, "this path cannot be written down");
    entry->put(kPathKey, HeapString(text));
  }
  existing(cabinet).put(key, std::move(entry));
}

HSPath pathEntry(HSCabinet cabinet, const char* key, HSFileSystem* fileSystem) {
  const HSCabinetRec& entry = readable(readable(cabinet).cabinet(keyOf(key)));
  const HSAtom system = entry.valueOr(kSystemKey, AtomValue{kNoAtom}).atom;
  // An entry without the name of a file system, or no entry at all, means the local one. The
  // caller is told of it even when the result is null.
  const HSFileSystem found = system == kNoAtom ? localFileSystem() : HavrSupport::fileSystemOfName(system);
  if (fileSystem) *fileSystem = found;
  const HeapString* path = entry.get<HeapString>(kPathKey);
  static const HSAtom kind = atom("DIPath");
  return found && path ? HavrSupport::createPath(found, kind, path->get(), nullptr) : nullptr;
}

int32_t putItemProperties(HSCabinet cabinet, const HSItemProperties* properties) {
  if (!cabinet || !properties) return kErrorBadParameter;
  cabinet->put("exists", properties->exists);
  cabinet->put("type", int32_t(properties->kind));
  // A double holds whole numbers exactly up to 2^53, far beyond the 2 GB that an int32_t entry
  // could hold.
  cabinet->put("size", double(properties->length));
  const auto putDate = [&](const char* key, bool known, const HSTimeRec& date) {
    // The date goes in as the raw memory of HSTimeRec; an unknown one is not put.
    if (known) putBytes(cabinet, key, &date, sizeof date);
  };
  putDate("creationDate", properties->creationDateKnown, properties->creationDate);
  putDate("modificationDate", properties->modificationDateKnown, properties->modificationDate);
  return 0;
}

// --- Files ---

bool readInto(HSStream stream, HSCabinet cabinet) {
  // Read in full first, so that a false answer leaves the cabinet untouched.
  const OwnedCabinet read = readCabinet(stream);
  if (!read) return false;
  // clear() moves enumerations under way past the old entries. swap() does not adjust them, so
  // without it they would go on into entries that die with `read`.
  existing(cabinet).clear();
  cabinet->swap(*read);
  return true;
}

// Ties operations to their slots in the table. Atoms are wrapped in AtomValue on the way, which
// gives them a kind of their own.
void provideEntries(HostTable& table) {
  table.provide<HSExtra::booleanEntry, &valueOr<bool>>();
  table.provide<HSExtra::putBoolean, &putValue<bool>>();
  table.provide<HSExtra::integerEntry, &valueOr<int32_t>>();
  table.provide<HSExtra::putInteger, &putValue<int32_t>>();
  table.provide<HSExtra::unsignedEntry, &valueOr<uint32_t>>();
  table.provide<HSExtra::putUnsigned, &putValue<uint32_t>>();
  table.provide<HSExtra::doubleEntry, &valueOr<double>>();
  table.provide<HSExtra::putDouble, &putValue<double>>();
  table.provide<HSExtra::atomEntry, [](HSCabinet cabinet, const char* key, HSAtom fallback) {
    return valueOr(cabinet, key, AtomValue{fallback}).atom;
  }>();
  table.provide<HSExtra::putAtom,
                [](HSCabinet cabinet, const char* key, HSAtom value) { putValue(cabinet, key, AtomValue{value}); }>();
  table.provide<HSExtra::pointerEntry, &pointerEntry>();
  table.provide<HSExtra::putPointer, &putPointer>();
  table.provide<HSExtra::detachPointer, &detachPointer>();
  table.provide<HSExtra::cabinetEntry,
                [](HSCabinet cabinet, const char* key) { return readable(cabinet).cabinet(keyOf(key)); }>();
  table.provide<HSExtra::putCabinet, &putCabinet>();
  table.provide<HSExtra::makeCabinetEntry, &makeCabinetEntry>();
  table.provide<HSExtra::stringEntry, &stringEntry>();
  table.provide<HSExtra::putString, &putOwned<HeapString, char>>();
  table.provide<HSExtra::textEntry,
                [](HSCabinet cabinet, const char* key) { return readable(cabinet).text(keyOf(key)); }>();
  table.provide<HSExtra::putText, &putOwned<OwnedText, HSTextRec>>();
  table.provide<HSExtra::putNull,
                [](HSCabinet cabinet, const char* key) { existing(cabinet).put(key, std::monostate()); }>();
  table.provide<HSExtra::putBytes, &putBytes>();
  table.provide<HSExtra::bytesEntry, &bytesEntry>();
  table.provide<HSExtra::putPath, &putPath>();
  table.provide<HSExtra::pathEntry, &pathEntry>();
  table.provide<HSExtra::putItemProperties, &putItemProperties>();
  table.provide<HSExtra::hasEntry,
                [](HSCabinet cabinet, const char* key) { return readable(cabinet).find(keyOf(key)) != nullptr; }>();
  table.provide<HSExtra::removeEntry,
                [](HSCabinet cabinet, const char* key) { existing(cabinet).remove(keyOf(key)); }>();
}

// Cabinets go out through release(), so the plug-in owns what newCabinet and copyCabinet return
// until it calls destroyCabinet or hands them to putCabinet.
void provideWholeCabinets(HostTable& table) {
  table.provide<HSExtra::newCabinet, [] { return newCabinet().release(); }>();
  table.provide<HSExtra::destroyCabinet, [](HSCabinet cabinet) { delete cabinet; }>();
  table.provide<HSExtra::countEntries, [](HSCabinet cabinet) { return int32_t(readable(cabinet).size()); }>();
  table.provide<HSExtra::isEmptyCabinet, [](HSCabinet cabinet) { return readable(cabinet).size() == 0; }>();
  table.provide<HSExtra::enumerateEntries, [](HSCabinet cabinet, HSExtra::EntryVisitor* visit, void* clientData) {
    if (cabinet) cabinet->enumerate([=](const char* key, HSEntryKind kind) { return visit(key, kind, clientData); });
  }>();
  // Unlike hasSameEntries(), this minds the order of the entries and compares pointers. Null
  // equals an empty cabinet.
  table.provide<HSExtra::isEqualCabinet, [](HSCabinet a, HSCabinet b) { return readable(a) == readable(b); }>();
  table.provide<HSExtra::copyCabinet, [](HSCabinet cabinet) { return readable(cabinet).copy().release(); }>();
  table.provide<HSExtra::makeCabinetEmpty, [](HSCabinet cabinet) { existing(cabinet).clear(); }>();
  // A mode other than kMergeReplace keeps the entries that are there.
  table.provide<HSExtra::mergeCabinet, [](HSCabinet cabinet, HSCabinet source, int32_t mode) {
    merge(existing(cabinet), readable(source), mode == HSExtra::kMergeReplace);
  }>();
  table.provide<HSExtra::fillMissingEntries, &fillMissingEntries>();
  table.provide<HSExtra::removeUnknownEntries, &removeUnknownEntries>();
  table.provide<HSExtra::putEntryList, &putEntryList>();
  // A null cabinet is written as an empty one: 16 bytes of header and a count of 0, 20 in all.
  table.provide<HSExtra::writeCabinet,
                [](HSCabinet cabinet, HSStream stream) { writeStream(stream, toBytes(readable(cabinet))); }>();
  table.provide<HSExtra::readCabinet, &readInto>();
}

}  // namespace

// gHSExtraHFT has to point to a table before this is called.
void provideCabinets() {
  provideEntries(*gHSExtraHFT);
  provideWholeCabinets(*gHSExtraHFT);
  provideStoredCabinets();
}

}  // namespace viewer
