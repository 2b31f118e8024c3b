/*
 * Checks how PDF dates are read, written and compared, in time zones fixed by TimeZone objects so
 * that the machine's own does not matter. gmtOffset counts half hours: 2 is +01'00' and -11 is
 * -05'30'. Quarter-hour zones do not fit, so the clock fields are shifted to keep the moment
 * right. Besides the text, the tests therefore compare moments through miTimeSeconds.
 */
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miTime.h"
#include "tests/support/TimeZone.h"
#include "tests/support/WithPlugin.h"

TEST(miTime, ReadsPDFDates) {
  const TimeZone berlin(kBerlin);
  struct Case {
    const char* text;
    const char* plain;  // date and time as read
    int zone;
  };
  // A date without a time gets offset 0, while a time without a zone gets the local offset of that
  // day. An hour with no apostrophe or minutes after it, as in +05, is not taken as a zone, so
  // Berlin's 2 applies. For +05'45' the offset becomes 11, that is 5:30, and the clock goes back
  // 15 minutes, from 00:10:56 into the day before. For -03'15' the offset becomes -6 and the clock
  // goes forward 15 minutes.
  const Case cases[] = {
      {"D:2005", "2005-01-01 00:00:00", 0},
      {"20050301", "2005-03-01 00:00:00", 0},
      {"D:20050301123456", "2005-03-01 12:34:56", 2},
      {"D:20050701123456", "2005-07-01 12:34:56", 4},  // daylight saving on that day, whatever today is
      {"D:20050301123456Z", "2005-03-01 12:34:56", 0},
      {"D:20050301123456-05'30'", "2005-03-01 12:34:56", -11},
      {"D:20050301123456+05'30", "2005-03-01 12:34:56", 11},
      {"D:20050301123456+0530", "2005-03-01 12:34:56", 11},
      {"D:20050301123456-05:30", "2005-03-01 12:34:56", -11},
      {"D:20050301123456+05'", "2005-03-01 12:34:56", 10},
      {"D:20050301123456+05", "2005-03-01 12:34:56", 2},
      {"D:20050301001056+05'45'", "2005-02-28 23:55:56", 11},
      {"D:20050301123456-03'15'", "2005-03-01 12:49:56", -6},
  };
  for (const Case& c : cases) {
    HSTimeRec time;
    ASSERT_TRUE(miTimeStringToTimeRec(c.text, time)) << c.text;
    EXPECT_EQ(miTimePrintf(time, "yyyy-mm-dd HH:MM:ss"), c.plain) << c.text;
    EXPECT_EQ(time.gmtOffset, c.zone) << c.text;
  }
  // These fail for a short year, a month, day, hour or offset out of range, an unknown sign, or
  // text after the zone.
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
  // Single H, M and s are padded with a blank, single d and m are not. Runs with no meaning, such
  // as ddd or a lone y, write nothing, so "\\d ddd y s" leaves three blanks of the format and one
  // of padding before the 9.
  const std::pair<const char*, const char*> cases[] = {
      {"d/m/yy H:MM t", "1/3/05  7:05 a"}, {"hh:M tt", "07: 5 am"}, {"\\d ddd y s", "d    9"},
      {"ZZ z", "-05'30' -0530"},           {"Z", "-05'30'"},
  };
  for (auto [format, expected] : cases) EXPECT_EQ(miTimePrintf(time, format), expected) << format;

  HSTimeRec local = time;
  local.gmtOffset = 2;
  // The plain form leaves the zone out.
  EXPECT_EQ(miTimeRecToString(local, HSTimeForm::pdfDate), "D:20050301070509");
  EXPECT_EQ(miTimeRecToString(local, HSTimeForm::pdfDateWithZone), "D:20050301070509+01'00'");
}

TEST(miTime, KnowsTheZoneOfThatMoment) {
  const TimeZone berlin(kBerlin);
  // The two moments are 10:21:36 and 11:34:56 UTC; Berlin is two hours ahead in July and one in
  // March.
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
  // A null time leaves no date to read under the key.
  miTimeMoxDictSetDate(dictionary, M_K, nullptr);
  EXPECT_FALSE(miTimeMoxDictGetDate(dictionary, M_K, read));
  document.close();
  EXPECT_FALSE(miTimeMoxDictGetDate(dictionary, M_K, read));  // of a closed document
}

TEST(miTime, TellsWhichDateIsTheLaterOneWhereverTheReaderIs) {
  // The first pair is 03:00 and 06:00 UTC, although the later text shows the smaller hour. The
  // third crosses the new year, and the last spans the hour that spring skips in New York, so
  // 01:30 and 03:30 are one hour apart.
  const struct {
    const char *earlier, *later;
    int seconds;
  } cases[] = {{"D:20240701120000+09'00'", "D:20240701060000Z", 3 * 3600},
               {"D:20240701120000+05'45'", "D:20240701120000+05'30'", 900},
               {"D:20240101003000+05'45'", "D:20231231190000Z", 900},
               {"D:20241027024500+02'00'", "D:20241027020000+01'00'", 900},  // the hour that autumn repeats
               {"D:20240310013000-05'00'", "D:20240310033000-04'00'", 3600}};
  // The texts name their zones, so the reader's zone must not change the difference.
  for (const char* zone : {"UTC0", kBerlin, kKathmandu, "EST5EDT,M3.2.0,M11.1.0"}) {
    const TimeZone reader(zone);
    for (const auto& [earlier, later, seconds] : cases) {
      HSTimeRec first, second;
      ASSERT_TRUE(miTimeStringToTimeRec(earlier, first) && miTimeStringToTimeRec(later, second));
      EXPECT_EQ(miTimeSeconds(second) - miTimeSeconds(first), seconds) << zone << " " << earlier;
      // An unknown date, with -1 in its fields, sorts before a real one.
      EXPECT_LT(miTimeSeconds(HSTimeRec{-1, -1, -1, -1, -1, -1, -1, -1, -1}), miTimeSeconds(first));
    }
  }
}

TEST(miTime, KeepsTheMomentOfEachClock) {
  // The moments are 06:15 UTC on 1 July 2024 and 00:30 and 01:30 UTC on 27 October, both of which
  // a clock in Berlin shows as 02:30.
  constexpr std::time_t kSummer = 1'719'814'500, kFirstOfTwoHours = 1'729'989'000, kSecond = kFirstOfTwoHours + 3600;
  // In these zone strings a positive number lies west of Greenwich, so NST3:30 is three and a half
  // hours behind and CHAST-12:45 is ahead by a quarter-hour zone.
  for (const char* zone : {"UTC0", kBerlin, kKathmandu, "NST3:30", "CHAST-12:45"})
    for (const std::time_t moment : {kSummer, kFirstOfTwoHours, kSecond}) {
      std::string local, everywhere;
      {
        const TimeZone writer(zone);
        EXPECT_EQ(miTimeSeconds(miTimeGetTime(moment)), moment) << zone;
        local = miTimeRecToString(miTimeGetTime(moment), HSTimeForm::pdfDate);
        everywhere = miTimeRecToString(miTimeGetTime(moment), HSTimeForm::pdfDateWithZone);
        HSTimeRec read;
        ASSERT_TRUE(miTimeStringToTimeRec(local, read));
        // Without a zone the two autumn moments have the same text in Berlin, so the way back is
        // checked for summer alone.
        if (moment == kSummer) {
          EXPECT_EQ(miTimeSeconds(read), moment) << zone << " " << local;
        }
      }
      // The writer's zone object is gone here; the text must carry enough to find the moment
      // without it.
      HSTimeRec read;
      ASSERT_TRUE(miTimeStringToTimeRec(everywhere, read));
      EXPECT_EQ(miTimeSeconds(read), moment) << zone << " " << everywhere;
    }
}

TEST(miTime, ShowsWhatTheClockOnTheWallSaid) {
  const TimeZone nepal(kKathmandu);
  HSTimeRec utc;
  ASSERT_TRUE(miTimeStringToTimeRec("D:20240701061500Z", utc));
  // 06:15 UTC plus 5:45 is 12:00. Showing the nearest half-hour offset unshifted would give 11:45.
  EXPECT_EQ(miTimePrintf(miTimeOnLocalClock(utc), "dd HH:MM"), "01 12:00");
}

TEST(miTime, ShowsLocalTime) {
  const TimeZone berlin(kBerlin);
  HSTimeRec utc;
  // This is the same moment as 1120213296, written in UTC, so both must display alike.
  ASSERT_TRUE(miTimeStringToTimeRec("D:20050701102136Z", utc));
  EXPECT_EQ(miTimeRecToString(utc, HSTimeForm::localDisplay),
            miTimeRecToString(miTimeGetTime(1120213296), HSTimeForm::localDisplay));
}

using miTimeWithPlugin = WithPlugin;

TEST_F(miTimeWithPlugin, NamesAnUnknownDate) {
  // With -1 in its fields the date counts as unknown and is shown as a word, not as a made-up
  // time.
  const HSTimeRec unknown{-1, -1, -1, -1, -1, -1, -1, -1, -1};
  EXPECT_EQ(miTimeRecToString(unknown, HSTimeForm::localDisplay), "Indeterminate");
}
