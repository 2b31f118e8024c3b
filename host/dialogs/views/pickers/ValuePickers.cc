// The pickers of line style, line width and opacity: a button that shows a value, and a list of values drawn the same
// way.
#include <algorithm>
#include <cmath>
#include <map>

#include "host/api/views/Pickers.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/dialogs/views/pickers/ChoiceMenu.h"
#include "host/dialogs/views/pickers/FlatButton.h"
#include "host/view/page/Canvases.h"

namespace viewer {
namespace {

constexpr const char* kMixed = "Mixed";
constexpr int kSampleHeight = 16;

// Rounds to hundredths and drops trailing zeros: 0.333 gives "0.33" and 2.0 gives "2". "%g" keeps
// six digits, so 12345.67 becomes "12345.7".
std::string numberText(double number) {
  char text[32];
  std::snprintf(text, sizeof text, "%g", std::round(number * 100) / 100);
  return text;
}

void paintWords(cairo_t* cairo, const std::string& words, int width, int height) {
  PangoLayout* const layout = pango_layout_new(textContext());
  pango_layout_set_text(layout, words.c_str(), -1);
  fitLayout(layout, {}, width, 1);
  pango_layout_set_alignment(layout, PANGO_ALIGN_CENTER);
  cairo_move_to(cairo, 0, (height - lineHeight()) / 2);
  pango_cairo_show_layout(cairo, layout);
  g_object_unref(layout);
}

// Holds the value shown, or none for a mixed one, and makes button and list from the same
// functions: choices() lists the values, nameOf() and paintValue() present one, execute() tells
// the plug-in. Value needs ==, by which the list finds the entry to mark. setValue() only changes
// what is shown; here execute() follows a choice from the list.
template <class Value>
class ValuePicker : public FlatButton {
 public:
  void press() override {
    if (canBePressed()) openList();
  }
  const std::optional<Value>& value() const { return value_; }
  void setValue(std::optional<Value> value) {  // none: mixed
    value_ = std::move(value);
    refreshFace();
  }

 protected:
  struct Shape {
    int sampleWidth, sampleWidthInList;
    int characters;  // of the value in words; 0: it shows only as a picture
  };
  ValuePicker(const char* label, Shape shape, Value value) : shape_(shape), value_(std::move(value)) {
    setLabel(label, false);
  }

  virtual std::vector<Value> choices() const = 0;
  virtual std::string nameOf(const Value& value) const = 0;
  virtual void paintValue(const Value& value, cairo_t* cairo, int width, int height, const GdkColor& ink) const = 0;
  virtual void execute(const Value& value) = 0;

 private:
  Face face() override {
    // The sample's size comes from the shape and not from the value, so the button keeps its width
    // when another value is chosen.
    return {{scaled(shape_.sampleWidth), scaled(kSampleHeight)},
            value_ ? nameOf(*value_) : kMixed,
            shape_.characters,
            true};
  }

  void paintSample(cairo_t* cairo, int width, int height, const GdkColor& ink) override {
    if (value_) return paintValue(*value_, cairo, width, height, ink);
    if (!shape_.characters) return paintWords(cairo, kMixed, width, height);
    // Beside the word, a faint sample tells which picker this is.
    const std::vector<Value> all = choices();
    // The sample is drawn aside and then laid down at half strength as a whole. Fading each shape
    // by itself would let overlapping ones show through each other.
    cairo_push_group(cairo);
    // Takes the middle choice: of the ten opacities that is index 10 / 2 = 5, which is 50%.
    if (!all.empty()) paintValue(all[all.size() / 2], cairo, width, height, ink);
    cairo_pop_group_to_source(cairo);
    cairo_paint_with_alpha(cairo, 0.5);
  }

  void openList() override {
    // The entries may be drawn or chosen when the picker is gone, so they hold a pointer that is
    // tested before use, and their own copy of the choice.
    const WidgetPtr<ValuePicker> self = this;
    ChoiceMenu& menu = ChoiceMenu::of(*this);
    menu.begin();
    for (const Value& choice : choices()) {
      GtkWidget* const picture = newDrawing(scaled(shape_.sampleWidthInList), scaled(kSampleHeight),
                                            [self, choice](cairo_t* cairo, int width, int height, const GdkColor& ink) {
                                              if (self) self->paintValue(choice, cairo, width, height, ink);
                                            });
      // With a mixed value no entry is marked, as an empty optional equals no choice.
      menu.add({nameOf(choice), value_ == choice, picture, shape_.characters > 0}, [self, choice] {
        // The picker may have been disabled or removed while the list was open.
        if (!self || !self->isEnabled()) return;
        // Shown first and told afterwards, so that a value which the procedure itself sets has the
        // last word.
        self->setValue(choice);
        self->execute(choice);
      });
    }
    menu.popUp(*this);
  }

  const Shape shape_;
  std::optional<Value> value_;
};

// --- Line styles

struct LineStyle {
  std::optional<HVLineStyle> record;  // none: no line
  HVLineStyleSelectView::DrawProcedure* draw = nullptr;

  // Needs a record. The count is forced into the bounds of the array: -1 gives no dashes, and
  // anything above kMaxDashes gives kMaxDashes.
  std::span<const HSFixed> dashes() const {
    return {record->dashes, size_t(std::clamp(record->dashCount, 0, HVLineStyle::kMaxDashes))};
  }
  // `draw` does not count, so that show() can match a bare record to the entry that knows how to
  // draw it. Two styles without a record are equal, since both mean no line.
  friend bool operator==(const LineStyle& a, const LineStyle& b) {
    if (!a.record || !b.record) return !a.record && !b.record;
    return a.record->style == b.record->style && a.record->clientData == b.record->clientData &&
           std::ranges::equal(a.dashes(), b.dashes());
  }
};

class LineStylePicker : public ValuePicker<LineStyle> {
 public:
  LineStylePicker() : ValuePicker("Line Style", {80, 80, 0}, {HVLineStyle{.style = atom("S")}}) {}
  const char* viewType() const override { return "HVLineStyleSelect"; }

  // The entry of the list, if there is an equal one: that knows how it is drawn.
  void show(const HVLineStyle* record) {
    const LineStyle wanted{record ? std::optional(*record) : std::nullopt};
    const auto found = std::ranges::find(styles, wanted);
    setValue(found == styles.end() ? wanted : *found);
  }

  // Removes all entries. A value that its entry draws goes too, since what the entry points to may be gone afterwards.
  void clear() {
    if (value() && value()->draw) setValue(std::nullopt);
    styles.clear();
  }

  std::vector<LineStyle> styles;
  bool offersNoLine = false;
  OwnedText noLineText;
  Callback<HVLineStyleSelectView::ExecuteProcedure> procedure;

 private:
  std::vector<LineStyle> choices() const override {
    std::vector<LineStyle> all = styles;
    // The entry for no line is made here and comes first; `styles` holds only what was added.
    if (offersNoLine) all.insert(all.begin(), LineStyle{});
    return all;
  }

  std::string nameOf(const LineStyle& style) const override {
    if (!style.record) return noLineText ? utf8Of(noLineText.get()) : "No Line";
    if (style.draw) {
      // Numbers the drawn patterns among themselves. In a list of solid, drawn A, dashed and drawn
      // B, one drawn entry comes before B, so B is "Pattern 2".
      const auto place = std::ranges::find(styles, style);
      return "Pattern " +
             std::to_string(1 + std::count_if(styles.begin(), place, [](const LineStyle& one) { return one.draw; }));
    }
    if (style.record->style != atom("D")) return style.record->style == atom("S") ? "Solid" : "Other";
    std::string name = "Dashed";
    for (HSFixed length : style.dashes()) name += " " + numberText(toDouble(length));
    return name;
  }

  void paintValue(const LineStyle& style, cairo_t* cairo, int width, int height, const GdkColor& ink) const override {
    if (style.draw)
      return withCanvas(cairo, ink, [&](HVCanvas canvas) { style.draw(canvas, width, height, &*style.record, 0); });
    if (!style.record || (style.record->style != atom("S") && style.record->style != atom("D")))
      return paintWords(cairo, nameOf(style), width, height);
    std::vector<double> dashes;
    // Lengths count in line widths: 3 becomes 3 * scaled(2), where scaled(2) is also the thickness
    // of the line. The lower bound matters, as cairo refuses a pattern of nothing but zeros.
    for (HSFixed length : style.dashes()) dashes.push_back(std::clamp(toDouble(length), 0.5, 40.0) * scaled(2));
    // A dashed style without lengths passes a count of 0, which turns dashing off and gives a
    // solid line.
    if (style.record->style == atom("D")) cairo_set_dash(cairo, dashes.data(), int(dashes.size()), 0);
    cairo_set_line_width(cairo, scaled(2));
    cairo_move_to(cairo, 2, height / 2);
    cairo_line_to(cairo, width - 2, height / 2);
    cairo_stroke(cairo);
  }

  void execute(const LineStyle& style) override { procedure.call(style.record ? &*style.record : nullptr); }
};

template <class Picker, class Procedure>
void setProcedure(HVView view, Procedure* procedure, void* clientData) {
  widgetOf<Picker>(view).procedure = {procedure, clientData};
}

template <class Picker>
HVView newPicker(HVView parent, uint32_t id) {
  return newView<Picker>(parent, id);
}

void addStyle(HVView view, const HVLineStyle* style, HVLineStyleSelectView::DrawProcedure* draw) {
  if (!style) raise(kErrorBadParameter, "there is no style to add");
  widgetOf<LineStylePicker>(view).styles.push_back({*style, draw});
}

void provideLineStyles(HostTable& table) {
  namespace Style = HVLineStyleSelectView;
  table.provide<Style::create, &newPicker<LineStylePicker>>();
  table.provide<Style::addLineStyle, &addStyle>();
  table.provide<Style::clearLineStyleList, [](HVView view) { widgetOf<LineStylePicker>(view).clear(); }>();
  table.provide<Style::setLineStyle, [](HVView view, const HVLineStyle* style, bool mixed, bool) {
    LineStylePicker& picker = widgetOf<LineStylePicker>(view);
    // When `mixed` is set the style is not looked at; otherwise null means no line.
    mixed ? picker.setValue(std::nullopt) : picker.show(style);
  }>();
  table.provide<Style::setExecuteProc, &setProcedure<LineStylePicker, Style::ExecuteProcedure>>();
  table.provide<Style::setHasNoLine, [](HVView view, bool on) { widgetOf<LineStylePicker>(view).offersNoLine = on; }>();
  table.provide<Style::setNoLineText, [](HVView view, HSText text) {
    widgetOf<LineStylePicker>(view).noLineText.reset(newText(utf8Of(text)));
  }>();
}

// --- Line widths

class LineWeightPicker : public ValuePicker<HSFixed> {
 public:
  LineWeightPicker() : ValuePicker("Line Width", {20, 56, 6}, kFixedOne) {}
  const char* viewType() const override { return "HVLineWeightSelect"; }

  // Ordered by weight, so the list runs from thin to thick however the entries came in, and a
  // weight added twice only gets a new label. An empty label makes nameOf() write the number:
  // twice kFixedOne gives "2 pt".
  std::map<HSFixed, std::string> labels{{kFixedOne, ""}, {2 * kFixedOne, ""}, {3 * kFixedOne, ""}};
  Callback<HVLineWeightSelectView::ExecuteProcedure> procedure;

 private:
  std::vector<HSFixed> choices() const override {
    const auto weights = std::views::keys(labels);
    return {weights.begin(), weights.end()};
  }

  std::string nameOf(const HSFixed& weight) const override {
    const auto found = labels.find(weight);
    return found != labels.end() && !found->second.empty() ? found->second : numberText(toDouble(weight)) + " pt";
  }

  // The line is as thick as on a page at its own size.
  void paintValue(const HSFixed& weight, cairo_t* cairo, int width, int height, const GdkColor&) const override {
    // Points become pixels at 96 to the inch: at a scale of 1, 3 pt are 3 * 96 / 72 = 4 pixels.
    // The height of the sample is the limit.
    const double exact = std::clamp(toDouble(weight) * scaled(96) / 72, 0.0, double(scaled(kSampleHeight)));
    // Whole pixels keep the edges sharp: 1 pt, or 1.33 pixels, is drawn as 1. Below one pixel the
    // fraction stays, so that a hairline looks fainter and is not rounded to nothing.
    const double thickness = exact < 1 ? exact : std::round(exact);
    cairo_rectangle(cairo, 0, std::floor((height - thickness) / 2), width, thickness);
    cairo_fill(cairo);
  }

  void execute(const HSFixed& weight) override { procedure.call(weight); }
};

void provideLineWeights(HostTable& table) {
  namespace Weight = HVLineWeightSelectView;
  table.provide<Weight::create, &newPicker<LineWeightPicker>>();
  table.provide<Weight::addLineWeight, [](HVView view, HSFixed weight, HSText label) {
    widgetOf<LineWeightPicker>(view).labels[weight] = utf8Of(label);
  }>();
  table.provide<Weight::setLineWeight, [](HVView view, HSFixed weight, bool mixed, bool) {
    widgetOf<LineWeightPicker>(view).setValue(mixed ? std::nullopt : std::optional(weight));
  }>();
  table.provide<Weight::setExecuteProc, &setProcedure<LineWeightPicker, Weight::ExecuteProcedure>>();
}

// --- Opacity

// Files have a percentage with half a percent added, so that the fraction is dropped.
struct Opacity {
  double share;
  // The 0.01 makes up for binary fractions: 0.29 * 100 comes out slightly below 29 and would be
  // cut to 28. A file's 0.505 gives 50. The clamp keeps the number within an int but lets NaN
  // through, which is why setTransparency turns NaN into a mixed value.
  int percent() const { return int(std::clamp(share, -99.0, 99.0) * 100 + 0.01); }
  // Compares whole percents, so that 0.505 marks the entry of 50% in the list.
  friend bool operator==(const Opacity& a, const Opacity& b) { return a.percent() == b.percent(); }
};

class OpacityPicker : public ValuePicker<Opacity> {
 public:
  OpacityPicker() : ValuePicker("Opacity", {kSampleHeight, kSampleHeight, 5}, {1}) {}
  const char* viewType() const override { return "HVTransparencySelect"; }

  Callback<HVTransparencySelectView::ExecuteProcedure> procedure;

 private:
  std::vector<Opacity> choices() const override {
    std::vector<Opacity> all;
    // Counts in whole tenths from 100% down to 10%, so that no rounding errors add up.
    for (int tenths = 10; tenths > 0; --tenths) all.push_back({tenths / 10.0});
    return all;
  }

  std::string nameOf(const Opacity& opacity) const override { return std::to_string(opacity.percent()) + "%"; }

  // A disc of ink over a chessboard.
  void paintValue(const Opacity& opacity, cairo_t* cairo, int width, int height, const GdkColor& ink) const override {
    const auto setInk = [&](double share) {
      cairo_set_source_rgba(cairo, ink.red / 65535.0, ink.green / 65535.0, ink.blue / 65535.0, share);
    };
    const double square = width / 4.0;
    cairo_translate(cairo, 0, (height - width) / 2);
    // Adding the row number shifts each row against the one above: field 1 is filled in the first
    // row, and in the second field 4, as 4 + 1 is odd, but not field 5.
    for (int field = 0; field < 16; ++field)
      if ((field + field / 4) % 2) cairo_rectangle(cairo, field % 4 * square, field / 4 * square, square, square);
    setInk(0.3);
    // The squares are one path, filled at once. Filling also clears the path, so the disc starts a
    // new one.
    cairo_fill(cairo);
    cairo_arc(cairo, width / 2.0, width / 2.0, width * 0.4, 0, 2 * M_PI);
    // The share is bounded only for painting; nameOf() still tells 1.5 as "150%".
    setInk(std::clamp(opacity.share, 0.0, 1.0));
    cairo_fill(cairo);
  }

  void execute(const Opacity& opacity) override { procedure.call(float(opacity.share)); }
};

void provideOpacities(HostTable& table) {
  namespace Select = HVTransparencySelectView;
  table.provide<Select::create, &newPicker<OpacityPicker>>();
  table.provide<Select::setTransparency, [](HVView view, double opacity, bool mixed) {
    widgetOf<OpacityPicker>(view).setValue(mixed || std::isnan(opacity) ? std::nullopt
                                                                        : std::optional(Opacity{opacity}));
  }>();
  table.provide<Select::setExecuteProc, &setProcedure<OpacityPicker, Select::ExecuteProcedure>>();
}

}  // namespace

void provideValuePickers() {
  provideLineStyles(*gHVLineStyleSelectViewFTab);
  provideLineWeights(*gHVLineWeightSelectViewFTab);
  provideOpacities(*gHVTransparencySelectViewFTab);
}

}  // namespace viewer
