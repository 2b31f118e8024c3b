// Base of the tests that look at a page in the viewer's window, or type there.
#pragma once

#include <gdk/gdkkeysyms.h>
#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include <memory>

#include "host/core/FixedNumbers.h"
#include "host/view/page/PageArea.h"
#include "host/view/window/Windows.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TextDocument.h"

// A derived test supplies the PDF through contents(). SetUp() shows it in a real window, and the
// helpers then work on the page in user space or send keys to the window.
class PageOnScreen : public testing::Test {
 protected:
  virtual PdfText contents() const = 0;  // with the catalogue as object 1

  void SetUp() override {
    ASSERT_TRUE(startTestScreen());
    model = std::make_unique<TextDocument>(contents(), 1);
    document = HavrView::openDocument(*model);
    // The view exists before its window is realized. The loop runs GTK until there is a window and
    // no event is left, as colourAt() reads from that window.
    view = HavrView::pageViewOf(document);
    while (!area().window() || gtk_events_pending()) gtk_main_iteration();
  }
  void TearDown() override {
    // A test may have closed the document itself. The view goes before the model that it shows.
    if (HavrView::documentIsLive(document)) HavrView::closeDocument(document, true);
    model.reset();
    viewer::closeAllWindows();
  }

  viewer::PageArea& area() const { return *viewer::PageArea::of(view); }

  // On the screen, at a point of the page.
  uint32_t colourAt(double x, double y) const {
    HavrView::drawNow(view);
    const HSFixedPoint point{viewer::toFixed(x), viewer::toFixed(y)};
    int32_t left = 0, top = 0;
    HavrView::pointToDevice(view, &point, &left, &top);
    GdkPixbuf* pixel = gdk_pixbuf_get_from_drawable(nullptr, area().window(), nullptr, left, top, 0, 0, 1, 1);
    const guchar* bytes = gdk_pixbuf_get_pixels(pixel);
    const uint32_t colour = uint32_t(bytes[0]) << 16 | uint32_t(bytes[1]) << 8 | bytes[2];
    g_object_unref(pixel);
    return colour;
  }

  void press(guint key, guint modifiers = 0) const {
    GtkWidget* const window = GTK_WIDGET(viewer::parentWindow(document));
    GdkEvent* const event = gdk_event_new(GDK_KEY_PRESS);
    // gdk_event_free() drops a reference to the window, so the event needs one of its own.
    event->key.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(window)));
    event->key.keyval = key;
    event->key.state = modifiers;
    gtk_widget_event(window, event);
    gdk_event_free(event);
  }

  std::unique_ptr<TextDocument> model;
  HVDoc document;
  HVPageView view;
};
