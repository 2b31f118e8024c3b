/*
 * Passes the outline, the quads and the handles of a selected comment on to the host. A visual
 * owns one host object from its constructor to its destructor. A handle adds itself to a visual,
 * keeps the number it gets and shows itself by that number, so registerHandle comes before show.
 */
#include "plugin/interaction/handlers/CHVDragHandle.h"

#include <vector>

CHVPageViewSelectionVisual::CHVPageViewSelectionVisual(PDAnnot annot)
    : visual_(HavrViewUserInterface::newSelectionVisual(annot)) {}

CHVPageViewSelectionVisual::~CHVPageViewSelectionVisual() { HavrViewUserInterface::destroySelectionVisual(visual_); }

void CHVPageViewSelectionVisual::showOutline(std::span<const CFPPoint> points) {
  std::vector<double> x, y;
  for (const CFPPoint& point : points) {
    x.push_back(point.h);
    y.push_back(point.v);
  }
  // Without points no outline is set, but the visual is still completed.
  if (!points.empty()) HavrViewUserInterface::setVisualOutline(visual_, int32_t(points.size()), x.data(), y.data());
  HavrViewUserInterface::completeVisual(visual_);
}

void CHVPageViewSelectionVisual::showQuads(std::span<const HSFixedQuad> quads) {
  HavrViewUserInterface::setVisualQuads(visual_, int32_t(quads.size()), quads.data());
  HavrViewUserInterface::completeVisual(visual_);
}

void CHVDragHandle::registerHandle(CHVPageViewSelectionVisual& visual) {
  // An id other than 0 means registered, so a repeated call adds no second handle.
  if (id == 0) id = HavrViewUserInterface::addVisualHandle(visual.get(), type, position.h, position.v);
}

void CHVDragHandle::show(CHVPageViewSelectionVisual& visual) const {
  HavrViewUserInterface::showVisualHandle(visual.get(), id, true);
}
