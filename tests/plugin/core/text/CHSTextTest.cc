/*
 * Checks CHSText, which takes bytes in a given form and gives them back in others, and the
 * editing, number reading and field parsing built on it. A text without contents can still be null
 * or empty, and several tests depend on that difference. The last test reads PDF objects, which
 * must happen before their document is closed.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/text/CHSText.h"

using namespace std::string_literals;

TEST(CHSText, GivesBackWhatWentIn) {
  struct Case {
    std::string bytes;
    CHSText::Form form;
    std::string utf8, pdfText;
  };
  // The default output is PDFDocEncoding when the characters fit, otherwise UTF-16 with FE FF in
  // front. An accented e fits as E9 and byte 80 is the bullet; the emoji needs the pair D83D DE00.
  const Case cases[] = {
      {"caf\xC3\xA9", CHSText::kUTF8, "caf\xC3\xA9", "caf\xE9"},
      {"caf\xE9 \x80", CHSText::kPDText, "caf\xC3\xA9 \xE2\x80\xA2", "caf\xE9 \x80"},
      {"\xFE\xFF\x04\x16\0a"s, CHSText::kPDText, "\xD0\x96\x61", "\xFE\xFF\x04\x16\0a"s},
      {"\xF0\x9F\x98\x80", CHSText::kViewerLanguage, "\xF0\x9F\x98\x80", "\xFE\xFF\xD8\x3D\xDE\x00"s},
      {"\x83\x41", CHSText::Form::ofEncoding("Shift-JIS"), "\xE3\x82\xA2", "\xFE\xFF\x30\xA2"},
      {"", CHSText::kPDText, "", ""},
  };
  for (const Case& c : cases) {
    const CHSText text(c.bytes, c.form);
    EXPECT_EQ(text.utf8(), c.utf8);
    EXPECT_EQ(text.getString(), c.pdfText) << c.utf8;
    // Asking for the form the bytes came in must return them unchanged.
    EXPECT_EQ(text.getString(c.form), c.bytes) << c.utf8;
    EXPECT_EQ(text.canPDEncode(), !c.pdfText.starts_with("\xFE\xFF")) << c.utf8;
  }
  EXPECT_EQ(CHSText("a").getString(CHSText::kMarkedUTF16), "\xFE\xFF\0a"s);
}

TEST(CHSText, TellsNoTextFromAnEmptyOne) {
  const CHSText none(nullptr), empty;
  EXPECT_TRUE(none.isEmpty() && empty.isEmpty());
  EXPECT_EQ(none, CHSText(HSText(nullptr)));
  // Null sorts before empty, although both count as empty above.
  EXPECT_LT(none, empty);
  EXPECT_EQ(none.getHSAtom(), kNoAtom);
  EXPECT_EQ(none.find(empty), -1);
  CHSText grown(nullptr);
  // Appending to null must start a text.
  grown += "x";
  EXPECT_EQ(grown, "x");
}

TEST(CHSText, IsAValue) {
  CHSText a("one"), b = a;
  // The right side is built first, from b as it was, and a must not change with b although it was
  // copied from it.
  b += " " + CHSText(2) + b;
  EXPECT_EQ(a, "one");
  EXPECT_EQ(b, "one 2one");
  // The text appended is the one that grows, so its old contents must stay readable meanwhile.
  b += b;
  EXPECT_EQ(b, "one 2oneone 2one");
  a = std::move(b);
  EXPECT_EQ(a.charLen(), 16u);
  // The number is beyond int32_t and would turn negative if it were taken as signed.
  EXPECT_EQ(CHSText(4000000000u), "4000000000");
}

TEST(CHSText, Edits) {
  const auto edited = [](const char16_t* text, auto edit) {
    CHSText result(text);
    edit(result);
    return std::u16string(result.units());
  };
  // \r\n and \n\r each become one line end, but \r\r is two.
  EXPECT_EQ(edited(u"a\r\nb\n\rc\r\rd\n", [](CHSText& t) { t.normalizeEndOfLineFast(); }), u"a\nb\nc\n\nd\n");
  // The wide blank U+3000 counts as a space too. Blanks inside stay unless true is passed.
  EXPECT_EQ(edited(u"\u3000 a b\t", [](CHSText& t) { t.stripSpaces(); }), u"a b");
  EXPECT_EQ(edited(u" \u5B8C\uFF01 ", [](CHSText& t) { t.stripSpaces(); }), u"\u5B8C\uFF01");
  EXPECT_EQ(edited(u"\u3000 a b\t", [](CHSText& t) { t.stripSpaces(true); }), u"ab");
  // The new text contains the pattern, so the search must go on after what was put in.
  EXPECT_EQ(edited(u"%s and %s", [](CHSText& t) { t.replace("%s", "%s!"); }), u"%s! and %s!");
  EXPECT_EQ(edited(u"x10", [](CHSText& t) { t.replaceDigits(0x30, 0x660); }), u"x\u0661\u0660");
  // The arguments are the zeros of the old and new digits. With 0xBE6 the digit zero itself stays
  // as it is, so 10 becomes U+0BE7 and a plain 0.
  EXPECT_EQ(edited(u"10", [](CHSText& t) { t.replaceDigits(0x30, 0xBE6); }), u"\u0BE70");
  EXPECT_EQ(edited(u"\u0BE7\u0BE8", [](CHSText& t) { t.replaceDigits(0xBE6, 0x30); }), u"12");
  // 0x31 is not a zero that starts a row of digits, so nothing changes.
  EXPECT_EQ(edited(u"10", [](CHSText& t) { t.replaceDigits(0x30, 0x31); }), u"10");

  CHSText blanks("  ");
  blanks.stripSpaces();
  // Stripping away the whole text leaves null.
  EXPECT_EQ(blanks.get(), nullptr);
}

TEST(CHSText, ReadsNumbersAndPlaces) {
  // Reading skips leading blanks, stops at the first character that is no digit, and stops at the
  // limit of int32_t.
  EXPECT_EQ(CHSText(" -42x").valueAsHSInt32(), -42);
  EXPECT_EQ(CHSText("99999999999").valueAsHSInt32(), INT32_MAX);
  EXPECT_EQ(CHSText().valueAsHSInt32(), 0);
  EXPECT_EQ(CHSText("hello").find("lo"), 3);
  EXPECT_EQ(CHSText("hello").find("ol"), -1);
  EXPECT_EQ(CHSText("ab")[1], u'b');
  // An index at the end gives zero, as a terminator would.
  EXPECT_EQ(CHSText("ab")[2], u'\0');
}

TEST(CHSText, TakesFieldsApart) {
  const CHSText text("x <a> <b> <c");
  CHSText field;
  // snarf returns the place to go on from. If the closing mark is missing, the field runs to the
  // end of the text; if the opening one is not found, the result is 0 and the field null.
  std::size_t at = text.snarf(0, "<", ">", field);
  EXPECT_EQ(field, "a");
  at = text.snarf(at, "<", ">", field);
  EXPECT_EQ(field, "b");
  EXPECT_EQ(text.snarf(at, "<", ">", field), text.charLen());
  EXPECT_EQ(field, "c");
  EXPECT_EQ(text.snarf(text.charLen(), "<", ">", field), 0u);
  EXPECT_EQ(field.get(), nullptr);

  // Quotes and a backslash protect a comma from ending an entry. The blank after the last comma is
  // no entry, so the fourth call returns false.
  const CHSText list("a, \"b,c\" ,\\,d, ");
  std::size_t position = 0;
  for (const char* expected : {"a", "b,c", ",d"}) {
    EXPECT_TRUE(list.snarfEntry(position, field));
    EXPECT_EQ(field, expected);
  }
  EXPECT_FALSE(list.snarfEntry(position, field));
}

TEST(CHSText, ReadsPDFObjects) {
  CPDDoc document;
  document.create();
  const MoxDoc store = document.getMoxDoc();
  const std::string data(5000, 'x');
  const HostStream source(HavrSupport::openMemoryReadStream(data.data(), int64_t(data.size())));
  const MoxObj stream = Mox::newStream(store, true, source.get(), 0, true, {}, {}, -1);

  // String objects are read as PDFDocEncoding unless a form is given.
  EXPECT_EQ(CHSText(Mox::newString(store, false, "caf\xE9", 4)), "caf\xC3\xA9");
  EXPECT_EQ(CHSText(Mox::newString(store, false, "\x83\x41", 2), CHSText::Form::ofEncoding("Shift-JIS")),
            "\xE3\x82\xA2");
  EXPECT_EQ(CHSText(Mox::newName(store, false, Core::atomFromText("Square"))), "Square");
  EXPECT_EQ(CHSText(stream).utf8(), data);
  // A number yields an empty text here, whereas EStrNewFromMoxObjImpl writes out its digits.
  EXPECT_EQ(CHSText(Mox::newInteger(store, false, 7)), "");
  document.close();
}
