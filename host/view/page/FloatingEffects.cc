/*
 * Keeps the pictures that plug-ins float over page views, and the offscreen buffers they can draw
 * them with. An effect comes into being detached; attaching it to a view asks its client for a
 * position and invalidates that area, so that the next painting of the view calls the client's
 * draw procedure. One list holds the effects of all views, and painting picks out those of its own
 * view. Calls into the client are shielded, so an error in a plug-in does not stop the painting.
 */
#include "host/view/page/FloatingEffects.h"

#include <algorithm>
#include <vector>

#include "host/api/viewer/FloatingEffects.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/view/ViewStart.h"
#include "host/view/page/Canvases.h"
#include "host/view/page/PageView.h"
#include "host/view/render/PageRenderer.h"

struct HVFloatingEffectRec {
  void* client;
  const HVFloatingEffectProcedures* procedures;
  // Also decides whether painting draws the effect: it must equal the view that is being painted.
  HVPageView view;  // null while it is not attached
  // The area last invalidated for the effect. It must stay until the picture has moved, as it
  // tells what to repaint where the picture was.
  HVRect position;
};

struct HVOffscreenRec {
  viewer::Surface surface;
};

namespace viewer {
namespace {

// Inclusive: a side of 16384 passes, one of 16385 raises.
constexpr int32_t kLargestOffscreen = 16384;  // pixels a side

// Allocated once and never freed, so the list outlasts the destructors that run at exit. Its order
// is that of creation, and so later effects are painted over earlier ones.
std::vector<HVFloatingEffect>& effects() {
  static auto& all = *new std::vector<HVFloatingEffect>;
  return all;
}

void invalidate(HVFloatingEffect effect) {
  if (PageView* view = findPageView(effect->view)) view->invalidate(effect->position);
}

// Invalidates twice, since the picture has to vanish from its old place and appear at the new one.
// If the client raises, the old position stays. A view other than the one attached to is ignored.
void redraw(HVFloatingEffect effect, HVPageView view) {
  if (!view || effect->view != view) return;
  invalidate(effect);
  shielded([effect] { effect->position = effect->procedures->getPosition(effect->client); });
  invalidate(effect);
}

// The invalidation comes first because it needs the view and position that are then reset.
void detach(HVFloatingEffect effect, HVPageView view) {
  if (effect->view != view) return;
  invalidate(effect);
  effect->view = {};
  effect->position = {};
}

// Leaves the former view first, which also empties the position, so redraw has no stale area to
// invalidate in the new view.
void attach(HVFloatingEffect effect, HVPageView view) {
  detach(effect, effect->view);
  effect->view = view;
  redraw(effect, view);
}

void destroy(HVFloatingEffect effect) {
  invalidate(effect);
  // Out of the list before it is deleted: painting looks in the list to learn whether an effect
  // still lives.
  std::erase(effects(), effect);
  delete effect;
}

void newFloatingEffect(void* client, const HVFloatingEffectProcedures* procedures, HVFloatingEffect* effect,
                       const HVFloatingEffectOperations** operations) {
  static const HVFloatingEffectOperations kOperations{
      .destroy = &destroy, .attach = &attach, .detach = &detach, .redraw = &redraw};
  *effect = effects().emplace_back(new HVFloatingEffectRec{client, procedures, {}, {}});
  *operations = &kOperations;
}

// --- Buffers -----------------------------------------------------------------------------------------------

HVOffscreen newOffscreen(const HVRect* rect) {
  // Subtracts in 64 bits, as the difference of two 32-bit edges can overflow: from -2000000000 to
  // 2000000000 is 4000000000, which the check below then refuses. Empty rectangles pass.
  const int64_t width = int64_t{rect->right} - rect->left, height = int64_t{rect->bottom} - rect->top;
  if (std::min(width, height) < 0 || std::max(width, height) > kLargestOffscreen)
    raise(kErrorBadParameter, "no buffer can have that size");
  Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(width), int(height)));
  if (cairo_surface_status(surface.get()) != CAIRO_STATUS_SUCCESS) raise(kErrorNoMemory, "no room for the buffer");
  return new HVOffscreenRec{std::move(surface)};
}

HVCanvas newOffscreenCanvas(HVOffscreen offscreen) {
  cairo_t* const cairo = cairo_create(offscreen->surface.get());
  OwnedCanvas canvas = canvasOn(cairo);
  // The canvas has its own reference to the context, so this gives up only the local one. The
  // caller owns the released canvas and must free it.
  cairo_destroy(cairo);
  return canvas.release();
}

// Empties the rectangle to full transparency and leaves it as the clip for the drawing that
// follows. An earlier clip has to go first, or the new one could only narrow it.
void prepareOffscreen(HVCanvas, const HVRect*, HVCanvas offscreen, const HVRect* rect) {
  cairo_t* const cairo = cairoOf(offscreen);
  cairo_reset_clip(cairo);
  cairo_rectangle(cairo, rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top);
  cairo_clip(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_CLEAR);
  cairo_paint(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_OVER);
}

// Only the top left corner of the target rectangle counts; the size comes from the source, so
// nothing is scaled. With a source left of 10 and a target left of 110, the buffer's origin lies
// at 100 and its column 10 lands on 110. The clip keeps the rest of the buffer out.
void blendOffscreen(HVCanvas offscreen, const HVRect* from, HSFixed opacity, HVCanvas target, const HVRect* to) {
  cairo_t* const cairo = cairoOf(target);
  cairo_save(cairo);
  cairo_rectangle(cairo, to->left, to->top, from->right - from->left, from->bottom - from->top);
  cairo_clip(cairo);
  cairo_set_source_surface(cairo, cairo_get_target(cairoOf(offscreen)), to->left - from->left, to->top - from->top);
  cairo_paint_with_alpha(cairo, toDouble(opacity));
  cairo_restore(cairo);
}

}  // namespace

void paintFloatingEffects(cairo_t* cairo, HVPageView view) {
  // Goes through a copy, since a draw procedure may create or destroy effects. Each one is looked
  // up in the live list before it is touched, as it may be gone by then.
  for (const HVFloatingEffect effect : std::vector(effects())) {
    if (std::ranges::find(effects(), effect) == effects().end() || effect->view != view) continue;
    const HVRect position = effect->position;
    cairo_save(cairo);
    shielded([&] { effect->procedures->draw(effect->client, canvasOn(cairo, view).get(), &position); });
    cairo_restore(cairo);
  }
}

Surface surfaceOf(HVOffscreen offscreen) { return offscreen->surface; }

bool hasFloatingEffect(HVPageView view) {
  return std::ranges::find(effects(), view, &HVFloatingEffectRec::view) != effects().end();
}

void provideFloatingEffects() {
  namespace UI = HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<UI::newFloatingEffect, &newFloatingEffect>();
  table.provide<UI::newOffscreen, &newOffscreen>();
  table.provide<UI::freeOffscreen, [](HVOffscreen offscreen) { delete offscreen; }>();
  table.provide<UI::offscreenBounds, [](HVOffscreen offscreen, HVRect* rect) {
    cairo_surface_t* const surface = offscreen->surface.get();
    *rect = {0, 0, cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface)};
  }>();
  table.provide<UI::newOffscreenCanvas, &newOffscreenCanvas>();
  table.provide<UI::freeOffscreenCanvas, &freeCanvas>();
  table.provide<UI::prepareOffscreen, &prepareOffscreen>();
  table.provide<UI::blendOffscreen, &blendOffscreen>();
}

}  // namespace viewer
