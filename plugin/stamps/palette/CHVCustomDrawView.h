// A view that draws itself: the host's calls arrive as virtual functions. The view goes with the object.
#pragma once

#include "plugin/ui/framework/views/CHVBaseView.h"
#include "plugin/viewer/HFHVDraw.h"

class CHVCustomDrawView : public CHVBaseView {
 public:
  ~CHVCustomDrawView() override { DestroyView(); }

 protected:
  void create(HVView parent);  // at the end of the constructor: the host may ask at once

  virtual void DoDraw(HVCanvas canvas, const HVRect& bounds) = 0;
  virtual HVDimensions DoGetDesiredSize() = 0;
  // True: handled. They may end the object.
  virtual bool DoClick(int32_t x, int32_t y) { return false; }
  virtual bool DoRightClick(int32_t x, int32_t y) { return false; }
  virtual bool DoKeyDown(uint16_t key) { return false; }
  virtual bool DoCanGetFocus() { return false; }  // it is drawn again when it gets or loses the keyboard
};
