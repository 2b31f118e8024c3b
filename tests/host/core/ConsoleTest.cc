/*
 * Sends control characters through viewer::printLine to a pseudo terminal in place of standard
 * output, and checks that they arrive as blanks while the tab and letters beyond ASCII stay.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include "host/core/Console.h"

TEST(Console, givesATerminalNoOrders) {
  const int terminal = posix_openpt(O_RDWR | O_NOCTTY);
  ASSERT_TRUE(terminal >= 0 && grantpt(terminal) == 0 && unlockpt(terminal) == 0);
  const int screen = open(ptsname(terminal), O_RDWR | O_NOCTTY), before = dup(STDOUT_FILENO);
  dup2(screen, STDOUT_FILENO);
  viewer::printLine("\x1B]52;c;cm0=\a\u009B2J Gr\u00FC\u00DFe\t\u20AC\u0080\x7F");
  // Restored before the first check, so that test messages go to the real output.
  dup2(before, STDOUT_FILENO);
  char shown[200] = "";
  EXPECT_GT(read(terminal, shown, sizeof shown - 1), 0);
  EXPECT_STREQ(shown, " ]52;c;cm0= \u00A02J Gr\u00FC\u00DFe\t\u20AC\u00A0 \r\n");
  for (const int file : {terminal, screen, before}) close(file);
  viewer::clearConsole();
}
