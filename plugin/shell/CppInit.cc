#include "plugin/shell/CppInit.h"

#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/instances/BrowserInvitations.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/OpenedCommentFiles.h"
#include "plugin/collab/script/HQSCollab.h"
#include "plugin/collab/status/SharedReviewCommands.h"
#include "plugin/collab/stores/CHQSFSAnnotStore.h"
#include "plugin/core/CModule.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HSCabLocal.h"
#include "plugin/interaction/CHVMgr.h"
#include "plugin/interaction/commands/CHVGroup.h"
#include "plugin/interaction/commands/CMarqelAuthoringHandler.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/handlers/CommentsOnPageInit.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/interaction/tools/MigrationUI.h"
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
#include "plugin/net/discovery/CJSDiscoveryModule.h"
#include "plugin/net/filesys/CHTTPFileSysImpl.h"
#include "plugin/net/filesys/CRdOnlyMemFileSysImpl.h"
#include "plugin/net/http/CMimeInfo.h"
#include "plugin/net/soap/CSoapModule.h"
#include "plugin/reports/printing/CPDFPrinter.h"
#include "plugin/reports/printing/PrintablePopups.h"
#include "plugin/reports/spelling/SpellCheckAnnots.h"
#include "plugin/reports/writer/CHQSReport.h"
#include "plugin/review/commands/CHVStatus.h"
#include "plugin/review/commands/CHVURLCommands.h"
#include "plugin/review/commands/CollabMenus.h"
#include "plugin/review/commands/EmailWarning.h"
#include "plugin/review/copies/ReviewCopies.h"
#include "plugin/review/exchange/FormsGlue.h"
#include "plugin/review/migration/Migration.h"
#include "plugin/review/tasks/CHVInitiateUITask.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/script/ScriptObjectsInit.h"
#include "plugin/script/buttons/CJSToolButtonModule.h"
#include "plugin/script/dialogs/CJSTDMModule.h"
#include "plugin/stamps/approval/CHVApprovalModule.h"
#include "plugin/stamps/palette/CHVStampsPalette.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/stamps/tools/CHVStamp.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/CSynchronizerFileSys.h"
#include "plugin/sync/script/CRSSModule.h"
#include "plugin/tools/CHVAttach.h"
#include "plugin/tools/CHVNote.h"
#include "plugin/tools/freetext/CHVFreeText.h"
#include "plugin/tools/lines/CHVLine.h"
#include "plugin/tools/shapes/CHVBoxShape.h"
#include "plugin/tools/shapes/CHVInk.h"
#include "plugin/tools/shapes/CHVPolyBase.h"
#include "plugin/tools/text/CHVCaret.h"
#include "plugin/tools/text/CHVTextEdits.h"
#include "plugin/tools/text/CHVTextMarkups.h"
#include "plugin/tools/text/TextEditsMode.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/sources/CReviewTrackerContainer.h"
#include "plugin/tracker/window/CTrackerModule.h"
#include "plugin/ui/filter/HiddenReplies.h"
#include "plugin/ui/menus/CHVAnnotMenu.h"
#include "plugin/ui/menus/CHVPopupContextMenu.h"
#include "plugin/ui/menus/CHVShowMenuToolButton.h"
#include "plugin/ui/menus/CHVTasksModule.h"
#include "plugin/ui/panel/CHVAnnotPanel.h"
#include "plugin/ui/properties/CMarqelPropertyHandler.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"

// The order of both lists is fixed: each feature starts before those that build on it, and stops
// after them. A new feature is one line at its place in each.

bool CppInit() {
  HSCabUtilsAcquire();
  ScriptObjectsInit();
  HQSCollabInit();
  HQSReportInit();
  HQSFSAnnotStoreInit();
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
  DriverInit();
  CHVPopupToolbarInit();
  CHVActionHandlersInit();
  CAnnotPDFSObjInit();
  CHVTasksInit();
  CHVApprovalInit();
  CHVTextEditsHowToItemInit();
  CHVNoteInit();
  CHVTextEditsInit();
  CHVStampInit();
  CHVSquigglyInit();
  CHVReplaceAnnotInit();
  CHVHighlightInit();
  CHVHighlightNoteInit();
  CHVCaretInit();
  CHVUnderlineInit();
  CHVStrikeOutInit();
  CHVRedactInit();
  CHVAttachInit();
  CHVFreeTextInit();
  CHVPolygonCloudInit();
  CHVLineArrowInit();
  CHVLineInit();
  CHVSquareInit();
  CHVCircleInit();
  CHVPolyLineInit();
  CHVPolygonInit();
  CHVInkInit();
  CHVStampFromClipboardInit();
  CHVAnnotMenu::createCommentsMenu();
  CHVAnnotToolButton::initCommentingToolBar();
  HVUndoInit();
  CHSFileSysInit();
  CHTTPFileSysInit();
  SOAPInit();
  JSDiscoveryInit();
  CAnnotScannerInit();
  CPDAllAnnotHandlerInit();
  CWorkflowMgrInit();
  EditingMarksInit();
  CPDOfflineMgrInit();
  CHVCollabMgrInit();
  HiddenRepliesInit();
  CHVAnnotPanelHandlerInit();
  MarqelPropsUIUtil::init();
  CMarqelAuthoringHandler::init();
  CMarqelPropertyHandler::init();
  CHVGroupInit();
  CommentsOnPageInit();
  SpellCheckAnnotsInit();
  PrintablePopupsInit();
  CSharedCollabObserverInit();
  CHVStampsPalette::init();
  CHVShowMenuToolButtonInit();
  CollabMenusInit();
  CHVStatusInit();
  CHVURLCommandsInit();
  EmailWarningInit();
  FormsGlueInit();
  OpenedCommentFilesInit();
  Migration::init();
  MigrationUI::init();
  JSTDMInit();
  JSToolButtonInit();
  CResourceManagerInit();
  FeedUIInit();
  JSRSSInit();
  InitializeSynchronizerFileSys();
  CVORezozuzInit();
  ReviewPanelInit();
  CHVInitiateUITaskInit();
  CHVSharedReviewStatusInit();
  gSaveAnArchiveCopy = &CollabSaveAnArchiveCopy;
  return CModule::initAll();
}

void CppTerm() {
  constexpr void (*kFeatures[])() = {
      &CHVStampsPalette::term,
      &CStamps::TerminateIfNecessary,
      [] { CModule::termAll(); },
      &CHVInitiateUITaskTerm,
      &CHVSharedReviewStatusTerm,
      &ReviewPanelDestroy,
      &CVORezozuzTerm,
      &HQSCollabGlobalTerm,
      &TerminateSynchronizerFileSys,
      &JSRSSTerm,
      &FeedUITerm,
      &CResourceManagerTerm,
      &JSToolButtonTerm,
      &JSTDMTerm,
      &MigrationUI::term,
      &CSharedCollabObserverTerm,
      &PDFPrinterTerm,
      &PrintablePopupsTerm,
      &SpellCheckAnnotsTerm,
      &Migration::term,
      &OpenedCommentFilesTerm,
      &FormsGlueTerm,
      &EmailWarningTerm,
      &CHVURLCommandsTerm,
      &BrowserInvitationsTerm,
      &CollabMenusTerm,
      &CHVShowMenuToolButtonTerm,
      &CommentsOnPageTerm,
      &CHVGroupTerm,
      &CMarqelPropertyHandler::term,
      &CMarqelAuthoringHandler::term,
      &MarqelPropsUIUtil::term,
      &EditingMarksTerm,
      &CHVAnnotPanelHandlerTerm,
      &HiddenRepliesTerm,
      &CHVCollabMgrTerm,
      &CHVPrefMgrTerm,
      &CPDOfflineMgrTerm,
      &CWorkflowMgrTerm,
      &CPDAllAnnotHandlerTerm,
      &PDIconMgrTerm,
      &CAnnotScannerTerm,
      &CMimeInfoMgrTerm,
      &JSDiscoveryTerm,
      &SOAPTerm,
      &CHTTPFileSysTerm,
      &CHSFileSysTerm,
      &HVUndoTerm,
      &CHVActionHandlersTerm,
      &CHVPolyLineTerm,
      &CHVPolygonTerm,
      &CHVLineTerm,
      &CHVLineArrowTerm,
      &CHVCircleTerm,
      &CHVSquareTerm,
      &CHVInkTerm,
      &CHVStampFromClipboardTerm,
      &CHVPolygonCloudTerm,
      &CHVFreeTextTerm,
      &DriverTerm,
      &CHVTextEditsHowToItemTerm,
      &CHVNoteTerm,
      &CHVTextEditsTerm,
      &CHVStampTerm,
      &CHVReplaceAnnotTerm,
      &CHVUnderlineTerm,
      &CHVStrikeOutTerm,
      &CHVRedactTerm,
      &CHVHighlightNoteTerm,
      &CHVSquigglyTerm,
      &CHVHighlightTerm,
      &CHVCaretTerm,
      &CHVAttachTerm,
      &CHVApprovalTerm,
      &CHVTasksTerm,
      &HVMgrTerm,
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
