// "Keep tool selected": whether the tool stays active after it has made a comment. That is no property of comments, so
// it can be changed whatever the document allows.
#pragma once

#include "plugin/ui/framework/views/ControlViews.h"
#include "plugin/ui/propbar/CPropWidget.h"

class CStickyWidget : public CPropWidget {
 public:
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  static void onCheckedCB(void* widget, HVCheckBoxState state);

  CHVCheckBoxView view_;
};
