#include <gtest/gtest.h>

#include <cstdlib>

#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miTime.h"
#include "tests/support/WithPlugin.h"

namespace {

// Runs a test in a time zone of its own.
class TimeZone {
 public:
  explicit TimeZone(const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  }
  ~TimeZone() {
    unsetenv("TZ");
    tzset();
  }
};

constexpr char kBerlin[] = "CET-1CEST,M3.5.0,M10.5.0/3";

}  // namespace

TEST(miTime, ReadsPDFDates) {
  const TimeZone berlin(kBerlin);
  struct Case {
    const char* text;
    const char* plain;  // date and time as read
    int zone;
  };
  const Case cases[] = {
      {"D:2005", "2005-01-01 00:00:00", 0},
      {"20050301", "2005-03-01 00:00:00", 0},
      {"D:20050301123456", "2005-03-01 12:34:56", 2},
      {"D:20050701123456", "2005-07-01 12:34:56", 4},  // daylight saving on that day, whatever today is
      {"D:20050301123456Z", "2005-03-01 12:34:56", 0},
      {"D:20050301123456-05'30'", "2005-03-01 12:34:56", -11},
      {"D:20050301123456+05'30", "2005-03-01 12:34:56", 11},
      {"D:20050301123456+05'", "2005-03-01 12:34:56", 10},
      {"D:20050301123456+05", "2005-03-01 12:34:56", 2},
  };
  for (const Case& c : cases) {
    HSTimeRec time;
    ASSERT_TRUE(miTimeStringToTimeRec(c.text, time)) << c.text;
    EXPECT_EQ(miTimePrintf(time, "yyyy-mm-dd HH:MM:ss"), c.plain) << c.text;
    EXPECT_EQ(time.gmtOffset, c.zone) << c.text;
  }
  for (const char* text : {"", "D:200", "D:20051301", "D:20050100", "D:2005010125", "D:20050301123456?05'30'",
                           "D:20050301123456+25'00'", "D:20050301123456+05'30x"}) {
    HSTimeRec time;
    EXPECT_FALSE(miTimeStringToTimeRec(text, time)) << text;
  }
}

TEST(miTime, WritesRunsOfLetters) {
  const TimeZone berlin(kBerlin);
  const HSTimeRec time{.year = 2005,
                       .month = 3,
                       .date = 1,
                       .hour = 7,
                       .minute = 5,
                       .second = 9,
                       .millisecond = 0,
                       .day = 0,
                       .gmtOffset = -11};
  const std::pair<const char*, const char*> cases[] = {
      {"d/m/yy H:MM t", "1/3/05  7:05 a"}, {"hh:M tt", "07: 5 am"}, {"\\d ddd y s", "d    9"},
      {"ZZ z", "-05'30' -0530"},           {"Z", "-05'30'"},
  };
  for (auto [format, expected] : cases) EXPECT_EQ(miTimePrintf(time, format), expected) << format;

  HSTimeRec local = time;
  local.gmtOffset = 2;
  EXPECT_EQ(miTimeRecToString(local, HSTimeForm::pdfDate), "D:20050301070509");
  EXPECT_EQ(miTimeRecToString(local, HSTimeForm::pdfDateWithZone), "D:20050301070509+01'00'");
}

TEST(miTime, KnowsTheZoneOfThatMoment) {
  const TimeZone berlin(kBerlin);
  EXPECT_EQ(miTimeRecToString(miTimeGetTime(1120213296), HSTimeForm::pdfDateWithZone), "D:20050701122136+02'00'");
  EXPECT_EQ(miTimeRecToString(miTimeGetTime(1109676896), HSTimeForm::pdfDateWithZone), "D:20050301123456+01'00'");
}

TEST(miTime, KeepsDatesInDictionaries) {
  const TimeZone berlin(kBerlin);
  CPDDoc document;
  document.create();
  const MoxObj dictionary = Mox::newDictionary(document.getMoxDoc(), false, 1);
  HSTimeRec written = miTimeGetTime(1109676896), read;
  miTimeMoxDictSetDate(dictionary, M_K, &written, HSTimeForm::pdfDateWithZone);
  EXPECT_EQ(CEStr::adopt(EStrMoxDictGet(dictionary, M_K)).utf8(), "D:20050301123456+01'00'");
  EXPECT_TRUE(miTimeMoxDictGetDate(dictionary, M_K, read));
  EXPECT_EQ(miTimeRecToString(read, HSTimeForm::pdfDateWithZone),
            miTimeRecToString(written, HSTimeForm::pdfDateWithZone));
  miTimeMoxDictSetDate(dictionary, M_K, nullptr);
  EXPECT_FALSE(miTimeMoxDictGetDate(dictionary, M_K, read));
  document.close();
  EXPECT_FALSE(miTimeMoxDictGetDate(dictionary, M_K, read));  // of a closed document
}

TEST(miTime, ShowsLocalTime) {
  const TimeZone berlin(kBerlin);
  HSTimeRec utc;
  ASSERT_TRUE(miTimeStringToTimeRec("D:20050701102136Z", utc));
  EXPECT_EQ(miTimeRecToString(utc, HSTimeForm::localDisplay),
            miTimeRecToString(miTimeGetTime(1120213296), HSTimeForm::localDisplay));
}

using miTimeWithPlugin = WithPlugin;

TEST_F(miTimeWithPlugin, NamesAnUnknownDate) {
  const HSTimeRec unknown{-1, -1, -1, -1, -1, -1, -1, -1, -1};
  EXPECT_EQ(miTimeRecToString(unknown, HSTimeForm::localDisplay), "Indeterminate");
}
