#include "host/view/PageRenderer.h"

#include <fcntl.h>
#include <glib-unix.h>
#include <poll.h>
#include <poppler.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>

namespace viewer {
namespace {

template <auto Destroy>
struct Deleter {
  template <class Object>
  void operator()(Object* object) const {
    Destroy(object);
  }
};
template <class Object, auto Destroy>
using Owned = std::unique_ptr<Object, Deleter<Destroy>>;

using Canvas = Owned<cairo_t, &cairo_destroy>;

// Pixels in memory that a forked process writes for us. Without room there is an empty surface.
Surface sharedSurface(int width, int height) {
  struct Pixels {
    void* address;
    size_t size;
  };
  constexpr auto unmap = [](void* data) {
    const std::unique_ptr<Pixels> pixels(static_cast<Pixels*>(data));
    munmap(pixels->address, pixels->size);
  };
  const int stride = cairo_format_stride_for_width(CAIRO_FORMAT_RGB24, width);
  const size_t size = size_t(std::max(stride, 0)) * size_t(std::max(height, 0));
  void* const address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (address == MAP_FAILED) return Surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 0, 0));
  static const cairo_user_data_key_t key{};
  auto* const pixels = new Pixels{address, size};
  Surface surface(cairo_image_surface_create_for_data(static_cast<unsigned char*>(address), CAIRO_FORMAT_RGB24, width,
                                                      height, stride));
  if (cairo_surface_set_user_data(surface.get(), &key, pixels, unmap) != CAIRO_STATUS_SUCCESS) unmap(pixels);
  return surface;
}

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
  cairo_translate(canvas.get(), -request.region.left, -request.region.top);
  cairo_scale(canvas.get(), request.scale, request.scale);
  drawPageFile(canvas.get(), *file);
}

// What the drawing process tells through its pipe, a byte each.
enum Progress { kNothingDone, kContentsDone, kAllDone };

// The whole life of a drawing process.
[[noreturn]] void drawAndEnd(const PictureRequest& request, const Picture& picture, int progress) {
  constexpr rlimit kSeconds{10, 10};
  constexpr unsigned kSecondsOfWaiting = 60;  // a lock may have been held when the process began
  setrlimit(RLIMIT_CPU, &kSeconds);
  alarm(kSecondsOfWaiting);
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  stderr = std::fopen("/dev/null", "w");  // what the library says of strange fonts helps nobody
  const auto report = [progress] {
    if (write(progress, "", 1) != 1) _exit(1);
  };

  if (request.contents) {
    fillWhite(picture.paper);
    drawOn(picture.paper, request.contents, request);
  }
  if (request.annotations) copy(picture.paper, picture.whole);
  report();
  if (request.annotations) drawOn(picture.whole, request.annotations, request);
  report();
  _exit(0);
}

}  // namespace

void drawPageFile(cairo_t* canvas, const std::string& file) {
  if (file.empty()) return;
  const Owned<GBytes, &g_bytes_unref> bytes(g_bytes_new_static(file.data(), file.size()));
  const Owned<PopplerDocument, &g_object_unref> document(
      poppler_document_new_from_bytes(bytes.get(), nullptr, nullptr));
  if (!document || poppler_document_get_n_pages(document.get()) < 1) return;
  const Owned<PopplerPage, &g_object_unref> page(poppler_document_get_page(document.get(), 0));
  if (page) poppler_page_render(page.get(), canvas);
}

// A picture under way. The process ends with it.
class Drawing {
 public:
  explicit Drawing(const PictureRequest& request) : picture_{request.paper, {}, request.scale, request.region} {
    const int width = request.region.right - request.region.left;
    const int height = request.region.bottom - request.region.top;
    if (request.contents) picture_.paper = sharedSurface(width, height);
    picture_.whole = request.annotations ? sharedSurface(width, height) : picture_.paper;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return;
    pipe_ = ends[0];
    process_ = fork();
    if (process_ == 0) drawAndEnd(request, picture_, ends[1]);
    close(ends[1]);
  }
  ~Drawing() {
    if (pipe_ >= 0) close(pipe_);
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    while (waitpid(process_, nullptr, 0) < 0 && errno == EINTR) {
    }
  }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;

  int pipe() const { return pipe_; }

  // True when the process has ended, or never began.
  bool isOver(bool wait) {
    while (pipe_ >= 0) {
      pollfd event{pipe_, POLLIN, 0};
      const int ready = poll(&event, 1, wait ? -1 : 0);
      if (ready < 0 && errno == EINTR) continue;
      if (ready == 0) return false;
      char byte;
      if (ready < 0 || read(pipe_, &byte, 1) != 1) break;
      ++progress_;
    }
    return true;
  }

  // To be asked for once it is over.
  Picture picture() {
    if (progress_ == kNothingDone) picture_.whole = picture_.paper;
    picture_.isComplete = progress_ == kAllDone;
    for (const Surface* surface : {&picture_.paper, &picture_.whole}) cairo_surface_mark_dirty(surface->get());
    return picture_;
  }

 private:
  Picture picture_;
  pid_t process_ = -1;
  int pipe_ = -1;
  int progress_ = kNothingDone;
};

Picture drawPicture(const PictureRequest& request) {
  Drawing drawing(request);
  drawing.isOver(true);
  return drawing.picture();
}

PageRenderer::PageRenderer() = default;
PageRenderer::~PageRenderer() { stopWatching(); }

void PageRenderer::draw(const PictureRequest& request, std::function<void(Picture)> done) {
  stopWatching();
  drawing_ = std::make_unique<Drawing>(request);
  done_ = std::move(done);
  watch_ = g_unix_fd_add_full(
      G_PRIORITY_HIGH_IDLE, drawing_->pipe(), GIOCondition(G_IO_IN | G_IO_HUP),  // before the window is painted
      [](gint, GIOCondition, gpointer self) -> gboolean {
        static_cast<PageRenderer*>(self)->takeIn();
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
