// Texts, rich texts and icons as views.
#include "host/api/views/StaticViews.h"

#include "host/dialogs/views/ViewsStart.h"
#include "host/view/input/Cursors.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Views.h"
#include "host/widgets/controls/Label.h"
#include "host/widgets/controls/PictureArea.h"
#include "host/widgets/editor/RichLabel.h"

namespace viewer {
namespace {

// Ties two operations of a table, one for the procedure and one for its data, to the ViewProcedure
// of a single event.
template <const auto& SetProcedure, const auto& SetData, WidgetEvent Event>
void provideClick(HostTable& table) {
  table.provide<SetProcedure, &ViewProcedure<Event>::setProcedure>();
  table.provide<SetData, &ViewProcedure<Event>::setData>();
}

// The three classes have these six operations under the same numbers.
void provideClicks(HostTable& table) {
  using namespace HVStaticTextView;
  // The build stops if setClickProc is numbered differently in the three classes. The lines below
  // use the names of the text view for whichever table is passed, and rely on equal numbers.
  static_assert(setClickProc.selector == HVStaticIconView::setClickProc.selector &&
                setClickProc.selector == HVRichStaticTextView::setClickProc.selector);
  provideClick<setClickProc, setClickData, WidgetEvent::Click>(table);
  provideClick<setDoubleClickProc, setDoubleClickData, WidgetEvent::DoubleClick>(table);
  provideClick<setRightClickProc, setRightClickData, WidgetEvent::RightClick>(table);
}

// Font and colour are both set afresh from the flags, so a flag left out goes back to plain, and a
// colour from setTextColor is replaced. kFontHeading with kFontCount gives bold text at 0.9 of the
// size in the dim colour.
void setFontFlags(HVView view, HVFontFlags flags) {
  Label& label = widgetOf<Label>(view);
  label.setFont({.bold = bool(flags & kFontHeading), .scale = flags & kFontCount ? 0.9 : 1});
  label.setColor(flags & (kFontSecondary | kFontCount) ? ThemeColor::DimText : ThemeColor::Text);
}

void provideTexts(HostTable& table) {
  table.provide<HVStaticTextView::create, [](HVView parent, uint32_t id) { return newView<Label>(parent, id); }>();
  table.provide<HVStaticTextView::setText, &setViewText>();
  table.provide<HVStaticTextView::getText, &getViewText>();
  table.provide<HVStaticTextView::setFontFlags, &setFontFlags>();
  table.provide<HVStaticTextView::setTextColor, [](HVView view, const PDColorValue* color) {
    widgetOf<Label>(view).setColor(color ? Color(gdkColorOf(*color)) : Color());
  }>();
  table.provide<HVStaticTextView::setCursor, &setViewCursor>();
  table.provide<HVStaticTextView::setHelpText,
                [](HVView view, const char* text) { widgetOf(view).setToolTip(text ? text : ""); }>();
  provideClicks(table);
}

void provideRichTexts(HostTable& table) {
  namespace Rich = HVRichStaticTextView;
  // Of the three numbers only the middle one, the count of lines, is used.
  table.provide<Rich::create, [](HVView parent, int16_t, int16_t lines, int16_t, uint32_t id) {
    return newView<RichLabel>(parent, id, lines);
  }>();
  table.provide<Rich::setText, [](HVView view, HSCabinet runs) { widgetOf<RichLabel>(view).setRuns(runsOf(runs)); }>();
  table.provide<Rich::getText,
                [](HVView view, HSCabinet runs) { replaceRuns(runs, widgetOf<RichLabel>(view).runs()); }>();
  table.provide<Rich::setFontFlags, [](HVView view, HVFontFlags flags) {
    RichLabel& label = widgetOf<RichLabel>(view);
    label.setLook(label.look().withFlags(flags));
  }>();
  // The look is copied, changed in one part and set again, so flags given earlier stay in force.
  table.provide<Rich::setBackgroundColor, [](HVView view, HVBrush brush) {
    TextLook look = widgetOf<RichLabel>(view).look();
    look.paper = colorOfBrush(brush);
    widgetOf<RichLabel>(view).setLook(look);
  }>();
  table.provide<Rich::setCursor, &setViewCursor>();
  provideClicks(table);
}

// What a picture area was last told to show. It is attached to the area because the picture is
// built again from it at a change of theme, so the bundle must stay valid for as long as it is
// set.
struct ShownIcon {
  HVIconBundle bundle = nullptr;
  std::optional<PDColorValue> color;
};

// Builds the picture from scratch out of the icon, its own colour and the ink of the root. A
// colour of kColorNone is treated like none at all, and without a bundle the area is given no
// picture.
void showIcon(PictureArea& area) {
  const ShownIcon& icon = area.attached<ShownIcon>();
  const bool hasColor = icon.color && icon.color->space != kColorNone;
  const GdkColor swatch = hasColor ? gdkColorOf(*icon.color) : GdkColor{};
  const std::optional<GdkColor>& ink = area.root().attached<IconInk>().color;
  GdkPixbuf* const picture =
      icon.bundle ? newIconPicture(icon.bundle, kIconNormal, hasColor ? &swatch : nullptr, ink ? &*ink : nullptr)
                  : nullptr;
  area.setImage(picture);
  // The new picture comes with a reference that belongs to this function; the area has to hold its
  // own.
  if (picture) g_object_unref(picture);
}

// Nothing attaches a ShownIcon beforehand: the first call makes an empty one.
ShownIcon& iconOf(HVView view) { return widgetOf<PictureArea>(view).attached<ShownIcon>(); }

void provideIcons(HostTable& table) {
  namespace Icon = HVStaticIconView;
  table.provide<Icon::create, [](HVView parent, uint32_t id) {
    const HVView view = newView<PictureArea>(parent, id);
    PictureArea& area = widgetOf<PictureArea>(view);
    // The handler is kept by the area that it refers to, so the reference does not outlive its
    // target.
    area.whenThemeChanges = [&area] { showIcon(area); };
    return view;
  }>();
  table.provide<Icon::setIcon, [](HVView view, HVIconBundle icon) {
    iconOf(view).bundle = icon;
    showIcon(widgetOf<PictureArea>(view));
  }>();
  table.provide<Icon::setColor, [](HVView view, const PDColorValue* color) {
    iconOf(view).color = color ? std::optional(*color) : std::nullopt;
    showIcon(widgetOf<PictureArea>(view));
  }>();
  // Writes only when a colour was set, and tells whether there was one. A colour of kColorNone
  // counts as set here, though showIcon does not draw with it.
  table.provide<Icon::getColor, [](HVView view, PDColorValue* color) {
    if (iconOf(view).color) tell(color, *iconOf(view).color);
    return iconOf(view).color.has_value();
  }>();
  table.provide<Icon::setCursor, &setViewCursor>();
  provideClicks(table);
}

}  // namespace

void provideStaticViews() {
  provideTexts(*gHVStaticTextViewFTab);
  provideRichTexts(*gHVRichStaticTextViewFTab);
  provideIcons(*gHVStaticIconViewFTab);
}

}  // namespace viewer
