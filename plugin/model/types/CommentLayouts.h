// The pictures that other plug-ins have drawn while a user measures: a shape in the making, a mark where the pointer
// snaps to something, and the measure. Operations of the table "COMMENTS", which tells about the arguments.
#pragma once

#include "host/api/COMMENTS.h"

void CommentDoLineLayout(HVPageView pageView, const HSFixedPoint* start, const HSFixedPoint* end,
                         const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds);
void CommentDoPolyLineLayout(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                             const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds);
void CommentDoPolygonLayout(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                            const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds);
