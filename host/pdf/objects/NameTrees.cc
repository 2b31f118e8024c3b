/*
 * Searches and changes name trees through the handles of Mox. Everything that reads a tree goes
 * through walk(), which hands out entries as a list and an index in it, so a visitor can also
 * change the list an entry came from. Changing it moves the entries behind, which is why remove()
 * stops after its first hit and removeNames() collects before it removes. put() first turns the
 * tree into one list and then inserts in order. provideNameTrees() offers these functions in the
 * table of the host.
 */
#include "host/pdf/objects/NameTrees.h"

#include <set>
#include <vector>

#include "host/api/Mox.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"

namespace viewer {
namespace {

PDNameTree treeOf(MoxObj root) { return {root.index, root.generation}; }
MoxObj rootOf(PDNameTree tree) { return {tree.index, tree.generation}; }

// One key of a tree: where it lies in its list of keys and values.
struct Entry {
  MoxObj names;
  int32_t index;

  // The index is that of the key; its value is the next element.
  MoxObj key() const { return Mox::elementValue(names, index); }
  MoxObj value() const { return Mox::elementValue(names, index + 1); }
  bool hasKey(std::string_view bytes) const {
    QPDFObjectHandle key = objectOf(names).getArrayItem(index);
    return key.isString() && key.getStringValue() == bytes;
  }
};

// Visits the entries in their order until the visitor answers false. Trees may be deeper than the stack.
void walk(MoxObj tree, const std::function<bool(const Entry&)>& visit) {
  static const HSAtom namesKey = atom("Names"), kidsKey = atom("Kids");
  std::set<MoxObj> visited;
  std::vector<MoxObj> waiting{tree};  // the next node last
  while (!waiting.empty()) {
    const MoxObj node = waiting.back();
    waiting.pop_back();
    // A damaged tree may name a node twice or lead back to an ancestor. Each node is visited once,
    // so the walk ends.
    if (!visited.insert(node).second || !objectOf(node).isDictionary()) continue;
    if (const MoxObj names = Mox::entryValue(node, namesKey); objectOf(names).isArray())
      for (int32_t i = 0; i + 1 < Mox::arrayLength(names); i += 2)
        if (!visit({names, i})) return;
    if (const MoxObj kids = Mox::entryValue(node, kidsKey); objectOf(kids).isArray())
      for (int32_t i = Mox::arrayLength(kids); i-- > 0;) waiting.push_back(Mox::elementValue(kids, i));
  }
}

std::string_view bytesOf(const char* bytes, int32_t length) {
  return bytes && 0 < length ? std::string_view(bytes, size_t(length)) : std::string_view();
}

// Looks at the keys one by one instead of trusting /Limits or the order, so it also finds keys in
// unsorted trees. Of equal keys the first counts; without a match the answer is a null handle.
MoxObj valueOf(MoxObj tree, std::string_view key) {
  MoxObj value;
  walk(tree, [&](const Entry& entry) {
    if (!entry.hasKey(key)) return true;
    value = entry.value();
    return false;
  });
  return value;
}

// The list of keys and values of a tree without branches.
MoxObj plainListOf(MoxObj tree) {
  static const HSAtom namesKey = atom("Names"), kidsKey = atom("Kids"), limitsKey = atom("Limits");
  const MoxObj names = Mox::entryValue(tree, namesKey);
  // Such a list is used as it is, even if it isn't sorted.
  if (objectOf(names).isArray() && !Mox::hasEntry(tree, kidsKey)) return names;

  std::map<std::string, std::pair<MoxObj, MoxObj>> all;
  walk(tree, [&](const Entry& entry) {
    if (QPDFObjectHandle key = objectOf(entry.key()); key.isString())
      all.try_emplace(key.getStringValue(), entry.key(), entry.value());
    return true;
  });
  const MoxObj list = Mox::newArray(Mox::documentOfObject(tree), false, int32_t(all.size() * 2));
  for (const auto& [bytes, entry] : all) {
    Mox::putElement(list, kMoxArrayEnd, entry.first);
    Mox::putElement(list, kMoxArrayEnd, entry.second);
  }
  // The new list goes in before the branches are removed. Without /Kids, the next call takes the
  // short way above.
  Mox::putEntry(tree, namesKey, list);
  Mox::removeEntry(tree, kidsKey);
  Mox::removeEntry(tree, limitsKey);
  return list;
}

void put(MoxObj tree, MoxObj key, MoxObj value) {
  int32_t length = 0;
  const char* bytes = Mox::stringValue(key, &length);
  const std::string_view wanted(bytes, size_t(length));
  const MoxObj names = plainListOf(tree);
  int32_t index = 0;
  // Looks for the first key that isn't smaller. With A and C in the list, B passes A at 0 and
  // stops before C at 2, so key and value go to 2 and 3. A key larger than the others goes to the
  // end; for an equal one only the value is replaced.
  for (; index + 1 < Mox::arrayLength(names); index += 2) {
    QPDFObjectHandle other = objectOf(names).getArrayItem(index);
    if (!other.isString() || other.getStringValue() < wanted) continue;
    if (other.getStringValue() == wanted) return Mox::putElement(names, index + 1, value);
    break;
  }
  Mox::insertElement(names, index, key);
  Mox::insertElement(names, index + 1, value);
}

void remove(MoxObj tree, std::string_view key) {
  walk(tree, [&](const Entry& entry) {
    if (!entry.hasKey(key)) return true;
    // The value goes first, as removing the key would move it to another index.
    Mox::removeElement(entry.names, entry.index + 1);
    Mox::removeElement(entry.names, entry.index);
    return false;
  });
}

}  // namespace

MoxObj nameTreeOf(Document& document, const std::string& name, bool create) {
  static const HSAtom namesKey = atom("Names");
  const MoxDoc store = document.store().handle();
  MoxObj dictionary = Mox::documentCatalog(store);
  for (const HSAtom key : {namesKey, atom(name)}) {
    MoxObj next = Mox::entryValue(dictionary, key);
    // With create, anything else that stands here is replaced by an empty dictionary; without it,
    // the document stays unchanged.
    if (!objectOf(next).isDictionary()) {
      if (!create) return {};
      next = Mox::newDictionary(store, true, 0);
      Mox::putEntry(dictionary, key, next);
    }
    dictionary = next;
  }
  return dictionary;
}

void forEachName(MoxObj tree, const std::function<bool(MoxObj key, MoxObj value)>& visit) {
  walk(tree, [&](const Entry& entry) { return visit(entry.key(), entry.value()); });
}

void removeNames(Document& document, const std::string& tree,
                 const std::function<bool(const QPDFObjectHandle&)>& test) {
  std::vector<Entry> found;
  walk(nameTreeOf(document, tree, false), [&](const Entry& entry) {
    if (test(objectOf(entry.value()))) found.push_back(entry);
    return true;
  });
  // From the last to the first, so the indices still to come stay right: with hits at 0 and 4 of
  // one list, removing 0 first would move the other to 2.
  for (auto entry = found.rbegin(); entry != found.rend(); ++entry) {
    Mox::removeElement(entry->names, entry->index + 1);
    Mox::removeElement(entry->names, entry->index);
  }
}

void provideNameTrees() {
  HostTable& table = *gPDModelHFT;
  table.provide<PDModel::nameTree, [](PDDoc document, const char* name, bool create) {
    return treeOf(nameTreeOf(documentOf(document), name, create));
  }>();
  table.provide<PDModel::isNameTreeValid, [](PDNameTree tree) { return objectIfAny(rootOf(tree)).isDictionary(); }>();
  table.provide<PDModel::nameTreeValue, [](PDNameTree tree, const char* key, int32_t length) {
    return valueOf(rootOf(tree), bytesOf(key, length));
  }>();
  table.provide<PDModel::putNameTreeValue,
                [](PDNameTree tree, MoxObj key, MoxObj value) { put(rootOf(tree), key, value); }>();
  table.provide<PDModel::removeNameTreeValue,
                [](PDNameTree tree, const char* key, int32_t length) { remove(rootOf(tree), bytesOf(key, length)); }>();
  table.provide<PDModel::enumerateNameTree, [](PDNameTree tree, PDModel::NameTreeVisitor* visit, void* clientData) {
    // The visitor's answer is passed on, so a caller's false ends the walk.
    forEachName(rootOf(tree), [&](MoxObj key, MoxObj value) { return visit(key, value, clientData); });
  }>();
}

}  // namespace viewer
