// The pictures of the pages that a view shows: those on the screen come first, their neighbours
// when there is time. A changed comment costs only the drawing of the comments of its page.
#pragma once

#include <functional>
#include <map>

#include "host/view/page/PageView.h"
#include "host/view/render/PageRenderer.h"

namespace viewer {

class PagePictures {
 public:
  using ToScreen = std::function<Surface(const Pixels& picture, const Surface& old)>;  // the old one may be null
  struct Shown {
    Surface surface;
    double scale = 1;
    HVRect region;             // in pixels of the page at that scale
    bool hasComments = false;  // a new page shows without them until all can be drawn
  };

  // `changed` tells of a new picture.
  PagePictures(PageView& view, ToScreen toScreen, std::function<void(int page)> changed);
  ~PagePictures();
  PagePictures(const PagePictures&) = delete;
  PagePictures& operator=(const PagePictures&) = delete;

  // Answers a picture that may be of another size, or not the newest. Null before the first one.
  const Shown* find(int page) const;

  void annotationsChanged(int page);  // -1: of all pages
  void contentsChanged(int page);     // -1: all pages
  void forget() { entries_.clear(); }
  // Starts what is missing. Call this after everything that changes what is shown.
  void update();
  // Takes over what was finished since, without waiting for the main loop.
  void takeIn() { renderer_.takeIn(); }
  // Returns when the pages on the screen are up to date.
  void finish();

 private:
  struct Entry {
    PageFile contents;
    PageFile annotations;
    Pixels paper;  // the contents alone
    Shown shown;
    bool hasContents = false;     // the file is up to date
    bool hasAnnotations = false;  // the same
    bool isDrawn = false;         // the picture shows the files
  };

  std::vector<int> wantedPages() const;
  HVRect wantedRegion(int page) const;
  bool isMissing(int page) const;
  bool isShownMissing() const;  // one that is on the screen
  void start(int page);
  void updateLater();
  void finished(int page, uint64_t version, bool hasComments, Picture picture);
  void dropFarPages();

  PageView& view_;
  ToScreen toScreen_;
  std::function<void(int page)> changed_;
  std::map<int, Entry> entries_;
  int drawn_ = -1;         // the page that is being drawn
  unsigned later_ = 0;     // of the main loop
  uint64_t version_ = 0;   // grows when what is being drawn is out of date
  PageRenderer renderer_;  // ends first
};

}  // namespace viewer
