// What the scripts of reviews show: an alert with a tip, the dialog for the person's identity, and icons for their own.
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/CTDMIdentityDlg.h"
#include "plugin/viewer/IconBundles.h"

namespace collabscript {
namespace {

void alertWithHelp(const MemberCall& call) {
  HSText message = nullptr, tip = nullptr, title = nullptr;
  const char* answerKey = nullptr;
  call.parse({{"cMsg", &message}, {"cTip", &tip}, {"cTitle", &title, kOptional}, {"cPref", &answerKey, kOptional}});
  CAlert::DoAnnotAlert(CHSText(title), CHSText(message), CHSText(tip), answerKey);
}

void getIdentity(const MemberCall& call) {
  bool offersDontShowAgain = false;
  HSText introduction = nullptr;
  call.parse(
      {{"bShowDontShowAgain", &offersDontShowAgain, kOptional}, {"cInstructionalText", &introduction, kOptional}});
  const bool warns = !QSHFT::isPrivileged(call.context());
  call.answer(!QSHFT::refusesDialog() &&
              CTDMIdentityDlg(documentOfScript(), offersDontShowAgain, CHSText(introduction), warns).DoModal());
}

void getIcon(const MemberCall& call) {
  const char* name = "";
  call.parse({{"cIconName", &name, kOptional}});
  const HVIconBundle icon = miGetIconBundle6FromName(name);
  if (!icon) call.refuse(kQSBadArguments, "there is no such icon");
  call.answer(HVIconToQSObject(call.context(), icon));
}

// Scripts written for other systems call it; here it has no effect.
void bringToFront(const MemberCall& call) {
  QSValue document = nullptr;
  call.parse({{"oDoc", &document, kOptional}});
}

constexpr Member kMembers[] = {
    method<alertWithHelp, Access::privileged>("alertWithHelp"),
    method<getIdentity, Access::anybody>("getIdentity"),
    method<getIcon, Access::anybody>("getIcon"),
    method<bringToFront, Access::anybody>("bringToFront"),
};

}  // namespace

Members DialogMembers() { return kMembers; }

}  // namespace collabscript
