// A file, folder or socket that is open for as long as this lives. No child process inherits one.
#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

class FileDescriptor {
 public:
  FileDescriptor() = default;
  explicit FileDescriptor(int descriptor) : descriptor_(descriptor) {}
  // If the file does not open, the object is closed, and errno tells why.
  FileDescriptor(const std::string& path, int flags, mode_t mode = 0600)
      : descriptor_(::open(path.c_str(), flags | O_CLOEXEC, mode)) {}
  FileDescriptor(FileDescriptor&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
  FileDescriptor& operator=(FileDescriptor other) noexcept {
    std::swap(descriptor_, other.descriptor_);
    return *this;
  }
  ~FileDescriptor() {
    if (descriptor_ >= 0) ::close(descriptor_);
  }

  int get() const { return descriptor_; }
  explicit operator bool() const { return descriptor_ >= 0; }

  bool writeAll(std::string_view bytes) const;  // errno tells why not
  // Reads up to `size` bytes from that place of a file: 0 at its end, less for a failure.
  ssize_t readAt(int64_t position, char* buffer, std::size_t size) const;
  std::optional<std::string> readAll() const;
  bool hasSameBytes(const FileDescriptor& other) const;  // as another file
  int64_t size() const;
  std::string version() const;  // another one when the file was replaced or written to; empty without a file

  // Answers the folder, locked against all who ask in the same way. Throws PRException after five seconds.
  static FileDescriptor lockFolder(const std::string& path);

 private:
  int descriptor_ = -1;
};
