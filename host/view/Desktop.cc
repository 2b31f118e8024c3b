// Answers what plug-ins ask of the desktop: the tables "Unix" and "UnixPrivate", the clipboard, dates and numbers as
// people here write them.
#include <gtk/gtk.h>
#include <langinfo.h>

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <map>
#include <string>
#include <vector>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/Unix.h"
#include "host/api/UnixPrivate.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/Heap.h"
#include "host/core/Texts.h"
#include "host/core/files/SpecialFolders.h"
#include "host/view/OtherViewers.h"
#include "host/view/ViewStart.h"
#include "host/view/page/PageArea.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

// Answers a literal or the caller's own fallback, so there is nothing to free.
const char* windowString(GtkWidget*, const char* key, const char* fallback) {
  static const std::map<std::string, const char*> strings = {
      {"hvOKButton", "OK"}, {"hvCancelButton", "Cancel"}, {"hvYesButton", "Yes"}, {"hvNoButton", "No"}};
  const auto found = strings.find(key);
  return found == strings.end() ? fallback : found->second;
}

// Answers the full length without the closing zero, whatever the buffer holds. A caller can thus
// ask with null first and then bring one byte more; a buffer that is too small gets the beginning
// of the path.
int32_t userDataFolderPath(char* buffer, int32_t size) {
  const std::string path = userFolder(0) + "/";
  shielded([&] { makeFolder(userFolder(0)); });
  if (buffer && size > 0) std::snprintf(buffer, size_t(size), "%s", path.c_str());
  return int32_t(path.size());
}

// --- Pixels --------------------------------------------------------------------------------------

uint32_t readPixel(const UnixPrivate::PixelRows& rows, int32_t x, int32_t y) {
  const auto* bytes = static_cast<const uint8_t*>(rows.pixels) + ptrdiff_t(y) * rows.rowStride + x * rows.bytesPerPixel;
  uint32_t pixel = 0;
  // The first byte in memory ends up highest, on any machine: 12 34 56 becomes 0x123456. The masks
  // have to be meant that way too, and a pixel can have four bytes at most.
  for (int32_t i = 0; i < rows.bytesPerPixel; ++i) pixel = pixel << 8 | bytes[i];
  return pixel;
}

void writePixel(const UnixPrivate::PixelRows& rows, int32_t x, int32_t y, uint32_t pixel) {
  auto* bytes = static_cast<uint8_t*>(rows.pixels) + ptrdiff_t(y) * rows.rowStride + x * rows.bytesPerPixel;
  // Goes from the last byte to the first, since the lowest bits belong last. This undoes
  // readPixel().
  for (int32_t i = rows.bytesPerPixel; i-- > 0; pixel >>= 8) bytes[i] = uint8_t(pixel);
}

// With the mask 0xFF00, 0x123456 gives 0x34. A missing mask gives 0xFF, so pixels without alpha
// count as opaque; it also must not reach __builtin_ctz, which has no answer for 0.
uint32_t part(uint32_t pixel, uint32_t mask) { return mask ? (pixel & mask) >> __builtin_ctz(mask) : 0xFF; }
// The counterpart: 0x34 with the mask 0xFF0000 gives 0x340000. Values are moved but not scaled, so
// a channel needs masks of equal width on both sides.
uint32_t place(uint32_t value, uint32_t mask) { return mask ? value << __builtin_ctz(mask) & mask : 0; }

void convertPixels(const UnixPrivate::PixelRows* source, const UnixPrivate::PixelRows* target, int32_t width,
                   int32_t height) {
  for (int32_t y = 0; y < height; ++y)
    for (int32_t x = 0; x < width; ++x) {
      const uint32_t pixel = readPixel(*source, x, y);
      // Bits that no target mask covers become 0.
      writePixel(*target, x, y,
                 place(part(pixel, source->alphaMask), target->alphaMask) |
                     place(part(pixel, source->redMask), target->redMask) |
                     place(part(pixel, source->greenMask), target->greenMask) |
                     place(part(pixel, source->blueMask), target->blueMask));
    }
}

// --- Dates and numbers ---------------------------------------------------------------------------

std::string dateText(const HSTimeRec& time) {
  std::tm parts = {};
  // std::tm counts years from 1900 and months from 0.
  parts.tm_year = time.year - 1900;
  parts.tm_mon = time.month - 1;
  parts.tm_mday = time.date;
  // Leaves it to mktime to find out whether summer time holds on that day.
  parts.tm_isdst = -1;
  // A negative hour or minute means a date alone, which is then written without a time.
  const bool hasClock = time.hour >= 0 && time.minute >= 0;
  if (hasClock) {
    parts.tm_hour = time.hour;
    parts.tm_min = time.minute;
    parts.tm_sec = std::max<int>(0, time.second);
  }
  // mktime is needed for more than its check: it also fills in the day of the week, which a
  // locale's format may show. It runs last, when the date is known to be set.
  if (time.year < 0 || time.month < 1 || time.date < 1 || std::mktime(&parts) == -1) return "";
  // Without a window the program's own locale is C, and scripts read dates by it.
  locale_t users = newlocale(LC_TIME_MASK, "", nullptr);
  if (!users) users = newlocale(LC_TIME_MASK, "C", nullptr);  // theirs was never compiled
  char text[100];
  const size_t length = strftime_l(text, sizeof text, hasClock ? "%x %X" : "%x", &parts, users);
  // The name belongs to the locale, so it is copied before the locale is freed.
  const std::string encoding = nl_langinfo_l(_NL_TIME_CODESET, users);
  freelocale(users);
  // strftime_l writes in the encoding of the user's locale, which need not be UTF-8.
  return toUTF8(decoded({text, length}, encoding.c_str()));
}

PDColorValue interfaceColor(int32_t number) {
  switch (number) {
    case 1:
      return colorValueOf(resolved(ThemeColor::DimText));
    case 2:
      return colorValueOf(resolved(ThemeColor::DisabledText));
    case 5:
      return colorValueOf(resolved(ThemeColor::Frame));
    case 12:
      return colorValueOf(resolved(ThemeColor::Base));
    default:
      // Numbers not listed here get the colour of ordinary text.
      return colorValueOf(resolved(ThemeColor::Text));
  }
}

}  // namespace

void provideDesktop() {
  // The tables are reached through global pointers, which must be set before this is called.
  HostTable& desktop = *gUnixHFT;
  desktop.provide<Unix::instanceName, [] { return "MarqelViewer"; }>();
  desktop.provide<Unix::windowString, &windowString>();
  desktop.provide<Unix::topLevelWidget, &topLevelWidget>();
  desktop.provide<Unix::documentWindow,
                  [](HVDoc document) { return reinterpret_cast<GtkWidget*>(parentWindow(document)); }>();
  // Asks for a parent window without naming a document.
  desktop.provide<Unix::applicationWindow, [] { return reinterpret_cast<GtkWidget*>(parentWindow({})); }>();

  HostTable& more = *gUnixPrivateHFT;
  more.provide<UnixPrivate::pageViewWindow, [](HVPageView view) -> GdkWindow* {
    const PageArea* area = PageArea::of(view);
    return area ? area->window() : nullptr;
  }>();
  more.provide<UnixPrivate::userDataFolderPath, &userDataFolderPath>();
  // Adds further entries to the same private table.
  provideOtherViewers();
  more.provide<UnixPrivate::convertPixels, &convertPixels>();

  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::dateText, [](const HSTimeRec* time) { return heapCopy(dateText(*time)); }>();
  view.provide<HavrView::writeDateText, [](const HSTimeRec* time, HSText text) { setText(text, dateText(*time)); }>();
  view.provide<HavrView::setClipboardText, [](HSText text) {
    // Without a display there is no clipboard to ask for, so the text is dropped silently.
    if (!hasScreen()) return;
    const std::string utf8 = utf8Of(text);
    // GTK takes UTF-8 with its length in bytes and keeps its own copy.
    gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), utf8.data(), int(utf8.size()));
  }>();
  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::interfaceColor, &interfaceColor>();
  interface.provide<HavrViewUserInterface::interfaceIsMirrored,
                    [] { return hasScreen() && gtk_widget_get_default_direction() == GTK_TEXT_DIR_RTL; }>();
}

}  // namespace viewer
