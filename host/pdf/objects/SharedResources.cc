/*
 * Copies a resource dictionary into a target document and uses earlier copies again where the
 * content is equal. copyResources goes through the kinds and their named entries, and sharedCopyOf
 * looks indirect ones up in a table that the target document keeps, by the hash of their
 * Description. One ObjectCopier serves the whole call.
 */
#include "host/pdf/objects/SharedResources.h"

#include "host/pdf/documents/Documents.h"
#include "host/pdf/objects/ObjectCopier.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

// An object with all that it refers to, as a text that is equal for equal objects of any two documents.
class Description {
 public:
  explicit Description(const Object& object) {
    appendReference(object);
    // By index, since appendValue adds the objects that it meets to met_ and so makes the loop
    // longer. Each object gets in once, so circles of references end.
    for (size_t i = 0; i < met_.size(); ++i) appendValue(met_[i]);
  }
  const std::string& text() const { return text_; }

 private:
  // Copies leave out what leads to pages.
  static bool isLeftOut(Object object) {
    return object.isNull() || object.isDictionaryOfType("/Page") || object.isDictionaryOfType("/Pages");
  }

  void append(const Object& object) {
    if (isLeftOut(object))
      text_ += "null ";
    else
      object.isIndirect() ? appendReference(object) : appendValue(object);
  }

  void appendReference(const Object& object) {
    // Objects are numbered in the order in which they are met, not as in their file, so texts from
    // two documents can be equal.
    const auto [known, isNew] = numbers_.try_emplace(object.getObjGen(), met_.size());
    if (isNew) met_.push_back(object);
    text_ += std::to_string(known->second) + " R ";
  }

  // Takes its object by value: it may come from met_, whose elements move when it grows.
  void appendValue(Object object) {
    const bool isStream = object.isStream();
    if (isStream) {
      const std::string data = storedData(object);
      // The length in front keeps the data from being mistaken for the syntax behind them.
      text_ += std::to_string(data.size()) + " stream ";
      text_ += data;
      object = object.getDict();
    }
    if (object.isDictionary()) {
      text_ += "<<";
      for (const auto& [key, value] : object.getDictAsMap()) {
        // An entry that is left out counts as none; in an array append writes null instead, for
        // places matter there.
        if (isLeftOut(value) || (isStream && key == "/Length")) continue;
        text_ += key + ' ';
        append(value);
      }
      text_ += ">>";
    } else if (object.isArray()) {
      text_ += '[';
      for (const Object& element : object.getArrayAsVector()) append(element);
      text_ += ']';
    } else {
      text_ += object.unparseResolved() + ' ';
    }
  }

  std::string text_;
  std::vector<Object> met_;
  std::map<QPDFObjGen, size_t> numbers_;
};

// The resources that have come into a document, by the hash of their description.
struct CopiedResources : std::unordered_map<size_t, Object> {
  explicit CopiedResources(Document&) {}
};

Object sharedCopyOf(const Object& resource, ObjectCopier& copier, ObjectStore& target) {
  if (!resource.isIndirect() || !target.document() || ObjectCopier::sharesCopies(target.pdf()))
    return copier.copy(resource);
  const Description description(resource);
  // A new hash gives an uninitialised handle here. Comparing the texts also catches two different
  // resources with one hash; the later one then takes the place.
  Object& known = target.document()->part<CopiedResources>()[std::hash<std::string>()(description.text())];
  // The copy may have been changed since it came.
  if (!known.isInitialized() || Description(known).text() != description.text()) known = copier.copy(resource);
  return known;
}

}  // namespace

Object copyResources(Object resources, ObjectStore& target) {
  ObjectCopier copier(target.pdf());
  Object copy = Object::newDictionary();
  if (!resources.isDictionary()) return copy;
  for (auto& [kind, entries] : resources.getDictAsMap()) {
    Object named =
        copy.replaceKeyAndGetNew(kind, entries.isDictionary() ? Object::newDictionary() : copier.copy(entries));
    if (entries.isDictionary())
      for (const auto& [name, resource] : entries.getDictAsMap())
        named.replaceKey(name, sharedCopyOf(resource, copier, target));
  }
  return copy;
}

}  // namespace viewer
