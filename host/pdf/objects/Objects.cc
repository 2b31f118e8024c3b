/*
 * Fills the host's table with the operations on single PDF objects and carries them out with qpdf.
 * A call turns its handle into a qpdf object, checks the type where it matters, and answers a
 * handle from the ObjectStore of the document. Calls that change a container report this to the
 * store, which also learns where a value was placed and what it replaced. Checks that can raise
 * mostly come before the first change, so that a refused call leaves the container as it was. The
 * table must exist before provideObjects runs.
 */
#include "host/pdf/objects/Objects.h"

#include <algorithm>
#include <deque>
#include <limits>

#include "host/api/Mox.h"
#include "host/api/MoxCopies.h"
#include "host/api/MoxMemory.h"
#include "host/api/MoxNumbers.h"
#include "host/api/MoxTexts.h"
#include "host/api/MoxWrites.h"
#include "host/api/Pictures.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/ForeignNames.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/files/Streams.h"
#include "host/pdf/objects/NumberArrays.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectCopier.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/pdf/objects/SharedResources.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

// Answers the name with its slash. It is made once, because every call here needs one.
const std::string& keyOf(HSAtom name) {
  // The deque is never destroyed, so the references given out stay good until the process ends.
  static std::deque<std::string>& keys = *new std::deque<std::string>;  // by atom; growing moves none
  if (keys.size() <= name) keys.resize(size_t{name} + 1);
  std::string& key = keys[name];
  // An empty slot has no text yet; the atom for "Type" gives "/Type". Later calls find the key
  // ready, except for an atom with empty text, whose key is made again with the same content.
  if (key.size() < 2) key = std::string("/") + atomText(name);
  return key;
}

[[noreturn]] void raiseWrongType() { raise(kErrorBadParameter, "A PDF object has another type than expected."); }

// A stream stands for its dictionary here, so the calls on entries work on both. The answer shares
// the object with the handle, so changes made through it reach the document.
QPDFObjectHandle dictionaryOf(MoxObj handle) {
  QPDFObjectHandle object = objectOf(handle);
  const auto type = object.getTypeCode();
  if (type == ::ot_stream) return object.getDict();
  if (type != ::ot_dictionary) raiseWrongType();
  return object;
}

QPDFObjectHandle arrayOf(MoxObj handle) {
  QPDFObjectHandle object = objectOf(handle);
  if (!object.isArray()) raiseWrongType();
  return object;
}

QPDFObjectHandle streamOf(MoxObj handle) {
  QPDFObjectHandle object = objectOf(handle);
  if (!object.isStream()) raiseWrongType();
  return object;
}

// Tells the type without raising: a null handle, which is also what newNull answers, and types
// without a case below all count as null.
int32_t typeOf(MoxObj handle) {
  if (!handle) return kMoxNull;
  switch (objectOf(handle).getTypeCode()) {
    case ::ot_integer:
      return kMoxInteger;
    case ::ot_real:
      return kMoxReal;
    case ::ot_boolean:
      return kMoxBoolean;
    case ::ot_name:
      return kMoxName;
    case ::ot_string:
      return kMoxString;
    case ::ot_dictionary:
      return kMoxDictionary;
    case ::ot_array:
      return kMoxArray;
    case ::ot_stream:
      return kMoxStream;
    default:
      return kMoxNull;
  }
}

// --- Making ----------------------------------------------------------------------------------------

MoxObj newObject(MoxDoc document, bool indirect, const QPDFObjectHandle& value) {
  // A direct value belongs to no container yet, so there is no change to report. An indirect one
  // gets its number in the document at once and is reported.
  ObjectStore& store = ObjectStore::of(document);
  if (!indirect) return store.handleOfNew(value);
  const QPDFObjectHandle object = store.pdf().makeIndirectObject(value);
  store.changed(object);
  return store.handleOf(object);
}

// A number, name, boolean or string, by the member of SharedValues that gives it.
template <class Give, class Value>
MoxObj newSimple(MoxDoc document, bool indirect, Give give, const Value& value) {
  ObjectStore& store = ObjectStore::of(document);
  QPDFObjectHandle shared = (store.values().*give)(value);
  // The shared value may be in use elsewhere and must stay direct. So an indirect object is made
  // from a copy, which alone gets the number.
  return indirect ? newObject(document, true, shared.shallowCopy()) : store.handleOf(shared);
}

// Makes an indirect stream in every case; the two unnamed arguments have no effect. The data is
// read completely here, so the source is not needed afterwards.
MoxObj newStream(MoxDoc document, bool, HSStream source, int32_t start, bool dataIsDecoded, MoxObj attributes, MoxObj,
                 int32_t length) {
  ObjectStore& store = ObjectStore::of(document);
  if (!source) raise(kErrorBadParameter);
  // References in the attributes mean objects of their own document, so a dictionary from another
  // one cannot be used. This is checked before anything is read from the source.
  if (attributes && ObjectStore::find(attributes) != &store)
    raise(kErrorBadParameter, "Attributes of another document.");

  if (start > 0) readBytes(source, size_t(start));  // what comes before is not wanted
  // A negative length means all that is left in the source.
  std::string data = readBytes(source, length < 0 ? std::string::npos : size_t(length));
  // The stream gets its own copy, because /Length is set in it below and the caller's dictionary
  // must not change with it.
  const QPDFObjectHandle dictionary = attributes ? dictionaryOf(attributes).shallowCopy() : QPDFObjectHandle();
  // Decoded data must be encoded to match what the dictionary says about it. Without attributes
  // the bytes are stored as they come, whatever dataIsDecoded says.
  if (attributes && dataIsDecoded) data = encodedData(std::move(data), dictionary);
  QPDFObjectHandle stream = store.newStream();
  // This must come before /Length is set, which would otherwise be lost with the old dictionary.
  if (attributes) stream.replaceDict(dictionary);
  setStoredData(stream, data);
  stream.getDict().replaceKey("/Length", store.values().integer(int(data.size())));  // or qpdf makes one for each
  store.changed(stream);
  return store.handleOf(stream);
}

// An indirect object keeps its number but becomes null, so references to it remain valid and lead
// to null. For a direct one only the store's record goes; no container is touched here.
void destroyObject(MoxObj handle) {
  if (!handle) return;
  ObjectStore& store = ObjectStore::of(handle);
  const QPDFObjGen number = objectOf(handle).getObjGen();
  if (number.isIndirect()) {
    store.pdf().replaceObject(number, QPDFObjectHandle::newNull());
    store.changed(handle);
  } else {
    store.forget(handle);
  }
}

// A direct copy has no place yet and is handed out as a new value. An indirect one is already part
// of the target document and counts as a change there. The copier must have been made for the
// document of that same target.
MoxObj copyWith(ObjectCopier& copier, MoxObj source, ObjectStore& target) {
  const QPDFObjectHandle copy = copier.copy(objectOf(source));
  if (!copy.isIndirect()) return target.handleOfNew(copy);
  target.changed(copy);
  return target.handleOf(copy);
}

MoxObj copyObject(MoxObj source, MoxDoc targetDocument, bool withIndirect) {
  if (!source) return {};
  ObjectStore& target = ObjectStore::of(targetDocument);
  ObjectCopier copier(target.pdf());
  // The copier has to know this before it copies the first object.
  if (!withIndirect) copier.shareWithinTarget();
  return copyWith(copier, source, target);
}

// --- Putting values into containers ------------------------------------------------------------------

// True when the direct value is the direct container or holds it, directly or further down.
bool holds(QPDFObjectHandle value, const QPDFObjectHandle& container) {
  // The search ends at references, since what lies behind one is not nested in the value. This
  // also makes it end when indirect objects refer to each other in a circle.
  if (value.isIndirect()) return false;
  if (value.isSameObjectAs(container)) return true;
  if (value.isDictionary()) {
    for (const auto& [key, entry] : value.getDictAsMap())
      if (holds(entry, container)) return true;
  } else if (value.isArray()) {
    for (const QPDFObjectHandle& element : value.getArrayAsVector())
      if (holds(element, container)) return true;
  }
  return false;
}

// Answers what goes into the container for the value: the value itself, or a copy of a container that has a place
// already.
QPDFObjectHandle valueFor(MoxObj container, MoxObj value) {
  // No value means the null object. In an array it takes up a place; in a dictionary PDF treats it
  // like a missing entry.
  if (!value) return QPDFObjectHandle::newNull();
  ObjectStore& store = ObjectStore::of(value);
  if (&store != &ObjectStore::of(container))
    raise(kErrorBadParameter, "An object of another document must be copied first.");
  const bool isPlaced = store.isPlaced(value);
  QPDFObjectHandle object = objectOf(value);
  // An indirect object goes in as a reference and a scalar has no content to change, so both may
  // stand in many places.
  if (object.isIndirect() || object.isScalar()) return object;
  const QPDFObjectHandle target = objectOf(container);
  // A container with a place is copied, so that changing it in one place leaves the other alone. A
  // direct array put into itself is copied too, or it would contain itself without end.
  return isPlaced || (!target.isIndirect() && holds(object, target)) ? object.shallowCopy() : object;
}

void putEntry(MoxObj handle, HSAtom name, MoxObj value) {
  QPDFObjectHandle dictionary = dictionaryOf(handle);
  const std::string& key = keyOf(name);
  ObjectStore& store = ObjectStore::of(handle);
  // The old value is kept for the store, because it is gone from the dictionary after replaceKey.
  // The handle stays uninitialised if there was no entry.
  const QPDFObjectHandle old = dictionary.hasKey(key) ? dictionary.getKey(key) : QPDFObjectHandle();
  // Putting back the value that is there changes nothing. Without this test valueFor could copy it
  // as already placed, and the caller's handle would no longer stand for the entry.
  if (value && old.isSameObjectAs(objectOf(value))) return;
  // This can raise, so it comes before the dictionary is changed.
  const QPDFObjectHandle placed = valueFor(handle, value);
  dictionary.replaceKey(key, placed);
  store.place(placed, handle);
  store.changed(handle);
  store.replaced(dictionary, old);
}

// Writes a whole array of numbers without a handle for the array or its elements. A count below 0
// is taken as 0 and gives an empty array.
void putNumbers(MoxObj handle, HSAtom name, const HSFixed* numbers, int32_t count) {
  QPDFObjectHandle dictionary = dictionaryOf(handle);
  const std::string& key = keyOf(name);
  ObjectStore& store = ObjectStore::of(handle);
  if (dictionary.hasKey(key)) store.replaced(dictionary, dictionary.getKey(key));
  dictionary.replaceKey(key, sharedNumbers(store, {numbers, size_t(std::max(count, 0))}));
  store.changed(handle);
}

void removeEntry(MoxObj handle, HSAtom name) {
  QPDFObjectHandle dictionary = dictionaryOf(handle);
  const std::string& key = keyOf(name);
  // Removing what is not there is no error and does not mark the object as changed.
  if (!dictionary.hasKey(key)) return;
  ObjectStore& store = ObjectStore::of(handle);
  store.replaced(dictionary, dictionary.removeKeyAndGetOld(key));
  store.changed(handle);
}

// An index further behind the end than this is a mistake, not a long array.
constexpr int32_t kLargestGap = 1 << 20;

// Replaces an element, appends one, or fills up to an index behind the end. With 2 elements and
// index 5, nulls go to 2, 3 and 4 and the value to 5.
void putElement(MoxObj handle, int32_t index, MoxObj value) {
  QPDFObjectHandle array = arrayOf(handle);
  const int32_t length = array.getArrayNItems();
  // The marker for the end becomes a real position first, so that the range check sees only
  // positions.
  if (index == kMoxArrayEnd) index = length;
  if (index < 0 || index - length > kLargestGap) raise(kErrorBadParameter);
  if (value && index < length && array.getArrayItem(index).isSameObjectAs(objectOf(value))) return;
  ObjectStore& store = ObjectStore::of(handle);
  // If the value is refused here, no nulls have been appended yet.
  const QPDFObjectHandle placed = valueFor(handle, value);
  for (int32_t gap = length; gap < index; ++gap) array.appendItem(QPDFObjectHandle::newNull());
  if (index < length) {
    // The store is told while the old element can still be read from the array.
    store.replaced(array, array.getArrayItem(index));
    array.setArrayItem(index, placed);
  } else {
    array.appendItem(placed);
  }
  store.place(placed, handle);
  store.changed(handle);
}

void insertElement(MoxObj handle, int32_t index, MoxObj value) {
  QPDFObjectHandle array = arrayOf(handle);
  // At the end or behind it nothing has to move, so putElement does the work, with its nulls and
  // its limit for the gap.
  if (index >= array.getArrayNItems()) return putElement(handle, index, value);
  if (index < 0) raise(kErrorBadParameter);
  ObjectStore& store = ObjectStore::of(handle);
  const QPDFObjectHandle placed = valueFor(handle, value);
  // Later elements move up by one and none is replaced, so the store has no old value to hear of.
  array.insertItem(index, placed);
  store.place(placed, handle);
  store.changed(handle);
}

void removeElement(MoxObj handle, int32_t index) {
  QPDFObjectHandle array = arrayOf(handle);
  // Unlike a missing entry, a missing element is an error. After a removal the later ones move
  // down: without its element 1, [a b c] has c at 1.
  if (index < 0 || index >= array.getArrayNItems()) raise(kErrorBadParameter);
  array.eraseItem(index);
  ObjectStore::of(handle).changed(handle);
}

// --- Looking -----------------------------------------------------------------------------------------

// A value that has a handle stands in this dictionary alone. So the store may have made a copy of the value.
MoxObj handleOfEntry(ObjectStore& store, MoxObj container, QPDFObjectHandle dictionary, const std::string& key) {
  const QPDFObjectHandle value = dictionary.getKey(key);
  const MoxObj handle = store.handleOf(value, container);
  // The copy must take the place of the value, or changes made through the handle would go to an
  // object that the dictionary does not hold.
  if (handle && !store.object(handle).isSameObjectAs(value)) dictionary.replaceKey(key, store.object(handle));
  return handle;
}

// Visits the elements of an array with an empty name, or the entries of a dictionary or stream
// with theirs, until the visitor answers false.
void enumerateEntries(MoxObj container, Mox::EntryVisitor* visit, void* clientData) {
  ObjectStore& store = ObjectStore::of(container);
  const QPDFObjectHandle object = objectOf(container);
  if (QPDFObjectHandle(object).isArray()) {
    for (const QPDFObjectHandle& element : QPDFObjectHandle(object).getArrayAsVector())
      if (!visit({}, store.handleOf(element, container), clientData)) return;
  } else {
    QPDFObjectHandle dictionary = dictionaryOf(container);
    // The keys are a copy, so the loop stays valid when handleOfEntry or the visitor changes the
    // dictionary.
    for (const std::string& key : dictionary.getKeys()) {
      const MoxObj entry = handleOfEntry(store, container, dictionary, key);
      // An entry without a handle is passed over, while an array passes on whatever handle its
      // element has, so that the visitor can count positions.
      if (entry && !visit(store.handleOfName(key), entry, clientData)) return;
    }
  }
}

MoxObj entryValue(MoxObj dictionary, HSAtom key) {
  // A null dictionary has no entries. So lookups can be chained, one in the result of the other,
  // with one test at the end.
  if (!dictionary) return {};
  QPDFObjectHandle entries = dictionaryOf(dictionary);
  const std::string& name = keyOf(key);
  if (!entries.hasKey(name)) return {};  // qpdf would make a null object
  return handleOfEntry(ObjectStore::of(dictionary), dictionary, entries, name);
}

MoxObj elementValue(MoxObj handle, int32_t index) {
  QPDFObjectHandle array = arrayOf(handle);
  if (index < 0 || index >= array.getArrayNItems()) raise(kErrorBadParameter, "There is no such element.");
  return ObjectStore::of(handle).handleOf(array.getArrayItem(index), handle);
}

int32_t integerOf(MoxObj handle) {
  QPDFObjectHandle object = objectOf(handle);
  if (!object.isInteger()) raiseWrongType();
  // qpdf keeps larger integers than the host's type can take. They are held at its limits:
  // 3000000000 becomes 2147483647.
  return int32_t(std::clamp<long long>(object.getIntValue(), std::numeric_limits<int32_t>::min(),
                                       std::numeric_limits<int32_t>::max()));
}

double realOf(MoxObj handle) {
  QPDFObjectHandle object = objectOf(handle);
  // Integers are accepted as well, while integerOf refuses reals.
  if (!object.isNumber()) raiseWrongType();
  return numberOf(object);
}

constexpr int kExactDigits = 5;  // a fixed number written so reads back the same

// Stops at the first element that is not a number and answers how many came before it: [1 2 /X 4]
// gives 2. What is not an array gives 0. There must be room for as many numbers as asked for.
int32_t copyNumbers(QPDFObjectHandle array, HSFixed* numbers, int32_t most) {
  const int32_t count = array.isArray() ? std::min(array.getArrayNItems(), most) : 0;
  for (int32_t i = 0; i < count; ++i) {
    QPDFObjectHandle element = array.getArrayItem(i);
    if (!element.isNumber()) return i;
    numbers[i] = toFixed(numberOf(element));
  }
  return count;
}

int32_t readNumbers(MoxObj array, HSFixed* numbers, int32_t most) {
  return copyNumbers(objectOf(array), numbers, most);
}

// Answers an uninitialised handle when there is no such entry.
QPDFObjectHandle entryOf(MoxObj dictionary, HSAtom key) {
  QPDFObjectHandle entries = dictionaryOf(dictionary);
  const std::string& name = keyOf(key);
  return entries.hasKey(name) ? entries.getKey(name) : QPDFObjectHandle();
}

// Answers -1 if the entry is missing or no array, and 0 if one of the wanted elements is not a
// number. For [0 0 /X 792] and most 4 that is 0, though the first two numbers are already written;
// with most 2 it is 2.
int32_t entryNumbers(MoxObj dictionary, HSAtom key, HSFixed* numbers, int32_t most) {
  QPDFObjectHandle entry = entryOf(dictionary, key);
  if (!entry.isInitialized() || !entry.isArray()) return -1;
  const int32_t count = copyNumbers(entry, numbers, most);
  return count == std::min(entry.getArrayNItems(), most) ? count : 0;
}

bool entryString(MoxObj dictionary, HSAtom key, Mox::TakeString* take, void* clientData) {
  QPDFObjectHandle entry = entryOf(dictionary, key);
  if (!entry.isInitialized() || !entry.isString()) return false;
  const std::string bytes = entry.getStringValue();
  // The bytes live only during this call, so the receiver must copy what it wants to keep. They
  // may contain zeros, hence the length.
  take(bytes.data(), int32_t(bytes.size()), clientData);
  return true;
}

// Makes the stream a form. A box replaces the old one, but a matrix is combined with the one
// there, so calling twice with a scale of 2 gives a scale of 4. What is passed as null stays as it
// is.
void describeForm(MoxObj handle, const HSFixedMatrix* matrix, const HSFixedRect* box) {
  ObjectStore& store = ObjectStore::of(handle);
  SharedValues& values = store.values();
  QPDFObjectHandle entries = streamOf(handle).getDict();
  entries.replaceKey("/Type", values.name("/XObject"));
  entries.replaceKey("/Subtype", values.name("/Form"));
  entries.replaceKey("/FormType", values.integer(1));
  if (box) entries.replaceKey("/BBox", sharedNumbers(store, *box));
  if (matrix) {
    HSFixedMatrix product = *matrix;
    HSFixed m[6];
    // Only a matrix with six numbers in front is combined; otherwise the given one stands alone.
    if (entries.hasKey("/Matrix") && copyNumbers(entries.getKey("/Matrix"), m, 6) == 6)
      product = concatenated(*matrix, {m[0], m[1], m[2], m[3], m[4], m[5]});
    entries.replaceKey("/Matrix", sharedNumbers(store, product));
  }
  store.changed(handle);
}

// The functions are template arguments of provide, so the lambdas here can capture nothing.
void provideValues(HostTable& table) {
  table.provide<Mox::newNull, [] { return MoxObj(); }>();
  table.provide<Mox::newInteger, [](MoxDoc document, bool indirect, int32_t value) {
    return newSimple(document, indirect, &SharedValues::integer, value);
  }>();
  table.provide<Mox::newFixed, [](MoxDoc document, bool indirect, HSFixed value) {
    // The number is handed on as text, so the file gets exactly these digits.
    return newSimple(document, indirect, &SharedValues::real, fixedText(value, kExactDigits));
  }>();
  table.provide<Mox::newNumbers, [](MoxDoc document, const HSFixed* numbers, int32_t count) {
    ObjectStore& store = ObjectStore::of(document);
    return store.handleOfNew(newNumbers(store, {numbers, size_t(std::max(count, 0))}));
  }>();
  table.provide<Mox::newReal, [](MoxDoc document, bool indirect, float value) {
    return newSimple(document, indirect, &SharedValues::real, realText(value));
  }>();
  table.provide<Mox::newBoolean, [](MoxDoc document, bool indirect, bool value) {
    return newSimple(document, indirect, &SharedValues::boolean, value);
  }>();
  table.provide<Mox::newName, [](MoxDoc document, bool indirect, HSAtom name) {
    return newSimple(document, indirect, &SharedValues::name, keyOf(name));
  }>();
  table.provide<Mox::newString, [](MoxDoc document, bool indirect, const char* bytes, int32_t length) {
    // A negative length would become a huge size below. Null bytes are fine for an empty string.
    if (length < 0 || (!bytes && length)) raise(kErrorBadParameter);
    return newSimple(document, indirect, &SharedValues::string, std::string_view(bytes, size_t(length)));
  }>();

  table.provide<Mox::integerValue, &integerOf>();
  table.provide<Mox::readNumbers, &readNumbers>();
  table.provide<Mox::entryNumbers, &entryNumbers>();
  table.provide<Mox::entryString, &entryString>();
  // This and realValue go through realOf, so they accept integers too.
  table.provide<Mox::fixedValue, [](MoxObj object) { return toFixed(realOf(object)); }>();
  table.provide<Mox::realValue, [](MoxObj object) { return float(realOf(object)); }>();
  table.provide<Mox::booleanValue, [](MoxObj handle) {
    QPDFObjectHandle object = objectOf(handle);
    if (!object.isBool()) raiseWrongType();
    return object.getBoolValue();
  }>();
  table.provide<Mox::nameValue, [](MoxObj handle) {
    QPDFObjectHandle object = objectOf(handle);
    if (!object.isName()) raiseWrongType();
    // Undoes what keyOf does: "/Type" becomes the atom for "Type".
    return atomOfStranger(std::string_view(object.getName()).substr(1));
  }>();
  // It is static so that the lambda below can use it without a capture.
  static constexpr auto textOf = [](MoxObj handle, int32_t* length) -> const std::string& {
    if (!objectOf(handle).isString()) raiseWrongType();
    // The store keeps this text, so the pointer outlives the call; a string fresh from qpdf would
    // be gone on return.
    const std::string& text = ObjectStore::of(handle).text(handle);
    if (length) *length = int32_t(text.size());
    return text;
  };
  table.provide<Mox::stringValue, [](MoxObj string, int32_t* length) { return textOf(string, length).c_str(); }>();
}

void provideContainers(HostTable& table) {
  // The last argument is not used, here and for dictionaries: both start empty and grow as needed.
  table.provide<Mox::newArray, [](MoxDoc document, bool indirect, int32_t) {
    return newObject(document, indirect, QPDFObjectHandle::newArray());
  }>();
  table.provide<Mox::newDictionary, [](MoxDoc document, bool indirect, int32_t) {
    return newObject(document, indirect, QPDFObjectHandle::newDictionary());
  }>();
  table.provide<Mox::enumerateEntries, &enumerateEntries>();

  table.provide<Mox::entryValue, &entryValue>();
  table.provide<Mox::putEntry, &putEntry>();
  table.provide<Mox::putNumbers, &putNumbers>();
  table.provide<Mox::removeEntry, &removeEntry>();
  // As in entryValue, a null dictionary simply has no entry.
  table.provide<Mox::hasEntry, [](MoxObj dictionary, HSAtom key) {
    return dictionary && dictionaryOf(dictionary).hasKey(keyOf(key));
  }>();
  // qpdf leaves keys with a null value out of getKeys, so they do not count.
  table
      .provide<Mox::entryCount, [](MoxObj dictionary) { return int32_t(dictionaryOf(dictionary).getKeys().size()); }>();

  table.provide<Mox::elementValue, &elementValue>();
  table.provide<Mox::putElement, &putElement>();
  table.provide<Mox::insertElement, &insertElement>();
  table.provide<Mox::removeElement, &removeElement>();
  table.provide<Mox::arrayLength, [](MoxObj array) { return int32_t(arrayOf(array).getArrayNItems()); }>();
}

void provideStreams(HostTable& table) {
  table.provide<Mox::newStream, &newStream>();
  table.provide<Mox::describeForm, &describeForm>();
  // The dictionary is handed out with the stream as its container, because it is a direct part of
  // it.
  table.provide<Mox::streamDictionary,
                [](MoxObj stream) { return ObjectStore::of(stream).handleOf(streamOf(stream).getDict(), stream); }>();
  // Modes other than stored and text give the decoded data.
  table.provide<Mox::openStream, [](MoxObj stream, int32_t mode) {
    const QPDFObjectHandle object = streamOf(stream);
    return openReadStream(mode == kMoxStreamStored ? storedData(object)
                          : mode == kMoxStreamText ? textData(object)
                                                   : decodedData(object));
  }>();
  // Counts the bytes as stored, which for compressed data differs from what a reader of decoded
  // data gets.
  table.provide<Mox::streamLength, [](MoxObj stream) { return int32_t(storedLength(streamOf(stream))); }>();
}

}  // namespace

void provideObjects() {
  HostTable& table = *gMoxHFT;
  // Comparing handles is enough only as long as the store gives the same object the same handle.
  table.provide<Mox::isSameObject, [](MoxObj a, MoxObj b) { return a == b; }>();
  table.provide<Mox::objectType, &typeOf>();
  table.provide<Mox::isIndirect, [](MoxObj object) { return objectOf(object).isIndirect(); }>();
  table.provide<Mox::documentOfObject,
                [](MoxObj object) { return object ? ObjectStore::of(object).handle() : MoxDoc(); }>();
  table.provide<Mox::destroyObject, &destroyObject>();
  table.provide<Mox::discardForm, [](MoxObj form) { ObjectStore::of(form).discard(streamOf(form)); }>();
  table.provide<Mox::copyObject, &copyObject>();
  table.provide<Mox::copyResources, [](MoxObj resources, MoxDoc handle) {
    ObjectStore& target = ObjectStore::of(handle);
    // The copy is made indirect, so it has a number of its own in the target and can be referred
    // to from several places.
    const MoxObj copy = target.handleOf(target.pdf().makeIndirectObject(copyResources(objectOf(resources), target)));
    target.changed(copy);
    return copy;
  }>();
  table.provide<Mox::shareCopies,
                [](MoxDoc target, bool on) { ObjectCopier::shareCopies(ObjectStore::of(target).pdf(), on); }>();
  provideValues(table);
  provideContainers(table);
  provideStreams(table);
}

}  // namespace viewer
