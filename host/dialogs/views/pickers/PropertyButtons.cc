// The button of the properties toolbar: an icon or a label, with a procedure, a menu, or both.
#include "host/api/views/Pickers.h"
#include "host/dialogs/views/ViewWindows.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/dialogs/views/pickers/ChoiceMenu.h"
#include "host/dialogs/views/pickers/IconButton.h"
#include "host/view/menus/Labels.h"
#include "host/view/menus/MenuWidgets.h"

namespace viewer {
namespace {

constexpr int kSplitMargin = 3;  // before the arrow

class PropertyButton : public IconButton {
 public:
  const char* viewType() const override { return "HVPropertyButton"; }
  bool takesFocus() const override { return !isSeparator_; }

  void press() override {
    if (!canBePressed() || isSeparator_) return;
    if (menu_ && (!execute || isPointerOnArrow())) return openList();
    const auto alive = shared_from_this();
    send(WidgetEvent::Changed);
    if (!isDying()) execute.run(viewOf(*this));
  }

  void askAgain() override {
    const auto alive = shared_from_this();
    if (enabled_) enable(enabled_.holds(true));
    if (const auto compute = icon_) shielded([&] { setIcon(compute.procedure(compute.clientData)); });
  }

  void setEnabledProcedure(Condition enabled) {
    enabled_ = enabled;
    followInterface(*this);
  }
  void setIconProcedure(Callback<HVPropertyButtonView::IconProcedure> icon) {
    icon_ = icon;
    followInterface(*this);
  }

  HVMenu menu() const { return menu_.get(); }
  void setMenu(HVMenu menu) {
    menu_ = menu;
    refreshFace();
  }

  bool isSeparator() const { return isSeparator_; }
  void makeSeparator(bool on) {
    isSeparator_ = on;
    refreshFace();
  }

  bool isSplit() const { return menu_ && execute; }
  HVRect splitPart() {
    if (!isSplit() || !gtkIfMade()) return {};
    const GtkAllocation& place = gtk()->allocation;
    return {arrow()->allocation.x - place.x - kSplitMargin, 0, place.width, place.height};
  }

  void setCompanion(Widget* companion) {
    companion_ = companion;
    greyCompanion(GTK_STATE_NORMAL);
  }

  Callback<HVViewProcedure> execute;

 private:
  GtkWidget* build() override {
    GtkWidget* const button = IconButton::build();
    listen<&PropertyButton::greyCompanion>(button, "state-changed");
    listen<&PropertyButton::drawSeparator>(button, "expose-event");
    return button;
  }

  void update() override {
    IconButton::update();
    gtk_widget_set_can_focus(gtk(), takesFocus());
  }

  Face face() override {
    Face shown = IconButton::face();
    shown.hasList = bool(menu_);
    return isSeparator_ ? Face{} : shown;
  }

  void openList() override {
    ChoiceMenu& list = ChoiceMenu::of(*this);
    list.begin(newMenuWidget(menu_.get()));
    list.popUp(*this);
  }

  bool isPointerOnArrow() {
    GdkEvent* const event = gtk_get_current_event();
    if (!event) return false;
    const bool isOnArrow = event->type == GDK_BUTTON_RELEASE && event->button.x >= splitPart().left;
    gdk_event_free(event);
    return isOnArrow;
  }

  void greyCompanion(GtkStateType) {
    if (companion_) companion_->enable(isEnabled());
  }

  gboolean drawSeparator(GdkEventExpose* event) {
    if (!isSeparator_) return FALSE;
    const GtkAllocation& place = gtk()->allocation;
    gtk_paint_vline(gtk()->style, event->window, GTK_STATE_NORMAL, &event->area, gtk(), "toolbar",
                    place.y + place.height / 5, place.y + place.height * 4 / 5, place.x + place.width / 2);
    return TRUE;
  }

  Reference<HVMenuRec> menu_;
  Condition enabled_;
  Callback<HVPropertyButtonView::IconProcedure> icon_;
  WidgetPtr<> companion_;
  bool isSeparator_ = false;
};

PropertyButton& buttonOf(HVView view) { return widgetOf<PropertyButton>(view); }

// A button without a label is known by its tool tip.
void setHelpText(HVView view, const char* text) {
  PropertyButton& button = buttonOf(view);
  const std::string help = text ? text : "";
  button.setToolTip(help);
  if (button.accessibleName().empty()) button.setAccessibleName(help);
}

}  // namespace

void providePropertyButtons() {
  namespace Button = HVPropertyButtonView;
  HostTable& table = *gHVPropertyButtonViewFTab;
  table.provide<Button::create, [](HVView parent, uint32_t id) { return newView<PropertyButton>(parent, id); }>();
  table.provide<Button::setLabel, [](HVView view, HSText text, bool shown, int32_t) {
    buttonOf(view).setLabel(withoutMnemonic(utf8Of(text)), shown);
  }>();
  table.provide<Button::setTextAttributes, [](HVView view, const char* label, bool shown, int32_t) {
    buttonOf(view).setLabel(withoutMnemonic(label ? label : ""), shown);
  }>();
  table.provide<Button::setHelpText, &setHelpText>();
  table.provide<Button::setIcon, [](HVView view, HVIconBundle icon) { buttonOf(view).setIcon(icon); }>();
  table.provide<Button::setExecuteProc, [](HVView view, HVViewProcedure* procedure, void* clientData) {
    buttonOf(view).execute = {procedure, clientData};
  }>();
  table.provide<Button::setComputeEnabledProc,
                [](HVView view, HavrView::ConditionProcedure* procedure, void* clientData) {
                  buttonOf(view).setEnabledProcedure({{procedure, clientData}});
                }>();
  table.provide<Button::setComputeIconProc, [](HVView view, Button::IconProcedure* procedure, void* clientData) {
    buttonOf(view).setIconProcedure({procedure, clientData});
  }>();
  table.provide<Button::setMenu, [](HVView view, HVMenu menu) { buttonOf(view).setMenu(menu); }>();
  table.provide<Button::getMenu, [](HVView view) { return buttonOf(view).menu(); }>();
  table.provide<Button::acquireMenu, [](HVView view) { return Reference(buttonOf(view).menu()).handOver(); }>();
  table.provide<Button::getShouldEnable, [](HVView view) { return buttonOf(view).isSetEnabled(); }>();
  table.provide<Button::setShouldMark, [](HVView view, bool on) { buttonOf(view).setDown(on); }>();
  table.provide<Button::getShouldMark, [](HVView view) { return buttonOf(view).isDown(); }>();
  table.provide<Button::makeSeparator, [](HVView view, bool on, int32_t) { buttonOf(view).makeSeparator(on); }>();
  table.provide<Button::isSeparator, [](HVView view) { return buttonOf(view).isSeparator(); }>();
  table.provide<Button::shouldSplit, [](HVView view) { return buttonOf(view).isSplit(); }>();
  table.provide<Button::getSplitRect, [](HVView view) { return buttonOf(view).splitPart(); }>();
  table.provide<Button::setCompanionView,
                [](HVView view, HVView companion) { buttonOf(view).setCompanion(findWidget(companion)); }>();
  table.provide<Button::getPropertyWindow, [](HVView view) {
    Window* const window = buttonOf(view).ancestor<Window>();
    return window ? handleOfWindow(*window) : nullptr;
  }>();

  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::setMenuItemDrawing,
                                     [](HVMenuItem item, HavrViewUserInterface::MenuItemDrawProcedure* draw,
                                        HavrViewUserInterface::MenuItemMeasureProcedure* measure, void* clientData) {
                                       if (!item) raise(kErrorBadParameter, "there is no such menu item");
                                       item->draw = {draw, clientData};
                                       item->measure = {measure, clientData};
                                     }>();
}

}  // namespace viewer
