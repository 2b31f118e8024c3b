// Lines and shapes that follow the mouse while a tool makes or changes something on a page.
//
// They are drawn over the page in black, straight onto the screen. The box round all of them is kept,
// and painting it anew at the end of the drag wipes them away:
//
//   mdBeginDrawDrag();
//   while (HavrView::mouseButtonHeld()) mdInvertLine(pageView, x1, y1, x2, y2);
//   mdEndDrawDrag(pageView);
//
// All numbers are in device space. What is drawn too far out for X is left out.
//
// Nothing in Marqel calls these: its tools show a ghost (interaction/dragging/DragGhost.h).
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

void mdInvertLine(HVPageView pageView, int32_t x1, int32_t y1, int32_t x2, int32_t y2);
void mdInvertEllipse(HVPageView pageView, const HVRect& box);
// Counterclockwise; angles in radians.
void mdInvertArc(HVPageView pageView, double x, double y, double radius, double startAngle, double endAngle);

// --- When they are drawn ---
void mdSetDrawSelection(bool isDrawn);

void mdBeginDrawDrag();
void mdEndDrawDrag(HVPageView pageView);
// The same for tools whose selection is drawn (or not) before and after the drag, and the other way round during it.
void mdBeginDrawSelectionDrag(bool selectionIsDrawn);
void mdEndDrawSelectionDrag(HVPageView pageView, bool selectionIsDrawn);

// --- The box round all that was drawn ---
void mdInitializeInvalidateRect();
void mdAddToInvalidateRect(int32_t x1, int32_t y1, int32_t x2, int32_t y2);
HVRect mdGetInvalidateRect();                                      // all zero while there is none
void mdDoInvalidateRect(HVPageView pageView, const HVRect& rect);  // with a margin for the width of the lines

// A line that stays on the page until that part is painted again. Its red, green and blue are the first three
// components of the color.
void mdDrawLine(HVPageView pageView, const PDColorValue& color, int32_t width, int32_t x1, int32_t y1, int32_t x2,
                int32_t y2);
// Paints what is invalid, now.
void mdRefreshUpdates(HVPageView pageView);
