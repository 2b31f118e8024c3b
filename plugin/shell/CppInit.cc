#include "plugin/shell/CppInit.h"

#include "plugin/appearance/CPDIconMgr.h"
#include "plugin/core/HSCabLocal.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/model/CAnnotPDFSObj.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAllAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/Defaults.h"
#include "plugin/model/types/CPDAttach.h"
#include "plugin/model/types/CPDCaret.h"
#include "plugin/model/types/CPDCircle.h"
#include "plugin/model/types/CPDFreeText.h"
#include "plugin/model/types/CPDHighlight.h"
#include "plugin/model/types/CPDInk.h"
#include "plugin/model/types/CPDLine.h"
#include "plugin/model/types/CPDNote.h"
#include "plugin/model/types/CPDPolyLine.h"
#include "plugin/model/types/CPDPolygon.h"
#include "plugin/model/types/CPDRedact.h"
#include "plugin/model/types/CPDSquare.h"
#include "plugin/model/types/CPDSquiggly.h"
#include "plugin/model/types/CPDStamp.h"
#include "plugin/model/types/CPDStrikeOut.h"
#include "plugin/model/types/CPDUnderline.h"
#include "plugin/richtext/BuiltInFonts.h"
#include "plugin/script/ScriptObjectsInit.h"
#include "plugin/shell/CModule.h"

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
  CAnnotPDFSObjInit();
  HVUndoInit();
  CPDAllAnnotHandlerInit();
  return CModule::initAll();
}

void CppTerm() {
  constexpr void (*kFeatures[])() = {
      [] { CModule::termAll(); },
      &CHVPrefMgrTerm,
      &CPDAllAnnotHandlerTerm,
      &PDIconMgrTerm,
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
