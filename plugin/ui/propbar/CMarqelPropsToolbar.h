// The plug-in's side of one properties toolbar: a row of widgets for each kind of comment and each tool, of which one
// shows at a time. The property handler makes it, and tells it at every update what to show.
#pragma once

#include <array>
#include <memory>

#include "plugin/model/CPDAnnotObserver.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/properties/values/CPropsSubject.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"

class CMarqelPropsToolbar : private CPDAnnotObserver {
 public:
  static constexpr int32_t GAP_BUTTON_LABELS_HORZ = 5;

  CMarqelPropsToolbar(HVDoc document, HVView parent);
  ~CMarqelPropsToolbar() override;

  // Shows the row of that mode, with the values of the subject. `enable`: they may be changed.
  void reset(std::shared_ptr<const CPropsSubject> subject, MarqelPropsUIUtil::PropbarMode mode, bool enable);

  const std::shared_ptr<const CPropsSubject>& getSubject() const { return subject_; }
  bool isEnabled() const { return enable_; }

 private:
  class CPropbarMode;

  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  static void onHVDocWillCloseCB(HVDoc document, void* toolbar);

  std::shared_ptr<const CPropsSubject> subject_;
  bool enable_ = false;
  CHVFlipContainerView flipView_;
  std::array<std::unique_ptr<CPropbarMode>, MarqelPropsUIUtil::kPropbarModeCount> rows_;  // each made when first shown
  CPropbarMode* shown_ = nullptr;
};
