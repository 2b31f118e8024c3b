// Table "COMMENTS", served by Marqel: what other plug-ins can do with comments.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gCommentsHFT = nullptr;

// A line, polyline or polygon that a tool is drawing, and the measure beside it.
struct CommentLineProperties {
  HSAtom intent = kNoAtom;  // the comment to be made: Line, LineArrow, Polygon, PolygonCloud ...
  HSAtom arrowBegin = kNoAtom, arrowEnd = kNoAtom;  // endings of a line; kNoAtom: those of new lines
  HSAtom spareAtom = kNoAtom;
  double leaderLength = 0, leaderExtend = 0, leaderOffset = 0;  // of a line, in points
  HSText measureText = nullptr;                                 // the measure; null: none
  MoxDoc moxDoc;                                                // where the form is made
  bool layOutShape = false;                                     // false: only the measure
  const PDColorValue* shapeColor = nullptr;                     // of a line; null: that of new lines
  const PDColorValue* measureColor = nullptr;
  const HSFixedPoint* snapPoint = nullptr;  // marked with a small square; null: none
  bool fillSnap = false;
  HSFixedPoint labelAnchor;  // the measure stands to the lower right of it
};

namespace COMMENTS {

// These answer a form with the picture of a shape that is being drawn on a page view, and the box round it. The null
// object when something that they need is missing.
inline constexpr HostOperation<&gCommentsHFT, 12,
                               void(HVPageView pageView, const HSFixedPoint* start, const HSFixedPoint* end,
                                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds)>
    layOutLine{"layOutLine"};
inline constexpr HostOperation<&gCommentsHFT, 13,
                               void(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds)>
    layOutPolyLine{"layOutPolyLine"};
inline constexpr HostOperation<&gCommentsHFT, 14,
                               void(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds)>
    layOutPolygon{"layOutPolygon"};

// A new cabinet, destroyed by the caller, with all that is below the object. Streams, and what is
// reached a second time, are empty entries.
inline constexpr HostOperation<&gCommentsHFT, 17, HSCabinet(MoxObj object)> cabinetFromObject{"cabinetFromObject"};
// A new object in the document. The cabinet stays the caller's.
inline constexpr HostOperation<&gCommentsHFT, 18, MoxObj(PDDoc document, HSCabinet cabinet)> objectFromCabinet{
    "objectFromCabinet"};

}  // namespace COMMENTS
