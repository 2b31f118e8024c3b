/*
 * Keeps the form that it is given and, at each drawing, works out a centred rectangle for it
 * within the frame.
 */
#include "plugin/ui/properties/CStampPreview.h"

#include "plugin/viewer/HFHVDraw.h"

void CStampPreview::setStamp(MoxObj form) {
  form_ = form;
  redraw();
}

void CStampPreview::DoDraw(UITPort port, const HVRect& frame) {
  if (!form_) return;
  const auto [width, height] = GetScaledAndConstrainedDimensions(GetMatrixTransformedBBox(form_),
                                                                 frame.right - frame.left, frame.bottom - frame.top);
  // In a frame from 10 to 110 a width of 40 gives left = (10 + 110 - 40) / 2 = 40, which leaves 30
  // on either side.
  const int32_t left = (frame.left + frame.right - width) / 2, top = (frame.top + frame.bottom - height) / 2;
  HVDrawMoxObjInUITPort(form_, frame, {left, top, left + width, top + height}, port, true);  // as on paper
}
