// The suites of the toolkit, but for its lists.
#include "host/dialogs/suites/Items.h"
#include "host/dialogs/suites/Suites.h"
#include "host/dialogs/suites/ToolkitEvents.h"
#include "host/view/page/Canvases.h"
#include "host/widgets/Icons.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/PictureArea.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

// These lambdas are generic in the handle, so that one body fits suites with different handle
// types. registerEvent, for one, goes into both the item suite and the picture suite.
constexpr auto childCount = [](auto handle) { return int32_t(widgetOf(handle).children().size()); };
// With three children, 0 to 2 answer a child in the same handle type as the parent's; -1 or 3
// answer the handle for a null widget.
constexpr auto childAt = [](auto handle, int32_t index) {
  const std::vector<Widget*>& children = widgetOf(handle).children();
  return handleOf<decltype(handle)>(index >= 0 && size_t(index) < children.size() ? children[size_t(index)] : nullptr);
};
constexpr auto redraw = [](auto handle) { widgetOf(handle).redraw(); };
constexpr auto registerEvent = [](auto handle, UITEventNumber number, UITEventProcedure* procedure, void* clientData) {
  return registerToolkitEvent(widgetOf(handle), number, procedure, clientData);
};
constexpr auto unregisterEvent = [](auto handle, int32_t registration) {
  unregisterToolkitEvent(widgetOf(handle), registration);
};

// Answers the theme's colour for a code of UITPaneSuite::setBackground. Black and white are the colours of text and
// lists, so that the text on them can be read in a dark theme too.
ThemeColor backgroundOf(int32_t code) {
  enum : int32_t { kBlack = 0, kWhite = 1, kToolTip = 10, kWindow = 14 };
  switch (code) {
    case kBlack:
      return ThemeColor::Text;
    case kWhite:
    case kWindow:
      return ThemeColor::Base;
    case kToolTip:
      return ThemeColor::ToolTip;
    default:
      return ThemeColor::Window;
  }
}

// The code chooses the basic colour, type a pair of shades of it, and direction whether there is a
// gradient at all and whether it runs down.
void setBackground(UITPane pane, int32_t code, int32_t direction, int32_t type) {
  const GdkColor normal = resolved(backgroundOf(code));
  // The empty GdkColor is black and the other is white: its first field is the pixel, then come
  // red, green and blue with 16 bits each.
  const GdkColor dark = blended(normal, {}, 0.15), light = blended(normal, {0, 0xFFFF, 0xFFFF, 0xFFFF}, 0.15);
  const std::pair<GdkColor, GdkColor> gradients[] = {{normal, normal}, {dark, normal},  {dark, light}, {normal, light},
                                                     {normal, dark},   {light, normal}, {light, dark}};
  // Type 1 goes from dark to normal, type 6 from light to dark. Direction 0, or a type outside 1
  // to 6, takes entry 0, whose ends are equal, so the pane has one plain colour.
  const auto& [from, to] = gradients[direction != 0 && type > 0 && type < int(std::size(gradients)) ? type : 0];
  Box& box = widgetOf<Box>(pane);
  // A window's root box does not cover the margins around it, so its style is set on the window
  // instead. A box with that id but another kind of parent is styled itself.
  auto* window = box.id == uint32_t(kTDMRootItem) ? dynamic_cast<Window*>(box.parent()) : nullptr;  // margins too
  BoxStyle& style = (window ? *window : box).restyle();
  style.background = from;
  style.gradientEnd = to;
  style.gradientRunsDown = direction == 2;
}

void setImage(UITPictureStatic handle, int32_t width, int32_t height, HVIconBundle icon) {
  PictureArea& area = widgetOf<PictureArea>(handle);
  // The reference from newIconPicture belongs to this function and is given up once the area has
  // been handed the picture. Without an icon the area is handed null.
  GdkPixbuf* picture = icon ? newIconPicture(icon, kIconNormal) : nullptr;
  area.setImage(picture);
  if (picture) g_object_unref(picture);
  // The minimum can grow but not shrink: the present one is the lower bound. The upper bound is
  // 4096 or the present minimum, whichever is larger, because std::clamp needs its bounds in
  // order. If the minimum is 20, a width of 0 leaves 20 and 9000 gives 4096.
  area.place().minWidth = std::clamp(width, area.placement().minWidth, std::max(4096, area.placement().minWidth));
  area.place().minHeight = std::clamp(height, area.placement().minHeight, std::max(4096, area.placement().minHeight));
}

void setButtonDrawing(UITPicturePushButton button, int32_t width, int32_t height, void (*procedure)(UITPort, void*),
                      void* clientData) {
  // The port exists for one call only, so the procedure must not keep it. The client data is held
  // as a bare pointer and has to stay valid for as long as the button may be drawn. Without a
  // procedure the picture has its size but nothing is drawn.
  widgetOf<PictureButton>(button).setPicture(width, height, [=](cairo_t* cairo, int, int) {
    UITPortRec port{cairo};
    if (procedure) procedure(&port, clientData);
  });
}

void provideTree() {
  HostTable& items = suite("UIT Item Suite");
  items.provide<UITItemSuite::getVisualObject,
                [](UITItem item) { return handleOf<UITVisualObject>(&widgetOf(item)); }>();
  items.provide<UITItemSuite::setParent,
                [](UITItem item, UITItem parent) { widgetOf(item).moveTo(&widgetOf<Box>(parent)); }>();
  items.provide<UITItemSuite::registerEvent, registerEvent>();
  items.provide<UITItemSuite::unregisterEvent, unregisterEvent>();
  // Switching off holds nothing back. Switching on asks for one redraw, which shows what was
  // changed in between.
  items.provide<UITItemSuite::setRedrawing, [](UITItem item, bool on) {
    if (on) widgetOf(item).redraw();
  }>();
  items.provide<UITItemSuite::getChildCount, childCount>();
  items.provide<UITItemSuite::getChild, childAt>();
  items.provide<UITItemSuite::setFocus, [](UITItem item) { widgetOf(item).focus(); }>();

  namespace Visual = UITVisualObjectSuite;
  HostTable& objects = suite("UIT VisualObject Suite");
  objects.provide<Visual::setVisible, [](UITVisualObject object, bool on) { widgetOf(object).show(on); }>();
  objects.provide<Visual::getBounds,
                  [](UITVisualObject object, HVRect* bounds) { *bounds = widgetOf(object).frameInRoot(); }>();
}

void provideEvents() {
  namespace Event = UITEventTranslatorSuite;
  // The operations are declared under UITEventTranslatorSuite, but the table is listed as "UIT
  // Event Suite"; spelling leads both names to it.
  HostTable& events = suite("UIT Event Suite");
  events.provide<Event::getClientData, [](UITEvent event) { return event->clientData; }>();
  // Only sendDrawEvent sets a port. For a click or the pointer the record holds just the client
  // data, so the port comes out null and the answer is kErrorBadState.
  events.provide<Event::getPort,
                 [](UITEvent event, UITPort* port) { return (*port = event->port) ? 0 : kErrorBadState; }>();
  events.provide<Event::getEntryId, [](UITEvent event) { return event->entryId; }>();
  events.provide<Event::getRect, [](UITEvent event, HVRect* rectangle) { *rectangle = event->rectangle; }>();
}

void providePictures() {
  HostTable& panes = suite("UIT Pane Suite");
  panes.provide<UITPaneSuite::fromItem, [](UITItem item) { return handleOf<UITPane>(findWidget<Box>(item)); }>();
  panes.provide<UITPaneSuite::setBackground, &setBackground>();

  HostTable& pictures = suite("UIT PictureStatic Suite");
  pictures.provide<UITPictureStaticSuite::fromItem,
                   [](UITItem item) { return handleOf<UITPictureStatic>(findWidget<PictureArea>(item)); }>();
  pictures.provide<UITPictureStaticSuite::setImage, &setImage>();
  // These are the lambdas of the item suite, so a registration made through one suite can be
  // undone through the other.
  pictures.provide<UITPictureStaticSuite::registerEvent, registerEvent>();
  pictures.provide<UITPictureStaticSuite::unregisterEvent, unregisterEvent>();
  pictures.provide<UITPictureStaticSuite::redraw, redraw>();

  namespace Push = UITPicturePushButtonSuite;
  HostTable& buttons = suite("UIT PicturePushButton Suite");
  buttons.provide<Push::fromItem,
                  [](TDMItem item) { return handleOf<UITPicturePushButton>(findWidget<PictureButton>(item)); }>();
  buttons.provide<Push::setDrawProc, &setButtonDrawing>();
  buttons.provide<Push::setDown,
                  [](UITPicturePushButton button, bool on) { widgetOf<PictureButton>(button).setDown(on); }>();
}

}  // namespace

void provideToolkitSuites() {
  provideTree();
  provideEvents();
  providePictures();
}

}  // namespace viewer
