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
HOST_OPERATION(gCommentsHFT, 1, doClick, ForwardedClick);
HOST_OPERATION(gCommentsHFT, 2, doRightClick, ForwardedClick);
HOST_OPERATION(gCommentsHFT, 3, adjustCursor,
               bool(HSAtom driver, PDAnnot annotation, HVPageView pageView, int32_t x, int32_t y));
// The driver must be registered. This may raise.
HOST_OPERATION(gCommentsHFT, 8, doKeyDown,
               bool(HSAtom driver, PDAnnot annotation, HVPageView pageView, uint16_t key, int16_t modifiers));
// True when comments answer to clicks under the active tool.
HOST_OPERATION(gCommentsHFT, 4, toolIsActive, bool());

// The procedures are copied, and replace those registered before under that id.
HOST_OPERATION(gCommentsHFT, 5, registerAnnotDriver, void(HSAtom driver, const CommentAnnotDriver* procedures));
HOST_OPERATION(gCommentsHFT, 6, unregisterAnnotDriver, void(HSAtom driver));
// The cabinet, which stays the caller's, becomes the comment's /ExData; its "Subtype" names the driver. A null cabinet
// removes the entry.
HOST_OPERATION(gCommentsHFT, 7, setExtData, void(PDAnnot annotation, HSCabinet data));

// Removes for good what lies under the redaction marks of the document, and of the documents in it if it is a package.
// Interactive: it asks first, and tells the person how it went. Either way it raises unless all could be done.
HOST_OPERATION(gCommentsHFT, 9, applyRedactions, void(HVDoc document, bool interactive));
// Marks the selections for redaction, as one undoable step; they stay the caller's. They are counted from `startCount`
// on, and at every `step` of them the monitor gets count / step, and the text with the count in place of "$PAGE_ONE$".
// Progress and text may be null.
HOST_OPERATION(gCommentsHFT, 10, redactTextSelections,
               void(HVDoc document, const PDTextSelect* selections, int32_t count, const HSProgress* progress,
                    HSText progressText, int32_t step, int32_t startCount));
// Answers whether marks cover every quadrilateral of the selection, by the rule of CoreTool::quadCovers.
HOST_OPERATION(gCommentsHFT, 11, isTextSelectionRedacted, bool(PDDoc document, PDTextSelect selection));

// These answer a form with the picture of a shape that is being drawn on a page view, and the box round it. When
// something that they need is missing, the form is the null object.
HOST_OPERATION(gCommentsHFT, 12, layOutLine,
               void(HVPageView pageView, const HSFixedPoint* start, const HSFixedPoint* end,
                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds));
HOST_OPERATION(gCommentsHFT, 13, layOutPolyLine,
               void(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds));
HOST_OPERATION(gCommentsHFT, 14, layOutPolygon,
               void(HVPageView pageView, const HSFixedPoint* points, int32_t count,
                    const CommentLineProperties* properties, MoxObj* form, HSFixedRect* bounds));

// Marqel keeps one such procedure and never calls it. Registering answers false when there is one already, and
// unregistering when it is another one or has other data.
HOST_OPERATION(gCommentsHFT, 15, registerMeasureUpdater, bool(CommentMeasureUpdater procedure, void* clientData));
HOST_OPERATION(gCommentsHFT, 16, unregisterMeasureUpdater, bool(CommentMeasureUpdater procedure, void* clientData));

// Answers a new cabinet, destroyed by the caller, with all that is below the object. Streams, and what is reached a
// second time, are empty entries.
HOST_OPERATION(gCommentsHFT, 17, cabinetFromObject, HSCabinet(MoxObj object));
// Makes a new object in the document. The cabinet stays the caller's.
HOST_OPERATION(gCommentsHFT, 18, objectFromCabinet, MoxObj(PDDoc document, HSCabinet cabinet));

}  // namespace COMMENTS
