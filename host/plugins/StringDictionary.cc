/*
 * Parses the string dictionaries of a module when one of its texts is first asked for, and keeps
 * them by module handle. Keys and texts are not copied: the maps hold views into the module's
 * memory, so forgetDictionaries has to drop them before the module goes.
 */
#include "host/plugins/StringDictionary.h"

#include <array>
#include <cstdint>
#include <map>
#include <stdexcept>

#include "host/api/HSExtra.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/plugins/Resources.h"

namespace viewer {
namespace {

constexpr std::string_view kOpening = "ZString Binary Format";
constexpr std::size_t kFormatBytes = 4;
constexpr std::array<uint32_t, 2> kDictionaries = {10000, 10001};

// Takes a binary form apart from front to back.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  std::string_view take(std::size_t count) {
    // All reading comes through this check, so a wrong size or offset in the data raises and does
    // not read past the end.
    if (count > rest_.size()) throw std::runtime_error("damaged string dictionary");
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(count);
    return taken;
  }
  uint32_t number(std::size_t bytes = 4) {
    uint32_t value = 0;
    // The highest byte comes first: 01 02 gives 1 * 256 + 2 = 258. Without the cast, a byte from
    // 80 up could be sign-extended and spoil the higher bits.
    for (char byte : take(bytes)) value = value << 8 | static_cast<unsigned char>(byte);
    return value;
  }

 private:
  std::string_view rest_;
};

std::string_view part(std::string_view area, uint32_t offset, uint32_t length) {
  Reader reader(area);
  // Offset and length are checked one after the other, so their sum cannot overflow. In an area of
  // 10 bytes, offset 8 leaves 2, and a length of 4 raises.
  reader.take(offset);
  return reader.take(length);
}

std::map<void*, StringDictionary>& dictionaries() {
  static auto& instance = *new std::map<void*, StringDictionary>;
  return instance;
}

const StringDictionary& dictionaryOf(void* module) {
  // The entry is made before the search, so a module without dictionaries is searched only once.
  auto [entry, isNew] = dictionaries().try_emplace(module);
  if (isNew)
    for (uint32_t id : kDictionaries)
      if (std::string_view bytes = resourceBytes(module, id, "ZDCT"); !bytes.empty()) entry->second.read(bytes);
  return entry->second;
}

}  // namespace

void StringDictionary::read(std::string_view dictionary) {
  Reader reader(dictionary);
  if (reader.take(kOpening.size()) != kOpening) throw std::runtime_error("no string dictionary");
  reader.take(kFormatBytes);
  // The number is the length of the locale, which is followed by one more byte.
  reader.take(reader.number() + 1);  // the locale
  reader.number();
  const uint32_t count = reader.number();
  reader.number();
  reader.number();
  const uint32_t keyAreaSize = reader.number(), textAreaSize = reader.number();
  // Widened before multiplying, as a count of 0x40000000 times 4 would be 0 in 32 bits. Each of
  // the four tables has its own reader, so they can be read side by side, and the order in which
  // arguments are evaluated below does not matter.
  Reader keyOffsets(reader.take(std::size_t(count) * 4)), keyLengths(reader.take(std::size_t(count) * 2));
  Reader textOffsets(reader.take(std::size_t(count) * 4)), textLengths(reader.take(std::size_t(count) * 2));
  const std::string_view keys = reader.take(keyAreaSize), texts = reader.take(textAreaSize);
  for (uint32_t i = 0; i < count; ++i) {
    const std::string_view key = part(keys, keyOffsets.number(), keyLengths.number(2));
    // An existing key keeps its text, so dictionary 10000 wins over 10001.
    texts_.emplace(key, part(texts, textOffsets.number(), textLengths.number(2)));
  }
}

std::string_view StringDictionary::find(std::string_view key) const {
  const auto found = texts_.find(key);
  return found == texts_.end() ? std::string_view() : found->second;
}

std::string_view localizedText(void* module, std::string_view key) { return dictionaryOf(module).find(key); }

// A later module can get the same handle and would otherwise be answered with these texts.
void forgetDictionaries(void* module) { dictionaries().erase(module); }

void provideLocalizedTexts() {
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::textOfKey, [](void* module, const char* key, HSText text) {
    const std::string_view units = localizedText(module, key);
    // The size is in bytes, not in UTF-16 units; an unknown key passes on zero bytes.
    HSExtra::setUnicodeBytes(text, units.data(), kUTF16BigEndian, int32_t(units.size()));
  }>();
}

}  // namespace viewer
