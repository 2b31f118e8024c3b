// PDF objects in the syntax of files: for sections added to a file, for small files made in memory,
// and for object documents.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/pdf/objects/AddressTable.h"

namespace viewer {

// The number under which an object stands in the file that is written.
struct FileReference {
  FileReference(int number, int generation = 0) : number(number), generation(generation) {}
  int number, generation;
};
// Tells where a referred object stands in that file; number 0 writes null instead.
using ReferenceNumber = std::function<FileReference(const QPDFObjectHandle& object)>;
FileReference numberAsItIs(const QPDFObjectHandle& object);

// qpdf writes a # in a name as it is, and the next reader takes "/#ab" for one character. This one comes out right.
QPDFObjectHandle writableName(const std::string& name);

// Appends the value of the object, also when it has a number itself. Not for streams.
void appendValue(std::string& out, QPDFObjectHandle object, const ReferenceNumber& numberOf);
using DictionaryEntries = std::map<std::string, QPDFObjectHandle>;
void appendDictionary(std::string& out, const DictionaryEntries& entries, const ReferenceNumber& numberOf);

// Answers a trailer's entries without those that describe the table before it.
DictionaryEntries withoutTable(QPDFObjectHandle trailer);
// Writes the entries as finish() below wants them, with the numbers that the objects have.
std::string trailerText(const DictionaryEntries& entries);

// Objects that are to lie compressed in one stream.
class ObjectPack {
 public:
  // Not for streams, nor for a signature: what it signs is told by the place of its own text in the file.
  static bool canHold(QPDFObjectHandle object);
  void add(int number, const QPDFObjectHandle& object, const ReferenceNumber& numberOf);
  bool isEmpty() const { return numbers_.empty(); }
  bool isFull() const;

 private:
  friend class FileText;
  std::vector<int> numbers_;
  std::string places_, values_;
};

// A file, or the part behind an older one, while it is put together.
class FileText {
 public:
  // Appends to the text, which begins at the start of the file.
  explicit FileText(std::string& text) : text_(text) {}
  // Begins behind so many bytes of the file, and hands over what it has written whenever there is much of it.
  using Taker = std::function<void(std::string_view bytes)>;
  FileText(uint64_t start, Taker take) : text_(ownText_), start_(start), take_(std::move(take)) {}
  FileText(const FileText&) = delete;
  FileText& operator=(const FileText&) = delete;

  // Streams keep their data as they are stored.
  void addObject(FileReference place, QPDFObjectHandle object, const ReferenceNumber& numberOf);
  void addObject(FileReference place, std::string_view value);
  void addStream(FileReference place, QPDFObjectHandle dictionary, const std::string& data,
                 const ReferenceNumber& numberOf);
  // Writes the pack as a stream with that number. The file then has to end with finishWithStream().
  void addPack(int number, const ObjectPack& pack);
  // Lists an object that stands in the file already.
  void keepObject(FileReference place, uint64_t offset) { rows_.push_back({place.number, place.generation, offset}); }

  // Writes the table of what was added, the trailer's entries ("/Root 1 0 R /Size 9") and the end.
  void finish(const std::string& trailerEntries);
  // The same as a stream with that number of its own: the newer kind of table.
  void finishWithStream(int number, const std::string& trailerEntries);

 private:
  struct Row {
    int number, generation;
    uint64_t offset;
    bool isPacked = false;  // then `generation` is its place in the pack, and `offset` the number of the pack
  };
  uint64_t position() const { return start_ + text_.size(); }
  void handOver(size_t most);
  template <class Section>
  void forEachSection(Section&& section);

  std::string ownText_;
  std::string& text_;
  uint64_t start_ = 0;  // of the text
  Taker take_;
  std::deque<Row> rows_;  // a vector that grows is there twice, and there may be many
};

// The objects of a new file: numbered as they are met, each written once.
//
//   const int root = objects.add(catalog);
//   objects.writeTo(file);   // the catalog, and all that it leads to
class FileObjects {
 public:
  using Filter = std::function<bool(const QPDFObjectHandle& object)>;
  // References to what does not pass the filter become null. The numbers begin behind the given one.
  explicit FileObjects(Filter filter = nullptr, int lastNumber = 0)
      : filter_(std::move(filter)), numbersBefore_(lastNumber) {}
  FileObjects(const FileObjects&) = delete;
  FileObjects& operator=(const FileObjects&) = delete;

  int add(const QPDFObjectHandle& object);  // its number, also when it is known already
  int reserve();                            // a number for what the caller writes himself
  const ReferenceNumber& references() const { return references_; }
  void writeTo(FileText& file);
  // The same, but whatever a pack can hold goes into packs.
  void writePackedTo(FileText& file);
  int find(const QPDFObjectHandle& object) const;  // its number; 0 when nothing has led to it so far
  int lastNumber() const { return numbersBefore_ + int(objects_.size()); }

 private:
  int numberOf(const QPDFObjectHandle& object);

  Filter filter_;
  const int numbersBefore_;
  const ReferenceNumber references_ = [this](const QPDFObjectHandle& object) { return numberOf(object); };
  std::vector<QPDFObjectHandle> objects_;
  AddressTable places_;  // there, from 1
  size_t written_ = 0;
};

}  // namespace viewer
