/*
 * Parses small dialog layouts from strings and compares the resulting texts, sums and refusals
 * with tables of expected results. Good values pass through one helper that puts them into a
 * dialog argument, so a table row holds nothing but the value itself. Broken layouts go to
 * parseLayout directly, and the message of the LayoutError is compared in full, line number
 * included.
 */
#include <gtest/gtest.h>

#include "host/widgets/layout/LayoutParser.h"

using namespace viewer;

namespace {

// The lookup knows one key, so another $$$ text falls back on what is written after its first
// equals sign: '$$$/Unknown=a=b' gives a=b.
LayoutElement withValue(const std::string& value) {
  return parseLayout("dialog(key: " + value + ")", [](std::string_view key) {
    return key == "/Known" ? std::optional<std::string>("Bekannt") : std::nullopt;
  });
}

std::string repeated(const std::string& text, int times) {
  std::string all;
  while (times--) all += text;
  return all;
}

TEST(LayoutParser, texts) {
  const std::pair<const char*, const char*> cases[] = {
      {"'a, b) { // c' ", "a, b) { // c"},
      {"align_left ", "align_left"},
      {R"('it\'s')", "it's"},
      {R"('C:\dir\\x')", R"(C:\dir\\x)"},
      {R"('ends in one \\')", R"(ends in one \)"},
      {R"('one \\\' quote')", R"(one \' quote)"},
      {"'$$$/Known=Known'", "Bekannt"},
      {"'$$$/Unknown=a=b'", "a=b"},
      {"'$$$ 100'", "$$$ 100"},
  };
  for (const auto& [written, text] : cases) EXPECT_EQ(withValue(written).text("key"), text) << written;
}

// 10-4-3 is 3 only when grouped from the left; from the right it would be 9.
TEST(LayoutParser, sums) {
  const std::pair<const char*, double> cases[] = {
      {"10 * (20) ", 200},
      {"(100+(2*3)) ", 106},
      {"10-4-3", 3},
      {"(5--2)", 7},
      {"1 + 2 * 3 / 4", 2.5},
      {"7/0", 0},
      {"max(1,min(8,5),3)", 5},
      {"'120'", 120},
      {"2 * gStaticTextHeight", 2 * lineHeight()},
      {"12 * max_char_width()", 12 * measureText("W").width},
      {"string_width(string: 'OK', font_id: 5) ", measureText("OK", {.bold = true}).width},
      {"zstring_width(zstring: '$$$/Known')", measureText("Bekannt").width},
  };
  for (const auto& [written, number] : cases) EXPECT_EQ(withValue(written).number("key"), number) << written;
  // A blank value leaves the key out instead of storing 0 or an empty text.
  EXPECT_FALSE(withValue(" ").has("key"));
}

TEST(LayoutParser, aBrokenLayoutIsRefusedWithLineAndReason) {
  // A text without an end is reported at the line it starts on, here 2, although two line breaks
  // follow. The 100000 nested levels are there because recursion without a limit would run out of
  // stack.
  const std::pair<std::string, const char*> cases[] = {
      {"", "line 1: a keyword is missing"},
      {"view()", "line 1: a layout begins with \"dialog\""},
      {"dialog()\n{\nok();\n", "line 4: a \"}\" is missing"},
      {"dialog()\n{ button(name: 'a\n\n); }", "line 2: a text does not end"},
      {"dialog(name 'a')", "line 1: a \":\" is missing"},
      {"dialog(\n\nwidth: (1+))", "line 3: a value is missing"},
      {"dialog(width: sin(1))", "line 1: there is no function \"sin\""},
      {"dialog() {} }", "line 1: there is something behind the end"},
      {"dialog() {" + repeated("view() {", 100000), "line 1: it is nested too deeply"},
      {"dialog(width: " + repeated("(", 100000), "line 1: a sum is nested too deeply"},
      {"dialog(width: " + repeated("max(", 100000), "line 1: a sum is nested too deeply"},
      {"dialog() {" + repeated("gap();", 100000) + "}", "line 1: there are too many elements"},
  };
  for (const auto& [text, message] : cases) {
    try {
      parseLayout(text);
      ADD_FAILURE() << "accepted: " << text.substr(0, 40);
    } catch (const LayoutError& error) {
      EXPECT_STREQ(error.what(), message);
    }
  }
}

}  // namespace
