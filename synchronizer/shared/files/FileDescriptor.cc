/*
 * Wraps the system calls on one open descriptor. Reads name their position, so readAll and
 * hasSameBytes start at byte 0 and do not move the offset at which writeAll goes on. lockFolder
 * hands out a descriptor that holds a lock until it is closed.
 */
#include "synchronizer/shared/files/FileDescriptor.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <thread>

#include "synchronizer/shared/PRException.h"

bool FileDescriptor::writeAll(std::string_view bytes) const {
  while (!bytes.empty()) {
    const ssize_t count = TEMP_FAILURE_RETRY(::write(descriptor_, bytes.data(), bytes.size()));
    if (count <= 0) return false;
    // One write may take only part of the bytes, so the loop goes on with the rest.
    bytes.remove_prefix(std::size_t(count));
  }
  return true;
}

ssize_t FileDescriptor::readAt(int64_t position, char* buffer, std::size_t size) const {
  return TEMP_FAILURE_RETRY(::pread(descriptor_, buffer, size, position));
}

std::optional<std::string> FileDescriptor::readAll() const {
  std::string bytes;
  char block[16 * 1024];
  // The length so far is the next position. A file of 20000 bytes gives 16384, then 3616, then 0,
  // which ends the loop. A failure discards what was read rather than pass it off as the whole.
  while (const ssize_t count = readAt(int64_t(bytes.size()), block, sizeof block)) {
    if (count < 0) return std::nullopt;
    bytes.append(block, std::size_t(count));
  }
  return bytes;
}

bool FileDescriptor::hasSameBytes(const FileDescriptor& other) const {
  char block[16 * 1024], otherBlock[sizeof block];
  for (int64_t position = 0;;) {
    const ssize_t count = readAt(position, block, sizeof block);
    // A difference in length shows up as a difference in counts: 10 bytes against 12 end here,
    // before any comparison.
    if (count < 0 || other.readAt(position, otherBlock, sizeof block) != count) return false;
    if (count == 0) return true;
    if (std::memcmp(block, otherBlock, std::size_t(count)) != 0) return false;
    position += count;
  }
}

int64_t FileDescriptor::size() const {
  struct stat status;
  return fstat(descriptor_, &status) == 0 ? status.st_size : 0;
}

std::string FileDescriptor::version() const {
  struct stat file;
  if (fstat(descriptor_, &file) != 0) return "";
  // A rename over the file brings another inode number, and a write in place shows in the size or
  // the time.
  return std::to_string(file.st_ino) + "-" + std::to_string(file.st_size) + "-" + std::to_string(file.st_mtim.tv_sec) +
         "." + std::to_string(file.st_mtim.tv_nsec);
}

FileDescriptor FileDescriptor::lockFolder(const std::string& path) {
  using namespace std::chrono_literals;
  FileDescriptor folder(path, O_RDONLY | O_DIRECTORY);
  const auto deadline = std::chrono::steady_clock::now() + 5s;
  while (flock(folder.get(), LOCK_EX | LOCK_NB) != 0) {
    // flock has no time limit of its own, hence the polling. Only a lock held elsewhere is worth
    // waiting for; a folder that did not open fails here at once.
    if (errno != EWOULDBLOCK || std::chrono::steady_clock::now() > deadline) throw PRException("cannot lock " + path);
    std::this_thread::sleep_for(2ms);
  }
  return folder;
}
