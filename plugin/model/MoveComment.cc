/*
 * Recognises when a request to change properties amounts to one rigid move, a turn in quarters and
 * a shift, and then rewrites the coordinates themselves. TakeMove() lets moveIn() judge the
 * request, changes the page, has carryOut() write the entries, and strips the place keys from the
 * record; a request that moveIn() turns down stays in the record untouched. MoveComment() and
 * TurnComment() come from the other end: moveAndTurn() works out the new rectangle, callout line,
 * page and angle and hands them to setParams() as a user edit.
 */
#include "plugin/model/MoveComment.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

#include "host/api/Mox.h"
#include "host/api/MoxNumbers.h"
#include "host/api/MoxWrites.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/WithinReach.h"

namespace {

constexpr HSFixed kSamePlace = kFixedOne / 1000;  // that much comes out of rounding

// In C++ the remainder keeps the sign, hence the second round: -90 becomes 270, and 450 becomes
// 90.
int32_t positive(int32_t degrees) { return (degrees % 360 + 360) % 360; }

// Each round is a quarter turn counterclockwise about the origin, so (3, 1) goes to (-1, 3). It
// needs an angle from positive(): a negative one would not turn at all.
HSFixedPoint turned(HSFixedPoint point, int32_t degrees) {
  for (int32_t i = 0; i < degrees / 90; i++) point = {HFFixedDifference(0, point.v), point.h};
  return point;
}

int32_t pageRotation(PDDoc document, int32_t page) { return PDModel::pageRotation(CSmartPDPage(document, page)); }

// Whether the annotation stands upright, as notes and attached files do: their upper left corner keeps its place.
bool staysUpright(PDAnnot annot) { return PDModel::annotationFlags(annot) & kAnnotNoRotate; }

// --- What the record asks for ------------------------------------------------------------------------------

std::initializer_list<HSAtom> placeKeys() {
  // Static because the elements of an initializer_list live only as long as the list first made
  // from them; a local one would leave the caller with dangling keys.
  static const std::initializer_list<HSAtom> keys = {rect_K,     point_K, points_K, vertices_K,
                                                     gestures_K, quads_K, callout_K};
  return keys;
}

// The points that a property names, and how many each part of it has.
struct Outline {
  std::vector<HSFixedPoint> points;
  // One size for each add(). Without them, strokes of 3 and 2 points would pass for strokes of 2
  // and 3. It stays empty for properties that do not go through add().
  std::vector<std::size_t> parts;

  void add(CAgg points) {
    const CAgg::Vector& list = points.toVectorOf(CAgg::kFixedPoint);
    for (const CAgg& point : list) this->points.push_back(*point.getIf<CAgg::kFixedPoint>());
    parts.push_back(list.size());
  }

  static Outline of(HSAtom key, CAgg value) {
    Outline outline;
    if (key == rect_K) {
      const HSFixedRect rect = CFPRect(value.toCFPRect()).normalize().toFixedRect();
      outline.points = {{rect.left, rect.bottom}, {rect.right, rect.top}};
    } else if (key == point_K) {
      outline.points = {value.toFixedPoint()};
    } else if (key == gestures_K) {
      for (CAgg& stroke : value.toVector()) outline.add(std::move(stroke));
    } else if (key == quads_K) {
      for (CAgg& each : value.toVector()) {
        const HSFixedQuad& quad = each.toFixedQuad();
        for (HSFixedPoint corner : {quad.topLeft, quad.topRight, quad.bottomLeft, quad.bottomRight})
          outline.points.push_back(corner);
      }
    } else if (key == callout_K) {
      const CAgg::Vector& numbers = value.toVectorOf(CAgg::kDouble);
      // Takes the numbers in pairs; an odd one at the end is skipped.
      for (std::size_t i = 1; i < numbers.size(); i += 2)
        outline.points.push_back(CFPPoint{numbers[i - 1].todouble(), numbers[i].todouble()}.toFixedPoint());
    } else {
      outline.add(std::move(value));
    }
    return outline;
  }
};

// A turn about the origin, and then a shift.
struct Move {
  int32_t page = -1;
  int32_t degrees = 0;
  HSFixedPoint shift = {};

  HSFixedPoint operator()(HSFixedPoint point) const {
    // The turn comes first, so the shift is always measured from the turned point. agrees() and
    // shiftToSamePlace() compute it that way.
    point = turned(point, degrees);
    return {HFFixedSum(point.h, shift.h), HFFixedSum(point.v, shift.v)};
  }
};

HSFixedRect movedRect(const HSFixedRect& rect, const Move& move) {
  // A quarter turn makes the corners change roles: left 1, bottom 2, right 5, top 4 gives (-2, 1)
  // and (-4, 5), with left and right swapped. Hence the result goes through HSFixedRectUpright().
  const HSFixedPoint corner = move({rect.left, rect.bottom}), opposite = move({rect.right, rect.top});
  return HSFixedRectUpright({.left = corner.h, .top = opposite.v, .right = opposite.h, .bottom = corner.v});
}

// Whoever names only the page gets the comment at its old place, or as near to it as there is room once it has turned.
HSFixedPoint shiftToSamePlace(CPDAnnotImpl& annot, const Move& move) {
  // Expects a move whose shift is still zero. Turning about the origin takes the rectangle far
  // from its place, so its centre is brought back first, and then the rectangle is fitted into the
  // crop box of the target page. The result is the distance from the turned rectangle, not from
  // the present one.
  const HSFixedRect rect = annot.getFixedRect(), turned = movedRect(rect, move);
  const HSFixedPoint centre = HFFixedRectGetMidPoint(rect), now = HFFixedRectGetMidPoint(turned);
  HSFixedRect place = turned, page;
  HFFixedRectOffset(place, HFFixedDifference(centre.h, now.h), HFFixedDifference(centre.v, now.v));
  PDModel::pageCropBox(CSmartPDPage(annot.getDoc(), move.page), &page);
  HFFixedRectContain(place, page);
  return {HFFixedDifference(place.left, turned.left), HFFixedDifference(place.top, turned.top)};
}

// Whether a shift takes the one to the other. All properties of a comment have to agree on it.
bool agrees(HSAtom key, const CAgg& present, const CAgg& wanted, int32_t degrees, std::optional<HSFixedPoint>& shift) {
  const bool isRect = key == rect_K;
  // A rectangle is turned as a whole, since its corners change roles; the points of other
  // properties keep their order and are turned one by one below.
  Outline from = Outline::of(key, isRect ? movedRect(present.toFixedRect(), {.degrees = degrees}) : present);
  const Outline to = Outline::of(key, wanted);
  if (from.points.size() != to.points.size() || from.parts != to.parts) return false;
  if (!isRect)
    for (HSFixedPoint& point : from.points) point = turned(point, degrees);
  for (std::size_t i = 0; i < to.points.size(); i++) {
    const HSFixedPoint by{HFFixedDifference(to.points[i].h, from.points[i].h),
                          HFFixedDifference(to.points[i].v, from.points[i].v)};
    // The first pair of points sets the shift, and each later one must match it, also under the
    // next key, since the caller passes the same optional again. A rectangle that goes by (10, 0)
    // and a vertex that goes by (10, 5) are no common move.
    if (!shift) shift = by;
    // Widened first, because the difference of two fixed numbers may not fit their own type.
    if (std::abs(int64_t{by.h} - shift->h) > kSamePlace || std::abs(int64_t{by.v} - shift->v) > kSamePlace)
      return false;
  }
  return true;
}

// A line without /L gets new points from its rectangle.
bool isLineWithoutPoints(const CPDAnnotImpl& annot) {
  HSFixed points[4] = {};
  return annot.getSubtype() == Line_K && Mox::entryNumbers(annot.getDictionary(), L_K, points, 4) != 4;
}

// Whether the comment moves as a whole. If only the box of a callout goes elsewhere, its line still points at the same
// place.
bool hangsTogether(const CAgg& present, CAgg& params) {
  const CAgg::Vector* const line = present[callout_K].getIf<CAgg::kVector>();
  const bool hasBox = CPDAnnotImpl::given(params, rect_K), hasCallout = CPDAnnotImpl::given(params, callout_K);
  // Without a line nothing can come apart. Otherwise box and line must be given together or both
  // be left out.
  return !line || line->empty() || hasBox == hasCallout;
}

// No result means that the request is more than a move and has to be written as it stands. A Move
// that changes nothing is still a result: the place keys are then settled.
std::optional<Move> moveIn(CPDAnnotImpl& annot, CAgg& params) {
  const auto isGiven = [&params](HSAtom key) { return CPDAnnotImpl::given(params, key) != nullptr; };
  const int32_t from = annot.getPage();
  CAgg* const page = CPDAnnotImpl::given(params, page_K);
  Move move{.page = page ? page->toHSInt32() : from};
  const bool changesPage = move.page != from;
  const bool hasPlace = std::ranges::any_of(placeKeys(), isGiven);
  // A comment that is on no page has no place to start from. A new angle with neither another page
  // nor a place also ends here.
  if (from < 0 || move.page < 0 || move.page >= PDModel::countPages(annot.getDoc()) || (!changesPage && !hasPlace))
    return {};
  if (isLineWithoutPoints(annot)) return {};

  if (CAgg* rotation = CPDAnnotImpl::given(params, rotate_K)) {
    // The record names the new angle, not the turn: from 270 to 0 is a turn of 90. An angle
    // without a place does not tell where the comment should lie, so it is turned down even when
    // the page changes.
    move.degrees = positive(rotation->toHSInt32() - annot.getRotate());
    if (move.degrees % 90 != 0 || !hasPlace) return {};
  } else if (changesPage) {
    // The comment turns by as much as the pages differ, to look the same on the screen: from a
    // page turned by 90 to one at 0 it is 270.
    move.degrees = positive(pageRotation(annot.getDoc(), move.page) - annot.getPageRotation());
  }
  // The points of an upright comment are compared unturned. move.degrees keeps the turn, because
  // carryOut() still has to add it to the angle.
  const int32_t degrees = staysUpright(annot.getAnnot()) ? 0 : move.degrees;
  if (!hasPlace) {
    if (degrees != 0) move.shift = shiftToSamePlace(annot, move);
    return move;
  }

  CPDParamsRequest request(placeKeys());
  annot.getParams(request);
  const CAgg present = std::move(request).takeParams();
  std::optional<HSFixedPoint> shift;
  for (HSAtom key : placeKeys())
    if (isGiven(key) && !agrees(key, present[key], params[key], degrees, shift)) return {};
  if (shift) move.shift = *shift;
  // A box given at its present place does not come apart from its callout line, so hangsTogether()
  // matters only when something shifts or turns.
  const bool isElsewhere = degrees != 0 || move.shift.h != 0 || move.shift.v != 0;
  return !isElsewhere || hangsTogether(present, params) ? std::optional(move) : std::nullopt;
}

// --- Carrying it out ---------------------------------------------------------------------------------------

// Moves the points in an array of coordinates, or in an array of such arrays. What else stands there stays.
MoxObj movedPoints(MoxObj array, const Move& move, int depth = 0) {
  // An array of nothing but numbers is one list of coordinates. Any other is copied element by
  // element, and lists inside it are moved down to two levels below the outermost; deeper arrays
  // go over as they are, which also bounds the recursion.
  constexpr int kDeepest = 2;
  const int32_t length = Mox::arrayLength(array);
  const MoxDoc document = Mox::documentOfObject(array);
  std::vector<HSFixed> numbers(static_cast<std::size_t>(length));
  if (Mox::readNumbers(array, numbers.data(), length) == length) {
    if (!std::ranges::all_of(numbers, [](HSFixed number) { return IsWithinReach(number); }))
      raiseHostError(kErrorOutOfReach);
    // Numbers go in pairs of h and v; a last one without a partner keeps its value.
    for (std::size_t i = 1; i < numbers.size(); i += 2) {
      const HSFixedPoint point = move({numbers[i - 1], numbers[i]});
      numbers[i - 1] = point.h;
      numbers[i] = point.v;
    }
    return Mox::newNumbers(document, numbers.data(), length);
  }
  const MoxObj moved = Mox::newArray(document, false, length);
  for (int32_t i = 0; i < length; i++) {
    const MoxObj element = Mox::elementValue(array, i);
    const bool isList = Mox::objectType(element) == kMoxArray && depth < kDeepest;
    Mox::putElement(moved, i, isList ? movedPoints(element, move, depth + 1) : element);
  }
  return moved;
}

CFPRect turnedMargins(CFPRect margins, int32_t degrees) {
  // A margin belongs to a side, and counterclockwise the left side becomes the bottom one. Left 1,
  // top 2, right 3, bottom 4 turn into bottom 1, left 2, top 3, right 4.
  for (int32_t i = 0; i < degrees / 90; i++)
    margins = {.bottom = margins.left, .left = margins.top, .right = margins.bottom, .top = margins.right};
  return margins;
}

// Moves all points of the comment. Observers are told of the new rectangle only, which is enough.
void carryOut(CPDAnnotImpl& annot, Move move) {
  static constinit const CLazyAtom Path_K("Path");
  const MoxObj dictionary = annot.getDictionary();
  if (staysUpright(annot.getAnnot()))
    annot.setInt(Rotate_K, positive(annot.getRotate() + std::exchange(move.degrees, 0)));
  if (move.degrees == 0 && move.shift.h == 0 && move.shift.v == 0) return;

  for (HSAtom key : std::initializer_list<HSAtom>{L_K, Vertices_K, InkList_K, QuadPoints_K, CL_K, Path_K})
    if (const MoxObj points = Mox::entryValue(dictionary, key); Mox::objectType(points) == kMoxArray)
      Mox::putEntry(dictionary, key, movedPoints(points, move));
  if (move.degrees != 0) {
    annot.turnWithLook(move.degrees);
    if (const std::optional<CFPRect> margins = annot.getRect(RD_K)) {
      const CFPRect turned = turnedMargins(*margins, move.degrees);
      annot.setRect(RD_K, &turned);
    }
  }
  // The rectangle comes last, so that whoever hears of it finds the points already moved.
  const CFPRect rect = CFPRect::fromFixed(movedRect(annot.getRect(Rect_K).value_or(CFPRect()).toFixedRect(), move));
  annot.setRect(Rect_K, &rect);
}

void moveAndTurn(CPDAnnot& annot, int32_t page, int32_t degrees, const CFPPoint& from, const CFPPoint& to) {
  if (page == annot.getPage() && degrees == 0 && from == to) return;
  const auto moved = [&](CFPPoint point) {
    // `from` lands on `to` whatever the turn. With from (10, 10), to (50, 20) and 90 degrees, (12,
    // 10) becomes (2, 0), then (0, 2), and ends at (50, 22).
    return point.offset(-from.h, -from.v).quickRotate(degrees).offset(to.h, to.v);
  };
  CAgg present = annot.getParams({rect_K, rotate_K, callout_K});
  CFPRect& rect = present[rect_K].toCFPRect();
  if (staysUpright(annot.getAnnot())) {
    // Only the upper left corner follows the turn; the box keeps its width and height.
    const CFPPoint corner{rect.left, rect.top}, now = moved(corner);
    rect.offset(now.h - corner.h, now.v - corner.v);
  } else {
    rect.offset(-from.h, -from.v).rotate(degrees).offset(to.h, to.v);
  }

  CAgg params;
  if (page != annot.getPage()) params[page_K] = page;
  // Written as the resulting angle, since moveIn() subtracts the present one: 270 turned by 180
  // gives 90.
  if (degrees != 0) params[rotate_K] = positive(present[rotate_K].toHSInt32() + degrees);
  params[rect_K] = rect;
  if (CAgg::Vector& line = present[callout_K].toVectorOf(CAgg::kDouble); !line.empty()) {
    for (std::size_t i = 1; i < line.size(); i += 2) {
      const CFPPoint point = moved({line[i - 1].todouble(), line[i].todouble()});
      line[i - 1] = point.h;
      line[i] = point.v;
    }
    // The line has to go along with the rectangle: a box without it would fail hangsTogether().
    params[callout_K] = std::move(line);
  }
  annot.setParams(std::move(params), kUserEdit);
}

}  // namespace

void TakeMove(CPDAnnotImpl& annot, CAgg& params) {
  const std::optional<Move> move = moveIn(annot, params);
  if (!move) return;
  // Only after moveIn(), which measures the turn against the rotation of the old page.
  if (move->page != annot.getPage()) annot.addToPage(move->page);
  carryOut(annot, *move);
  // Each place key that was given agreed with the move, so none holds anything still to be
  // written.
  for (HSAtom key : placeKeys()) params.remove(key);
  for (HSAtom key : {HSAtom(page_K), HSAtom(rotate_K)}) params.remove(key);
}

void MoveComment(CPDAnnot& annot, int32_t page, const CFPPoint& from, const CFPPoint& to) {
  // May be negative, as from a page at 180 to one at 90; positive() makes 270 of it.
  const int32_t degrees =
      page == annot.getPage() ? 0 : pageRotation(annot.getDoc(), page) - pageRotation(annot.getDoc(), annot.getPage());
  moveAndTurn(annot, page, positive(degrees), from, to);
}

void TurnComment(CPDAnnot& annot, int32_t degrees, const CFPPoint& from, const CFPPoint& to) {
  moveAndTurn(annot, annot.getPage(), positive(degrees), from, to);
}
