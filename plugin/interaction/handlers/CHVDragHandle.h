// The outline and the handles that a selected comment shows. The host draws them and finds them under the pointer.
#pragma once

#include <span>

#include "host/api/viewer/SelectionVisuals.h"
#include "plugin/core/geometry/CFPPoint.h"

class CHVPageViewSelectionVisual {
 public:
  explicit CHVPageViewSelectionVisual(PDAnnot annot);
  ~CHVPageViewSelectionVisual();
  CHVPageViewSelectionVisual(const CHVPageViewSelectionVisual&) = delete;
  CHVPageViewSelectionVisual& operator=(const CHVPageViewSelectionVisual&) = delete;

  HVSelectionVisual get() const { return visual_; }
  void showOutline(std::span<const CFPPoint> points);  // besides the outlines that it has
  void showQuads(std::span<const HSFixedQuad> quads);  // for marks on text

 private:
  HVSelectionVisual visual_;
};

struct CHVDragHandle {
  CHVDragHandle(HVCursor cursor, HVDragHandleType type, const CFPPoint& position, uint16_t subCode = 0)
      : cursor(cursor), type(type), position(position), subCode(subCode) {}

  void registerHandle(CHVPageViewSelectionVisual& visual);  // once
  void show(CHVPageViewSelectionVisual& visual) const;

  HVCursor cursor;
  HVDragHandleType type;
  CFPPoint position;
  uint16_t subCode;  // of a vertex: 0 when Shift does not constrain its drag
  int32_t id = 0;    // the host's, once it is registered
};
