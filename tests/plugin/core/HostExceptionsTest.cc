/*
 * Nests guarded calls to show that an inner failure stays inside and that code zero still counts
 * as a raise.
 */
#include <gtest/gtest.h>

#include "plugin/core/HostExceptions.h"

TEST(HostExceptions, aRaiseEndsInTheInnermostFrameAndCanBeRaisedAgain) {
  bool outer = guarded([] {
    EXPECT_FALSE(guarded([] { raiseHostError(kErrorBadParameter); }));
    EXPECT_EQ(Core::errorCode(), kErrorBadParameter);
    raiseHostError(0);
  });
  EXPECT_FALSE(outer);
  EXPECT_EQ(Core::errorCode(), 0);
  EXPECT_TRUE(guarded([] {}));
}
