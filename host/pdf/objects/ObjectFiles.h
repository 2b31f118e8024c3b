// Reads the objects of PDF files, whoever made them and whatever has happened to them since.
#pragma once

#include <memory>
#include <qpdf/QPDF.hh>
#include <string>

namespace viewer {

inline constexpr char kTooMuchForMemory[] = "Its contents would fill the memory.";

struct FileContents {
  std::shared_ptr<QPDF> pdf;                    // null when they would take too much memory
  std::shared_ptr<const std::string> unpacked;  // the text of what lay packed; null when nothing did
  bool isRepaired = false;                      // its table was rebuilt, so the file cannot take changes
};

// Reads the first `size` of the bytes, which the result keeps. Raises as qpdf does. A file that has lost its table is
// searched for its objects if `repair` says so.
FileContents readObjects(const std::shared_ptr<const std::string>& bytes, size_t size, const char* password = "",
                         bool repair = true);

// Opens a file that this program has written, to read it and to add objects. Its text has to stay as long as they are
// used.
std::shared_ptr<QPDF> openOwnFile(const std::string& text);

// Answers whether there is memory for all of them at once.
bool canReadAll(const std::string& unpacked);

}  // namespace viewer
