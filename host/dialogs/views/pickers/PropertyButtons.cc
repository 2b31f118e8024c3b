// The button of the properties toolbar: an icon or a label, with a procedure, a menu, or both.
#include "host/api/views/Pickers.h"
#include "host/dialogs/views/ViewWindows.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/dialogs/views/pickers/ChoiceMenu.h"
#include "host/dialogs/views/pickers/IconButton.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Labels.h"

namespace viewer {
namespace {

constexpr int kSplitMargin = 3;  // before the arrow

// A press opens the menu or runs `execute`; askAgain() brings the enabled state and the icon up to
// date from the plug-in's procedures. Both run foreign code that may remove the button, so they
// hold a shared pointer to it until they return.
class PropertyButton : public IconButton {
 public:
  const char* viewType() const override { return "HVPropertyButton"; }
  bool takesFocus() const override { return true; }

  void press() override {
    if (!canBePressed()) return;
    // With both a menu and a procedure, only a click on the arrow opens the menu. Without a
    // procedure the whole button does.
    if (menu_ && (!execute || isPointerOnArrow())) return openList();
    const auto alive = shared_from_this();
    send(WidgetEvent::Changed);
    // Whoever hears of the event may have removed the button; then its procedure is not to run.
    if (!isDying()) startedByPerson([&] { execute.call(viewOf(*this)); });
  }

  void askAgain() override {
    const auto alive = shared_from_this();
    // Without a condition the state is left as others have set it.
    if (enabled_) enable(enabled_.holds(true));
    // Works on a copy, since the procedure may set another one while it runs. If it raises,
    // setIcon() is not reached and the old icon stays.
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

  void setMenu(HVMenu menu) {
    // face() reports a list as soon as there is a menu, so the arrow has to appear or vanish now.
    menu_ = menu;
    refreshFace();
  }

  Callback<HVViewProcedure> execute;

 private:
  Face face() override {
    Face shown = IconButton::face();
    shown.hasList = bool(menu_);
    return shown;
  }

  void openList() override {
    ChoiceMenu& list = ChoiceMenu::of(*this);
    list.begin(newMenuWidget(menu_.get()));
    list.popUp(*this);
  }

  // Answers false for a press that does not come from letting go a mouse button, such as one from
  // the keyboard. The event's x counts from the button's left edge, but the allocations do not, so
  // the button's own is taken off: with the arrow at 130 and the button at 100, clicks from 130 -
  // 100 - 3 = 27 on belong to the arrow.
  bool isPointerOnArrow() {
    GdkEvent* const event = gtk_get_current_event();
    if (!event) return false;
    const bool isOnArrow = event->type == GDK_BUTTON_RELEASE &&
                           event->button.x >= arrow()->allocation.x - gtk()->allocation.x - kSplitMargin;
    // GTK hands out a copy of the event, which is ours to free.
    gdk_event_free(event);
    return isOnArrow;
  }

  Reference<HVMenuRec> menu_;
  Condition enabled_;
  Callback<HVPropertyButtonView::IconProcedure> icon_;
};

PropertyButton& buttonOf(HVView view) { return widgetOf<PropertyButton>(view); }

// A button without a label is known by its tool tip.
void setHelpText(HVView view, const char* text) {
  PropertyButton& button = buttonOf(view);
  const std::string help = text ? text : "";
  button.setToolTip(help);
  // A label that was set before stays the accessible name.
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
  table.provide<Button::setShouldMark, [](HVView view, bool on) { buttonOf(view).setDown(on); }>();

  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::setMenuItemDrawing,
                                     [](HVMenuItem item, HavrViewUserInterface::MenuItemDrawProcedure* draw,
                                        HavrViewUserInterface::MenuItemMeasureProcedure* measure, void* clientData) {
                                       if (!item) raise(kErrorBadParameter, "there is no such menu item");
                                       item->draw = {draw, clientData};
                                       item->measure = {measure, clientData};
                                     }>();
}

}  // namespace viewer
