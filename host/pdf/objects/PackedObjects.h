// Objects that lie packed in a file, as plain text.
//
// Newer files hold their objects compressed, some hundred together, and qpdf unpacks and keeps all of a pack when it is
// asked for one. A table of a thousand pages, each cell described for readers, took gigabytes so, and a hostile file of
// some kilobytes any memory. From plain text qpdf reads only what is asked for.
#pragma once

#include <map>
#include <optional>
#include <qpdf/QPDF.hh>
#include <string>
#include <string_view>
#include <vector>

#include "host/pdf/objects/Encryption.h"
#include "host/pdf/objects/FileSyntax.h"
#include "host/pdf/objects/LostTables.h"

namespace viewer {

class PackedObjects {
 public:
  // Reads the packs of a file of that size. Their text and what lies in the largest may take up to `most` bytes of
  // memory.
  PackedObjects(QPDF& pdf, size_t fileSize, size_t most);
  // Does the same for a file without a table: the document's trailer says nothing then.
  PackedObjects(QPDF& pdf, size_t fileSize, size_t most, const FoundObjects& found);

  bool exist() const { return !packs_.empty(); }

  // Answers all of them, and a table of all objects of the file, to be put behind it. Raises std::bad_alloc when they
  // would take too much memory.
  std::string unpacked();

 private:
  struct Member {
    int number;
    size_t offset;
  };
  std::vector<Member> membersOf(QPDFObjectHandle pack, std::string_view data) const;
  void unpack(QPDFObjectHandle pack, const std::vector<int>& members);
  void add(int number, std::string_view value);
  void take(size_t memory);

  QPDF& pdf_;
  const size_t most_;
  size_t memory_ = 0;
  std::map<int, std::vector<int>> packs_;  // with the numbers of those in them, ascending
  std::string text_;
  FileText file_;
  DictionaryEntries trailer_;
  std::optional<int> catalog_;  // 0 until it is found, if no trailer names it
  std::optional<Encryption> encryption_;
};

// Estimates how much memory the objects of a text take when they are read.
size_t memoryFor(std::string_view text);

}  // namespace viewer
