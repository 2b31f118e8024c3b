// What the properties window and the properties toolbar share: reading and writing several comments at once, and
// which row, which tabs and which rights belong to a selection or a tool.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/ui/properties/values/CLineStyle.h"

class CPDAnnot;

namespace MarqelPropsUIUtil {

// A row of the properties toolbar. Those with "Tool" edit what a tool will make, the others selected comments.
enum PropbarMode : int32_t {
  kPropbarGeneric,
  kPropbarArrowTool,
  kPropbarCaret,
  kPropbarCircle,
  kPropbarCircleTool,
  kPropbarCloudTool,
  kPropbarEraserTool,
  kPropbarFileAttach,
  kPropbarFileAttachTool,
  kPropbarFreeText,
  kPropbarFreeTextTool,
  kPropbarFreeTextCallout,
  kPropbarFreeTextCalloutTool,
  kPropbarGenericOpacity,  // comments of different kinds
  kPropbarHighlight,
  kPropbarHighlightTool,
  kPropbarInk,
  kPropbarInkTool,
  kPropbarLine,
  kPropbarLineTool,
  kPropbarLineDimension,
  kPropbarNote,
  kPropbarNoteTool,
  kPropbarPolygon,
  kPropbarPolygonTool,
  kPropbarPolyLine,
  kPropbarPolyLineTool,
  kPropbarPopup,  // the text of a pop-up note
  kPropbarSound,
  kPropbarSoundTool,
  kPropbarSquare,
  kPropbarSquareTool,
  kPropbarStamp,
  kPropbarStampTool,
  kPropbarStrikeOut,
  kPropbarStrikeOutTool,
  kPropbarUnderline,
  kPropbarUnderlineTool,
  kPropbarRedact,
  kPropbarRedactTool,
  kPropbarModeCount,
};

void init();
void term();

// --- Comments ------------------------------------------------------------------------------------

// The named properties that all the comments have with the same value.
CAgg getParams(const std::vector<CPDAnnot*>& selection, std::initializer_list<HSAtom> keys);
// Writes them to each comment, with the present time, as one undoable step.
void setParams(HVDoc document, const std::vector<CPDAnnot*>& selection, CAgg params);
// A line style comes without a width when the comments have several. Those without a border get one all the same.
bool getsBorder(const CPDAnnot& annot, const CAgg& params);
void selectAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots);  // and nothing else

struct MarkupSubtypes {
  bool hasSquiggly = false, hasUnderline = false, hasOther = false;
};
MarkupSubtypes analyzeMarkupSubtypes(const std::vector<CPDAnnot*>& selection);

// What stands in place of a value on which the comments differ.
CHSText getVaryingText();

// Whether a change touches one of the keys.
bool cares(const std::vector<HSAtom>& keys, const CAgg& change);

// --- What is offered -----------------------------------------------------------------------------

enum StrokeStyles : uint32_t { kNoBorderStyle = 1, kPlainStyles = 2, kCloudyStyles = 4 };  // plain: solid and dashed
std::vector<const CLineStyle*> getStrokeStyles(uint32_t kinds);

struct PropsUIConfig {
  PropbarMode mode = kPropbarGeneric;
  std::vector<HSAtom> panels = {};  // the tabs of the properties window
};
PropsUIConfig propsUIConfigFromCPDAnnotVector(const std::vector<CPDAnnot*>& selection);
PropsUIConfig propsUIConfigFromTool(HSAtom toolType);

// What is selected is a tool, whose defaults the properties window shows.
bool isDoingToolProps(HVDoc document);

struct PropEditPrivileges {
  bool mayEdit = false, mayEditAuthor = false, mayEditLock = false;
};
PropEditPrivileges getPropEditPrivileges(PropbarMode mode, HVDoc document, const std::vector<CPDAnnot*>& selection);

}  // namespace MarqelPropsUIUtil
