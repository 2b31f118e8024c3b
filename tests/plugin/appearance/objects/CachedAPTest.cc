#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "plugin/appearance/objects/CachedAP.h"
#include "plugin/appearance/objects/PKStream.h"
#include "tests/support/DrawnPage.h"

TEST(CachedAP, KeepsFormsByNameAndRotation) {
  const DrawnPage page, other;
  const PDDoc document = page.document();
  const MoxObj form = PKCreateStreamFromString(page.objects(), "0 g");
  putCachedAP(document, "Approved", form, 90);
  EXPECT_EQ(getCachedAP(document, "Approved", 90), form);
  EXPECT_FALSE(getCachedAP(document, "Approved"));
  EXPECT_FALSE(getCachedAP({}, "Approved", 90));

  putCachedAP(document, "#Time", form);
  EXPECT_FALSE(getCachedAP(document, "#Time"));

  putCachedAP(other.document(), "Approved", form);
  EXPECT_EQ(Mox::documentOfObject(getCachedAP(other.document(), "Approved")), other.objects());
  putCachedAP(other.document(), "Approved", {});
  EXPECT_FALSE(getCachedAP(other.document(), "Approved"));
}
