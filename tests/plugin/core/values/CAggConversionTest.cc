/*
 * Checks what a CAgg becomes when another kind is asked for, and how it reads and closes a host
 * stream. The main table gives the wanted kind through the expected value and carries __LINE__, so
 * that a failure names its row. Conversion changes the value itself, which is why the loop works
 * on copies. The stream tests use a source in memory that counts how often it is closed.
 */
#include <gtest/gtest.h>

#include <limits>

#include "host/api/HavrSupport.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/CAgg.h"

namespace {

constexpr HSFixed fixed(double number) { return HSFixed(number * kFixedOne); }

constexpr HSFixedRect kRect{.left = fixed(1), .top = fixed(10), .right = fixed(4), .bottom = fixed(2)};
// Left 1 and top 10 come from the first point, right 4 from the second and bottom 2 from the
// third, so the quad becomes kRect only if all of these points are looked at.
constexpr HSFixedQuad kQuad{{fixed(1), fixed(10)}, {fixed(4), fixed(9)}, {fixed(2), fixed(2)}, {fixed(3), fixed(3)}};
constexpr PDColorValue kRed{kColorRGB, {fixed(1), 0, 0, 0}};
// These fractions are exact in binary, so they compare equal as doubles after the way through a
// vector.
constexpr PDColorValue kInk{kColorCMYK, {fixed(0.25), fixed(0.5), 0, fixed(1)}};

}  // namespace

// Numbers are cut toward zero and clamped: -2.9 gives -2, 1e20 the largest int32_t, and NaN gives
// 0. Text is read up to the first character that doesn't fit, so "12abc" is 12 and "abc" is 0.
TEST(CAgg, BecomesAnotherKind) {
  // Rectangles are listed as left, bottom, right, top, and as a point they give their center: (1 +
  // 4) / 2 = 2.5 and (10 + 2) / 2 = 6. A vector too short for a rectangle or text range gives an
  // empty one, whereas a color takes missing components as 0 and a quad ignores a ninth number.
  // Map keys turn into indexes by the number rule, so "x" lands at 0, while "-1" and "2000000000"
  // are dropped.
  const struct {
    int line;
    CAgg value;
    CAgg expected;  // its kind is the one asked for
  } cases[] = {
      {__LINE__, "12abc", 12},
      {__LINE__, "abc", 0},
      {__LINE__, "99999999999", std::numeric_limits<int32_t>::max()},
      {__LINE__, "TRUE", true},
      {__LINE__, "1", true},
      {__LINE__, "yes", false},
      {__LINE__, "1.5", 1.5},
      {__LINE__, "Square", Square_K},
      {__LINE__, "Käse", CHSText("Käse")},
      {__LINE__, CHSText("Жук"), "Жук"},
      {__LINE__, CHSText(nullptr), ""},
      {__LINE__, Square_K, "Square"},
      {__LINE__, Square_K, true},
      {__LINE__, kNoAtom, false},
      {__LINE__, -7, "-7"},
      {__LINE__, 3, 3.0},
      {__LINE__, 2, true},
      {__LINE__, true, "true"},
      {__LINE__, true, 1},
      {__LINE__, 1.5, "1.500000"},
      {__LINE__, -2.9, -2},
      {__LINE__, 1e20, std::numeric_limits<int32_t>::max()},
      {__LINE__, std::numeric_limits<double>::quiet_NaN(), 0},
      {__LINE__, kRect, CAgg::Vector{1.0, 2.0, 4.0, 10.0}},
      {__LINE__, CAgg::Vector{1, 2, 4, 10}, kRect},
      {__LINE__, CAgg::Vector{1, 2, 4, 10}, CFPRect{.bottom = 2, .left = 1, .right = 4, .top = 10}},
      {__LINE__, CAgg::Vector{1, 2, 4}, CFPRect()},
      {__LINE__, kRect, HSFixedPoint{fixed(2.5), fixed(6)}},
      {__LINE__, kQuad, kRect},
      {__LINE__, CAgg::Vector{1, 10, 4, 9, 2, 2, 3, 3, 99}, kQuad},
      {__LINE__, CAgg::Vector{2, 0, 0}, HSFixedMatrix{.a = fixed(2)}},
      {__LINE__, kInk, CAgg::Vector{"CMYK", 0.25, 0.5, 0.0, 1.0}},
      {__LINE__, CAgg::Vector{"CMYK", 0.25, 0.5, 0, 1}, kInk},
      {__LINE__, CAgg::Vector{"rgb", 1, 0}, kRed},
      {__LINE__, CAgg::Vector{1, 1}, kRed},
      {__LINE__, PDTextSelectRange{1, 2, 3, 4}, CAgg::Vector{1, 3, 2, 4}},
      {__LINE__, CAgg::Vector{1, 3, 2, 4}, PDTextSelectRange{1, 2, 3, 4}},
      {__LINE__, CAgg::Vector{1, 3, 2}, PDTextSelectRange()},
      {__LINE__, CAgg::Vector{"a", "b"}, CAgg::Map{{"0", "a"}, {"1", "b"}}},
      {__LINE__, CAgg::Map{{"1", "b"}, {"x", "a"}}, CAgg::Vector{"a", "b"}},
      {__LINE__, CAgg::Map{{"0", "a"}, {"-1", "b"}, {"2000000000", "c"}}, CAgg::Vector{"a"}},
      {__LINE__, CAgg::Map{{"Жук", 1}, {"Дом", 2}}, CAgg::Map{{"Дом", 2}, {"Жук", 1}}},
      {__LINE__, 5, CAgg::Vector()},  // what has no such form
      {__LINE__, kRed, ""},
      {__LINE__, CAgg(), kNoAtom},
      {__LINE__, CAgg(), HSFixedMatrix()},
  };
  for (const auto& [line, value, expected] : cases) {
    CAgg converted = value;
    converted.convert(expected.getType());
    EXPECT_EQ(converted, expected) << "in line " << line;
  }
}

TEST(CAgg, ChoosesAmongSeveralKindsByItself) {
  // Neither kind listed is a double, and text wins over the integer listed first, which would lose
  // the .5.
  CAgg number = 1.5;
  number.convert({CAgg::kHSInt32, CAgg::kEStr});
  EXPECT_EQ(number, "1.500000");

  // A value that already has one of the kinds stays, whatever the order of the list.
  CAgg text = "12";
  text.convert({CAgg::kHSInt32, CAgg::kEStr});
  EXPECT_EQ(text, "12");

  // This value is text, not an integer, so there is nothing to move away from.
  text.convertAway(CAgg::kHSInt32);
  EXPECT_EQ(text, "12");
  text.convertAway(CAgg::kEStr);
  EXPECT_NE(text.getType(), CAgg::kEStr);
}

TEST(CAgg, DatesAreWrittenAsInPDF) {
  CAgg time = "D:20240229153000Z";
  EXPECT_EQ(time.toHSTimeRec().month, 2);
  EXPECT_EQ(time.toHSTimeRec().hour, 15);
  // The first 16 characters reach to the seconds; what follows them is not checked.
  EXPECT_EQ(time.toEStr().substr(0, 16), "D:20240229153000");
  EXPECT_GE(CAgg(0).toHSTimeRec().year, 2024);  // 0 is now
}

TEST(CAgg, KeysOfBothMapsNameTheSameEntry) {
  // Access by text and by atom alternates, so the map has to change its key type in between. A key
  // that got lost on the way would be created again as a new entry, and the sizes and values would
  // no longer fit.
  CAgg params = CAgg::HSAtomMap{{author_K, "Ann"}};
  params["Жук"] = 1;
  params["Дом"] = 2;
  EXPECT_EQ(params["author"], "Ann");
  EXPECT_EQ(params.toMap().size(), 3u);
  EXPECT_EQ(params["Жук"], 1);
  EXPECT_EQ(params[author_K], "Ann");
  EXPECT_EQ(params.toHSAtomMap().size(), 3u);
  EXPECT_EQ(params["Дом"], 2);
}

// --- Streams -----------------------------------------------------------------------------------------------

namespace {

// Hands out its bytes a few at a time, and counts how often it is closed.
struct Source {
  std::string bytes;
  // The most bytes one read hands out, however many are asked for.
  int32_t step;
  std::size_t position = 0;
  int closed = 0;

  // The stream keeps this object's address as client data, so the Source must outlive it and must
  // not be moved.
  HSStream open() {
    HSStreamProcedures procedures;
    procedures.read = [](void* buffer, int32_t count, void* clientData) {
      Source& source = *static_cast<Source*>(clientData);
      // At the end position equals the size, which copy allows; it then returns 0, and that ends
      // the reading.
      const std::size_t size =
          source.bytes.copy(static_cast<char*>(buffer), std::size_t(std::min(count, source.step)), source.position);
      source.position += size;
      return int32_t(size);
    };
    procedures.close = [](void* clientData) { static_cast<Source*>(clientData)->closed++; };
    return HavrSupport::openRecordReadStream(&procedures, this);
  }
};

}  // namespace

TEST(CAgg, StreamsAreReadToTheirEnd) {
  const std::string eightBit(5000, 'x');
  std::string utf16 = "\xFE\xFF";
  for (int i = 0; i < 5000; i++) utf16 += std::string("\x04\x16", 2);
  const struct {
    std::string bytes;
    std::string text;
  } cases[] = {
      {eightBit, eightBit},
      {utf16, CEStr(std::u16string(5000, u'Ж')).utf8()},
      {eightBit + std::string("\0rest", 5), eightBit},
      {"", ""},
  };
  for (const auto& [bytes, text] : cases) {
    // An odd step splits a two-byte UTF-16 unit between two reads, here at byte 1001.
    Source source{bytes, 1001};
    CAgg value(source.open(), true);
    EXPECT_EQ(value.toEStr().utf8(), text);
    // The value still exists here, so it was reading to the end that closed the stream, not the
    // destructor.
    EXPECT_EQ(source.closed, 1);
  }
}

TEST(CAgg, CopiesOfAStreamCloseItOnce) {
  Source source{"abc", 10};
  {
    CAgg value(source.open(), true);
    CAgg copy = value;
    EXPECT_EQ(copy, value);
    // The copy still holds the stream, so overwriting value must not close it; the end of the
    // block does.
    value = 1;
    EXPECT_EQ(source.closed, 0);
  }
  EXPECT_EQ(source.closed, 1);
}
