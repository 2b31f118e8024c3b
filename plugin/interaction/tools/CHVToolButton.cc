/*
 * Builds a host button from the answers of a subclass's virtual functions and sends the host's
 * callbacks back to the object. init() calls initButton() to make the button and then places it in
 * a toolbar. The object's address is the client data of the callbacks, through which the host
 * later asks for its state, its drawing and its click. The colour is fetched at the first drawing,
 * cached as RGB, and renewed by updateColor().
 */
#include "plugin/interaction/tools/CHVToolButton.h"

#include <string>

#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/platform/unix/LocalizedStrings.h"
#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/viewer/IconBundles.h"

namespace {

constexpr int16_t kLabelAlwaysShown = 600;  // from this priority on

CHVToolButton& self(void* clientData) { return *static_cast<CHVToolButton*>(clientData); }
HVIconBundle iconNamed(const char* name) { return name ? miGetIconBundle6FromName(name) : nullptr; }

}  // namespace

CHVToolButton::~CHVToolButton() {
  if (button_) guarded([this] { HavrView::destroyButton(button_); });
}

HSAtom CHVToolButton::getToolButtonName(HSAtom type) {
  return Core::atomFromText((std::string("Marqel:Tool:") + Core::atomText(type)).c_str());
}

void CHVToolButton::init(const char* neighbour, bool before, HVToolbar toolbar, bool usual) {
  const HVToolButton beside =
      neighbour ? HavrView::toolbarButtonNamed(toolbar, Core::atomFromText(neighbour)) : nullptr;
  initButton();
  // If the host made no button, there is nothing to place, and the object lives on with a null
  // button_.
  if (!button_) return;
  if (usual)
    HavrView::addButton(toolbar, button_, before, beside);
  else
    HavrViewUserInterface::addOptionalButton(toolbar, button_, before, beside);
}

void CHVToolButton::initButton() {
  const HSAtom name = getToolButtonName(getType());
  const HVIconBundle icon = iconNamed(getIconName());
  button_ = isViewButton()
                ? HavrViewUserInterface::newViewButton(
                      name, [](HVView parent, void* button) { return self(button).createButtonView(parent); }, this)
                : HavrView::newButton(name, icon, 1, isSeparator());
  if (!button_) return;
  // newViewButton takes no icon, unlike newButton, so a view button gets its icon afterwards.
  if (isViewButton() && icon) HavrView::setButtonIcon(button_, icon);
  if (const HVIconBundle small = iconNamed(getSmallIconName()))
    HavrViewUserInterface::setButtonSmallIcon(button_, small);

  // `this` is a CHVToolButton pointer here, which is the type that the callbacks cast the client
  // data back to, even if a subclass has further bases.
  HavrView::setButtonExecute(button_, &doExecute, this);
  HavrView::setButtonEnabled(button_, &doComputeEnabled, this);
  HavrView::setButtonMarked(button_, &doComputeMarked, this);
  HavrView::setButtonVisible(button_, &doComputeVisible, this);
  if (needsCustomDraw())
    HavrViewUserInterface::setButtonDrawing(
        button_,
        [](HVCanvas canvas, int32_t, int32_t, int32_t left, int32_t top, int32_t state, void* button) {
          self(button).draw(canvas, left, top, state);
        },
        [](HVCanvas canvas, int32_t* width, int32_t* height, void* button) {
          self(button).measure(canvas, *width, *height);
        },
        this);

  setHelpText(mdGetString(getHelpID()).c_str());
  if (getShowLabelID() >= 0)
    HavrView::setButtonLabel(button_, CHSText(mdGetString(getShowLabelID())).get(), getLabelTextPriority());
  refresh();
}

void CHVToolButton::draw(HVCanvas canvas, int32_t left, int32_t top, int32_t state) {
  if (!colorWasAsked_) updateColor();
  HavrViewUserInterface::drawIcon(canvas, HavrView::buttonIcon(button_), state, left, top, color_ ? &*color_ : nullptr);
}

void CHVToolButton::measure(HVCanvas canvas, int32_t& width, int32_t& height) {
  HavrViewUserInterface::measureIcon(canvas, HavrView::buttonIcon(button_), &width, &height);
}

void CHVToolButton::updateColor() {
  // Set before the colour is fetched, so that the redraw requested below does not make draw() ask
  // again.
  colorWasAsked_ = true;
  std::optional<PDColorValue> color = getToolButtonColor();
  // Converted before the comparison, so that both sides are in RGB. The button is redrawn only if
  // the colour differs, appears or disappears; two missing colours count as equal.
  if (color) HFPDColorValueConvert(*color, kColorRGB);
  if (color && color_ ? HFPDColorValueEqual(*color, *color_) : !color && !color_) return;
  color_ = color;
  refresh();
}

void CHVToolButton::refresh() {
  // Without a button, as before init(), a change of colour is only remembered.
  if (button_) HavrViewUserInterface::redrawButton(button_);
}

void CHVToolButton::setPropertyButtonParams(CHVPropertyButtonView* view) {
  if (!view) return;
  view->SetExecProc([](HVView, void* button) { doExecute(button); }, this);
  view->SetComputeEnabledProc(&doComputeEnabled, this);
  // An empty label leaves the view's text as it is. The default priority of 300 lies below 600 and
  // passes false; a priority of 600 or more passes true.
  if (const std::string label = mdGetButtonString(getShowLabelID()); !label.empty())
    view->SetTextAttributes(label.c_str(), getLabelTextPriority() >= kLabelAlwaysShown, 1);
  view->SetHelpText(mdGetButtonString(getHelpID()).c_str());
  if (const HVIconBundle icon = iconNamed(getIconName())) view->SetIcon(icon);
}
