/*
 * Builds one form out of a shape, a snap mark and a measure text. The three entry points differ
 * only in the function that lays out their shape; layOutWithMeasure() checks the arguments and
 * runs the steps in a fixed order. The shape comes first, in page coordinates. Then an
 * UprightLayout turns the coordinates of the same layout for the mark and the text, and at the end
 * the bounds and the form are taken from it.
 */
#include "plugin/model/types/CommentLayouts.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PKStream.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/lines/CPDLineTools.h"
#include "plugin/model/types/shapes/CPDPolyLine.h"
#include "plugin/model/types/shapes/CPDPolygon.h"
#include "plugin/model/types/shapes/ShapeTools.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"

namespace {

// The mark and the measure stand upright on turned pages, too: they are drawn in coordinates that turn with the page.
class UprightLayout {
 public:
  // Turns the layout for good: whatever is added later is in upright coordinates, so this must not
  // be constructed before the shape is laid out.
  UprightLayout(CLayout& layout, PDPage page) : layout_(layout), rotation_(PDModel::pageRotation(page)) {
    HSFixedMatrix matrix;
    HFFixedMatrixRotate(matrix, rotation_);
    layout_.concatMatrix(matrix);
  }
  CFPPoint toUpright(HSFixedPoint point) const {
    // The inverse of the page's rotation: 90 becomes 270, and the remainder brings 360 back to 0
    // on a page that is not turned.
    return CFPPoint::fromFixed(point).quickRotate((360 - rotation_) % 360);
  }
  void growBox(const HSFixedRect& rect) {
    for (const HSFixed h : {rect.left, rect.right})
      for (const HSFixed v : {rect.top, rect.bottom}) layout_.updateBBox(h, v, true);
  }

 private:
  CLayout& layout_;
  int32_t rotation_;
};

// The square at the snap point is as large on screen at every zoom, but never smaller than half a point.
void layOutMeasureSnap(const CommentLineProperties& properties, CLayout& layout, UprightLayout& upright,
                       HVPageView pageView) {
  if (!properties.snapPoint) return;
  // At zoom 1 the half side is 3 points, at zoom 4 it is 0.75, which is as large on screen. From
  // zoom 12 on the lower limit of 0.25 holds.
  const double half = std::max(0.25, 3 / HavrSupport::fixedToDouble(HavrView::pageViewZoom(pageView)));
  const auto [h, v] = upright.toUpright(*properties.snapPoint);
  const HSFixed lineWidth = layout.getLineWidth();
  layout.setLineWidth(kFixedOne / 4);
  // The sides are given as lower, left, right and upper, so v comes first and last.
  const HSFixedRect square = CFPRect{v - half, h - half, h + half, v + half}.toFixedRect();
  layout.rect(square);
  properties.fillSnap ? layout.fillStroke() : layout.stroke();
  upright.growBox(square);
  layout.setLineWidth(lineWidth);
}

void layOutMeasureValue(const CommentLineProperties& properties, CLayout& layout, UprightLayout& upright) {
  constexpr double kMargin = 5;
  if (!properties.measureText) return;
  const CAgg defaults = gCPDAnnotFactory->getDefaults(Line_K, LineDimension_K);
  // The text needs a variable of its own: the attributes below take only what get() hands out, and
  // both calls that flow the text use it.
  const CHSText font = CAgg(FontGetBaseName(defaults[textFont_K].toHSAtom())).toCHSText();
  ATSTextAttributesRec attributes{.font = font.get(), .size = 9 * kFixedOne, .alignment = 1, .isLabel = true};
  if (properties.measureColor) attributes.color = *properties.measureColor;

  // The size of the text is not known before it is laid out. It is flowed once into a scratch
  // layout with practically endless room, just to measure it, and then again into a box of that
  // size.
  CLayout scratch;
  scratch.initComplexLayout(properties.moxDoc);
  scratch.flowComplexRichTextString(properties.measureText, attributes,
                                    {.left = 0, .top = INT32_MAX, .right = INT32_MAX, .bottom = 0}, false);
  const CFPRect extent = CFPRect::fromFixed(scratch.getComplexTextExtent());

  // The box hangs to the lower right of the anchor. For an upright anchor at (100, 200) and a text
  // of 40 by 12, the corner is (105, 195), and the box reaches from 105 to 145 across and from 183
  // to 195 upwards.
  const CFPPoint corner = upright.toUpright(properties.labelAnchor).offset(kMargin, -kMargin);
  const HSFixedRect box =
      CFPRect{corner.v - extent.height(), corner.h, corner.h + extent.width(), corner.v}.toFixedRect();
  layout.initComplexLayout(properties.moxDoc);
  layout.flowComplexRichTextString(properties.measureText, attributes, box, false);
  upright.growBox(box);
}

template <class LayOutShape>
void layOutWithMeasure(HVPageView pageView, const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds,
                       LayOutShape layOutShape) {
  // Cleared before the checks, so a caller whose arguments are refused finds the null object and
  // no leftover. The bounds stay untouched in that case.
  if (form) *form = {};
  const PDPage page = pageView ? HavrView::pageOfPageView(pageView) : PDPage();
  if (!page || !properties || !properties->moxDoc || !form) return;
  CLayout layout;
  // The member is the caller's wish to have the shape drawn; the parameter of the same name is the
  // function that draws it.
  if (properties->layOutShape) layOutShape(layout, page);
  if (properties->snapPoint || properties->measureText) {
    UprightLayout upright(layout, page);
    // Set after the shape, which therefore keeps its own colours. The text gets this colour
    // through its attributes.
    if (properties->measureColor) {
      layout.setFillColor(*properties->measureColor);
      layout.setStrokeColor(*properties->measureColor);
    }
    layOutMeasureSnap(*properties, layout, upright, pageView);
    layOutMeasureValue(*properties, layout, upright);
  }
  if (bounds) *bounds = boundsOf(layout).toFixedRect();
  *form = layout.createStream(properties->moxDoc);
  // With good arguments the null object would look like a refusal, so a form is made straight from
  // a new stream instead.
  if (!*form) *form = PKStreamToXObject(MoxStreamNew(properties->moxDoc, ""));
}

CFPPoints toPoints(const HSFixedPoint* points, int32_t count) {
  CFPPoints result;
  // A null pointer or a count of zero or less gives an empty list.
  for (int32_t i = 0; points && i < count; ++i) result.push_back(CFPPoint::fromFixed(points[i]));
  return result;
}

}  // namespace

void CommentDoLineLayout(HVPageView pageView, const HSFixedPoint* start, const HSFixedPoint* end,
                         const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds) {
  layOutWithMeasure(pageView, properties, form, bounds, [&](CLayout& layout, PDPage page) {
    // Without both ends the line is left out, but the mark and the measure are still drawn. The
    // properties can be dereferenced here, because layOutWithMeasure() has checked them before it
    // calls this.
    if (start && end)
      PDLineDoLayOutCreationGhost(layout, *properties, page, CFPPoint::fromFixed(*start), CFPPoint::fromFixed(*end));
  });
}

void CommentDoPolyLineLayout(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                             const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds) {
  layOutWithMeasure(pageView, properties, form, bounds,
                    [&](CLayout& layout, PDPage) { PDPolyLineDoLayOutCreationGhost(layout, toPoints(points, count)); });
}

void CommentDoPolygonLayout(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                            const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds) {
  layOutWithMeasure(pageView, properties, form, bounds, [&](CLayout& layout, PDPage) {
    PDPolygonDoLayOutCreationGhost(layout, properties->intent, toPoints(points, count));
  });
}
