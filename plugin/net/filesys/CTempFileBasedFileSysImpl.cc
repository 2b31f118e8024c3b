/*
 * Carries out the host's file calls on the local temporary file of a TempFileRec. Positions and
 * lengths are passed through, while reads and writes are converted from items to bytes by bytesIn
 * and back by wholeItems. Along the way write and setEof note in the record whether the local file
 * was changed, and write also whether bytes were lost.
 */
#include "plugin/net/filesys/CTempFileBasedFileSysImpl.h"

#include <algorithm>
#include <limits>

#include "host/api/HavrSupport.h"

namespace {

using TempFileRec = CTempFileBasedFileSysImpl::TempFileRec;

// The cast does not adjust the address, so the handle must have been made from a TempFileRec
// pointer, even when the record is of a derived type.
TempFileRec& recordOf(HSClientFile file) { return *static_cast<TempFileRec*>(file); }
HSFile localOf(HSClientFile file) { return recordOf(file).local.get(); }

int32_t bytesIn(int32_t itemSize, int32_t count) {
  if (itemSize <= 0 || count <= 0) return 0;
  // Rounds down to whole items that fit into int32_t: 1000000000 items of 4 bytes become 536870911
  // items, or 2147483644 bytes, instead of overflowing.
  return std::min(count, std::numeric_limits<int32_t>::max() / itemSize) * itemSize;
}

// The items among the bytes that were moved. The position goes back over a broken one.
int32_t wholeItems(HSFile local, int32_t moved, int32_t itemSize, int32_t* error) {
  *error = moved < 0 ? moved : 0;
  // This also comes before the division, which an item size of 0 must not reach; bytesIn asks for
  // 0 bytes then.
  if (moved <= 0) return 0;
  // If 10 bytes were moved in items of 4, the rest is 2: the position goes back by 2, and the
  // answer is 2 items.
  if (const int32_t rest = moved % itemSize)
    HavrSupport::setFilePosition(local, HavrSupport::filePosition(local) - rest);
  return moved / itemSize;
}

}  // namespace

int32_t CTempFileBasedFileSysImpl::flush(HSClientFile file) { return HavrSupport::flushFile(localOf(file)); }

int32_t CTempFileBasedFileSysImpl::setPos(HSClientFile file, int64_t position) {
  return HavrSupport::setFilePosition(localOf(file), position);
}

int32_t CTempFileBasedFileSysImpl::getPos(HSClientFile file, int64_t* position) {
  *position = HavrSupport::filePosition(localOf(file));
  return *position < 0 ? -1 : 0;
}

int32_t CTempFileBasedFileSysImpl::setEof(HSClientFile file, int64_t length) {
  const int32_t error = HavrSupport::setFileEnd(localOf(file), length);
  if (!error) recordOf(file).changed = true;
  return error;
}

int32_t CTempFileBasedFileSysImpl::getEof(HSClientFile file, int64_t* length) {
  *length = HavrSupport::fileEnd(localOf(file));
  return *length < 0 ? -1 : 0;
}

int32_t CTempFileBasedFileSysImpl::read(void* buffer, int32_t itemSize, int32_t count, HSClientFile file,
                                        int32_t* error) {
  if (!(recordOf(file).mode & kFileRead)) return -1;
  const int32_t got = HavrSupport::readFile(buffer, bytesIn(itemSize, count), localOf(file));
  return wholeItems(localOf(file), got, itemSize, error);
}

int32_t CTempFileBasedFileSysImpl::write(const void* buffer, int32_t itemSize, int32_t count, HSClientFile file,
                                         int32_t* error) {
  if (!recordOf(file).isWritable()) return -1;
  const int32_t written = HavrSupport::writeFile(buffer, bytesIn(itemSize, count), localOf(file));
  // A failed write counts as a change as well, since it may have altered the file before it
  // failed. Nothing here resets either flag.
  if (written != 0) recordOf(file).changed = true;
  if (written < 0) recordOf(file).hasLostBytes = true;
  return wholeItems(localOf(file), written, itemSize, error);
}
