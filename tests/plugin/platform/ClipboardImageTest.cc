/*
 * Puts images and text on the GTK clipboard and reads them through the plugin's functions, which
 * give a picture as a stream of four bytes per pixel. The tests share one clipboard, which is
 * cleared after each so that no picture is left for the next.
 */
#include <gtk/gtk.h>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostStream.h"
#include "plugin/platform/unix/ClipboardImage.h"
#include "tests/support/TestScreen.h"
#include "tests/support/WithPlugin.h"

namespace {

class ClipboardImage : public WithPlugin {
 protected:
  void SetUp() override {
    ASSERT_TRUE(startTestScreen());
    clipboard = gtk_clipboard_get(GDK_SELECTION_CLIPBOARD);
  }
  void TearDown() override { gtk_clipboard_clear(clipboard); }

  GtkClipboard* clipboard = nullptr;
};

TEST_F(ClipboardImage, comesAsAlphaRedGreenBlue) {
  for (const bool hasAlpha : {true, false}) {
    GdkPixbuf* image = gdk_pixbuf_new(GDK_COLORSPACE_RGB, hasAlpha, 8, 2, 3);
    // The fill colour is written red, green, blue, alpha, while the stream has alpha first:
    // 0x11223380 comes out as 80 11 22 33. An image without alpha gives FF in its place.
    gdk_pixbuf_fill(image, 0x11223380);
    gtk_clipboard_set_image(clipboard, image);
    g_object_unref(image);
    ASSERT_TRUE(mdBitmapOnClipboard());
    int32_t width = 0, height = 0;
    const std::string pixels = HostStream(mdBitmapOnClipboardToStream(width, height)).readToEnd();
    EXPECT_EQ(width, 2);
    EXPECT_EQ(height, 3);
    std::string expected;
    for (int i = 0; i < 6; ++i) expected += hasAlpha ? "\x80\x11\x22\x33" : "\xFF\x11\x22\x33";
    EXPECT_EQ(pixels, expected);
  }
}

TEST_F(ClipboardImage, comesRowByRow) {
  GdkPixbuf* image = gdk_pixbuf_new(GDK_COLORSPACE_RGB, false, 8, 2, 3);
  gtk_clipboard_set_image(clipboard, image);
  g_object_unref(image);
  int32_t width = 0, height = 0;
  const HostStream pixels(mdBitmapOnClipboardToStream(width, height));
  char buffer[5];
  std::vector<int32_t> counts;
  // A row is 2 pixels of 4 bytes, so a buffer of 5 gets 5 and then 3. A read stops at the end of a
  // row, and the 0 that ends the loop is recorded as well.
  do counts.push_back(HavrSupport::readStream(buffer, 1, sizeof buffer, pixels.get()));
  while (counts.back() > 0);
  EXPECT_EQ(counts, (std::vector<int32_t>{5, 3, 5, 3, 5, 3, 0}));
}

TEST_F(ClipboardImage, textIsNone) {
  gtk_clipboard_set_text(clipboard, "text", -1);
  int32_t width = 0, height = 0;
  EXPECT_FALSE(mdBitmapOnClipboard());
  EXPECT_FALSE(mdBitmapOnClipboardGetSize(width, height));
  EXPECT_EQ(mdBitmapOnClipboardToStream(width, height), nullptr);
}

}  // namespace
