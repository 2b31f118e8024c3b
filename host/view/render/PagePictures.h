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
  // `toScreen` may move a picture to where it can be shown faster; `changed` tells of a new one.
  PagePictures(PageView& view, std::function<Surface(const Surface&)> toScreen, std::function<void(int page)> changed);

  // Perhaps of another size, or not the newest. Null before the first one.
  const Picture* find(int page) const;

  void annotationsChanged(int page);  // -1: of all pages
  void contentsChanged(int page);     // -1: all pages
  void forget() { entries_.clear(); }
  // Starts what is missing. To be called after everything that changes what is shown.
  void update();
  // Takes over what was finished since, without waiting for the main loop.
  void takeIn() { renderer_.takeIn(); }
  // Returns when the pages on the screen are up to date.
  void finish();

 private:
  struct Entry {
    PageFile contents;
    PageFile annotations;
    Picture picture;
    bool hasContents = false;     // the file is up to date
    bool hasAnnotations = false;  // the same
    bool isDrawn = false;         // the picture shows the files
  };

  std::vector<int> wantedPages() const;
  HVRect wantedRegion(int page) const;
  bool isMissing(int page) const;
  void start(int page);
  void finished(int page, uint64_t version, Picture picture);
  void dropFarPages();

  PageView& view_;
  std::function<Surface(const Surface&)> toScreen_;
  std::function<void(int page)> changed_;
  std::map<int, Entry> entries_;
  int drawn_ = -1;         // the page that is being drawn
  uint64_t version_ = 0;   // grows when what is being drawn is out of date
  PageRenderer renderer_;  // ends first
};

}  // namespace viewer
