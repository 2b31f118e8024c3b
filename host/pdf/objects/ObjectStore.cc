/*
 * Turns qpdf objects into handles and back, and notes what has changed. A handle names a numbered
 * place and the serial of its store: the serial finds the store, the number finds the place, and
 * an index by address leads from an object back to its place. A place also records which indirect
 * object owns a direct value, so that a change made through the value is put down to the object
 * that a save must write. Replaced values are given back later, judged by counting the handles to
 * them, so an extra copy of a handle keeps its value from being released.
 */
#include "host/pdf/objects/ObjectStore.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <utility>

#include "host/core/Errors.h"
#include "host/pdf/documents/DocumentStart.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/objects/NumberArrays.h"

namespace viewer {
namespace {

// Once this is set, closing a store moves its objects to a list that is not freed, which saves the
// time of taking them apart.
bool gProgramEnds = false;

// The owner of new direct values: no object has number 0.
const QPDFObjGen kNobody(0, 1);

// Serial numbers are never used twice, so that a handle of a closed store finds nothing.
class OpenStores {
 public:
  static uint32_t add(ObjectStore* store) {
    // The first serial is 1. So 0 can stand for an empty cache, and the null handle finds no
    // store.
    all().emplace(++lastSerial_, store);
    return lastSerial_;
  }
  static void remove(uint32_t serial) {
    all().erase(serial);
    // The cache has to be emptied too, or find would go on answering the closed store.
    recentSerial_ = 0;
    recent_ = nullptr;
  }
  static ObjectStore* find(uint32_t serial) { return serial == recentSerial_ ? recent_ : findOther(serial); }

 private:
  static std::unordered_map<uint32_t, ObjectStore*>& all() {
    static auto& instance = *new std::unordered_map<uint32_t, ObjectStore*>;
    return instance;
  }
  static ObjectStore* findOther(uint32_t serial) {
    const auto found = all().find(serial);
    if (found == all().end()) return nullptr;
    recentSerial_ = serial;
    return recent_ = found->second;
  }

  // Mostly there are many questions in a row for one store.
  static inline uint32_t recentSerial_ = 0, lastSerial_ = 0;
  static inline ObjectStore* recent_ = nullptr;
};

ObjectStore& orRaise(ObjectStore* store) {
  if (!store) raise(kErrorDocumentGone, "The document of this object is closed.");
  return *store;
}

bool isContainer(QPDFObjectHandle object) {
  const auto type = object.getTypeCode();
  return type == ::ot_dictionary || type == ::ot_array || type == ::ot_stream;
}

// A direct number, name or string, or an array of such.
bool isPlain(QPDFObjectHandle value, int depth = 0) {
  // [[[1]]] is still plain, with its number at depth 3. One more pair of brackets puts the number
  // at depth 4, and the answer is false.
  constexpr int kDeepest = 3;
  if (value.isIndirect() || depth > kDeepest) return false;
  if (!value.isArray()) return value.isScalar();
  return std::ranges::all_of(value.getArrayAsVector(), [&](const auto& one) { return isPlain(one, depth + 1); });
}

// An entry with numbers that may stand in other dictionaries, too.
bool mayBeShared(QPDFObjectHandle value, QPDFObjectHandle container) {
  if (!value.isArray() || value.isIndirect() || !container.isInitialized() || container.isArray()) return false;
  const int count = value.getArrayNItems();
  return count > 0 && count <= kMostSharedNumbers &&
         std::ranges::all_of(value.getArrayAsVector(), [](QPDFObjectHandle one) { return one.isNumber(); });
}

// Mostly one of the newest objects changes, and these are at the end.
void noteIn(std::set<QPDFObjGen>& objects, QPDFObjGen object) {
  // Steps back from the end to find a hint for the insertion. With 90, 91 and 92 at the end, 91
  // passes 92, stops at itself and is not added twice. When eight steps are not enough the hint is
  // poor, but the set still sorts correctly.
  constexpr int kNewest = 8;
  auto place = objects.end();
  for (int i = 0; i < kNewest && place != objects.begin(); ++i) {
    const auto before = std::prev(place);
    if (*before < object) break;
    place = before;
  }
  objects.insert(place, object);
}

std::shared_ptr<QPDF> emptyPDF() {
  auto pdf = newPDF();
  pdf->emptyPDF();
  reserveNumbers(*pdf);
  return pdf;
}

}  // namespace

std::shared_ptr<QPDF> newPDF() {
  auto pdf = QPDF::create();
  pdf->setSuppressWarnings(true);
  // Done now, before there is a file, this costs nothing. Left to itself, qpdf does it when the first
  // new object is made, and reads every object of the file for it.
  pdf->fixDanglingReferences();
  return pdf;
}

int reserveNumbers(QPDF& pdf) {
  const auto table = pdf.getXRefTable();
  if (table.empty()) return 1;
  // The limit keeps the sum below from overflowing. If 12 is the highest number in the table, the
  // answer is 13.
  const int last = std::min(table.rbegin()->first.getObj(), std::numeric_limits<int>::max() - 1);
  pdf.getObject(last, 0);  // qpdf counts on from the highest number that it has met
  return last + 1;
}

ObjectStore::ObjectStore() : ObjectStore(emptyPDF()) {}
ObjectStore::ObjectStore(std::shared_ptr<QPDF> pdf) : pdf_(std::move(pdf)), serial_(OpenStores::add(this)) {}
ObjectStore::~ObjectStore() {
  // Comes first, so that handles find nothing any more while the objects go.
  OpenStores::remove(serial_);
  static auto& leftToSystem = *new std::vector<std::pair<std::shared_ptr<QPDF>, Places>>;
  if (gProgramEnds) leftToSystem.emplace_back(std::move(pdf_), std::move(places_));
}

void leaveObjectsToSystem() { gProgramEnds = true; }

ObjectStore* ObjectStore::find(MoxDoc handle) { return OpenStores::find(handle.index); }
ObjectStore* ObjectStore::find(MoxObj handle) { return OpenStores::find(handle.generation); }
ObjectStore& ObjectStore::of(MoxDoc handle) { return orRaise(find(handle)); }
ObjectStore& ObjectStore::of(MoxObj handle) { return orRaise(find(handle)); }

// --- Handles -------------------------------------------------------------------------------------

MoxObj ObjectStore::handleOf(const QPDFObjectHandle& object) { return handleOf(object, {}); }

MoxObj ObjectStore::handleOf(const QPDFObjectHandle& object, MoxObj container) {
  // isNull looks behind a reference, so an indirect null gets no place either.
  if (!object.isInitialized() || QPDFObjectHandle(object).isNull()) return {};
  const QPDFObjGen owner = container ? ownerOf(container) : QPDFObjGen();
  uint32_t place = placeOf(object);
  if (!place) {
    // Whoever has the handle of an array may write into it.
    const bool isCopied = mayBeShared(object, this->object(container));
    place = addPlace(isCopied ? QPDFObjectHandle(object).shallowCopy() : object, owner);
  } else if (places_[place].owner == QPDFObjGen()) {
    // Fills in just an owner that is not known. Another one, also kNobody, stays until settle sets
    // it.
    places_[place].owner = owner;
  }
  return {place, serial_};
}

// Does not look for a place that the value may have already: a second call for the same value
// would give it a second handle. With kNobody as owner, writing into the value does not yet count
// as a change to the file.
MoxObj ObjectStore::handleOfNew(const QPDFObjectHandle& value) { return {addPlace(value, kNobody), serial_}; }

MoxObj ObjectStore::handleOfName(const std::string& name) {
  auto [found, isNew] = names_.try_emplace(name);
  // The map keeps the name object alive at one address, by which handleOf finds its place again.
  // This extra handle also makes isPlaced true, so forget leaves names alone.
  if (isNew) found->second = QPDFObjectHandle::newName(name);
  return handleOf(found->second);
}

const QPDFObjectHandle& ObjectStore::object(MoxObj handle) const {
  static const QPDFObjectHandle none;
  // Looks at the number alone; whether the handle belongs to this store is for the caller to know.
  // A removed place answers an uninitialised object.
  return handle.index && handle.index <= places_.count() ? places_[handle.index].object : none;
}

uint32_t ObjectStore::placeOf(const QPDFObjectHandle& object) const {
  // The index may still list removed places. Their objects are empty, so they do not match, even
  // if a new object has got the old address.
  return index_.find(object.getObjectPtr(), [this](uint32_t place) { return places_[place].object.getObjectPtr(); });
}

uint32_t ObjectStore::Places::add(Place place) {
  // Numbers start at 1: the 65th place opens the second block and is its first entry.
  if (count_ % kBlock == 0) blocks_.push_back(std::make_unique<Block>());
  (*this)[++count_] = std::move(place);
  ++used_;
  return count_;
}

void ObjectStore::Places::remove(uint32_t number) {
  (*this)[number] = {};
  --used_;
  std::unique_ptr<Block>& block = blocks_[(number - 1) / kBlock];
  // The count gets to 64 only when the whole block was given out and removed, so a block that add
  // still fills cannot go. A place must not be removed twice, or the block would go too early.
  if (++block->removed == kBlock) block.reset();
}

template <class Visit>
void ObjectStore::Places::forEachUsed(Visit visit) const {
  for (uint32_t block = 0; block < blocks_.size(); ++block) {
    for (uint32_t i = 0; blocks_[block] && i < kBlock; ++i)
      if (blocks_[block]->places[i].object.isInitialized()) visit(block * kBlock + i + 1);
  }
}

uint32_t ObjectStore::addPlace(const QPDFObjectHandle& object, QPDFObjGen owner) {
  if (index_.isFull()) {
    // Rebuilding drops the entries of removed places. It has to happen before the new place is
    // added, which would otherwise be entered twice.
    index_.clear(places_.used());
    places_.forEachUsed([this](uint32_t place) { index_.add(place, places_[place].object.getObjectPtr()); });
  }
  const uint32_t place = places_.add({object, owner});
  index_.add(place, object.getObjectPtr());
  return place;
}

void ObjectStore::removePlace(uint32_t place) {
  // The entry in index_ may stay, because placeOf compares addresses and the number is not given
  // out again.
  texts_.erase(place);
  places_.remove(place);
}

const std::string& ObjectStore::text(MoxObj string) {
  auto [found, isNew] = texts_.try_emplace(string.index);
  // Read once and kept. References into an unordered_map survive later insertions, so the answer
  // holds until removePlace.
  if (isNew) found->second = QPDFObjectHandle(object(string)).getStringValue();
  return found->second;
}

bool ObjectStore::isPlaced(MoxObj value) const {
  const auto object = QPDFObjectHandle(this->object(value)).getObj();
  // Handles in local variables count as well: a caller that still has its own copy makes the value
  // look placed.
  return object.use_count() > 2;  // more than this variable and the place here
}

// --- Giving back -----------------------------------------------------------------------------------

void ObjectStore::forget(MoxObj direct) {
  if (object(direct).isInitialized() && !isPlaced(direct)) removePlace(direct.index);
}

void ObjectStore::discard(const QPDFObjectHandle& value) {
  constexpr size_t kGrace = 500;
  discarded_.push_back(value);
  if (discarded_.size() <= kGrace) return;
  // The 501st discard releases the first value, the 502nd the second. By then the copies that the
  // callers had are usually gone, and the count tells who really holds the value.
  release(discarded_.front());
  discarded_.pop_front();
}

void ObjectStore::replaced(QPDFObjectHandle container, QPDFObjectHandle old) {
  if (!old.isInitialized() || !isPlain(old)) return;
  if (container.isArray() ? old.isNumber() : container.hasKey("/Rect")) discard(old);
}

// Takes the value by reference, because who holds it is told by counting its handles, and these cannot be moved.
void ObjectStore::release(QPDFObjectHandle& value, int depth) {
  constexpr int kDeepest = 32;
  if (depth > kDeepest || (value.isIndirect() && !value.isStream())) return;
  const uint32_t place = placeOf(value);
  // A direct array with a handle may count 3: this variable, the temporary from getObj and the
  // place. If a dictionary holds it too, the count is 4 and the array stays.
  const long ours = 2 + (place ? 1 : 0) + (value.isIndirect() ? 1 : 0);  // here twice, the place, qpdf's table
  if (value.getObj().use_count() > ours) return;

  std::vector<QPDFObjectHandle> contents;
  if (value.isStream()) {
    if (!value.getDict().getKey("/Subtype").isNameAndEquals("/Form")) return;
    contents.push_back(value.getDict());
    // The stream has to let go of its old dictionary, or the count would keep that dictionary from
    // being released below.
    value.replaceDict(QPDFObjectHandle::newDictionary());
    value.replaceStreamData("", QPDFObjectHandle::newNull(), QPDFObjectHandle::newNull());
    // The stream stays in qpdf's table under its number and waits there for newStream. Its old
    // handle goes with the place below.
    spareStreams_.push_back(value);
  } else if (value.isDictionary()) {
    for (const auto& [key, entry] : value.getDictAsMap()) contents.push_back(entry);
  } else if (value.isArray()) {
    contents = value.getArrayAsVector();
  }
  if (place) removePlace(place);
  // The container must be gone before its contents are looked at, since it holds each of them once
  // more and their counts would be too high.
  value = {};
  for (QPDFObjectHandle& inner : contents) release(inner, depth + 1);
}

QPDFObjectHandle ObjectStore::newStream() {
  if (spareStreams_.empty()) return pdf_->newStream();
  QPDFObjectHandle stream = spareStreams_.back();
  spareStreams_.pop_back();
  return stream;
}

// --- Changes -------------------------------------------------------------------------------------

QPDFObjGen ObjectStore::ownerOf(MoxObj handle) const {
  if (!handle) return {};  // an object that was destroyed has the null handle
  const Place& place = places_[handle.index];
  // An indirect object is its own owner; for a direct value the place remembers it.
  return place.object.isIndirect() ? place.object.getObjGen() : place.owner;
}

void ObjectStore::place(const QPDFObjectHandle& value, MoxObj container) { settle(value, ownerOf(container)); }

// Tells a direct container, and those in it, whom they belong to. Nobody writes into other values.
void ObjectStore::settle(const QPDFObjectHandle& value, QPDFObjGen owner) {
  // Stopping at references also ends the walk, since objects can lead back to themselves only
  // through these.
  if (value.isIndirect() || !isContainer(value)) return;
  if (const uint32_t place = placeOf(value)) places_[place].owner = owner;
  settleContents(value, owner);
}

void ObjectStore::settleContents(QPDFObjectHandle container, QPDFObjGen owner) {
  if (container.isStream()) {
    settle(container.getDict(), owner);
  } else if (container.isDictionary()) {
    for (const auto& [key, entry] : container.getDictAsMap()) settle(entry, owner);
  } else if (container.isArray()) {
    for (const QPDFObjectHandle& element : container.getArrayAsVector()) settle(element, owner);
  }
}

void ObjectStore::changed(const QPDFObjectHandle& container) {
  QPDFObjGen owner = container.getObjGen();
  if (!container.isIndirect()) {
    // A direct container without a place has no known owner, and the whole document then counts as
    // changed.
    const uint32_t place = placeOf(container);
    if (place) owner = places_[place].owner;
  }
  noteChange(owner);
  // An array from handleOfNew belongs to kNobody. Once it was put into object 12 and this has run,
  // its owner is 12, and later writing into the array notes 12. Without this step such a change
  // would be missed by the save.
  settleContents(container, owner);  // values with handles may have been put into it
}

// Does not look into the container: new values in it get their owner through place.
void ObjectStore::changed(MoxObj container) { noteChange(ownerOf(container)); }

void ObjectStore::changed() { noteChange(QPDFObjGen()); }

void ObjectStore::forgetChanges() {
  changedObjects_.clear();
  // Without this, the next change to the same object would be taken for one noted already, though
  // the set is empty now.
  lastChanged_ = {};
  everythingMayDiffer_ = false;
}

void ObjectStore::noteChange(QPDFObjGen owner) {
  if (owner.isIndirect()) {
    if (owner != lastChanged_) noteIn(changedObjects_, owner);
    lastChanged_ = owner;
  } else if (owner != kNobody) {
    // An unknown owner could be any object, so the changed ones no longer tell enough. A value of
    // kNobody is in no container yet, and sets just the modified marks.
    everythingMayDiffer_ = true;
  }
  modified_ = true;
  if (document_) document_->setFlags(kDocNeedsSave);
}

// --- From handles to objects ---------------------------------------------------------------------

QPDFObjectHandle objectIfAny(MoxObj handle) {
  static const auto& null = *new QPDFObjectHandle(QPDFObjectHandle::newNull());
  if (!handle) return null;
  ObjectStore* store = ObjectStore::find(handle);
  return store ? store->object(handle) : QPDFObjectHandle();
}

QPDFObjectHandle objectOf(MoxObj handle) {
  QPDFObjectHandle object = objectIfAny(handle);
  // Reached for a closed store, and also for a value that was forgotten or released while its
  // store is open.
  if (!object.isInitialized()) raise(kErrorDocumentGone, "This object is gone.");
  return object;
}

}  // namespace viewer
