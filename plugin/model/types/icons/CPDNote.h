// A note on the page. Review states ("Accepted", "Marked") are notes too: answers that carry a state.
#pragma once

#include "plugin/model/types/icons/CPDIconAnnot.h"

class CPDNote : public CPDIconAnnot {
 public:
  CPDNote(PDDoc document, const HSFixedRect& rect) : CPDIconAnnot(document, rect, Text_K) {}
  explicit CPDNote(PDAnnot annot);

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  PDColorValue getStrokeColor() override;
  void setStrokeColor(const PDColorValue& color) override;  // white is no entry, as it was read

  // Notes were once zoomed and turned with the page, and knew themselves whether they were open. Fixing that is no
  // change of the document.
  void maybeUpgradeOldNote() override;

 protected:
  HSAtom getIconKey() const override { return noteIcon_K; }
  HSAtom getUsualIcon() const override { return Note_K; }
};

void PDNoteInit();
void PDNoteTerm();
