#include <gtest/gtest.h>

#include "host/api/HavrSupport.h"
#include "plugin/appearance/objects/PDFSyntax.h"

TEST(PDFSyntax, NumbersReadAsTheHostWritesThem) {
  for (const int32_t whole : {0, 7, -1, -7, 612, 32767, -32768}) {
    for (int32_t fraction = 0; fraction < kFixedOne; fraction += 7) {
      const HSFixed number = whole * kFixedOne + fraction;
      char expected[33];
      HavrSupport::fixedToText(number, expected, sizeof expected, 4);
      std::string text;
      appendPDFNumber(text, number);
      ASSERT_EQ(text, expected) << number;
    }
  }
}

TEST(PDFSyntax, NamesAndStringsLoseNothing) {
  const struct {
    void (*append)(std::string&, std::string_view);
    std::string_view given;
    const char* expected;
  } cases[] = {
      {appendPDFName, "A/B c\xE9", "/A#2FB#20c#E9"},
      {appendPDFString, "a(b\\)\xE9\n", "(a\\050b\\134\\051\\351\\012)"},
      {appendPDFString, std::string_view("\xFE\xFF\x20\xAC\0A", 6), "<20AC0041>"},
      {appendPDFHexString, std::string_view("\x01\xAB\0", 3), "<01AB00>"},
  };
  for (const auto& [append, given, expected] : cases) {
    std::string text;
    append(text, given);
    EXPECT_EQ(text, expected);
  }
}
