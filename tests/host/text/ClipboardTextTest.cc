/*
 * Puts a text on the GTK clipboard in one form at a time and checks what the text services read
 * back, with the runs written out as one string. The screen has to be started first, as the
 * clipboard belongs to a display.
 */
#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include <cstring>

#include "host/api/HavrTextServices.h"
#include "host/core/Encodings.h"
#include "host/text/RichText.h"
#include "tests/support/TestScreen.h"

namespace {

// Offers a text in one form, as another program would.
void copy(const char* form, const char* text) {
  // GTK fetches the data when somebody pastes, after copy() has returned, so the pointer is static
  // and the text must live until then, as literals do.
  static const char* offered;
  offered = text;
  GtkTargetEntry target{const_cast<char*>(form), 0, 0};
  gtk_clipboard_set_with_data(
      gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), &target, 1,
      [](GtkClipboard*, GtkSelectionData* data, guint, gpointer) {
        gtk_selection_data_set(data, gtk_selection_data_get_target(data), 8, reinterpret_cast<const guchar*>(offered),
                               int(std::strlen(offered)));
      },
      [](GtkClipboard*, gpointer) {}, nullptr);
}

// A run ends in "|", with "*" before it at weight 700; an empty clipboard gives "|" alone.
std::string pasted() {
  const viewer::OwnedCabinet runs(HavrTextServices::clipboardRichText());
  std::string text = "|";
  for (const viewer::RichRun& run : viewer::runsOf(runs.get()))
    text += viewer::toUTF8(run.text) + (run.style.weight == 700 ? "*|" : "|");
  return text;
}

}  // namespace

TEST(ClipboardText, comesWithItsStylesOrWithout) {
  ASSERT_TRUE(startTestScreen());
  EXPECT_FALSE(HavrTextServices::hasClipboardText());
  EXPECT_EQ(pasted(), "|");
  copy("UTF8_STRING", "5 < 6 \u20AC");
  EXPECT_TRUE(HavrTextServices::hasClipboardText());
  EXPECT_EQ(pasted(), "|5 < 6 \u20AC|");
  copy("text/html", "<p>some <b>bold</b></p>");
  EXPECT_EQ(pasted(), "|some |bold*|");
}
