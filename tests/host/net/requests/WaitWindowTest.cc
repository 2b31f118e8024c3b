/*
 * Checks on a real X display how viewer::WaitWindow treats the keyboard and the windows around it.
 * The fixture plays the window manager: it sets the focus by X window id, or only offers it with a
 * message, and lets events settle before the next check. The tests reach the window through the
 * GTK grab, so a WaitWindow has to exist before the grab is asked for.
 */
#include "host/net/requests/WaitWindow.h"
#include "host/widgets/Typing.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

namespace {

// What window managers do and see.
class WaitWindowTest : public WindowDriver {
 protected:
  void giveKeyboardTo(GtkWidget* window) {
    driver::focusWindow(GDK_WINDOW_XID(gtk_widget_get_window(window)));
    settle();
  }
  // Some do so in place of giving it, when the window opens or is clicked, or the one before has gone.
  void offerKeyboardTo(GtkWidget* window) {
    GdkWindow* const place = gtk_widget_get_window(window);
    XEvent offer{};
    offer.xclient.type = ClientMessage;
    offer.xclient.window = GDK_WINDOW_XID(place);
    offer.xclient.message_type = gdk_x11_get_xatom_by_name("WM_PROTOCOLS");
    offer.xclient.format = 32;
    // The first long names the protocol, the second is a time. It is asked of the server, since X
    // ignores a focus request older than the last focus change.
    offer.xclient.data.l[0] = long(gdk_x11_get_xatom_by_name("WM_TAKE_FOCUS"));
    offer.xclient.data.l[1] = long(gdk_x11_get_server_time(place));
    XSendEvent(gdk_x11_get_default_xdisplay(), offer.xclient.window, False, NoEventMask, &offer);
    settle();
  }
  // Joins the names without a separator, so equality with one name also proves that it is the only
  // one. A missing property gives an empty string.
  static std::string hint(GtkWidget* window, const char* name) {
    gint length = 0;
    guchar* atoms = nullptr;
    gdk_property_get(gtk_widget_get_window(window), gdk_atom_intern(name, FALSE), gdk_atom_intern("ATOM", FALSE), 0,
                     1024, FALSE, nullptr, nullptr, &length, &atoms);
    std::string names;
    for (size_t i = 0; i < size_t(length) / sizeof(GdkAtom); ++i) {
      gchar* const each = gdk_atom_name(reinterpret_cast<const GdkAtom*>(atoms)[i]);
      names += each;
      g_free(each);
    }
    g_free(atoms);
    return names;
  }
};

TEST_F(WaitWindowTest, leavesTheKeyboardToTheWindowBelow) {
  open({{}});
  GtkWidget* const below = documentWindow();
  open({{}});
  GtkWidget* const other = documentWindow();
  giveKeyboardTo(below);
  const viewer::WaitWindow wait("example.org");
  settle();
  GtkWidget* const shown = gtk_grab_get_current();
  EXPECT_EQ(hint(shown, "_NET_WM_STATE").find("MODAL"), std::string::npos) << "it would get the clicks for that window";
  EXPECT_EQ(hint(shown, "_NET_WM_WINDOW_TYPE"), "_NET_WM_WINDOW_TYPE_UTILITY") << "Alt+Tab stops at others";
  giveKeyboardTo(other);
  // In microseconds. Within this minute the offer is left unanswered; with 0 the same offer passes
  // the keyboard on to the window that had it when the wait began.
  viewer::gTimeToSee = 60 * G_USEC_PER_SEC;
  offerKeyboardTo(shown);
  EXPECT_TRUE(gtk_window_is_active(GTK_WINDOW(other))) << "it only opens: nobody has clicked it";
  viewer::gTimeToSee = 0;
  offerKeyboardTo(shown);
  EXPECT_TRUE(gtk_window_is_active(GTK_WINDOW(below)));
  // GTK shows a hidden window when it is presented, so the offer must not end in that.
  gtk_widget_hide(below);
  offerKeyboardTo(shown);
  EXPECT_FALSE(gtk_widget_get_visible(below));
}

TEST_F(WaitWindowTest, standsWhereThePersonIsButNotInAnotherProgramOrAQuestion) {
  open({{}});
  GtkWidget* const first = documentWindow();
  open({{}});
  GtkWidget* const second = documentWindow();
  Display* const display = gdk_x11_get_default_xdisplay();
  // GDK did not make this window, so no GTK window is active while it has the focus. It is mapped
  // first, because X refuses the focus to a window that cannot be seen.
  const Window another = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 9, 9, 0, 0, 0);
  XMapWindow(display, another);
  settle();
  driver::focusWindow(another);
  const viewer::WaitWindow wait("example.org");
  GtkWidget* const dialog = gtk_grab_get_current();
  ASSERT_TRUE(GTK_IS_DIALOG(dialog));
  const auto expectStaysHidden = [&] {
    // Handles events for 300 ms, so that a delayed showing is noticed too.
    for (const gint64 end = g_get_monotonic_time() + 300'000; g_get_monotonic_time() < end;) settle();
    EXPECT_FALSE(gtk_widget_get_visible(dialog));
  };
  expectStaysHidden();
  GtkWidget* const question =
      gtk_message_dialog_new(GTK_WINDOW(second), GTK_DIALOG_MODAL, GTK_MESSAGE_INFO, GTK_BUTTONS_OK, "It has gone.");
  gtk_widget_show(question);
  giveKeyboardTo(question);
  expectStaysHidden();
  gtk_widget_destroy(question);
  // Two rounds, so that the dialog also has to change from one parent to another.
  for (GtkWidget* const window : {second, first}) {
    giveKeyboardTo(window);
    EXPECT_TRUE(waitFor([&] {
      return gtk_widget_get_visible(dialog) && GTK_WIDGET(gtk_window_get_transient_for(GTK_WINDOW(dialog))) == window;
    })) << "the window would cover it";
  }
  XDestroyWindow(display, another);
}

}  // namespace
