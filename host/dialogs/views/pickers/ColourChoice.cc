/*
 * Holds what a colour picker does apart from its button: it finds a name for the colour, paints
 * the swatch and opens the palette. The menu items made by openPalette() carry a pointer to the
 * button and, for a cell, the colour. When one is activated, choose() writes to the ColourChoice
 * attached to that button; "Other..." goes through a modal dialog first. The static palette serves
 * both the grid and name(), so a colour has the same name in either.
 */
#include "host/dialogs/views/pickers/ColourChoice.h"

#include <cmath>
#include <cstdio>

#include "host/core/IdleCalls.h"
#include "host/dialogs/views/pickers/ChoiceMenu.h"
#include "host/widgets/Colours.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

// The tables of hues and grays are sized by kColumns, so whoever changes it must change their
// entries too.
constexpr int kColumns = 8, kCellSide = 20;

struct NamedColour {
  std::string name;
  GdkColor colour;
};

// GdkColor has 16 bits for each light: 0xC0 is 192, and 192 * 257 is 49344, so that 255 reaches
// the full 65535.
constexpr GdkColor rgb(uint32_t value) {
  return {0, guint16((value >> 16) * 257), guint16((value >> 8 & 0xFF) * 257), guint16((value & 0xFF) * 257)};
}

uint32_t numberOf(const GdkColor& colour) {
  const auto part = [](guint16 light) { return uint32_t(std::lround(light / 257.0)); };
  return part(colour.red) << 16 | part(colour.green) << 8 | part(colour.blue);
}

// Row by row: each hue in four strengths, then the grays.
const std::vector<NamedColour>& palette() {
  // Built at the first call and kept until the program ends, so references to the entries stay
  // valid.
  static const std::vector<NamedColour> all = [] {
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
    std::vector<NamedColour> colours;
    // The strength is the outer loop, so that one row of the grid holds all eight hues in one
    // strength. Rounding the blend to 24 bits keeps the entries exact for the comparison in
    // name().
    for (const auto& [prefix, towards, share] : kStrengths)
      for (const auto& [name, value] : kHues)
        colours.push_back({prefix + std::string(name), rgb(numberOf(blended(rgb(value), rgb(towards), share)))});
    for (const auto& [name, value] : kGrays) colours.push_back({name, rgb(value)});
    return colours;
  }();
  return all;
}

void outline(cairo_t* cairo, const GdkRectangle& area, const GdkColor& ink, double strength) {
  cairo_set_source_rgba(cairo, ink.red / 65535.0, ink.green / 65535.0, ink.blue / 65535.0, strength);
  cairo_set_line_width(cairo, 1);
  cairo_rectangle(cairo, area.x + 0.5, area.y + 0.5, area.width - 1, area.height - 1);
  cairo_stroke(cairo);
}

GdkRectangle inset(const GdkRectangle& area, int by) {
  return {area.x + by, area.y + by, area.width - 2 * by, area.height - 2 * by};
}

// A letter in the middle of the area, which is as high as a capital.
void paintLetter(cairo_t* cairo, const char* letter, const GdkRectangle& area, const GdkColor& ink) {
  cairo_select_font_face(cairo, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
  cairo_set_font_size(cairo, area.height * 1.35);
  cairo_text_extents_t extents;
  cairo_text_extents(cairo, letter, &extents);
  // Subtracting x_bearing centres the ink of the letter rather than its advance, and the baseline
  // lies on the lower edge of the area.
  cairo_move_to(cairo, area.x + (area.width - extents.width) / 2 - extents.x_bearing, area.y + area.height);
  gdk_cairo_set_source_color(cairo, &ink);
  cairo_show_text(cairo, letter);
  cairo_new_path(cairo);
}

// Fills the path: "no colour" is white with a red stroke through it, "mixed" has gray stripes.
void fillWith(cairo_t* cairo, const std::optional<PDColorValue>& colour, const GdkRectangle& area) {
  cairo_save(cairo);
  cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
  // Clipping uses up the path, so the paint below fills just the swatch, and the stroke starts
  // from an empty path. cairo_restore() lifts the clip again.
  cairo_clip(cairo);
  const bool isColour = colour && colour->space != kColorNone;
  isColour ? setSourceColour(cairo, *colour) : cairo_set_source_rgb(cairo, 1, 1, 1);
  cairo_paint(cairo);
  if (!colour) {
    // In an area of 18 by 18, x runs from -18 to 17 in steps of 5, which makes eight stripes; the
    // clip cuts off what lies outside.
    for (int x = -area.height; x < area.width; x += 5) {
      cairo_move_to(cairo, area.x + x, area.y + area.height);
      cairo_rel_line_to(cairo, area.height, -area.height);
    }
    cairo_set_source_rgb(cairo, 0.45, 0.45, 0.45);
  } else if (!isColour) {
    cairo_move_to(cairo, area.x, area.y + area.height);
    cairo_rel_line_to(cairo, area.width, -area.height);
    cairo_set_source_rgb(cairo, 0.85, 0.1, 0.1);
  }
  cairo_set_line_width(cairo, 1.6);
  // For a real colour the path is empty here, and nothing is stroked.
  cairo_stroke(cairo);
  cairo_restore(cairo);
}

void choose(const WidgetPtr<>& button, const PDColorValue& colour) {
  if (!button || !button->isEnabled()) return;
  ColourChoice& choice = button->attached<ColourChoice>();
  choice.colour = colour;
  choice.showAgain();
  // Comes last, as the owner's procedure may even close the window that holds the button; choice
  // is not used after it.
  choice.execute.call(&colour);
}

void chooseOther(const WidgetPtr<>& button) {
  if (!button) return;
  GtkWidget* const dialog = GTK_WIDGET(g_object_ref(gtk_color_selection_dialog_new("Color")));
  GtkColorSelection* const wheel =
      GTK_COLOR_SELECTION(gtk_color_selection_dialog_get_color_selection(GTK_COLOR_SELECTION_DIALOG(dialog)));
  // A mixed choice has no colour, so the wheel starts from an empty PDColorValue.
  GdkColor colour = gdkColourOf(button->attached<ColourChoice>().colour.value_or(PDColorValue{}));
  gtk_color_selection_set_previous_color(wheel, &colour);
  gtk_color_selection_set_current_color(wheel, &colour);
  gtk_window_set_transient_for(GTK_WINDOW(dialog), GTK_WINDOW(gtk_widget_get_toplevel(button->gtk())));
  gtk_window_set_destroy_with_parent(GTK_WINDOW(dialog), TRUE);
  gtk_window_set_position(GTK_WINDOW(dialog), GTK_WIN_POS_CENTER_ON_PARENT);
  bool isAccepted = false;
  {
    // The braces end the ModalLoop as soon as the dialog has answered, before choose() runs the
    // owner's procedure.
    const ModalLoop modal;
    isAccepted = gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_OK;
  }
  // The wheel belongs to the dialog, so its colour is read before the dialog is destroyed.
  if (isAccepted) gtk_color_selection_get_current_color(wheel, &colour);
  gtk_widget_destroy(dialog);
  g_object_unref(dialog);
  if (isAccepted) choose(button, colourValueOf(colour));
}

GtkWidget* newCell(const NamedColour& entry, bool isCurrent) {
  // The initializer of the static runs once, so GTK parses the style a single time, before the
  // first cell takes its name; the comma makes the value true.
  static const bool isStyled =
      (gtk_rc_parse_string(
           "style \"marqel-swatch\" { xthickness = 2  ythickness = 2  GtkMenuItem::horizontal-padding = 0 }\n"
           "widget \"*.marqel-swatch\" style : highest \"marqel-swatch\"\n"),
       true);
  GtkWidget* const cell = gtk_menu_item_new();
  if (isStyled) gtk_widget_set_name(cell, "marqel-swatch");
  gtk_widget_set_tooltip_text(cell, entry.name.c_str());
  const GdkColor colour = entry.colour;
  gtk_container_add(
      GTK_CONTAINER(cell),
      newDrawing(scaled(kCellSide), scaled(kCellSide), [=](cairo_t* cairo, int width, int height, const GdkColor& ink) {
        gdk_cairo_set_source_color(cairo, &colour);
        cairo_paint(cairo);
        outline(cairo, {0, 0, width, height}, ink, 0.35);
        if (!isCurrent) return;
        // Used for all three lights, so the dot is either white, where the cell is dark, or black.
        const double light = brightnessOf(colour) < 0.55;
        cairo_set_source_rgb(cairo, light, light, light);
        cairo_arc(cairo, width / 2.0, height / 2.0, height / 6.0, 0, 2 * M_PI);
        cairo_fill(cairo);
      }));
  return cell;
}

}  // namespace

std::string ColourChoice::name() const {
  if (!colour) return "Mixed";
  if (colour->space == kColorNone) return "No Color";
  const uint32_t number = numberOf(gdkColourOf(*colour));
  for (const NamedColour& entry : palette())
    if (numberOf(entry.colour) == number) return entry.name;
  // The number sign, six digits and the final zero take 8 of the 12 bytes, as the number has at
  // most 24 bits.
  char code[12];
  std::snprintf(code, sizeof code, "#%06X", number);
  return code;
}

// A fill is a full square, a line a hollow one, text a letter above a bar.
void ColourChoice::paint(cairo_t* cairo, const GdkRectangle& area, const GdkColor& ink) const {
  GdkRectangle swatch = area;
  if (type == kPickTextColor) {
    swatch.height = area.height / 3;
    swatch.y += area.height - swatch.height;
    paintLetter(cairo, "A", {area.x, area.y, area.width, swatch.y - area.y - 2}, ink);
  }
  // The height alone decides the inset: for 40 by 18 it is 5, which leaves a hole of 30 by 8.
  const GdkRectangle hole = inset(area, area.height * 3 / 10);
  gdk_cairo_rectangle(cairo, &swatch);
  if (type == kPickStrokeColor) gdk_cairo_rectangle(cairo, &hole);
  fillWith(cairo, colour, swatch);
  outline(cairo, swatch, ink, 0.55);
  if (type == kPickStrokeColor) outline(cairo, hole, ink, 0.55);
}

void openPalette(Widget& owner) {
  // The closures hold this pointer rather than owner, and choose() and chooseOther() test it
  // before they use the button.
  const WidgetPtr<> button = &owner;
  const ColourChoice& choice = owner.attached<ColourChoice>();
  const std::string current = choice.name();
  ChoiceMenu& menu = ChoiceMenu::of(owner);
  GtkMenu* const grid = menu.begin();
  guint row = 0, column = 0;
  const auto addWide = [&](const char* title, std::function<void()> chosen) {
    GtkWidget* const item = gtk_menu_item_new_with_label(title);
    gtk_menu_attach(grid, item, 0, kColumns, row, row + 1);
    menu.prepare(item, title, current == title, std::move(chosen));
    ++row;
  };
  // The title must be the same as the text from name(), or the item would not be marked as
  // current.
  if (choice.offersNoColour) addWide("No Color", [button] { choose(button, {}); });
  for (const NamedColour& entry : palette()) {
    GtkWidget* const cell = newCell(entry, entry.name == current);
    gtk_menu_attach(grid, cell, column, column + 1, row, row + 1);
    menu.prepare(cell, entry.name, entry.name == current,
                 [button, colour = colourValueOf(entry.colour)] { choose(button, colour); });
    if (++column == kColumns) column = 0, ++row;
  }
  if (choice.offersOtherColours) addWide("Other...", [button] { chooseOther(button); });
  // With a mixed colour, or one outside the palette, no cell is current, and popUp() selects the
  // first item.
  menu.popUp(owner);
}

}  // namespace viewer
