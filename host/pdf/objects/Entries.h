// Looking into objects of a file that may hold anything in any place.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>
#include <unordered_map>
#include <vector>

#include "host/pdf/objects/Numbers.h"

namespace viewer {

using Object = QPDFObjectHandle;
using Identity = const QPDFObject*;  // the same for all handles of one object, while one of them lives

inline Identity identityOf(const Object& object) { return object.getObjectPtr(); }

// A set of objects that were met. It keeps them, so that no other object can take the identity of one.
class Seen {
 public:
  bool isNew(const Object& object) { return objects_.try_emplace(identityOf(object), object).second; }

 private:
  std::unordered_map<Identity, Object> objects_;
};

// Answers the dictionary itself, or that of a stream; else a null object.
inline Object entriesOf(Object object) {
  return object.isStream() ? object.getDict() : object.isDictionary() ? object : Object::newNull();
}

// Answers a null object where there is no such entry.
inline Object entry(const Object& object, const std::string& key) {
  Object entries = entriesOf(object);
  return entries.isNull() ? entries : entries.getKey(key);
}

inline bool hasName(const Object& object, const std::string& key, const std::string& name) {
  return entry(object, key).isNameAndEquals(name);
}

inline double numberEntry(const Object& object, const std::string& key, double fallback) {
  Object number = entry(object, key);
  return number.isNumber() ? numberOf(number) : fallback;
}

// Answers the items of an array, and none for null; anything else is the only item.
inline std::vector<Object> itemsOf(Object object) {
  return object.isArray() ? object.getArrayAsVector() : object.isNull() ? std::vector<Object>() : std::vector{object};
}

inline std::vector<Object> valuesOf(Object dictionary) {
  std::vector<Object> values;
  if (dictionary.isDictionary())
    for (const auto& [key, value] : dictionary.getDictAsMap()) values.push_back(value);
  return values;
}

// Answers no number unless all items are numbers.
inline std::vector<double> numbersOf(const Object& array) {
  std::vector<double> numbers;
  for (Object& item : itemsOf(array)) {
    if (!item.isNumber()) return {};
    numbers.push_back(numberOf(item));
  }
  return numbers;
}

}  // namespace viewer
