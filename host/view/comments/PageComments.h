// Remembers what the handlers have said of the comments of a page view's pages: whether they show, how, and where.
//
// It is kept until something on that page changes, so that a move of the pointer asks only the handlers of what lies
// below it.
#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

class PageView;

struct CommentLook {
  enum Source {
    kNotAsked,       // see ask()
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

  // Answers the comments from the lowest layer up, without what is hidden. Links and form fields are among them, with
  // an empty box. Whoever needs their looks asks for them first.
  std::shared_ptr<const List> on(int page);
  // Asks the handlers how they look. Some are only drawn now, and a page may have thousands: when there was no time for
  // all, this answers false, and the next call goes on.
  bool ask(int page, std::chrono::milliseconds time = std::chrono::hours(1));
  // Answers the topmost comment at the device point; null when there is none.
  PDAnnot at(int x, int y);
  bool isShown(PDAnnot comment, int page);
  CommentLook lookOf(PDAnnot comment);  // asked anew

  void forget(int page);  // -1: all pages
  // True while the comment is being asked how it looks: what it changes of itself then is no news.
  bool isAsking(PDAnnot comment) const { return asking_ == comment; }
  // The pointer or the selection may have changed how the comment looks: its page is drawn again if so.
  void reconsider(PDAnnot comment);

  // Paints what handlers draw themselves over the picture of the page, such as status marks.
  void paint(int page, const HVRect& area);

 private:
  struct Page {
    List list;
    std::unordered_map<PDAnnot, size_t> indexOf;
    size_t asked = 0;  // so many of them have told how they look
  };
  std::shared_ptr<Page> known(int page);  // asks the handlers if need be
  void readPlaces(int page, List& list);
  void readPlace(const HVRect& origin, ShownComment& comment);

  PageView& view_;
  PDAnnot asking_;
  std::map<int, std::shared_ptr<Page>> pages_;
  double scale_ = 0;  // at which they were asked
};

}  // namespace viewer
