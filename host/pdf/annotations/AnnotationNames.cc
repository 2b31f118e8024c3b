/*
 * Finds a page's annotations by name through a map that is filled at the first search and then
 * kept up to date by the calls for each change.
 */
#include "host/pdf/annotations/AnnotationNames.h"

#include <optional>

namespace viewer {
namespace {

std::optional<std::string> nameOf(PDAnnot annotation) {
  QPDFObjectHandle name = objectOf({annotation.index, annotation.generation}).getKey("/NM");
  if (!name.isString()) return std::nullopt;
  return name.getUTF8Value();
}

}  // namespace

PDAnnot AnnotationNames::find(std::string_view name) {
  // The flag is set before the loop, because added() does nothing without it.
  if (!isRead_) {
    byName_.clear();
    names_.clear();
    isRead_ = true;
    for (int32_t index = 0; index < list_.count(); ++index) added(list_.at(index));
  }
  // The name asked for takes the same way to UTF-8 as the names in the file.
  auto found = byName_.find(QPDFObjectHandle::newString(std::string(name)).getUTF8Value());
  return found == byName_.end() ? PDAnnot() : found->second.all().front();
}

void AnnotationNames::added(PDAnnot annotation) {
  if (!isRead_) return;
  const std::optional<std::string> name = nameOf(annotation);
  if (!name) return;
  const auto known = byName_.try_emplace(*name).first;
  known->second.insert(list_, annotation);
  names_.emplace(annotation, known->first);
}

// Goes by the name remembered in names_, so it also works when /NM has already been overwritten,
// as changed() needs.
void AnnotationNames::willBeRemoved(PDAnnot annotation) {
  auto known = names_.find(annotation);
  if (!isRead_ || known == names_.end()) return;
  auto same = byName_.find(known->second);
  same->second.remove(list_, annotation);
  if (same->second.empty()) byName_.erase(same);
  names_.erase(known);
}

void AnnotationNames::changed(PDAnnot annotation) {
  willBeRemoved(annotation);
  added(annotation);
}

}  // namespace viewer
