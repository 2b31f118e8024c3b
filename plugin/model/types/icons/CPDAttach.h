// A file attached to a place on the page. It has no pop-up: opening it opens the file.
#pragma once

#include "plugin/model/types/icons/CPDIconAnnot.h"

class CPDAttach : public CPDIconAnnot {
 public:
  CPDAttach(PDDoc document, const HSFixedRect& rect) : CPDIconAnnot(document, rect, FileAttachment_K) {}
  explicit CPDAttach(PDAnnot annot) : CPDIconAnnot(annot) {}

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;

 protected:
  HSAtom getIconKey() const override { return attachIcon_K; }
  HSAtom getUsualIcon() const override { return PushPin_K; }
  bool hasPopup() const override { return false; }
};

void PDAttachInit();
void PDAttachTerm();
