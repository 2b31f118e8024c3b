#include "plugin/platform/unix/Cursors.h"

#include <X11/Xlib.h>
#include <dlfcn.h>

#include <map>

#include "host/api/Unix.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/LanguageResources.h"
#include "plugin/platform/unix/XWidgets.h"

namespace {

const MDCursorPicture* pictureIn(void* module, int32_t id) {
  auto* find = reinterpret_cast<LocalGetCursor*>(dlsym(module, "_localGetUnixCursorDataFromID"));
  return find ? find(id) : nullptr;
}

// What a language library lacks comes from the plug-in.
const MDCursorPicture* findPicture(int32_t id) {
  const MDCursorPicture* localized = pictureIn(mdGetLocaleDependentResourceHandle(), id);
  return localized ? localized : pictureIn(gHandle, id);
}

Pixmap newBitmap(Display* display, Window root, const uint8_t* bits, const MDCursorPicture& picture) {
  return XCreateBitmapFromData(display, root, reinterpret_cast<const char*>(bits), uint32_t(picture.width),
                               uint32_t(picture.height));
}

}  // namespace

HVCursor mdGetCursor(int32_t id) {
  static auto& cursors = *new std::map<int32_t, HVCursorRec>;
  const auto known = cursors.find(id);
  if (known != cursors.end()) return &known->second;
  const unsigned long cursor = mdGetXCursor(id);
  return cursor ? &cursors.try_emplace(id, HVCursorRec{kPlatformCursor, cursor}).first->second : nullptr;
}

unsigned long mdGetXCursor(int32_t id) {
  _GtkWidget* widget = Unix::topLevelWidget();
  const MDCursorPicture* picture = widget ? findPicture(id) : nullptr;
  if (!picture) return 0;
  Display* display = gtk_widget_get_xdisplay(widget);
  const Window root = RootWindow(display, gtk_widget_get_xscreen(widget));
  const Pixmap black = newBitmap(display, root, picture->black, *picture);
  const Pixmap mask = newBitmap(display, root, picture->mask ? picture->mask : picture->black, *picture);
  XColor foreground{}, background{};
  background.red = background.green = background.blue = 0xFFFF;
  const Cursor cursor = XCreatePixmapCursor(display, black, mask, &foreground, &background, uint32_t(picture->hotX),
                                            uint32_t(picture->hotY));
  XFreePixmap(display, black);
  XFreePixmap(display, mask);
  return cursor;
}

int32_t mdGetNumCursors() {
  auto* count = reinterpret_cast<LocalGetNumCursors*>(dlsym(gHandle, "_localGetNumCursors"));
  return count ? count() : 0;
}
