/*
 * Hooks into the sending of mail to tell the offline manager when mailing begins and ends, and to
 * ask first when the active document belongs to a review that the person did not initiate. The
 * callback that runs before the mail returns whether it may go.
 */
#include "plugin/review/commands/EmailWarning.h"

#include "host/api/HavrView.h"
#include "host/api/SendMail.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/ui/comments/MQFancyAlert.h"
#include "resources/strings/buttons.h"
#include "resources/strings/email.h"

namespace {

bool MarqelWillEmail(void*) {
  constexpr std::pair<StrIDS, StrIDS> kWarnings[] = {
      // by workflow type
      {IDS_WILL_EMAIL_WARNING_TITLE_BBR, IDS_WILL_EMAIL_WARNING_BBR},
      {IDS_WILL_EMAIL_WARNING_TITLE_EBR, IDS_WILL_EMAIL_WARNING_EBR},
      {IDS_WILL_EMAIL_WARNING_TITLE_APPROVAL, IDS_WILL_EMAIL_WARNING_APPROVAL}};
  gCPDOfflineMgr->beginEmailing();
  const CWorkflowInfo* const review =
      CWorkflowMgr::get().findInfoForDoc(HavrView::modelDocumentOf(HavrView::activeDocument()));
  if (!review || review->getDirection() == CWorkflowInfo::kInitiated) return true;
  // The type serves as index into kWarnings, so the rows must follow the numbering of
  // WorkflowType. The unsigned cast turns a negative type into a huge number, so the one test
  // below catches both ends; types outside the table pass without a question.
  const auto type = std::size_t(review->getWorkflowType());
  if (type >= std::size(kWarnings)) return true;
  MQFancyAlertParamsRec alert{.title = kWarnings[type].first,
                              .entries = {{.text = kWarnings[type].second}},
                              .button1 = IDS_YES,
                              .button2 = IDS_NO,
                              .hasCheckBox = true,
                              .preferenceKey = "Marqel:EmailWarning"};
  return MQFancyAlert(alert) == kFancyAlertOK;
}

bool MarqelDidEmail(void*) {
  gCPDOfflineMgr->endEmailing();
  return true;
}

}  // namespace

void EmailWarningInit() {
  if (!gSendMailHFT) return;
  SendMail::onWillMail(&MarqelWillEmail, nullptr);
  SendMail::onDidMail(&MarqelDidEmail, nullptr);
}

void EmailWarningTerm() {
  if (!gSendMailHFT) return;
  SendMail::removeMailProcedure(&MarqelDidEmail);
  SendMail::removeMailProcedure(&MarqelWillEmail);
}
