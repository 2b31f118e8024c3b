// The look of a selected rectangle on a page view: an outline with a handle in each corner (HVRect.h).
//
// Tools draw it, invert it while it follows the mouse, or have its place painted anew. Where an
// annotation is named, its rectangle on the page view is meant; without one nothing happens.
//
// Nothing in Marqel calls these: the viewer outlines selected comments, and what is dragged has a ghost
// (interaction/dragging/DragGhost.h).
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

void HVPageViewDrawRectHandles(HVPageView pageView, const HVRect& rect);  // in the page view's present color
void HVPageViewDrawRectWithHandles(HVPageView pageView, const HVRect& rect, const PDColorValue& color,
                                   int32_t lineWidth);
void HVPageViewDrawAnnotRectWithHandles(HVPageView pageView, PDAnnot annot,
                                        const PDColorValue* color,  // null: black
                                        int32_t lineWidth);

void HVPageViewInvalidateRectOutline(HVPageView pageView, const HVRect& rect, int32_t width);
void HVPageViewInvalidateRectHandles(HVPageView pageView, const HVRect& rect);
void HVPageViewInvalidateRectWithHandles(HVPageView pageView, const HVRect& rect, int32_t width);
void HVPageViewInvalidateAnnotRectWithHandles(HVPageView pageView, PDAnnot annot, int32_t width);

// Doing it twice takes it back.
void HVPageViewInvertRectWithHandles(HVPageView pageView, const HVRect& rect);
