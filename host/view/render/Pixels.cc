/*
 * Reads pictures out of memory files by rows, as a cairo surface or as packed colour bytes. Copies
 * of one Pixels point to the same Place, a file and the offset of the first row, so when keep()
 * overwrites that Place they move to the new file together. Reads and writes name their offset, so
 * no file position is shared.
 */
#include "host/view/render/Pixels.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <vector>

namespace viewer {

MemoryFile::MemoryFile() : descriptor_(memfd_create("pixels", MFD_CLOEXEC)) {}
MemoryFile::~MemoryFile() { close(descriptor_); }

bool MemoryFile::setSize(size_t size) const { return ftruncate(descriptor_, off_t(size)) == 0; }

size_t MemoryFile::read(size_t place, void* bytes, size_t size) const {
  size_t done = 0;
  while (done < size) {
    const ssize_t count = pread(descriptor_, static_cast<char*>(bytes) + done, size - done, off_t(place + done));
    // An error and the end of the file both end the loop with a short count.
    if (count <= 0) break;
    done += size_t(count);
  }
  return done;
}

bool MemoryFile::copyTo(const MemoryFile& other, size_t place, size_t otherPlace, size_t size) const {
  static std::vector<char> piece(size_t(1) << 18);
  for (size_t done = 0; done < size;) {
    const size_t count = read(place + done, piece.data(), std::min(piece.size(), size - done));
    if (count == 0 || pwrite(other.descriptor_, piece.data(), count, off_t(otherPlace + done)) != ssize_t(count))
      return false;
    done += count;
  }
  return true;
}

Pixels::Pixels(int width, int height, std::shared_ptr<const MemoryFile> file, size_t place)
    : width_(width), height_(height), place_(std::make_shared<Place>(Place{std::move(file), place})) {}

void Pixels::read(int firstRow, int rows, void* bytes) const {
  // A width of 100 has a stride of 400 bytes: row 3 of a picture that starts at 1000 is read from
  // 2200.
  place_->file->read(place_->start + size_t(firstRow) * size_t(stride()), bytes, size_t(rows) * size_t(stride()));
}

bool Pixels::copyTo(const MemoryFile& file, size_t place) const {
  return place_->file->copyTo(file, place_->start, place, size());
}

Surface Pixels::surface() const {
  if (!place_) return {};
  Surface surface(cairo_image_surface_create(kFormat, width_, height_));
  // A surface that cairo failed to make has no data.
  if (unsigned char* const bytes = cairo_image_surface_get_data(surface.get())) read(0, height_, bytes);
  cairo_surface_mark_dirty(surface.get());
  return surface;
}

std::string Pixels::samples() const {
  std::string samples(size_t(width_) * size_t(height_) * 3, '\0');
  std::vector<uint32_t> row(size_t(stride()) / sizeof(uint32_t));
  char* next = samples.data();
  for (int y = 0; y < height_; ++y) {
    read(y, 1, row.data());
    // A pixel is a native 32-bit word: 0x00112233 gives the bytes 11, 22 and 33.
    for (int x = 0; x < width_; ++x)
      for (const int shift : {16, 8, 0}) *next++ = char(row[size_t(x)] >> shift);
  }
  return samples;
}

void Pixels::keep() {
  if (!place_ || !place_->isLent || place_.use_count() == 1) return;
  const auto own = std::make_shared<const MemoryFile>();
  copyTo(*own, 0);
  *place_ = {own, 0, false};
}

}  // namespace viewer
