// Base of the tests that need Marqel started, not only its functions: the plug-in runs in this
// process, as the viewer starts it, from the first such test to the end of the program.
//
//   TEST_F(WithPlugin, aNoteGetsItsIcon) { ... }
#pragma once

#include <gtest/gtest.h>

class WithPlugin : public testing::Test {
 protected:
  static void SetUpTestSuite();
};
