/*
 * Pins down the text record _EStrRec: its encodings, language mark, hash, comparison, search and
 * splitting, and its way through host texts and PDF objects. The same characters can be held in
 * PDFDocEncoding or as UTF-16 behind FE FF, so many cases mix the two and expect the characters to
 * decide. The helpers utf16() and pdfDoc() build a record of the wanted kind, and joined() makes a
 * list of pieces comparable.
 */
#include <gtest/gtest.h>

#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/EStr.h"

using namespace std::string_view_literals;

namespace {

constexpr EStrEncoding kHost = EStrEncoding::host, kPDFDoc = EStrEncoding::pdfDoc, kUTF16 = EStrEncoding::utf16,
                       kChoose = EStrEncoding::choose, kShiftJIS = EStrEncoding::shiftJIS;

_EStrRec utf16(std::u16string_view units) {
  _EStrRec text;
  // The size is in bytes, two for each unit.
  EStrSetHostEndianUCSBytesWithSize(&text, units.data(), int32_t(units.size() * 2));
  return text;
}

_EStrRec pdfDoc(std::string_view bytes) { return {bytes, kPDFDoc}; }

std::string joined(const std::vector<CEStr>& pieces) {
  std::string all;
  // Brackets make empty pieces visible in the result.
  for (const CEStr& piece : pieces) all += "[" + piece.utf8() + "]";
  return all;
}

}  // namespace

TEST(EStr, Converts) {
  struct Case {
    std::string_view from;
    EStrEncoding fromEncoding, target;
    std::string_view bytes;
    EStrEncoding result;
  };
  // choose takes PDFDocEncoding if the characters fit and UTF-16 otherwise, so an empty UTF-16
  // text comes out as PDFDocEncoding without its mark. In the invalid UTF-8 each of the five bad
  // bytes becomes one U+FFFD, which keeps the letters around them.
  const Case cases[] = {
      {"caf\u00E9 \u20AC", kHost, kChoose, "caf\xE9 \xA0", kPDFDoc},
      {"\u0416x", kHost, kChoose, "\xFE\xFF\x04\x16\0x"sv, kUTF16},
      {"\u0416x", kHost, kPDFDoc, "\x80x", kPDFDoc},  // a bullet for what is missing
      {"\xFE\xFF\x04\x16"sv, kUTF16, kChoose, "\xFE\xFF\x04\x16"sv, kUTF16},
      {"\xFE\xFF"sv, kUTF16, kChoose, "", kPDFDoc},
      {"", kPDFDoc, kUTF16, "\xFE\xFF"sv, kUTF16},
      {"\xFE\xFF\xD8\x3D\xDE\x00"sv, kUTF16, kHost, "\U0001F600", kHost},
      {"a\xC0\xAF\xED\xA0\x80z", kHost, kUTF16,  // over-long forms and surrogates are no UTF-8
       "\xFE\xFF\0a\xFF\xFD\xFF\xFD\xFF\xFD\xFF\xFD\xFF\xFD\0z"sv, kUTF16},
      {"\xFE\xFF\x30\x42\x04\x16\0a"sv, kUTF16, kShiftJIS,
       "\x82\xA0\x84\x47"
       "a"sv,
       kShiftJIS},
      {"\x82\xA0", kShiftJIS, kHost, "\u3042", kHost},
  };
  for (const Case& c : cases) {
    _EStrRec text(c.from, c.fromEncoding);
    EStrSetEncoding(&text, c.target);
    EXPECT_EQ(text.bytes(), c.bytes) << testing::PrintToString(c.from);
    EXPECT_EQ(text.encoding(), c.result) << testing::PrintToString(c.from);
  }
}

TEST(EStr, KeepsLanguageEscapesOutOfTheText) {
  struct Case {
    std::u16string_view units, text;
    uint16_t language, country;
  };
  // An escape at the start holds a language unit and perhaps a country unit between two 1B units;
  // 0x6465 is the letters "de" in one unit. A 1B without its partner is dropped and sets no
  // language, and an escape further on remains part of the text. Some literals are split because a
  // following hex digit would be read into the \x escape.
  const Case cases[] = {
      {u"\x1B\x656E\x5553\x1Bx", u"x", 0x656E, 0x5553},
      {u"\x1B\x6465\x1B"
       u"a",
       u"a", 0x6465, 0},
      {u"\x1B"
       u"A",
       u"A", 0, 0},
      {u"a\x1B\x6465\x1B", u"a\x1B\x6465\x1B", 0, 0},
  };
  for (const Case& c : cases) {
    const _EStrRec text = utf16(c.units);
    EXPECT_EQ(EStrGetUnits(&text), c.text);
    EXPECT_EQ(text.language, c.language);
    EXPECT_EQ(text.country, c.country);
  }
}

// Stamps are listed in the order of these numbers.
TEST(EStr, HashIsTheSameForEver) {
  // Changing the algorithm would change these numbers and with them the order, so they are fixed
  // here.
  const std::pair<_EStrRec, uint32_t> cases[] = {
      {pdfDoc(""), 0x7198C640},
      {pdfDoc("Approved"), 0x3DF9272F},
      {pdfDoc("Confidential"), 0x8861E805},
      {pdfDoc("Confidential\xE9 draft"), 0x5C7B465C},
      {utf16(u"\x411"), 0x021EDBD5},
  };
  for (const auto& [text, hash] : cases) EXPECT_EQ(EStrHash(&text), hash) << text.bytes();

  _EStrRec text = pdfDoc("Approve");
  // Hashing before the change matters: if the record keeps its hash, appending a character must
  // discard it, or the value for "Approve" would come back.
  EStrHash(&text);
  EXPECT_EQ(EStrHash(EStrCatChar(&text, 'd')), 0x3DF9272Fu);
}

TEST(EStr, ComparesCharactersAcrossEncodings) {
  const _EStrRec narrow = pdfDoc("caf\xE9"), wide = utf16(u"caf\xE9"), upper = pdfDoc("CAF\xE9");
  EXPECT_EQ(EStrCmp(&narrow, &wide), 0);
  // The strict comparison tells encodings apart even when the characters agree.
  EXPECT_LT(EStrCmpStrict(&narrow, &wide), 0);
  EXPECT_GT(EStrCmp(&narrow, &upper), 0);
  EXPECT_EQ(EStrICmp(&wide, &upper), 0);

  const _EStrRec japanese = utf16(u"\x3042"), latin = utf16(u"zoo");
  // Here latin is UTF-16 like japanese, while in the next comparison upper is PDFDocEncoding; the
  // order has to hold in both cases.
  EXPECT_LT(EStrLexicalCmp(&latin, &japanese, kPDFDoc), 0);
  EXPECT_GT(EStrLexicalCmp(&latin, &upper, kPDFDoc), 0);
}

TEST(EStr, FindsWholeCharacters) {
  struct Case {
    _EStrRec text, needle;
    int32_t start, index;
  };
  // A partial match at the end does not count, and in aaab the search must go back after failing
  // at 0 to find aab at 1. An empty needle is not found. Indexes count characters, not bytes: bc
  // is at 2 in the UTF-16 text. The bytes 61 61 41 61 contain 61 41 at an odd offset, across two
  // characters, which must not match.
  const Case cases[] = {
      {pdfDoc("abc"), pdfDoc("cd"), 0, -1},      {pdfDoc("aaab"), pdfDoc("aab"), 0, 1},
      {pdfDoc("abc"), pdfDoc("c"), 2, 2},        {pdfDoc("abc"), pdfDoc(""), 0, -1},
      {utf16(u"xabc"), pdfDoc("bc"), 0, 2},      {utf16(u"\x6161\x4161\x6100"), utf16(u"\x6141"), 0, -1},
      {pdfDoc("a\x80"), utf16(u"\x416"), 0, -1},  // a bullet is no stand-in for what the text cannot hold
  };
  for (const Case& c : cases) EXPECT_EQ(EStrFindStr(&c.text, &c.needle, c.start), c.index) << c.text.bytes();
}

TEST(EStr, Replaces) {
  _EStrRec text = pdfDoc("banana");
  const _EStrRec a = utf16(u"a"), bb = pdfDoc("bb");
  // The needle is UTF-16 and the text is not; the result stays in the encoding of the text.
  EXPECT_EQ(EStrReplace(&text, &a, &bb)->bytes(), "bbbnbbnbb");
  text = pdfDoc("x12");
  // PDFDocEncoding has no such digits, so the result is compared by its units and not by its
  // bytes.
  EXPECT_EQ(EStrGetUnits(EStrReplaceDigits(&text, 0x660)), u"x\x661\x662");
  EXPECT_EQ(EStrStrip(&(text = utf16(u"\x3000 a b\x9")))->bytes(), "\xFE\xFF\0a\0 \0b"sv);
}

TEST(EStr, Splits) {
  struct Case {
    std::string_view text, delimiters;
    int32_t count;
    const char* pieces;
  };
  // With count 0 the empty piece after the last delimiter is dropped, but the one in the middle
  // stays. A larger count is filled up with empty pieces, and a smaller one leaves the rest
  // undivided in the last piece, so 1 returns the whole text.
  const Case cases[] = {
      {"a,,b,", ",", 0, "[a][][b]"}, {"a, b", ", ", 0, "[a][b]"},   {"a,b", ", ", 0, "[a]"},  {"", ",", 0, ""},
      {"a,b", ",", 3, "[a][b][]"},   {"a,b,c", ",", 2, "[a][b,c]"}, {"a,b", ",", 1, "[a,b]"},
  };
  for (const Case& c : cases) {
    const _EStrRec text = pdfDoc(c.text), delimiters = pdfDoc(c.delimiters);
    EXPECT_EQ(joined(EStrSplitNum(&text, &delimiters, c.count)), c.pieces) << c.text;
  }
  const _EStrRec text = pdfDoc("a;b"), semicolon = pdfDoc(";");
  // The delimiter stays at the end of the piece it closes.
  EXPECT_EQ(joined(EStrSplitKeep(&text, &semicolon)), "[a;][b]");

  const _EStrRec longText = pdfDoc(std::string(100'000, ',')), comma = pdfDoc(",");
  // There are as many pieces as commas, since the empty one after the last comma is dropped.
  EXPECT_EQ(EStrSplit(&longText, &comma).size(), 100'000u);
}

TEST(EStr, AppendsBytesOfEitherKind) {
  struct Case {
    _EStrRec text;
    const char* bytes;
    std::u16string_view result;
  };
  // Bytes starting with FE FF are read as UTF-16 up to a zero pair, others as PDFDocEncoding,
  // whatever the kind of the text they are added to. Null adds nothing.
  const Case cases[] = {
      {utf16(u"a"), "\xFE\xFF\0b\0\0", u"ab"},
      {utf16(u"a"), "\xE9", u"a\xE9"},
      {pdfDoc("a"), "\xFE\xFF\0\xE9\0\0", u"a\xE9"},
      {pdfDoc("a"), nullptr, u"a"},
  };
  for (const Case& c : cases) {
    _EStrRec text = c.text;
    EXPECT_EQ(EStrGetUnits(EStrCat(&text, c.bytes)), c.result);
  }
  const _EStrRec nothing, more = pdfDoc("more");
  _EStrRec text = pdfDoc("a");
  EXPECT_EQ(EStrCatEStr(&text, {&nothing, &more})->bytes(), "a");  // ends at an empty first text
  // Past the first place an empty text is skipped and those after it are still added.
  EXPECT_EQ(EStrCatEStr(&text, {&more, &nothing, &more})->bytes(), "amoremore");
}

TEST(EStr, GoesThroughHostTextsWithItsLanguage) {
  const _EStrRec original = utf16(
      u"\x1B\x6465\x4154\x1BGr\xFC\xDF"
      u"e \x416");
  const HSText hostText = HSTextFromEStr(&original);
  const CEStr back(hostText);
  // Destroying the host text before back is read shows that back holds its own copy.
  HSExtra::destroyText(hostText);
  EXPECT_EQ(back.utf16(),
            u"Gr\xFC\xDF"
            u"e \x416");
  // The language and country do not show in the characters but must survive the trip.
  EXPECT_EQ(EStrGetLanguage(back.get()), 0x6465);
  EXPECT_EQ(EStrGetCountry(back.get()), 0x4154);
}

TEST(EStr, ReadsAndWritesPDFObjects) {
  const MoxDoc document = Mox::newObjectDocument();
  const auto string = [&](std::string_view bytes) {
    // The length is passed because these strings contain zero bytes.
    return Mox::newString(document, false, bytes.data(), int32_t(bytes.size()));
  };
  const auto stream = [&](std::string_view bytes) {
    const HSStream source = HavrSupport::openMemoryReadStream(bytes.data(), int64_t(bytes.size()));
    const MoxObj attributes = Mox::newDictionary(document, false, 0);
    const MoxObj result = Mox::newStream(document, true, source, 0, true, attributes, Mox::newNull(), -1);
    // The source is closed before the object is read, so the object must not depend on it.
    HavrSupport::closeStream(source);
    return result;
  };
  const std::string longText(3001, 'x');
  // The fixed-point number has 16 bits after the point, so 0x18000 is 1.5. Strings may also begin
  // with a UTF-8 mark, EF BB BF, or a little-endian one, FF FE. The language escape is left out,
  // and the text of a stream ends at its first zero byte, before "rest".
  const std::pair<MoxObj, std::string> cases[] = {
      {Mox::newInteger(document, false, -5), "-5"},
      {Mox::newFixed(document, false, 0x18000), "1.5"},
      {Mox::newBoolean(document, false, true), "true"},
      {Mox::newName(document, false, Type_K), "Type"},
      {Mox::newDictionary(document, false, 0), "<<dict>>"},
      {string("\xFE\xFF\0\x1B"
              "de\0\x1B\0a"sv),
       "a"},
      {string("\xEF\xBB\xBFJos\xC3\xA9"), "Jos\xC3\xA9"},
      {string("\xFF\xFE\x16\x04"), "\u0416"},
      {stream(longText + std::string(1, '\0') + "rest"), longText},
  };
  for (const auto& [object, expected] : cases) {
    EXPECT_EQ(CEStr::adopt(EStrNewFromMoxObjImpl(object)).utf8(), expected);
  }

  const MoxObj dictionary = Mox::newDictionary(document, false, 0);
  const _EStrRec russian = utf16(u"\x416"), french = utf16(u"caf\xE9");
  EStrMoxDictPut(dictionary, T_K, &russian);
  EXPECT_EQ(CEStr::adopt(EStrMoxDictGet(dictionary, T_K)).utf8(), "\u0416");
  // The same key is written again, so the shorter text must replace the first. It is UTF-16 in
  // memory but fits PDFDocEncoding, and is stored that way.
  EStrMoxDictPut(dictionary, T_K, &french);
  int32_t length = 0;
  EXPECT_STREQ(Mox::stringValue(Mox::entryValue(dictionary, T_K), &length), "caf\xE9");  // as short as it can be
  EXPECT_EQ(EStrMoxDictGet(dictionary, Type_K), nullptr);
  // The target is a string and not a dictionary, so the call must raise.
  EXPECT_FALSE(guarded([&] { EStrMoxDictPut(string("x"), T_K, &french); }));
  Mox::closeObjectDocument(document);
}

TEST(EStr, EscapesForMarkup) {
  // The pair D83D DE00 is one character, number 128512, while the D83D left alone becomes 65533,
  // the replacement character. The slash is escaped too.
  _EStrRec text = utf16(u"a<b/\xE9\xD83D\xDE00\xD83D>");
  EXPECT_EQ(EStrIffyCharsToCharEntities(&text)->bytes(), "a&lt;b&#47;&#233;&#128512;&#65533;&gt;");
}
