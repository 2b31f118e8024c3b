/*
 * Connects the commenting interface to the host's notifications. At its start the module only
 * listens for two of them; when the interface is ready, DidInit creates the toolbar task,
 * registers the how-to pages, begins to listen for opened documents and imported comments, and
 * fills the Comments menu. DidOpen then brings up toolbars and help to suit the document's review,
 * and DidImportComments reports an import. term stops the listening before it removes the task and
 * the menu's contents.
 */
#include "plugin/ui/menus/CHVTasksModule.h"

#include "host/api/Core.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/HowTo.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CModule.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/menus/CHVAnnotMenu.h"
#include "plugin/ui/menus/CHVReviewAndCommentUITask.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-menu.h"
#include "resources/strings/review-tasks.h"

namespace {

// The text of the atom is also the file name: the shorter RegisterPanel passes it on as the page's
// file, so changing it changes which file is asked for.
constinit const CLazyAtom HowToAddComments_K{"Review01.html"};
constinit const CLazyAtom HowToEditText_K{"Review02.html"};

// --- Documents of reviews ----------------------------------------------------------------------------------------

bool isInReview(PDDoc document, CWorkflowInfo::WorkflowType type) {
  // A document without a review gives null and so counts as being in no type of review.
  const CWorkflowInfo* const review = CWorkflowMgr::get().findInfoForDoc(document);
  return review && review->getWorkflowType() == type;
}

void DidOpen(HVDoc view, int32_t, void*) {
  const PDDoc document = HavrView::modelDocumentOf(view);
  if (!document) return;
  CWorkflowMgr& reviews = CWorkflowMgr::get();
  // The preference governs toolbars only. The how-to page for email reviews is shown whatever it
  // says.
  const bool opensToolbars = gCHVPrefMgr->getPref("openToolbarsForReviews").toHSBool();
  // The first case that fits ends the choice. In a browser only a browser review counts, so an
  // email review opened there gets neither toolbars nor the page.
  if (HVDocIsInBrowser(view)) {
    if (opensToolbars && isInReview(document, CWorkflowInfo::kBrowserReview)) reviews.showToolbarsForWorkflow(view);
  } else if (gCPDOfflineMgr->findOfflineInfo(document, false)) {
    // Tested before the email review, so an offline document that also belongs to one gets just
    // this toolbar and no how-to page.
    if (opensToolbars) HavrView::showToolbar(HavrView::toolbarNamed("Commenting"), view, true);
  } else if (isInReview(document, CWorkflowInfo::kEmailReview)) {
    // The result needs no null test, as isInReview has just found the same record.
    if (reviews.findInfoForDoc(document)->getInitiator().get())
      HavrViewUserInterface::showHowToPage(view, ParticipateInEmailReview_K);
    if (opensToolbars) reviews.showToolbarsForWorkflow(view);
  }
}

// Says nothing when the document is not shown in a view, or when the comments were imported
// outside an email review.
void DidImportComments(PDDoc document, void*) {
  const HVDoc view = HavrView::documentShowing(document);
  if (!view || !isInReview(document, CWorkflowInfo::kEmailReview)) return;
  CHSText message = miGetZString(IDS_PLACE_COMMENTS_SUCCESS);
  // The message text has to contain %docname%, or the file name will not appear in it.
  message.replace("%docname%", GimmeFileName(view));
  CAlert::Message(view, message, "Marqel:ImportCommentsEBR");
}

// --- Start and end -----------------------------------------------------------------------------------------------

// The page with an icon is the one that the panel begins with.
void RegisterPanel(HSAtom page, const char* fileName, StrIDS title, const char* iconName = nullptr) {
  constexpr int32_t kOrder = 600;
  HavrViewUserInterface::registerHowToPage(page, CHSText(miGetZString(title)).get(), fileName,
                                           iconName ? miGetIconBundle6FromName(iconName) : nullptr, iconName != nullptr,
                                           nullptr, kOrder);
}

void RegisterPanel(HSAtom page, StrIDS title, StrIDS autoShow = CHVUITask::kNoText) {
  RegisterPanel(page, Core::atomText(page), title);
  // The automatic showing is set up only for a positive text id; pages registered without one are
  // left alone.
  if (autoShow > 0) HavrViewUserInterface::setHowToAutoShow(page, CHSText(miGetZString(autoShow)).get());
}

class CHVTasksModule : public CModule {
  bool init() override {
    Notifications::interfaceIsReady.listen(gExtensionID, &DidInit, nullptr);
    Notifications::applicationDidInitialise.listen(gExtensionID, &DidInitApp, nullptr);
    return true;
  }
  bool term() override {
    // All four are stopped, also the two that only DidInit starts. This comes first so that no
    // document event arrives while the task and the menu are being taken down.
    Notifications::interfaceIsReady.stopListening(gExtensionID, &DidInit, nullptr);
    Notifications::applicationDidInitialise.stopListening(gExtensionID, &DidInitApp, nullptr);
    Notifications::documentDidOpen.stopListening(gExtensionID, &DidOpen, nullptr);
    Notifications::commentsWereImported.stopListening(gExtensionID, &DidImportComments, nullptr);
    // If DidInit never ran, FindTask is expected to give null, and deleting that does nothing.
    delete CHVUITask::FindTask(CommentTask_K);
    CHVAnnotMenu::clearCommentMenu();
    return true;
  }

  static void DidInit(void*) {
    constexpr int32_t kAfterTheReview = 300;
    // The pointer is not kept here; term gets the task back by its name and deletes it.
    new CHVReviewAndCommentUITask;
    RegisterPanel(CommentTask_K, "Review.html", IDS_TASK_HELPPANEL_TITLE, "A_ReviewAndComment_Lg_N.png");
    RegisterPanel(HowToAddComments_K, IDS_TASK_ADD_COMMENTS);
    RegisterPanel(HowToEditText_K, IDS_TASK_EDIT_TEXT);
    RegisterPanel(ParticipateInApprovalReview_K, IDS_TASK_PARTICIPATE_IN_APPROVAL_REVIEW,
                  IDS_TASK_PARTICIPATE_IN_APPROVAL_REVIEW_AUTO_SHOW);
    RegisterPanel(ParticipateInEmailReview_K, IDS_TASK_PARTICIPATE_IN_EMAIL_REVIEW,
                  IDS_TASK_PARTICIPATE_IN_EMAIL_REVIEW_AUTO_SHOW);
    Notifications::documentDidOpen.listen(gExtensionID, &DidOpen, nullptr);
    Notifications::commentsWereImported.listen(gExtensionID, &DidImportComments, nullptr, kAfterTheReview);
    // Raises if the Comments menu was not created before. As it stands last, the pages and
    // listeners are in place by then.
    CHVAnnotMenu::initCommentMenu();
  }

  static void DidInitApp(void*) { CSharedCollabObserverNotifyCanInitialize(); }
};

CHVTasksModule* gModule = nullptr;

}  // namespace

void CHVTasksInit() { gModule = new CHVTasksModule; }
// The pointer is cleared before the delete runs, so a second call has nothing to delete.
void CHVTasksTerm() { delete std::exchange(gModule, nullptr); }
