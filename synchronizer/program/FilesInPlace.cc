/*
 * Remembers each file's inode number at the start and compares it later; the inotify watches on
 * the folders tell only when comparing is worthwhile.
 */
#include "synchronizer/program/FilesInPlace.h"

#include <sys/inotify.h>
#include <sys/stat.h>

#include <algorithm>

namespace {

ino_t inodeOf(const std::string& path) {
  struct stat file;
  return stat(path.c_str(), &file) == 0 ? file.st_ino : 0;
}

}  // namespace

FilesInPlace::FilesInPlace(const std::vector<std::string>& paths) : events_(inotify_init1(IN_CLOEXEC | IN_NONBLOCK)) {
  for (const std::string& path : paths) {
    inotify_add_watch(events_.get(), path.substr(0, path.rfind('/')).c_str(), IN_DELETE | IN_MOVE | IN_MOVE_SELF);
    inodes_[path] = inodeOf(path);
  }
}

bool FilesInPlace::areAllThere() {
  // The events are read only to empty the queue, or the descriptor would stay readable.
  for (char events[4096]; read(events_.get(), events, sizeof events) > 0;) continue;
  return std::ranges::all_of(inodes_,
                             [](const auto& file) { return file.second && inodeOf(file.first) == file.second; });
}
