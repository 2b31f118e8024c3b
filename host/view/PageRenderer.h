// Turns pages into pictures, on a thread of its own, so that scrolling never waits for a page.
//
// A page comes as a PDF file of that one page. What is printed on it and the annotations come as
// two files: when a comment changes, only the second is drawn again, over the kept first picture.
#pragma once

#include <cairo.h>

#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <utility>

#include "host/api/HostTypes.h"

namespace viewer {

class Surface {
 public:
  Surface() = default;
  explicit Surface(cairo_surface_t* surface) : surface_(surface) {}  // takes over the reference
  Surface(const Surface& other) : surface_(cairo_surface_reference(other.surface_)) {}
  Surface(Surface&& other) noexcept : surface_(std::exchange(other.surface_, nullptr)) {}
  Surface& operator=(Surface other) noexcept {
    std::swap(surface_, other.surface_);
    return *this;
  }
  ~Surface() { cairo_surface_destroy(surface_); }

  cairo_surface_t* get() const { return surface_; }
  explicit operator bool() const { return surface_ != nullptr; }

 private:
  cairo_surface_t* surface_ = nullptr;
};

using PageFile = std::shared_ptr<const std::string>;

// Draws the page of the file, its top left corner at the origin, a point as one unit. Nothing for
// a file that cannot be read. Any thread may call it; the calls take turns.
void drawPageFile(cairo_t* canvas, const std::string& file);

struct PictureRequest {
  PageFile contents;     // null: `paper` holds them
  PageFile annotations;  // null: there are none
  Surface paper;
  double scale = 1;
  HVRect region;  // the part to draw, in pixels of the page at that scale
};
struct Picture {
  Surface paper;  // the contents alone
  Surface whole;
  double scale = 1;
  HVRect region;
};

Picture drawPicture(const PictureRequest& request);

class PageRenderer {
 public:
  PageRenderer();
  ~PageRenderer();  // waits for the picture that is being drawn
  PageRenderer(const PageRenderer&) = delete;
  PageRenderer& operator=(const PageRenderer&) = delete;

  // `done` runs on the caller's thread, from its main loop; never after the renderer is gone.
  void draw(PictureRequest request, std::function<void(Picture)> done);
  // Runs what is to be done for pictures that are finished.
  void takeIn();
  // Waits until nothing is being drawn, and runs what is to be done then.
  void finish();

 private:
  struct Work;
  std::shared_ptr<Work> work_;
  std::thread thread_;
};

}  // namespace viewer
