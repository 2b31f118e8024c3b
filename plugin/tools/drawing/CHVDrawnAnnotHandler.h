// What the handlers of shapes, lines and free texts have in common. A kind describes itself once:
//
//   CHVDrawnAnnotHandler({Square_K, "A_RectangleDyn_Lg_N.bundle", IDS_SQUARE_UINAME, IDS_ACCESS_LABEL_SQUARE, ops})
#pragma once

#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "resources/StrIDS.h"

class CHVDrawnAnnotHandler : public CHVAnnotAnnotHandler {
 public:
  struct Kind {
    HSAtom subtype;
    const char* iconName;
    StrIDS uiName;
    StrIDS accessibilityLabel;
    uint32_t editOps;
  };

  HSAtom handlesSubtype() const override { return kind_.subtype; }
  const char* getIconName() const override { return kind_.iconName; }
  StrIDS getUINameID() const override { return kind_.uiName; }
  uint32_t getHVAuthoringEditOps() const override { return kind_.editOps; }
  CHSText getAccessibilityLabel(const CPDAnnot& annot) const override;
  CHSText getAccessibilityName(const CPDAnnot& annot) const override { return getAccessibilityLabel(annot); }

  void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect& rect, const HVRect& update) override;

 protected:
  explicit CHVDrawnAnnotHandler(const Kind& kind) : kind_(kind) {}

  // Comments with this intent have the icon of that name; all others, and the master of a group, have the usual one.
  HVIconBundle getIconOfIntent(PDAnnot annot, IconType type, HSAtom intent, const char* name);
  // A hit test for thin shapes: also when they are selected, only a point near the shape itself counts.
  static bool isShapeAt(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y);
  // What a command of the context menu may change: the selected comment, or null when there are more or it is
  // protected.
  CPDAnnot* changeableContextComment() const;

 private:
  Kind kind_;
};

// Whether the text of the comment may be changed: by the flags of the annotation, and by the rules of the document.
bool mayEditContents(HVDoc document, CPDAnnot& annot);
