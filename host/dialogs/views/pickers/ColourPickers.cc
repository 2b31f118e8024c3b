// The colour picker as a view of a toolbar, and on a picture button of a dialog.
#include "host/api/views/HVColourPicker.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/dialogs/views/pickers/ColourChoice.h"
#include "host/dialogs/views/pickers/FlatButton.h"
#include "host/widgets/Drawings.h"

namespace viewer {
namespace {

// Sizes before scaling. The picture in a dialog is 40 + 14 = 54 wide, with the swatch on the left
// and the arrow in the rest.
constexpr int kSwatchSide = 18, kSwatchWidthInDialog = 40, kRoomForArrow = 14;

class ColourPicker : public FlatButton {
 public:
  ColourPicker() {
    // Set in the constructor, as choose() calls it without a test; it makes the button take its
    // face anew after a choice.
    choice().showAgain = [this] { refreshFace(); };
  }

  const char* viewType() const override { return "HVColorSelect"; }
  ColourChoice& choice() { return attached<ColourChoice>(); }
  void press() override {
    if (canBePressed()) openList();
  }

  void setType(HVColorPickerType type) {
    choice().type = type;
    // The label starts hidden; setTextAttributes can replace it and show it.
    setLabel(type == kPickFillColor     ? "Fill Color"
             : type == kPickStrokeColor ? "Line Color"
             : type == kPickTextColor   ? "Text Color"
                                        : "Color",
             false);
  }

 private:
  Face face() override {
    // The name is worked out from the choice at each call, so the face needs no copy of the colour
    // that could grow stale.
    return {.sample = {scaled(kSwatchSide), scaled(kSwatchSide)}, .value = choice().name(), .hasList = true};
  }
  void paintSample(cairo_t* cairo, int width, int height, const GdkColor& ink) override {
    // The width gives both sides of the square, and the spare height is halved: (24 - 18) / 2 = 3
    // above it.
    choice().paint(cairo, {0, (height - width) / 2, width, width}, ink);
  }
  void openList() override { openPalette(*this); }
};

ColourChoice& choiceOf(HVView view) { return widgetOf<ColourPicker>(view).choice(); }

void show(ColourChoice& choice, const PDColorValue* colour) {
  choice.colour = colour ? std::optional(*colour) : std::nullopt;
  // showAgain is empty in a choice that no picker has set up yet, so it is tested first.
  if (choice.showAgain) choice.showAgain();
}

HVColourPicker newPickerInDialog(const HVColourPickerParameters* parameters) {
  PictureButton& button = widgetOf<PictureButton>(parameters->item);
  ColourChoice& choice = button.attached<ColourChoice>();
  // The values follow the order of the fields in ColourChoice, so a field added there in the
  // middle shifts them. The closures refer to this attached object, which the assignment fills in
  // place.
  choice = {parameters->colour,
            kPickMarkupColor,
            parameters->offersNoColour,
            parameters->offersOtherColours,
            {parameters->changed, parameters->clientData},
            [&button, &choice] {
              if (button.gtkIfMade())
                atk_object_set_description(gtk_widget_get_accessible(button.gtk()), choice.name().c_str());
              button.redraw();
            }};
  button.setPicture(
      scaled(kSwatchWidthInDialog + kRoomForArrow), scaled(kSwatchSide),
      [&choice](cairo_t* cairo, int width, int height) {
        const GdkColor ink = resolved(ThemeColour::Text);
        // The swatch keeps its height of 18 when the button is higher: at 30 and a scale of 1 it
        // starts at y = 6.
        choice.paint(cairo, {0, (height - scaled(kSwatchSide)) / 2, width - scaled(kRoomForArrow), scaled(kSwatchSide)},
                     ink);
        gdk_cairo_set_source_color(cairo, &ink);
        // The arrow stands a third of its room from the right edge, at about 49 of 54.
        paintArrow(cairo, width - scaled(kRoomForArrow) / 3.0, height / 2);
      });
  replaceListener<ColourChoice>(button, WidgetEvent::Changed, &openPalette);
  return handleOf<HVColourPicker>(&button);
}

}  // namespace

void provideColourPickers() {
  using namespace HVColorSelectView;
  HostTable& table = *gHVColorSelectViewFTab;
  table.provide<create, [](HVView parent, HVColorPickerType type, uint32_t id) {
    ColourPicker& picker = makeView<ColourPicker>(parent, id);
    picker.setType(type);
    picker.choice().offersNoColour = type == kPickFillColor;
    return viewOf(picker);
  }>();
  table.provide<setColor, [](HVView view, const PDColorValue* colour, bool mixed) {
    // Without a colour, or with mixed set, the choice is emptied, and name() then gives "Mixed".
    show(choiceOf(view), mixed ? nullptr : colour);
  }>();
  table.provide<getColor, [](HVView view, PDColorValue* colour) {
    tell(colour, choiceOf(view).colour.value_or(PDColorValue{}));
  }>();
  table.provide<setExecuteProc, [](HVView view, ExecuteProcedure* procedure, void* clientData) {
    // The procedure and its data are replaced together, so neither is left paired with an older
    // one.
    choiceOf(view).execute = {procedure, clientData};
  }>();
  // openPalette() reads this when it builds the menu, so a change shows at the next opening.
  table.provide<showTransparentButton, [](HVView view, bool on) { choiceOf(view).offersNoColour = on; }>();
  table.provide<setTextAttributes, [](HVView view, const char* label, bool shown, int32_t) {
    // A null label becomes an empty one.
    widgetOf<ColourPicker>(view).setLabel(label ? label : "", shown);
  }>();

  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::newColourPicker, &newPickerInDialog>();
  // Takes no flag for mixed, as a null colour says the same.
  interface.provide<HavrViewUserInterface::setColourOfPicker, [](HVColourPicker picker, const PDColorValue* colour) {
    show(widgetOf<PictureButton>(picker).attached<ColourChoice>(), colour);
  }>();
}

}  // namespace viewer
