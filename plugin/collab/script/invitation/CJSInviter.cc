/*
 * Sends the invitation to a review whose comment store was made by a script. A script's "invite"
 * gets the first chance, and a result from it ends the matter. Otherwise the store's settings are
 * read from the document's script objects, the person completes the mail in a dialog, and the FDF
 * goes out with a StartScript inside. A failed mailing leads back to the dialog with the entries
 * kept.
 */
#include "plugin/collab/script/invitation/CJSInviter.h"

#include <algorithm>
#include <chrono>
#include <optional>

#include "host/api/HavrView.h"
#include "host/api/ScriptReports.h"
#include "host/api/ScriptStartUp.h"
#include "plugin/collab/records/CTDMEmailReview.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/script/invitation/StartScript.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/exchange/FDFDocument.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/viewer/HVAlertError.h"
#include "resources/strings/invitations.h"

namespace {

constexpr const char* kDefaultInvite = "MQDefaultInvite";

// Answers null when the property is no object, and for the properties of null.
QSObject objectIn(QSObject object, const char* name) {
  QSValue value = object ? scriptProperty(object, name) : nullptr;
  return value && QSHFT::valueType(value) == kQSObject ? QSHFT::valueToObject(value, kEngineOwns) : nullptr;
}

// The text of a string or an object; no text for anything else.
CHSText textIn(QSObject object, const char* name) {
  QSValue value = object ? scriptProperty(object, name) : nullptr;
  const bool isThere = value && (QSHFT::valueType(value) == kQSString || QSHFT::valueType(value) == kQSObject);
  return isThere ? CHSText::adopt(QSHFT::valueToText(value)) : nullptr;
}

// --- An invitation that a script takes over -------------------------------------------------------

std::optional<InviteResult> resultOf(QSValue answer) {
  // An answer that is neither boolean nor number gives no result, and the caller goes on to the
  // mail. False does give one: notHandled, which ends the invitation.
  if (QSHFT::valueType(answer) == kQSBoolean)
    return QSHFT::valueToBoolean(answer) ? InviteResult::sent : InviteResult::notHandled;
  if (QSHFT::valueType(answer) != kQSNumber) return std::nullopt;
  const double number = QSHFT::valueToNumber(answer);
  // 1 is sent, 0 is cancelled, -1 is notHandled. NaN fails both comparisons and so is notHandled
  // too.
  return number > 0 ? InviteResult::sent : number == 0 ? InviteResult::cancelled : InviteResult::notHandled;
}

bool hasOwnInvite(QSObject object) {
  QSObject invite = objectIn(objectIn(object, "Collab"), "invite");
  // The viewer's default may itself be installed as "invite", so identity decides. Where there is
  // no default to compare with, an existing "invite" counts as the script's own.
  return invite && invite != objectIn(object, kDefaultInvite);
}

// Calls a script's own "invite", or else the viewer's function. Only the latter runs with rights.
std::optional<InviteResult> inviteByScript(PDDoc document, QSObject object) {
  QSObject collab = objectIn(object, "Collab");
  if (!objectIn(collab, "invite")) return std::nullopt;
  std::string location = URLWithoutLogin(DocumentURL(document));
  // Backslashes are turned before decoding, so one that was written as "%5C" stays a backslash in
  // the argument.
  std::ranges::replace(location, '\\', '/');
  const QSContext context = QSHFT::contextOfObject(object);
  const bool hasRecord = CWorkflowMgr::get().findInfoForDoc(document);
  const ScriptArguments arguments(
      context, {QSHFT::newObjectValue(object, kEngineOwns), QSHFT::newBooleanValue(context, kEngineOwns, hasRecord),
                QSHFT::newTextValue(context, kEngineOwns, CHSText(PercentDecodeURL(location)).get())});
  const ScriptValue answer(context);
  const bool isDone = hasOwnInvite(object) ? QSObjectSafeCallWithPDDoc(collab, document, "invite", arguments, answer)
                                           : QSHFT::callMethod(object, kDefaultInvite, arguments, answer);
  if (!isDone) QSHFT::reportException(context);
  return resultOf(answer);
}

// --- The invitation as a file of comments ---------------------------------------------------------

std::string attachmentName(PDDoc document) {
  // The query is cut off and the last segment taken before decoding, so an escaped slash cannot
  // split the name: "docs/Plan%2FB.PDF?v=1" gives "Plan_B.fdf".
  const std::string url = DocumentURL(document), path = url.substr(0, url.find('?'));
  std::string name = PercentDecodeURL(path.substr(path.rfind('/') + 1));
  std::ranges::replace_if(
      name, [](unsigned char byte) { return byte < ' ' || byte == '/' || byte == '\\'; }, '_');
  constexpr std::string_view kOld = ".pdf";
  // The length is compared first, since the pointer would otherwise start before a name shorter
  // than ".pdf".
  if (name.size() >= kOld.size() && strcasecmp(name.c_str() + name.size() - kOld.size(), kOld.data()) == 0)
    name.resize(name.size() - kOld.size());
  return name + ".fdf";
}

// After a failure the person has been told, and the file is as it was.
bool send(HVDoc shown, MoxDoc fdf, StartScript script, const EmailReviewTDMDialogInfoRec& mail, const CHSText& name) {
  using namespace std::chrono;
  HavrView::identityText(kEmail, script.initiator.ensure());
  // The addresses are taken here, after the dialog, because the person may have edited them there.
  // The script is a copy, so each try fills in a fresh one.
  script.to = mail.to;
  script.cc = mail.cc;
  script.sentAt = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
  const HSAtom key = Core::atomFromText("AfterPermsReady");
  FDFAddJavaScript(fdf, key, script.source());
  if (guarded([&] { FDFMailTo(fdf, {name, mail.to, mail.cc, mail.bcc, mail.subject, mail.message, false}); }))
    return true;
  HVAlertError(shown, Core::errorCode());
  // The next try adds its script under the same key, with addresses that may differ by then.
  FDFRemoveJavaScript(fdf, key);
  return false;
}

void tellOfOutbox(const CHSText& name) {
  CHSText message(miGetZString(IDS_SEND_FOR_REVIEW_CONFIRM_MSG));
  message.replace("%docname%", name);
  CAlert::DoAnnotAlert(IDS_SEND_FOR_REVIEW_CONFIRM_TITLE, message, IDS_SEND_FOR_REVIEW_CONFIRM_TIP,
                       "Marqel:SendForReviewConfirmForOutlook");
}

}  // namespace

InviteResult CJSInviter::invite(HVDoc shown, MoxDoc fdf, EmailReviewTDMDialogInfoRec& mail) {
  const PDDoc document = HavrView::modelDocumentOf(shown);
  const ScriptBracket bracket(QSHFT::applicationContext());
  const auto ours = ScriptObject::hold(QSHFT::documentObjectFor(QSHFT::applicationContext(), document));
  const auto theirs = ScriptObject::hold(QSHFT::objectOfOwnScripts(document));
  // The object of the document's own scripts is preferred only if it has an "invite" of its own. A
  // cancelled result also returns here, without the mail dialog.
  if (const auto result = inviteByScript(document, hasOwnInvite(theirs) ? theirs : ours)) return *result;

  const CHSText type = textIn(ours, "collabStoreType"), check = textIn(theirs, "CBCanDoWorkflowCheckExpr");
  // Without a store type the start script would have no store to create.
  if (type.isEmpty()) return InviteResult::notHandled;
  const StartScript script{.storeType = type,
                           .storeSettings = URLWithoutLogin(textIn(ours, "collabStoreSettings").utf8()),
                           .storeFolder = textIn(ours, "collabStoreFolder"),
                           .checkExpression = check.isEmpty() ? textIn(ours, "CBCanDoWorkflowCheckExpr") : check};
  const CHSText name(attachmentName(document));
  mail.attachmentName = name;
  CHSText place(miGetZString(IDS_INVITE_PLACE_FOR_COMMENTS));
  place.replace("%place%", script.storeSettings);
  // Appended before the loop, so that a repeated dialog does not add the place a second time.
  if (!script.storeSettings.isEmpty()) mail.message += place;
  do {
    if (!ShowEmailReviewTDMDialog(shown, mail)) return InviteResult::cancelled;
  } while (!send(shown, fdf, script, mail, name));
  if (CollabIsOutlook()) tellOfOutbox(name);
  return InviteResult::sent;
}
