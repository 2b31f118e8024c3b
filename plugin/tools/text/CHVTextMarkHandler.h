// How the comments that mark the page's text behave: highlights, underlines, cross-outs and carets. A click selects
// one and a double click opens its note; none is ever moved or stretched, for it belongs to its words.
#pragma once

#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "resources/StrIDS.h"

class CHVTextMarkHandler : public CHVAnnotAnnotHandler {
 public:
  struct Kind {
    const CLazyAtom& subtype;
    StrIDS uiName, accessibilityLabel;
    const char* iconName;
    bool marksContents = false;  // a small icon beside it tells that it has a text
  };
  explicit CHVTextMarkHandler(const Kind& kind);

  HSAtom handlesSubtype() const override { return kind_.subtype; }
  StrIDS getUINameID() const override { return kind_.uiName; }
  const char* getIconName() const override { return kind_.iconName; }
  uint32_t getHVAuthoringEditOps() const override { return kEditOpsOfFixed; }
  CHSText getAccessibilityLabel(const CPDAnnot& annot) const override;
  CHSText getAccessibilityName(const CPDAnnot& annot) const override { return getAccessibilityLabel(annot); }

  bool doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override;
  void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect&, const HVRect&) override;

 protected:
  static bool selectsText(PDAnnot annot, HVPageView pageView, const HVClickParams& click);

 private:
  const Kind kind_;
};

// The same for the marks that cover text with quadrilaterals: all but carets.
class CHVTextMarkupHandler : public CHVTextMarkHandler {
 public:
  using CHVTextMarkHandler::CHVTextMarkHandler;

  bool doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override;
  bool ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) override;
  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override;
  CHVPoint getStatusIconPoint(PDAnnot annot, HVPageView pageView) override;
};
