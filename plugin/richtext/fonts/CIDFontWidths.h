// How wide the characters of the built-in Chinese, Japanese and Korean fonts are: data for their dictionaries.
#pragma once

#include <cstdint>
#include <span>

enum class CIDFont { kHeiseiKakuGo, kHeiseiMin, kMHei, kMSung, kSTSong, kHYSMyeongJo, kHYGoThic };

// Characters of one width, by their numbers in the collection. In thousandths of the font size.
struct CIDWidths {
  int16_t first, last, width;
};

// Lists only the characters that are not as wide as they are high: mostly Latin letters and punctuation.
std::span<const CIDWidths> CIDFontWidths(CIDFont font);
