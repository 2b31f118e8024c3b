/*
 * Keeps one object for each font in use and asks the host for the width of a unit only when it is
 * first needed.
 */
#include "plugin/richtext/wrap/MeasuredFont.h"

#include <map>

#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/wrap/CClass.h"

std::shared_ptr<const MeasuredFont> MeasuredFont::of(PDFont font) {
  // Holds weak references, so a font goes when its last user does. Entries left behind are removed
  // when another font is made.
  static auto& known = *new std::map<PDFont, std::weak_ptr<const MeasuredFont>>;
  if (const auto found = known.find(font); found != known.end())
    if (auto shared = found->second.lock()) return shared;
  std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
  auto made = std::make_shared<const MeasuredFont>(font);
  known[font] = made;
  return made;
}

MeasuredFont::MeasuredFont(PDFont font) : font_(font) {
  if (!font) return;
  // The three requests are guarded one by one. If widths_ stays empty, measureAnew answers one em.
  guarded([&] { PDModel::fontMetrics(font, &metrics_, sizeof metrics_); });
  guarded([&] { converter_ = CFontEncodingConverter(font); });
  guarded([&] { widths_.reset(PDModel::fontWidths(font)); });
}

HSFixed MeasuredFont::measure(char16_t unit) const {
  std::unique_ptr<Page>& page = pages_[unit >> 8];
  if (!page) {
    page = std::make_unique<Page>();
    // A new page is all zeros, which would pass for known widths.
    page->fill(kUnknown);
  }
  return (*page)[unit & 0xFF] = measureAnew(unit);
}

HSFixed MeasuredFont::measureAnew(char16_t unit) const {
  const bool isHighSurrogate = (unit & 0xFC00) == 0xD800, isLowSurrogate = (unit & 0xFC00) == 0xDC00;
  // Comes before the test for widths_, so line ends have no width even without a font.
  if (isLowSurrogate || IsHardBreak(CharClassFromUCS(unit, false))) return 0;  // the first half has the width of a pair
  if (!widths_ || (isHighSurrogate && converter_.getEncoding() == EStrEncoding::utf16)) return kFixedOne;
  unit = converter_.remapCJK(unit);
  const std::string codes = converter_.toFontEncoding({&unit, 1});
  return codes.empty() ? kFixedOne : widths_->procedures->measure(widths_.get(), codes.data(), int32_t(codes.size()));
}
