#include "synchronizer/shared/XmlEncodings.h"

#include <iconv.h>
#include <strings.h>

#include <algorithm>
#include <cctype>
#include <cstring>
#include <memory>
#include <string_view>

namespace {

constexpr int kUndefined = 0xFFFD;

// Names come from strangers, and not all of the system's converters are fit for those. Where feeds use a larger set
// than they name, it has that.
const char* converterFor(const char* name) {
  constexpr std::pair<const char*, const char*> kNames[] = {
      {"big5", "BIG5-HKSCS"}, {"euc-jp", "EUC-JP"},  {"euc-kr", "UHC"},    {"gb18030", "GBK"},
      {"gb2312", "GBK"},      {"gbk", "GBK"},        {"koi8-r", "KOI8-R"}, {"koi8-u", "KOI8-U"},
      {"shift_jis", "CP932"}, {"tis-620", "TIS-620"}};
  for (const auto& [known, converter] : kNames)
    if (strcasecmp(name, known) == 0) return converter;
  for (const std::string_view family : {"windows-", "iso-8859-"}) {
    if (strncasecmp(name, family.data(), family.size()) != 0) continue;
    const std::string_view number = name + family.size();
    if (number.size() <= 4 && std::ranges::all_of(number, [](unsigned char c) { return std::isdigit(c); })) return name;
  }
  return nullptr;
}

class Decoder {
 public:
  explicit Decoder(const char* converter) : converter_(iconv_open("WCHAR_T", converter)) {}
  ~Decoder() {
    if (isKnown()) iconv_close(converter_);
  }
  Decoder(const Decoder&) = delete;
  Decoder& operator=(const Decoder&) = delete;

  bool isKnown() const { return converter_ != iconv_t(-1); }

  // Fills the map as expat wants it: the character of each byte, or minus the number of bytes that begin with it.
  bool fill(int (&map)[256]) {
    for (int byte = 0; byte < 256; ++byte) {
      const char alone = char(byte);
      map[byte] = byte < 0x80 ? byte : characterOf({&alone, 1});  // markup is ASCII
      if (map[byte] == kUndefined) map[byte] = -(lengths_[byte] = lengthOf(byte));
      if (map[byte] == -1) map[byte] = kUndefined;
    }
    return std::ranges::any_of(map, [](int entry) { return entry < 0; });
  }

  int characterAt(const char* bytes) const { return characterOf({bytes, lengths_[uint8_t(*bytes)]}); }

 private:
  // Answers the character of these bytes if they are one, and if it has the sixteen bits that expat takes.
  int characterOf(std::string_view bytes) const {
    char* in = const_cast<char*>(bytes.data());  // iconv's type; it does not write there
    wchar_t character[2] = {};
    char* out = reinterpret_cast<char*>(character);
    std::size_t inLeft = bytes.size(), outLeft = sizeof character;
    iconv(converter_, nullptr, nullptr, nullptr, nullptr);
    const bool isOne = iconv(converter_, &in, &inLeft, &out, &outLeft) == 0 && outLeft == sizeof character[0];
    return isOne && character[0] <= 0xFFFF ? int(character[0]) : kUndefined;
  }

  uint8_t lengthOf(int lead) const {
    for (int second = 0x40; second < 0xFF; ++second)
      for (const char bytes[] = {char(lead), char(second), char(0xA1)}; const uint8_t length : {2, 3})
        if (characterOf({bytes, length}) != kUndefined) return length;
    return 1;
  }

  const iconv_t converter_;
  uint8_t lengths_[256] = {};
};

}  // namespace

bool describeXmlEncoding(const char* name, XML_Encoding& encoding) {
  const char* const converter = converterFor(name);
  auto decoder = std::make_unique<Decoder>(converter ? converter : "");
  if (!converter || !decoder->isKnown()) return false;
  encoding.data = nullptr;
  encoding.convert = nullptr;
  encoding.release = nullptr;
  if (!decoder->fill(encoding.map)) return true;
  encoding.data = decoder.release();
  encoding.convert = [](void* data, const char* bytes) { return static_cast<Decoder*>(data)->characterAt(bytes); };
  encoding.release = [](void* data) { delete static_cast<Decoder*>(data); };
  return true;
}
