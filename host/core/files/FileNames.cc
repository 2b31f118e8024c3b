// The parts of a file's name.
#include <string>

#include "host/api/HavrView.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"

namespace viewer {
namespace {

// The extension comes without its dot and is empty when there is none.
struct Parts {
  std::string base, extension;
};

// A name like ".profile" has no extension. Of the known extensions the longest wins ("tar.gz").
Parts partsOf(const std::string& name, int32_t count, const char* const* extensions) {
  size_t dot = name.rfind('.');
  for (int32_t index = 0; extensions && index < count; ++index) {
    const std::string ending = "." + std::string(extensions[index]);
    // The leftmost dot wins: for "a.tar.gz" the last dot is at 5, but the known "tar.gz" moves it
    // to 8 - 7 = 1. The name must be longer than the ending, so that a base remains. Case matters.
    if (name.size() > ending.size() && name.ends_with(ending)) dot = std::min(dot, name.size() - ending.size());
  }
  if (dot == name.npos || dot == 0) return {name, ""};
  return {name.substr(0, dot), name.substr(dot + 1)};
}

// Both results are null from the start and stay so on an error. makeBase decides in which form the
// base is handed out.
template <class Base, class MakeBase>
int32_t split(HSFileSystem fileSystem, HSPath path, int32_t count, const char* const* extensions, Base* base,
              char** extension, MakeBase makeBase) {
  *base = nullptr;
  *extension = nullptr;
  const std::string name = path ? fileName(fileSystem, path) : "";
  // A null path ends here too.
  if (name.empty()) return kErrorFileNotFound;
  const Parts parts = partsOf(name, count, extensions);
  *base = makeBase(parts.base);
  // Without an extension the caller gets null, not "".
  if (!parts.extension.empty()) *extension = heapCopy(parts.extension);
  return 0;
}

// Both texts are heap copies that the caller owns.
int32_t splitFileName(HSFileSystem fileSystem, HSPath path, int32_t count, const char* const* extensions, char** base,
                      char** extension) {
  return split(fileSystem, path, count, extensions, base, extension,
               [](const std::string& text) { return heapCopy(text); });
}

}  // namespace

void provideFileNames() { gHavrViewHFT->provide<HavrView::splitFileName, &splitFileName>(); }

}  // namespace viewer
