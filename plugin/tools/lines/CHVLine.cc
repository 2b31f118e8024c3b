/*
 * Draws lines and arrows, and handles the Line annotations on the page: their handles, caption,
 * dragging and menu. One object is both the Line tool and the handler, so editing a caption from
 * the handler goes straight to the tool's awaken. The Arrow tool just draws. Menu commands look up
 * the comment again when they run, and the geometry comes from the PDLine functions of the model.
 */
#include "plugin/tools/lines/CHVLine.h"

#include "host/api/Mox.h"
#include "plugin/model/types/lines/CPDLineTools.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/tools/drawing/CHVEditableAnnotHandler.h"
#include "plugin/tools/drawing/CHVMeasureLabels.h"
#include "plugin/tools/drawing/MeasuringPrefs.h"
#include "plugin/tools/lines/CHVLineToolBase.h"
#include "resources/strings/drawing-tools.h"

namespace {

constexpr char kArrowIcon[] = "A_ArrowDyn_Lg_N.bundle";

class CHVLine : public CHVEditableAnnotHandler, public CHVLineToolBase {
 public:
  CHVLine()
      : CHVEditableAnnotHandler(
            {Line_K, "A_LineDyn_Lg_N.bundle", IDS_LINE_UINAME, IDS_ACCESS_LABEL_LINE, kEditOpsOfMovable}),
        CHVLineToolBase(Line_K) {
    registerHandler();
    init();
  }

  HVIconBundle getIconFromAnnot(PDAnnot annot, IconType type) override {
    return getIconOfIntent(annot, type, LineArrow_K, kArrowIcon);
  }
  uint32_t getStatusFlags(PDAnnot annot, HVPageView pageView, uint32_t mask) override {
    const uint32_t flags = CHVEditableAnnotHandler::getStatusFlags(annot, pageView, mask);
    // Contents that are drawn as the caption can be read on the page already, so the flag that
    // announces them is taken away.
    return flags & kStatusHasContents && commentShowingText(annot) ? flags & ~kStatusHasContents : flags;
  }
  bool ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) override {
    return isShapeAt(pageView, annot, x, y);
  }

  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override;
  std::optional<SelectionQuad> getSelectionQuad(const CPDAnnot& annot) const override;
  ShiftKeyConstraintPolicy getHandlerShiftKeyConstraintPolicy(const CPDAnnot& annot) const override;
  void doVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) const override {
    PDLineDoVertexMove(annot, pageView, from, to);
  }
  void doVertexMovementLayout(CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                              const CFPPoint& to) const override {
    PDLineDoVertexMovementLayout(annot, from, layout, to);
  }

  void addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu) override;

 private:
  bool showsText(const CPDAnnot& annot) const override { return annot.getParam(doCaption_K).toHSBool(); }
  void editText(CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) override { awaken(pageView, annot, x, y); }

  void flipLineExecute();
  void restoreCaptionExecute();

  // The labels ask for the comment through this call each time they need it, because the one under
  // the menu changes while the handler stays.
  CHVMeasureLabels labels_{[this] { return changeableContextComment(); }};
};

// Makes arrows but registers no handler: once drawn, they are Line annotations and belong to
// CHVLine.
class CHVLineArrow : public CHVLineToolBase {
 public:
  CHVLineArrow() : CHVLineToolBase(LineArrow_K) { init(); }
  bool isStickyDefault() const override { return false; }
};

// --- Handles ---------------------------------------------------------------------------------------------

void CHVLine::setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) {
  // Marks the handles of the two ends as bound by the Shift constraint; the leader handles below
  // go without it.
  constexpr uint16_t kFollowsShift = 1;
  const auto [points, caption] = PDLineGetKeyPoints(annot);
  if (caption) {
    CFPPoints frame;
    // The first corner comes again at the end to close the frame: four corners, five points.
    for (const HSFixedPoint corner :
         {caption->topLeft, caption->topRight, caption->bottomRight, caption->bottomLeft, caption->topLeft})
      frame.push_back(CFPPoint::fromFixed(corner));
    visual.showOutline(frame);
  }
  for (const CFPPoint& end : {points.from, points.to})
    handles.emplace_back(mdGetCursor(kVertexMoveCursor), kHVDragVertex, end, kFollowsShift);
  // Without leaders, the points where the line is drawn and the points it measures need no
  // separate handles, so two are enough.
  if (!points.hasLeaders)
    return addHandlesAndPointsToSelectionVisual(visual, handles, CFPPoints{points.from, points.to});

  // With leaders the line stands off from the points it measures, and its own ends get handles
  // too, with another cursor. A drag tells doVertexMove just the point it began at, so that is how
  // the model knows which handle was meant.
  for (const CFPPoint& end : {points.start, points.end})
    handles.emplace_back(HavrView::standardCursor(kCursorLeader), kHVDragVertex, end);
  // The points follow the outline in one sweep: in along the first leader, across the line, and
  // out along the second. Another order would make the outline cross itself.
  addHandlesAndPointsToSelectionVisual(
      visual, handles,
      CFPPoints{points.startTip, points.startFoot, points.start, points.end, points.endFoot, points.endTip});
}

std::optional<CHVLine::SelectionQuad> CHVLine::getSelectionQuad(const CPDAnnot& annot) const {
  const LineHandles handles = PDLineGetKeyPoints(annot);
  // A line without a caption has no quad to offer.
  if (!handles.caption) return {};
  return SelectionQuad{handles.getCaptionHandle(), *handles.caption};
}

ShiftKeyConstraintPolicy CHVLine::getHandlerShiftKeyConstraintPolicy(const CPDAnnot& annot) const {
  // The preference for right angles concerns dimension lines alone, and Shift turns it off for the
  // moment. With it on, a free drag snaps to 90 degrees and a drag with Shift to 45; other lines
  // get 45 in both cases.
  const bool isOrthogonal = annot.getIntent() == LineDimension_K && !isShiftHeld() && measuresUseOrtho();
  return isOrthogonal ? ShiftConstrain90 : ShiftConstrain45;
}

// --- The context menu ------------------------------------------------------------------------------------

void CHVLine::addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu) {
  if (annot.getIntent() == LineDimension_K) {
    labels_.addContextMenuItems(menu);
    // Restoring the caption is left out of the menu when the comment may not be changed, while
    // flipping stays there, disabled.
    if (changeableContextComment())
      HFHVMenuAddMenuItemEx(menu, 0,
                            {.name = "Marqel:Restore Caption Placement",
                             .title = IDS_MENU_RESTORE_CAPTION,
                             .execute = [](void* line) { static_cast<CHVLine*>(line)->restoreCaptionExecute(); },
                             .data = this});
  }
  // The menu item holds this object as a bare pointer, and both callbacks cast it back to CHVLine.
  // It must be passed as CHVLine*, since with two bases the address of a base may differ.
  HFHVMenuAddMenuItemEx(
      menu, 0,
      {.name = "Marqel:Flip Line",
       .title = IDS_MENU_FLIP_LINE,
       .execute = [](void* line) { static_cast<CHVLine*>(line)->flipLineExecute(); },
       .enabled = [](void* line) { return static_cast<CHVLine*>(line)->changeableContextComment() != nullptr; },
       .data = this});
  HFHVMenuAddSeparator(menu, 0);
  CHVEditableAnnotHandler::addContextMenuItems(annot, fromPopup, pageView, menu);
}

// The ends change places; leaders stay on their side of the line.
void CHVLine::flipLineExecute() {
  CPDAnnot* const line = changeableContextComment();
  if (!line) return;
  CAgg params = line->getParams({points_K, leaderLength_K});
  std::ranges::reverse(params[points_K].toVector());
  // The sign of the leader length is relative to the direction of the line, which has just been
  // reversed. A line from (0, 0) to (10, 0) with leaders of 5 now runs from (10, 0) to (0, 0) with
  // -5, which is the same side of the page.
  params[leaderLength_K] = -params[leaderLength_K].todouble();
  line->setParams(std::move(params), kUserEdit);
}

void CHVLine::restoreCaptionExecute() {
  CPDAnnot* const line = changeableContextComment();
  if (!line) return;
  // A CO entry is a stored caption offset, and setting both parts to 0 takes it back. Without one
  // there is no parameter to change, so the appearance is made anew instead.
  if (Mox::hasEntry(PDModel::annotationObject(line->getAnnot()), CO_K))
    line->setParams(CAgg::HSAtomMap{{capOffsetH_K, 0}, {capOffsetV_K, 0}}, kUserEdit);
  else
    line->generateAppearance(true);
}

constexpr CHVDrawingToolButton::Face kLineButton{IDS_LINE_TOOL, IDS_LINE_SHOW_LABEL_TEXT, "A_LineDyn_Lg_N.bundle",
                                                 "A_LineDyn_Sm_N.bundle"};
constexpr CHVDrawingToolButton::Face kArrowButton{IDS_LINE_ARROW_TOOL, IDS_ARROW_SHOW_LABEL_TEXT, kArrowIcon,
                                                  "A_ArrowDyn_Sm_N.bundle"};

// Optional, so that the tools and their registration begin with Init and end with Term, not with
// the loading of the plug-in.
std::optional<CHVToolWithButton<CHVLine>> gLine;
std::optional<CHVToolWithButton<CHVLineArrow>> gArrow;

}  // namespace

void CHVLineInit() { gLine.emplace(kLineButton); }
void CHVLineTerm() {
  // An open caption edit refers to this tool, so it has to end while the tool still exists.
  if (gLine) gLine->tool.finishEdit();
  gLine.reset();
}

void CHVLineArrowInit() { gArrow.emplace(kArrowButton); }
void CHVLineArrowTerm() { gArrow.reset(); }
