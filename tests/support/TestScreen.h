// A display for tests that look at their windows: a virtual one of their own, where no other window
// covers them, and with the same font on every machine.
#pragma once

#include <gtk/gtk.h>
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "host/widgets/Screen.h"

inline void startVirtualDisplay() {
  int number[2];
  if (pipe(number) != 0) return;
  if (fork() == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // ends with the test program
    const std::string descriptor = std::to_string(number[1]);
    // If -noreset is missing, Xvfb starts anew when its last client has gone, and refuses whoever comes at that moment.
    execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", "1200x900x24", "-nolisten", "tcp",
           "-noreset", nullptr);
    _exit(1);
  }
  close(number[1]);
  std::string display = ":";
  for (char digit; read(number[0], &digit, 1) == 1 && digit != '\n';) display += digit;
  close(number[0]);
  if (display.size() > 1) setenv("DISPLAY", display.c_str(), 1);
}

inline bool startTestScreen() {
  if (viewer::hasScreen()) return true;
  startVirtualDisplay();
  if (!viewer::startScreen()) return false;
  g_object_set(gtk_settings_get_default(), "gtk-font-name", "DejaVu Sans 10", nullptr);
  return true;
}
