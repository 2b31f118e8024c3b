// A font of a document together with what wrapping asks of it for every character.
//
// All runs and traversers that use one font share it, and with it the widths that the host was asked for.
#pragma once

#include <array>
#include <memory>

#include "host/api/PDModel.h"
#include "plugin/richtext/fonts/CFontEncodingConverter.h"

class MeasuredFont {
 public:
  // Never null. Without a font every character is one em wide, and the metrics are zero.
  static std::shared_ptr<const MeasuredFont> of(PDFont font);

  explicit MeasuredFont(PDFont font);
  MeasuredFont(const MeasuredFont&) = delete;
  MeasuredFont& operator=(const MeasuredFont&) = delete;

  PDFont font() const { return font_; }
  const PDFontMetrics& metrics() const { return metrics_; }
  bool isJapanese() const { return converter_.getScript() == 1; }

  // The width of a UTF-16 unit as a part of the font size: one em is kFixedOne. One em when the font cannot show it.
  HSFixed width(char16_t unit) const {
    const std::unique_ptr<Page>& page = pages_[unit >> 8];
    const HSFixed known = page ? (*page)[unit & 0xFF] : kUnknown;
    return known != kUnknown ? known : measure(unit);
  }

 private:
  struct ReleaseWidths {
    void operator()(PDWidth* widths) const { widths->procedures->release(widths); }
  };
  using Page = std::array<HSFixed, 256>;
  static constexpr HSFixed kUnknown = -1;

  HSFixed measure(char16_t unit) const;  // and remembers it
  HSFixed measureAnew(char16_t unit) const;

  PDFont font_;
  PDFontMetrics metrics_;
  CFontEncodingConverter converter_;
  std::unique_ptr<PDWidth, ReleaseWidths> widths_;
  mutable std::array<std::unique_ptr<Page>, 256> pages_;
};
