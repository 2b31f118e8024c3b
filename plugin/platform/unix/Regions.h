// Areas of a page view that need not be rectangles, in device space.
//
// Nothing in Marqel calls these.
#pragma once

#include <memory>

#include "host/api/HostTypes.h"

struct _XRegion;

struct DestroyRegion {
  void operator()(_XRegion* region) const;
};
using MDRegion = std::unique_ptr<_XRegion, DestroyRegion>;

MDRegion mdRgnCreate();  // empty
MDRegion mdRgnCopy(const MDRegion& region);

void mdRgnAddHVRect(MDRegion& region, const HVRect& rect);
void mdRgnCropToHVRect(MDRegion& region, const HVRect& rect);
HVRect mdRgnGetHVRect(const MDRegion& region);               // the box round it
void mdRgnOffset(MDRegion& region, HSFixed dx, HSFixed dy);  // by whole units

// The first becomes the result.
void mdRgnOR(MDRegion& region, const MDRegion& other);
void mdRgnAND(MDRegion& region, const MDRegion& other);
void mdRgnXOR(MDRegion& region, const MDRegion& other);

// Exchanges black and white on the page view. Doing it twice takes it back.
void mdRgnDrawInvert(const MDRegion& region, HVPageView pageView);
