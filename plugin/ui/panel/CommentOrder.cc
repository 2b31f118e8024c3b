/*
 * Works out the heading a comment stands under in the list and the values that place its row.
 * CommentGroup::of reduces a comment to one key for the chosen sorting, operator< orders the keys
 * and title turns a key back into text, so these three have to agree on what each field means.
 * CommentPlace::of gathers the page, dates and position of a single comment. Dates and heights are
 * stored negated, so that the later or higher one has the smaller value.
 */
#include "plugin/ui/panel/CommentOrder.h"

#include <algorithm>
#include <cstring>

#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CPDAnnotLess.h"
#include "plugin/model/StateModels.h"
#include "plugin/model/SubtypeInfo.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "resources/strings/comments-list.h"
#include "resources/strings/dates.h"
#include "resources/strings/review-states.h"

namespace {
constinit const CLazyAtom Unread_K{"Unread"};
}  // namespace

using enum SortType;

namespace {

// A year of 0 or less counts as no date, which also keeps the key of a real day below 0.
bool isDate(const HSTimeRec& time) { return time.year > 0; }

// The later the day, the smaller the number: -20240229. 0 for no date, which so comes last.
int32_t dayKey(const HSTimeRec& time) {
  if (!isDate(time)) return 0;
  // Converted first, because one moment can fall on different days: 23:30 UTC is already the next
  // day two hours further east.
  const HSTimeRec local = miTimeOnLocalClock(time);
  return -(local.year * 10000 + local.month * 100 + local.date);
}

// Takes the digits of dayKey apart: for -20240229, dividing by 10000 gives 2024, 202402 % 100
// gives month 2, and the last two digits give day 29.
CEStr dayTitle(int32_t key) {
  if (key == 0) return localized(IDS_DATE_INDETERMINATE);
  const HSTimeRec day{int16_t(-key / 10000), int16_t(-key / 100 % 100), int16_t(-key % 100), -1, -1, -1, -1, -1, -1};
  CHSText text;
  HavrView::writeDateText(&day, text.get());
  return CEStr(text.get());
}

// The atom's own text remains the name when no handler info replaces it.
CEStr kindName(HSAtom subtype) {
  CEStr name = Core::atomText(subtype);
  withSubtypeInfo(subtype, [&](const HVAnnotHandlerInfo& info) { name = info.name; });
  return name;
}

// A missing model and a missing state both become None_K, so callers never get kNoAtom.
HSAtom getAnnotState(const CPDAnnot& annot, const CommentSorting& sorting) {
  const CHVActionHandler* const model = findStateModel(annot.getDoc(), sorting.stateModel);
  const HSAtom state = model ? model->getCurrentState(&annot, sorting.stateUser) : kNoAtom;
  return state != kNoAtom ? state : None_K;
}

// The list is only sorted by models that all documents have.
CEStr stateTitle(HSAtom model, HSAtom state) {
  return state == None_K ? withoutMnemonic(localized(IDS_STATE_NONE)) : stateName(findStateModel({}, model), state);
}

bool hasVertices(HSAtom subtype) { return subtype == PolyLine_K || subtype == Polygon_K; }

// The box round a comment's own points, if it has any: its rectangle also holds the width of its line.
HSFixedRect ownRect(CAgg& params, HSAtom subtype) {
  // A line counts only with exactly two points and a polygon only with at least one vertex.
  // Anything else uses the stored rectangle, so calcBBox never gets an empty list.
  const bool isLine = subtype == Line_K && params[points_K].toVector().size() == 2;
  const bool isPolygon = hasVertices(subtype) && !params[vertices_K].toVector().empty();
  if (!isLine && !isPolygon) return params[rect_K].toFixedRect();
  std::vector<HSFixedPoint> points;
  for (CAgg& each : params[isLine ? points_K : vertices_K].toVector()) points.push_back(each.toFixedPoint());
  return CPDAnnotImpl::calcBBox(points);
}

}  // namespace

// --- Groups --------------------------------------------------------------------------------------------

CommentGroup CommentGroup::of(const CPDAnnot& annot, const CommentSorting& sorting) {
  // Each case fills just the field its sorting uses, so groups can be compared only if they were
  // made with the same sorting.
  switch (sorting.type) {
    case kSortByPage:
      return {.number = annot.getPage()};
    case kSortByAuthor: {
      CEStr author = std::move(annot.getParam(author_K).toEStr());
      // An empty author becomes a null string, which CEStrIntlLess puts ahead of all names.
      return {.name = author.isEmpty() ? CEStr() : std::move(author)};
    }
    case kSortByDate: {
      CAgg dates = annot.getParams({modDate_K, creationDate_K});
      return {.number = dayKey(listedDate(dates))};
    }
    case kSortByType:
      return {.name = kindName(listedSubtype(annot))};
    case kSortByState:
      return {.state = getAnnotState(annot, sorting)};
    case kSortByColor:
      return {.number = colorSortKey(listedColor(annot))};
    case kSortByMarked:  // who has never touched the checkmark has not set it
      // False becomes 0 and true 1, so unmarked comments come first.
      return {.number = getAnnotState(annot, sorting) == Marked_K};
  }
  return {};
}

// Needs the sorting that made the group, since number alone may be a page, a day, a colour or a
// checkmark.
CEStr CommentGroup::title(const CommentSorting& sorting) const {
  switch (sorting.type) {
    case kSortByPage:
      // Pages are counted from 0 but shown from 1, so number 4 reads as 5.
      return localized(IDS_PANEL_PAGE).replace("%d", CEStr(number + 1));
    case kSortByAuthor:
      return name.isEmpty() ? localized(IDS_PANEL_NO_AUTHOR) : name;
    case kSortByDate:
      return dayTitle(number);
    case kSortByType:
      return name;
    case kSortByState:
      return stateTitle(sorting.stateModel, state);
    case kSortByColor:
      return {};
    case kSortByMarked:
      return stateTitle(sorting.stateModel, number ? Marked_K : Unmarked_K);
  }
  return {};
}

// Fields that the sorting does not use are equal on both sides, so the one in use decides.
bool operator<(const CommentGroup& a, const CommentGroup& b) {
  if (a.number != b.number) return a.number < b.number;
  if (a.state != b.state) return HSAtomStateLess()(a.state, b.state);
  return CEStrIntlLess()(a.name, b.name);
}

std::size_t CommentGroup::Hash::operator()(const CommentGroup& group) const {
  return std::hash<CEStr>()(group.name) ^ std::size_t(group.number) ^ group.state;
}

// Null comes before any text. Two nulls give false both ways, as a strict ordering requires.
bool CEStrIntlLess::operator()(const CEStr& a, const CEStr& b) const {
  if (a.isNull() || b.isNull()) return !b.isNull();
  return CHSText(a.utf16()) < CHSText(b.utf16());
}

// Unread leads and None_K closes. Between them names run in descending order, so "Rejected" stands
// before "Accepted".
bool HSAtomStateLess::operator()(HSAtom a, HSAtom b) const {
  const auto rank = [](HSAtom state) { return state == Unread_K ? 0 : state == None_K ? 2 : 1; };
  if (rank(a) != rank(b)) return rank(a) < rank(b);
  return std::strcmp(Core::atomText(a), Core::atomText(b)) > 0;
}

// --- Rows ----------------------------------------------------------------------------------------------

CommentPlace CommentPlace::of(const CPDAnnot& annot, SortType type) {
  const bool isByDate = type == kSortByDate;
  // Vertices are requested only if hasRoomForDrawing agrees; without them ownRect settles for the
  // rectangle.
  const bool readsVertices =
      !isByDate && hasVertices(annot.getSubtype()) && PDModel::hasRoomForDrawing(annot.getAnnot());
  const HSAtom vertices = readsVertices ? HSAtom(vertices_K) : kNoAtom;
  CAgg params = isByDate ? annot.getParams({modDate_K, creationDate_K, seqNum_K})
                         : annot.getParams({rect_K, points_K, vertices, creationDate_K, seqNum_K});
  CommentPlace place{.page = annot.getPage(),
                     .created = miTimeSeconds(params[creationDate_K].toHSTimeRec()),
                     .index = params[seqNum_K].toHSInt32()};
  if (isByDate) {
    place.age = -miTimeSeconds(listedDate(params));
  } else {
    const HSFixedRect rect = RectAsRead(annot, ownRect(params, annot.getSubtype()));
    // Tops of 700 and 500 become -700 and -500. Widening before the negation keeps the lowest
    // 32-bit value from overflowing.
    place.down = -int64_t(rect.top);
    place.right = rect.left;
  }
  return place;
}

// --- Kinds, colours and dates ----------------------------------------------------------------------------

HSAtom listedSubtype(const CPDAnnot& annot) {
  // Squiggly and straight underlines thus share one group when sorted by type.
  const HSAtom subtype = annot.getSubtype();
  return subtype == Squiggly_K ? Underline_K : subtype;
}

PDColorValue listedColor(const CPDAnnot& annot) {
  PDColorValue color =
      annot.getParam(annot.getSubtype() == FreeText_K ? fillColor_K : strokeColor_K).toPDColorValueRec();
  // Brings colours from other colour spaces to the form that colorSortKey compares.
  HFPDColorValueConvert(color, kColorRGB);
  return color;
}

// The caller must have fetched both date keys into params. A comment without a modification date
// is listed by its creation.
HSTimeRec listedDate(CAgg& params) {
  const HSTimeRec changed = params[modDate_K].toHSTimeRec();
  return isDate(changed) ? changed : params[creationDate_K].toHSTimeRec();
}

// Hue fills the highest bits and so decides first, then saturation, then brightness. Yellow (255,
// 255, 0) gets hue 32, green 64 and blue 128. Pure red (255, 0, 0) takes the green == least
// branch, 160 - 32 * (0 - 255) / 255 = 192, and so comes last, while orange (255, 128, 0) gets 17.
int32_t colorSortKey(const PDColorValue& color) {
  const auto [red, green, blue] = HFPDColorValueGetRGB(color);
  const int32_t most = std::max({red, green, blue}), least = std::min({red, green, blue});
  const int32_t spread = most - least;
  // Greys have no hue, and returning here avoids a division by zero. Their key is at most 255
  // while other colours start at 1 << 16, so greys come first, from black to white.
  if (spread == 0) return most;
  const int32_t hue = red == least     ? 96 - 32 * (green - blue) / spread
                      : green == least ? 160 - 32 * (blue - red) / spread
                                       : 32 - 32 * (red - green) / spread;
  return hue << 16 | (255 * spread / most) << 8 | most;
}
