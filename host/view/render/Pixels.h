// The pixels of a picture, in a file in memory, from which they are read piece by piece. Neither the process that draws
// nor the one that shows needs new memory for each picture: in a virtual machine, getting that from the system takes
// longer than copying.
#pragma once

#include <cairo.h>

#include <cstddef>
#include <memory>
#include <string>
#include <utility>

namespace viewer {

class Surface {
 public:
  Surface() = default;
  explicit Surface(cairo_surface_t* surface) : surface_(surface) {}  // takes over the reference
  Surface(const Surface& other) : surface_(cairo_surface_reference(other.surface_)) {}
  Surface(Surface&& other) noexcept : surface_(std::exchange(other.surface_, nullptr)) {}
  Surface& operator=(Surface other) noexcept {
    std::swap(surface_, other.surface_);
    return *this;
  }
  ~Surface() { cairo_surface_destroy(surface_); }

  cairo_surface_t* get() const { return surface_; }
  explicit operator bool() const { return surface_ != nullptr; }

 private:
  cairo_surface_t* surface_ = nullptr;
};

class MemoryFile {
 public:
  MemoryFile();
  ~MemoryFile();
  MemoryFile(const MemoryFile&) = delete;
  MemoryFile& operator=(const MemoryFile&) = delete;

  int descriptor() const { return descriptor_; }
  bool setSize(size_t size) const;
  // Answers how many bytes were read, which is less than `size` at the end of the file.
  size_t read(size_t place, void* bytes, size_t size) const;
  bool copyTo(const MemoryFile& other, size_t place, size_t otherPlace, size_t size) const;  // false without room

 private:
  const int descriptor_;
};

// Copies of an object share its pixels. Whoever draws may lend out a part of his own file, and calls `keep` before he
// changes it.
class Pixels {
 public:
  static constexpr cairo_format_t kFormat = CAIRO_FORMAT_RGB24;

  Pixels() = default;
  Pixels(int width, int height, std::shared_ptr<const MemoryFile> file, size_t place);

  explicit operator bool() const { return place_ != nullptr; }
  bool operator==(const Pixels&) const = default;
  int width() const { return width_; }
  int height() const { return height_; }
  int stride() const { return cairo_format_stride_for_width(kFormat, width_); }
  size_t size() const { return size_t(stride()) * size_t(height_); }

  void read(int firstRow, int rows, void* bytes) const;
  bool copyTo(const MemoryFile& file, size_t place) const;  // false without room
  Surface surface() const;                                  // with a copy of them; null when there are none
  std::string samples() const;                              // red, green and blue of each, without gaps

  void keep();  // in a file of their own, unless nobody else needs them

 private:
  struct Place {
    std::shared_ptr<const MemoryFile> file;
    size_t start;
    bool isLent = true;
  };

  int width_ = 0, height_ = 0;
  std::shared_ptr<Place> place_;
};

}  // namespace viewer
