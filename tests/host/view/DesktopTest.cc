/*
 * Writes a date under a Japanese locale whose encoding is EUC-JP, and expects its year, month and
 * day signs to arrive intact as UTF-8.
 */
#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "tests/support/OtherLocale.h"
#include "tests/support/WithPlugin.h"

TEST_F(WithPlugin, datesAreReadableInAnyEncodingOfTheirCountry) {
  const OtherLocale desktop("ja_JP", "EUC-JP");
  const HSTimeRec date{2026, 3, 1, -1, -1, -1, -1, -1, -1};
  const HSText text = HSExtra::newText();
  HavrView::writeDateText(&date, text);
  EXPECT_STREQ(HSExtra::encodedBytes(text, "UTF-8"), "2026年03月01日");
  HSExtra::destroyText(text);
}
