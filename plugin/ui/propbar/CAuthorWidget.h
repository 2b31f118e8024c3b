// Tells who wrote the selected comments, or whose name new ones will bear. It cannot be changed here.
#pragma once

#include "plugin/ui/framework/views/StaticViews.h"
#include "plugin/ui/propbar/CPropWidget.h"

class CAuthorWidget : public CPropWidget {
 public:
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  CHSText getAuthor() const;

  CHVStaticTextView view_;
};
