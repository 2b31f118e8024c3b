/*
 * Keeps the outlines, quads and handles that handlers describe for their comments, paints them
 * over the page and tells what lies under the pointer. A handler makes a visual, fills it and
 * completes it through the table filled at the end; until it is complete, liesOn() refuses it for
 * painting and for hits alike. Places stay in user space in the registry that visuals() answers,
 * and ToDevice converts them at each use, so zooming and scrolling need no update of the visuals.
 * Selected comments that look as in the file get a plain frame instead.
 */
#include "host/view/comments/SelectionVisuals.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <unordered_map>
#include <vector>

#include "host/api/viewer/SelectionVisuals.h"
#include "host/core/FixedNumbers.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/ViewStart.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/page/ShownDocuments.h"

namespace {
// Used for user space and for device pixels alike; what has passed through ToDevice is in pixels.
struct Point {
  double x, y;
};
using Line = std::vector<Point>;
}  // namespace

// All places are in user space.
struct HVSelectionVisualRec {
  struct Handle {
    HVDragHandleType type;
    Point place;
    bool isShown = false;
  };

  PDAnnot annotation;
  PDDoc document;
  // One entry for each call of setVisualOutline. A line is drawn as given and is not closed by
  // itself.
  std::vector<Line> outlines = {};
  std::vector<Line> quads = {};
  std::vector<Handle> handles = {};  // the id of each is its index plus one
  // A visual under construction is neither painted nor hit.
  bool isComplete = false;
};

namespace viewer {
namespace {

using Visual = HVSelectionVisualRec;

// The outer size: the path runs 3.5 pixels from the middle, and half of the one pixel line lies
// outside it.
constexpr double kHandleSize = 8;   // pixels
constexpr double kHandleReach = 6;  // from its middle

// The registry owns the visuals, while handlers hold the bare pointer that is also the key. Each
// visual has its own allocation, so that pointer stays valid when the map grows. The map itself is
// never destroyed, not even at exit.
std::unordered_map<const Visual*, std::unique_ptr<Visual>>& visuals() {
  static auto& all = *new std::unordered_map<const Visual*, std::unique_ptr<Visual>>;
  return all;
}

void repaint(const Visual& visual) {
  if (PageView* view = findPageView(HavrView::pageViewOf(HavrView::documentShowing(visual.document))))
    view->invalidateAll();
}

// A selected comment that is not drawn, such as a reply, shows no visual either.
bool liesOn(const Visual& visual, PageView& view, int page) {
  // The cheap tests come first. A point beside the pages gives a negative page, which must not
  // reach isShown().
  return visual.isComplete && visual.document == view.document() && page >= 0 &&
         view.comments().isShown(visual.annotation, page);
}

// Turns the points of a visual into device points, as its comment is shown.
class ToDevice {
 public:
  ToDevice(PageView& view, int page, PDAnnot comment) : matrix_(view.toDevice(page)) {
    // Only comments with one of these flags need a matrix of their own. Which flags hold is up to
    // the look, which lookOf() asks for anew, so making this object can call a handler.
    if (PDModel::annotationFlags(comment) & (kAnnotNoZoom | kAnnotNoRotate))
      matrix_ = view.toDevice(page, view.comments().lookOf(comment).flags, annotationRectOf(comment));
  }
  Point operator()(Point point) const {
    cairo_matrix_transform_point(&matrix_, &point.x, &point.y);
    return point;
  }

 private:
  cairo_matrix_t matrix_;
};

// --- Painting --------------------------------------------------------------------------------------

void addLine(cairo_t* cairo, const Line& line, const ToDevice& toDevice) {
  // Begins a line apart from the one before. Without it, the first cairo_line_to would join this
  // line to the end of the last; with it, that call only sets the starting point.
  cairo_new_sub_path(cairo);
  for (const Point& point : line) {
    const auto [x, y] = toDevice(point);
    cairo_line_to(cairo, std::floor(x) + 0.5, std::floor(y) + 0.5);  // the middle of a pixel: it stays sharp
  }
}

// Handles are round if they move one point or turn the comment, and square if they resize it.
void paintHandle(cairo_t* cairo, HVDragHandleType type, Point place, const GdkColor& color) {
  // Whole numbers for the middle put the edges on pixel middles: a place at 100.3 becomes 100, the
  // edges lie at 96.5 and 103.5, and the line fills the columns 96 to 103, eight in all.
  const double x = std::round(place.x), y = std::round(place.y), radius = (kHandleSize - 1) / 2;
  if (type == kHVDragVertex || type == kHVDragRotate)
    cairo_arc(cairo, x, y, radius + 0.25, 0, 2 * M_PI);
  else
    cairo_rectangle(cairo, x - radius, y - radius, 2 * radius, 2 * radius);
  cairo_set_source_rgb(cairo, 1, 1, 1);
  // Keeps the path, so that the same shape is stroked over its white filling.
  cairo_fill_preserve(cairo);
  gdk_cairo_set_source_color(cairo, &color);
  cairo_stroke(cairo);
}

void paintVisual(cairo_t* cairo, const Visual& visual, const ToDevice& toDevice, const GdkColor& color) {
  for (const Line& line : visual.outlines) addLine(cairo, line, toDevice);
  for (const Line& line : visual.quads) addLine(cairo, line, toDevice);
  gdk_cairo_set_source_color(cairo, &color);
  // Stroking also empties the path. The handles rely on that: an arc would otherwise be joined to
  // the last outline by a line.
  cairo_stroke(cairo);
  for (const Visual::Handle& handle : visual.handles)
    if (handle.isShown) paintHandle(cairo, handle.type, toDevice(handle.place), color);
}

void paintPlainFrames(cairo_t* cairo, PageView& view, int page, const GdkColor& color) {
  const HVRect origin = view.pageRect(page);
  // The list is held for the whole loop, so it outlives a forget() of its page. Nobody is asked
  // for looks here: a comment still at kNotAsked gets no frame this time.
  for (const auto list = view.comments().on(page); const ShownComment& comment : *list) {
    if (comment.look.source != CommentLook::kAsInFile || !isSelected(view.shownDocument(), comment.annotation))
      continue;
    const HVRect& box = comment.box;
    // The frame goes round the box, not over it. With the origin at 0, a box from 10 to 30 gives a
    // rectangle from 9.5 to 30.5, whose line fills the columns 9 and 30.
    cairo_rectangle(cairo, origin.left + box.left - 0.5, origin.top + box.top - 0.5, box.right - box.left + 1,
                    box.bottom - box.top + 1);
  }
  gdk_cairo_set_source_color(cairo, &color);
  cairo_stroke(cairo);
}

// --- Hit tests -------------------------------------------------------------------------------------

double distanceOf(Point a, Point b) { return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)); }

// How near a handle must be. One takes a comment by its middle to move it: where it is so small that handles are in
// reach from there, they have to be nearer than the middle.
double reachAt(Point point, const Visual& visual, const ToDevice& toDevice) {
  // Up to 24 pixels on its shorter side a comment counts as small, so a long flat one does too.
  constexpr double kSmall = 4 * kHandleReach, kOnMiddle = 1;  // a line can have a handle right there
  const HSFixedRect rect = annotationRectOf(visual.annotation);
  const Point corner = toDevice({toDouble(rect.left), toDouble(rect.bottom)});
  const Point opposite = toDevice({toDouble(rect.right), toDouble(rect.top)});
  // The page may be turned, so either corner can have the larger coordinates.
  if (std::min(std::abs(corner.x - opposite.x), std::abs(corner.y - opposite.y)) > kSmall) return kHandleReach;
  const Point middle{(corner.x + opposite.x) / 2, (corner.y + opposite.y) / 2};
  // In a comment of 10 by 10 pixels the corner handles are 5 from the middle. There the reach is
  // 1, so the comment is moved; 4 pixels towards a corner the reach is 5 and the handle 1 away, so
  // it is taken.
  return std::min(kHandleReach, distanceOf(middle, point) + kOnMiddle);
}

// Answers the id of the nearest shown handle, its index plus one, or 0 when none is in reach.
int32_t handleAt(const Visual& visual, PageView& view, int page, int x, int y) {
  if (visual.handles.empty() || !liesOn(visual, view, page)) return 0;
  const ToDevice toDevice(view, page, visual.annotation);
  const Point point{double(x), double(y)};
  int32_t found = 0;
  // The reach serves as the first distance to beat. A handle must be strictly nearer, so of two
  // equally near the earlier one wins.
  double nearest = reachAt(point, visual, toDevice);
  for (size_t index = 0; index < visual.handles.size(); ++index) {
    const double distance = distanceOf(toDevice(visual.handles[index].place), point);
    if (!visual.handles[index].isShown || distance >= nearest) continue;
    nearest = distance;
    found = int32_t(index) + 1;
  }
  return found;
}

double distanceToSegment(Point point, Point from, Point to) {
  const double dx = to.x - from.x, dy = to.y - from.y, squared = dx * dx + dy * dy;
  // Where on the segment the point falls, 0 being its start and 1 its end. Two equal ends would
  // divide by zero and count as a single point.
  const double along = squared > 0 ? ((point.x - from.x) * dx + (point.y - from.y) * dy) / squared : 0;
  // Beyond an end, that end counts: from (0, 0) to (10, 0), the point (13, 4) gives 1.3, is held
  // at 1, and is 5 away.
  const double within = std::clamp(along, 0.0, 1.0);
  return std::hypot(from.x + within * dx - point.x, from.y + within * dy - point.y);
}

// Only the outlines count, neither the quads nor what the lines enclose. The tolerance is in
// pixels, since both ends are converted before measuring.
bool outlineIsHit(HVSelectionVisual visual, HVPageView handle, int32_t x, int32_t y, int32_t tolerance) {
  PageView& view = pageViewOf(handle);
  const int page = view.pageAt(x, y);
  if (!liesOn(*visual, view, page)) return false;
  const ToDevice toDevice(view, page, visual->annotation);
  for (const Line& line : visual->outlines)
    for (size_t end = 1; end < line.size(); ++end)
      if (distanceToSegment({double(x), double(y)}, toDevice(line[end - 1]), toDevice(line[end])) <= tolerance)
        return true;
  return false;
}

// --- The operations --------------------------------------------------------------------------------

HVSelectionVisual newVisual(PDAnnot annotation) {
  const Document* const document = ObjectStore::of(dictionaryOf(annotation)).document();
  if (!document) raise(kErrorBadParameter, "the annotation is in no document");
  auto visual = std::make_unique<Visual>(Visual{annotation, document->handle()});
  // Taken before the move, which leaves the local pointer null.
  Visual* const made = visual.get();
  visuals().emplace(made, std::move(visual));
  return made;
}

void setQuads(HVSelectionVisual visual, int32_t count, const HSFixedQuad* quads) {
  // Quads are replaced as a whole, unlike outlines, which add up.
  visual->quads.clear();
  for (const HSFixedQuad& quad : std::span(quads, size_t(count))) {
    Line& line = visual->quads.emplace_back();
    // The corners go round the quad, and the first comes again to close it.
    for (const HSFixedPoint& corner : {quad.topLeft, quad.topRight, quad.bottomRight, quad.bottomLeft, quad.topLeft})
      line.push_back({toDouble(corner.h), toDouble(corner.v)});
  }
}

}  // namespace

void paintSelectionVisuals(cairo_t* cairo, PageView& view, int page, const GdkColor& color) {
  cairo_save(cairo);
  cairo_set_line_width(cairo, 1);
  // Ends reach half a pixel further, so that the pixels in which a line starts and ends are filled
  // wholly.
  cairo_set_line_cap(cairo, CAIRO_LINE_CAP_SQUARE);
  paintPlainFrames(cairo, view, page, color);
  // Asking how a comment is shown may make its handler replace the visual.
  std::vector<Visual> shown;
  for (const auto& [key, visual] : visuals())
    if (liesOn(*visual, view, page)) shown.push_back(*visual);
  // These are copies, so a handler asked by ToDevice may destroy or replace its visual meanwhile.
  // Each needs its own matrix, as the flags of its comment may change it.
  for (const Visual& visual : shown) paintVisual(cairo, visual, ToDevice(view, page, visual.annotation), color);
  cairo_restore(cairo);
}

// The first visual with a handle in reach answers; distances are compared within one visual, not
// between two.
PDAnnot ownerOfHandleAt(PageView& view, int page, int x, int y) {
  view.comments().on(page);  // no handler is asked while the visuals are walked
  for (const auto& [key, visual] : visuals())
    if (handleAt(*visual, view, page, x, y)) return visual->annotation;
  return {};
}

void provideSelectionVisuals() {
  using namespace HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<newSelectionVisual, &newVisual>();
  table.provide<destroySelectionVisual, [](HVSelectionVisual visual) {
    // Taken out of the registry first, so that the new picture lacks it, yet alive until repaint()
    // has read its document. An unknown pointer gives an empty node and nothing happens.
    if (const auto node = visuals().extract(visual)) repaint(*node.mapped());
  }>();
  table.provide<completeVisual, [](HVSelectionVisual visual) {
    visual->isComplete = true;
    repaint(*visual);
  }>();
  table.provide<setVisualOutline, [](HVSelectionVisual visual, int32_t count, const double* x, const double* y) {
    Line& line = visual->outlines.emplace_back();
    for (int32_t index = 0; index < count; ++index) line.push_back({x[index], y[index]});
  }>();
  table.provide<setVisualQuads, &setQuads>();
  table.provide<addVisualHandle, [](HVSelectionVisual visual, HVDragHandleType type, double x, double y) {
    visual->handles.push_back({type, {x, y}});
    // The new size is the index plus one, hence the id.
    return int32_t(visual->handles.size());
  }>();
  table.provide<showVisualHandle, [](HVSelectionVisual visual, int32_t handle, bool show) {
    // An id of 0 wraps round to the largest size_t, so at() throws, as for any id that was never
    // given out.
    visual->handles.at(size_t(handle) - 1).isShown = show;
  }>();
  table.provide<visualHandleAtPoint, [](HVSelectionVisual visual, HVPageView handle, int32_t x, int32_t y) {
    PageView& view = pageViewOf(handle);
    return handleAt(*visual, view, view.pageAt(x, y), x, y);
  }>();
  table.provide<visualOutlineIsHit, &outlineIsHit>();
}

}  // namespace viewer
