// An annotation on a page view: its page, its place, and bringing it into sight.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

// The shown page that the annotation is on; null when it is on none of them. An annotation
// that does not name its page learns it, without a mark on the document. The page is the host's again
// at the next idle time: use it at once, release nothing.
PDPage HFHVPageViewGetPDPageFromAnnot(HVPageView pageView, PDAnnot annot);

// Goes to the page (a negative number: that of the annotation) and scrolls the annotation into the middle
// of the view, unless all of it is seen. Where a part is seen, the view goes neither up nor down.
void HFHVAnnotScrollIntoView(HVPageView pageView, int32_t page, PDAnnot annot);

// Answers the rectangle of the annotation in whole pixels, with regard to flags such as "no zoom". The matrix, if it is
// wanted, maps the normal appearance onto the page view; false when that cannot be done.
bool HFHVPageViewGetAnnotRect(HVPageView pageView, PDAnnot annot, HVRect& deviceRect, HSFixedMatrix* matrix = nullptr);
