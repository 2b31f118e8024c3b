/*
 * Rewrites a PDF so that objects packed in object streams stand on their own. The constructors
 * sort the objects into those that stay where they are in the file and those to be taken from a
 * pack, going either by qpdf's table or by objects found in the file. Then unpacked goes through
 * the packs, lets the writer append each wanted object to the text, and ends with the trailer. It
 * moves the text out, so it is good for one call. Memory is counted along the way, and reaching
 * the limit throws bad_alloc.
 */
#include "host/pdf/objects/PackedObjects.h"

#include <algorithm>
#include <charconv>
#include <new>
#include <qpdf/BufferInputSource.hh>
#include <qpdf/QPDFTokenizer.hh>
#include <ranges>

#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

constexpr size_t kHighestNumber = 1 << 30;

bool hasStrings(std::string_view value) {
  // "<<" opens a dictionary, not a string, and is skipped whole. In "<</A<41>>>" the search goes
  // on at 2 and finds the string at 4.
  for (size_t at = 0; (at = value.find_first_of("(<", at)) != value.npos; at += 2)
    if (value[at] == '(' || !value.substr(at).starts_with("<<")) return true;
  return false;
}

// Answers the data of a pack. A damaged one has none, and the others still count.
std::string dataOf(QPDFObjectHandle pack, size_t most) { return pack.isStream() ? textData(pack, most) : ""; }

// Takes a number and the space before it off the front: " 12 0" gives 12 and leaves " 0". Without
// digits, or with too many for size_t, the answer is empty.
std::optional<size_t> takeNumber(std::string_view& text) {
  size_t number = 0;
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\f"), text.size()));
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc()) return {};
  text.remove_prefix(size_t(end - text.data()));
  return number;
}

}  // namespace

// Estimates what the parsed text will need: its size and 200 bytes for each value that begins. "[1
// 20]" has 6 characters and counts the array and two numbers, so 606.
size_t memoryFor(std::string_view text) {
  constexpr size_t kForEachValue = 200;
  size_t bytes = text.size();
  bool isInWord = false;
  for (const char c : text) {
    const bool opens = c == '[' || c == '<' || c == '(' || c == '/';
    const bool isBetween = (c >= 0 && c <= ' ') || c == ']' || c == '>' || c == ')';
    if (opens || (!isBetween && !isInWord)) bytes += kForEachValue;
    isInWord = c == '/' || (!opens && !isBetween);
  }
  return bytes;
}

PackedObjects::PackedObjects(QPDF& pdf, size_t fileSize, size_t most)
    : pdf_(pdf),
      most_(most),
      file_(fileSize, [this](std::string_view text) { text_ += text; }),
      trailer_(withoutTable(pdf.getTrailer())) {
  // Type 2 lies in a pack and type 1 at an offset; free entries are left out. The table is ordered
  // by number, so each list in packs_ is sorted, as unpack needs.
  for (const auto& [object, place] : pdf.getXRefTable()) {
    if (place.getType() == 2)
      packs_[place.getObjStreamNumber()].push_back(object.getObj());
    else if (place.getType() == 1)
      file_.keepObject({object.getObj(), object.getGen()}, uint64_t(place.getOffset()));
  }
  trailer_["/Size"] = pdf.getTrailer().getKey("/Size");
}

PackedObjects::PackedObjects(QPDF& pdf, size_t fileSize, size_t most, const FoundObjects& found)
    : pdf_(pdf),
      most_(most),
      file_(fileSize, [this](std::string_view text) { text_ += text; }),
      trailer_(found.trailer) {
  std::map<int, int> packOf;
  for (const int number : found.packs) {
    const QPDFObjectHandle pack = pdf.getObject(number, 0);
    for (const Member& member : membersOf(pack, dataOf(pack, most_))) {
      // Of two versions the one further back in the file wins. With object 7 at 900 and a pack
      // with another 7 at 500, the plain one stays. Among packs the last one listed wins. Each
      // pack must itself be in found.places, or at throws.
      const auto plain = found.places.find(member.number);
      if (plain == found.places.end() || plain->second.offset < found.places.at(number).offset)
        packOf[member.number] = number;
    }
  }
  for (const auto& [number, pack] : packOf) packs_[pack].push_back(number);
  for (const auto& [number, place] : found.places)
    if (!packOf.contains(number)) file_.keepObject({number, place.generation}, place.offset);
  // /Size is one more than the highest number: with 41 as the last object it is 42.
  const int last =
      std::max(packOf.empty() ? 0 : packOf.rbegin()->first, found.places.empty() ? 0 : found.places.rbegin()->first);
  trailer_["/Size"] = QPDFObjectHandle::newInteger(last + 1);
  // Only a trailer without /Root sets catalog_. Then add also looks for a catalog in the packs,
  // and one found there takes precedence.
  if (!trailer_.contains("/Root")) catalog_ = found.catalogs.empty() ? 0 : found.catalogs.back();
}

std::string PackedObjects::unpacked() {
  if (pdf_.isEncrypted()) encryption_.emplace(pdf_);
  for (const auto& [number, members] : packs_) unpack(pdf_.getObject(number, 0), members);
  // This has to wait for the packs, since unpacking may still change catalog_.
  if (catalog_) trailer_["/Root"] = pdf_.getObject(*catalog_, 0);
  file_.finish(trailerText(trailer_));
  return std::move(text_);
}

// A pack begins with pairs of numbers: that of an object, and where it lies behind /First.
std::vector<PackedObjects::Member> PackedObjects::membersOf(QPDFObjectHandle pack, std::string_view data) const {
  std::vector<Member> members;
  QPDFObjectHandle first = pack.isStream() ? pack.getDict().getKey("/First") : QPDFObjectHandle::newNull();
  if (!first.isInteger()) return members;
  const size_t start = size_t(std::clamp<long long>(first.getIntValue(), 0, (long long)data.size()));
  std::string_view head = data.substr(0, start);
  while (const auto number = takeNumber(head)) {
    const auto offset = takeNumber(head);
    if (!offset) break;
    // With /First 10, the pair "7 25" puts object 7 at 35. Pairs that point behind the data or
    // have too high a number are skipped, and the rest still count.
    if (*offset < data.size() - start && *number <= kHighestNumber) members.push_back({int(*number), start + *offset});
  }
  return members;
}

void PackedObjects::unpack(QPDFObjectHandle pack, const std::vector<int>& wanted) {
  const std::string data = dataOf(pack, most_ - memory_);
  take(data.size());
  std::vector<Member> members = membersOf(pack, data);
  std::ranges::sort(members, {}, &Member::offset);
  size_t end = data.size();
  // A pack gives no lengths, so a value ends where the next begins. From the back, with offsets 10
  // and 30 in 50 bytes, that is 30 to 50, then 10 to 30. Unwanted members move the end as well.
  for (const auto& [number, offset] : std::views::reverse(members)) {
    if (std::ranges::binary_search(wanted, number)) add(number, std::string_view(data).substr(offset, end - offset));
    end = offset;
  }
}

void PackedObjects::add(int number, std::string_view value) {
  // Most are small, and few of them are asked for. What lies in one object is read as a whole.
  constexpr size_t kLarge = 10'000;
  if (value.size() > kLarge) take(memoryFor(value));
  if (catalog_ && value.find("/Catalog") != value.npos) catalog_ = number;
  // Strings in a pack are encrypted only with the pack as a whole, but must be encrypted singly
  // once the object stands alone. Without any, the text can go in unchanged.
  if (!encryption_ || !hasStrings(value)) return file_.addObject(number, value);
  // Among many strings one may be damaged: qpdf takes what it can of the object, as it does of others.
  QPDFTokenizer tokenizer;
  bool isEmpty = false;
  const auto source = std::make_shared<BufferInputSource>("object", std::string(value));
  const QPDFObjectHandle object = QPDFObjectHandle::parse(source, "", tokenizer, isEmpty, nullptr, &pdf_);
  encryption_->addObject(file_, number, object, numberAsItIs);
}

void PackedObjects::take(size_t memory) {
  // The sum only grows, so the limit holds for all packs together.
  memory_ += memory;
  if (memory_ >= most_) throw std::bad_alloc();
}

}  // namespace viewer
