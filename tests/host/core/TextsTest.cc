/*
 * Checks texts through the host's interface: bytes go in through one of the converters, and the
 * result is read back as UTF-8, as the bytes for a PDF file or as a script. Text owns what it
 * holds and destroys it at the end of its scope or expression, so a test cleans up nothing unless
 * it releases a text to a cabinet. Literals with zero bytes carry the s suffix, since they would
 * otherwise end at the first zero.
 */
#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "host/api/CoreTool.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"

using namespace std::string_literals;

namespace {

struct Destroyer {
  void operator()(HSText text) const { HSExtra::destroyText(text); }
};
using Text = std::unique_ptr<HSTextRec, Destroyer>;

Text made(const std::string& utf8) {
  return Text(HSExtra::textFromUnicodeBytes(utf8.data(), int32_t(utf8.size()), kUTF8));
}
std::string utf8(const Text& text) { return HSExtra::encodedBytes(text.get(), "UTF-8"); }

// The block belongs to the caller, so it is copied before it is freed. The length leaves out the
// two zero bytes behind the text.
std::string pdText(const Text& text) {
  int32_t length = 0;
  char* const bytes = HSExtra::copyPDText(text.get(), &length);
  const std::string copy(bytes, size_t(length));
  EXPECT_EQ(bytes[length] | bytes[length + 1], 0) << "readers of UTF-16 need two zero bytes";
  HavrSupport::freeBlock(bytes);
  return copy;
}

TEST(Texts, takeTheirSmallestFormInPDFFilesAndComeBack) {
  // One byte a character is enough while PDFDocEncoding has them all, as 0xA0 for the euro sign;
  // otherwise the text is UTF-16BE behind the mark FE FF. The soft hyphen has no byte there, so a
  // single one makes the whole text two bytes a character.
  const struct {
    std::string text, stored;
  } cases[] = {
      {"", ""},
      {"Plan (2)\n", "Plan (2)\n"},
      {"50 € – “fine”",
       "50 \xA0 \x85 \x8D"
       "fine\x8E"},
      {"Жук", "\xFE\xFF\x04\x16\x04\x43\x04\x3A"},
      {"😀", "\xFE\xFF\xD8\x3D\xDE\x00"s},
      {"þÿ", "\xFE\xFF\x00\xFE\x00\xFF"s},  // would be taken for the mark
      {"soft\u00ADhyphen", "\xFE\xFF\0s\0o\0f\0t\0\xAD\0h\0y\0p\0h\0e\0n"s},
  };
  for (const auto& [text, stored] : cases) {
    EXPECT_EQ(pdText(made(text)), stored) << text;
    EXPECT_EQ(utf8(Text(HSExtra::textFromPDTextBytes(stored.data(), int32_t(stored.size())))), text);
  }
}

TEST(Texts, everyPDFDocByteHasItsCharacterAndBack) {
  for (int byte = 1; byte < 256; ++byte) {
    if (byte == 0x7F || byte == 0x9F || byte == 0xAD) continue;  // these mean nothing
    const std::string bytes(1, char(byte));
    const Text text(HSExtra::textFromEncodedBytes(bytes.data(), 1, "PDFDocEncoding"));
    EXPECT_EQ(HSExtra::encodedBytes(text.get(), "PDFDocEncoding"), bytes) << byte;
  }
}

TEST(Texts, areWrittenInTheScriptThatHasAllTheirLetters) {
  // The emoji does not push its text out of kScriptRoman, while Greek gets kScriptUnicode. One
  // Korean syllable among Latin letters is enough to decide.
  const std::pair<const char*, int32_t> cases[] = {{"", kScriptRoman},
                                                   {"plain 1", kScriptRoman},
                                                   {"Ελλάδα", kScriptUnicode},
                                                   {"thumbs up 😀", kScriptRoman},
                                                   {"한 word", kScriptKorean},
                                                   {"a long line about 日本の紙", kScriptJapanese},
                                                   {"שלום", kScriptHebrew},
                                                   {"你们好", kScriptSimplifiedChinese},
                                                   {"臺灣", kScriptTraditionalChinese}};
  for (const auto& [text, script] : cases) EXPECT_EQ(HSExtra::bestScript(made(text).get(), -1), script) << text;
}

TEST(Texts, keepTheirLanguageOutOfTheirCharacters) {
  // A language stands between two escape characters, 00 1B, in one-byte letters: here de and CH,
  // then J and a in UTF-16. The literal is split because the d and e would otherwise be read as
  // more digits of the hex escape.
  const std::string stored =
      "\xFE\xFF\0\x1B"
      "deCH\0\x1B\0J\0a"s;
  const Text text(HSExtra::textFromPDTextBytes(stored.data(), int32_t(stored.size())));
  EXPECT_EQ(utf8(text), "Ja");
  EXPECT_EQ(pdText(text), stored);
  // Without a language nothing here needs UTF-16 any more, so the file gets two plain bytes.
  HSExtra::setLanguage(text.get(), 0);
  EXPECT_EQ(pdText(text), "Ja");

  // The second language is left out of the characters as well, but the last escape has no partner
  // and stays as a character.
  const std::string mixed = stored +
                            "\0\x1B"
                            "en\0\x1B\0 \0\x1B\0!"s;
  EXPECT_EQ(utf8(Text(HSExtra::textFromPDTextBytes(mixed.data(), int32_t(mixed.size())))), "Ja \x1B!");
}

TEST(Texts, surviveDamagedBytes) {
  // One U+FFFD stands for the longest piece that could have begun a character. F0 9F 98 is cut
  // short but valid so far and gives one; A0 cannot follow ED, so ED A0 80 gives three.
  const struct {
    std::string bytes;
    const char* encoding;
    const char* read;
  } cases[] = {{"a\xC3", "UTF-8", "a\uFFFD"},
               {"\xC0\xAF", "UTF-8", "\uFFFD\uFFFD"},
               {"\xED\xA0\x80z", "UTF-8", "\uFFFD\uFFFD\uFFFDz"},
               {"\xF0\x9F\x98", "UTF-8", "\uFFFD"},
               {"\x93\xFA\x96\x7B\x81", "Shift-JIS", "日本\uFFFD"}};
  for (const auto& [bytes, encoding, read] : cases)
    EXPECT_EQ(utf8(Text(HSExtra::textFromEncodedBytes(bytes.data(), int32_t(bytes.size()), encoding))), read);
  const char16_t half[] = {0xD83D, u'!'};
  EXPECT_EQ(utf8(Text(HSExtra::textFromUnicodeBytes(half, sizeof half, kUTF16Host))), "\uFFFD!");
}

TEST(Texts, areReplacedInOnePass) {
  // What has been put in is not searched again, or "[%s]" would be found inside itself without
  // end. The last % has no s behind it and stays.
  const Text text = made("%s and %s%"), pattern = made("%s"), replacement = made("[%s]");
  HSExtra::replaceText(text.get(), pattern.get(), replacement.get());
  EXPECT_EQ(utf8(text), "[%s] and [%s]%");

  const HSCabinet values = HSExtra::newCabinet();
  HSExtra::putText(values, "docname", made("100 %x%.pdf").release());
  HSExtra::putText(values, "x", made("wrong").release());
  // The sign after 5 opens no known name, so the sign before docname must still be tried as an
  // opening one. The %x% that arrives with the value of docname stays, although x has a value too.
  const Text mail = made("5% of %docname%, %nobody%");
  HSExtra::fillPlaceholders(mail.get(), values);
  EXPECT_EQ(utf8(mail), "5% of 100 %x%.pdf, %nobody%");
  HSExtra::destroyCabinet(values);
}

TEST(Texts, haveAStrictOrderThatIgnoresCaseAtFirst) {
  const char* const ascending[] = {"", "apple", "Banana", "cherry", "Zebra"};
  for (size_t a = 0; a < std::size(ascending); ++a)
    for (size_t b = 0; b < std::size(ascending); ++b) {
      const int32_t order = HSExtra::compareTexts(made(ascending[a]).get(), made(ascending[b]).get());
      EXPECT_EQ(order, a < b ? -1 : a > b) << ascending[a] << " " << ascending[b];
    }
  // Case decides only between texts that are otherwise the same, and must do so with opposite
  // signs both ways round, or the order would not be strict.
  const int32_t order = HSExtra::compareTexts(made("Note").get(), made("note").get());
  EXPECT_NE(order, 0);
  EXPECT_EQ(HSExtra::compareTexts(made("note").get(), made("Note").get()), -order);
}

TEST(Texts, loseSignsThatOnlyLabelsNeed) {
  // With 9, the sign between letters in "R&D" stays and the one after a space goes. With 7, a
  // doubled sign becomes a single one.
  const struct {
    int32_t flags;
    const char *text, *filtered;
  } cases[] = {{0, "&Note|n", "&Note|n"},
               {7, "&Note|n", "Note"},
               {7, "Cut && paste...", "Cut & paste"},
               {9, "R&D", "R&D"},
               {9, "Save &as", "Save as"}};
  for (const auto& [flags, label, filtered] : cases) {
    const Text text = made(label);
    HSExtra::filterText(text.get(), flags);
    EXPECT_EQ(utf8(text), filtered);
  }
}

// "No room" must neither hide nor fake a character that cannot be represented.
TEST(Converters, examineTheWholeInputHoweverSmallTheDestination) {
  // The error speaks for the whole input: U+0416 comes after the only byte of room is used, and
  // still kNotRepresentable is reported. In the last case U+65E5 needs two bytes in Shift-JIS, so
  // nothing is written, not even the b that would fit.
  const struct {
    std::string utf16;
    int32_t size;
    int32_t written;
    int32_t error;
  } cases[] = {{"\0a\0b"s, 10, 2, CoreTool::kConverted},
               {"\0a\0b"s, 1, 1, CoreTool::kDestinationTooSmall},
               {"\0a\0b\x04\x16"s, 1, 1, CoreTool::kNotRepresentable},
               {"\x65\xE5\0b"s, 1, 0, CoreTool::kDestinationTooSmall}};
  for (const auto& [utf16, size, written, error] : cases) {
    char buffer[10];
    int32_t reported = -1;
    const HSEncoding encoding = utf16[0] ? "Shift-JIS" : "PDFDocEncoding";
    EXPECT_EQ(CoreTool::fromUTF16(encoding, reinterpret_cast<const uint8_t*>(utf16.data()), int32_t(utf16.size()),
                                  buffer, size, &reported),
              written);
    EXPECT_EQ(reported, error);
  }
}

}  // namespace
