// Fills part of a window with a colour. Only HFHVDrawMoxObjEx does so, which nothing in Marqel calls: dialogs draw with
// HVDrawMoxObjInUITPort.
#pragma once

#include "host/api/HostTypes.h"

struct _GdkDrawable;

// Paints over that part of a window, before something else is drawn there.
void mdFillWindowRect(_GdkDrawable* window, const HVRect& rect, const PDColorValue& color);
