/*
 * Brings a pop-up note into the visible part of its page view, and tells whether the comments list
 * keeps pop-ups hidden. The move is worked out in device pixels and carried back into the page's
 * coordinates, where the note's rectangle is stored.
 */
#include "plugin/ui/comments/PopupNotes.h"

#include "host/api/viewer/Panels.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/CHVPoint.h"

namespace {

// How far a stretch has to move to lie between two limits. The end wins over the start.
int32_t wayInto(int32_t start, int32_t length, int32_t low, int32_t high) {
  // With limits 0 and 100, a stretch of 30 that starts at 90 ends at 120 and moves by -20. One of
  // 130 that starts at 0 moves by -30: its start is cut off, its end shows.
  if (start + length > high) return high - (start + length);
  return start < low ? low - start : 0;
}

}  // namespace

// A note keeps its size whatever the zoom, and hangs from its top left corner.
void HVMakePopupInView(HVDoc document, CPDAnnot* annot) {
  const PDAnnot popup = annot->getPopup();
  const HVPageView pageView = HavrView::pageViewOf(document);
  if (!popup || !pageView) return;
  const CHVPageViewPageSwitch onItsPage(pageView, annot->getPage());
  HVRect aperture;
  HavrView::visibleArea(pageView, &aperture);
  HSFixedRect fixed;
  PDModel::annotationRect(popup, &fixed);
  CFPRect rect = CFPRect::fromFixed(fixed);

  float across = 1, down = 1;
  HavrView::scaleFactors(pageView, &across, &down);
  // Takes the zoom out of the scale: at across 2 and a zoom of 2 * kFixedOne it is 1, and a note
  // 200 points wide covers 200 pixels.
  const double pixelsForPoint = across * kFixedOne / HavrView::pageViewZoom(pageView);
  const CHVPoint corner(pageView, CFPPoint{rect.left, rect.top});
  const CHVPoint moved(
      corner.x + wayInto(corner.x, int32_t(rect.width() * pixelsForPoint), aperture.left, aperture.right),
      corner.y + wayInto(corner.y, int32_t(rect.height() * pixelsForPoint), aperture.top, aperture.bottom));
  // A note that is already in view is not written to.
  if (moved == corner) return;
  const CFPPoint place = moved.toUserSpace(pageView);
  fixed = rect.offset(place.h - rect.left, place.v - rect.top).toFixedRect();
  PDModel::setAnnotationRect(popup, &fixed);
}

bool summPaneIsHidingPopups(HVDoc document) {
  return document && HavrViewUserInterface::panelIsShown(document, AnnotManager_K) &&
         HavrView::booleanPreference("HVGeneral", "HidePopupIfShowSummary", true);
}
