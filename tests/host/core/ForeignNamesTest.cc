/*
 * Floods the viewer with strange names and checks that atomOfStranger then refuses new ones with
 * kNoAtom, still finds known ones, and leaves viewer::atom room for 5,000 more.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "host/core/ForeignNames.h"
#include "host/core/HostStart.h"

// In a process of its own, since names stay for good.
TEST(ForeignNames, leaveRoomForTheViewersOwn) {
  const auto flood = [] {
    const HSAtom known = viewer::atom("known before");
    EXPECT_EQ(viewer::atomOfStranger("known before"), known);
    EXPECT_NE(viewer::atomOfStranger("a new one"), kNoAtom);
    for (int i = 0; i < 70'000; ++i) viewer::atomOfStranger("N" + std::to_string(i));
    EXPECT_EQ(viewer::atomOfStranger("one too many"), kNoAtom);
    EXPECT_EQ(viewer::atomOfStranger("known before"), known);
    for (int i = 0; i < 5'000; ++i) EXPECT_NE(viewer::atom("own " + std::to_string(i)), kNoAtom);
    // Failed checks in the child reach the parent through this exit code.
    std::_Exit(testing::Test::HasFailure());
  };
  EXPECT_EXIT(flood(), testing::ExitedWithCode(0), "");
}
