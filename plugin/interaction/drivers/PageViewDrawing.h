// Passing feedback on a page view: rubber bands, lines under construction, the eraser's trace. It is drawn on the
// canvas of the comment's driver where there is one. Coordinates are those of the device; without a canvas nothing is
// drawn.
#pragma once

#include "host/api/HavrView.h"

enum CanvasMode : int32_t { kCanvasPaints = 0, kCanvasPaintsBlack = 1, kCanvasInverts = 2 };

// The driver is kNoAtom for that of the annotation, which may be null.
void miDrawLine(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                int32_t width, const PDColorValue* color, CanvasMode mode);
void miDrawRect(HSAtom driver, PDAnnot annot, HVPageView pageView, const HVRect& rect, CanvasMode mode);
// Draws a white line that covers half of the pixels under it.
void miDitherLine(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                  int32_t width);
void miInvalidateRect(HSAtom driver, PDAnnot annot, HVPageView pageView, const HVRect& rect);
