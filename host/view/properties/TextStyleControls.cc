/*
 * Builds a row with a colour picker and five buttons, and keeps it in step with the text being
 * edited. A press or a picked colour becomes a function on RunStyle, which restyle() hands to the
 * active edit; show() then reads the style back and marks the buttons. show() also sets the
 * document that the callbacks act on, so it has to come first.
 */
#include "host/view/properties/TextStyleControls.h"

#include <algorithm>

#include "host/api/viewer/HostIcons.h"
#include "host/api/views/Pickers.h"
#include "host/text/EditSessions.h"
#include "host/widgets/Views.h"

namespace viewer {
namespace {

constexpr double kUsualSize = 12, kSmallest = 4, kLargest = 144;
// A button's id is its index in the table plus 2: Bold is entry 2 and has id 4. pressed()
// subtracts again to find the entry.
constexpr uint32_t kColor = 1, kFirstButton = 2;

struct Button {
  const char *icon, *label, *help;  // without an icon it shows its label
  // Null for a button that takes a step: it is not marked, and its `set` ignores `on`.
  bool (*isOn)(const RunStyle& style);
  void (*set)(RunStyle& style, bool on);
};

// A style without a size counts as 12, so a step down gives 11. At 4 a further step down changes
// nothing.
void resize(RunStyle& style, double step) {
  style.size = std::clamp(style.size.value_or(kUsualSize) + step, kSmallest, kLargest);
}

constexpr Button kButtons[] = {
    {nullptr, "A\u2212", "Smaller Text", nullptr, [](RunStyle& style, bool) { resize(style, -1); }},
    {nullptr, "A+", "Larger Text", nullptr, [](RunStyle& style, bool) { resize(style, 1); }},
    {"A_TextBold_Sm_N.png", nullptr, "Bold (Ctrl+B)",
     [](const RunStyle& style) { return style.weight.value_or(400) >= 600; },
     [](RunStyle& style, bool on) { style.weight = on ? 700 : 400; }},
    {"A_TextItalic_Sm_N.png", nullptr, "Italic (Ctrl+I)",
     [](const RunStyle& style) { return style.fontStyle.value_or("normal") != "normal"; },
     [](RunStyle& style, bool on) { style.fontStyle = on ? "italic" : "normal"; }},
    {"A_TextUnderline_Sm_N.png", nullptr, "Underline (Ctrl+U)",
     [](const RunStyle& style) { return style.underline.value_or(false); },
     [](RunStyle& style, bool on) { style.underline = on; }},
};

}  // namespace

void TextStyleControls::pressed(HVView view, void* controls) {
  auto& self = *static_cast<TextStyleControls*>(controls);
  const Button& button = kButtons[widgetOf(view).id - kFirstButton];
  // Decided once, from the style on show, not anew for each style that is changed: weight 500
  // counts as off and becomes 700, 600 counts as on and becomes 400.
  const bool on = button.isOn && self.shown_ && !button.isOn(*self.shown_);
  self.restyle([&](RunStyle& style) { button.set(style, on); });
}

void TextStyleControls::colored(const PDColorValue* color, void* controls) {
  static_cast<TextStyleControls*>(controls)->restyle([&](RunStyle& style) { style.color = *color; });
}

void TextStyleControls::restyle(const std::function<void(RunStyle&)>& change) {
  // The edit may be over by now; then nothing is changed and show() hides the row.
  if (EditSession* const edit = activeEdit(document_)) edit->restyleSelection(change);
  show(document_);
}

TextStyleControls::TextStyleControls(Widget& bar) : row_(&Widget::make<Box>(&bar, Box::kRow)) {
  const HVView row = viewOf(*row_);
  HVColorSelectView::setExecuteProc(HVColorSelectView::create(row, kPickTextColor, kColor), &colored, this);
  for (const Button& button : kButtons) {
    const HVView view = HVPropertyButtonView::create(row, kFirstButton + uint32_t(&button - kButtons));
    if (button.icon)
      HVPropertyButtonView::setIcon(view, HavrViewUserInterface::iconNamed(button.icon));
    else
      HVPropertyButtonView::setTextAttributes(view, button.label, true, 0);
    HVPropertyButtonView::setHelpText(view, button.help);
    HVPropertyButtonView::setExecuteProc(view, &pressed, this);
  }
  row_->show(false);
}

std::string TextStyleControls::show(HVDoc document) {
  document_ = document;
  const EditSession* const edit = document ? activeEdit(document) : nullptr;
  row_->show(edit);
  if (!edit) {
    shown_.reset();
    return "";
  }
  const RunStyle style = edit->selectedStyle();
  // An empty `shown_` equals no style, so the controls are set afresh after they were hidden.
  if (shown_ == style) return edit->title();
  shown_ = style;
  HVColorSelectView::setColor(viewOf(*row_->withId(kColor)), style.color ? &*style.color : nullptr, !style.color);
  for (const Button& button : kButtons)
    if (button.isOn)
      HVPropertyButtonView::setShouldMark(viewOf(*row_->withId(kFirstButton + uint32_t(&button - kButtons))),
                                          button.isOn(style));
  return edit->title();
}

}  // namespace viewer
