/*
 * Stores and finds appearance forms in a name tree of the document, under a key made of name,
 * language and rotation. Both functions build the key in the same way, so a form put in for one
 * language or rotation is not found for another. Names that begin with "#" are neither stored nor
 * looked up.
 */
#include "plugin/appearance/objects/CachedAP.h"

#include <string>

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"

namespace {

constexpr char kTree[] = "AP";

// Stamps look different in each language. UTF-16, because that is how the tree is in files that exist.
std::string keyOf(const CEStr& name, int32_t rotation, const char* language = nullptr) {
  // At most three characters of the language count: "Approved" in "DEU", turned by 90, becomes
  // "Approved-DEU-90" before the conversion to UTF-16.
  const std::string code = language ? language : HavrView::languageCode();
  CEStr key = name + "-" + code.substr(0, 3) + "-" + std::to_string(rotation);
  return std::string(key.setEncoding(EStrEncoding::utf16).bytes());
}

// These change with every use: the time, the name of the reader.
bool isDynamic(const CEStr& name) { return name.startsWith("#"); }

}  // namespace

MoxObj getCachedAP(PDDoc document, const CEStr& name, int32_t rotation) {
  MoxObj form;
  if (!document || isDynamic(name)) return form;
  guarded([&] {
    const PDNameTree tree = PDModel::nameTree(document, kTree, false);
    if (!PDModel::isNameTreeValid(tree)) return;
    const std::string key = keyOf(name, rotation);
    const MoxObj found = PDModel::nameTreeValue(tree, key.data(), int32_t(key.size()));
    // An entry of another type counts as absent, so the caller gets the null object.
    if (Mox::objectType(found) == kMoxStream) form = found;
  });
  return form;
}

void putCachedAP(PDDoc document, const CEStr& name, MoxObj form, int32_t rotation, const char* language) {
  if (!document || isDynamic(name)) return;
  guarded([&] {
    const PDNameTree tree = PDModel::nameTree(document, kTree, bool(form));
    if (!PDModel::isNameTreeValid(tree)) return;
    const std::string key = keyOf(name, rotation, language);
    if (!form) return PDModel::removeNameTreeValue(tree, key.data(), int32_t(key.size()));
    const MoxDoc objects = PDModel::objectStore(document);
    // An object can only be referred to within its own document, so a foreign form needs a copy
    // here.
    const MoxObj own = Mox::documentOfObject(form) == objects ? form : Mox::copyObject(form, objects, true);
    PDModel::putNameTreeValue(tree, Mox::newString(objects, false, key.data(), int32_t(key.size())), own);
  });
}
