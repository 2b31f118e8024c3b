// What the two stamp tools share: a click places the stamp at its own size round the pointer, a drag in proportion.
// Before that, the stamp follows the pointer, half transparent.
#pragma once

#include <optional>

#include "host/api/viewer/MouseProcedures.h"
#include "plugin/interaction/dragging/CHVAPFloatingEffect.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/stamps/store/CStampsObserver.h"

class CHVStampToolBase : public CHVAnnotTool, private CStampsObserver {
 public:
  CHVStampToolBase();
  ~CHVStampToolBase() override;

  HSAtom getAnnotSubtypeForTool() override { return Stamp_K; }
  CHSText getSubject() override;
  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override;
  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override;
  void doLeave(HVPageView) override { hideGhost(); }
  void activate(bool persistent) override;
  void deactivate() override { hideGhost(); }

 protected:
  virtual bool useClipboard() const = 0;  // for a click at this moment
  void setOwnCursor() const;

 private:
  struct Size {
    CFPRect box;  // empty when there is no stamp
    bool isClipboard = false;
  };

  Size getDefStampSize() const;
  static MoxObj appFromClipboard(MoxDoc objects, int16_t rotation);
  void showGhost(HVPageView pageView, int32_t x, int32_t y);
  void hideGhost();
  void StampDefaultChanged(const CStamp&) override { ghostIsStale_ = true; }
  void StampAppearanceChanged(const CStamp&) override { ghostIsStale_ = true; }
  static bool HandleMouseUpMessage(const HVMouseMessage* message, void* tool);

  CHVAPFloatingEffect ghost_{false};  // upright on any page, as the stamp will be
  bool ghostIsStale_ = true;
  bool placesClipboard_ = false;  // during a click
};
