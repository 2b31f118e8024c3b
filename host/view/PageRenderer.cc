#include "host/view/PageRenderer.h"

#include <glib.h>
#include <poppler.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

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

Surface newPaper(int width, int height) {
  Surface surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height));
  const Canvas canvas(cairo_create(surface.get()));
  cairo_set_source_rgb(canvas.get(), 1, 1, 1);
  cairo_paint(canvas.get());
  return surface;
}

Surface copyOf(const Surface& surface, int width, int height) {
  Surface copy(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height));
  const Canvas canvas(cairo_create(copy.get()));
  cairo_set_source_surface(canvas.get(), surface.get(), 0, 0);
  cairo_set_operator(canvas.get(), CAIRO_OPERATOR_SOURCE);
  cairo_paint(canvas.get());
  return copy;
}

void drawOn(const Surface& surface, const PageFile& file, const PictureRequest& request) {
  const Canvas canvas(cairo_create(surface.get()));
  cairo_translate(canvas.get(), -request.region.left, -request.region.top);
  cairo_scale(canvas.get(), request.scale, request.scale);
  drawPageFile(canvas.get(), *file);
}

// Runs the call on the main loop of the program, before it redraws.
void callOnMainThread(std::function<void()> call) {
  g_idle_add_full(
      G_PRIORITY_HIGH_IDLE,
      [](gpointer data) -> gboolean {
        (*static_cast<std::function<void()>*>(data))();
        return G_SOURCE_REMOVE;
      },
      new std::function<void()>(std::move(call)),
      [](gpointer data) { delete static_cast<std::function<void()>*>(data); });
}

}  // namespace

void drawPageFile(cairo_t* canvas, const std::string& file) {
  static std::mutex& turn = *new std::mutex;  // the library shares its fonts between documents
  if (file.empty()) return;
  const std::lock_guard lock(turn);
  const Owned<GBytes, &g_bytes_unref> bytes(g_bytes_new_static(file.data(), file.size()));
  const Owned<PopplerDocument, &g_object_unref> document(
      poppler_document_new_from_bytes(bytes.get(), nullptr, nullptr));
  if (!document || poppler_document_get_n_pages(document.get()) < 1) return;
  const Owned<PopplerPage, &g_object_unref> page(poppler_document_get_page(document.get(), 0));
  if (page) poppler_page_render(page.get(), canvas);
}

Picture drawPicture(const PictureRequest& request) {
  const int width = request.region.right - request.region.left;
  const int height = request.region.bottom - request.region.top;
  Picture picture{request.paper, {}, request.scale, request.region};
  if (request.contents) {
    picture.paper = newPaper(width, height);
    drawOn(picture.paper, request.contents, request);
  }
  picture.whole = picture.paper;
  if (request.annotations) {
    picture.whole = copyOf(picture.paper, width, height);
    drawOn(picture.whole, request.annotations, request);
  }
  return picture;
}

// Shared with the thread and with calls that wait in the main loop.
struct PageRenderer::Work : std::enable_shared_from_this<Work> {
  using Done = std::function<void(Picture)>;

  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::pair<PictureRequest, Done>> requests;
  std::deque<std::pair<Picture, Done>> pictures;
  int unfinished = 0;
  bool ended = false;

  void drawAll() {
    std::unique_lock lock(mutex);
    while (changed.wait(lock, [this] { return ended || !requests.empty(); }), !ended) {
      auto [request, done] = std::move(requests.front());
      requests.pop_front();
      lock.unlock();
      Picture picture = drawPicture(request);
      request = {};
      lock.lock();
      pictures.emplace_back(std::move(picture), std::move(done));
      --unfinished;
      changed.notify_all();
      callOnMainThread([work = shared_from_this()] { work->deliver(); });
    }
  }

  void deliver() {
    std::unique_lock lock(mutex);
    while (!ended && !pictures.empty()) {
      auto [picture, done] = std::move(pictures.front());
      pictures.pop_front();
      lock.unlock();
      done(std::move(picture));
      lock.lock();
    }
  }
};

PageRenderer::PageRenderer() : work_(std::make_shared<Work>()) {
  thread_ = std::thread([work = work_] { work->drawAll(); });
}

PageRenderer::~PageRenderer() {
  {
    const std::lock_guard lock(work_->mutex);
    work_->ended = true;
  }
  work_->changed.notify_all();
  thread_.join();
}

void PageRenderer::draw(PictureRequest request, std::function<void(Picture)> done) {
  const std::lock_guard lock(work_->mutex);
  ++work_->unfinished;
  work_->requests.emplace_back(std::move(request), std::move(done));
  work_->changed.notify_all();
}

void PageRenderer::takeIn() { work_->deliver(); }

void PageRenderer::finish() {
  {
    std::unique_lock lock(work_->mutex);
    work_->changed.wait(lock, [this] { return work_->unfinished == 0; });
  }
  takeIn();
}

}  // namespace viewer
