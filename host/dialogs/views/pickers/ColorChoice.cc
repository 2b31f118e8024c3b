/*
 * Names, paints and changes the colour of a picker, and builds the palette from which a person
 * picks it. openPalette() reads the ColorChoice attached to the button and fills a ChoiceMenu with
 * a grid of cells. A cell, "No Color" or the colour dialog then leads to choose(), which stores
 * the colour, refreshes the button and calls the owner's procedure. name() compares colours as
 * 24-bit numbers, and the palette marks its current item by that name.
 */
#include "host/dialogs/views/pickers/ColorChoice.h"

#include <cmath>
#include <cstdio>

#include "host/core/IdleCalls.h"
#include "host/dialogs/views/pickers/ChoiceMenu.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr int kColumns = 8, kCellSide = 20;

struct NamedColor {
  std::string name;
  GdkColor color;
};

// Multiplying by 257 spreads a byte over 16 bits: 0xFF becomes 65535 and 0x80 becomes 32896. The
// value must fit in 24 bits, since the red part is not masked.
constexpr GdkColor rgb(uint32_t value) {
  return {0, guint16((value >> 16) * 257), guint16((value >> 8 & 0xFF) * 257), guint16((value & 0xFF) * 257)};
}

// Undoes rgb() with rounding, so 32896 gives 0x80 again, and a light that is slightly off still
// lands on the nearest byte.
uint32_t numberOf(const GdkColor& color) {
  const auto part = [](guint16 light) { return uint32_t(std::lround(light / 257.0)); };
  return part(color.red) << 16 | part(color.green) << 8 | part(color.blue);
}

// Row by row: each hue in four strengths, then the grays.
const std::vector<NamedColor>& palette() {
  static const std::vector<NamedColor> all = [] {
    constexpr std::pair<const char*, uint32_t> kHues[kColumns] = {
        {"Red", 0xFF0000},  {"Orange", 0xFF8000}, {"Yellow", 0xFFFF00}, {"Green", 0x00C000},
        {"Cyan", 0x00FFFF}, {"Blue", 0x0000FF},   {"Purple", 0x8000FF}, {"Magenta", 0xFF00FF}};
    constexpr std::pair<const char*, uint32_t> kGrays[kColumns] = {
        {"Black", 0x000000},      {"Charcoal", 0x333333}, {"Dark Gray", 0x595959}, {"Gray", 0x808080},
        {"Light Gray", 0xA6A6A6}, {"Silver", 0xC8C8C8},   {"Pale Gray", 0xE6E6E6}, {"White", 0xFFFFFF}};
    constexpr struct {
      const char* prefix;
      uint32_t towards;
      double share;
    } kStrengths[] = {{"Pale ", 0xFFFFFF, 0.75}, {"Light ", 0xFFFFFF, 0.45}, {"", 0, 0}, {"Dark ", 0, 0.4}};
    std::vector<NamedColor> colors;
    // Four strengths of eight hues give 32 entries. The blend goes through numberOf() and back so
    // that the stored lights are whole bytes times 257, as they are for the grays.
    for (const auto& [prefix, towards, share] : kStrengths)
      for (const auto& [name, value] : kHues)
        colors.push_back({prefix + std::string(name), rgb(numberOf(blended(rgb(value), rgb(towards), share)))});
    for (const auto& [name, value] : kGrays) colors.push_back({name, rgb(value)});
    return colors;
  }();
  return all;
}

void outline(cairo_t* cairo, const GdkRectangle& area, const GdkColor& ink, double strength) {
  cairo_set_source_rgba(cairo, ink.red / 65535.0, ink.green / 65535.0, ink.blue / 65535.0, strength);
  cairo_set_line_width(cairo, 1);
  // The half pixel puts the one-pixel line onto whole pixels: a width of 20 runs from 0.5 to 19.5
  // and covers pixels 0 to 19.
  cairo_rectangle(cairo, area.x + 0.5, area.y + 0.5, area.width - 1, area.height - 1);
  cairo_stroke(cairo);
}

GdkRectangle inset(const GdkRectangle& area, int by) {
  return {area.x + by, area.y + by, area.width - 2 * by, area.height - 2 * by};
}

// A letter in the middle of the area, which is as high as a capital.
void paintLetter(cairo_t* cairo, const char* letter, const GdkRectangle& area, const GdkColor& ink) {
  cairo_select_font_face(cairo, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
  // A bold capital is taken to be about 0.74 of the font size, and 1 / 1.35 is 0.74.
  cairo_set_font_size(cairo, area.height * 1.35);
  cairo_text_extents_t extents;
  cairo_text_extents(cairo, letter, &extents);
  cairo_move_to(cairo, area.x + (area.width - extents.width) / 2 - extents.x_bearing, area.y + area.height);
  gdk_cairo_set_source_color(cairo, &ink);
  cairo_show_text(cairo, letter);
  // Drawing text leaves a current point behind; paint() starts the path for fillWith() next and
  // needs an empty one.
  cairo_new_path(cairo);
}

// Fills the path: "no colour" is white with a red stroke through it, "mixed" has gray stripes.
void fillWith(cairo_t* cairo, const std::optional<PDColorValue>& color, const GdkRectangle& area) {
  cairo_save(cairo);
  // With this rule a second rectangle inside the first becomes a hole, which is how the hollow
  // swatch of a line is made.
  cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
  cairo_clip(cairo);
  const bool isColor = color && color->space != kColorNone;
  isColor ? setSourceColor(cairo, *color) : cairo_set_source_rgb(cairo, 1, 1, 1);
  cairo_paint(cairo);
  if (!color) {
    // The stripes lean right by the height of the area, so they start that far to the left to
    // reach the upper left corner too.
    for (int x = -area.height; x < area.width; x += 5) {
      cairo_move_to(cairo, area.x + x, area.y + area.height);
      cairo_rel_line_to(cairo, area.height, -area.height);
    }
    cairo_set_source_rgb(cairo, 0.45, 0.45, 0.45);
  } else if (!isColor) {
    cairo_move_to(cairo, area.x, area.y + area.height);
    cairo_rel_line_to(cairo, area.width, -area.height);
    cairo_set_source_rgb(cairo, 0.85, 0.1, 0.1);
  }
  cairo_set_line_width(cairo, 1.6);
  cairo_stroke(cairo);
  cairo_restore(cairo);
}

void choose(const WidgetPtr<>& button, const PDColorValue& color) {
  // Time passes between opening the palette and choosing, so the button may be gone or disabled by
  // now.
  if (!button || !button->isEnabled()) return;
  ColorChoice& choice = button->attached<ColorChoice>();
  // The new colour is stored and shown before the procedure runs, so a procedure that asks for the
  // colour gets the new one.
  choice.color = color;
  choice.showAgain();
  choice.execute.call(&color);
}

void chooseOther(const WidgetPtr<>& button) {
  if (!button) return;
  // The dialog goes with its parent window, which can happen while it runs. The extra reference
  // keeps the pointer usable until the end; gtk_dialog_run() then answers GTK_RESPONSE_NONE, and
  // the wheel is not read.
  GtkWidget* const dialog = GTK_WIDGET(g_object_ref(gtk_color_selection_dialog_new("Color")));
  GtkColorSelection* const wheel =
      GTK_COLOR_SELECTION(gtk_color_selection_dialog_get_color_selection(GTK_COLOR_SELECTION_DIALOG(dialog)));
  GdkColor color = gdkColorOf(button->attached<ColorChoice>().color.value_or(PDColorValue{}));
  gtk_color_selection_set_previous_color(wheel, &color);
  gtk_color_selection_set_current_color(wheel, &color);
  gtk_window_set_transient_for(GTK_WINDOW(dialog), GTK_WINDOW(gtk_widget_get_toplevel(button->gtk())));
  gtk_window_set_destroy_with_parent(GTK_WINDOW(dialog), TRUE);
  gtk_window_set_position(GTK_WINDOW(dialog), GTK_WIN_POS_CENTER_ON_PARENT);
  bool isAccepted = false;
  {
    const ModalLoop modal;
    isAccepted = gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_OK;
  }
  if (isAccepted) gtk_color_selection_get_current_color(wheel, &color);
  gtk_widget_destroy(dialog);
  g_object_unref(dialog);
  if (isAccepted) choose(button, colorValueOf(color));
}

GtkWidget* newCell(const NamedColor& entry, bool isCurrent) {
  static const bool isStyled =
      (gtk_rc_parse_string(
           "style \"marqel-swatch\" { xthickness = 2  ythickness = 2  GtkMenuItem::horizontal-padding = 0 }\n"
           "widget \"*.marqel-swatch\" style : highest \"marqel-swatch\"\n"),
       true);
  GtkWidget* const cell = gtk_menu_item_new();
  if (isStyled) gtk_widget_set_name(cell, "marqel-swatch");
  gtk_widget_set_tooltip_text(cell, entry.name.c_str());
  const GdkColor color = entry.color;
  gtk_container_add(
      GTK_CONTAINER(cell),
      newDrawing(scaled(kCellSide), scaled(kCellSide), [=](cairo_t* cairo, int width, int height, const GdkColor& ink) {
        gdk_cairo_set_source_color(cairo, &color);
        cairo_paint(cairo);
        outline(cairo, {0, 0, width, height}, ink, 0.35);
        if (!isCurrent) return;
        // The bool turns into 1 or 0: a white dot on a dark colour, a black one on a light colour.
        const double light = brightnessOf(color) < 0.55;
        cairo_set_source_rgb(cairo, light, light, light);
        cairo_arc(cairo, width / 2.0, height / 2.0, height / 6.0, 0, 2 * M_PI);
        cairo_fill(cairo);
      }));
  return cell;
}

}  // namespace

std::string ColorChoice::name() const {
  if (!color) return "Mixed";
  if (color->space == kColorNone) return "No Color";
  const uint32_t number = numberOf(gdkColorOf(*color));
  for (const NamedColor& entry : palette())
    if (numberOf(entry.color) == number) return entry.name;
  char code[12];
  std::snprintf(code, sizeof code, "#%06X", number);
  return code;
}

// A fill is a full square, a line a hollow one, text a letter above a bar.
void ColorChoice::paint(cairo_t* cairo, const GdkRectangle& area, const GdkColor& ink) const {
  GdkRectangle swatch = area;
  if (type == kPickTextColor) {
    // An area 18 high gets a bar of 6 at the bottom and a letter of 10 above it, with 2 between
    // them.
    swatch.height = area.height / 3;
    swatch.y += area.height - swatch.height;
    paintLetter(cairo, "A", {area.x, area.y, area.width, swatch.y - area.y - 2}, ink);
  }
  const GdkRectangle hole = inset(area, area.height * 3 / 10);
  gdk_cairo_rectangle(cairo, &swatch);
  if (type == kPickStrokeColor) gdk_cairo_rectangle(cairo, &hole);
  fillWith(cairo, color, swatch);
  outline(cairo, swatch, ink, 0.55);
  if (type == kPickStrokeColor) outline(cairo, hole, ink, 0.55);
}

void openPalette(Widget& owner) {
  const WidgetPtr<> button = &owner;
  const ColorChoice& choice = owner.attached<ColorChoice>();
  const std::string current = choice.name();
  ChoiceMenu& menu = ChoiceMenu::of(owner);
  GtkMenu* const grid = menu.begin();
  guint row = 0, column = 0;
  // Takes a whole row and assumes that column is 0, which holds before the cells and after them,
  // as 40 cells fill five rows of eight.
  const auto addWide = [&](const char* title, std::function<void()> chosen) {
    GtkWidget* const item = gtk_menu_item_new_with_label(title);
    gtk_menu_attach(grid, item, 0, kColumns, row, row + 1);
    menu.prepare(item, title, current == title, std::move(chosen));
    ++row;
  };
  if (choice.offersNoColor) addWide("No Color", [button] { choose(button, {}); });
  for (const NamedColor& entry : palette()) {
    GtkWidget* const cell = newCell(entry, entry.name == current);
    gtk_menu_attach(grid, cell, column, column + 1, row, row + 1);
    menu.prepare(cell, entry.name, entry.name == current,
                 [button, color = colorValueOf(entry.color)] { choose(button, color); });
    if (++column == kColumns) column = 0, ++row;
  }
  if (choice.offersOtherColors) addWide("Other...", [button] { chooseOther(button); });
  menu.popUp(owner);
}

}  // namespace viewer
