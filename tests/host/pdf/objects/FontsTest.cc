/*
 * Measures text and converts it to Unicode with fonts built from small dictionaries, many of them
 * damaged or incomplete on purpose. Each case looks a font up by its key in the catalog, sums the
 * widths of a byte string and compares the UTF-16 text as hex digits. Later checks cover short
 * buffers, metrics taken from the standard fonts, and widths written after the font was first
 * used.
 */
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "tests/support/TextDocument.h"

using viewer::toDouble;

namespace {

PDFont fontIn(const TextDocument& document, const char* key) {
  const MoxObj catalog = Mox::documentCatalog(PDModel::objectStore(document));
  return PDModel::fontFromObject(Mox::entryValue(catalog, viewer::atom(key)));
}

// The call returns the number of bytes written, two per UTF-16 unit, high byte first. A negative
// result, as for a buffer that is too small, gives an empty string.
std::string hexOf(PDFont font, std::string_view bytes) {
  uint8_t units[64];
  const int32_t size = PDModel::fontTextToUnicode(font, bytes.data(), int32_t(bytes.size()), units, sizeof units);
  std::string hex;
  for (int32_t i = 0; i < size; ++i) {
    char digits[3];
    std::snprintf(digits, sizeof digits, "%02X", units[i]);
    hex += digits;
  }
  return hex;
}

}  // namespace

TEST(Fonts, tellWidthsAndCharactersFromWhateverTheDocumentHolds) {
  PdfText text;
  text.add(
      "<< /Type /Catalog /Pages 2 0 R"
      " /Helv << /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding << /BaseEncoding /WinAnsiEncoding"
      " /Differences [39 /quotesingle 1 /Euro /uni0416] >> >>"
      " /Mac << /Type /Font /Subtype /TrueType /BaseFont /Courier-Bold /Encoding /MacRomanEncoding"
      " /FirstChar 65 /Widths [700 true 800] /FontDescriptor << /MissingWidth 333 /FontBBox [0 0 0 0] /Descent 9 >> >>"
      " /Cid << /Type /Font /Subtype /Type0 /BaseFont /Some /Encoding /Identity-H /ToUnicode 3 0 R /DescendantFonts"
      " [<< /DW 900 /W [1 [100 200] 5 6 300 7] /CIDSystemInfo << /Ordering (Japan1) >> >>] >>"
      " /Ucs << /Type /Font /Subtype /Type0 /BaseFont /Other /Encoding /UniGB-UCS2-H /DescendantFonts"
      " [<< /W [34 [684] 814 939 500] /CIDSystemInfo << /Ordering (GB1) >> >>] >>"
      " /Gbk << /Type /Font /Subtype /Type0 /BaseFont /Other /Encoding /GBK-EUC-H /DescendantFonts"
      " [<< /W [34 [684] 814 939 500] /CIDSystemInfo << /Ordering (GB1) >> >>] >>"
      " /Bare << /Type /Font /Subtype /Type0 /BaseFont /Other /Encoding /UniGB-UCS2-H /DescendantFonts 9 0 R >>"
      " /None << /Length 5 >> >>");
  text.add("<< /Type /Pages /Kids [] /Count 0 >>");
  text.addStream("",
                 "1 beginbfchar <0001> <0041> endbfchar 2 beginbfrange <0002> <0003> <0061>"
                 " <0005> <0006> [<00660066> <0042>] <FFFF0000> <FFFFFFFF> <0041> endbfrange");
  const TextDocument document(text, 1);

  const struct {
    const char* font;
    std::string bytes;
    double width;  // thousandths
    const char* text;
  } cases[] = {
      {"Helv", "Hello'", 722 + 556 + 222 + 222 + 556 + 191, "00480065006C006C006F0027"},
      {"Helv", "\x01\x02\x80", 556 + 923 + 556, "20AC041620AC"},
      {"Mac", "ABCD\x80", 700 + 333 + 800 + 333 + 333, "004100420043004400C4"},
      {"Cid", std::string("\0\1\0\2\0\3\0\5\0\6", 10), 100 + 200 + 900 + 300 + 300, "004100610062006600660042"},
      {"Ucs", std::string("\x4E\x00\x00\x41\x00", 5), 1684, "4E000041"},
      {"Gbk", "\xD2\xBB\x41", 1500, "4E000041"},
      {"Bare", std::string("\x4E\x00\x00\x41\x00", 5), 2000, "4E000041"},
  };
  for (const auto& [name, bytes, width, characters] : cases) {
    const PDFont font = fontIn(document, name);
    ASSERT_TRUE(font) << name;
    PDWidth* widths = PDModel::fontWidths(font);
    // Measuring gives fixed-point parts of the font size, so the sum is scaled to thousandths and
    // may be off by a little rounding.
    EXPECT_NEAR(toDouble(widths->procedures->measure(widths, bytes.data(), int32_t(bytes.size()))) * 1000, width, 1.5)
        << name;
    widths->procedures->release(widths);
    EXPECT_EQ(hexOf(font, bytes), characters) << name;
  }
  EXPECT_FALSE(fontIn(document, "None"));

  const PDFont helvetica = fontIn(document, "Helv");
  uint8_t small[2];
  // Three characters need 6 bytes and 2 are offered, so the needed size comes back negated.
  EXPECT_EQ(PDModel::fontTextToUnicode(helvetica, "abc", 3, small, 2), -6);
  PDFontMetrics metrics;
  PDModel::fontMetrics(helvetica, &metrics, sizeof metrics);
  EXPECT_EQ(metrics.boxTop, 931 * kFixedOne);
  PDModel::fontMetrics(fontIn(document, "Mac"), &metrics, sizeof metrics);
  // An all-zero FontBBox and a positive Descent are no use, so the box is that of the standard
  // Courier-Bold.
  EXPECT_EQ(metrics.boxBottom, -250 * kFixedOne);

  // A width written later counts.
  const MoxObj dictionary = PDModel::fontObject(helvetica);
  const MoxDoc store = PDModel::objectStore(document);
  const MoxObj list = Mox::newArray(store, false, 1);
  Mox::putElement(list, 0, Mox::newInteger(store, false, 50));
  Mox::putEntry(dictionary, viewer::atom("FirstChar"), Mox::newInteger(store, false, 'A'));
  Mox::putEntry(dictionary, viewer::atom("Widths"), list);
  // The same font handle must see the new entries: 50 thousandths for A are 0.05, where the
  // standard width would be larger.
  PDWidth* widths = PDModel::fontWidths(helvetica);
  EXPECT_EQ(widths->procedures->measure(widths, "A", 1), viewer::toFixed(0.05));
  widths->procedures->release(widths);
}
