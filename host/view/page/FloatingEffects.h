// Pictures of plug-ins that float over a page view, such as the ghost of a comment that is being dragged.
#pragma once

#include <cairo.h>

#include "host/api/HostTypes.h"
#include "host/api/viewer/FloatingEffects.h"
#include "host/view/render/PageRenderer.h"

namespace viewer {

// Called while the view is painted: after pages, comments and their selection.
void paintFloatingEffects(cairo_t* cairo, HVPageView view);
bool hasFloatingEffect(HVPageView view);
Surface surfaceOf(HVOffscreen offscreen);

}  // namespace viewer
