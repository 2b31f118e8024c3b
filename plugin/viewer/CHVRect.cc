/*
 * Converts rectangles between a page view and its page, passing fixed-point values to the host.
 */
#include "plugin/viewer/CHVRect.h"

#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"

CHVRect::CHVRect(HVPageView pageView, const CFPRect& rect) {
  if (!pageView) raiseHostError(kErrorBadParameter);
  const HSFixedRect fixed = rect.toFixedRect();
  // The object itself is the output: the host fills the inherited HVRect fields.
  HavrView::rectToDevice(pageView, &fixed, this);
}

CFPRect CHVRect::toUserSpace(HVPageView pageView) const {
  if (!pageView) raiseHostError(kErrorBadParameter);
  HSFixedRect rect;
  HavrView::rectToPage(pageView, this, &rect);
  return CFPRect::fromFixed(rect);
}
