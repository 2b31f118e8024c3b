/*
 * Checks that cursors are created once and then shared, and that their bitmaps match the drawings.
 * The first test needs a display; the second looks at the raw picture only.
 */
#include "plugin/platform/unix/Cursors.h"
#include "tests/support/TestScreen.h"
#include "tests/support/WithPlugin.h"

extern "C" LocalGetCursor _localGetUnixCursorDataFromID;

TEST_F(WithPlugin, cursorsAreMadeOnce) {
  ASSERT_TRUE(startTestScreen());
  ASSERT_EQ(mdGetNumCursors(), 10);
  for (int32_t id = 0; id < 10; ++id) {
    const HVCursor cursor = mdGetCursor(id);
    ASSERT_TRUE(cursor) << id;
    EXPECT_NE(cursor->platformCursor, 0u);
    EXPECT_EQ(mdGetCursor(id), cursor);
  }
  // One past either end of the valid ids, 0 to 9, gives null.
  EXPECT_EQ(mdGetCursor(10), nullptr);
  EXPECT_EQ(mdGetCursor(-1), nullptr);
}

// The arrow begins at its hot spot and has a white rim.
TEST(Cursors, picturesAreMadeOfTheirDrawings) {
  const MDCursorPicture* arrow = _localGetUnixCursorDataFromID(kVertexMoveCursor);
  // A row is 32 pixels in 4 bytes, lowest bit leftmost: (31, 0) is bit 7 of byte 3.
  const auto bit = [](const uint8_t* bits, int x, int y) { return bits[y * 4 + x / 8] >> x % 8 & 1; };
  EXPECT_EQ(arrow->hotX, 1);
  EXPECT_TRUE(bit(arrow->black, 1, 1));
  EXPECT_FALSE(bit(arrow->black, 0, 0));
  EXPECT_TRUE(bit(arrow->mask, 0, 0));
  EXPECT_FALSE(bit(arrow->mask, 31, 0));
}
