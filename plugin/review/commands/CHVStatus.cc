/*
 * Supplies the host with status commands, one per row of a constant table, and answers its
 * question about a document by filling a cabinet of properties. CHVStatusInit registers the rows
 * under their names with one shared callback, describe, which finds its row again by the command's
 * name. The row gives the fixed texts, icon, toolbar and priority; whether it applies to the
 * document is worked out afresh on each call from the document's workflow record and the row's
 * condition. One condition also shows or hides a toolbar, so asking is not free of effects.
 */
#include "plugin/review/commands/CHVStatus.h"

#include <algorithm>

#include "plugin/collab/bar/StatusCommand.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/commands/ReviewCommands.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/review-commands.h"

namespace {

constinit const CLazyAtom ReviewingApprovalStatus_K{"ReviewingApprovalStatus"};
constinit const CLazyAtom ReviewingEmailStatus_K{"ReviewingEmailStatus"};
constinit const CLazyAtom ReviewingEmailThisCopyStatus_K{"ReviewingEmailThisCopyStatus"};
constinit const CLazyAtom ReviewingOfflineStatus_K{"ReviewingOfflineStatus"};
constinit const CLazyAtom ReviewingOnlineStatus_K{"ReviewingOnlineStatus"};
constinit const CLazyAtom TypewriterToolStatus_K{"TypewriterToolStatus"};

// `own` is the record of this very file, or null.
using Condition = bool(HVDoc view, const CWorkflowInfo* own);

// A null record gives false, so callers may pass the result of a lookup unchecked.
template <CWorkflowInfo::WorkflowType kType>
bool isOfType(HVDoc, const CWorkflowInfo* own) {
  return own && own->getWorkflowType() == kType;
}

bool isCopyOfReceivedReview(HVDoc view, const CWorkflowInfo* own) {
  int32_t match = 0;
  // The loose lookup runs only without an own record; otherwise match stays 0 and the result is
  // false. It may also find nothing, which isOfType turns into false before getDirection is
  // reached.
  const CWorkflowInfo* const review =
      own ? nullptr : CWorkflowMgr::get().findInfoForDoc(HavrView::modelDocumentOf(view), CWorkflowMgr::kLoose, &match);
  return match & kMatchPermanentID && isOfType<CWorkflowInfo::kEmailReview>(view, review) &&
         review->getDirection() == CWorkflowInfo::kReceived;
}

bool isOfflineCopy(HVDoc view, const CWorkflowInfo*) { return !HVDocIsInBrowser(view) && IsOfflineCopyDoc(view); }

// Where the message bar offers the tool, its own toolbar is not needed; in a browser it is.
bool offersTypewriter(HVDoc view, const CWorkflowInfo*) {
  if (!HavrView::documentPermits(view, kPermAnnotations, kPermCreate)) return false;
  const HVToolbar toolbar = HavrView::toolbarNamed("Typewriter");
  // The toolbar is switched only when its state differs from the wanted one: in a browser a hidden
  // toolbar is shown, outside a browser a shown one is hidden. Without that toolbar nothing is
  // switched, yet the item is still offered.
  if (const bool isWanted = HVDocIsInBrowser(view); toolbar && HavrView::toolbarIsShown(toolbar, view) != isWanted)
    HavrView::showToolbar(toolbar, view, isWanted);
  return true;
}

constexpr StrIDS kNoText{-1};

struct StatusItem {
  const CLazyAtom* name = nullptr;
  Condition* isActive = nullptr;
  const char* icon = nullptr;
  StrIDS description = kNoText, instructions = kNoText;
  const char* toolbar = nullptr;  // in the bar; without one the toolbar "Commenting" is offered
  const CLazyAtom* taskPanel = nullptr;
  uint32_t priority = 0x00030014;
};

// Rows are found by name, so no two may share one. The first row has no condition, and isActive
// therefore reports it as inactive for any document.
constexpr StatusItem kItems[] = {
    {&ReviewingOnlineStatus_K, nullptr, "C_OnlineReview_Xl_N.png", IDS_STATUS_ONLINE_REVIEWING_TIP,
     IDS_STATUS_ONLINE_REVIEWING_HELP},
    {&ReviewingEmailStatus_K, &isOfType<CWorkflowInfo::kEmailReview>, "C_EmailReview_Xl_N.png",
     IDS_STATUS_EMAIL_REVIEWING_TIP, kNoText, "EBRMDCE", &ParticipateInEmailReview_K},
    {&ReviewingEmailThisCopyStatus_K, &isCopyOfReceivedReview, "C_EmailReview_Xl_N.png",
     IDS_STATUS_EMAIL_REVIEWING_THIS_COPY_TIP, kNoText, "EBRMDCE"},
    {&ReviewingApprovalStatus_K, &isOfType<CWorkflowInfo::kApproval>, "A_J_Hanko_Lg_N.png",
     IDS_STATUS_APPROVAL_REVIEWING_TIP, kNoText, "ApprovalTB", &ParticipateInApprovalReview_K},
    {&ReviewingOfflineStatus_K, &isOfflineCopy, "C_OfflineReview_Xl_N.png", IDS_STATUS_OFFLINE_REVIEWING_TIP},
    {&TypewriterToolStatus_K, &offersTypewriter, nullptr, IDS_STATUS_TYPEWRITER_TOOL_TIP,
     IDS_STATUS_TYPEWRITER_TOOL_HELP, "Typewriter", nullptr, 0x00020000},
};

// Whether the message bar of the document shows that item. Whoever began the review gets none.
bool isActive(const StatusItem& item, HVDoc view) {
  if (!view || !item.isActive) return false;
  const CWorkflowInfo* const own = CWorkflowMgr::get().findInfoForDoc(HavrView::modelDocumentOf(view));
  // The initiator is ruled out before the condition is called, so for that person offersTypewriter
  // does not touch its toolbar.
  return !(own && own->getDirection() == CWorkflowInfo::kInitiated) && item.isActive(view, own);
}

void describe(HVCommand command, HVDoc view, HSCabinet properties) {
  const HSAtom name = HavrView::commandName(command);
  // The result is used unchecked: describe must be registered only for names in kItems, as
  // CHVStatusInit does.
  const StatusItem& item = *std::ranges::find_if(kItems, [&](const StatusItem& each) { return *each.name == name; });
  CHSText description = miGetZString(item.description);
  description.replace("%docname%", GimmeFileName(view));

  HSExtra::putAtom(properties, "MDCE:Name", name);
  HSExtra::putAtom(properties, item.toolbar ? "MDCE:ToolBar" : "MDCE:FloatingToolBar",
                   Core::atomFromText(item.toolbar ? item.toolbar : "Commenting"));
  if (item.icon) HSExtra::putPointer(properties, "MDCE:Icon", "HVIcon", miGetIconBundle6FromName(item.icon), nullptr);
  HSExtra::putText(properties, "MDCE:Description", description.release());
  HSExtra::putUnsigned(properties, "MDCE:Priority", item.priority);
  if (item.instructions != kNoText)
    HSExtra::putText(properties, "MDCE:Instructions", CHSText(miGetZString(item.instructions)).release());
  HSExtra::putBoolean(properties, "MDCE:Active", isActive(item, view));
  if (item.taskPanel) HSExtra::putAtom(properties, "MDCE:TaskPanel", *item.taskPanel);
}

}  // namespace

void CHVStatusInit() {
  for (const StatusItem& item : kItems) RegisterStatusCommand(item.name->word(), &describe);
}
