#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include "tests/support/TestScreen.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

// The names are those of no theme, or of one that only later versions of GTK can draw.
TEST(Screen, aThemeThatCannotBeDrawnIsReplacedByALightOrADarkOne) {
  ASSERT_TRUE(startTestScreen());
  GtkSettings* const settings = gtk_settings_get_default();
  for (const auto& [wanted, shown] : {std::pair("NoSuchTheme", "Adwaita"),
                                      {"NoSuchTheme-Dark", "Adwaita-dark"},
                                      {"Adwaita", "Adwaita"},
                                      {"Adwaita-dark", "Adwaita-dark"},
                                      {"Raleigh", "Adwaita"}}) {
    g_object_set(settings, "gtk-theme-name", wanted, nullptr);
    gchar* theme = nullptr;
    g_object_get(settings, "gtk-theme-name", &theme, nullptr);
    EXPECT_STREQ(theme, shown) << wanted;
    g_free(theme);
  }
  g_object_set(settings, "gtk-theme-name", "Adwaita", nullptr);
}

TEST(Screen, theViewerOutlivesWhatTheDisplayRefuses) {
  ASSERT_TRUE(startTestScreen());
  const auto showMissingWindow = [] {
    XMapWindow(gdk_x11_get_default_xdisplay(), 1);
    gdk_flush();
  };
  testing::internal::CaptureStderr();
  showMissingWindow();
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "marqel-viewer: The display refused request 8.0: BadWindow (invalid Window parameter).\n");
  gdk_error_trap_push();
  showMissingWindow();
  EXPECT_EQ(gdk_error_trap_pop(), BadWindow);
}
