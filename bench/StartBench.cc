// The program as a person starts it, until the first page of a document can be seen.
#include <gdk/gdkx.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <string>

#include "bench/Bench.h"
#include "host/core/files/Files.h"
#include "samples/Places.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/TestScreen.h"

// Last: its macros have the names of other people's classes.
#include <X11/Xutil.h>

namespace {

constexpr unsigned long kRed = 0xFF0000;

// A heading, and a red area that covers most of the page.
std::string fileWithRedPage() {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 595 842] /Count 1 /Kids [3 0 R] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R "
      "/Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >> >> >>");
  text.addStream("", "BT /F 24 Tf 50 780 Td (The first page) Tj ET 1 0 0 rg 50 50 495 700 re f");
  return text.file(1);
}

bool seesRed() {
  XImage* const pixel =
      XGetImage(GDK_DISPLAY_XDISPLAY(gdk_display_get_default()), GDK_ROOT_WINDOW(), 480, 500, 1, 1, AllPlanes, ZPixmap);
  const unsigned long color = XGetPixel(pixel, 0, 0) & 0xFFFFFF;
  XDestroyImage(pixel);
  return color == kRed;
}

void waitUntil(bool red) {
  while (seesRed() != red) usleep(1000);
}

const bench::Measurement starting("window: from the command to the first page", [] {
  if (!startTestScreen()) std::abort();
  const std::string file = viewer::temporaryPlatformPath("pdf");
  viewer::writeWholeFile(file, fileWithRedPage());
  return [file] {
    std::string program = MARQEL_PROGRAMS "/marqel-viewer", argument = file;
    char* arguments[] = {program.data(), argument.data(), nullptr};
    pid_t process = 0;
    if (posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environ) != 0) std::abort();
    waitUntil(true);
    bench::uncounted([&] {
      kill(process, SIGTERM);
      waitpid(process, nullptr, 0);
      waitUntil(false);
    });
  };
});

}  // namespace
