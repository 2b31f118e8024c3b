/*
 * Reads and writes properties over a whole selection, keeps the list of stroke styles, and chooses
 * toolbar row, tabs and rights. A read reduces the selection to what its comments share, and a
 * write goes to one comment directly or to several through ChangeComments. Two tables map subtypes
 * and tool types to rows and tabs, and the chosen row is then what getPropEditPrivileges starts
 * from. The stroke styles exist only between init() and term().
 */
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"

#include <algorithm>
#include <map>
#include <optional>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/ChangeComments.h"
#include "resources/strings/properties.h"
#include "resources/strings/undo.h"

namespace {
constinit const CLazyAtom RedactText_K{"RedactText"};
constinit const CLazyAtom RedactContent_K{"RedactContent"};
}  // namespace

namespace MarqelPropsUIUtil {

// --- Comments ------------------------------------------------------------------------------------

CAgg getParams(const std::vector<CPDAnnot*>& selection, std::initializer_list<HSAtom> keys) {
  if (selection.empty()) return CAgg::HSAtomMap();
  CAgg params = selection.front()->getParams(keys);
  CAgg::HSAtomMap& common = params.toHSAtomMap();
  // A property that the first comment lacks cannot be common to all, so it is dropped before the
  // others are compared.
  std::erase_if(common, [](const auto& entry) { return entry.second.getType() == CAgg::kVoid; });
  // The first comment sets the candidates and each further one can only remove some. With colours
  // red, red, blue and an opacity of 0.5 throughout, only the opacity is left. The loop ends early
  // once nothing is common.
  for (auto annot = selection.begin() + 1; annot != selection.end() && !common.empty(); ++annot) {
    const CAgg other = (*annot)->getParams(keys);
    std::erase_if(common, [&](const auto& entry) { return !(other[entry.first] == entry.second); });
  }
  return params;
}

void setParams(HVDoc document, const std::vector<CPDAnnot*>& selection, CAgg params) {
  std::vector<HSAtom> properties;
  for (const auto& [key, value] : params.toHSAtomMap()) properties.push_back(key);
  std::optional<HVRepeatableChange> change;
  // The change object has to outlive the writes below, so it is declared at function level. A
  // selection above kMostChangedAtOnce is written without one.
  if (selection.size() <= kMostChangedAtOnce) change.emplace(std::move(properties));
  // The time is added after the keys were collected, so the change lists just the properties that
  // the caller passed.
  params[modDate_K] = miTimeGetTime();
  if (selection.size() == 1) return selection.front()->setParams(std::move(params), kUserEdit);
  if (selection.empty()) return;
  std::vector<PDAnnot> annotations;
  for (const CPDAnnot* annot : selection) annotations.push_back(annot->getAnnot());
  ChangeComments(HavrView::modelDocumentOf(document), annotations, [&params](CPDAnnot& annot) {
    // Each comment gets its own copy, because the width may differ. When a style comes without a
    // width, a comment of width 0 also gets width 1, while one of width 3 keeps its 3.
    CAgg own = params;
    if (getsBorder(annot, params)) own[width_K] = 1.0;
    annot.setParams(std::move(own), kUserEdit);
  });
}

bool getsBorder(const CPDAnnot& annot, const CAgg& params) {
  if (!params.has(style_K) || params.has(width_K)) return false;
  const CAgg width = annot.getParam(width_K);
  // An absent width is not the same as 0: such a comment is left without one.
  return width.getType() != CAgg::kVoid && width.todouble() == 0;
}

void selectAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) {
  // The host selects by page, so the annotations are grouped first and each page takes one call.
  // The old selection is cleared once, before the loop; clearing inside it would drop the pages
  // already selected.
  std::map<int32_t, std::vector<PDAnnot>> pages;
  for (const CPDAnnot* annot : annots) pages[annot->getPage()].push_back(annot->getAnnot());
  HavrViewUserInterface::clearAnnotationSelection(document);
  for (auto& [page, ofPage] : pages)
    HavrViewUserInterface::selectAnnotations(document, page, ofPage.data(), int32_t(ofPage.size()));
}

MarkupSubtypes analyzeMarkupSubtypes(const std::vector<CPDAnnot*>& selection) {
  MarkupSubtypes found;
  for (const CPDAnnot* annot : selection) {
    // The conditional picks one of the three flags as an lvalue, and the assignment sets it. An
    // empty selection leaves all three false.
    const HSAtom subtype = annot->getSubtype();
    (subtype == Squiggly_K ? found.hasSquiggly : subtype == Underline_K ? found.hasUnderline : found.hasOther) = true;
  }
  return found;
}

CHSText getVaryingText() {
  CHSText text;
  HavrViewUserInterface::textOfNumber(text.get(), 0);
  return text;
}

bool cares(const std::vector<HSAtom>& keys, const CAgg& change) {
  return std::ranges::any_of(keys, [&](HSAtom key) { return change.has(key); });
}

// --- Stroke styles -------------------------------------------------------------------------------

namespace {

// Owns the styles that getStrokeStyles points to. Those pointers hold only until init() or term()
// changes this vector.
std::vector<CLineStyle> gStrokeStyles;

// Takes lengths in whole points and scales them to fixed point: {4, 3, 2, 3} means 4 on, 3 off, 2
// on, 3 off. The return slices the result to a CLineStyle, which loses nothing as the derived
// struct has no fields of its own.
CLineStyle dashed(StrIDS name, const char* icon, std::vector<HSFixed> points) {
  for (HSFixed& length : points) length *= kFixedOne;
  return CDashedStyle(std::move(points), name, icon);
}

}  // namespace

void init() {
  // The order here is the order in which styles are offered. Assigning replaces the old content,
  // so a repeated call does not double the list.
  gStrokeStyles = {
      CNoBorderStyle(IDS_STROKESTYLE_NO_BORDER),
      CSolidStyle(0, IDS_STROKESTYLE_SOLID, "C_StrokeStyleSolid_N.png"),
      dashed(IDS_STROKESTYLE_DASHED1, "C_StrokeStyleDashed1_N.png", {2, 2}),
      dashed(IDS_STROKESTYLE_DASHED2, "C_StrokeStyleDashed2_N.png", {3, 3}),
      dashed(IDS_STROKESTYLE_DASHED3, "C_StrokeStyleDashed3_N.png", {4, 4}),
      dashed(IDS_STROKESTYLE_DASHED4, "C_StrokeStyleDashed4_N.png", {4, 3, 2, 3}),
      dashed(IDS_STROKESTYLE_DASHED5, "C_StrokeStyleDashed5_N.png", {4, 3, 16, 3}),
      dashed(IDS_STROKESTYLE_DASHED6, "C_StrokeStyleDashed6_N.png", {8, 4, 4, 4}),
      CSolidStyle(kFixedOne, IDS_STROKESTYLE_CLOUDY1, "C_StrokeStyleCloudy1_N.png"),
      CSolidStyle(2 * kFixedOne, IDS_STROKESTYLE_CLOUDY2, "C_StrokeStyleCloudy2_N.png"),
  };
}

void term() { gStrokeStyles.clear(); }

std::vector<const CLineStyle*> getStrokeStyles(uint32_t kinds) {
  std::vector<const CLineStyle*> styles;
  for (const CLineStyle& style : gStrokeStyles) {
    // Clouds have the type kSolid, so the border effect is what separates them from plain styles.
    // For kinds = 2 | 4 the result is nine of the ten styles: one solid, six dashed and two
    // cloudy.
    const StrokeStyles kind = style.getLineStyleType() == CLineStyle::kNoBorder ? kNoBorderStyle
                              : style.getBorderEffectStyle() == C_K             ? kCloudyStyles
                                                                                : kPlainStyles;
    if (kinds & kind) styles.push_back(&style);
  }
  return styles;
}

// --- Rows and tabs -------------------------------------------------------------------------------

namespace {

// A row of the tables below. A null intent matches every intent, otherwise both name and intent
// must match.
struct Kind {
  const CLazyAtom& name;  // a subtype, or the type of a tool
  PropbarMode mode;
  const CLazyAtom& panel;
  const CLazyAtom* intent = nullptr;  // any
};

// The first match wins. Subtypes that depend on the intent have one row for each known intent, so
// a FreeText or Line with some other intent matches nothing and gets no appearance tab.
const Kind kComments[] = {
    {Caret_K, kPropbarCaret, PPanelAppearMarkup_K},
    {Circle_K, kPropbarCircle, PPanelAppearRegion_K},
    {FreeText_K, kPropbarFreeText, PPanelAppearFreeText_K, &FreeText_K},
    {FreeText_K, kPropbarFreeTextCallout, PPanelAppearFreeTextCallout_K, &FreeTextCallout_K},
    {FileAttachment_K, kPropbarFileAttach, PPanelAppearFileAttach_K},
    {Highlight_K, kPropbarHighlight, PPanelAppearMarkup_K},
    {Ink_K, kPropbarInk, PPanelAppearInk_K},
    {Line_K, kPropbarLine, PPanelAppearLine_K, &Line_K},
    {Line_K, kPropbarLine, PPanelAppearLine_K, &LineArrow_K},
    {Line_K, kPropbarLineDimension, PPanelAppearLineDimension_K, &LineDimension_K},
    {Polygon_K, kPropbarPolygon, PPanelAppearRegion_K},
    {PolyLine_K, kPropbarPolyLine, PPanelAppearLine_K},
    {Sound_K, kPropbarSound, PPanelAppearSound_K},
    {Square_K, kPropbarSquare, PPanelAppearRegion_K},
    {Squiggly_K, kPropbarUnderline, PPanelAppearMarkup_K},
    {Underline_K, kPropbarUnderline, PPanelAppearMarkup_K},
    {Stamp_K, kPropbarStamp, PPanelAppearStamp_K},
    {StrikeOut_K, kPropbarStrikeOut, PPanelAppearMarkup_K},
    {Redact_K, kPropbarRedact, PPanelAppearRedact_K},
    {Text_K, kPropbarNote, PPanelAppearText_K},
};

// This table has two uses: it finds the row for a tool type, and it tells getPropEditPrivileges
// which rows belong to tools. A new tool row must be entered here, or it is judged by the rules
// for selected comments.
const Kind kTools[] = {
    {LineArrow_K, kPropbarArrowTool, PPanelAppearLine_K},
    {Circle_K, kPropbarCircleTool, PPanelAppearRegion_K},
    {PolygonCloud_K, kPropbarCloudTool, PPanelAppearRegion_K},
    {EraseInk_K, kPropbarEraserTool, PPanelAppearGeneric_K},
    {FileAttachment_K, kPropbarFileAttachTool, PPanelAppearFileAttach_K},
    {FreeText_K, kPropbarFreeTextTool, PPanelAppearFreeText_K},
    {FreeTextCallout_K, kPropbarFreeTextCalloutTool, PPanelAppearFreeTextCallout_K},
    {Highlight_K, kPropbarHighlightTool, PPanelAppearMarkup_K},
    {Ink_K, kPropbarInkTool, PPanelAppearInk_K},
    {Line_K, kPropbarLineTool, PPanelAppearLine_K},
    {Text_K, kPropbarNoteTool, PPanelAppearText_K},
    {Polygon_K, kPropbarPolygonTool, PPanelAppearRegion_K},
    {PolyLine_K, kPropbarPolyLineTool, PPanelAppearLine_K},
    {Redact_K, kPropbarRedactTool, PPanelAppearRedact_K},
    {RedactText_K, kPropbarRedactTool, PPanelAppearRedact_K},
    {RedactContent_K, kPropbarRedactTool, PPanelAppearRedact_K},
    {Sound_K, kPropbarSoundTool, PPanelAppearSound_K},
    {Square_K, kPropbarSquareTool, PPanelAppearRegion_K},
    {Stamp_K, kPropbarStampTool, PPanelAppearStamp_K},
    {StampFromClipboard_K, kPropbarStampTool, PPanelAppearStamp_K},
    {StrikeOut_K, kPropbarStrikeOutTool, PPanelAppearMarkup_K},
    {Underline_K, kPropbarUnderlineTool, PPanelAppearMarkup_K},
};

PropsUIConfig configOfMixed(const std::vector<CPDAnnot*>& selection) {
  const auto isTyped = [](const CPDAnnot* annot) {
    return annot->getSubtype() == FreeText_K && annot->getIntent() == FreeTextTypewriter_K;
  };
  // One typewriter text is enough to reduce a mixed selection to the general tab, without the
  // opacity row.
  if (std::ranges::any_of(selection, isTyped)) return {kPropbarGeneric, {PPanelGeneral_K}};
  // Underlines mixed with squiggly ones still share the markup tab. One highlight among them sets
  // hasOther and leads to the generic tab.
  const HSAtom appearance = analyzeMarkupSubtypes(selection).hasOther ? PPanelAppearGeneric_K : PPanelAppearMarkup_K;
  return {kPropbarGenericOpacity, {appearance, PPanelGeneral_K}};
}

}  // namespace

PropsUIConfig propsUIConfigFromCPDAnnotVector(const std::vector<CPDAnnot*>& selection) {
  if (selection.empty()) return {};
  const HSAtom subtype = selection.front()->getSubtype(), intent = selection.front()->getIntent();
  const auto differs = [&](const CPDAnnot* annot) {
    return annot->getSubtype() != subtype || annot->getIntent() != intent;
  };
  // Differing intents count as mixed even within one subtype, such as a plain line next to an
  // arrow.
  if (std::ranges::any_of(selection, differs)) return configOfMixed(selection);

  PropsUIConfig config;
  const Kind* const kind = std::ranges::find_if(
      kComments, [&](const Kind& one) { return one.name == subtype && (!one.intent || *one.intent == intent); });
  // Without a matching row the mode stays kPropbarGeneric, and the general tab is still added.
  if (kind != std::end(kComments)) config = {kind->mode, {kind->panel}};
  config.panels.push_back(PPanelGeneral_K);
  // The audit tab is offered for a single comment only.
  if (selection.size() == 1) config.panels.push_back(PPanelAudit_K);
  return config;
}

PropsUIConfig propsUIConfigFromTool(HSAtom toolType) {
  const Kind* const kind = std::ranges::find_if(kTools, [&](const Kind& one) { return one.name == toolType; });
  if (kind == std::end(kTools)) return {};
  return {kind->mode, {kind->panel, PPanelGeneral_K}};
}

bool isDoingToolProps(HVDoc document) { return document && HavrView::selectionType(document) == CHVAnnotToolSel_K; }

PropEditPrivileges getPropEditPrivileges(PropbarMode mode, HVDoc document, const std::vector<CPDAnnot*>& selection) {
  // Defaults of a tool belong to no comment, so neither the document nor the selection is asked.
  // Author and lock stay closed.
  if (std::ranges::find(kTools, mode, &Kind::mode) != std::end(kTools)) return {.mayEdit = true};
  // Among others, an empty selection, an unlisted tool and a kind without a row end up with
  // kPropbarGeneric, and so get no rights here.
  if (mode == kPropbarGeneric || !document) return {};
  const CHVReviewRules& rules = *gCHVReviewRules;
  const bool isInReview = rules.isOpenForCollab(document);
  const bool mayEdit = rules.should(document, CPDFilterCategory::kFilterModify, selection) &&
                       std::ranges::all_of(selection, PDModel::hasRoomForDrawing, &CPDAnnot::getAnnot);
  // Outside a review, ownership does not matter and this is true. In a review, both rules have to
  // accept the whole selection.
  const bool isOwn = !isInReview || (rules.ownAnnots(document, selection) && rules.collabAnnots(document, selection));
  // The right to the lock does not depend on mayEdit, so it can be granted where other edits are
  // refused. In a review the author stays fixed even for comments that may be edited.
  return {
      .mayEdit = mayEdit,
      .mayEditAuthor = mayEdit && !isInReview,
      .mayEditLock = isOwn && HavrView::documentPermits(document, kPermAnnotations, kPermCreate) &&
                     gCPDAnnotFilter->canEditLock(selection),
  };
}

}  // namespace MarqelPropsUIUtil
