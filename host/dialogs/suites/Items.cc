/*
 * Fills the "TDM Item Suite" table with the operations that plug-ins call on dialog items, each
 * item being a widget reached through its handle. An operation turns the handle into its widget
 * with widgetOf and, where it suits only one class, goes through with, which leaves other widgets
 * alone. kTypes links type names and widget classes in both directions: getType searches it by
 * widget, create by name. User data and the track, notify and destroy procedures are kept per item
 * by ItemProcedures, while a draw procedure goes to the widget itself.
 */
#include "host/dialogs/suites/Items.h"

#include <cmath>

#include "host/api/dialogs/TDMItemSuite.h"
#include "host/core/FixedNumbers.h"
#include "host/dialogs/suites/Drawers.h"
#include "host/dialogs/suites/PluginResources.h"
#include "host/dialogs/suites/Suites.h"
#include "host/widgets/DialogItems.h"
#include "host/widgets/HandleTable.h"
#include "host/widgets/Screen.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/PictureArea.h"
#include "host/widgets/controls/Ranges.h"
#include "host/widgets/controls/TextField.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

using ItemProcedures = Procedures<TDMItem>;

// Holds for subclasses of Class too, so in kTypes a derived class has to stand before its base.
template <class Class>
bool is(Widget& widget) {
  return dynamic_cast<Class*>(&widget) != nullptr;
}
// ReadOnly is -1 for either state, 0 for editable and 1 for read-only. The default lets a later
// row catch what is left: a read-only Line field fails the row with false and fits the next one.
template <TextField::Kind Kind, int ReadOnly = -1>
bool isField(Widget& widget) {
  const auto* field = dynamic_cast<TextField*>(&widget);
  return field && field->kind() == Kind && (ReadOnly < 0 || field->isReadOnly() == bool(ReadOnly));
}
// The class is tested first, so ListForm is asked only of list boxes.
template <ListForm::Kind Kind>
bool isList(Widget& widget) {
  return is<ListBox>(widget) && widget.attached<ListForm>().kind == Kind;
}

// The first that fits is the type of a widget.
constexpr struct ItemType {
  // create compares the whole name, including case and spaces. getType hands out this pointer
  // itself, which stays valid because it points to a literal.
  const char* name;
  // Only getType uses this test, from the top row down, so special cases have to precede general
  // ones.
  bool (*fits)(Widget&);
  const char* element;  // of the layout language, for a new one
} kTypes[] = {
    {"TDM Text Static Type", &is<Label>, "static_text()"},
    {"TDM Text Edit Type", &isField<TextField::Kind::Line, false>, "edit_text()"},
    {"TDM Text Edit Read-only Type", &isField<TextField::Kind::Line>, "edit_text(readonly: true)"},
    {"TDM Text Edit Multi Line Type", &isField<TextField::Kind::Lines, false>, "edit_text(multiline: true)"},
    {"TDM Text Edit Multi Line Read-only Type", &isField<TextField::Kind::Lines>,
     "edit_text(multiline: true, readonly: true)"},
    {"TDM Password Text Edit Type", &isField<TextField::Kind::Password>, "edit_text(password: true)"},
    {"TDM Spin Edit Type", &isField<TextField::Kind::Spin>, "edit_text(SpinEdit: true)"},
    {"TDM Spin Edit Popup Type",
     [](Widget& widget) {
       // This row has to stay above the plain Combo row, which would fit such a field as well.
       return isField<TextField::Kind::Combo>(widget) && widget.attached<ListForm>().kind == ListForm::Proposals;
     },
     "edit_text(PopupEdit: true, SpinEdit: true)"},
    {"TDM Text Edit Popup Type", &isField<TextField::Kind::Combo>, "combo_box()"},
    {"TDM Picture Static Type", &is<PictureArea>, "picture()"},
    {"TDM User Type", &is<PictureArea>, "picture()"},
    {"TDM Text Radio Button Type", &is<RadioButton>, "radio()"},
    {"TDM Text Check Box Type", &is<CheckBox>, "check_box()"},
    {"TDM Picture Push Button Type", &is<PictureButton>, "picture_button()"},
    {"TDM Text Push Button Type", &is<Button>, "button()"},
    {"TDM Popup List Type", &is<PopupList>, "popup()"},
    {"TDM List Box Type", &isList<ListForm::Flat>, "list_box()"},
    {"TDM Hierarchy List Box Type", &isList<ListForm::Hierarchy>, "hier_list_box()"},
    {"TDM Multi Column List View Type", &isList<ListForm::Columns>, "multi_column_list()"},
    {"TDM Slider Type", &is<Slider>, "slider()"},
    {"TDM Progress Bar Type", &is<ProgressBar>, "progress_bar()"},
    {"TDM Frame Type", &is<Cluster>, "cluster()"},
    {"TDM Item Group Type", [](Widget&) { return true; }, "view()"},
};

// The search cannot run off the end, as the last row fits every widget. Without that row the
// result would need a check before its name is read.
const char* getType(TDMItem item) {
  return std::ranges::find_if(kTypes, [&](const ItemType& type) { return type.fits(widgetOf(item)); })->name;
}

// Builds the item from a layout of one element: "TDM Slider Type" gives the text "dialog()
// {slider()}", whose first child is moved into the window. An unknown type name answers an empty
// handle, and so does an init procedure that returns anything but 0.
TDMItem create(TDMDialog dialog, int32_t id, const char* typeName, const HVRect* bounds,
               TDMItemSuite::InitProcedure* init, void* userData, int32_t) {
  const auto type = std::ranges::find(kTypes, std::string_view(typeName), &ItemType::name);
  if (type == std::end(kTypes)) return {};
  Window& window = widgetOf<Window>(dialog);
  Box& built = buildContents(parseLayout(std::string("dialog() {") + type->element + "}"), nullptr);
  Widget& item = *built.children().front();
  item.id = uint32_t(id);
  // Marked before the move, so the item already carries this when it joins the window. Its
  // position comes from bounds below.
  item.place().isIgnored = true;
  item.moveTo(&window);
  // The temporary box may go only now: before the move it still had the item as its child.
  built.destroy();
  item.setFrame(*bounds);
  // Stored before init runs, so that init can already read it through getUserData.
  ItemProcedures::of(item).userData = userData;
  const auto handle = handleOf<TDMItem>(&item);
  if (!init || init(handle) == 0) return handle;
  // Init may itself have destroyed the item, so the reference from above is not used again and the
  // handle is looked up afresh.
  if (Widget* failed = findWidget(handle)) failed->destroy();
  return {};
}

// Does the work for an item of that class, and nothing for another.
template <class Class>
void with(TDMItem item, auto work) {
  // The pointer form of dynamic_cast gives null for another class, where the reference form would
  // throw.
  if (auto* widget = dynamic_cast<Class*>(&widgetOf(item))) work(*widget);
}

// Answers a handle only if the list is of the kind asked for. A hierarchical list box asked for a
// TDMList compares true with false and gets an empty handle, as does a widget without entries.
template <class List>
List listOf(TDMItem item) {
  Widget& widget = widgetOf(item);
  const bool fits = widget.entries() && isList<ListForm::Hierarchy>(widget) == std::same_as<List, TDMHierarchyList>;
  return fits ? handleCast<List>(widget.entries()->handle()) : List{};
}

// Labels that describe the item are switched together with it. If the state is already right,
// neither is touched.
void enableItem(TDMItem handle, bool on) {
  Widget& item = widgetOf(handle);
  if (item.isSetEnabled() == on) return;
  // Keeps the item in memory until the search is done, even if enabling it leads to its removal.
  const auto alive = item.shared_from_this();
  item.enable(on);
  // The callback answers false throughout, since true would end the search and several labels may
  // describe the same item.
  item.root().search([&](Widget& widget) {
    if (auto* label = dynamic_cast<Label*>(&widget); label && label->described() == &item) label->enable(on);
    return false;
  });
}

// The height goes to the label's place as a minimum, not as a fixed size. Other items are left as
// they are.
void fitToText(TDMItem item, int32_t leastHeight) {
  with<Label>(item, [&](Label& label) {
    label.setLines(0);
    label.place().minHeight = leastHeight;
  });
}

// Sets the text of an item. A label that describes a field keeps its access key.
void setText(TDMItem handle, const char16_t* text) {
  Widget& item = widgetOf(handle);
  auto* label = dynamic_cast<Label*>(&item);
  label && label->described() ? label->setCaption(fromUnits(text)) : item.setText(fromUnits(text));
}

// Items that are neither check boxes nor picture buttons keep the initial value and answer false.
bool getBoolean(TDMItem item) {
  bool on = false;
  with<CheckBox>(item, [&](CheckBox& box) { on = box.isOn(); });
  with<PictureButton>(item, [&](PictureButton& button) { on = button.isDown(); });
  return on;
}

void setBoolean(TDMItem item, bool on) {
  with<CheckBox>(item, [&](CheckBox& box) { box.setOn(on); });
  with<PictureButton>(item, [&](PictureButton& button) { button.setDown(on); });
}

// An item without a number answers 0, which a caller cannot tell from a real 0.
double getNumber(TDMItem item) {
  double number = 0;
  with<RangeControl>(item, [&](RangeControl& control) { number = control.value(); });
  with<TextField>(item, [&](TextField& field) { number = field.number(); });
  return number;
}

void setNumber(TDMItem item, double number) {
  with<RangeControl>(item, [&](RangeControl& control) { control.setValue(number); });
  with<TextField>(item, [&](TextField& field) { field.setNumber(number); });
}

// A range control takes both ends at once, so its present maximum is passed along. For a text
// field only the format changes here; the text it shows is not rewritten.
void setMinimum(TDMItem item, double minimum) {
  with<RangeControl>(item, [&](RangeControl& control) { control.setRange(minimum, control.maximum()); });
  with<TextField>(item, [&](TextField& field) { field.format().minimum = minimum; });
}

// As in setMinimum, the other end is read from the control and passed along unchanged.
void setMaximum(TDMItem item, double maximum) {
  with<RangeControl>(item, [&](RangeControl& control) { control.setRange(control.minimum(), maximum); });
  with<TextField>(item, [&](TextField& field) { field.format().maximum = maximum; });
}

void setStep(TDMItem item, float step) {
  // The negated form turns away NaN together with zero and negative steps; a test for step <= 0
  // would let NaN through.
  if (!(step > 0)) return;
  with<RangeControl>(item, [&](RangeControl& control) { control.setStep(step); });
  with<TextField>(item, [&](TextField& field) { field.format().step = step; });
}

void setUnits(TDMItem item, TDMUnits units) {
  with<TextField>(item, [&](TextField& field) {
    field.format().unit = units == kTDMPointUnits ? " pt" : units == kTDMPercentUnits ? "%" : "";
    // Writing the number back makes the shown text take on the new unit. An empty field is
    // skipped, or it would suddenly show a number.
    if (!field.text().empty()) field.setNumber(field.number());
  });
}

void setDigitsOnly(TDMItem item, bool on) {
  with<TextField>(item, [&](TextField& field) {
    field.format().takesOnlyDigits = on;
    // Switching the mode off again does not bring earlier decimals back; they stay at 0.
    if (on) field.format().decimals = 0;
  });
}

void setFont(TDMItem item, int32_t font) {
  // The number is remembered for every kind of item, so getFont can answer it even where no font
  // is applied below.
  widgetOf(item).attached<FontNumber>().number = font;
  with<Label>(item, [&](Label& label) { label.setFont(fontOfNumber(font)); });
}

void setPictureByName(TDMItem item, const char* name) {
  with<PictureArea>(item, [&](PictureArea& area) {
    // The picture comes with a reference that belongs to this function and is dropped once the
    // area has been given it. An unknown name hands null to the area, and g_object_unref must not
    // be called with that.
    GdkPixbuf* picture = newNamedPicture(name);
    area.setImage(picture);
    if (picture) g_object_unref(picture);
  });
}

// Enters what concerns the item as such: its creation, type, procedures, state and bounds.
// provideValues enters what it contains.
void provideStructure(HostTable& table) {
  namespace Item = TDMItemSuite;
  table.provide<Item::create, &create>();
  table.provide<Item::destroyItem, [](TDMItem item) { widgetOf(item).destroy(); }>();
  table.provide<Item::getId, [](TDMItem item) { return int32_t(widgetOf(item).id); }>();
  table.provide<Item::getType, &getType>();
  table.provide<Item::getDialog, [](TDMItem item) { return handleOf<TDMDialog>(widgetOf(item).ancestor<Window>()); }>();
  table.provide<Item::getList, &listOf<TDMList>>();
  table.provide<Item::getHierarchyList, &listOf<TDMHierarchyList>>();

  table.provide<Item::setDrawProc, &setDrawProcedure<TDMItem>>();
  table.provide<Item::setTrackProc, [](TDMItem item, auto procedure) { ItemProcedures::of(item).track = procedure; }>();
  table.provide<Item::setNotifyProc,
                [](TDMItem item, auto procedure) { ItemProcedures::of(item).notify = procedure; }>();
  table.provide<Item::setDestroyProc, &ItemProcedures::setDestroy>();
  table.provide<Item::setUserData, [](TDMItem item, void* data) { ItemProcedures::of(item).userData = data; }>();
  table.provide<Item::getUserData, [](TDMItem item) { return ItemProcedures::of(item).userData; }>();
  // Neither argument is needed, because drawAsUsual acts on the draw procedure that is running. A
  // call from elsewhere has no such procedure to refer to.
  table.provide<Item::defaultDraw, [](TDMItem, TDMDrawer) { drawAsUsual(); }>();
  table.provide<Item::defaultTrack, [](TDMItem, TDMTracker) { return false; }>();
  table.provide<Item::defaultNotify,
                [](TDMItem item, TDMNotifier notifier) { passToHolder(widgetOf(item), notifier); }>();

  table.provide<Item::enableItem, &enableItem>();
  table.provide<Item::showItem, [](TDMItem item, bool on) { widgetOf(item).show(on); }>();
  table.provide<Item::redrawItem, [](TDMItem item) { widgetOf(item).redraw(); }>();
  // These are coordinates of the root, the same that setBounds takes, so a plug-in can read
  // bounds, change them and give them back.
  table.provide<Item::getBounds, [](TDMItem item, HVRect* bounds) { *bounds = widgetOf(item).frameInRoot(); }>();
  table.provide<Item::setBounds, [](TDMItem item, const HVRect* bounds) { setItemBounds(widgetOf(item), *bounds); }>();
  table.provide<Item::getLocalWidth, [](TDMItem item) {
    const HVRect frame = widgetOf(item).frame();
    return frame.right - frame.left;
  }>();
  table.provide<Item::fitToText, &fitToText>();
}

void provideValues(HostTable& table) {
  namespace Item = TDMItemSuite;
  table.provide<Item::setText, &setText>();
  table.provide<Item::getTextLength, [](TDMItem item) { return countUnits(widgetOf(item).text()); }>();
  table.provide<Item::getText,
                [](TDMItem item, char16_t* buffer, int32_t room) { copyUnits(widgetOf(item).text(), buffer, room); }>();
  table.provide<Item::setMaxTextLength, [](TDMItem item, int32_t count) {
    with<TextField>(item, [&](TextField& field) { field.setMaxLength(count); });
  }>();
  table.provide<Item::selectAllText,
                [](TDMItem item) { with<TextField>(item, [](TextField& field) { field.select(0, -1); }); }>();
  // Start and end are equal, so the selection is empty and only the caret moves.
  table.provide<Item::setCaret, [](TDMItem item, int32_t position) {
    with<TextField>(item, [&](TextField& field) { field.select(position, position); });
  }>();
  table.provide<Item::getBoolean, &getBoolean>();
  table.provide<Item::setBoolean, &setBoolean>();

  // Integers share the function for floats without loss, since a double holds every int32_t
  // exactly.
  table.provide<Item::setInteger, &setNumber>();
  // The clamp comes before the conversion, as a larger number would not fit an int32_t: 3e9
  // answers 2000000000. Halves are rounded away from zero, so 2.5 gives 3 and -2.5 gives -3.
  table.provide<Item::getInteger,
                [](TDMItem item) { return int32_t(std::lround(std::clamp(getNumber(item), -2e9, 2e9))); }>();
  table.provide<Item::setFloat, &setNumber>();
  table.provide<Item::getFloat, [](TDMItem item) { return float(getNumber(item)); }>();
  table.provide<Item::setMinimum, &setMinimum>();
  table.provide<Item::setMaximum, &setMaximum>();
  table.provide<Item::setStep, &setStep>();
  table.provide<Item::setUnits, &setUnits>();
  table.provide<Item::setDigitsOnly, &setDigitsOnly>();
  table.provide<Item::getFont, [](TDMItem item) { return widgetOf(item).attached<FontNumber>().number; }>();
  table.provide<Item::setFont, &setFont>();
  table.provide<Item::setColor, [](TDMItem item, TDMColor code) {
    with<Label>(item, [&](Label& label) { label.setColor(colorOfCode(code)); });
  }>();
  table.provide<Item::setCursor, [](TDMItem item, TDMCursor cursor) { setItemCursor(widgetOf(item), cursor); }>();
  table.provide<Item::setPictureByName, &setPictureByName>();
}

}  // namespace

// Any widget that is not a Box counts, even with id 0; a Box needs an id.
bool isItem(const Widget& widget) { return widget.id != 0 || !dynamic_cast<const Box*>(&widget); }

// The exchange answers whether the widget was passed before this step, and only then notes the
// present one. With A, B, C and a start at B, the answers are false, false, true, so B itself is
// skipped and C is found.
Widget* nextItem(Widget& widget) {
  bool isPast = false;
  return widget.root().search(
      [&](Widget& each) { return std::exchange(isPast, isPast || &each == &widget) && isItem(each); });
}

// After a resize some callers give the bounds of the whole dialog to its items. The layout has seen to them already.
void setItemBounds(Widget& item, const HVRect& bounds) {
  Window* window = item.ancestor<Window>();
  if (window && bounds == window->bounds()) return;
  // The difference between both frames converts from the root to the parent. With a left edge of
  // 110 in the root and 10 in the parent, x is -100, and a requested left edge of 150 becomes 50.
  const HVRect inRoot = item.frameInRoot(), inParent = item.frame();
  const int x = inParent.left - inRoot.left, y = inParent.top - inRoot.top;
  // Limits extreme edges before the offset is added, so that the sums cannot overflow.
  const auto near = [](int32_t edge) { return std::clamp(edge, -32000, 32000); };
  // Bounds that change nothing are not stored as an override, which leaves the item where its
  // layout put it.
  if (bounds != inRoot)
    item.overrideFrame({near(bounds.left) + x, near(bounds.top) + y, near(bounds.right) + x, near(bounds.bottom) + y});
}

void setItemCursor(Widget& item, TDMCursor cursor) {
  // Without a screen there is no display for which GDK could make a cursor, so this has to come
  // before the static below.
  if (!hasScreen()) return;
  // Made once, on the first call that gets here, and then shared by all items; it is not released.
  static GdkCursor* hand = gdk_cursor_new(GDK_HAND2);
  item.setCursor(cursor == kTDMHandCursor ? hand : nullptr);
}

// Codes not listed here fall back to the normal text colour.
Color colorOfCode(TDMColor code) {
  return code == kTDMDisabledColor  ? ThemeColor::DisabledText
         : code == kTDMWarningColor ? ThemeColor::Warning
         : code == kTDMLinkColor    ? ThemeColor::Link
                                    : ThemeColor::Text;
}

void provideItemSuite() {
  provideStructure(suite("TDM Item Suite"));
  provideValues(suite("TDM Item Suite"));
}

}  // namespace viewer
