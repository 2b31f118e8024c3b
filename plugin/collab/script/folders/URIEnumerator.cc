/*
 * Walks a folder one item per call, opening it at the first call and closing it at the end or on
 * destruction.
 */
#include "plugin/collab/script/folders/URIEnumerator.h"

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

URIEnumerator::Item URIEnumerator::nextFile() {
  if (!folder_) return {};
  // Fetched first, because end() clears folder_ before the item is built.
  const HSFileSystem fileSystem = folder_.getFileSystem();
  HSItemProperties properties;
  HSPath path = nullptr;
  if (iterator_)
    HavrSupport::nextFolderItem(iterator_, &properties, &path);
  else
    iterator_ = HavrSupport::openFolder(fileSystem, folder_.get(), &properties, &path);
  if (!path) end();
  return {CHSPathName::adopt(path, fileSystem), properties.kind == kItemFolder};
}

void URIEnumerator::end() {
  folder_ = {};
  if (iterator_) guarded([this] { HavrSupport::closeFolder(std::exchange(iterator_, nullptr)); });
}
