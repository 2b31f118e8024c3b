/*
 * Changes the objects of a document in memory for the time of a save, so that a writer finds only
 * what it may write. The constructor visits each object, cuts links to what is left out and
 * replaces names that the library cannot take. Every change leaves a step in changes_ that
 * reverses it, and the destructor runs these steps. So the object must live until the writing is
 * done.
 */
#include "host/pdf/saving/WritableObjects.h"

#include "host/pdf/objects/FileSyntax.h"

namespace viewer {

std::vector<QPDFObjectHandle> allObjectsOf(QPDF& pdf) {
  for (const auto& [number, entry] : pdf.getXRefTable()) pdf.getObject(number);  // or not all are in the list
  return pdf.getAllObjects();
}

// Once the delegated constructor has finished, C++ runs the destructor even if this body raises,
// for example when the monitor stops the save.
WritableObjects::WritableObjects(QPDF& pdf, Names names, Test isLeftOut, SaveProgress* progress)
    : WritableObjects() {  // a failure takes changes back
  names_ = names;
  isLeftOut_ = std::move(isLeftOut);
  progress_ = progress;
  constexpr size_t kSlice = 500;
  size_t count = 0;
  for (const QPDFObjectHandle& object : allObjectsOf(pdf)) {
    if (progress && count++ % kSlice == 0) progress->goesOn();
    // Nested values have no number of their own, so unlinked_ records the object that holds them.
    change(current_ = object);
  }
}

WritableObjects::~WritableObjects() {
  // Goes backwards, because each step restores what stood there just before its own change.
  for (auto change = changes_.rbegin(); change != changes_.rend(); ++change) (*change)();
  namesDiffer(false);
}

// The contents of a page would not find what they name, if somebody drew it now.
void WritableObjects::namesDiffer(bool differ) {
  if (progress_) progress_->keepQuiet(differ);
}

bool WritableObjects::isUnwritable(const std::string& name) const {
  return names_ == Names::kForLibrary && name.find('#') != name.npos;
}

bool WritableObjects::isLeftOut(const std::string& key, const QPDFObjectHandle& value) const {
  return value.isIndirect() && isLeftOut_ && isLeftOut_(key, value);
}

void WritableObjects::change(QPDFObjectHandle object) {
  switch (object.getTypeCode()) {
    case ::ot_stream:
      return change(object.getDict());
    case ::ot_dictionary:
      // The map is a copy, so entries can be removed and renamed during the loop.
      for (auto& [key, value] : object.getDictAsMap()) changeEntry(object, key, value);
      return;
    case ::ot_array: {
      int index = 0;
      for (const QPDFObjectHandle& item : object.getArrayAsVector()) changeItem(object, index++, item);
      return;
    }
    default:
      return;
  }
}

// An item left out becomes null and is not removed, so the indexes in changes_ stay right: of two
// links the first may go, and the second is still item 1.
void WritableObjects::changeItem(QPDFObjectHandle& array, int index, const QPDFObjectHandle& item) {
  const bool isOut = isLeftOut("", item);
  if (isOut) unlinked_.push_back(current_);
  const auto name = isOut ? QPDFObjectHandle::newNull() : writable(item);
  if (!name) return;
  if (!isOut) namesDiffer(true);
  array.setArrayItem(index, *name);
  changes_.push_back([array, index, item]() mutable { array.setArrayItem(index, item); });
}

void WritableObjects::changeEntry(QPDFObjectHandle& dictionary, const std::string& key, const QPDFObjectHandle& value) {
  if (isLeftOut(key, value)) {
    removeEntry(dictionary, key);
    // /RT only says how a comment relates to the one in /IRT, and means nothing without it.
    if (key == "/IRT") removeEntry(dictionary, "/RT");
    return unlinked_.push_back(current_);
  }
  const auto name = writable(value);
  if (!name && !isUnwritable(key)) return;
  namesDiffer(true);
  // Key, value or both may be new. If only the value is, newKey equals key, so both here and in
  // the step back the removal must come first, or it would take the entry just set.
  dictionary.removeKey(key);
  const std::string newKey = isUnwritable(key) ? writableName(key).getName() : key;
  dictionary.replaceKey(newKey, name ? *name : value);
  changes_.push_back([dictionary, key, newKey, value]() mutable {
    dictionary.removeKey(newKey);
    dictionary.replaceKey(key, value);
  });
}

void WritableObjects::removeEntry(QPDFObjectHandle& dictionary, const std::string& key) {
  if (!dictionary.hasKey(key)) return;
  const QPDFObjectHandle value = dictionary.getKey(key);
  dictionary.removeKey(key);
  changes_.push_back([dictionary, key, value]() mutable { dictionary.replaceKey(key, value); });
}

// Answers what to write in place of the object, if anything; what lies in it is changed where it is.
std::optional<QPDFObjectHandle> WritableObjects::writable(QPDFObjectHandle object) {
  // The constructor's loop reaches indirect objects by itself. Following them here would never end
  // where a page and its parent refer to each other.
  if (object.isIndirect()) return {};
  if (object.isName() && isUnwritable(object.getName())) return writableName(object.getName());
  change(object);
  return {};
}

}  // namespace viewer
