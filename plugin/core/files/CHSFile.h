// An open file of the host, closed at the latest when it goes out of scope.
//
// The redaction code sets, the stamp store and the comment stores in folders read and write with it.
// What fails raises, so that nobody takes half a file for a whole one.
#pragma once

#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/api/FileSystemRecord.h"
#include "plugin/core/files/CHSPathName.h"

class CHSFile {
 public:
  CHSFile() = default;
  CHSFile(const CHSPathName& path, int16_t mode) { open(path, mode); }
  CHSFile(CHSFile&& other) noexcept : file_(std::exchange(other.file_, nullptr)) {}
  CHSFile& operator=(CHSFile&& other) noexcept {
    std::swap(file_, other.file_);
    return *this;
  }
  ~CHSFile();  // a failure of the close is dropped; close() raises it

  // Modes are those of host/api/FileSystemRecord.h. Closes the file that was open.
  void open(const CHSPathName& path, int16_t mode);
  void close();
  HSFile get() const { return file_; }

  void setPos(int64_t position);  // raises behind the end
  int64_t getPos() const;
  void setEOF(int64_t size);
  int64_t getEOF() const;
  void flush();

  int32_t read(void* buffer, int32_t count);  // reads fewer only at the end
  std::string readBytes(int32_t count);
  void write(std::string_view bytes);
  HSStream streamReadOpen(int32_t bufferSize = 0) const;  // closing it leaves the file open
  void copyFile(CHSFile& destination);                    // replaces all that is in it

  // --- Files of lines --------------------------------------------------------------------------
  // Reads the line that begins at `start`. Answers where the next one begins, or -1 when the file ended first.
  // An empty line right behind a line end is skipped.
  int64_t readString(std::string& line, int64_t start);

  // One string more than the file has line ends: the last one is what follows them, often empty.
  static std::vector<std::string> readStringVector(const CHSPathName& path);
  // For local files only. Without `append` the old file stays whole until the new one is.
  static void writeStringVector(const CHSPathName& path, const std::vector<std::string>& lines, bool append);
  // Replaces a file in one step: readers, and a crash, see the old contents or the new ones.
  static void replaceContents(const CHSPathName& path, std::string_view contents);

 private:
  HSFile file_ = nullptr;
};

// The next line that is not empty, from that position on. Answers the position behind it, or -1.
int64_t HSFileGetLine(HSFile file, std::string& line, int64_t start);

// What stands between two tags in a stream, at most size - 1 bytes. White space between the letters of a
// tag does not count. The stream is left behind what was read.
std::optional<std::string> miFfind(std::FILE* stream, std::string_view startTag, std::string_view endTag,
                                   std::size_t size);
