/*
 * Puts a date into a one-page document as that of a note and checks that the heading shows it in
 * the local time of a given zone.
 */
#include <gtest/gtest.h>

#include "host/view/notes/NoteContents.h"
#include "tests/support/TextDocument.h"
#include "tests/support/TimeZone.h"

namespace {

// Answers the date as the heading of a note shows it.
std::string shown(const std::string& date) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Annots [<< /Subtype /Text /Rect [0 0 20 20] /M (" + date + ") >>] >>");
  const TextDocument document(text, 1);
  const TestPage page(document, 0);
  return viewer::headingOf(PDModel::annotationAt(page, 0)).date;
}

TEST(NoteContents, aDateIsShownAsTheClockHereHadIt) {
  // The last column has no zone and so is read as local time. In the second case, 01:00 at nine
  // hours ahead is 16:00 UTC the day before, and 17:00 in Berlin in winter.
  const struct {
    const char *zone, *date, *local;
  } cases[] = {{kBerlin, "D:20240701120000Z", "D:20240701140000"},
               {kBerlin, "D:20240101010000+09'00'", "D:20231231170000"},
               {kBerlin, "D:20240701120000-05'00'", "D:20240701190000"},
               {kKathmandu, "D:20240701061500Z", "D:20240701120000"},
               {kKathmandu, "D:20240701120000+05'45'", "D:20240701120000"}};
  for (const auto& [zone, date, local] : cases) {
    const TimeZone here(zone);
    EXPECT_EQ(shown(date), shown(local)) << date;
    // Two dates that both failed to be read would be equal too.
    EXPECT_NE(shown(date), "");
  }
  EXPECT_EQ(shown("yesterday"), "");
}

}  // namespace
