// A picture item of a dialog that shows a stamp in its middle, made smaller where it does not fit.
#pragma once

#include "plugin/ui/framework/dialogs/IconItems.h"

class CStampPreview : public CUITDrawnPicture {
 public:
  explicit CStampPreview(ITDMItem item) { attach(item); }

  void setStamp(MoxObj form);  // it has to last while it is shown
  void clearStamp() { setStamp({}); }

 private:
  void DoDraw(UITPort port, const HVRect& frame) override;

  MoxObj form_;
};
