#include "plugin/appearance/TextInFont.h"

#include <algorithm>
#include <memory>
#include <numeric>

#include "host/api/PDModel.h"
#include "plugin/core/HFFixedNumber.h"

namespace {

constexpr char16_t kBullet = u'\u2022';

struct ReleaseWidths {
  void operator()(PDWidth* widths) const { widths->procedures->release(widths); }
};

// Codes are Unicode themselves.
bool isUnicodeFont(PDFont font) {
  const char* name = PDModel::fontEncodingName(font);
  const std::string_view encoding = name ? name : "";
  return encoding.find("UCS2") != encoding.npos || encoding.find("UTF16") != encoding.npos;
}

char16_t characterOf(PDFont font, char code) {
  uint8_t unit[2];
  return PDModel::fontTextToUnicode(font, &code, 1, unit, sizeof unit) == 2 ? char16_t(unit[0] << 8 | unit[1]) : 0;
}

// Most characters have the same number in the font as in Unicode.
char codeOf(PDFont font, char16_t character) {
  if (character < 0x100 && characterOf(font, char(character)) == character) return char(character);
  for (int code = 0xFF; code >= 0x20; --code)
    if (characterOf(font, char(code)) == character) return char(code);
  return character == kBullet ? '?' : codeOf(font, kBullet);
}

bool isLineEnd(char16_t c) { return c == u'\r' || c == u'\n'; }
bool isBlank(char16_t c) { return c == u' ' || isLineEnd(c); }
bool isIdeograph(char16_t c) { return (0x3040 <= c && c <= 0x9FFF) || (0xAC00 <= c && c <= 0xD7A3); }

}  // namespace

TextInFont::TextInFont(std::u16string_view text, PDFont font) : text_(text), isUnicode_(isUnicodeFont(font)) {
  const std::unique_ptr<PDWidth, ReleaseWidths> widths(PDModel::fontWidths(font));
  codes_.reserve(text.size());
  widths_.reserve(text.size());
  for (const char16_t c : text) {
    const std::string& code = codes_.emplace_back(isUnicode_ ? std::string{char(c >> 8), char(c)}
                                                             : std::string(isLineEnd(c) ? 0 : 1, codeOf(font, c)));
    const bool isMeasured = widths && !isLineEnd(c);
    widths_.push_back(isMeasured     ? widths->procedures->measure(widths.get(), code.data(), int32_t(code.size()))
                      : isLineEnd(c) ? 0
                                     : kFixedOne);
  }
}

std::string TextInFont::bytes() const {
  return std::accumulate(codes_.begin(), codes_.end(), std::string(isUnicode_ ? "\xFE\xFF" : ""));
}

HSFixed TextInFont::width() const {
  const auto end = std::find_if_not(text_.rbegin(), text_.rend(), isBlank).base();
  return HFFixedSaturate(std::accumulate(widths_.begin(), widths_.begin() + (end - text_.begin()), int64_t{0}));
}

std::vector<std::u16string_view> TextInFont::lines(HSFixed width, std::size_t mostLines) const {
  const std::u16string_view text = text_;
  std::vector<std::u16string_view> lines;
  std::size_t start = 0;
  do {
    const std::size_t end = endOfLine(start, width);
    lines.push_back(text.substr(start, end - start));
    start = end;
  } while (start < text.size() && lines.size() != mostLines);
  return lines;
}

std::size_t TextInFont::endOfLine(std::size_t start, HSFixed width) const {
  std::size_t lastBreak = start;
  int64_t used = 0;
  for (std::size_t i = start; i < text_.size(); ++i) {
    const char16_t c = text_[i], next = i + 1 < text_.size() ? text_[i + 1] : 0;
    if (isLineEnd(c)) return i + (c == u'\r' && next == u'\n' ? 2 : 1);
    used += widths_[i];
    if (used > width && c != u' ') return lastBreak > start ? lastBreak : std::max(i, start + 1);
    if (c == u' ' || c == u'-' || isIdeograph(c) || isIdeograph(next)) lastBreak = i + 1;
  }
  return text_.size();
}
