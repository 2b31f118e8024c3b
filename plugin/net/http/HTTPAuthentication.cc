#include "plugin/net/http/HTTPAuthentication.h"

#include <optional>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/net/http/CredentialPrompt.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"

namespace {

constexpr int32_t kLastAttempt = 3;

struct LogIn {
  std::string user, password;
};

void handOver(const std::optional<LogIn>& logIn, char** user, char** password) {
  *user = logIn ? copyToHostHeap(logIn->user) : nullptr;
  *password = logIn ? copyToHostHeap(logIn->password) : nullptr;
}

class CTDMAuthorization : public CHavrTDMDialog {
 public:
  CTDMAuthorization(std::string_view server, std::string_view realm, bool isRepeated)
      : server_(server.substr(0, kLongest)), realm_(realm.substr(0, kLongest)), isRepeated_(isRepeated) {}

  void InitSelf() override {
    getItem("srvr").setText(server_);
    getItem("rsrc").setText(realm_);
    if (isRepeated_) getItem("agin").show(true);
  }
  bool ValidateAndSave() override {
    logIn = {getItem("name").getText().utf8(), getItem("pwrd").getText().utf8()};
    return true;
  }
  void DestroySelf() override {}

  std::optional<LogIn> logIn;  // once it is confirmed

 private:
  static constexpr size_t kLongest = 255;
  const CHSText server_, realm_;
  const bool isRepeated_;
};

std::optional<LogIn> DoAuthenticationDialog(const char* server, const char* realm, bool isRepeated) {
  const StTDMResourceContext context;
  CTDMAuthorization dialog(server, realm, isRepeated);
  dialog.Modal(CHavrTDMDialog::DefaultParent(), "authorization", 10005);
  return dialog.logIn;
}

bool isInStore(sec::Credential& credential) {
  try {
    return sec::CredentialStore().lookupCredential(credential);
  } catch (const PRException&) {
    return false;
  }
}

std::optional<LogIn> storedOrAsked(const std::string& site, const char* realm, int32_t attempt) try {
  sec::Credential credential(site, realm);
  bool save = false;
  const bool isKnown = isInStore(credential), wasRefused = attempt > 1;
  if ((!isKnown || wasRefused) &&
      askForCredential(credential, save, {.wasRefused = wasRefused}) != CredentialAnswer::kGiven)
    return std::nullopt;
  return LogIn{credential.userName, credential.password};
} catch (const PRException&) {  // no name of a server
  return std::nullopt;
}

}  // namespace

void DoAuthentication(const char* server, const char* realm, char** user, char** password, int32_t attempt, int32_t,
                      void*, int16_t) {
  handOver(DoAuthenticationDialog(server, realm, attempt > 1), user, password);
}

void InteractiveAuthCB(const char* server, const char* realm, char** user, char** password, int32_t attempt, int32_t,
                       void* clientData, int16_t isSecure) {
  std::optional<LogIn> logIn;
  if (const auto* given = static_cast<const CAgg*>(clientData)) {
    if (attempt == 1) logIn = {(*given)[Username_K].toEStr().utf8(), (*given)[Password_K].toEStr().utf8()};
  } else if (attempt <= kLastAttempt) {
    logIn = storedOrAsked(std::string(isSecure ? "https://" : "http://") + server, realm, attempt);
  }
  handOver(logIn, user, password);
}
