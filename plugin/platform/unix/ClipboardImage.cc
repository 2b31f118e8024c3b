#include "plugin/platform/unix/ClipboardImage.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <new>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/UnixPrivate.h"
#include "host/api/viewer/InputPauses.h"
#include "plugin/core/HostExceptions.h"

namespace {

struct ReleaseObject {
  void operator()(gpointer object) const { g_object_unref(object); }
};
using Image = std::unique_ptr<GdkPixbuf, ReleaseObject>;

GtkClipboard* clipboard() { return gdk_display_get_default() ? gtk_clipboard_get(GDK_SELECTION_CLIPBOARD) : nullptr; }

Image clipboardImage(int32_t& width, int32_t& height) {
  GtkClipboard* source = clipboard();
  if (!source) return nullptr;
  const HavrViewUserInterface::InputWaits wait;
  Image image(gtk_clipboard_wait_for_image(source));
  if (image) {
    width = gdk_pixbuf_get_width(image.get());
    height = gdk_pixbuf_get_height(image.get());
  }
  return image;
}

class PixelReader {
 public:
  explicit PixelReader(GdkPixbuf* image)
      : rowSize_(std::size_t(gdk_pixbuf_get_width(image)) * 4),
        pixels_(rowSize_ * std::size_t(gdk_pixbuf_get_height(image))) {
    const UnixPrivate::PixelRows target{pixels_.data(), 4, int32_t(rowSize_), 0xFF000000, 0xFF0000, 0xFF00, 0xFF};
    UnixPrivate::PixelRows source{.pixels = gdk_pixbuf_get_pixels(image),
                                  .bytesPerPixel = gdk_pixbuf_get_n_channels(image),
                                  .rowStride = gdk_pixbuf_get_rowstride(image)};
    if (gdk_pixbuf_get_has_alpha(image)) {
      source.alphaMask = 0xFF;
      source.redMask = 0xFF000000;
      source.greenMask = 0xFF0000;
      source.blueMask = 0xFF00;
    }
    UnixPrivate::convertPixels(&source, &target, gdk_pixbuf_get_width(image), gdk_pixbuf_get_height(image));
  }

  // Reads to the end of the row at most.
  int32_t read(void* buffer, int32_t wanted) {
    if (position_ == pixels_.size() || wanted <= 0) return 0;
    const std::size_t count = std::min(std::size_t(wanted), rowSize_ - position_ % rowSize_);
    std::memcpy(buffer, pixels_.data() + position_, count);
    position_ += count;
    return int32_t(count);
  }

 private:
  std::size_t rowSize_;
  std::vector<uint8_t> pixels_;
  std::size_t position_ = 0;
};

constexpr HSStreamProcedures kPixelStream{
    .read = [](void* buffer, int32_t count,
               void* reader) { return static_cast<PixelReader*>(reader)->read(buffer, count); },
    .close = [](void* reader) { delete static_cast<PixelReader*>(reader); },
};

struct {
  std::function<void()> changed;
  gulong ownerChanges = 0;
  bool hasImage = false;
} gWatch;

void askOwner() {
  gtk_clipboard_request_targets(
      clipboard(),
      [](GtkClipboard*, GdkAtom* targets, gint count, gpointer) {
        const bool hasImage = count > 0 && gtk_targets_include_image(targets, count, FALSE);
        if (std::exchange(gWatch.hasImage, hasImage) != hasImage && gWatch.changed) guarded(gWatch.changed);
      },
      nullptr);
}

}  // namespace

bool mdBitmapWasSeenOnClipboard() {
  if (gWatch.changed && !gWatch.ownerChanges && clipboard()) {
    gWatch.ownerChanges = g_signal_connect(clipboard(), "owner-change", G_CALLBACK(&askOwner), nullptr);
    askOwner();
  }
  return gWatch.hasImage;
}

void mdWatchClipboard(std::function<void()> changed) {
  gWatch.changed = std::move(changed);
  if (!gWatch.changed && gWatch.ownerChanges)
    g_signal_handler_disconnect(clipboard(), std::exchange(gWatch.ownerChanges, 0));
}

bool mdBitmapOnClipboard() {
  GtkClipboard* source = clipboard();
  if (!source) return false;
  const HavrViewUserInterface::InputWaits wait;
  return gtk_clipboard_wait_is_image_available(source);
}

bool mdBitmapOnClipboardGetSize(int32_t& width, int32_t& height) { return clipboardImage(width, height) != nullptr; }

HSStream mdBitmapOnClipboardToStream(int32_t& width, int32_t& height) {
  const Image image = clipboardImage(width, height);
  if (!image) return nullptr;
  try {
    auto reader = std::make_unique<PixelReader>(image.get());
    const HSStream stream = HavrSupport::openRecordReadStream(&kPixelStream, reader.get());
    if (stream) reader.release();
    return stream;
  } catch (const std::bad_alloc&) {
    return nullptr;
  }
}
