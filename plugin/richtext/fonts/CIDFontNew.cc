/*
 * Makes the array that goes under /DescendantFonts of a composite font, from constants alone. Each
 * exported function picks a Descendant record and hands it to newDescendants with the ordering and
 * supplement of its collection. That builds one CIDFont dictionary, for which descriptorOf
 * supplies the measures and widthsOf the character widths. Nothing is cached or looked up in the
 * store, which only tells the document to create in, so two calls make two separate sets of
 * objects.
 */
#include "plugin/richtext/fonts/CIDFontNew.h"

#include <algorithm>
#include <string_view>

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/richtext/fonts/CIDFontWidths.h"
#include "plugin/richtext/fonts/ResourceFiles.h"

namespace {

constinit const CLazyAtom Ascent_K{"Ascent"};
constinit const CLazyAtom CapHeight_K{"CapHeight"};
constinit const CLazyAtom CIDFontType0_K{"CIDFontType0"};
constinit const CLazyAtom Descent_K{"Descent"};
constinit const CLazyAtom DW_K{"DW"};
constinit const CLazyAtom FontBBox_K{"FontBBox"};
constinit const CLazyAtom HYGoThicDescendant_K{"HYGoThic-Medium"};
constinit const CLazyAtom HYSMyeongJoDescendant_K{"HYSMyeongJo-Medium"};
constinit const CLazyAtom ItalicAngle_K{"ItalicAngle"};
constinit const CLazyAtom KanjiGothicDescendant_K{"HeiseiKakuGo-W5"};
constinit const CLazyAtom KanjiMinchoDescendant_K{"HeiseiMin-W3"};
constinit const CLazyAtom MHeiDescendant_K{"MHei-Medium"};
constinit const CLazyAtom MSungDescendant_K{"MSung-Light"};
constinit const CLazyAtom Panose_K{"Panose"};
constinit const CLazyAtom StemV_K{"StemV"};
constinit const CLazyAtom STSongDescendant_K{"STSong-Light"};
constinit const CLazyAtom Style_K{"Style"};
constinit const CLazyAtom XHeight_K{"XHeight"};

// What is constant about one font. The choice between records goes by baseName, while name is what
// /BaseFont and /FontName get. Both are references, so only atoms with static lifetime belong
// here.
struct Descendant {
  CIDFont widths;
  const CLazyAtom &baseName, &name;
  // Left, bottom, right, top, the order of a PDF rectangle, in thousandths of the font size.
  int32_t box[4];
  // The records fill these by position and they share one type, so a swap would compile unnoticed:
  // 752, 737, -221, 4, 114, 553 means descent -221, flags 4 and stem width 114.
  int32_t ascent, capHeight, descent, flags, stemWidth, xHeight;
  std::string_view panose = {};
};

using namespace std::string_view_literals;
// The sv suffix keeps the length of the literal, here 12 bytes; a view made from a plain pointer
// would end at the first zero, after 5.
constexpr std::string_view kGothicPanose = "\x08\x01\x02\x0B\x06\0\0\0\0\0\0\0"sv,
                           kMinchoPanose = "\x01\x05\x02\x02\x04\0\0\0\0\0\0\0"sv;
constinit const Descendant kHeiseiKakuGo = {
    CIDFont::kHeiseiKakuGo, KanjiGothic_K, KanjiGothicDescendant_K, {-92, -250, 1010, 922}, 752, 737, -221, 4, 114, 553,
    kGothicPanose};
constinit const Descendant kHeiseiMin = {
    CIDFont::kHeiseiMin, KanjiMincho_K, KanjiMinchoDescendant_K, {-123, -257, 1001, 910}, 723, 709, -241, 6, 69, 450,
    kMinchoPanose};
constinit const Descendant kMHei = {
    CIDFont::kMHei, MHeiMed_K, MHeiDescendant_K, {-45, -250, 1015, 887}, 752, 737, -271, 6, 58, 553};
constinit const Descendant kMSung = {
    CIDFont::kMSung, MSung_K, MSungDescendant_K, {-160, -249, 1015, 888}, 752, 737, -271, 6, 58, 553};
constinit const Descendant kSTSong = {
    CIDFont::kSTSong, STSong_K, STSongDescendant_K, {-25, -254, 1000, 880}, 752, 737, -271, 6, 58, 553};
constinit const Descendant kHYSMyeongJo = {
    CIDFont::kHYSMyeongJo, HYSMyeongJo_K, HYSMyeongJoDescendant_K, {0, -148, 1001, 880}, 752, 737, -271, 6, 58, 553};
constinit const Descendant kHYGoThic = {
    CIDFont::kHYGoThic, HYGoThic_K, HYGoThicDescendant_K, {-6, -145, 1003, 880}, 752, 737, -271, 6, 58, 553};

constexpr const Descendant* kDescendants[] = {&kHeiseiKakuGo, &kHeiseiMin,   &kMHei,    &kMSung,
                                              &kSTSong,       &kHYSMyeongJo, &kHYGoThic};

void append(MoxObj array, int32_t number) {
  Mox::putElement(array, kMoxArrayEnd, Mox::newInteger(Mox::documentOfObject(array), false, number));
}

// Passes the length along, so zeros inside the text count as part of it, as the Panose bytes need.
void putText(MoxObj dictionary, HSAtom key, std::string_view text) {
  Mox::putEntry(dictionary, key,
                Mox::newString(Mox::documentOfObject(dictionary), false, text.data(), int32_t(text.size())));
}

MoxObj descriptorOf(const Descendant& font, MoxDoc document) {
  const MoxObj descriptor = Mox::newDictionary(document, false, 12);
  PIMoxPutName(descriptor, Type_K, FontDescriptor_K);
  PIMoxPutName(descriptor, FontName_K, font.name);
  PIMoxPutInteger(descriptor, ItalicAngle_K, 0);
  const MoxObj box = PIMoxArrayEnsure(descriptor, FontBBox_K);
  for (const int32_t side : font.box) append(box, side);
  const MoxObj style = PIMoxDictEnsure(descriptor, Style_K);
  if (!font.panose.empty()) putText(style, Panose_K, font.panose);
  PIMoxPutInteger(descriptor, Ascent_K, font.ascent);
  PIMoxPutInteger(descriptor, CapHeight_K, font.capHeight);
  PIMoxPutInteger(descriptor, Descent_K, font.descent);
  PIMoxPutInteger(descriptor, Flags_K, font.flags);
  PIMoxPutInteger(descriptor, StemV_K, font.stemWidth);
  PIMoxPutInteger(descriptor, XHeight_K, font.xHeight);
  return descriptor;
}

// [1 2 278 3 [355] ...]: one character has its width in brackets.
MoxObj widthsOf(const Descendant& font, MoxDoc document) {
  const MoxObj widths = Mox::newArray(document, false, 0);
  for (const auto [first, last, width] : CIDFontWidths(font.widths)) {
    append(widths, first);
    // A reader tells the two forms apart by the second element: a number is the last character of
    // a range, an array holds the widths from the first character on.
    if (first != last) {
      append(widths, last);
      append(widths, width);
    } else {
      const MoxObj single = Mox::newArray(document, false, 1);
      append(single, width);
      Mox::putElement(widths, kMoxArrayEnd, single);
    }
  }
  return widths;
}

MoxObj newDescendants(MoxObj store, const Descendant& font, std::string_view ordering, int32_t supplement) {
  const MoxDoc document = Mox::documentOfObject(store);
  const MoxObj dictionary = Mox::newDictionary(document, false, 7);
  PIMoxPutName(dictionary, Type_K, Font_K);
  PIMoxPutName(dictionary, Subtype_K, CIDFontType0_K);
  PIMoxPutName(dictionary, BaseFont_K, font.name);
  Mox::putEntry(dictionary, FontDescriptor_K, descriptorOf(font, document));
  const MoxObj collection = PIMoxDictEnsure(dictionary, CIDSystemInfo_K);
  putText(collection, Registry_K, CIDRegistry());
  putText(collection, Ordering_K, ordering);
  PIMoxPutInteger(collection, Supplement_K, supplement);
  // The width of each character that /W leaves out. The width table lists only those that are not
  // a full 1000 wide, so the two must agree.
  PIMoxPutInteger(dictionary, DW_K, 1000);
  Mox::putEntry(dictionary, W_K, widthsOf(font, document));

  // PDF wants an array here although a composite font has exactly one descendant.
  const MoxObj descendants = Mox::newArray(document, false, 1);
  Mox::putElement(descendants, 0, dictionary);
  return descendants;
}

}  // namespace

// A name other than that of kHeiseiKakuGo gets kHeiseiMin. An unknown one is no failure; the CNS1
// and Korea1 functions fall back likewise, to kMHei and kHYGoThic.
MoxObj CIDFontNewJapan1(MoxObj store, HSAtom baseName) {
  return newDescendants(store, baseName == kHeiseiKakuGo.baseName ? kHeiseiKakuGo : kHeiseiMin, "Japan1", 2);
}

MoxObj CIDFontNewCNS1(MoxObj store, HSAtom baseName) {
  return newDescendants(store, baseName == kMSung.baseName ? kMSung : kMHei, "CNS1", 0);
}

// There is one record for this collection, so the name is not looked at.
MoxObj CIDFontNewGB1(MoxObj store, HSAtom) { return newDescendants(store, kSTSong, "GB1", 2); }

MoxObj CIDFontNewKorea1(MoxObj store, HSAtom baseName) {
  return newDescendants(store, baseName == kHYSMyeongJo.baseName ? kHYSMyeongJo : kHYGoThic, "Korea1", 1);
}
