/*
 * Builds a tree of widgets from a tree of layout elements. The Builder goes down depth first: for
 * each element it asks the caller's maker, falls back on the usual widgets, then names, sizes and
 * aligns the result before it fills it with the element's children. A keyword that neither knows
 * raises an error. Labels are joined to their fields only when the whole tree stands, since a
 * label may name a field that comes later. For a window, the title, margins and tab order are set
 * first, and the focus last, because it needs the finished widgets.
 */
#include "host/widgets/layout/LayoutBuilder.h"

#include <algorithm>
#include <cmath>

#include "host/api/dialogs/DialogPages.h"
#include "host/core/Errors.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/PictureArea.h"
#include "host/widgets/controls/Ranges.h"
#include "host/widgets/controls/TextField.h"

namespace viewer {
namespace {

constexpr double kLargest = 4000;
constexpr int kIndent = 12;
constexpr int kLabelSpacing = 12;        // between a label and its field, and between the columns of a form
constexpr glong kLongestUnwrapped = 56;  // characters
constexpr int kWidestValue = 32;         // a label without a name shows a value, perhaps one from a file

uint32_t idNamed(const std::string& name) {
  // Spaces at the end do not count for the three words, so "ok  " is OK too. A name of nothing but
  // spaces becomes empty, as npos + 1 is 0. Other names reach itemId uncut.
  const std::string word = name.substr(0, name.find_last_not_of(' ') + 1);
  return uint32_t(word == "ok"       ? kTDMOKItem
                  : word == "cancel" ? kTDMCancelItem
                  : word == "other"  ? kTDMOtherItem
                                     : itemId(name.c_str()));
}

// No value means that the layout states none, which callers keep apart from a stated 0. Fractions
// are rounded up, so that nothing gets too narrow: 50 dialog units at a character width of 7 are
// 50 * 1.75 = 87.5, hence 88 pixels.
std::optional<int> pixels(std::optional<double> count, double unit) {
  return count ? std::optional(int(std::ceil(std::clamp(*count * unit, 0.0, kLargest)))) : std::nullopt;
}

std::optional<int> distance(const LayoutElement& element, std::string_view key) {
  // Scaling 1000 and dividing again gives the factor with its fraction. If 1000 becomes 1250, a
  // distance of 10 is 12.5 and so 13 pixels.
  return pixels(element.number(key), scaled(1000) / 1000.0);
}

// A dialog unit is a quarter of a character's width, and an eighth of a line's height.
std::optional<int> widthOf(const LayoutElement& element) {
  // The first key that is present decides: plain pixels, then dialog units, then characters.
  // heightOf keeps the same order.
  if (element.has("width")) return distance(element, "width");
  if (element.has("dwidth")) return pixels(element.number("dwidth"), characterWidth() / 4.0);
  return pixels(element.number("char_width"), characterWidth());
}

std::optional<int> heightOf(const LayoutElement& element) {
  if (element.has("height")) return distance(element, "height");
  if (element.has("dheight")) return pixels(element.number("dheight"), lineHeight() / 8.0);
  return pixels(element.number("char_height"), lineHeight());
}

// Gives one answer for both directions, so callers ask isVertical which of them a word means.
// Inherit stands for a word that is missing or unknown, and callers then leave their setting as it
// is.
Align alignmentNamed(std::string_view word) {
  if (word == "align_left" || word == "align_top") return Align::Start;
  if (word == "align_right" || word == "align_bottom") return Align::End;
  return word == "align_center" ? Align::Center : word == "align_fill" ? Align::Fill : Align::Inherit;
}

bool isVertical(std::string_view word) { return word == "align_top" || word == "align_bottom"; }

bool isRow(const Widget* widget) {
  const auto* box = dynamic_cast<const Box*>(widget);
  return box && box->style().columns == Box::kRow;
}

void arrangeChildren(Box& box, const LayoutElement& element) {
  const std::string word = element.text("align_children");
  const bool isGrid = element.keyword == "grid";
  // Aligning children to the top or bottom makes sense when they stand side by side, so these
  // words alone turn a box into a row. A grid keeps its columns.
  const bool inRow = element.keyword == "row" || element.text("placement") == "place_row" || word == "align_row" ||
                     word == "align_distribute" || (isVertical(word) && !isGrid);
  BoxStyle& style = box.restyle();
  style.columns = isGrid ? int(std::clamp(element.number("columns").value_or(2), 1.0, 100.0)) : inRow ? Box::kRow : 1;
  style.keepsCells = isGrid;
  style.isStack = word == "align_offscreen";
  style.rowGap = distance(element, "spacing").value_or(scaled(kFieldSpacing));
  style.columnGap = isGrid ? scaled(kLabelSpacing) : style.rowGap;
  style.horizontal = Align::Start;
  style.vertical = inRow || isGrid ? Align::Center : Align::Start;
  // Words overrule the defaults above, and the more exact child_horizontal and child_vertical come
  // last and win. With "align_top" alone, the box is a row whose vertical alignment goes from
  // Center to Start, and the horizontal one stays at Start.
  const auto set = [](Align& field, std::string_view name) {
    if (alignmentNamed(name) != Align::Inherit) field = alignmentNamed(name);
  };
  set(isVertical(word) ? style.vertical : style.horizontal, word);
  set(style.horizontal, element.text("child_horizontal"));
  set(style.vertical, element.text("child_vertical"));
}

Edges marginsOf(const LayoutElement& element, int usual) {
  const int across = distance(element, "margin_width").value_or(usual);
  const int down = distance(element, "margin_height").value_or(usual);
  return {across, down, across, down};
}

void setUpLabel(Label& label, const LayoutElement& element) {
  const std::string name = element.text("name");
  const int font = int(element.number("font_id").value_or(0));
  label.setCaption(name);
  label.attached<FontNumber>().number = font;
  label.setFont(fontOfNumber(font));
  if (element.flag("dim")) label.setColor(ThemeColor::DimText);
  // A stated height counts as a wish for several lines from one and a half lines on: with lines of
  // 16 pixels, 24 does not wrap and 25 does. The caption has to be set before this, because its
  // length is measured here.
  const bool wraps = element.flag("wrap_name") || element.flag("multiline") ||
                     heightOf(element).value_or(0) > lineHeight() * 3 / 2 ||
                     g_utf8_strlen(label.text().c_str(), -1) > kLongestUnwrapped;
  if (element.has("truncate"))
    label.setText(name);
  else if (wraps)
    label.setLines(0);
  const Align alignment = alignmentNamed(element.text("alignment"));
  if (!isVertical(element.text("alignment")) && (alignment == Align::End || alignment == Align::Center))
    label.setTextAlignment(alignment);
  if (name.empty() && !wraps) label.setWidestByItself(kWidestValue);
  // Without a stated width, such a label takes the width its parent has, which gives wrapped text
  // something to wrap to. Words for alignment in the element can still change this, as align runs
  // later.
  if ((wraps || name.empty()) && !widthOf(element)) label.place().horizontal = Align::Stretch;
}

TextField& newField(Widget& parent, const LayoutElement& element) {
  using Kind = TextField::Kind;
  // The first match wins when several flags are set: a password field stays one even if it is
  // multiline, and PopupEdit goes before SpinEdit. Both of these together make a combo box that
  // shows proposals.
  TextField& field =
      Widget::make<TextField>(&parent, element.flag("password")                                      ? Kind::Password
                                       : element.flag("multiline")                                   ? Kind::Lines
                                       : element.flag("PopupEdit") || element.keyword == "combo_box" ? Kind::Combo
                                       : element.flag("SpinEdit")                                    ? Kind::Spin
                                                                                                     : Kind::Line);
  if (element.flag("PopupEdit") && element.flag("SpinEdit")) field.attached<ListForm>().kind = ListForm::Proposals;
  if (element.flag("numeric")) field.format();
  field.setReadOnly(element.flag("readonly"));
  return field;
}

// Help stands at the left, and OK at the right end, as in the viewer's alerts.
Box& newButtonRow(Widget& parent, const LayoutElement& element) {
  Box& row = Widget::make<Box>(&parent, Box::kRow);
  row.restyle().columnGap = scaled(kFieldSpacing);
  row.restyle().horizontal = Align::End;
  row.place().horizontal = Align::Fill;
  if (!isRow(&parent)) row.place().margins.top = scaled(kFieldSpacing);
  const auto add = [&](int32_t id, const char* key, const char* usual) -> Button& {
    Button& button = Widget::make<Button>(&row, element.has(key) ? element.text(key) : usual);
    button.id = uint32_t(id);
    return button;
  };
  if (element.keyword == "ok_cancel_help") {
    Button& help = add(kTDMHelpItem, "help_name", "&Help");
    // Help takes the spare width of the row, which pushes the other buttons to the right end. It
    // starts out hidden.
    help.place() = {.horizontal = Align::Start, .expandsH = true, .margins = {}};
    help.show(false);
  }
  if (element.keyword == "ok_cancel_other") add(kTDMOtherItem, "other_name", "Other");
  // The order of these calls is the order in the row: "ok_cancel_other" gives Other, Cancel, OK,
  // while "ok" gives OK alone.
  if (element.keyword != "ok") add(kTDMCancelItem, "cancel_name", "Cancel");
  add(kTDMOKItem, "ok_name", "OK");
  return row;
}

Widget* newUsualWidget(const LayoutElement& element, Widget& parent) {
  const auto is = [&](auto... keywords) { return ((element.keyword == keywords) || ...); };
  // The columns and gaps of these boxes are not known yet; arrangeChildren sets them when the
  // Builder fills the box.
  if (is("view", "row", "column", "grid")) return &Widget::make<Box>(&parent);
  if (is("cluster")) return &Cluster::make(&parent, element.text("name"));
  if (is("gap")) return &Widget::make<Gap>(&parent);
  if (is("static_text")) return &Widget::make<Label>(&parent);
  if (is("edit_text", "combo_box")) return &newField(parent, element);
  if (is("picture", "image")) return &Widget::make<PictureArea>(&parent);
  if (is("button")) return &Widget::make<Button>(&parent);
  if (is("picture_button")) return &Widget::make<PictureButton>(&parent);
  if (is("check_box")) return &Widget::make<CheckBox>(&parent);
  if (is("radio")) return &Widget::make<RadioButton>(&parent, "", element.text("group_id"));
  if (is("popup")) return &Widget::make<PopupList>(&parent);
  if (is("slider")) return &Widget::make<Slider>(&parent);
  if (is("progress_bar")) return &Widget::make<ProgressBar>(&parent);
  if (is("ok", "ok_cancel", "ok_cancel_other", "ok_cancel_help")) return &newButtonRow(parent, element);
  if (!is("list_box", "hier_list_box", "multi_column_list", "list_view")) return nullptr;
  ListBox& list = Widget::make<ListBox>(&parent);
  list.attached<ListForm>().kind = is("list_box")        ? ListForm::Flat
                                   : is("hier_list_box") ? ListForm::Hierarchy
                                                         : ListForm::Columns;
  list.entries()->allowMany(element.flag("multiple_selection"));
  return &list;
}

// Tells which widgets need a name from a label. Buttons have a caption of their own, except those
// that show a picture.
bool isField(Widget& widget) {
  return widget.takesFocus() && (!dynamic_cast<Button*>(&widget) || dynamic_cast<PictureButton*>(&widget));
}

class Builder {
 public:
  explicit Builder(const WidgetMaker& maker) : maker_(maker) {}

  void fill(Box& box, const LayoutElement& element) {
    arrangeChildren(box, element);
    for (const LayoutElement& child : element.children) add(child, box);
  }

  // A label with an access key or a colon describes the next field, unless it names one.
  void connectLabels(Widget& root) {
    // The label waits for the next field in the order of the search, and a later label that
    // qualifies takes its place. Any other widget that takes the focus, such as a button or a
    // field with its own name, ends the wait.
    Label* waiting = nullptr;
    std::string name;
    root.search([&](Widget& widget) {
      if (auto* label = dynamic_cast<Label*>(&widget); label && !namedFields_.contains(label)) {
        const std::string text = label->text().substr(0, label->text().find_last_not_of(' ') + 1);
        if (text.ends_with(':') || text.find('&') != text.npos) waiting = label;
      } else if (isField(widget) && widget.accessibleName().empty()) {
        // A nameless field with no label waiting gets the name of the field before it. After
        // "Width:" and its field, a list of units is thus called like that field.
        waiting ? waiting->describe(widget) : widget.setAccessibleName(name);
        name = widget.accessibleName();
        waiting = nullptr;
      } else if (widget.takesFocus()) {
        waiting = nullptr;
        name.clear();
      }
      return false;
    });
    // Labels that name their field by id were passed over above, so the order in the layout does
    // not matter for them. An id that no widget has is ignored.
    for (const auto& [label, id] : namedFields_)
      if (Widget* field = root.withId(id)) label->describe(*field);
  }

 private:
  void add(const LayoutElement& element, Box& parent) {
    // The caller's maker goes first and may replace any usual widget; it returns null to leave an
    // element to newUsualWidget.
    Widget* widget = maker_ ? maker_(element, parent) : nullptr;
    if (!widget) widget = newUsualWidget(element, parent);
    if (!widget)
      raise(kErrorBadParameter, ("There is no element \"" + abridged(element.keyword, 40) + "\" for layouts.").c_str());
    widget->id = idNamed(element.text("item_id"));
    if (widget->id == uint32_t(kTDMWarningItem)) parent.restyle().background = ThemeColor::Window;
    // describe goes before align, because setUpLabel chooses a horizontal placement that the
    // element's own words must be able to overrule.
    describe(*widget, element);
    size(*widget, element);
    align(*widget, element, parent);
    auto* cluster = dynamic_cast<Cluster*>(widget);
    auto* box = cluster ? &cluster->contents() : dynamic_cast<Box*>(widget);
    // A box that already has children, such as a row of OK and Cancel, is complete, and filling it
    // would rearrange its buttons.
    if (!box || !box->children().empty()) return;
    // The cluster itself is among the parent's children by now, so more than one means that
    // something stands above it.
    if (cluster && parent.children().size() > 1 && !isRow(&parent)) cluster->place().margins.top = scaled(kIndent);
    // For a cluster this is the outer box, not the one for its contents, so the margins go around
    // the title as well.
    static_cast<Box*>(widget)->restyle().padding = marginsOf(element, 0);
    fill(*box, element);
  }

  void describe(Widget& widget, const LayoutElement& element) {
    if (auto* label = dynamic_cast<Label*>(&widget)) {
      setUpLabel(*label, element);
      if (element.has("view_id")) namedFields_[label] = idNamed(element.text("view_id"));
    } else if (isField(widget)) {
      // A field does not show its name. Setting it here also keeps connectLabels from giving the
      // field another one.
      widget.setAccessibleName(element.text("name"));
    } else if (dynamic_cast<Button*>(&widget)) {
      widget.setText(element.text("name"));
    }
    if (element.has("tool_tip")) widget.setToolTip(element.text("tool_tip"));
    if (element.text("visible") == "false") widget.show(false);
  }

  void size(Widget& widget, const LayoutElement& element) {
    const std::optional<int> width = widthOf(element), height = heightOf(element);
    auto* field = dynamic_cast<TextField*>(&widget);
    if (auto* button = dynamic_cast<PictureButton*>(&widget)) {
      button->setPicture(width.value_or(16), height.value_or(16), nullptr);
    } else {
      // A width in characters speaks of the text, so a field works out its own width from it;
      // other widths are taken as they are.
      if (width) widget.place().width = field && element.has("char_width") ? field->widthFor(*width) : *width;
      if (width && element.keyword == "gap") widget.place().minWidth = *width;
      // Of the text fields, only those with several lines heed a stated height.
      if (height && (!field || field->kind() == TextField::Kind::Lines)) widget.place().minHeight = *height;
    }
    if (!element.has("width_group")) return;
    // The map spans the whole layout, so widgets in different boxes that state the same group name
    // share one group.
    std::shared_ptr<WidthGroup>& group = groups_[element.text("width_group")];
    if (!group) group = std::make_shared<WidthGroup>();
    widget.joinWidthGroup(group);
  }

  static void align(Widget& widget, const LayoutElement& element, const Box& parent) {
    Placement& place = widget.place();
    const bool isContainer = dynamic_cast<Box*>(&widget) && !widthOf(element);
    // Nested boxes would otherwise shrink to their contents at the left, and their children could
    // not reach the right edge. A box with a stated width, or with a placement already chosen, is
    // left alone.
    if (isContainer && place.horizontal == Align::Inherit && parent.style().horizontal == Align::Start)
      place.horizontal = Align::Stretch;
    const std::string word = element.text("alignment");
    const auto set = [](Align& field, std::string_view name) {
      if (alignmentNamed(name) != Align::Inherit) field = alignmentNamed(name);
    };
    // Rows of OK and Cancel already fill the width with their buttons at the right, so other words
    // for alignment, such as "align_right", are passed over for them.
    if (!element.keyword.starts_with("ok") || word == "align_left" || word == "align_center")
      set(isVertical(word) ? place.vertical : place.horizontal, word);
    set(place.horizontal, element.text("horizontal"));
    set(place.vertical, element.text("vertical"));
    if (element.flag("indent")) place.margins.left = scaled(2 * kIndent);
  }

  // Only a reference is kept, so the maker has to outlive the Builder.
  const WidgetMaker& maker_;
  std::map<std::string, std::shared_ptr<WidthGroup>> groups_;
  std::map<Label*, uint32_t> namedFields_;
};

// Notes ids and not widgets, so it can run before any widget exists. An element needs both an id
// and a next one to count.
void collectTabOrder(const LayoutElement& element, Window& window) {
  if (element.has("next_tab") && element.has("item_id"))
    window.nextByTab[idNamed(element.text("item_id"))] = idNamed(element.text("next_tab"));
  for (const LayoutElement& child : element.children) collectTabOrder(child, window);
}

}  // namespace

Cluster& Cluster::make(Widget* parent, std::string title) {
  Cluster& cluster = Widget::make<Cluster>(parent);
  cluster.restyle().rowGap = scaled(kFieldSpacing);
  cluster.restyle().horizontal = Align::Stretch;
  cluster.restyle().vertical = Align::Start;
  // The title has to be the first child, above the box for the contents, and both must exist
  // before setText is called, which uses them.
  cluster.title_ = &Widget::make<Label>(&cluster);
  cluster.title_->setFont({.bold = true});
  Widget::make<Box>(&cluster);
  cluster.setText(std::move(title));
  return cluster;
}

void Cluster::setText(std::string title) {
  // Until make has created the label there is nowhere to put a title, and the call does nothing.
  if (!title_) return;
  title_->show(!title.empty());
  contents().place().margins.left = title.empty() ? 0 : scaled(kIndent);
  title_->setLines(g_utf8_strlen(title.c_str(), -1) > kLongestUnwrapped ? 0 : 1);
  // This moves the title away, so it has to stay after the lines that read it.
  title_->setCaption(std::move(title));
}

Box& buildContents(const LayoutElement& dialog, Widget* parent, const WidgetMaker& maker) {
  Box& root = Widget::make<Box>(parent);
  root.id = uint32_t(kTDMRootItem);
  root.place() = {.horizontal = Align::Stretch,
                  .vertical = Align::Stretch,
                  .margins = {},
                  .width = widthOf(dialog).value_or(-1),
                  .minHeight = heightOf(dialog).value_or(0)};
  Builder builder(maker);
  builder.fill(root, dialog);
  builder.connectLabels(root);
  return root;
}

// A window has the usual dialog margin where the layout states none; boxes inside it start from 0
// instead.
Edges marginsOf(const LayoutElement& dialog) { return marginsOf(dialog, scaled(kDialogMargin)); }

Box& fillWindow(Window& window, const LayoutElement& dialog, const WidgetMaker& maker) {
  window.setText(dialog.text("name"));
  window.restyle().padding = marginsOf(dialog);
  if (dialog.flag("resizable")) window.setResizable(true);
  collectTabOrder(dialog, window);
  Box& root = buildContents(dialog, &window, maker);
  // Both keys are tried in this order, so when both name a widget, "first_tab" asks for the focus
  // last.
  for (const char* key : {"target_id", "first_tab"})
    if (Widget* first = dialog.has(key) ? root.withId(idNamed(dialog.text(key))) : nullptr) first->focus();
  return root;
}

}  // namespace viewer
