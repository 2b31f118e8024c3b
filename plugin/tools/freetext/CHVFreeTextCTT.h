// The Typewriter tool, which is also the handler of its comments: text that is set straight onto the page, without
// border or fill, to fill in a printed form. A click makes one and opens it for typing.
#pragma once

#include "plugin/tools/freetext/CHVFreeTextToolBase.h"

class CHVFreeTextCTT : public CHVFreeTextHandlerBase, public CHVFreeTextToolBase {
 public:
  static constexpr char kIcon[] = "A_TypeWriter_Lg_N.png";

  CHVFreeTextCTT();

  // Typing needs the right to make comments and the right to change them.
  static bool isPermittedIn(HVDoc document);

  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override;
  bool computeEnabled() override;
  bool isStickyDefault() const override { return true; }
  CHSText getSubject() override;

  HVIconBundle getIconFromAnnot(PDAnnot annot, IconType type) override;
  HVRect getAnnotViewBBox(HVPageView pageView, PDAnnot annot) override;
  bool canEditDoc() const override { return contextDocument() && isPermittedIn(contextDocument()); }

 private:
  void editText(CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) override;
  bool beginText(HVPageView pageView, CHVPoint point) override;
};

CHSText typewriterFontForKybd();  // the family for the script that the keyboard types
