// The colour picker as a view of a toolbar, and on a picture button of a dialog.
#include "host/api/views/HVColorPicker.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/dialogs/views/pickers/ColorChoice.h"
#include "host/dialogs/views/pickers/FlatButton.h"
#include "host/widgets/Drawings.h"

namespace viewer {
namespace {

constexpr int kSwatchSide = 18, kSwatchWidthInDialog = 40, kRoomForArrow = 14;

// Keeps its colour in the attached ColorChoice and not in a field of its own, so openPalette()
// works on it just as on a picture button of a dialog.
class ColorPicker : public FlatButton {
 public:
  ColorPicker() {
    // choose() calls showAgain without testing it, so it is set here, before a palette can open.
    choice().showAgain = [this] { refreshFace(); };
  }

  const char* viewType() const override { return "HVColorSelect"; }
  ColorChoice& choice() { return attached<ColorChoice>(); }
  void press() override {
    if (canBePressed()) openList();
  }

  void setType(HVColorPickerType type) {
    choice().type = type;
    setLabel(type == kPickFillColor     ? "Fill Color"
             : type == kPickStrokeColor ? "Line Color"
             : type == kPickTextColor   ? "Text Color"
                                        : "Color",
             false);
  }

 private:
  Face face() override {
    return {.sample = {scaled(kSwatchSide), scaled(kSwatchSide)}, .value = choice().name(), .hasList = true};
  }
  void paintSample(cairo_t* cairo, int width, int height, const GdkColor& ink) override {
    // The swatch is a square as wide as the sample, centred in its height: a sample of 18 by 24
    // puts it at y = 3.
    choice().paint(cairo, {0, (height - width) / 2, width, width}, ink);
  }
  void openList() override { openPalette(*this); }
};

ColorChoice& choiceOf(HVView view) { return widgetOf<ColorPicker>(view).choice(); }

void show(ColorChoice& choice, const PDColorValue* color) {
  // A null pointer means mixed. The owner's procedure is not called here; it hears of the choices
  // that go through choose().
  choice.color = color ? std::optional(*color) : std::nullopt;
  if (choice.showAgain) choice.showAgain();
}

HVColorPicker newPickerInDialog(const HVColorPickerParameters* parameters) {
  PictureButton& button = widgetOf<PictureButton>(parameters->item);
  ColorChoice& choice = button.attached<ColorChoice>();
  // The closures keep references to the button and to its attached choice, so the assignment fills
  // that object in place, and both must live as long as the picture can be painted.
  choice = {parameters->color,
            kPickMarkupColor,
            parameters->offersNoColor,
            parameters->offersOtherColors,
            {parameters->changed, parameters->clientData},
            [&button, &choice] {
              // Until the GTK widget is made, there is no accessible object to describe.
              if (button.gtkIfMade())
                atk_object_set_description(gtk_widget_get_accessible(button.gtk()), choice.name().c_str());
              button.redraw();
            }};
  button.setPicture(
      scaled(kSwatchWidthInDialog + kRoomForArrow), scaled(kSwatchSide),
      [&choice](cairo_t* cairo, int width, int height) {
        // Resolved at each painting, so that the ink follows the theme.
        const GdkColor ink = resolved(ThemeColor::Text);
        choice.paint(cairo, {0, (height - scaled(kSwatchSide)) / 2, width - scaled(kRoomForArrow), scaled(kSwatchSide)},
                     ink);
        // paint() has left its own source colour in cairo, so the ink is set again for the arrow.
        gdk_cairo_set_source_color(cairo, &ink);
        paintArrow(cairo, width - scaled(kRoomForArrow) / 3.0, height / 2);
      });
  replaceListener<ColorChoice>(button, WidgetEvent::Changed, &openPalette);
  return handleOf<HVColorPicker>(&button);
}

}  // namespace

void provideColorPickers() {
  using namespace HVColorSelectView;
  HostTable& table = *gHVColorSelectViewFTab;
  table.provide<create, [](HVView parent, HVColorPickerType type, uint32_t id) {
    ColorPicker& picker = makeView<ColorPicker>(parent, id);
    picker.setType(type);
    // Of the types, a fill alone starts with "No Color" in its palette; showTransparentButton can
    // change this later.
    picker.choice().offersNoColor = type == kPickFillColor;
    return viewOf(picker);
  }>();
  // mixed wins over a colour that is passed with it, and a null colour also shows as mixed.
  table.provide<setColor, [](HVView view, const PDColorValue* color, bool mixed) {
    show(choiceOf(view), mixed ? nullptr : color);
  }>();
  // Mixed has no value to give, so the caller gets an empty PDColorValue.
  table.provide<getColor,
                [](HVView view, PDColorValue* color) { tell(color, choiceOf(view).color.value_or(PDColorValue{})); }>();
  table.provide<setExecuteProc, [](HVView view, ExecuteProcedure* procedure, void* clientData) {
    choiceOf(view).execute = {procedure, clientData};
  }>();
  table.provide<showTransparentButton, [](HVView view, bool on) { choiceOf(view).offersNoColor = on; }>();
  table.provide<setTextAttributes, [](HVView view, const char* label, bool shown, int32_t) {
    widgetOf<ColorPicker>(view).setLabel(label ? label : "", shown);
  }>();

  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::newColorPicker, &newPickerInDialog>();
  interface.provide<HavrViewUserInterface::setColorOfPicker, [](HVColorPicker picker, const PDColorValue* color) {
    show(widgetOf<PictureButton>(picker).attached<ColorChoice>(), color);
  }>();
}

}  // namespace viewer
