// Other plug-ins that own comments of a kind of their own, and how the rest of this one consults them.
//
// Such a comment names its driver in the /Subtype of its /ExData. The functions here never fail for want of a driver:
// callers use them without a test, and do the work themselves when the answer is false or null. Where a function takes
// both a driver and an annotation, kNoAtom stands for the driver of the annotation.
#pragma once

#include "host/api/COMMENTS.h"
#include "host/api/HavrViewUserInterface.h"

void DriverInit();
void DriverTerm();

// Operations of the table "COMMENTS", by which other plug-ins register.
void CommentRegisterAnnotDriver(HSAtom driver, const CommentAnnotDriver* procedures);
void CommentUnregisterAnnotDriver(HSAtom driver);
void CommentSetExtData(PDAnnot annot, HSCabinet data);

const CommentAnnotDriver* DriverGetHandlerData(HSAtom driver);  // null when it is not registered
HSAtom DriverGetPDAnnotDriverType(PDAnnot annot);               // kNoAtom when it has none
bool DriverGetDriverType(HSAtom& driver, PDAnnot annot);        // fills in kNoAtom; whether there is one then

// --- Drawing and the cursor ----------------------------------------------------------------------
bool DriverInvalidateRect(HSAtom driver, PDAnnot annot, const HVRect& rect);
bool DriverGetHVPageViewRect(HSAtom driver, PDAnnot annot, HVPageView pageView, HVRect& rect);
HVCanvas DriverAcquireCanvas(HSAtom driver);
void DriverReleaseCanvas(HSAtom driver, HVCanvas canvas);
MoxObj DriverGet3DAppearance(PDAnnot annot);
// Sets the cursor, unless the driver sets one of its own for that number.
void DriverSetCursor(HSAtom driver, PDAnnot annot, int32_t cursorID, HVCursor cursor);

// --- Export and import ---------------------------------------------------------------------------
void DriverWillExportAnnot(HSAtom driver, PDAnnot source, PDAnnot copy);
void DriverWillImportAnnot(HSAtom driver, PDDoc document, PDPage page, PDAnnot annot);
void DriverUpdateExDataForExport(HSAtom driver, MoxObj annot, MoxObj exData);
void DriverUpdateExDataForImport(HSAtom driver, PDPage page, MoxObj exData);
void DriverCommentConvertExDataToHSStm(HSAtom driver, HSStream stream, MoxObj exData);
MoxObj DriverCommentConvertHSStmToExData(HSAtom driver, MoxDoc document, HSStream stream);  // or the null object
