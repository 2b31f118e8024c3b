// A local file that is written anew piece by piece, for what is too long to be held at once.
//
//   FileInPieces file(path);
//   for (...) file.write(piece);
//   file.finish(true);          // now it takes the place of the old one, as replaceFile() has it
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace viewer {

class FileInPieces {
 public:
  // Raises when there is something that may not be replaced.
  explicit FileInPieces(const std::string& path);
  ~FileInPieces();  // unless it was finished, the old file stays
  FileInPieces(const FileInPieces&) = delete;
  FileInPieces& operator=(const FileInPieces&) = delete;

  void write(std::string_view bytes);
  // The question is asked when all else is done. If it answers false, the old file stays, and this answers false, too.
  // From then on, until this object goes, the new file is locked (see FileLock.h).
  bool finish(bool waitForDisk, const std::function<bool()>& mayReplace = nullptr);

 private:
  class Work;
  std::unique_ptr<Work> work_;
};

// Call this for a file that was finished without waiting.
void waitUntilOnDisk(const std::string& path);

}  // namespace viewer
