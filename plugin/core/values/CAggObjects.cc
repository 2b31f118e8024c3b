// What PDF objects, their documents, pages and annotations become, and how values become PDF objects.
#include <cmath>

#include "host/api/MoxNumbers.h"
#include "host/api/PDModel.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/CAggConverter.h"
#include "plugin/core/values/CAggEntries.h"
#include "plugin/core/values/HFPDColorValue.h"

namespace {

// Answers null for objects of a document that is no PDF document.
PDDoc documentOf(MoxDoc objects) {
  PDDoc document;
  // A failure in the host ends here and leaves the document null, which pageOf then answers with a
  // null page.
  guarded([&] { document = PDModel::documentFromObjectStore(objects); });
  return document;
}

CAgg pageOf(PDDoc document, int32_t number) {
  if (!document || number < 0) return PDPage();
  return PDPage(CSmartPDPage(document, number));  // the value has a reference of its own
}

CAgg::Vector elementsOf(MoxObj array) {
  CAgg::Vector elements;
  // Anything but an array gives no elements, so the records made from them have no numbers to
  // start from.
  if (Mox::objectType(array) != kMoxArray) return elements;
  const int32_t length = Mox::arrayLength(array);
  elements.reserve(std::size_t(length));
  for (int32_t i = 0; i < length; i++) elements.emplace_back(Mox::elementValue(array, i));
  return elements;
}

CAgg::HSAtomMap entriesOf(MoxObj dictionary) {
  CAgg::HSAtomMap entries;
  if (Mox::objectType(dictionary) != kMoxDictionary) return entries;
  // The host takes a plain function, so this one captures nothing and gets the map through the
  // untyped pointer.
  const auto addEntry = [](MoxObj key, MoxObj value, void* entries) {
    (*static_cast<CAgg::HSAtomMap*>(entries))[Mox::nameValue(key)] = value;
    return true;
  };
  Mox::enumerateEntries(dictionary, addEntry, &entries);
  return entries;
}

}  // namespace

// --- From PDF objects and what belongs to them -----------------------------------------------------------

CAgg CAggConverter::convertMoxObj(MoxObj object) const {
  // Objects come first: if one will do, nothing is read from it, and at most it is copied into the
  // target.
  if (allowsObject()) return objectOrShadow(inTarget(object));
  const int32_t type = Mox::objectType(object);
  if (allows(CAgg::kPDAnnot)) return PDModel::annotationFromObject(object);
  if (allows(CAgg::kPDPage)) {
    // Only a dictionary can be a page. The -1 for all else makes pageOf answer a null page.
    const int32_t number = type == kMoxDictionary ? PDModel::pageNumberFromObject(object) : -1;
    return pageOf(documentOf(Mox::documentOfObject(object)), number);
  }
  // Texts come before numbers, so a request that allows both gets the number as text. Narrowing
  // the request to one kind keeps convertTo from picking another.
  for (CAgg::CAggType kind : {CAgg::kCHSText, CAgg::kEStr}) {
    if (allows(kind)) return convertTo(kind, CEStr::adopt(EStrNewFromMoxObjImpl(object)));
  }
  if (allows(CAgg::kHSInt32)) {
    if (type == kMoxInteger) return Mox::integerValue(object);
    // 2.5 becomes 3 and -2.5 becomes -2. The way through convertdouble then limits the result to
    // what fits, and since the fraction is already gone, cutting it off there changes nothing.
    if (type == kMoxReal) return convertdouble(std::floor(double(Mox::realValue(object)) + 0.5));  // halves upward
    return convertvoid();
  }
  // No other type is read as a truth value: the integer 1 gives false here, though convertHSInt32
  // would make it true.
  if (allows(CAgg::kHSBool)) return type == kMoxBoolean ? CAgg(Mox::booleanValue(object)) : convertvoid();
  if (allows(CAgg::kDouble)) {
    if (type == kMoxInteger) return double(Mox::integerValue(object));
    return type == kMoxReal ? CAgg(double(Mox::realValue(object))) : convertvoid();
  }
  if (allows(CAgg::kPDColorValueRec)) {
    const std::optional<PDColorValue> color = HFPDColorValueFromMoxObj(object);
    return color ? CAgg(*color) : convertvoid();
  }
  // A date is a string in PDF, so its text is read by convertEStr.
  if (allows(CAgg::kHSTimeRec)) return convertTo(CAgg::kHSTimeRec, CEStr::adopt(EStrNewFromMoxObjImpl(object)));
  for (CAgg::CAggType kind :
       {CAgg::kFixedPoint, CAgg::kFixedRect, CAgg::kCFPRect, CAgg::kFixedMatrix, CAgg::kFixedQuad}) {
    // The record is built from the elements by convertvector. When several kinds are allowed, the
    // order of this list decides.
    if (allows(kind)) return convertTo(kind, elementsOf(object));
  }
  if (allows(CAgg::kHSAtomMap)) return entriesOf(object);
  // The entries are collected by atom first; convertHSAtommap then spells out the keys.
  if (allows(CAgg::kMap)) return convertTo(CAgg::kMap, entriesOf(object));
  if (allows(CAgg::kVector)) return elementsOf(object);
  if (allows(CAgg::kPDDoc)) return documentOf(Mox::documentOfObject(object));
  if (allows(CAgg::kMoxDoc)) return Mox::documentOfObject(object);
  if (allows(CAgg::kPDTextSelectRangeRec)) return convertTo(CAgg::kPDTextSelectRangeRec, elementsOf(object));
  // Comes last, so any kind above wins. An object that is no name gives kNoAtom when an atom is
  // all that was asked for.
  if (allows(CAgg::kHSAtom) && type == kMoxName) return Mox::nameValue(object);
  return convertvoid();
}

CAgg CAggConverter::convertCMoxObjShadow(const CMoxObjShadow& shadow) const {
  const MoxObj object = shadow.getMoxObj();
  if (!allowsObject()) return convertMoxObj(object);
  const MoxObj placed = inTarget(object);
  // The shadow itself is kept only if its object did not have to be copied; a shadow of the old
  // object would still point into the other document.
  return allows(CAgg::kCMoxObjShadow) && placed == object ? CAgg(shadow) : objectOrShadow(placed);
}

CAgg CAggConverter::convertMoxDoc(MoxDoc document) const {
  if (allows(CAgg::kPDDoc)) return documentOf(document);
  if (allows(CAgg::kHSBool)) return bool(document);
  return convertvoid();
}

CAgg CAggConverter::convertPDDoc(PDDoc document) const {
  // The host is not asked about a null document.
  if (allows(CAgg::kMoxDoc)) return document ? PDModel::objectStore(document) : MoxDoc();
  if (allows(CAgg::kHSBool)) return bool(document);
  return convertvoid();
}

CAgg CAggConverter::convertPDAnnot(PDAnnot annotation) const {
  const MoxObj object = PDModel::annotationObject(annotation);
  // With a target this makes a copy even if the annotation already belongs to that document,
  // unlike inTarget. Without one it answers the annotation's own object.
  if (allowsObject()) return objectOrShadow(target_ ? Mox::copyObject(object, target_, true) : object);
  const MoxDoc document = Mox::documentOfObject(object);
  if (allows(CAgg::kPDPage)) return pageOf(documentOf(document), PDModel::annotationPageNumber(annotation));
  if (allows(CAgg::kMoxDoc)) return document;
  if (allows(CAgg::kPDDoc)) return documentOf(document);
  if (allows(CAgg::kHSBool)) return PDModel::isAnnotationValid(annotation);
  return convertvoid();
}

CAgg CAggConverter::convertPDPage(PDPage page) const {
  // A null page gets a null object, so that the lines below have one to work with, but it is not
  // copied into the target.
  const MoxObj object = page ? PDModel::pageObject(page) : Mox::newNull();
  if (allowsObject()) return objectOrShadow(target_ && page ? Mox::copyObject(object, target_, true) : object);
  // The -1 cannot be taken for a page, as pageOf accepts 0 and refuses negative numbers.
  if (allows(CAgg::kHSInt32)) return page ? PDModel::pageNumber(page) : -1;
  if (allows(CAgg::kPDDoc)) return page ? PDModel::pageDocument(page) : PDDoc();
  if (allows(CAgg::kMoxDoc)) return Mox::documentOfObject(object);
  if (allows(CAgg::kHSBool)) return bool(page);
  return convertvoid();
}

// --- New PDF objects -------------------------------------------------------------------------------------

CAgg CAggConverter::objectOrShadow(MoxObj object) const {
  // If both kinds are allowed, the plain object wins.
  return allows(CAgg::kMoxObj) ? CAgg(object) : CAgg(CMoxObjShadow(object));
}

// A direct number, name or the like is copied even within its document: it has a place there already.
MoxObj CAggConverter::inTarget(MoxObj object) const {
  if (!target_ || !object) return object;
  // Relies on the order of the type constants: those up to kMoxName count as plain. Indirect
  // objects and containers that are already in the target are used as they are.
  const bool isPlain = !Mox::isIndirect(object) && Mox::objectType(object) <= kMoxName;
  return isPlain || Mox::documentOfObject(object) != target_ ? Mox::copyObject(object, target_, true) : object;
}

MoxObj CAggConverter::newContent(CAgg& value) const {
  // Ends the descent. The outermost container has depth 0 and converts its contents with depth 1;
  // a container at depth kDeepest gets nulls in place of its contents.
  if (depth_ >= CAgg::kDeepest) return Mox::newNull();
  // Asks for kMoxObj alone, so a value that has no form in PDF, such as an icon, arrives as a null
  // object. The value is used up by this.
  return CAggConverter(CAgg::kMoxObj, target_, depth_ + 1).convert(std::move(value)).toMoxObj();
}

// What the host refuses to take into a dictionary or array is left out.

template <class Entries>
CAgg CAggConverter::newDictionary(Entries& entries) const {
  return newObject([&](MoxDoc target) {
    const MoxObj dictionary = Mox::newDictionary(target, true, int32_t(entries.size()));
    for (auto& [key, value] : entries) {
      // Each entry is guarded by itself, so a refused one does not cost the others.
      guarded([&] { Mox::putEntry(dictionary, atomOfKey(key), newContent(value)); });
    }
    return dictionary;
  });
}
// The body of the template is known only in this file, while convertmap and convertHSAtommap call
// it from another. A further kind of map needs a line here, or the program does not link.
template CAgg CAggConverter::newDictionary(CAgg::Map& entries) const;
template CAgg CAggConverter::newDictionary(CAgg::HSAtomMap& entries) const;

CAgg CAggConverter::newArray(CAgg::Vector& elements) const {
  return newObject([&](MoxDoc target) {
    const MoxObj array = Mox::newArray(target, false, int32_t(elements.size()));
    for (std::size_t i = 0; i < elements.size(); i++) {
      // The index counts on past a refused element, so the ones after it keep their numbers.
      guarded([&] { Mox::putElement(array, int32_t(i), newContent(elements[i])); });
    }
    return array;
  });
}

CAgg CAggConverter::newFixedArray(std::initializer_list<HSFixed> numbers) const {
  // The numbers need to live only during this call, since newObject runs the function at once.
  return newObject([&](MoxDoc target) { return Mox::newNumbers(target, numbers.begin(), int32_t(numbers.size())); });
}
