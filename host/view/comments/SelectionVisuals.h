// The outlines and handles of selected comments, as their handlers describe them (host/api/viewer/SelectionVisuals.h).
#pragma once

#include <gtk/gtk.h>

#include "host/api/HostTypes.h"

namespace viewer {

class PageView;

// This also paints a plain frame round the selected comments that have no handler but the host's.
void paintSelectionVisuals(cairo_t* cairo, PageView& view, int page, const GdkColor& color);

PDAnnot ownerOfHandleAt(PageView& view, int page, int x, int y);  // null when no handle is at the device point

}  // namespace viewer
