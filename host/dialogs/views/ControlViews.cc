// Push buttons, check boxes, radio buttons, sliders, pop-up buttons and combo boxes as views.
#include "host/api/views/Controls.h"
#include "host/api/views/StaticViews.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Views.h"
#include "host/widgets/Window.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/Ranges.h"
#include "host/widgets/controls/TextField.h"

namespace viewer {
namespace {

// No definition follows it in this file; it serves just as the tag under which replaceListener
// finds a procedure set earlier.
struct Execute;  // names the listener of a control's one procedure

// In a toolbar a click leaves the keyboard where it is.
template <class Class>
HVView newControl(HVView parent, uint32_t id) {
  Class& control = makeView<Class>(parent, id);
  // The choice is made here, at creation. A control without a parent has no window above it to
  // find, so the missing parent is tested separately and such a control takes the focus on a click
  // too.
  control.setFocusOnClick(control.template ancestor<Window>() || !parent);
  return viewOf(control);
}

void providePushButtons(HostTable& table) {
  using Procedure = ViewProcedure<WidgetEvent::Changed>;
  table.provide<HVPlatformPushButtonView::create, &newControl<Button>>();
  table.provide<HVPlatformPushButtonView::setText, &setViewText>();
  table.provide<HVPlatformPushButtonView::getText, &getViewText>();
  // The procedure and its data arrive through two separate calls here, whereas the other controls
  // in this file take both at once. ViewProcedure therefore provides a setter for each half.
  table.provide<HVPlatformPushButtonView::setExecuteProc, &Procedure::setProcedure>();
  table.provide<HVPlatformPushButtonView::setExecuteData, &Procedure::setData>();
}

// --- Check boxes and radio buttons

HVCheckBoxState stateOf(HVView view) { return widgetOf<CheckBox>(view).isOn() ? kChecked : kUnchecked; }
// Any value other than kChecked turns the box off.
void setState(HVView view, HVCheckBoxState state) { widgetOf<CheckBox>(view).setOn(state == kChecked); }

// Serves check boxes and radio buttons alike, since both are reached as CheckBox widgets. The
// listener captures the handle and the pointers by value and reads the state when the change
// happens, so the procedure gets the new state. A null procedure leaves a listener that does
// nothing.
void setBoxProcedure(HVView view, HVCheckBoxProcedure* procedure, void* clientData) {
  replaceListener<Execute>(widgetOf<CheckBox>(view), WidgetEvent::Changed, [=](Widget&) {
    if (procedure) procedure(clientData, stateOf(view));
  });
}

void provideBoxes(HostTable& boxes, HostTable& radios) {
  boxes.provide<HVCheckBoxView::create, &newControl<CheckBox>>();
  boxes.provide<HVCheckBoxView::setText, &setViewText>();
  boxes.provide<HVCheckBoxView::getText, &getViewText>();
  boxes.provide<HVCheckBoxView::setHelpText,
                [](HVView view, const char* text) { widgetOf(view).setToolTip(text ? text : ""); }>();
  boxes.provide<HVCheckBoxView::setState, &setState>();
  boxes.provide<HVCheckBoxView::getState, &stateOf>();
  boxes.provide<HVCheckBoxView::setExecuteProc, &setBoxProcedure>();
  radios.provide<HVRadioButtonView::setText, &setViewText>();
  radios.provide<HVRadioButtonView::getText, &getViewText>();
  radios.provide<HVRadioButtonView::setState, &setState>();
  radios.provide<HVRadioButtonView::getState, &stateOf>();
  radios.provide<HVRadioButtonView::setExecuteProc, &setBoxProcedure>();
}

// --- Sliders and progress bars

void setPosition(HVView view, int16_t position) { widgetOf<RangeControl>(view).setValue(position); }

// The limits go first so that the position is set against the new ones. If the range was 0 to 10
// and the call brings 0, 100 and 50, setting the position first would offer 50 to a control that
// still ends at 10.
void setRange(HVView view, int16_t minimum, int16_t maximum, int16_t position) {
  widgetOf<RangeControl>(view).setRange(minimum, maximum);
  setPosition(view, position);
}

void getRange(HVView view, int16_t* minimum, int16_t* maximum, int16_t* position) {
  const RangeControl& range = widgetOf<RangeControl>(view);
  // The control's numbers are narrowed to the 16 bits of the answer. They fit as long as the range
  // was set through setRange, whose arguments have 16 bits as well.
  tell(minimum, int16_t(range.minimum()));
  tell(maximum, int16_t(range.maximum()));
  tell(position, int16_t(range.value()));
}

void provideRanges(HostTable& sliders, HostTable& bars) {
  sliders.provide<HVSliderView::setProperties, &setRange>();
  sliders.provide<HVSliderView::getProperties, &getRange>();
  bars.provide<HVProgressBarView::create, [](HVView parent) { return newView<ProgressBar>(parent, 0); }>();
  bars.provide<HVProgressBarView::setProperties, &setRange>();
}

// --- Pop-up buttons and combo boxes

EntryList& entriesOf(HVView view) {
  // Raises an error for a view that has no list, such as a handle of another kind of control. The
  // return below relies on raise not coming back, because it dereferences the pointer.
  EntryList* const entries = widgetOf(view).entries();
  if (!entries) raise(kErrorBadParameter, "this view has no list");
  return *entries;
}

void appendItem(HVView view, HSText text) { entriesOf(view).insert(utf8Of(text)); }
void clearList(HVView view) { entriesOf(view).clear(); }

void getItemText(HVView view, int32_t index, HSText text) {
  // An index without an entry gives an empty text instead of an error. The pop-up button's
  // getTextOfSelection depends on this when nothing is selected: selectionOf answers -1, and that
  // goes in here as the index.
  const Entry* const entry = entriesOf(view).at(index);
  setText(text, entry ? entry->text() : "");
}

int16_t selectionOf(HVView view) {
  const Entry* const entry = entriesOf(view).firstSelected();
  return int16_t(entry ? entry->index() : -1);
}

// Bounce is a tag of its own, so this listener stands beside the one under Execute and neither
// replaces the other. Switching the bounce off puts an empty listener in its place.
void setFocusBounce(HVView view, bool on) {
  struct Bounce;
  replaceListener<Bounce>(widgetOf<PopupList>(view), WidgetEvent::Changed, on ? [](Widget& list) {
    // A change can also come while the focus is elsewhere; the keyboard is given away just when
    // this list holds it.
    if (list.hasFocus()) giveKeyboardToDocument();
  } : Widget::Listener());
}

void providePopupButtons(HostTable& table) {
  namespace Popup = HVPopupButtonView;
  table.provide<Popup::create, &newControl<PopupList>>();
  table.provide<Popup::findById, [](HVView parent, uint32_t id) {
    // The lookup by id goes through the base view and can meet any kind of view, so its result is
    // narrowed to a PopupList before it becomes a handle.
    return handleOf<HVView>(findWidget<PopupList>(HVBaseView::findViewById(parent, id)));
  }>();
  table.provide<Popup::clearList, &clearList>();
  table.provide<Popup::appendItem, &appendItem>();
  // A separator is an ordinary entry without text that is marked afterwards, so it has its place
  // among the indices of the list.
  table.provide<Popup::appendSeparator, [](HVView view) { entriesOf(view).insert({}).setSeparator(true); }>();
  table.provide<Popup::deleteItem, [](HVView view, int16_t index) { entriesOf(view).remove(index); }>();
  // The count is capped before it is narrowed: 40000 entries are answered as 32767, where a bare
  // cast would give -25536.
  table.provide<Popup::getItemCount,
                [](HVView view) { return int16_t(std::min(entriesOf(view).count(), INT16_MAX)); }>();
  table.provide<Popup::getItemData, [](HVView view, int16_t index) {
    // A null answer means either that there is no such entry or that its data is null.
    const Entry* const entry = entriesOf(view).at(index);
    return entry ? entry->data : nullptr;
  }>();
  table.provide<Popup::setItemData, [](HVView view, int16_t index, void* data) {
    // An index without an entry is passed over without an error.
    if (Entry* const entry = entriesOf(view).at(index)) entry->data = data;
  }>();
  table.provide<Popup::setSelection,
                [](HVView view, int16_t index) { entriesOf(view).selectOnly(entriesOf(view).at(index)); }>();
  table.provide<Popup::getSelection, &selectionOf>();
  table.provide<Popup::getTextOfSelection,
                [](HVView view, HSText text) { getItemText(view, selectionOf(view), text); }>();
  table.provide<Popup::setExecuteProc, [](HVView view, Popup::ExecuteProcedure* procedure, void* clientData) {
    replaceListener<Execute>(widgetOf<PopupList>(view), WidgetEvent::Changed, [=](Widget&) {
      if (procedure) procedure(clientData, selectionOf(view));
    });
  }>();
  table.provide<Popup::setDoFocusBounce, &setFocusBounce>();
}

void provideComboBoxes(HostTable& table) {
  namespace Combo = HVComboBoxView;
  // A combo box is a text field with a list attached, so the functions for text and those for
  // lists both work on the same handle.
  table.provide<Combo::create, [](HVView parent) { return newView<TextField>(parent, 0, TextField::Kind::Combo); }>();
  table.provide<Combo::appendItem, &appendItem>();
  table.provide<Combo::clearList, &clearList>();
  table.provide<Combo::getItemCount, [](HVView view) { return entriesOf(view).count(); }>();
  table.provide<Combo::setSelection, [](HVView view, int32_t index) {
    // Selecting means copying the entry's text into the field; no entry is marked as selected. An
    // index without an entry empties the field.
    const Entry* const entry = entriesOf(view).at(index);
    widgetOf<TextField>(view).setText(entry ? entry->text() : "");
  }>();
  table.provide<Combo::setText, &setViewText>();
  table.provide<Combo::getText, &getViewText>();
  table.provide<Combo::setExecuteProc, [](HVView view, Combo::ExecuteProcedure* procedure, void* clientData) {
    replaceListener<Execute>(widgetOf<TextField>(view), WidgetEvent::Changed, [=](Widget& field) {
      // The temporary OwnedText lasts until the end of this statement, so the procedure can use
      // the text during the call but must copy what it wants to keep.
      if (procedure) procedure(clientData, OwnedText(newText(field.text())).get());
    });
  }>();
  table.provide<Combo::setExecutePolicy, [](HVView, int32_t policy) {
    // The policy is not stored: 1 is accepted without effect, and any other value raises an error.
    if (policy != 1) raise(kErrorBadParameter, "there is no such policy");
  }>();
}

}  // namespace

// The table pointers are dereferenced right here, so the tables must exist before this is called.
void provideControlViews() {
  providePushButtons(*gHVPlatformPushButtonViewFTab);
  provideBoxes(*gHVCheckBoxViewFTab, *gHVRadioButtonViewFTab);
  provideRanges(*gHVSliderViewFTab, *gHVProgressBarViewFTab);
  providePopupButtons(*gHVPopupButtonViewFTab);
  provideComboBoxes(*gHVComboBoxViewFTab);
}

}  // namespace viewer
