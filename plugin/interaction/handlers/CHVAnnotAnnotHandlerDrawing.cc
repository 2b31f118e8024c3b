// What a comment looks like on the page: its appearance, its place, and the status marks beside it.
#include <algorithm>
#include <cmath>
#include <set>

#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/viewer/HostIcons.h"
#include "host/api/viewer/Toolbars.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/miRound.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/StateModels.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/viewer/HVRect.h"
#include "plugin/viewer/IconBundles.h"

namespace {

// Tells the host how a comment is painted, which rectangle it takes up, and which status marks
// stand beside it. The annotation's own flags pass through touchFlags before they are used for the
// face or for a rectangle, so both follow the same zoom rule. One list of marks, from
// getStatusIcons, serves both the painting and the bounding box, and the box is what gets
// invalidated, so a change to the marks must keep the two in step. Comments that the view filter
// hides get an empty appearance and a layer below zero.
int32_t markDistance() { return HavrViewUserInterface::scaledToText(12); }  // from one status mark to the next
int32_t markRise() { return HavrViewUserInterface::scaledToText(10); }      // how far they may stand above the comment

// The host names the annotation at the pointer, and this comment counts only if it is the one
// named.
bool isUnderPointer(HVPageView pageView, PDAnnot annot) {
  int32_t x = 0, y = 0;
  HavrView::pointerPosition(pageView, &x, &y);
  PDAnnot below;
  return HavrView::annotationAtPoint(pageView, x, y, &below) && below == annot;
}

bool isShown(CPDAnnot* annot) { return annot && gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, annot); }

// Whether the comment has an answer that is neither a review state nor a member of its group.
bool hasRealReply(PDPage page, PDAnnot annot) {
  // Stays false if reading fails part way, so a damaged reply does not stop the painting; the loop
  // ends at the first real reply.
  bool found = false;
  guarded([&] {
    for (int32_t index = 0, count = CoreTool::replyCount(page, annot); index < count && !found; ++index) {
      const MoxObj reply = PDModel::annotationObject(CoreTool::replyAtIndex(page, annot, index));
      const MoxObj type = Mox::entryValue(reply, RT_K);
      // An answer with a State entry is a review state. Otherwise an RT that is missing or is not
      // a name counts as a reply, as does the name R, while any other name, such as that of a
      // group, does not.
      found = !Mox::hasEntry(reply, State_K) && (Mox::objectType(type) != kMoxName || Mox::nameValue(type) == R_K);
    }
  });
  return found;
}

// This is asked at every painting, so rich text is read only where the plain text does not tell.
bool hasContents(const CPDAnnot& annot) {
  // A string of up to two bytes may hold nothing but a byte order mark. So a length of 12 is
  // contents at once, a length of 0 without RC is none, and a length of 2 is decided by reading
  // the text.
  constexpr int32_t kByteOrderMark = 2;
  const MoxObj dictionary = PDModel::annotationObject(annot.getAnnot());
  const MoxObj plain = Mox::entryValue(dictionary, Contents_K);
  int32_t length = 0;
  if (Mox::objectType(plain) == kMoxString) Mox::stringValue(plain, &length);
  if (length > kByteOrderMark) return true;
  return (length > 0 || Mox::hasEntry(dictionary, RC_K)) && !annot.getParamAsText(contents_K).isEmpty();
}

bool isPrivate(const CPDAnnot& annot, HVDoc document) {
  // The model may be missing for the document, so it is tested before its state is asked.
  const CHVActionHandler* const privacy = findStateModel(annot.getDoc(), Privacy_K);
  return privacy && gCHVReviewRules->getPrivateAnnotsAllowed(document) && privacy->isStateSet(&annot, Private_K);
}

// The rectangle in whole pixels, rounded outwards.
HVRect rectAsShown(HVPageView pageView, PDAnnot annot, const HSFixedRect& rect) {
  const uint32_t flags = CHVAnnotAnnotHandler::touchFlags(pageView, annot, PDModel::annotationFlags(annot));
  float edges[4];
  HavrViewUserInterface::rectToDeviceForFlags(pageView, flags, &rect, nullptr, edges);
  // Left and top go down, right and bottom go up: edges of 10.2, 20.7, 30.1 and 40.0 become 10,
  // 20, 31 and 40. Plain rounding could cut off a partly covered pixel.
  return {miFloor(edges[0]), miFloor(edges[1]), miCeil(edges[2]), miCeil(edges[3])};
}

}  // namespace

// --- The appearance ------------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                                         MoxObj& selectionAppearance) {
  selectionAppearance = {};
  return getAppearanceImpl(annot, flags, pageView, appearance);
}

bool CHVAnnotAnnotHandler::getAppearanceImpl(PDAnnot annotation, uint32_t& flags, HVPageView pageView,
                                             MoxObj& appearance) {
  // Emptied before any return, so a filtered comment is reported as handled with nothing to paint,
  // and its flags are left as they came.
  appearance = {};
  CPDAnnot* const annot = commentOf(annotation);
  if (!isShown(annot)) return true;
  const uint32_t own = touchFlags(pageView, annotation, PDModel::annotationFlags(annotation));
  const bool isRollover = hasAlternateAppearance(annotation, R_K) && isUnderPointer(pageView, annotation);
  // The face is given when both sides agree. A hidden comment that is toggled shows, and so does a
  // visible one that is not; a visible one that is toggled vanishes, and a hidden one without the
  // toggle stays hidden.
  if (bool(own & kAnnotNoView) == shouldToggleNoView(pageView, annotation))
    appearance = annot->getFace(isRollover ? R_K : N_K);

  // The two bits are cleared first because the caller may pass them in set; what they say must
  // come from this annotation alone.
  flags = (flags & ~(kAppearanceKeepsSize | kAppearanceKeepsUpright)) | kAppearanceIsAsked;
  if (own & kAnnotNoZoom) flags |= kAppearanceKeepsSize;
  if (own & kAnnotNoRotate) flags |= kAppearanceKeepsUpright;
  if (IsAnnotSelected(pageView, annotation) && !annot->hasTextRelatedSubtype()) flags |= kAppearanceSelected;
  return true;
}

bool CHVAnnotAnnotHandler::shouldToggleNoView(HVPageView pageView, PDAnnot annot) {
  return PDModel::annotationFlags(annot) & kAnnotToggleNoView &&
         (IsAnnotSelected(pageView, annot) || isUnderPointer(pageView, annot));
}

bool CHVAnnotAnnotHandler::hasAlternateAppearance(PDAnnot annot, HSAtom face) {
  bool has = false;
  // If the dictionary cannot be read, the answer stays false and the normal face is used.
  guarded([&] {
    const MoxObj faces = Mox::entryValue(PDModel::annotationObject(annot), AP_K);
    has = Mox::objectType(faces) == kMoxDictionary && Mox::hasEntry(faces, face);
  });
  return has;
}

uint32_t CHVAnnotAnnotHandler::touchFlags(HVPageView pageView, PDAnnot, uint32_t flags) {
  // Below the zoom set in the preference, a comment of fixed size shrinks with the page after all.
  // With a preference of 0.5, the flag is dropped at a zoom of 0.25 and kept at 1.0. Only the
  // returned copy changes, not the annotation.
  const bool shrinks = flags & kAnnotNoZoom &&
                       gCHVPrefMgr->getPref("alwaysZoomZoom").todouble() > toDouble(HavrView::pageViewZoom(pageView));
  return shrinks ? flags & ~kAnnotNoZoom : flags;
}

HSFixed CHVAnnotAnnotHandler::getLayerEx(PDAnnot annotation, HVPageView) {
  CPDAnnot* const annot = commentOf(annotation);
  // An annotation without a comment object gets the same layer as a shown comment.
  return !annot || isShown(annot) ? kFixedOne / 2 : -kFixedOne;
}

bool CHVAnnotAnnotHandler::shouldInvalOnCursorEnterExit(HVPageView pageView, PDAnnot annot) {
  // A selected comment stays toggled wherever the pointer is, so its coming and going changes
  // nothing unless there is a rollover face.
  return hasAlternateAppearance(annot, R_K) ||
         (PDModel::annotationFlags(annot) & kAnnotToggleNoView && !IsAnnotSelected(pageView, annot));
}

void CHVAnnotAnnotHandler::invalidate(HVPageView pageView, PDAnnot annot) {
  const HVRect box = getAnnotViewBBox(pageView, annot);
  HavrView::invalidate(pageView, &box);
}

// --- The place -----------------------------------------------------------------------------------

HVRect CHVAnnotAnnotHandler::getRect(HVPageView pageView, PDAnnot annotation) {
  const CPDAnnot* const annot = commentOf(annotation);
  if (!annot) return CHVAnnotHandler::getRect(pageView, annotation);
  // The driver's own rectangle comes first; only if it gives none is the comment's rect converted
  // to pixels.
  if (HVRect rect; DriverGetHVPageViewRect(annot->getDriver(), annotation, pageView, rect)) return rect;
  return rectAsShown(pageView, annotation, annot->getParam(rect_K).toFixedRect());
}

// The room above grows with the zoom, as does the distance of the handle that turns a comment.
HVRect CHVAnnotAnnotHandler::getAnnotViewBBox(HVPageView pageView, PDAnnot annot) {
  HSFixedRect whole;
  PDModel::annotationRect(annot, &whole);
  HVRect rect = rectAsShown(pageView, annot, whole);
  // The marks are added before the margin, so the margin surrounds them too.
  adjustAnnotViewBBoxForStatusIcons(pageView, annot, rect);
  const int32_t margin = HavrView::metric(HavrView::kCommentMarginMetric);
  // The factor never falls below 1: with a margin of 10, the room above is 25 at a zoom of 2.5 and
  // still 10 at a zoom of 0.5.
  const auto above = int32_t(std::lround(std::max(1.0, toDouble(HavrView::pageViewZoom(pageView))) * margin));
  return {rect.left - margin, rect.top - above, rect.right + margin, rect.bottom + margin};
}

CHVPoint CHVAnnotAnnotHandler::getAnnotHeelPoint(PDAnnot annot, HVPageView pageView) {
  HSFixedRect rect;
  PDModel::annotationRect(annot, &rect);
  // The corner at right and top is the default, which the model's handler may replace if it has a
  // heel point of its own.
  HSFixedPoint heel{rect.right, rect.top};
  PDAnnotHandler* const model = PDModel::annotationHandler(PDModel::annotationSubtype(annot));
  if (model && model->getHeelPoint) model->getHeelPoint(model, annot, &heel);

  const uint32_t flags = touchFlags(pageView, annot, PDModel::annotationFlags(annot));
  // Without these flags the usual page transformation is enough. With them the comment is not
  // drawn where that would put it, so the point goes through the matrix made for the flags.
  if (!(flags & (kAnnotNoZoom | kAnnotNoRotate))) return {pageView, CFPPoint::fromFixed(heel)};
  HSFixedMatrix toDevice;
  float edges[4];
  HavrViewUserInterface::rectToDeviceForFlags(pageView, flags, &rect, &toDevice, edges);
  heel = HFFixedMatrixTransformPoint(toDevice, heel);
  return {HVUnitsFromFixed(heel.h), HVUnitsFromFixed(heel.v)};
}

// --- Status marks --------------------------------------------------------------------------------

uint32_t CHVAnnotAnnotHandler::getStatusFlags(PDAnnot annotation, HVPageView pageView, uint32_t mask) {
  const CPDAnnot* const annot = commentOf(annotation);
  // Members of a group other than the master report no marks, so a group shows them once.
  if (!annot || GetAnnotOrGroupMaster(pageView, annotation) != annotation) return 0;
  // A mask of 0 means the marks this handler has in its options. Each test below runs only if its
  // mark is asked for.
  if (mask == 0) mask = statusOptions_;
  uint32_t marks = 0;
  if (mask & kStatusHasContents && hasContents(*annot)) marks |= kStatusHasContents;
  if (mask & kStatusHasState && CHVActionHandler::hasAnyNonDefaultState(annot, false)) marks |= kStatusHasState;
  if (mask & kStatusHasReplies && hasRealReply(HavrView::pageOfPageView(pageView), annotation))
    marks |= kStatusHasReplies;
  if (mask & kStatusPrivate && isPrivate(*annot, HavrView::documentOfPageView(pageView))) marks |= kStatusPrivate;
  return marks;
}

std::vector<HVIconBundle> CHVAnnotAnnotHandler::getStatusIcons(PDAnnot annot, HVPageView pageView) {
  // The order of this table is the order in which the marks are drawn, from left to right.
  constexpr std::pair<StatusMark, const char*> kIcons[] = {{kStatusNew, "C_StatusNew_N.png"},
                                                           {kStatusHasReplies, "C_StatusReplies_N.png"},
                                                           {kStatusHasContents, "C_MarkupModifier_Sm_N.png"},
                                                           {kStatusHasState, "C_StatusStatus_N.png"},
                                                           {kStatusPrivate, "C_StatusPrivate_N.png"}};
  std::vector<HVIconBundle> icons;
  // With the preference off the list is empty, which stops the drawing and also keeps the bounding
  // box from growing.
  if (!gCHVPrefMgr->getPref("showMarkupModifiers").toHSBool()) return icons;
  const uint32_t marks = getStatusFlags(annot, pageView, 0);
  for (const auto& [mark, name] : kIcons)
    if (marks & mark) icons.push_back(miGetIconBundle6FromName(name));
  return icons;
}

// On a turned page the marks need not stand at the right, so their own place counts too.
void CHVAnnotAnnotHandler::adjustAnnotViewBBoxForStatusIcons(HVPageView pageView, PDAnnot annot, HVRect& rect) {
  const auto count = int32_t(getStatusIcons(annot, pageView).size());
  if (count == 0) return;
  // Two marks at a distance of 12 widen the box by 24, and the union then adds a strip 24 wide and
  // 12 high from the place where the marks start.
  rect.right += markDistance() * count;
  rect.top -= markRise();
  const CHVPoint start = getStatusIconPoint(annot, pageView);
  rect = HVRectUnion(rect, {start.x, start.y, start.x + markDistance() * count, start.y + markDistance()});
}

void CHVAnnotAnnotHandler::drawStatus(PDAnnot annot, HVPageView pageView) {
  constexpr int32_t kNormalState = 1;
  const std::vector<HVIconBundle> icons = getStatusIcons(annot, pageView);
  if (icons.empty()) return;
  CHVPoint place = getStatusIconPoint(annot, pageView);
  const auto giveBack = [pageView](HVCanvas canvas) { HavrViewUserInterface::returnCanvas(pageView, canvas); };
  // The deleter hands the canvas back on every way out, and is not called if none was lent.
  const std::unique_ptr<HVCanvasRec, decltype(giveBack)> canvas(HavrViewUserInterface::borrowCanvas(pageView),
                                                                giveBack);
  if (!canvas) return;
  for (const HVIconBundle icon : icons) {
    if (icon) HavrViewUserInterface::drawIcon(canvas.get(), icon, kNormalState, place.x, place.y, nullptr);
    // The place moves on even if an icon is missing, so each mark keeps the slot counted in the
    // bounding box.
    place.x += markDistance();
  }
}

std::vector<HVIconBundle> CHVAnnotAnnotHandler::getAuxIcons(PDAnnot annotation, HVPageView) {
  std::vector<HVIconBundle> icons;
  const CPDAnnot* const annot = commentOf(annotation);
  if (!annot || !CHVActionHandler::hasAnyNonDefaultState(annot, false)) return icons;
  for (const auto& [name, model] : stateModelsOf(annot->getDoc())) {
    if (model.isHidden()) continue;
    // A set, so that a state is shown once for each model however many authors chose it: three who
    // accepted and one who rejected give two states.
    std::set<HSAtom> states;
    for (const auto& [author, record] : model.getCurrentState(annot)) states.insert(record[state_K].toHSAtom());
    for (const HSAtom state : states)
      if (const HVIconBundle icon = model.getIcon(state)) icons.push_back(icon);
  }
  return icons;
}
