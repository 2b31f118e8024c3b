#include "synchronizer/program/transfer/Logins.h"

#include "synchronizer/shared/credentials/CredentialStore.h"
#include "synchronizer/shared/uri/UriUtils.h"

using namespace std::chrono_literals;
using sec::CredentialStore;

namespace {

// A large file must not hold up the others for long. What a server has said of a log-in holds for one check of a
// review.
constexpr auto kLongestTrial = 2s, kGoodFor = 10s, kRefusedFor = 3s;
// The first may be for a file that only others may read, which many servers answer in the same way.
constexpr int kEnoughRefusals = 2;

std::string folderOf(const std::string& url) { return ResourceUrl(url).resolve(".").key(); }

// The viewer makes the identity in the same way, from the same text.
sec::Credential identity(const std::string& url, const std::string& realm) { return {url, realm}; }

}  // namespace

bool Logins::give(const std::string& url, const std::string& realm, const std::string& authinfo,
                  Clock::time_point asked) {
  try {
    given_[CredentialStore::createCredKey(identity(url, realm))] = authinfo;
  } catch (const IllegalURIReference&) {
    return false;
  }
  if (!find(url, {realm, 0})) return false;
  Standing& standing = standings_[CredentialStore::createCredKey(identity(url, realm))];
  if (asked > standing.answered) {
    standing.answered = Clock::now();
    standing.refusedUntil = {};
  }
  return true;
}

std::optional<Login> Logins::answer(const std::string& url, const Challenge& challenge) {
  challenges_[folderOf(url)] = challenge;
  if (const auto named = ofAddresses_.extract(ResourceUrl(url).site())) store(named.mapped(), url, challenge.realm);
  return find(url, challenge);
}

void Logins::store(const std::string& login, const std::string& url, const std::string& realm) try {
  sec::Credential credential = identity(url, realm);
  credential.userName = UriUtils::unescape(login.substr(0, login.find(':')));
  credential.password = UriUtils::unescape(login.substr(login.find(':') + 1));
  given_.erase(CredentialStore::createCredKey(credential));
  CredentialStore().addCredential(credential);
} catch (const std::runtime_error&) {  // the viewer will be asked
}

std::optional<Login> Logins::expectedFor(const std::string& url) const {
  const auto known = challenges_.find(folderOf(url));
  return known == challenges_.end() ? std::nullopt : find(url, known->second);
}

std::optional<Login> Logins::find(const std::string& url, const Challenge& challenge) const {
  try {
    sec::Credential credential = identity(url, challenge.realm);
    const auto given = given_.find(CredentialStore::createCredKey(credential));
    std::string authinfo = given == given_.end() ? "" : given->second;
    if (!authinfo.empty()) {
      CredentialStore::extractCredValue(credential, authinfo);
    } else if (CredentialStore().lookupCredential(credential)) {
      authinfo = CredentialStore::createCredValue(credential);
    } else {
      return std::nullopt;
    }
    return Login{challenge, credential.userName, credential.password, authinfo};
  } catch (const std::runtime_error&) {  // no server in the URL, or an entry that does not decipher
    return std::nullopt;
  }
}

// --- Which of them servers accept ------------------------------------------------------------------

Logins::Standing& Logins::standingOf(const std::string& url, const Login& login) {
  Standing& standing = standings_[CredentialStore::createCredKey(identity(url, login.challenge.realm))];
  if (!standing.login.isSameAs(login)) standing = {.login = login, .answered = standing.answered};
  return standing;
}

Logins::Trial Logins::tryOut(const std::string& url, const Login& login) {
  Standing& standing = standingOf(url, login);
  const auto now = Clock::now();
  if (now < standing.goodUntil) return Trial::kMaySend;
  if (now < standing.refusedUntil) return Trial::kIsRefused;
  if (now < standing.triedUntil) return Trial::kWait;
  standing.triedUntil = now + kLongestTrial;
  return Trial::kMaySend;
}

void Logins::noteAnswer(const std::string& url, const Login& login, bool isRefused) {
  Standing& standing = standingOf(url, login);
  const auto now = Clock::now();
  standing.triedUntil = {};
  if (!isRefused) {
    standing.refusals = 0;
    standing.goodUntil = now + kGoodFor;
  } else if (now >= standing.goodUntil && ++standing.refusals >= kEnoughRefusals) {
    standing.refusedUntil = now + kRefusedFor;
  }
}
