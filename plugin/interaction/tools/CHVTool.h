// A way to use the mouse on a page, as an object: the host's calls of its tool record arrive as virtual functions.
//
// A tool calls init() at the end of its constructor. A host error that leaves one of the functions is shown in an
// alert, and the host is told "not handled". Points are in device space.
#pragma once

#include <cstdint>
#include <utility>

#include "host/api/HavrView.h"

// The bits of HavrView::modifierKeys, and of the modifiers of clicks and keys.
enum HVModifier : int16_t { kShiftModifier = 1, kControlModifier = 2, kAltModifier = 8 };

class CHVTool {
 public:
  CHVTool() = default;
  virtual ~CHVTool();
  CHVTool(const CHVTool&) = delete;
  CHVTool& operator=(const CHVTool&) = delete;

  virtual HSAtom getToolType() const = 0;

  // --- What the host asks. True means handled ---
  virtual bool adjustCursor(HVPageView pageView, int32_t x, int32_t y);  // shows a cross
  virtual bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) { return true; }
  virtual bool doRightClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
    return false;
  }
  virtual bool doKeyDown(uint16_t key, int16_t modifiers) { return false; }
  virtual bool handleMouseWheel(HVPageView pageView, int16_t a, int16_t b, int16_t c) { return false; }
  virtual void doLeave(HVPageView pageView) {}
  virtual void activate(bool persistent);  // clears the selection, unless a pop-up note has the keyboard
  virtual void deactivate() {}
  virtual bool isPersistent() { return persistent_; }
  virtual bool computeEnabled() { return true; }
  virtual HVSelectionServer getSelectionServer(HVDoc document) { return nullptr; }

  // Asks the host to make this tool the active one, or else its default tool.
  virtual void setActive(bool active, bool persistent);
  bool isActive() const { return HavrView::activeTool() == &record_; }
  bool runClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks);  // doClick, counted
  bool isInDoClick() const { return clickDepth_ > 0; }

  // The annotation driver on whose behalf the present call runs; kNoAtom in calls of the host.
  HSAtom getDriver() const { return driver_; }
  HSAtom setDriver(HSAtom driver) { return std::exchange(driver_, driver); }  // answers the one before

  // --- Rubber band ---
  // Follows the drag that begins with the click, and puts the rectangle that it spans into `rect`: on the page of the
  // click, square with Shift, without a size for a plain click. With `keepProportions` it has the proportions that
  // `rect` comes with. False when the user cancels.
  bool doClickAux2(HVPageView pageView, int32_t x, int32_t y, HVRect& rect, bool keepProportions = false);
  virtual void drawDrag(HVPageView pageView, const HVRect& rect, bool erase);  // inverts its outline

  // Between these two calls, pageViewDraw follows every painting of a page view. The rectangle is kept by address.
  void registerForPageViewDrawing(const HVRect* rect);
  void unregisterForPageViewDrawing();
  virtual void pageViewDraw(HVPageView pageView, const HVRect& updateRect);  // drawDrag of that rectangle

 protected:
  void init();  // registers the tool with the host

 private:
  class RubberBand;

  static void doPageViewDraw(HVPageView pageView, const HVRect* updateRect, void* tool);

  HVTool record_;
  HSAtom driver_ = kNoAtom;
  const HVRect* dragRect_ = nullptr;
  HVPageView dragView_;  // of the rubber band
  bool persistent_ = false;
  int clickDepth_ = 0;
};

// The tool works for a driver, or for none, until the end of the scope.
class CHVToolDriverScope {
 public:
  CHVToolDriverScope(CHVTool& tool, HSAtom driver) : tool_(tool), before_(tool.setDriver(driver)) {}
  ~CHVToolDriverScope() { tool_.setDriver(before_); }
  CHVToolDriverScope(const CHVToolDriverScope&) = delete;
  CHVToolDriverScope& operator=(const CHVToolDriverScope&) = delete;

 private:
  CHVTool& tool_;
  HSAtom before_;
};
