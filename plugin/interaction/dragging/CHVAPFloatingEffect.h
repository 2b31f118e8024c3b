// Pictures that float over a page view without becoming part of a page.
#pragma once

#include <optional>

#include "host/api/viewer/FloatingEffects.h"
#include "plugin/viewer/CHVPoint.h"

// An effect of the host as an object. When the host ends the effect, the object stays with its owner and shows nothing.
class CHVFloatingEffect {
 public:
  CHVFloatingEffect();
  virtual ~CHVFloatingEffect();
  CHVFloatingEffect(const CHVFloatingEffect&) = delete;
  CHVFloatingEffect& operator=(const CHVFloatingEffect&) = delete;

  virtual void RegisterWithPageView(HVPageView pageView);
  virtual void UnregisterWithPageView(HVPageView pageView);
  void RedrawOnPageView(HVPageView pageView);  // after it has moved or changed

  virtual HVRect DoGetPosition() = 0;
  virtual void DoDraw(HVCanvas canvas, const HVRect& position) = 0;

 private:
  HVFloatingEffect effect_ = nullptr;
  const HVFloatingEffectOperations* operations_ = nullptr;
};

// Shows a form, centred on a point of one page view. Moving it costs little: the form is drawn once and kept, as far as
// it can be seen.
class CHVAPFloatingEffect : public CHVFloatingEffect {
 public:
  // A turned form lies as it would on the page view's current page; else it is upright.
  explicit CHVAPFloatingEffect(bool turnWithPage);
  ~CHVAPFloatingEffect() override;

  void UpdateAppearanceToDraw(MoxObj form);
  bool HaveValidAppearance() const;
  void SetMidPoint(CHVPoint point) { middle_ = point; }
  CHVPoint GetMidPoint() const { return middle_; }
  void SetOpacity(HSFixed opacity) { opacity_ = opacity; }
  void ForceDimensions(int32_t width, int32_t height);  // in place of the size of the form at the present zoom

  void RegisterWithPageView(HVPageView pageView) override;  // nothing while it is in another one
  void UnregisterWithPageView(HVPageView pageView) override;
  HVPageView GetHVPageView() const { return pageView_; }

  HVRect DoGetPosition() override;
  void DoDraw(HVCanvas canvas, const HVRect& position) override;

 private:
  static void MaybeFlagReMeasure(HVPageView pageView, int32_t flags, void* effect);
  static void HVDocWillCloseCallback(HVDoc document, void* effect);
  void measure();
  void drawPart(HVCanvas target, const HVRect& part);
  void freeOffscreen();

  const bool turnsWithPage_;
  MoxObj form_;
  HVPageView pageView_;
  CHVPoint middle_;
  HSFixed opacity_ = kFixedOne;
  int32_t width_ = 0, height_ = 0, rotation_ = 0;
  bool sizeIsForced_ = false;
  bool needsMeasure_ = true;
  HVOffscreen offscreen_ = nullptr;
  HVCanvas offscreenCanvas_ = nullptr;
  std::optional<HVRect> drawnPart_;  // of the picture, which the offscreen holds at its top left
};
