/*
 * Lets the host read a block of memory through the calls of a file. HSFileOpenFromMem passes the
 * address of a MemoryFile as the path, open copies that record, and the other calls work on the
 * copy until close deletes it. The file system object exists between CHSFileSysInit and
 * CHSFileSysTerm.
 */
#include "plugin/net/filesys/CRdOnlyMemFileSysImpl.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "plugin/core/CLazyAtom.h"
#include "plugin/net/filesys/CHSFileSys.h"

namespace {

// Serves as a path, and as an open file too.
struct MemoryFile {
  // Not owned: close frees the record and leaves the bytes alone.
  const char* data;
  int64_t size;
  int64_t position = 0;
};

MemoryFile& fileOf(HSClientFile file) { return *static_cast<MemoryFile*>(file); }

std::optional<CHSFileSys<CRdOnlyMemFileSysImpl>> gMemoryFileSys;

}  // namespace

// The copy gives each open file a position of its own, and does not depend on the record behind
// the path, which is a local variable of HSFileOpenFromMem.
int32_t CRdOnlyMemFileSysImpl::open(HSPath path, int16_t, HSClientFile* file) {
  *file = new MemoryFile(fileOf(path));
  return 0;
}

int32_t CRdOnlyMemFileSysImpl::close(HSClientFile file) {
  delete &fileOf(file);
  return 0;
}

int32_t CRdOnlyMemFileSysImpl::setPos(HSClientFile file, int64_t position) {
  // With 10 bytes, 9 is the last position that is accepted. In an empty block there is none, not
  // even 0.
  if (position < 0 || position >= fileOf(file).size) return -1;
  fileOf(file).position = position;
  return 0;
}

int32_t CRdOnlyMemFileSysImpl::getPos(HSClientFile file, int64_t* position) {
  *position = fileOf(file).position;
  return 0;
}

int32_t CRdOnlyMemFileSysImpl::getEof(HSClientFile file, int64_t* length) {
  *length = fileOf(file).size;
  return 0;
}

int32_t CRdOnlyMemFileSysImpl::read(void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) {
  MemoryFile& block = fileOf(file);
  *error = 0;
  if (itemSize <= 0 || count < 0) return 0;
  // Only whole items are counted: with 10 bytes, position 4 and items of 4 bytes, one is left. It
  // moves the position to 8, and the next such read finds 0 items and answers -1.
  const int64_t itemsLeft = (block.size - block.position) / itemSize;
  if (itemsLeft == 0) return -1;
  const int64_t items = std::min<int64_t>(count, itemsLeft);
  std::memcpy(buffer, block.data + block.position, size_t(items * itemSize));
  block.position += items * itemSize;
  return int32_t(items);
}

HSAtom CRdOnlyMemFileSysImpl::getFileSysName() { return CMem_K; }

void CHSFileSysInit() { gMemoryFileSys.emplace(); }
void CHSFileSysTerm() { gMemoryFileSys.reset(); }

int32_t HSFileOpenFromMem(const void* data, size_t size, HSFile* file) {
  *file = nullptr;
  if (!gMemoryFileSys) return kErrorNoFileSystem;
  MemoryFile block{static_cast<const char*>(data), int64_t(size)};
  return HavrSupport::openFile(gMemoryFileSys->getHSFileSys(), reinterpret_cast<HSPath>(&block), kFileRead, file);
}
