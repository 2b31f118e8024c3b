// Carries out for comments what the host's Edit menu and arrow keys ask, and keeps their selection visuals in step with
// the selection. Whatever changes a comment tests the rights again.
#pragma once

#include "plugin/interaction/commands/CHVAuthoringHandler.h"

class CMarqelAuthoringHandler : public CHVAuthoringHandler {
 public:
  static void init();
  static void term();

  void GetEditTypes(HSCabinet subtypes) override;
  uint32_t GetEditOps(HVDoc document, PDAnnot annot, HSAtom type) override;
  bool Move(PDAnnot annot, HVPageView pageView, const HSFixedRect* rect) override;
  bool Resize(PDAnnot annot, HVPageView pageView, const HSFixedRect* rect) override;
  bool Delete(PDAnnot annot, HVPageView pageView) override;
  bool CanCopy(HVPageView pageView, PDPage page, PDAnnot annot) override;
  void* Copy(HVPageView pageView, PDPage page, PDAnnot annot) override;
  bool CanPaste(HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) override;
  PDAnnot Paste(HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) override;
  void DestroyCopyPasteData(void* data) override;
  bool GetRect(PDAnnot annot, HSFixedRect* rect, double* angle) override;
  bool SetRect(PDAnnot annot, const HSFixedRect* rect, double angle) override;

 private:
  bool allows(PDAnnot annot, HVEditOps operation);
};
