/*
 * Keeps the procedures that other plug-ins register for their own kinds of comment, and calls the
 * right one when the plug-in draws, exports or imports such a comment. The wrappers ask
 * procedureOf for one procedure and do nothing or give a neutral answer when it is missing.
 * DriverInit puts some of them into gCPDAnnotDrivers and adds an observer to the annotation
 * factory; DriverTerm undoes both and empties the table. All lookups end in gDriverHandlers, which
 * only the register, unregister and terminate functions change.
 */
#include "plugin/interaction/drivers/AnnotDriverTable.h"

#include <map>

#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/AnnotDrivers.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

// Holds copies, so a plug-in need not keep its own structure alive after registering. A map leaves
// its other entries in place when one is added or erased, so a pointer to an entry lasts until
// that entry itself goes.
std::map<HSAtom, CommentAnnotDriver> gDriverHandlers;

// Answers null when the driver is not registered, or lacks the procedure.
template <class Procedure>
Procedure procedureOf(HSAtom driver, Procedure CommentAnnotDriver::*which) {
  // kNoAtom is never a key, since registration refuses it, so this form answers null for it and
  // does not ask any annotation.
  const CommentAnnotDriver* const procedures = DriverGetHandlerData(driver);
  return procedures ? procedures->*which : nullptr;
}

template <class Procedure>
Procedure procedureOf(HSAtom driver, PDAnnot annot, Procedure CommentAnnotDriver::*which) {
  // The empty table is tested first, which spares the look at the annotation when no driver is
  // registered. DriverGetDriverType then fills in the local copy of the driver, so it must run
  // before the lookup; the caller's variable stays as it was.
  return !gDriverHandlers.empty() && DriverGetDriverType(driver, annot) ? procedureOf(driver, which) : nullptr;
}

// Tells a driver of each comment the factory reports as added. A comment without a driver gives
// kNoAtom, finds no procedure and is passed over.
class DriverAnnotObserver : public CPDAnnotFactoryObserver {
  void didAddAnnot(CPDAnnot* annot) override {
    if (const auto added = procedureOf(annot->getDriver(), &CommentAnnotDriver::annotAdded)) added(annot->getAnnot());
  }
} gDriverAnnotObserver;

}  // namespace

void DriverInit() {
  // The factory is given the address of a static object, and it is used without a null test, so it
  // must exist both here and in DriverTerm.
  gCPDAnnotFactory->addObserver(&gDriverAnnotObserver);
  gCPDAnnotDrivers = {.updateExDataForExport = &DriverUpdateExDataForExport,
                      .updateExDataForImport = &DriverUpdateExDataForImport,
                      .willExportAnnot = &DriverWillExportAnnot,
                      .willImportAnnot = &DriverWillImportAnnot,
                      .get3DAppearance = &DriverGet3DAppearance,
                      .convertExDataToStream = &DriverCommentConvertExDataToHSStm,
                      .convertStreamToExData = &DriverCommentConvertHSStmToExData};
}

void DriverTerm() {
  gCPDAnnotFactory->removeObserver(&gDriverAnnotObserver);
  gCPDAnnotDrivers = {};
  gDriverHandlers.clear();
}

void CommentRegisterAnnotDriver(HSAtom driver, const CommentAnnotDriver* procedures) {
  // Registering the same driver again replaces its whole set of procedures. kNoAtom has to stay
  // out of the table because elsewhere it means "ask the annotation".
  if (procedures && driver != kNoAtom) gDriverHandlers[driver] = *procedures;
}

// Ends the life of the pointer that DriverGetHandlerData gave for this driver. An unknown driver
// is ignored.
void CommentUnregisterAnnotDriver(HSAtom driver) { gDriverHandlers.erase(driver); }

void CommentSetExtData(PDAnnot annotation, HSCabinet cabinet) {
  CPDAnnot* const annot = commentOf(annotation);
  if (!annot) return;
  // A null cabinet stores an empty map in place of the old data; it does not leave that data as it
  // was.
  CAgg data = cabinet ? HSCabToCAggWithAtomMap(cabinet) : CAgg::HSAtomMap();
  if (data.has(Subtype_K)) data[Subtype_K].toHSAtom();
  annot->setParam(exdata_K, std::move(data), kUserEdit);
}

const CommentAnnotDriver* DriverGetHandlerData(HSAtom driver) {
  const auto found = gDriverHandlers.find(driver);
  return found == gDriverHandlers.end() ? nullptr : &found->second;
}

HSAtom DriverGetPDAnnotDriverType(PDAnnot annotation) {
  // Validity is tested before the annotation is looked up as a comment; one that is invalid or no
  // comment has no driver.
  if (!PDModel::isAnnotationValid(annotation)) return kNoAtom;
  const CPDAnnot* const annot = commentOf(annotation);
  return annot ? annot->getDriver() : kNoAtom;
}

bool DriverGetDriverType(HSAtom& driver, PDAnnot annot) {
  // A driver that the caller names is taken as it is, without a look at the annotation or the
  // table. True therefore means only that there is a name, and the procedure may still be missing.
  if (driver == kNoAtom) driver = DriverGetPDAnnotDriverType(annot);
  return driver != kNoAtom;
}

// --- Drawing and the cursor ----------------------------------------------------------------------

bool DriverInvalidateRect(HSAtom driver, PDAnnot annot, const HVRect& rect) {
  // The answer tells whether the driver has the procedure, not what it did. miInvalidateRect
  // relies on this to choose between the driver and the page view.
  const auto invalidate = procedureOf(driver, annot, &CommentAnnotDriver::invalidateRect);
  if (invalidate) invalidate(rect);
  return invalidate;
}

bool DriverGetHVPageViewRect(HSAtom driver, PDAnnot annot, HVPageView pageView, HVRect& rect) {
  const auto getRect = procedureOf(driver, annot, &CommentAnnotDriver::getPageViewRect);
  // Without a procedure the caller's rectangle is left untouched.
  if (getRect) rect = getRect(annot, pageView);
  return getRect;
}

HVCanvas DriverAcquireCanvas(HSAtom driver) {
  // Null means either that there is no procedure or that the driver lent nothing; CCanvas treats
  // both alike and turns to the page view.
  const auto acquire = procedureOf(driver, &CommentAnnotDriver::acquireCanvas);
  return acquire ? acquire() : nullptr;
}

void DriverReleaseCanvas(HSAtom driver, HVCanvas canvas) {
  if (const auto release = procedureOf(driver, &CommentAnnotDriver::releaseCanvas)) release(canvas);
}

MoxObj DriverGet3DAppearance(PDAnnot annot) {
  const auto getAppearance = procedureOf(kNoAtom, annot, &CommentAnnotDriver::get3DAppearance);
  return getAppearance ? getAppearance(annot) : MoxObj();
}

void DriverSetCursor(HSAtom driver, PDAnnot annot, int32_t cursorID, HVCursor cursor) {
  const auto setCursor = procedureOf(driver, annot, &CommentAnnotDriver::setCursor);
  // A driver that answers false has declined this cursor number, and the caller's cursor is set
  // just as it is without a driver.
  if (!setCursor || !setCursor(annot, cursorID)) HavrView::setCursor(cursor);
}

// --- Export and import ---------------------------------------------------------------------------

void DriverWillExportAnnot(HSAtom driver, PDAnnot source, PDAnnot copy) {
  // The export and import calls look up the driver alone, so kNoAtom calls nothing here, even if
  // the annotation has a driver.
  if (const auto tell = procedureOf(driver, &CommentAnnotDriver::willExportAnnot)) tell(source, copy);
}

void DriverWillImportAnnot(HSAtom driver, PDDoc document, PDPage page, PDAnnot annot) {
  if (const auto tell = procedureOf(driver, &CommentAnnotDriver::willImportAnnot)) tell(document, page, annot);
}

void DriverUpdateExDataForExport(HSAtom driver, MoxObj annot, MoxObj exData) {
  if (const auto update = procedureOf(driver, &CommentAnnotDriver::updateExDataForExport)) update(annot, exData);
}

void DriverUpdateExDataForImport(HSAtom driver, PDPage page, MoxObj exData) {
  if (const auto update = procedureOf(driver, &CommentAnnotDriver::updateExDataForImport)) update(page, exData);
}

void DriverCommentConvertExDataToHSStm(HSAtom driver, HSStream stream, MoxObj exData) {
  if (const auto convert = procedureOf(driver, &CommentAnnotDriver::convertExDataToStm)) convert(stream, exData);
}

MoxObj DriverCommentConvertHSStmToExData(HSAtom driver, MoxDoc document, HSStream stream) {
  const auto convert = procedureOf(driver, &CommentAnnotDriver::convertStmToExData);
  MoxObj exData;
  // When the driver reports failure, whatever it has already put into exData is dropped and the
  // null object is returned.
  return convert && convert(document, &exData, stream) ? exData : MoxObj();
}
