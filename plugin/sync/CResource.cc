/*
 * Keeps the graph of resources and derives from it which nodes hold contents. Each link is stored
 * at both ends, in dependencies_ of the parent and parents_ of the child, and the two have to
 * change together. After a change of links or references, recountUses counts the uses of a node
 * and of what lies below it, and setUseCount loads or empties contents when a count leaves or
 * reaches zero. A node that loses its last parent leaves the graph and lets go of its own
 * dependencies in turn. Methods that unlink hold shared pointers, because the manager may let go
 * of a node while it is still running.
 */
#include "plugin/sync/CResource.h"

#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/link/CCommands.h"

namespace {

std::vector<ResourceID> idsOf(const std::map<ResourceID, CResource*>& links) {
  const auto ids = std::views::keys(links);
  return {ids.begin(), ids.end()};
}

}  // namespace

// Takes over what the database has of the resource. Code and icons count as used from the beginning, so that they are
// always loaded.
void CResource::takeInfo(const ResourceInfo& info) {
  url_ = info.url;
  flags_ = info.flags;
  unread_ = info.unread;
  status_ = info.status;
  // The later tests win: with the flags of both a directory and an icon, the type is kIcon.
  if (flags_ & ResourceFlags::kDirectory) type_ = kDirectory;
  if (flags_ & ResourceFlags::kIcon) type_ = kIcon;
  if (flags_ & ResourceFlags::kScript) type_ = kCode;
  // Comes last, because the first use may load the contents, which needs the fields set above.
  if (type_ == kCode || type_ == kIcon) incrementUseCount(1);
}

// --- Walks -----------------------------------------------------------------------------------------

std::vector<ResourceID> CResource::getParents() const { return idsOf(parents_); }
std::vector<ResourceID> CResource::getDirectDependencies() const { return idsOf(dependencies_); }

void CResource::walk(Links CResource::*links, std::set<ResourceID>& visited,
                     const std::function<void(CResource&)>& visit) const {
  // Ends cycles: a node's links are followed once, though the node is visited for each link that
  // leads to it. With A to B and B back to A, a walk from A visits B and then A itself.
  if (!visited.insert(id_).second) return;
  for (const auto& [id, next] : this->*links) {
    visit(*next);
    next->walk(links, visited, visit);
  }
}

void CResource::enumerate(const std::function<void(CResource&)>& didEnumerate) const {
  std::set<ResourceID> visited;
  walk(&CResource::dependencies_, visited, didEnumerate);
}

std::vector<ResourceID> CResource::getDependencies() const {
  std::vector<ResourceID> ids;
  enumerate([&](CResource& dependency) { ids.push_back(dependency.id_); });
  return ids;
}

// The search goes upwards, where the graph is narrow.
bool CResource::findDependency(const CResource& target) const {
  std::set<ResourceID> above;
  target.walk(&CResource::parents_, above, [](CResource&) {});
  // The visited set is the result here, so the visitor does nothing. It includes the target, as
  // walk enters its starting node first.
  return above.contains(id_);
}

// --- Links -----------------------------------------------------------------------------------------

void CResource::addDependency(CResource& child) {
  if (dropped_ || child.dropped_ || !dependencies_.emplace(child.id_, &child).second) return;
  child.parents_[id_] = this;
  // While this node has no uses, nothing above it has references either, so the child's count
  // stays the same.
  if (isLoaded()) child.recountUses();
}

void CResource::removeDependency(CResource& child) {
  const Held held{shared_from_this(), child.shared_from_this()};
  // Observers hear of it while the link still exists. They may remove it themselves, hence the
  // check that follows.
  manager_.observers().tell([&](auto& observer) { observer.willRemoveDependency(id_, child.id_); });
  if (dependencies_.contains(child.id_)) unlink(child);
}

void CResource::unlink(CResource& child) {
  const Held held{shared_from_this(), child.shared_from_this()};
  dependencies_.erase(child.id_);
  child.parents_.erase(id_);
  // A node without parents goes even when it has references of its own.
  if (child.parents_.empty()) {
    child.leaveGraph();
  } else {
    child.recountUses();
  }
}

void CResource::leaveGraph() {
  const auto held = shared_from_this();
  while (!parents_.empty()) parents_.begin()->second->removeDependency(*this);
  // Removing the last parent calls leaveGraph again from unlink, and that inner call does the
  // rest. The outer one finds dropped_ set and stops here.
  if (std::exchange(dropped_, true)) return;
  manager_.removeFromDependencyCache(*this);
  while (!dependencies_.empty()) unlink(*dependencies_.begin()->second);
}

void CResource::updateDependencies(const std::vector<ResourceID>& ids) {
  const auto held = shared_from_this();
  // Begins with all present links; those named in ids are struck out, and the rest is removed at
  // the end. From 1, 2, 3 to 2, 3, 4: 4 is added and 1 removed. Additions come first, so that a
  // node below both 1 and 4 keeps a parent throughout.
  std::set<ResourceID> stale;
  for (const auto& [id, dependency] : dependencies_) stale.insert(id);
  for (const ResourceID id : ids)
    if (!stale.erase(id))
      if (const auto child = manager_.node(id)) addDependency(*child);
  // A removal can take other links with it, so each is looked up again.
  for (const ResourceID id : stale)
    if (dependencies_.contains(id)) removeDependency(*dependencies_[id]);
}

// --- Uses ------------------------------------------------------------------------------------------

void CResource::incrementUseCount(int32_t count) {
  if (count <= 0) return;
  references_ += count;
  recountUses();
}

void CResource::decrementUseCount(int32_t count) {
  if (count <= 0 || references_ == 0) return;
  // Stops at zero: taking 5 from 2 references leaves 0.
  references_ -= std::min(count, references_);
  recountUses();
}

void CResource::collectBottomUp(std::set<ResourceID>& visited, Held& nodes) {
  if (!visited.insert(id_).second) return;
  // Dependencies come before the node, so that an aggregate, which merges its loaded dependencies,
  // finds them loaded. In a cycle the visited set decides where the order begins.
  for (const auto& [id, dependency] : dependencies_) dependency->collectBottomUp(visited, nodes);
  nodes.push_back(shared_from_this());
}

// Uses are counted anew from the references, not added up along the links: a node may be reached on several paths.
void CResource::recountUses() {
  std::set<ResourceID> visited;
  Held nodes;
  collectBottomUp(visited, nodes);
  for (const auto& node : nodes) {
    // A set, because the walk may meet a user on several paths. When A has one reference and
    // reaches D through both B and C, D counts 1 and not 2.
    std::set<const CResource*> users{node.get()};
    std::set<ResourceID> above;
    node->walk(&CResource::parents_, above, [&](CResource& user) { users.insert(&user); });
    int32_t count = 0;
    for (const CResource* user : users) count += user->references_;
    if (!node->dropped_) node->setUseCount(count);
  }
}

void CResource::setUseCount(int32_t count) {
  const bool wasLoaded = isLoaded();
  useCount_ = count;
  // Only the step between none and some matters: from 1 to 3 uses nothing is read again.
  if (wasLoaded == isLoaded()) return;
  if (isLoaded() && manager_.getIsResourceAggregated(id_)) {
    updateAggregateContents(contents_);
  } else if (type_ == kSupplied) {
    return;
  } else if (isLoaded()) {
    updateContents();
  } else {
    contents_ = {};
  }
}
