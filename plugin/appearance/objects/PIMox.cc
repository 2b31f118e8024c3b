/*
 * Reads and writes dictionary entries, making new values in the document that the dictionary
 * belongs to. Matrices and rectangles pass through shared number helpers, and page boxes and
 * rotation are looked up along the chain of parents. Walks through parents or children remember
 * what they have visited, so that they end even when the objects refer to each other in a circle.
 */
#include "plugin/appearance/objects/PIMox.h"

#include <initializer_list>
#include <set>
#include <vector>

#include "host/api/MoxNumbers.h"
#include "host/api/MoxWrites.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"

namespace {

constinit const CLazyAtom MediaBox_K{"MediaBox"};

constexpr int32_t kErrorCycle = 4;

// An entry of the wrong type is replaced, and its old content is no longer under the key. The
// caller gets the same object that was put there, so it can be filled afterwards.
MoxObj ensure(MoxObj dictionary, HSAtom key, MoxType type, const auto& make, bool indirect) {
  MoxObj value = Mox::entryValue(dictionary, key);
  if (Mox::objectType(value) == type) return value;
  value = make(Mox::documentOfObject(dictionary), indirect, 0);
  Mox::putEntry(dictionary, key, value);
  return value;
}

void putNumbers(MoxObj dictionary, HSAtom key, std::initializer_list<HSFixed> numbers) {
  Mox::putNumbers(dictionary, key, numbers.begin(), int32_t(numbers.size()));
}

// The rectangle is empty when there are no four numbers.
HSFixedRect readRect(const auto& read) {
  HSFixed sides[4];
  int32_t count = 0;
  // When reading raises, count stays 0 and the result is the empty rectangle.
  guarded([&] { count = read(sides); });
  // The array [0 0 612 792] gives left 0, bottom 0, right 612 and top 792.
  return count == 4 ? HSFixedRect{.left = sides[0], .top = sides[3], .right = sides[2], .bottom = sides[1]}
                    : HSFixedRect();
}

}  // namespace

void PIMoxPutName(MoxObj dictionary, HSAtom key, HSAtom name) {
  Mox::putEntry(dictionary, key, Mox::newName(Mox::documentOfObject(dictionary), false, name));
}

void PIMoxPutInteger(MoxObj dictionary, HSAtom key, int32_t number) {
  Mox::putEntry(dictionary, key, Mox::newInteger(Mox::documentOfObject(dictionary), false, number));
}

void PIMoxPutBoolean(MoxObj dictionary, HSAtom key, bool value) {
  Mox::putEntry(dictionary, key, Mox::newBoolean(Mox::documentOfObject(dictionary), false, value));
}

MoxObj PIMoxArrayEnsure(MoxObj dictionary, HSAtom key, bool indirect) {
  return ensure(dictionary, key, kMoxArray, Mox::newArray, indirect);
}

MoxObj PIMoxDictEnsureEx(MoxObj dictionary, HSAtom key, bool indirect) {
  return ensure(dictionary, key, kMoxDictionary, Mox::newDictionary, indirect);
}

MoxObj PIMoxDictEnsure(MoxObj dictionary, HSAtom key) { return PIMoxDictEnsureEx(dictionary, key, false); }

HSFixedMatrix PIMoxGetMatrix(MoxObj dictionary, HSAtom key) {
  HSFixed numbers[6];
  // Five numbers are as good as none: a partly read matrix is not used.
  if (!dictionary || Mox::entryNumbers(dictionary, key, numbers, 6) < 6) return {};
  return {numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]};
}

void PIMoxPutMatrix(MoxObj dictionary, HSAtom key, const HSFixedMatrix& m) {
  putNumbers(dictionary, key, {m.a, m.b, m.c, m.d, m.h, m.v});
}

HSFixedRect PIMoxMakeRect(MoxObj array) {
  return readRect([array](HSFixed* sides) { return array ? Mox::readNumbers(array, sides, 4) : 0; });
}

HSFixedRect PIMoxGetRect(MoxObj dictionary, HSAtom key) {
  return readRect([=](HSFixed* sides) { return Mox::entryNumbers(dictionary, key, sides, 4); });
}

void PIMoxPutRect(MoxObj dictionary, HSAtom key, const HSFixedRect& rect) {
  putNumbers(dictionary, key, {rect.left, rect.bottom, rect.right, rect.top});
}

MoxObj PIMoxObjInheritedValue(MoxObj object, HSAtom key, bool formFallBack) {
  // Asked for before the loop, because object is null once the chain has ended.
  const MoxDoc document = Mox::documentOfObject(object);
  std::set<MoxObj> seen;
  while (object) {
    // Looking for the value comes before the test for a cycle, so a circular chain raises only
    // when none of its members has the key.
    if (const MoxObj value = Mox::entryValue(object, key)) return value;
    // Inserting fails for an object already seen, which means that the parents lead back to it.
    if (!seen.insert(object).second) raiseHostError(kErrorCycle);
    object = Mox::entryValue(object, Parent_K);
  }
  return formFallBack ? Mox::entryValue(Mox::entryValue(Mox::documentCatalog(document), InteractiveForm_K), key)
                      : MoxObj();
}

HSFixedRect HFMoxGetCropBox(MoxObj page) {
  const MoxObj cropBox = PIMoxObjInheritedValue(page, CropBox_K);
  // A crop box of another type is treated like a missing one; the media box may then come from an
  // ancestor, too.
  return PIMoxMakeRect(Mox::objectType(cropBox) == kMoxArray ? cropBox : PIMoxObjInheritedValue(page, MediaBox_K));
}

int32_t HFMoxGetGetRotate(MoxObj page) {
  const MoxObj rotation = PIMoxObjInheritedValue(page, Rotate_K);
  // Without an integer the page counts as not turned.
  return Mox::objectType(rotation) == kMoxInteger ? Mox::integerValue(rotation) : 0;
}

void HFRecursiveMoxDictRemove(MoxObj dictionary, HSAtom key) {
  // Starting with the dictionary itself in the set spares its own entry, even when a descendant
  // lists it as a child.
  std::set<MoxObj> seen{dictionary};
  // A list of open parents takes the place of recursion, so a deep tree does not fill the call
  // stack. The last one added is visited next.
  std::vector<MoxObj> parents{dictionary};
  while (!parents.empty()) {
    const MoxObj children = Mox::entryValue(parents.back(), children_K);
    parents.pop_back();
    // Without an array of children this is a leaf, and the walk goes on with the next open parent.
    if (Mox::objectType(children) != kMoxArray) continue;
    for (int32_t i = 0, count = Mox::arrayLength(children); i < count; ++i) {
      const MoxObj child = Mox::elementValue(children, i);
      // A child listed twice, or under two parents, is handled once.
      if (!seen.insert(child).second) continue;
      Mox::removeEntry(child, key);
      parents.push_back(child);
    }
  }
}
