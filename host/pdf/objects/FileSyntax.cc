/*
 * Writes objects in the syntax of PDF files and notes where each begins, for the table that ends
 * the file. FileObjects gives numbers to objects and writes them in that order, singly or gathered
 * in an ObjectPack; FileText collects the text, hands it over in pieces and keeps a row for each
 * object. Add all objects before finish() or finishWithStream(), which sort the rows and write the
 * last of the text. A reference whose number comes out as 0 is written as null.
 */
#include "host/pdf/objects/FileSyntax.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <vector>

#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

constexpr size_t kMuch = 1 << 18;  // bytes to hand over at once

void appendName(std::string& out, const std::string& name) {
  const auto isPlain = [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
  };
  // Skips the slash, so a name must not be empty. Most names need no escapes and are copied
  // without making an object of them.
  if (std::all_of(name.begin() + 1, name.end(), isPlain)) {
    out += name;
  } else {
    out += writableName(name).unparse();  // with #20 and the like
  }
}

void appendPadded(std::string& out, uint64_t number, size_t digits) {
  // The largest number of 64 bits has 20 digits. With 10 digits asked for, 1234 becomes
  // 0000001234; a longer number is written whole, and the minimum below keeps the count of zeros
  // from wrapping round.
  char text[20];
  const size_t length = size_t(std::to_chars(text, std::end(text), number).ptr - text);
  out.append(digits - std::min(digits, length), '0').append(text, length);
}

void appendEntry(std::string& out, const QPDFObjectHandle& entry, const ReferenceNumber& numberOf) {
  if (!entry.isIndirect()) return appendValue(out, entry, numberOf);
  const auto [number, generation] = numberOf(entry);
  out += number ? std::to_string(number) + ' ' + std::to_string(generation) + " R" : "null";
}

std::string compressed(std::string data) {
  const auto filter = QPDFObjectHandle::newName("/FlateDecode");
  return encodedData(std::move(data), QPDFObjectHandle::newDictionary({{"/Filter", filter}}));
}

// Writes each row as what it differs in from the one before, which hardly takes any room when it is compressed.
std::string differences(std::string_view table, size_t rowLength) {
  // This is filter 2 of PNG: each byte less the one above it, modulo 256, where the first row
  // stands below zeros. Bytes of 10 and 25 in one column give 10 and 15. The predictor that
  // finishWithStream() names undoes it, so the two must change together.
  constexpr char kFromRowAbove = 2;
  std::string result;
  result.reserve(table.size() + table.size() / rowLength);
  for (size_t at = 0; at < table.size(); ++at) {
    if (at % rowLength == 0) result += kFromRowAbove;
    result += char(table[at] - (at < rowLength ? 0 : table[at - rowLength]));
  }
  return result;
}

}  // namespace

FileReference numberAsItIs(const QPDFObjectHandle& object) { return {object.getObjectID(), object.getGeneration()}; }

QPDFObjectHandle writableName(const std::string& name) {
  std::string escaped;
  for (const char c : name) {
    if (c == '#' || c == '\0') {  // qpdf reads a # that means nothing as a zero
      escaped += "#23";
    } else {
      escaped += c;
    }
  }
  return QPDFObjectHandle::newName(escaped);
}

void appendDictionary(std::string& out, const DictionaryEntries& entries, const ReferenceNumber& numberOf) {
  out += "<<";
  for (const auto& [key, entry] : entries) {
    // In a dictionary null means the same as no entry. In arrays nulls are written, since they
    // keep the others at their index.
    if (entry.isDirectNull()) continue;
    appendName(out, key);
    out += ' ';
    appendEntry(out, entry, numberOf);
    out += '\n';
  }
  out += ">>";
}

void appendValue(std::string& out, QPDFObjectHandle object, const ReferenceNumber& numberOf) {
  switch (object.getTypeCode()) {
    case ::ot_dictionary:
      return appendDictionary(out, object.getDictAsMap(), numberOf);
    case ::ot_array:
      out += '[';
      for (const QPDFObjectHandle& element : object.getArrayAsVector()) {
        appendEntry(out, element, numberOf);
        out += ' ';
      }
      out += ']';
      return;
    case ::ot_name:
      return appendName(out, object.getName());
    default:
      // Resolved, since an indirect object would otherwise be written as a reference to itself.
      out += object.unparseResolved();
  }
}

DictionaryEntries withoutTable(QPDFObjectHandle trailer) {
  // These describe the old table, or the stream that held it, and would be wrong beside a new one.
  DictionaryEntries entries = trailer.getDictAsMap();
  for (const char* key : {"/Size", "/Prev", "/XRefStm", "/Type", "/W", "/Index", "/Length", "/Filter", "/DecodeParms"})
    entries.erase(key);
  return entries;
}

std::string trailerText(const DictionaryEntries& entries) {
  std::string text;
  appendDictionary(text, entries, numberAsItIs);
  // Cuts off the outer brackets, because finish() and finishWithStream() put the entries into a
  // dictionary of their own. An empty one gives an empty text.
  return text.substr(2, text.size() - 4);
}

bool ObjectPack::canHold(QPDFObjectHandle object) {
  // The format allows no stream within a pack. The byte range of a signature counts bytes of the
  // file itself, so that must not be compressed either.
  return !object.isStream() && !(object.isDictionary() && object.hasKey("/ByteRange"));
}

// Readers unpack all of a pack for one object in it.
bool ObjectPack::isFull() const {
  constexpr size_t kMost = 100, kLongest = 1 << 18;
  return numbers_.size() >= kMost || values_.size() >= kLongest;
}

void ObjectPack::add(int number, const QPDFObjectHandle& object, const ReferenceNumber& numberOf) {
  // The offset counts from the first value and is taken before this value is added. With (abc) as
  // object 7 and then an object 8, the places are "7 0 8 6 ": five characters and a line feed come
  // before the second.
  places_ += std::to_string(number) + ' ' + std::to_string(values_.size()) + ' ';
  numbers_.push_back(number);
  appendValue(values_, object, numberOf);
  values_ += '\n';
}

void FileText::addObject(FileReference place, QPDFObjectHandle object, const ReferenceNumber& numberOf) {
  if (object.isStream()) return addStream(place, object.getDict(), availableData(object), numberOf);
  std::string value;
  appendValue(value, object, numberOf);
  addObject(place, value);
}

void FileText::addStream(FileReference place, QPDFObjectHandle dictionary, const std::string& data,
                         const ReferenceNumber& numberOf) {
  DictionaryEntries entries = dictionary.getDictAsMap();
  // Replaces the old length, which may be a reference or belong to data of another size:
  // encryption with AES makes it longer. The line feed before endstream does not count.
  entries["/Length"] = QPDFObjectHandle::newInteger(static_cast<long long>(data.size()));
  std::string value;
  appendDictionary(value, entries, numberOf);
  addObject(place, value + "stream\n" + data + "\nendstream");
}

void FileText::addObject(FileReference place, std::string_view value) {
  // The position is taken before any text is added, as it must point at the object's number.
  rows_.push_back({place.number, place.generation, position()});
  text_ += std::to_string(place.number) + ' ' + std::to_string(place.generation) + " obj\n";
  text_ += value;
  text_ += "\nendobj\n";
  handOver(kMuch);
}

void FileText::addPack(int number, const ObjectPack& pack) {
  const std::string data = compressed(pack.places_ + pack.values_);
  addObject(number, "<</Type/ObjStm/N " + std::to_string(pack.numbers_.size()) + "/First " +
                        std::to_string(pack.places_.size()) + "/Filter/FlateDecode/Length " +
                        std::to_string(data.size()) + ">>stream\n" + data + "\nendstream");
  int place = 0;
  // Here the generation holds the index within the pack, and the offset holds the number of the
  // pack. The plain table has no such rows, so a file with packs must end with finishWithStream().
  for (const int member : pack.numbers_) rows_.push_back({member, place++, uint64_t(number), true});
}

// Hands over the text written so far, unless there is no more of it than that.
void FileText::handOver(size_t most) {
  if (!take_ || text_.size() <= most) return;
  take_(text_);
  // Positions count from the beginning of all text, so what leaves the buffer is added here.
  // Without a receiver it all stays in the buffer.
  start_ += text_.size();
  text_.clear();
}

// Calls section(first number, rows) for each run of numbers.
template <class Section>
void FileText::forEachSection(Section&& section) {
  std::ranges::sort(rows_, {}, &Row::number);
  for (auto it = rows_.begin(); it != rows_.end();) {
    // A run lasts while numbers grow by one: 3, 4, 5, 9 give a section of three rows from 3 and
    // one of a single row from 9.
    const auto first = it;
    while (it != rows_.end() && it->number - first->number == it - first) ++it;
    section(first->number, std::ranges::subrange(first, it));
  }
}

// Nothing here adds /Size, or the /Prev that leads to an older table, so the entries must bring
// what the file needs of these.
void FileText::finish(const std::string& trailerEntries) {
  const uint64_t start = position();
  text_ += "xref\n0 1\n0000000000 65535 f \n";
  forEachSection([&](int first, const auto& rows) {
    text_ += std::to_string(first) + ' ' + std::to_string(rows.size()) + '\n';
    for (const auto& [number, generation, offset, isPacked] : rows) {
      appendPadded(text_, offset, 10);
      text_ += ' ';
      appendPadded(text_, uint64_t(generation), 5);
      // The format fixes rows at 20 bytes: ten digits, a space, five digits and these four
      // characters, so the space before the line feed must stay.
      text_ += " n \n";
      handOver(kMuch);
    }
  });
  text_ += "trailer\n<<" + trailerEntries + ">>\nstartxref\n" + std::to_string(start) + "\n%%EOF\n";
  handOver(0);
}

void FileText::finishWithStream(int number, const std::string& trailerEntries) {
  constexpr size_t kRow = 11;
  const uint64_t start = position();
  // The stream is an object too and lists itself, so its row is needed before the sections are
  // made.
  rows_.push_back({number, 0, start});
  // Object 0 heads the list of free numbers: kind 0, eight zero bytes, and generation 65535 in the
  // last two.
  std::string index = "0 1 ", table = std::string(kRow - 2, '\0') + "\xFF\xFF";
  const auto addRow = [&](char kind, uint64_t second, int third) {
    table += kind;
    // The highest byte comes first, in the widths 1, 8 and 2 that /W states below; they add up to
    // kRow. An offset of 0x0123 gives six zero bytes, then 01 and 23.
    for (int shift = 56; shift >= 0; shift -= 8) table += static_cast<char>(second >> shift);
    table += {static_cast<char>(third >> 8), static_cast<char>(third)};
  };
  forEachSection([&](int first, const auto& rows) {
    index += std::to_string(first) + ' ' + std::to_string(rows.size()) + ' ';
    for (const auto& [object, generation, offset, isPacked] : rows) addRow(isPacked ? 2 : 1, offset, generation);
  });
  const std::string data = compressed(differences(table, kRow));
  text_ += std::to_string(number) + " 0 obj\n<</Type/XRef/W[1 8 2]/Index[" + index +
           "]/Filter/FlateDecode/DecodeParms<</Predictor 12/Columns " + std::to_string(kRow) + ">>/Length " +
           std::to_string(data.size()) + trailerEntries + ">>stream\n" + data + "\nendstream\nendobj\nstartxref\n" +
           std::to_string(start) + "\n%%EOF\n";
  handOver(0);
}

int FileObjects::add(const QPDFObjectHandle& object) {
  if (const int known = find(object)) return known;
  objects_.push_back(object);
  // Places count from 1, because 0 marks a free slot in the table.
  const auto add = [this](size_t place) { places_.add(uint32_t(place), objects_[place - 1].getObjectPtr()); };
  // A table without slots counts as full, so the first object creates it.
  if (places_.isFull()) {
    places_.clear(objects_.size());
    // Stops before the newest object, which is added below in either case. Reserved places hold no
    // object to be found by.
    for (size_t place = 1; place < objects_.size(); ++place)
      if (objects_[place - 1].isInitialized()) add(place);
  }
  add(objects_.size());
  return lastNumber();
}

int FileObjects::reserve() {
  // An empty handle keeps the number taken. Both writing methods pass over it, so whoever reserves
  // a number writes that object.
  objects_.emplace_back();
  return lastNumber();
}

int FileObjects::find(const QPDFObjectHandle& object) const {
  const uint32_t place =
      places_.find(object.getObjectPtr(), [this](uint32_t place) { return objects_[place - 1].getObjectPtr(); });
  return place ? numbersBefore_ + int(place) : 0;
}

int FileObjects::numberOf(const QPDFObjectHandle& object) {
  // Known objects are answered before the filter is asked, so one that was added explicitly keeps
  // its number even if the filter would refuse it.
  if (const int known = find(object)) return known;
  return QPDFObjectHandle(object).isNull() || (filter_ && !filter_(object)) ? 0 : add(object);
}

void FileObjects::writeTo(FileText& file) {
  // The size is read anew each time and the handle copied, because numberOf() may add objects
  // while one is written, which can move the elements. A later call goes on where this one
  // stopped.
  for (; written_ < objects_.size(); ++written_)
    if (QPDFObjectHandle object = objects_[written_]; object.isInitialized())
      file.addObject(numbersBefore_ + int(written_) + 1, object, references_);
}

void FileObjects::writePackedTo(FileText& file) {
  ObjectPack pack;
  for (; written_ < objects_.size(); ++written_) {
    const QPDFObjectHandle object = objects_[written_];
    const int number = numbersBefore_ + int(written_) + 1;
    if (object.isInitialized() && ObjectPack::canHold(object))
      pack.add(number, object, references_);
    else if (object.isInitialized())
      file.addObject(number, object, references_);
    // Asked only after the object is written, since that may have added more.
    const bool isLast = written_ + 1 == objects_.size();
    // Reserving a number for the pack makes the list longer by an empty place. The loop passes
    // over that one too, and ends there if nothing else was added, as the pack is empty by then.
    if (pack.isFull() || (isLast && !pack.isEmpty())) file.addPack(reserve(), std::exchange(pack, {}));
  }
}

}  // namespace viewer
