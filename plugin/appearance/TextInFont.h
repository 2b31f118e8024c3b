// A plain text as one PDF font shows it: its bytes, its width, its lines.
//
// CLayout measures and writes the text of carets, comb fields and plain boxes with it. Widths are for the
// font size 1. Text that needs shaping or several fonts is the host's business.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "host/api/HostTypes.h"

class TextInFont {
 public:
  TextInFont(std::u16string_view text, PDFont font);

  // For CLayout::show. A character that the font lacks becomes a bullet, or a question mark.
  std::string bytes() const;

  HSFixed width() const;  // without blanks and line ends behind the text

  // Breaks at line ends, behind blanks and hyphens and between ideographs; a word that is too wide is cut.
  // Blanks and line ends belong to the line before. At most that many lines, 0 for all of them; one, empty,
  // for an empty text.
  std::vector<std::u16string_view> lines(HSFixed width, std::size_t mostLines = 0) const;

 private:
  std::size_t endOfLine(std::size_t start, HSFixed width) const;

  std::u16string text_;
  std::vector<std::string> codes_;  // of each character in the font
  std::vector<HSFixed> widths_;
  bool isUnicode_;
};
