/*
 * Lets the user draw polygons, clouds and polygon lines corner by corner, and serves the finished
 * comments when they are selected, reshaped or right-clicked. A click that no existing comment
 * claims goes to creator_, which calls back for the ghost and for the new comment. The common base
 * holds this flow and the checks, while the subclasses supply parameters, ghost layout and vertex
 * moves through virtual methods. Each object registers itself as a handler while it is
 * constructed, so the Init functions only have to build it and the Term functions to destroy it.
 */
#include "plugin/tools/shapes/CHVPolyBase.h"

#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/AnnotCreators.h"
#include "plugin/model/types/shapes/CPDPolyLine.h"
#include "plugin/model/types/shapes/CPDPolygon.h"
#include "plugin/model/types/shapes/VertexList.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/tools/drawing/CHVDrawingTool.h"
#include "plugin/tools/drawing/CHVDrawnAnnotHandler.h"
#include "plugin/tools/drawing/CHVMeasureLabels.h"
#include "resources/strings/drawing-tools.h"

namespace {

constinit const CLazyAtom PolygonDimension_K{"PolygonDimension"};
constinit const CLazyAtom PolyLineDimension_K{"PolyLineDimension"};

constexpr size_t kFewestVertices = 3;
constexpr size_t kMostHandles = 1000;  // nobody could tell them apart, and each costs at every move of the pointer
constexpr char kCloudIcon[] = "A_CloudDyn_Lg_N.bundle";

class CHVPolyBase : public CHVDrawnAnnotHandler, public CHVDrawingTool {
 public:
  // --- As a handler ---
  bool ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) override {
    return isShapeAt(pageView, annot, x, y);
  }

  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override {
    // Vertices are read only if hasRoomForDrawing agrees. Without that, or with more than
    // kMostHandles vertices, the selection falls back to the visual of the base class: 1000
    // corners still get a handle each here, 1001 do not.
    const bool isReadable = PDModel::hasRoomForDrawing(annot.getAnnot());
    const CFPPoints vertices = isReadable ? shownVertices(annot) : CFPPoints();
    if (!isReadable || vertices.size() > kMostHandles)
      return CHVDrawnAnnotHandler::setUpSelectionVisual(annot, handles, visual);
    for (const CFPPoint& vertex : vertices) handles.emplace_back(mdGetCursor(kVertexMoveCursor), kHVDragVertex, vertex);
    addHandlesAndPointsToSelectionVisual(visual, handles, vertices);
  }

  void addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu) override {
    // The label items are for measurements, so they appear only if the comment has the very intent
    // that the subclass passed in, for example PolygonDimension for a polygon.
    if (annot.getIntent() == measuringIntent_) labels_.addContextMenuItems(menu);
    HFHVMenuAddSeparator(menu, 0);
    CHVDrawnAnnotHandler::addContextMenuItems(annot, fromPopup, pageView, menu);
  }

  // --- As a tool ---
  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override {
    // A comment under the pointer has the first claim, and a click it takes counts as handled.
    // Only after that is the place tested: a click beside the page returns false and starts no
    // shape.
    if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    if (!isPointOnPage(pageView, x, y)) return false;
    creator_.run(pageView, x, y);
    return true;
  }

 protected:
  // The callbacks hold the this pointer, so the object has to stay at the address where it was
  // built. The first argument of creator_ comes from the subtype, not from the tool type: it is
  // true for polygon and cloud alike and false for the line.
  CHVPolyBase(const Kind& kind, HSAtom toolType, HSAtom measuringIntent)
      : CHVDrawnAnnotHandler(kind),
        CHVDrawingTool(toolType, kind.subtype),
        measuringIntent_(measuringIntent),
        creator_(kind.subtype == Polygon_K, kFewestVertices,
                 {.create = std::bind_front(&CHVPolyBase::createAnnot, this),
                  .layOutGhost = std::bind_front(&CHVPolyBase::doGhostLayout, this),
                  .stop = [this] { maybePersistThisTool(); }}) {}

  virtual CAgg newParams(HVPageView pageView, const CFPPoints& vertices) = 0;
  virtual void layOutGhost(CLayout& layout, const CFPPoints& vertices) = 0;

 private:
  // The minimum of three corners holds for the open line too. Two corners end without a comment
  // and without a message, and newParams is never asked about so short a list.
  void createAnnot(HVPageView pageView, const CFPPoints& vertices) {
    if (vertices.size() >= kFewestVertices) newAnnot(pageView, newParams(pageView, vertices));
  }
  // The list comes by value, so adding the pointer as a provisional last corner leaves the corners
  // of the caller alone. A pointer that rests on the last corner is not added, which avoids a
  // segment of no length: (0,0), (10,0) with the pointer at (10,5) gives three points, with the
  // pointer at (10,0) it stays at two.
  void doGhostLayout(PDPage, CFPPoints vertices, const CFPPoint& pointer, CLayout& layout) {
    if (vertices.empty() || vertices.back() != pointer) vertices.push_back(pointer);
    layOutGhost(layout, vertices);
  }

  HSAtom measuringIntent_;
  MultiClickAnnotCreator creator_;
  // Asks for the comment each time it is needed instead of keeping a pointer that could outlive
  // it.
  CHVMeasureLabels labels_{[this] { return changeableContextComment(); }};
};

// Polygon and cloud share the subtype Polygon and differ in tool type, icon and name. One handler
// may therefore meet comments of both kinds, and has to tell them apart by the comment's intent
// and not by its own tool type.
class CHVClosedPolygonBase : public CHVPolyBase {
 public:
  HVIconBundle getIconFromAnnot(PDAnnot annot, IconType type) override {
    return getIconOfIntent(annot, type, PolygonCloud_K, kCloudIcon);
  }
  void doVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) const override {
    PDPolygonDoVertexMove(annot, pageView, from, to);
  }
  void doVertexMovementLayout(CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                              const CFPPoint& to) const override {
    PDPolygonDoVertexMovementLayout(annot, from, layout, to);
  }

 protected:
  CHVClosedPolygonBase(HSAtom toolType, const char* iconName, StrIDS uiName)
      : CHVPolyBase({Polygon_K, iconName, uiName, IDS_ACCESS_LABEL_POLYGON, kEditOpsOfMovable}, toolType,
                    PolygonDimension_K) {
    // Called here and not in CHVPolyBase, because during a base constructor virtual calls do not
    // reach the overrides of a derived class. At this point those of CHVClosedPolygonBase are in
    // place.
    registerHandler();
    init();
  }

 private:
  CAgg newParams(HVPageView pageView, const CFPPoints& vertices) override {
    CAgg params;
    PDPolygonSetUpNewParams(getToolType(), params, HavrView::pageOfPageView(pageView), vertices);
    // Runs on parameters that are already filled in, so it can only add to or change what
    // PDPolygonSetUpNewParams has set. The polygon line has no such step.
    maybeGrabText(pageView, params);
    return params;
  }
  void layOutGhost(CLayout& layout, const CFPPoints& vertices) override {
    PDPolygonDoLayOutCreationGhost(layout, getToolType(), vertices);
  }
};

struct CHVPolygon : CHVClosedPolygonBase {
  CHVPolygon() : CHVClosedPolygonBase(Polygon_K, "A_PolygonDyn_Lg_N.bundle", IDS_POLYGON_UINAME) {}
};

struct CHVPolygonCloud : CHVClosedPolygonBase {
  CHVPolygonCloud() : CHVClosedPolygonBase(PolygonCloud_K, kCloudIcon, IDS_CLOUD_UINAME) {}
};

class CHVPolyLine : public CHVPolyBase {
 public:
  CHVPolyLine()
      : CHVPolyBase({PolyLine_K, "A_PolylineDyn_Lg_N.bundle", IDS_POLYLINE_UINAME, IDS_ACCESS_LABEL_POLYLINE,
                     kEditOpsOfMovable},
                    PolyLine_K, PolyLineDimension_K) {
    // As with the closed shapes, registration waits until the overrides of this class are in
    // force. The line has a single tool type, so its layout and parameter functions need not be
    // told which one is drawing.
    registerHandler();
    init();
  }

  void doVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) const override {
    PDPolyLineDoVertexMove(annot, pageView, from, to);
  }
  void doVertexMovementLayout(CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                              const CFPPoint& to) const override {
    PDPolyLineDoVertexMovementLayout(annot, from, layout, to);
  }

 private:
  CAgg newParams(HVPageView pageView, const CFPPoints& vertices) override {
    CAgg params;
    PDPolyLineSetUpNewParams(params, HavrView::pageOfPageView(pageView), vertices);
    return params;
  }
  void layOutGhost(CLayout& layout, const CFPPoints& vertices) override {
    PDPolyLineDoLayOutCreationGhost(layout, vertices);
  }
};

using Face = CHVDrawingToolButton::Face;
// A member left out of such a list keeps the default of Face. The cloud says nothing about
// isUsual, for instance, while the polygon turns it off.
constexpr Face kCloudButton{.help = IDS_CLOUDY_POLYGON_TOOL,
                            .label = IDS_CLOUD_SHOW_LABEL_TEXT,
                            .iconName = kCloudIcon,
                            .smallIconName = "A_CloudDyn_Sm_N.bundle",
                            .isAdvanced = false};
constexpr Face kPolygonButton{.help = IDS_POLYGON_TOOL,
                              .label = IDS_POLYGON_SHOW_LABEL_TEXT,
                              .iconName = "A_PolygonDyn_Lg_N.bundle",
                              .smallIconName = "A_PolygonDyn_Sm_N.bundle",
                              .isUsual = false,
                              .isAdvanced = false};
constexpr Face kPolyLineButton{.help = IDS_POLYLINE_TOOL,
                               .label = IDS_POLYGON_LINE_SHOW_LABEL_TEXT,
                               .iconName = "A_PolylineDyn_Lg_N.bundle",
                               .smallIconName = "A_PolyLineDyn_Sm_N.bundle",
                               .isUsual = false};

// Empty until the matching Init call, because construction already registers things with the host
// and must not happen during static initialization. Emplace builds the object in place, which the
// callbacks bound to its address rely on.
std::optional<CHVToolWithButton<CHVPolygonCloud>> gCloud;
std::optional<CHVToolWithButton<CHVPolygon>> gPolygon;
std::optional<CHVToolWithButton<CHVPolyLine>> gPolyLine;

}  // namespace

void CHVPolygonCloudInit() { gCloud.emplace(kCloudButton); }
void CHVPolygonCloudTerm() { gCloud.reset(); }
void CHVPolygonInit() { gPolygon.emplace(kPolygonButton); }
void CHVPolygonTerm() { gPolygon.reset(); }
void CHVPolyLineInit() { gPolyLine.emplace(kPolyLineButton); }
void CHVPolyLineTerm() { gPolyLine.reset(); }
