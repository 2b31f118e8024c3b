/*
 * Builds small trees of widgets, mostly from layout text, and checks their places, events, fields
 * and the GTK widgets behind them. Places can be computed without a display: a test sets the width
 * of the root and reads the frames. GTK widgets are made when a window opens or when gtk() asks
 * for them, so tests that need them call startTestScreen first. The fixture's window owns what is
 * built, and single letters serve as ids.
 */
#include <gtest/gtest.h>

#include "host/api/dialogs/DialogPages.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/Notebook.h"
#include "host/widgets/controls/TextField.h"
#include "host/widgets/layout/LayoutBuilder.h"
#include "tests/support/TestScreen.h"

using namespace viewer;

namespace {

class WidgetTest : public testing::Test {
 protected:
  Box& build(const std::string& elements) {
    return buildContents(parseLayout("dialog() {" + elements + "}"), window.get());
  }
  // The letter is the number of the id, as 'a' is in the layout text. The id must exist, since the
  // result is used without a check.
  Widget& operator[](char id) { return *window.get()->withId(uint32_t(id)); }
  OwnedWindow window{&Widget::make<Window>(nullptr)};
};

TEST_F(WidgetTest, roomIsSharedOut) {
  // Both lack the closing bracket, so that a case can add attributes before it.
  const std::string a = "picture(item_id: 'a', width: 20, height: 10",
                    b = "picture(item_id: 'b', width: 40, height: 30";
  // Frames are left, top, right, bottom in a width of 200, with 6 between neighbours. In a column,
  // b starts at 10 + 6 = 16 and, aligned right, at 200 - 40 = 160. In a row, a is centred at (30 -
  // 10) / 2 = 10, and when it fills the rest it gets 200 - 40 - 6 = 154. A width group gives both
  // the wider 40. In the grid the hidden gaps still use up cells, so a stands to the right of the
  // first column and b begins the next row.
  const struct {
    std::string elements;
    HVRect a, b;
  } cases[] = {
      {a + ");" + b + ", alignment: align_right);", {0, 0, 20, 10}, {160, 16, 200, 46}},
      {"row() {" + a + ");" + b + ");}", {0, 10, 20, 20}, {26, 0, 66, 30}},
      {"row() {" + a + ", alignment: align_fill);" + b + ");}", {0, 10, 154, 20}, {160, 0, 200, 30}},
      {"view(align_children: align_top) {" + a + ");" + b + ", alignment: align_right);}",
       {0, 0, 20, 10},
       {160, 0, 200, 30}},
      {a + ", width_group: 'g');" + b + ", width_group: 'g');", {0, 0, 40, 10}, {0, 16, 40, 46}},
      {"grid() { gap(visible: false); gap(visible: false); gap(visible: false);" + a + ");" + b + ");}",
       {52, 0, 72, 10},
       {0, 16, 40, 46}},
  };
  for (const auto& each : cases) {
    Box& root = build(each.elements);
    // place() gives access to the layout data, and the frames read next follow from the new width.
    root.place().width = 200;
    EXPECT_EQ((*this)['a'].frameInRoot(), each.a) << each.elements;
    EXPECT_EQ((*this)['b'].frameInRoot(), each.b) << each.elements;
    // Ids have to be unique in the window, so the tree goes before the next case uses a and b
    // again.
    root.destroy();
  }
}

TEST_F(WidgetTest, aTextWrapsToTheWidthThatItGets) {
  Box& root = build("static_text(item_id: 'a', wrap_name: true); gap(item_id: 'b', height: 1);");
  const std::string words =
      "The quick brown fox jumps over the lazy dog, and then it does so once more, for good measure.";
  (*this)['a'].setText(words);
  // There is room for the whole text, so b follows one line and the space of 6.
  root.place().width = measureText(words).width + 10;
  EXPECT_EQ((*this)['b'].frame().top, lineHeight() + 6);
  // Two thirds of the width need one and a half lines, so two. The result may differ by 2 pixels.
  root.place().width = measureText(words).width * 2 / 3;
  EXPECT_NEAR((*this)['b'].frame().top, 2 * lineHeight() + 6, 2);
}

TEST_F(WidgetTest, aListenerMayEndAnything) {
  // The pointer becomes null when the widget dies, which the listeners use to avoid destroying it
  // twice.
  const WidgetPtr<> root = &build("row(item_id: 'r') { check_box(item_id: 'a'); check_box(item_id: 'b'); }");
  std::string told;
  for (char id : {'r', 'a', 'b'})
    (*this)[id].on(WidgetEvent::Dying, [&](Widget& dying) {
      // The check box destroys the row, whose listener destroys the root while the row is still
      // dying. Each widget must report this once and still have its parent, which gives "rab". The
      // second Changed listener adds no "!", since its widget is gone.
      told += char(dying.id);
      EXPECT_TRUE(dying.parent());
      if (root) root->destroy();
    });
  const WidgetHandle handle = (*this)['a'].handle();
  (*this)['a'].on(WidgetEvent::Changed, [&](Widget& source) { source.parent()->destroy(); });
  (*this)['a'].on(WidgetEvent::Changed, [&](Widget&) { told += "!"; });
  static_cast<CheckBox&>((*this)['a']).press();
  EXPECT_EQ(told, "rab");
  EXPECT_TRUE(window.get()->children().empty());
  // A new widget may take the place of a dead one. Its own handle finds it, but the old handle
  // must fail and not lead to it.
  const Widget& successor = Widget::make<CheckBox>(window.get());
  EXPECT_EQ(Widget::find(successor.handle()), &successor);
  EXPECT_FALSE(shielded([&] { widgetOf(handle); }));
}

TEST_F(WidgetTest, aSignalWhoseHandlerFailsGoesOnUnused) {
  ASSERT_TRUE(startTestScreen());
  struct Failing {
    // An exception must not pass through GTK's C code, so connect has to stop it and report the
    // key as not used.
    gboolean pressed(GdkEventKey*) { viewer::raise(kErrorGeneric); }
    void shown() { viewer::raise(kErrorGeneric); }
  } failing;
  // The label has no parent to own it, so the test takes the first reference and gives it back at
  // the end.
  GtkWidget* const label = GTK_WIDGET(g_object_ref_sink(gtk_label_new("")));
  connect<&Failing::pressed>(label, "key-press-event", &failing);
  connect<&Failing::shown>(label, "show", &failing);
  gtk_widget_show(label);
  GdkEvent* const event = gdk_event_new(GDK_KEY_PRESS);
  // Starts as TRUE, so that FALSE can come only from the signal.
  gboolean isUsed = TRUE;
  g_signal_emit_by_name(label, "key-press-event", event, &isUsed);
  EXPECT_FALSE(isUsed);
  EXPECT_TRUE(gtk_widget_get_visible(label));
  gdk_event_free(event);
  g_object_unref(label);
}

TEST_F(WidgetTest, whatTheUserEntersIntoANumberField) {
  using enum TextField::Kind;
  // A comma and Persian digits are understood, and part of the unit is enough. Above the maximum
  // of 12 a Spin field takes 12, while a Line field returns to its old 40. Input that is no number
  // also brings 40 back, and neither that nor typing the same value counts as a change.
  const struct {
    TextField::Kind kind;
    const char *typed, *shown;
    int changes;
  } cases[] = {{Spin, "2,5", "2.5 pt", 1},  {Spin, "۲٫۵", "2.5 pt", 1}, {Spin, " 7 p", "7 pt", 1},
               {Spin, "99", "12 pt", 1},    {Line, "99", "40 pt", 0},   {Spin, "", "40 pt", 0},
               {Spin, "1.2.3", "40 pt", 0}, {Spin, "nan", "40 pt", 0},  {Spin, "40 pt", "40 pt", 0}};
  for (const auto& each : cases) {
    TextField& field = Widget::make<TextField>(window.get(), each.kind);
    field.format() = {.minimum = 0, .maximum = 12, .unit = " pt"};
    // 40 is above the maximum and stays, as the limit applies to what is typed. It is set before
    // the listener is added, so it is not counted.
    field.setNumber(40);
    int changes = 0;
    field.on(WidgetEvent::Changed, [&](Widget&) { ++changes; });
    field.type(each.typed);
    EXPECT_EQ(field.text(), each.shown) << each.typed;
    EXPECT_EQ(changes, each.changes) << each.typed;
  }
}

TEST_F(WidgetTest, aFieldForDigitsTakesThoseOfAnyLanguage) {
  ASSERT_TRUE(startTestScreen());
  TextField& field = Widget::make<TextField>(window.get());
  field.format() = {.decimals = 0, .unit = "%", .takesOnlyDigits = true};
  field.gtk();
  for (const char* typed : {"۵", "a", ".", "0", "%"}) {
    // A negative position means the end of the text for a GTK entry, so each piece is added behind
    // the last.
    int end = -1;
    gtk_editable_insert_text(GTK_EDITABLE(field.focusTarget()), typed, -1, &end);
  }
  EXPECT_EQ(field.text(), "۵0%");
  // The letter and the dot are refused. The Persian five and the Latin zero are read together as
  // 50.
  EXPECT_EQ(field.number(), 50);
}

TEST_F(WidgetTest, boundsAreFinalBeforeAWindowShows) {
  ASSERT_TRUE(startTestScreen());
  Box& root = build(
      "edit_text(char_width: 5); edit_text(SpinEdit: true); combo_box(); popup(); slider(); check_box(name: 'a'); "
      "ok();");
  const auto frames = [&] {
    std::vector<HVRect> all;
    for (Widget* child : root.children()) all.push_back(child->frame());
    return all;
  };
  root.gtk();
  const std::vector<HVRect> before = frames();
  window.get()->open();
  // search goes on as long as the function returns false, so it serves here to visit all widgets
  // and have GTK measure them again.
  root.search([](Widget& widget) {
    gtk_widget_queue_resize(widget.gtk());
    return false;
  });
  while (gtk_events_pending()) gtk_main_iteration();
  // If GTK needed other sizes than the layout had assumed, the frames would jump when the window
  // appears.
  EXPECT_EQ(frames(), before);
}

TEST_F(WidgetTest, theButtonsOfADialogHigherThanTheScreenStayInSight) {
  ASSERT_TRUE(startTestScreen());
  std::string items;
  // A hundred rows are meant to be higher than the screen, so the list has to give way and not the
  // buttons.
  for (int i = 0; i < 100; ++i) items += "check_box(name: 'one of many');";
  build(items + "ok_cancel();");
  window.get()->open();
  while (gtk_events_pending()) gtk_main_iteration();
  GtkWidget* const shown = GTK_WIDGET(window.get()->gtkWindow());
  EXPECT_LE(shown->allocation.height, gdk_screen_height());
  for (const int32_t id : {kTDMOKItem, kTDMCancelItem}) {
    GtkWidget* const button = window.get()->withId(uint32_t(id))->gtk();
    int x = 0, y = 0;
    // The position is converted to that of the window, so that the lower edge of the button can be
    // compared with the window's height.
    ASSERT_TRUE(gtk_widget_get_mapped(button) && gtk_widget_translate_coordinates(button, shown, 0, 0, &x, &y));
    EXPECT_LE(y + button->allocation.height, shown->allocation.height);
  }
}

TEST_F(WidgetTest, theKeyboardBeginsOnTheTabThatOneSees) {
  ASSERT_TRUE(startTestScreen());
  Notebook& tabs = Widget::make<Notebook>(&build("ok();"));
  TextField& readOnly = Widget::make<TextField>(&Widget::make<Box>(&tabs));
  TextField& behind = Widget::make<TextField>(&Widget::make<Box>(&tabs));
  // The visible tab now has no field that can take the keyboard, which makes the hidden one the
  // tempting choice.
  readOnly.enable(false);
  window.get()->open();
  EXPECT_FALSE(readOnly.canTakeFocus());
  EXPECT_FALSE(behind.canTakeFocus() || behind.hasFocus());
  // The page is the box around the field. Once it is in front, the field can take the keyboard.
  tabs.select(*behind.parent());
  EXPECT_TRUE(behind.canTakeFocus());
}

TEST_F(WidgetTest, whatIsHiddenHasNoGtkWidget) {
  ASSERT_TRUE(startTestScreen());
  // The popup is hidden only through its row, and gets its entry before any GTK widget exists.
  build("check_box(item_id: 'a'); row(item_id: 'r', visible: false) { popup(item_id: 'b'); }");
  (*this)['b'].entries()->insert("One").select(true);
  EXPECT_FALSE((*this)['a'].gtkIfMade());
  window.get()->open();
  EXPECT_TRUE((*this)['a'].gtkIfMade());
  EXPECT_FALSE((*this)['b'].gtkIfMade());
  (*this)['r'].show(true);
  // Showing the row in an open window makes the widgets inside it, which take over the entry
  // selected earlier.
  ASSERT_TRUE((*this)['b'].gtkIfMade());
  EXPECT_EQ(gtk_combo_box_get_active(GTK_COMBO_BOX((*this)['b'].gtk())), 0);
}

}  // namespace
