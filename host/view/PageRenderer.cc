/*
 * Draws a page into cairo surfaces in a separate process, so that the main loop goes on meanwhile.
 * A Drawing sets up surfaces in shared memory and starts the process, which fills them and reports
 * each finished part with a byte through a pipe. PageRenderer watches that pipe from the main loop
 * and hands the picture to the callback; drawPicture() simply waits. One drawing at a time belongs
 * to a renderer, and a new request replaces the one under way.
 */
#include "host/view/PageRenderer.h"

#include <glib-unix.h>
#include <sys/mman.h>

#include <algorithm>

#include "host/core/SeparateProcess.h"
#include "host/pdf/OpenPageFile.h"

namespace viewer {
namespace {

using Canvas = Owned<cairo_t, &cairo_destroy>;

// Pixels in memory that a forked process writes for us. Without room there is an empty surface.
Surface sharedSurface(int width, int height) {
  // Kept beside the surface because munmap() needs the size as well as the address.
  struct Pixels {
    void* address;
    size_t size;
  };
  constexpr auto unmap = [](void* data) {
    const std::unique_ptr<Pixels> pixels(static_cast<Pixels*>(data));
    munmap(pixels->address, pixels->size);
  };
  const int stride = cairo_format_stride_for_width(CAIRO_FORMAT_RGB24, width);
  // Cairo gives a stride of -1 for a width it cannot handle; without the lower bound that would
  // become a huge size. An image of 100 by 50 pixels has a stride of 400 and takes 20000 bytes. A
  // size of 0 makes mmap() fail and so ends in the empty surface.
  const size_t size = size_t(std::max(stride, 0)) * size_t(std::max(height, 0));
  // It must be MAP_SHARED: with a private mapping the forked process would write into its own copy
  // and this one would see nothing.
  void* const address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (address == MAP_FAILED) return Surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 0, 0));
  static const cairo_user_data_key_t key{};
  auto* const pixels = new Pixels{address, size};
  Surface surface(cairo_image_surface_create_for_data(static_cast<unsigned char*>(address), CAIRO_FORMAT_RGB24, width,
                                                      height, stride));
  // Ties the mapping to the surface: cairo calls unmap when the last reference goes, however many
  // pictures share it.
  if (cairo_surface_set_user_data(surface.get(), &key, pixels, unmap) != CAIRO_STATUS_SUCCESS) unmap(pixels);
  return surface;
}

// Fresh shared memory is zero, which is black in this format, and Poppler does not paint the
// paper.
void fillWhite(const Surface& surface) {
  const Canvas canvas(cairo_create(surface.get()));
  cairo_set_source_rgb(canvas.get(), 1, 1, 1);
  cairo_paint(canvas.get());
}

void copy(const Surface& from, const Surface& to) {
  const Canvas canvas(cairo_create(to.get()));
  cairo_set_source_surface(canvas.get(), from.get(), 0, 0);
  cairo_set_operator(canvas.get(), CAIRO_OPERATOR_SOURCE);
  cairo_paint(canvas.get());
}

void drawOn(const Surface& surface, const PageFile& file, const PictureRequest& request) {
  const Canvas canvas(cairo_create(surface.get()));
  // Moves before scaling, so the region counts in pixels. At scale 2 with region.left = 100, a
  // point at 60 lands on pixel 60 * 2 - 100 = 20.
  cairo_translate(canvas.get(), -request.region.left, -request.region.top);
  cairo_scale(canvas.get(), request.scale, request.scale);
  drawPageFile(canvas.get(), *file);
}

// Each part that is done is told with a byte.
constexpr std::string_view kPartDone("", 1);
// The values are the numbers of bytes received.
enum PartsDone { kNothing, kContents, kEverything };

void draw(const PictureRequest& request, const Picture& picture, SeparateProcess::Answer answer) {
  if (request.contents) {
    fillWhite(picture.paper);
    drawOn(picture.paper, request.contents, request);
  }
  // Copied before the first byte is sent, so that after one byte the whole picture already shows
  // the contents, even if the annotations fail.
  if (request.annotations) copy(picture.paper, picture.whole);
  answer(kPartDone);
  if (request.annotations) drawOn(picture.whole, request.annotations, request);
  answer(kPartDone);
}

}  // namespace

void drawPageFile(cairo_t* canvas, const std::string& file) {
  const OpenPageFile opened(file);
  if (opened.page()) poppler_page_render(opened.page(), canvas);
}

// A picture under way.
class Drawing {
 public:
  // The surfaces have to exist before the process starts, since it inherits their memory by
  // forking. The order of the members below ensures this.
  explicit Drawing(const PictureRequest& request)
      : picture_(emptyPicture(request)),
        process_([&](SeparateProcess::Answer answer) { draw(request, picture_, answer); }) {}

  int pipe() const { return process_.pipe(); }
  bool isOver(bool wait) { return process_.isOver(wait); }
  // To be asked for once it is over.
  Picture picture() {
    const size_t parts = process_.answer().size();
    // Without the first byte the copy in the whole picture cannot be relied on, so the paper
    // stands in for it.
    if (parts == kNothing) picture_.whole = picture_.paper;
    picture_.isComplete = parts == kEverything;
    // The pixels were written behind cairo's back, so it must drop what it remembers of them.
    for (const Surface* surface : {&picture_.paper, &picture_.whole})
      if (*surface) cairo_surface_mark_dirty(surface->get());
    return picture_;
  }

 private:
  // Kept paper is reused when no contents are to be drawn. Without annotations, paper and whole
  // are one and the same surface.
  static Picture emptyPicture(const PictureRequest& request) {
    const int width = request.region.right - request.region.left;
    const int height = request.region.bottom - request.region.top;
    Picture picture{request.paper, {}, request.scale, request.region};
    if (request.contents) picture.paper = sharedSurface(width, height);
    picture.whole = request.annotations ? sharedSurface(width, height) : picture.paper;
    return picture;
  }

  Picture picture_;
  SeparateProcess process_;  // ends first
};

Picture drawPicture(const PictureRequest& request) {
  Drawing drawing(request);
  drawing.isOver(true);
  return drawing.picture();
}

PageRenderer::PageRenderer() = default;
// Otherwise the main loop would call takeIn() on a destroyed renderer.
PageRenderer::~PageRenderer() { stopWatching(); }

void PageRenderer::draw(const PictureRequest& request, std::function<void(Picture)> done) {
  // The old watch goes before the old drawing and its pipe do. The callback of a replaced drawing
  // does not run.
  stopWatching();
  drawing_ = std::make_unique<Drawing>(request);
  done_ = std::move(done);
  // G_IO_HUP also wakes the loop when the process ends without having written anything.
  watch_ = g_unix_fd_add_full(
      G_PRIORITY_HIGH_IDLE, drawing_->pipe(), GIOCondition(G_IO_IN | G_IO_HUP),  // before the window is painted
      [](gint, GIOCondition, gpointer self) -> gboolean {
        static_cast<PageRenderer*>(self)->takeIn();
        // The first byte may come long before the second, so the watch stays until deliver()
        // removes it.
        return G_SOURCE_CONTINUE;
      },
      this, nullptr);
}

void PageRenderer::takeIn() {
  if (drawing_ && drawing_->isOver(false)) deliver();
}

void PageRenderer::finish() {
  if (drawing_ && drawing_->isOver(true)) deliver();
}

// Clears drawing_ and done_ before the call, so the callback may start the next drawing without
// having it wiped out afterwards.
void PageRenderer::deliver() {
  stopWatching();
  const Picture picture = drawing_->picture();
  drawing_.reset();
  std::exchange(done_, nullptr)(picture);
}

void PageRenderer::stopWatching() {
  if (watch_) g_source_remove(std::exchange(watch_, 0));
}

}  // namespace viewer
