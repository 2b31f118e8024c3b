// What the models give to the tools that draw new shapes on a page.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/core/values/CAgg.h"

CFPRect cropBoxOf(PDPage page);
// Cuts off what lies outside the page. Raises when nothing is left.
void confineToPage(PDPage page, CFPRect& rect);
void moveOntoPage(PDPage page, CFPRect& rect);  // in its size
// The rectangle between two corners, on the page.
CFPRect rectOnPage(PDPage page, const CFPPoint& corner, const CFPPoint& opposite);
CFPRect boundsOf(const CLayout& layout);  // of what it draws; without area when that is nothing
// Says in the properties where a new annotation lies, and that it is turned as its page.
void setUpPlace(PDPage page, const CFPRect& rect, CAgg& params);
