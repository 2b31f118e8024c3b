/*
 * Parses date texts in their HTTP, asctime and ISO forms and prints the result back, so that a
 * zone has to survive both ways.
 */
#include <gtest/gtest.h>

#include "host/api/Wirola.h"
#include "plugin/core/miTime.h"

TEST(InternetDates, keepTheirZone) {
  const std::pair<const char*, const char*> cases[] = {
      {"Mon, 06 Nov 2006 08:49:37 GMT", "2006-11-06T08:49:37.000Z"},
      {"Mon, 06 Nov 2006 08:49:37 +01:00", "2006-11-06T08:49:37.000+01:00"},
      {"6 Nov 06 08:49 -0330", "2006-11-06T08:49:00.000-03:30"},
      {"Monday, 06-Nov-06 08:49:37 EST", "2006-11-06T08:49:37.000-05:00"},
      {"Mon Nov  6 08:49:37 2006", "2006-11-06T08:49:37.000Z"},
      {"2006-11-06T08:49:37.25+05:45", "2006-11-06T08:34:37.250+05:30"},  // the same moment, in half hours
      {" 2006-11-06\n", "2006-11-06T00:00:00.000Z"},
      {"", nullptr},
      {"2006-13-06T08:49:37Z", nullptr},
      {"Mon, 06 Nov 2006 08:49:37 teatime", nullptr}};
  for (const auto& [text, date] : cases) {
    // The preset record shows that a refused text leaves it as it was: it must still print as the
    // first of January 1999.
    HSTimeRec time{1999, 1, 1, 0, 0, 0, 0, 0, 0};
    EXPECT_EQ(Wirola::parseDate(text, &time), date != nullptr) << text;
    EXPECT_EQ(getHTTPDateString(time), date ? date : "1999-01-01T00:00:00.000Z") << text;
  }
}
