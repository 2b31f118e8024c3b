/*
 * Finds the objects of a file by searching its text for "number generation obj", for when no table
 * tells where they are. findObjects() goes from front to back, so that a later object replaces an
 * earlier one of the same number, and picks the trailer that comes last. From its result
 * provisionalTable() writes a table with a new, empty catalog. The two tests at the end use the
 * same search to tell whether some text holds objects.
 */
#include "host/pdf/objects/LostTables.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <qpdf/BufferInputSource.hh>
#include <qpdf/QPDFTokenizer.hh>
#include <string>

#include "host/pdf/objects/ObjectStore.h"

namespace viewer {
namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// The number that ends before `end`, which moves to its start.
std::optional<int> numberBefore(std::string_view file, size_t& end) {
  constexpr size_t kMostDigits = 9;
  size_t start = end;
  while (start > 0 && end - start <= kMostDigits && isDigit(file[start - 1])) --start;
  int number = 0;
  // from_chars() also fails for a number that an int can't hold. `end` stays where it was whenever
  // there is no answer.
  if (start == end || std::from_chars(file.data() + start, file.data() + end, number).ec != std::errc()) return {};
  end = start;
  return number;
}

struct ObjectStart {
  int number;
  FoundObjects::Place place;
  size_t value;  // where it begins
};

// Finds the next object from there on.
std::optional<ObjectStart> nextObject(std::string_view file, size_t from) {
  constexpr std::string_view kObject = " obj";
  // In "12 0 obj" the word is found at 4. The generation 0 is read backwards from there, then the
  // space at 2 is checked, and the number 12 begins at 0, which becomes the offset; the value
  // begins at 8.
  for (size_t at = from; (at = file.find(kObject, at)) != file.npos; at += kObject.size()) {
    size_t start = at;
    const auto generation = numberBefore(file, start);
    if (!generation || start == 0 || file[start - 1] != ' ') continue;
    if (const auto number = numberBefore(file, --start); number && *number > 0)
      return ObjectStart{*number, {start, *generation}, at + kObject.size()};
  }
  return {};
}

// Answers the text before the data of a stream, or the beginning of a long value.
std::string_view headOf(std::string_view value) {
  constexpr size_t kLongest = 2000;
  value = value.substr(0, kLongest);
  // Names behind either word belong to data or to another object. A word that isn't found gives
  // npos, the largest value, so min() takes the other.
  return value.substr(0, std::min(value.find("stream"), value.find("endobj")));
}

QPDFObjectHandle parsed(QPDF& owner, std::string_view text) {
  QPDFTokenizer tokenizer;
  bool isEmpty = false;
  // Parsing from a source stops behind the first object; parsing from a string would throw because
  // of the text that follows the trailer.
  const auto source = std::make_shared<BufferInputSource>("trailer", std::string(text));
  return QPDFObjectHandle::parse(source, "", tokenizer, isEmpty, nullptr, &owner);
}

}  // namespace

FoundObjects findObjects(std::string_view file) {
  constexpr std::string_view kTrailer = "trailer";
  constexpr size_t kLongestTrailer = 10'000;
  FoundObjects found;
  found.owner = newPDF();
  found.owner->emptyPDF();
  size_t newestTrailer = file.npos;
  for (auto object = nextObject(file, 0); object; object = nextObject(file, object->value)) {
    const std::string_view head = headOf(file.substr(object->value));
    found.places[object->number] = object->place;
    if (head.find("/ObjStm") != head.npos) found.packs.push_back(object->number);
    if (head.find("/Catalog") != head.npos) found.catalogs.push_back(object->number);
    found.areProtected |= head.find("/Standard") != head.npos && head.find("/Filter") != head.npos;
    if (head.find("/XRef") != head.npos && head.find("/Root") != head.npos) newestTrailer = object->value;
  }
  const size_t plain = file.rfind(kTrailer);
  // A stream of cross-references has its trailer entries in its own dictionary, so both kinds
  // compete, and the one further back in the file wins.
  if (plain != file.npos && (newestTrailer == file.npos || plain > newestTrailer))
    newestTrailer = plain + kTrailer.size();
  if (newestTrailer != file.npos) {
    QPDFObjectHandle trailer = parsed(*found.owner, file.substr(newestTrailer, kLongestTrailer));
    // hasKey() would answer false: the owner has none of the objects.
    if (trailer.isDictionary() && trailer.getDictAsMap().contains("/Root")) found.trailer = withoutTable(trailer);
  }
  return found;
}

std::string provisionalTable(const FoundObjects& found, size_t fileSize) {
  std::string text;
  FileText file(fileSize, [&](std::string_view part) { text += part; });
  for (const auto& [number, place] : found.places) file.keepObject({number, place.generation}, place.offset);
  // The two new objects get numbers above all found ones, so they hide none: if 7 is the highest,
  // the catalog is 8, its pages are 9 and /Size is 10.
  const int catalog = found.places.empty() ? 1 : found.places.rbegin()->first + 1;
  const auto reference = [](int number) { return std::to_string(number) + " 0 R"; };
  file.addObject(catalog, "<</Type/Catalog/Pages " + reference(catalog + 1) + ">>");
  file.addObject(catalog + 1, "<</Type/Pages/Kids[]/Count 0>>");
  DictionaryEntries entries = found.trailer;
  // The old root goes, or the trailer would have two.
  entries.erase("/Root");
  file.finish(trailerText(entries) + "/Root " + reference(catalog) + "/Size " + std::to_string(catalog + 2));
  return text;
}

bool hasObjects(std::string_view text) { return nextObject(text, 0).has_value(); }

bool hasLostItsTable(std::string_view file) {
  const size_t end = file.rfind("startxref");
  return hasObjects(file.substr(end == file.npos ? 0 : end));
}

}  // namespace viewer
