// Table "COMMENTS", served by Marqel: what other plug-ins can do with comments.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/Progress.h"

inline HFT gCommentsHFT = nullptr;

// A line, polyline or polygon that a tool is drawing, and the measure beside it.
struct CommentLineProperties {
  HSAtom intent = kNoAtom;  // the comment to be made: Line, LineArrow, Polygon, PolygonCloud ...
  HSAtom arrowBegin = kNoAtom, arrowEnd = kNoAtom;  // endings of a line; kNoAtom: those of new lines
  HSAtom spareAtom = kNoAtom;
  double leaderLength = 0, leaderExtend = 0, leaderOffset = 0;  // of the leader lines, in points
  HSText measureText = nullptr;                                 // the measure; null: none
  MoxDoc moxDoc;                                                // the document in which the form is made
  bool layOutShape = false;                                     // false: only the measure
  const PDColorValue* shapeColor = nullptr;                     // the colour of a line; null: that of new lines
  const PDColorValue* measureColor = nullptr;
  const HSFixedPoint* snapPoint = nullptr;  // marked with a small square; null: none
  bool fillSnap = false;
  HSFixedPoint labelAnchor;  // the measure stands to the lower right of it
};

using CommentMeasureUpdater = void (*)(void* clientData);

// A plug-in that owns the comments whose /ExData has its id as /Subtype, and shows them in a view of its own. Any
// procedure may be null.
struct CommentAnnotDriver {
  void (*annotAdded)(PDAnnot annotation) = nullptr;
  struct HVCanvasRec* (*acquireCanvas)() = nullptr;  // on which tools draw in place of the page view
  void (*releaseCanvas)(struct HVCanvasRec* canvas) = nullptr;
  void (*invalidateRect)(HVRect rectangle) = nullptr;
  HVRect (*getPageViewRect)(PDAnnot annotation, HVPageView pageView) = nullptr;
  MoxObj (*get3DAppearance)(PDAnnot annotation) = nullptr;
  void (*willExportAnnot)(PDAnnot source, PDAnnot copy) = nullptr;
  void (*willImportAnnot)(PDDoc document, PDPage page, PDAnnot annotation) = nullptr;
  bool (*setCursor)(PDAnnot annotation, int32_t cursor) = nullptr;  // true: it has set one
  void (*updateExDataForExport)(MoxObj annotation, MoxObj exDataOfCopy) = nullptr;
  void (*updateExDataForImport)(PDPage page, MoxObj exData) = nullptr;
  void (*convertExDataToStm)(HSStream stream, MoxObj exData) = nullptr;
  bool (*convertStmToExData)(MoxDoc document, MoxObj* exData, HSStream stream) = nullptr;
};

namespace COMMENTS {

// Passes on what a person does in the view of a driver: to the handler of the annotation, or, for the null annotation,
// to the active tool. Answers true when it was handled.
using ForwardedClick = bool(HSAtom driver, PDAnnot annotation, HVPageView pageView, int32_t x, int32_t y,
                            int16_t modifiers, int16_t clicks);
inline constexpr HostOperation<&gCommentsHFT, 1, ForwardedClick> doClick{"doClick"};
inline constexpr HostOperation<&gCommentsHFT, 2, ForwardedClick> doRightClick{"doRightClick"};
inline constexpr HostOperation<&gCommentsHFT, 3,
                               bool(HSAtom driver, PDAnnot annotation, HVPageView pageView, int32_t x, int32_t y)>
    adjustCursor{"adjustCursor"};
// The driver must be registered. This may raise.
inline constexpr HostOperation<
    &gCommentsHFT, 8, bool(HSAtom driver, PDAnnot annotation, HVPageView pageView, uint16_t key, int16_t modifiers)>
    doKeyDown{"doKeyDown"};
// True when comments answer to clicks under the active tool.
inline constexpr HostOperation<&gCommentsHFT, 4, bool()> toolIsActive{"toolIsActive"};

// The procedures are copied, and replace those registered before under that id.
inline constexpr HostOperation<&gCommentsHFT, 5, void(HSAtom driver, const CommentAnnotDriver* procedures)>
    registerAnnotDriver{"registerAnnotDriver"};
inline constexpr HostOperation<&gCommentsHFT, 6, void(HSAtom driver)> unregisterAnnotDriver{"unregisterAnnotDriver"};
// The cabinet, which stays the caller's, becomes the comment's /ExData; its "Subtype" names the driver. A null cabinet
// removes the entry.
inline constexpr HostOperation<&gCommentsHFT, 7, void(PDAnnot annotation, HSCabinet data)> setExtData{"setExtData"};

// Removes for good what lies under the redaction marks of the document, and of the documents in it if it is a package.
// Interactive: it asks first, and tells the person how it went. Either way it raises unless all could be done.
inline constexpr HostOperation<&gCommentsHFT, 9, void(HVDoc document, bool interactive)> applyRedactions{
    "applyRedactions"};
// Marks the selections for redaction, as one undoable step; they stay the caller's. They are counted from `startCount`
// on, and at every `step` of them the monitor gets count / step, and the text with the count in place of "$PAGE_ONE$".
// Progress and text may be null.
inline constexpr HostOperation<&gCommentsHFT, 10,
                               void(HVDoc document, const PDTextSelect* selections, int32_t count,
                                    const HSProgress* progress, HSText progressText, int32_t step, int32_t startCount)>
    redactTextSelections{"redactTextSelections"};
// Answers whether marks cover every quadrilateral of the selection, by the rule of CoreTool::quadCovers.
inline constexpr HostOperation<&gCommentsHFT, 11, bool(PDDoc document, PDTextSelect selection)> isTextSelectionRedacted{
    "isTextSelectionRedacted"};

// These answer a form with the picture of a shape that is being drawn on a page view, and the box round it. When
// something that they need is missing, the form is the null object.
inline constexpr HostOperation<&gCommentsHFT, 12,
                               void(HVPageView pageView, const HSFixedPoint* start, const HSFixedPoint* end,
                                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds)>
    layOutLine{"layOutLine"};
inline constexpr HostOperation<&gCommentsHFT, 13,
                               void(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds)>
    layOutPolyLine{"layOutPolyLine"};
inline constexpr HostOperation<&gCommentsHFT, 14,
                               void(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds)>
    layOutPolygon{"layOutPolygon"};

// Marqel keeps one such procedure and never calls it. Registering answers false when there is one already, and
// unregistering when it is another one or has other data.
inline constexpr HostOperation<&gCommentsHFT, 15, bool(CommentMeasureUpdater procedure, void* clientData)>
    registerMeasureUpdater{"registerMeasureUpdater"};
inline constexpr HostOperation<&gCommentsHFT, 16, bool(CommentMeasureUpdater procedure, void* clientData)>
    unregisterMeasureUpdater{"unregisterMeasureUpdater"};

// Answers a new cabinet, destroyed by the caller, with all that is below the object. Streams, and what is reached a
// second time, are empty entries.
inline constexpr HostOperation<&gCommentsHFT, 17, HSCabinet(MoxObj object)> cabinetFromObject{"cabinetFromObject"};
// Makes a new object in the document. The cabinet stays the caller's.
inline constexpr HostOperation<&gCommentsHFT, 18, MoxObj(PDDoc document, HSCabinet cabinet)> objectFromCabinet{
    "objectFromCabinet"};

}  // namespace COMMENTS
