// The main() of every test program: starts the host, without a window, in this process.
#include <gtest/gtest.h>

#include "host/app/StartHost.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  viewer::startHost();
  return RUN_ALL_TESTS();
}
