/*
 * Finds the log-in to try next for a server and realm. The order is: an answer less than a minute
 * old, what was typed earlier, the store, and finally the user. From the second step on, a log-in
 * equal to the refused one is passed over. kGiven with an empty authinfo points to the store.
 */
#include "plugin/sync/ResourceLogins.h"

using sec::Credential;
using sec::CredentialStore;

namespace {

constexpr std::chrono::minutes kQuietTime(5), kAnswerIsNew(1);

bool isSameLogin(const Credential& a, const Credential& b) {
  return a.userName == b.userName && a.password == b.password;
}

// A credential that cannot be deciphered counts as missing.
std::optional<Credential> stored(Credential credential) {
  try {
    if (CredentialStore().lookupCredential(credential)) return credential;
  } catch (const PRException&) {
  }
  return std::nullopt;
}

// Name and password; empty when there are none.
Credential loginIn(const std::string& authinfo, Credential credential) {
  credential.userName.clear(), credential.password.clear();
  try {
    if (!authinfo.empty()) CredentialStore::extractCredValue(credential, authinfo);
  } catch (const PRException&) {
  }
  return credential;
}

}  // namespace

LogInAnswer ResourceLogins::answer(const std::string& url, const std::string& realm, const std::string& refused,
                                   bool isWished) try {
  using enum CredentialAnswer;
  Credential credential(url, realm);
  CAuthResultCacheItem& known = cache_[{credential.server, realm}];
  const auto now = std::chrono::steady_clock::now();
  // insert succeeds once for each URL, so when the new answer is refused there, the next request
  // falls through to the steps below.
  if (known.answered && now - *known.answered < kAnswerIsNew && known.haveAnswer.insert(url).second)
    return {kGiven, known.value};
  if (known.value == refused) known.value.clear();
  if (!known.value.empty()) return {kGiven, known.value};
  if (const auto inStore = stored(credential); inStore && !isSameLogin(loginIn(refused, *inStore), *inStore))
    return {kGiven};
  // Holds for wished requests too; only the limit on cancellations below gives way to a wish.
  if (known.cancelled && now - *known.cancelled <= kQuietTime) return {kNone};
  if (known.cancelCount > 1 && !isWished) return {kNone};

  // Otherwise an old answer could still count as new after the user cancels this question.
  known.answered.reset();
  bool save = false;
  credential = loginIn(refused, credential);
  const CredentialAnswer answer =
      askForCredential(credential, save,
                       {.wasRefused = !credential.userName.empty(),
                        .purpose = gPurposeOfAddress ? gPurposeOfAddress(url) : CHSText(),
                        .patience = isWished ? CredentialQuestion::kForWhoHasAsked : CredentialQuestion::kForNobody});
  // The clock is read again, since the question may have stood open for minutes after now was
  // taken.
  if (answer == kNone) known.cancelled = std::chrono::steady_clock::now(), known.cancelCount++;
  if (answer != kGiven) return {answer};
  known.answered = std::chrono::steady_clock::now();
  known.haveAnswer = {url};
  known.cancelCount = 0;
  const auto inStore = stored(credential);
  // The store is read back: if the log-in did not get there, it is kept here as if the user had
  // not wished to save it.
  const bool isRemembered = save && inStore && isSameLogin(*inStore, credential);
  known.value = isRemembered ? "" : CredentialStore::createCredValue(credential);
  return {kGiven, known.value};
} catch (const std::runtime_error&) {  // a URL without a server, or no key to encipher with
  return {CredentialAnswer::kNone};
}
