#include "plugin/net/http/CredentialPrompt.h"

#include "host/api/HavrViewUserInterface.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/CQSProxy.h"
#include "plugin/script/QSValToCAgg.h"
#include "resources/strings/network.h"

namespace {

constexpr const char* kSection = "VORezozuz";

// The function is called in the application's context: a document could define a function of that name in its own.
CAgg prompt(const sec::Credential& credential, const CredentialQuestion& question) {
  const CQS::Context context(QSHFT::applicationContext());
  const auto preference = [&](const char* key) {
    return CQS::Val(HavrView::booleanPreference(kSection, key, true), context);
  };
  const auto line = [&](StrIDS id, const char* gap, const std::string& name) {
    CHSText text(miGetZString(id));
    text.replace(gap, name);
    return CQS::Val(text, context);
  };
  const CQS::Val answer = context.globalObject()["MQAuthenticateResource"](
      preference("CanStoreCredentials"), preference("StoreCredentials"),
      line(IDS_SYNC_AUTHENTICATE_SERVER, "{SERVER_NAME}", credential.server.substr(credential.server.rfind('@') + 1)),
      line(IDS_SYNC_AUTHENTICATE_REALM, "{REALM_NAME}", credential.realm),
      CQS::Val(CHSText(question.wasRefused ? credential.userName : ""), context),
      CQS::Val(question.wasRefused, context), CQS::Val(question.purpose, context),
      CQS::Val(int32_t(question.patience), context));
  return QSValToCAgg(answer.get());
}

}  // namespace

CredentialAnswer askForCredential(sec::Credential& credential, bool& save, const CredentialQuestion& question) {
  CAgg answer;
  if (!guarded([&] { answer = prompt(credential, question); })) return CredentialAnswer::kNone;
  if (!answer["response"].toHSBool())
    return answer["isLater"].toHSBool() ? CredentialAnswer::kAskLater : CredentialAnswer::kNone;
  credential.userName = answer["Username"].toEStr().utf8();
  credential.password = answer["Password"].toEStr().utf8();
  save = answer["SaveCredential"].toHSBool();
  try {
    if (save) {
      sec::CredentialStore().addCredential(credential);
    } else {
      sec::CredentialStore().removeCredential(credential);  // or the old answer would be tried again
    }
  } catch (const PRException&) {  // the answer serves all the same
  }
  HavrViewUserInterface::setBooleanPreference(kSection, "StoreCredentials", save);
  return CredentialAnswer::kGiven;
}
