/*
 * Draws rectangles and ovals by dragging from corner to corner, and handles the comments made that
 * way. CHVBoxShape does the work for both: it is tool and handler in one object, and the two
 * derived types differ in their names, icons and two model functions. The drag calls doGhostLayout
 * for the preview and createAnnot for the result.
 */
#include "plugin/tools/shapes/CHVBoxShape.h"

#include "plugin/model/types/shapes/CPDCircle.h"
#include "plugin/model/types/shapes/CPDSquare.h"
#include "plugin/tools/drawing/CHVDrawnAnnotHandler.h"
#include "plugin/tools/drawing/CHVTwoPointTool.h"
#include "resources/strings/drawing-tools.h"

namespace {

class CHVBoxShape : public CHVDrawnAnnotHandler, public CHVTwoPointTool<> {
 public:
  // What differs between the shapes: how two corners become parameters, and how they become a
  // preview. Both take the corners in the same order, so preview and result can agree.
  struct Model {
    void (*setUpNewParams)(PDPage, const CFPPoint&, const CFPPoint&, CAgg&);
    void (*layOut)(PDPage, const CFPPoint&, const CFPPoint&, CLayout&);
  };

  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override {
    setUpSelectionVisualBasedOnRect(annot, true, true, visual, handles);
  }

 protected:
  // The subtype serves twice for the tool, as its type and as the kind of annotation it makes.
  CHVBoxShape(const Kind& kind, const Model& model)
      : CHVDrawnAnnotHandler(kind),
        CHVTwoPointTool(ShiftConstrainSquare, nullptr, kind.subtype, kind.subtype),
        model_(model) {
    registerHandler();
    init();
  }

 private:
  void createAnnot(HVPageView pageView, const CFPPoint& corner, const CFPPoint& opposite) override {
    CAgg params;
    model_.setUpNewParams(HavrView::pageOfPageView(pageView), corner, opposite, params);
    // Any text grabbed has to go into the parameters before newAnnot, which takes them over.
    maybeGrabText(pageView, params);
    newAnnot(pageView, std::move(params));
  }
  void doGhostLayout(PDPage page, const CFPPoint& corner, const CFPPoint& opposite, CLayout& layout) override {
    model_.layOut(page, corner, opposite, layout);
  }

  // A copy, not a reference: the derived constructors pass a temporary that is gone once
  // construction ends.
  Model model_;
};

struct CHVSquare : CHVBoxShape {
  CHVSquare()
      : CHVBoxShape(
            {Square_K, "A_RectangleDyn_Lg_N.bundle", IDS_SQUARE_UINAME, IDS_ACCESS_LABEL_SQUARE, kEditOpsOfResizable},
            {&PDSquareSetUpNewParams, &PDSquareDoLayout}) {}
};

struct CHVCircle : CHVBoxShape {
  CHVCircle()
      : CHVBoxShape(
            {Circle_K, "A_EllipseDyn_Lg_N.bundle", IDS_CIRCLE_UINAME, IDS_ACCESS_LABEL_CIRCLE, kEditOpsOfResizable},
            {&PDCircleSetUpNewParams, &PDCircleDoLayout}) {}
};

constexpr CHVDrawingToolButton::Face kSquareButton{IDS_SQUARE_TOOL, IDS_RECTANGLE_SHOW_LABEL_TEXT,
                                                   "A_RectangleDyn_Lg_N.bundle", "A_RectangleDyn_Sm_N.bundle"};
constexpr CHVDrawingToolButton::Face kCircleButton{IDS_CIRCLE_TOOL, IDS_OVAL_SHOW_LABEL_TEXT,
                                                   "A_EllipseDyn_Lg_N.bundle", "A_EllipseDyn_Sm_N.bundle"};

// Empty until Init. Building the object registers the handler, so it must not happen at static
// initialisation.
std::optional<CHVToolWithButton<CHVSquare>> gSquare;
std::optional<CHVToolWithButton<CHVCircle>> gCircle;

}  // namespace

void CHVSquareInit() { gSquare.emplace(kSquareButton); }
void CHVSquareTerm() { gSquare.reset(); }
void CHVCircleInit() { gCircle.emplace(kCircleButton); }
void CHVCircleTerm() { gCircle.reset(); }
