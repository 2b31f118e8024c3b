#include "host/dialogs/suites/Drawers.h"

#include "host/api/dialogs/TDMDrawingSuites.h"
#include "host/dialogs/suites/Items.h"
#include "host/dialogs/suites/Suites.h"
#include "host/view/page/Canvases.h"
#include "host/widgets/HandleTable.h"
#include "host/widgets/Icons.h"
#include "host/widgets/controls/PictureArea.h"
#include "host/widgets/layout/LayoutParser.h"

namespace viewer {
namespace {

constexpr int32_t kLargestImage = 4096;
constexpr size_t kLongestText = 4000;

struct Drawer {
  Drawer(cairo_t* context, const HVRect& area) : cairo(cairo_reference(context)), bounds(area) {}
  ~Drawer() {
    HandleTable<Drawer>::remove(handle);
    cairo_destroy(cairo);
  }
  Drawer(const Drawer&) = delete;

  HostHandle<Drawer> handle = HandleTable<Drawer>::add(this);
  cairo_t* cairo;
  HVRect bounds;
  Color color;
};

struct Image {
  ~Image() {
    HandleTable<Image>::remove(handle);
    cairo_surface_destroy(surface);
  }
  cairo_surface_t* surface;
  HostHandle<Image> handle = HandleTable<Image>::add(this);
};

template <class Object, class Handle>
Object& objectOf(Handle handle) {
  Object* object = HandleTable<Object>::find(handle);
  if (!object) raise(kErrorBadParameter, "this drawer or image is gone");
  return *object;
}

const std::function<void()>* gUsualDrawing = nullptr;

void drawText(TDMDrawer handle, const char16_t* text, const HVRect* bounds) {
  const Drawer& drawer = objectOf<Drawer>(handle);
  PangoLayout* layout = newTextLayout(abridged(fromUnits(text), kLongestText), {}, bounds->right - bounds->left, 1);
  int height = 0;
  pango_layout_get_pixel_size(layout, nullptr, &height);
  const GdkColor color = resolved(drawer.color);
  gdk_cairo_set_source_color(drawer.cairo, &color);
  cairo_move_to(drawer.cairo, bounds->left, (bounds->top + bounds->bottom - height) / 2);
  pango_cairo_show_layout(drawer.cairo, layout);
  g_object_unref(layout);
}

TDMImage newImage(int32_t width, int32_t height, int32_t) {
  if (width < 1 || height < 1 || width > kLargestImage || height > kLargestImage) return {};
  return handleCast<TDMImage>((new Image{cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)})->handle);
}

void getSize(TDMImage image, int32_t* width, int32_t* height) {
  *width = cairo_image_surface_get_width(objectOf<Image>(image).surface);
  *height = cairo_image_surface_get_height(objectOf<Image>(image).surface);
}

TDMDrawer openDrawer(TDMImage image) {
  HVRect bounds;
  getSize(image, &bounds.right, &bounds.bottom);
  cairo_t* cairo = cairo_create(objectOf<Image>(image).surface);
  cairo_set_operator(cairo, CAIRO_OPERATOR_CLEAR);
  cairo_paint(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_OVER);
  const auto drawer = handleCast<TDMDrawer>((new Drawer(cairo, bounds))->handle);
  cairo_destroy(cairo);
  return drawer;
}

void copyTo(TDMImage image, TDMDrawer drawer, int32_t x, int32_t y) {
  cairo_t* cairo = objectOf<Drawer>(drawer).cairo;
  cairo_set_source_surface(cairo, objectOf<Image>(image).surface, x, y);
  cairo_paint(cairo);
}

void drawIconInRect(UITPort port, const HVRect* rectangle, HVIconBundle icon, int32_t) {
  GdkPixbuf* picture = port && port->cairo && icon ? newIconPicture(icon, kIconNormal) : nullptr;
  if (!picture) return;
  drawImage(port->cairo, picture, *rectangle);
  g_object_unref(picture);
}

}  // namespace

void drawWith(Widget& widget, std::function<void(TDMDrawer)> procedure) {
  if (!procedure) return widget.drawInstead(nullptr);
  widget.drawInstead([procedure](cairo_t* cairo, Size size, const std::function<void()>& usual) {
    const Drawer drawer(cairo, {0, 0, size.width, size.height});
    const auto* outer = std::exchange(gUsualDrawing, &usual);
    shielded([&] { procedure(handleCast<TDMDrawer>(drawer.handle)); });
    gUsualDrawing = outer;
  });
}

void drawAsUsual() {
  if (gUsualDrawing) (*gUsualDrawing)();
}

void provideDrawingSuites() {
  HostTable& drawers = suite("TDM Drawer Suite");
  drawers.provide<TDMDrawerSuite::getBounds,
                  [](TDMDrawer drawer, HVRect* bounds) { *bounds = objectOf<Drawer>(drawer).bounds; }>();
  drawers.provide<TDMDrawerSuite::setBounds,
                  [](TDMDrawer drawer, const HVRect* bounds) { objectOf<Drawer>(drawer).bounds = *bounds; }>();
  drawers.provide<TDMDrawerSuite::setTextColor,
                  [](TDMDrawer drawer, TDMColor code) { objectOf<Drawer>(drawer).color = colorOfCode(code); }>();
  drawers.provide<TDMDrawerSuite::drawText, &drawText>();

  HostTable& images = suite("TDM Image Suite");
  images.provide<TDMImageSuite::create, &newImage>();
  images.provide<TDMImageSuite::destroyImage, [](TDMImage image) { delete &objectOf<Image>(image); }>();
  images.provide<TDMImageSuite::getSize, &getSize>();
  images.provide<TDMImageSuite::openDrawer, &openDrawer>();
  images.provide<TDMImageSuite::closeDrawer, [](TDMImage, TDMDrawer drawer) { delete &objectOf<Drawer>(drawer); }>();
  images.provide<TDMImageSuite::copyTo, &copyTo>();

  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::drawIconInRect, &drawIconInRect>();
}

}  // namespace viewer
