/*
 * Wraps six operations of the object table that write into dictionaries and arrays, so that
 * annotations and fonts hear of such writes. A wrapper runs the operation that it replaced, then a
 * procedure with the same arguments, which finds the document through the store of the written
 * object and does nothing when there is no store. Written entries are told to annotations and
 * fonts, changes of arrays to annotations only.
 */
#include "host/pdf/objects/DirectWrites.h"

#include "host/api/MoxWrites.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/Fonts.h"

namespace viewer {
namespace {

Document* documentAround(MoxObj object) {
  ObjectStore* store = ObjectStore::find(object);
  return store ? store->document() : nullptr;
}

void entryWritten(MoxObj dictionary, HSAtom key) {
  Document* document = documentAround(dictionary);
  if (!document) return;
  document->part<Annotations>().entryWritten(dictionary, key);
  document->part<Fonts>().forget(dictionary);
}

void elementRemoved(MoxObj array, int32_t) {
  if (Document* document = documentAround(array)) document->part<Annotations>().arrayWritten(objectIfAny(array));
}

void elementWritten(MoxObj array, int32_t index, MoxObj element) {
  if (objectIfAny(element).isDictionary()) elementRemoved(array, index);  // numbers are written by the thousand
}

// Runs a procedure after each call of an operation.
template <const auto& Operation, auto After, class Function>
struct Follower;
template <const auto& Operation, auto After, class... Arguments>
struct Follower<Operation, After, void(Arguments...)> {
  // Operation and procedure are template arguments, so each pair has a pointer of its own, and
  // call() finds what it replaced without any context.
  static inline void (*operation)(Arguments...) = nullptr;
  static void call(Arguments... arguments) {
    operation(arguments...);
    After(arguments...);
  }
};

template <const auto& Operation, auto After>
void follow(HostTable& table) {
  using Function = typename std::remove_cvref_t<decltype(Operation)>::Function;
  using Followed = Follower<Operation, After, Function>;
  // The entry is read before it is replaced, and an operation may be followed only once: otherwise
  // the wrapper would find itself here and call itself without end.
  Followed::operation = reinterpret_cast<Function*>(table.requiredEntry(Operation.selector, Operation.name()));
  table.provide<Operation, &Followed::call>();
}

}  // namespace

void followDirectWrites() {
  HostTable& objects = *gMoxHFT;
  follow<Mox::putEntry, [](MoxObj dictionary, HSAtom key, MoxObj) { entryWritten(dictionary, key); }>(objects);
  follow<Mox::putNumbers,
         [](MoxObj dictionary, HSAtom key, const HSFixed*, int32_t) { entryWritten(dictionary, key); }>(objects);
  follow<Mox::removeEntry, &entryWritten>(objects);
  follow<Mox::putElement, &elementWritten>(objects);
  follow<Mox::insertElement, &elementWritten>(objects);
  follow<Mox::removeElement, &elementRemoved>(objects);
}

}  // namespace viewer
