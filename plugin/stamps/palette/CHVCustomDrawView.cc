/*
 * Joins the host's table of view procedures to the virtual functions of an object: the host holds
 * the object as untyped data, and each procedure casts it back and passes the call on.
 */
#include "plugin/stamps/palette/CHVCustomDrawView.h"

#include "host/api/views/CustomViews.h"

void CHVCustomDrawView::create(HVView parent) {
  static constexpr auto self = [](void* view) { return static_cast<CHVCustomDrawView*>(view); };
  static constexpr HVCustomViewProcedures s_ViewerToUsFTab{
      .draw = [](HVCanvas canvas, const HVRect* bounds, uint16_t, void* view) { self(view)->DoDraw(canvas, *bounds); },
      .desiredSize =
          [](int32_t* width, int32_t* height, void* view) {
            const HVDimensions size = self(view)->DoGetDesiredSize();
            *width = size.width;
            *height = size.height;
          },
      .click = [](int32_t x, int32_t y, int32_t, uint32_t, void* view) { return self(view)->DoClick(x, y); },
      .rightClick = [](int32_t x, int32_t y, int32_t, uint32_t, void* view) { return self(view)->DoRightClick(x, y); },
      .canGetFocus = [](void* view) { return self(view)->DoCanGetFocus(); },
      .gotFocus = [](HVFocusReason, void* view) { self(view)->InvalidateRect(nullptr); },
      .lostFocus = [](void* view) { self(view)->InvalidateRect(nullptr); },
      .keyDown = [](uint16_t key, uint32_t, void* view) { return self(view)->DoKeyDown(key); }};
  // One table serves all such views and only this pointer tells them apart, so the object must
  // stay at its address for as long as its view lives.
  SetHVBaseView(HVCustomDrawView::create(parent, 0, &s_ViewerToUsFTab, this));
}
