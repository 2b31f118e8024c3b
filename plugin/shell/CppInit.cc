#include "plugin/shell/CppInit.h"

#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/core/CModule.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HSCabLocal.h"
#include "plugin/model/CAnnotPDFSObj.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAllAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/Defaults.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/model/types/freetext/CPDFreeText.h"
#include "plugin/model/types/icons/CPDAttach.h"
#include "plugin/model/types/icons/CPDNote.h"
#include "plugin/model/types/icons/CPDStamp.h"
#include "plugin/model/types/lines/CPDLine.h"
#include "plugin/model/types/marks/CPDCaret.h"
#include "plugin/model/types/marks/CPDHighlight.h"
#include "plugin/model/types/marks/CPDRedact.h"
#include "plugin/model/types/marks/CPDSquiggly.h"
#include "plugin/model/types/marks/CPDStrikeOut.h"
#include "plugin/model/types/marks/CPDUnderline.h"
#include "plugin/model/types/shapes/CPDCircle.h"
#include "plugin/model/types/shapes/CPDInk.h"
#include "plugin/model/types/shapes/CPDPolyLine.h"
#include "plugin/model/types/shapes/CPDPolygon.h"
#include "plugin/model/types/shapes/CPDSquare.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/script/ScriptObjectsInit.h"

// The order of both lists is fixed: each feature starts before those that build on it, and stops
// after them. A new feature is one line at its place in each.

bool CppInit() {
  HSCabUtilsAcquire();
  ScriptObjectsInit();
  PDAnnotInit();
  CHVPrefMgrInit();
  PDCaretInit();
  PDCircleInit();
  PDLineInit();
  PDSquareInit();
  PDStampInit();
  PDNoteInit();
  PDAttachInit();
  PDHighlightInit();
  PDStrikeOutInit();
  PDRedactInit();
  PDUnderlineInit();
  PDInkInit();
  PDFreeTextInit();
  PDSquigglyInit();
  PDPolygonInit();
  PDPolyLineInit();
  CPDAnnotFilterInit();
  CHVReviewRulesInit();
  CHVActionHandlersInit();
  CAnnotPDFSObjInit();
  HVUndoInit();
  CAnnotScannerInit();
  CPDAllAnnotHandlerInit();
  return CModule::initAll();
}

void CppTerm() {
  constexpr void (*kFeatures[])() = {
      [] { CModule::termAll(); },
      &CHVPrefMgrTerm,
      &CPDAllAnnotHandlerTerm,
      &PDIconMgrTerm,
      &CAnnotScannerTerm,
      &HVUndoTerm,
      &DefaultsSave,
      &CHVActionHandlersTerm,
      &CPDAnnotFilterTerm,
      &PDPolygonTerm,
      &PDPolyLineTerm,
      &PDSquigglyTerm,
      &PDFreeTextTerm,
      &PDInkTerm,
      &PDUnderlineTerm,
      &PDRedactTerm,
      &PDStrikeOutTerm,
      &PDHighlightTerm,
      &PDAttachTerm,
      &PDNoteTerm,
      &PDStampTerm,
      &PDSquareTerm,
      &PDLineTerm,
      &PDCircleTerm,
      &PDCaretTerm,
      &PDAnnotTerm,
      &FontTerm,
      &HSCabUtilsRelease,
  };
  int32_t error = 0;
  for (auto* stop : kFeatures)
    if (!guarded(stop)) error = Core::errorCode();
  if (error != 0) raiseHostError(error);
}
