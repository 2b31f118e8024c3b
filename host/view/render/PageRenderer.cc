#include "host/view/render/PageRenderer.h"

#include <glib-unix.h>
#include <poll.h>

#include "host/pdf/pages/OpenPageFile.h"
#include "host/view/render/DrawingProcess.h"

namespace viewer {

void drawPageFile(cairo_t* canvas, const std::string& file) { OpenPageFile(file).draw(canvas); }

void prepareDrawing() { DrawingProcess::prepare(); }

Picture drawPicture(const PictureRequest& request) {
  static PageRenderer renderer;
  Picture drawn;
  renderer.draw(request, [&drawn](Picture picture) { drawn = std::move(picture); });
  renderer.finish();
  return drawn;
}

PageRenderer::PageRenderer() = default;
PageRenderer::~PageRenderer() { stopWatching(); }

// A process that still draws what nobody wants any more goes, and so does one that has come to its end.
void PageRenderer::draw(const PictureRequest& request, std::function<void(Picture)> done) {
  stopWatching();
  if (!process_ || !process_->isReady()) process_ = DrawingProcess::take();
  process_->begin(request);
  done_ = std::move(done);
  watch_ = g_unix_fd_add_full(
      G_PRIORITY_HIGH_IDLE, process_->pipe(), GIOCondition(G_IO_IN | G_IO_HUP),  // before the window is painted
      [](gint, GIOCondition, gpointer self) -> gboolean {
        static_cast<PageRenderer*>(self)->takeIn();
        return G_SOURCE_CONTINUE;
      },
      this, nullptr);
}

void PageRenderer::takeIn(int wait) {
  if (!done_) return;  // before the first picture there is no process either
  if (pollfd news{process_->pipe(), POLLIN, 0}; wait > 0 && !process_->isOver(false)) poll(&news, 1, wait);
  if (process_->isOver(false)) deliver();
}

void PageRenderer::giveUp() {
  stopWatching();
  if (process_) process_->giveUp();
  done_ = nullptr;
}

void PageRenderer::finish() {
  if (done_ && process_->isOver(true)) deliver();
}

void PageRenderer::deliver() {
  stopWatching();
  std::exchange(done_, nullptr)(process_->picture());
}

void PageRenderer::stopWatching() {
  if (watch_) g_source_remove(std::exchange(watch_, 0));
}

}  // namespace viewer
