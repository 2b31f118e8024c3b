// Turns pages into pictures. Another process draws them: scrolling never waits for a page, and a page
// made to keep the drawing library busy for ever, or to bring it down, harms nobody.
//
// A page comes as a PDF file of that one page. What is printed on it and the annotations come as
// two files: when a comment changes, only the second is drawn again, over the kept first picture.
#pragma once

#include <cairo.h>

#include <functional>
#include <memory>
#include <string>

#include "host/api/HostTypes.h"
#include "host/view/render/Pixels.h"

namespace viewer {

using PageFile = std::shared_ptr<const std::string>;

// Draws the page of the file at once and in this process, its top left corner at the origin, a point
// as one unit. Nothing for a file that cannot be read.
void drawPageFile(cairo_t* canvas, const std::string& file);

struct PictureRequest {
  PageFile contents;     // null: `paper` holds them
  PageFile annotations;  // null: there are none
  Pixels paper;
  double scale = 1;
  HVRect region;  // the part to draw, in pixels of the page at that scale
};
struct Picture {
  Pixels paper;  // the contents alone
  Pixels whole;
  double scale = 1;
  HVRect region;
  bool isComplete = true;  // false when the page takes too long: then what was drawn until then
};

Picture drawPicture(const PictureRequest& request);

// Starts the drawing process, so that the first picture is there sooner: call it as early as possible.
void prepareDrawing();

class DrawingProcess;

// Draws one picture at a time.
class PageRenderer {
 public:
  PageRenderer();
  ~PageRenderer();
  PageRenderer(const PageRenderer&) = delete;
  PageRenderer& operator=(const PageRenderer&) = delete;

  // `done` runs from the main loop, or from one of the calls below; never after the renderer is gone.
  void draw(const PictureRequest& request, std::function<void(Picture)> done);
  // Hands the picture over if it is finished, or will be in so many milliseconds.
  void takeIn(int wait = 0);
  // Waits until the picture is finished, and hands it over.
  void finish();
  // Call this when nobody wants the picture any more.
  void giveUp();

 private:
  void deliver();
  void stopWatching();

  std::unique_ptr<DrawingProcess> process_;
  std::function<void(Picture)> done_;
  unsigned watch_ = 0;  // of the main loop
};

}  // namespace viewer
