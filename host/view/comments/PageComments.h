// What the handlers have said of the comments of a page view's pages: whether they show, how, and where.
//
// It is kept until something on that page changes, so that a move of the pointer asks only the handlers of what lies
// below it.
#pragma once

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

class PageView;

struct CommentLook {
  enum Source {
    kAsInFile,       // its own /AP and flags
    kAppearance,     // the form below, which may be null
    kDrawnByHandler  // over the picture of the page
  } source = kAsInFile;
  MoxObj appearance = {};
  uint32_t flags = 0;  // kAnnotNoZoom and kAnnotNoRotate, as far as they hold
  friend bool operator==(const CommentLook&, const CommentLook&) = default;
};

struct ShownComment {
  PDAnnot annotation;
  HSFixed layer = 0;
  HVRect box;  // the handler's view box, in pixels from the top left corner of the page
  CommentLook look;
};

class PageComments {
 public:
  using List = std::vector<ShownComment>;

  explicit PageComments(PageView& view) : view_(view) {}

  // From the lowest layer up, without what is hidden. Links and form fields are among them, with an empty box.
  std::shared_ptr<const List> on(int page);
  // The topmost comment at the device point; null when there is none.
  PDAnnot at(int x, int y);
  bool isShown(PDAnnot comment, int page);
  CommentLook lookOf(PDAnnot comment);  // asked anew

  void forget(int page);  // -1: all pages
  // The pointer or the selection may have changed how the comment looks: its page is drawn again if so.
  void reconsider(PDAnnot comment);

  // What handlers draw themselves over the picture of the page, such as status marks.
  void paint(int page, const HVRect& area);

 private:
  struct Page {
    List list;
    std::unordered_map<PDAnnot, size_t> indexOf;
  };
  std::shared_ptr<const Page> known(int page);  // asks the handlers if need be
  void readPlaces(int page, List& list);

  PageView& view_;
  std::map<int, std::shared_ptr<const Page>> pages_;
  double scale_ = 0;  // at which they were asked
};

}  // namespace viewer
