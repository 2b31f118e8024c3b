#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "synchronizer/shared/credentials/CredentialStore.h"
#include "synchronizer/shared/credentials/SecurityUtils.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

namespace fs = std::filesystem;
using sec::Credential;
using sec::CredentialStore;

Credential login(const std::string& realm, const std::string& password = "") {
  Credential credential(URIReference("http://Host:8080/a"), realm);
  credential.userName = "ann";
  credential.password = password;
  return credential;
}

std::string passwordFor(const std::string& realm) {
  Credential credential = login(realm);
  return CredentialStore().lookupCredential(credential) ? credential.password : "none";
}

TEST(CredentialStoreTest, writersWhoStartTogetherShareOneKeyAndKeepEachOthersEntries) {
  const SynchronizerHome home;
  {
    std::vector<std::jthread> writers;
    for (int i = 0; i < 8; i++)
      writers.emplace_back([i, old = CredentialStore()]() mutable {
        old.addCredential(login(std::to_string(i), std::string(5000 * i, 'p')));
      });
  }
  CredentialStore().removeCredential(login("0"));
  EXPECT_EQ(passwordFor("0"), "none");
  for (int i = 1; i < 8; i++) EXPECT_TRUE(passwordFor(std::to_string(i)) == std::string(5000 * i, 'p')) << i;
}

TEST(CredentialStoreTest, everyServerHasAKey) {
  const char* const cases[][2] = {{"http://Host:80/a b", "host:80"},
                                  {"https://Host", "https://host"},
                                  {"http://[FE80::1]:8080/a", "[fe80::1]:8080"},
                                  {"https://ann@[::1]", "https://[::1]"}};
  for (const auto& [url, server] : cases) EXPECT_EQ(Credential(url, "").server, server) << url;
  EXPECT_THROW(Credential("urn:a", ""), IllegalURIReference);
}

TEST(CredentialStoreTest, onlyTheUserCanReadItAndNobodyCanChangeItUnnoticed) {
  const SynchronizerHome home;
  const fs::path folder = ApplicationPaths::CreateUserDirPath();
  fs::create_directories(folder);
  fs::permissions(folder, fs::perms::all);
  CredentialStore().addCredential(login("realm", "s3cret"));
  EXPECT_EQ(fs::status(folder).permissions(), fs::perms(0700));
  for (const auto& file : fs::directory_iterator(folder))
    EXPECT_EQ(file.status().permissions(), fs::perms(0600)) << file;

  const std::string line = contentsOfFile(folder / "Credentials");
  EXPECT_EQ(line.substr(0, 25), "ojyrt74Aph7615HxyP4iPA== ");  // MD5 of server, zero, realm, zero
  EXPECT_EQ(SecurityUtils::DecodeBase64(line.substr(25, line.size() - 26))->find("s3cret"), std::string::npos);
  EXPECT_NE(CredentialStore::createCredValue(login("", "a")), CredentialStore::createCredValue(login("", "a")));

  std::string changed = line;
  changed[45] = changed[45] == 'A' ? 'B' : 'A';
  for (const std::string& damaged : {changed, line.substr(0, 33), line.substr(0, 25) + "!!!"}) {
    std::ofstream(folder / "Credentials") << damaged;
    EXPECT_THROW(passwordFor("realm"), PRException);
  }
  std::ofstream(folder / "Credentials") << line << "half";
  EXPECT_EQ(passwordFor("realm"), "s3cret");
  fs::remove(folder / "CredentialKey");  // as for another user
  EXPECT_THROW(passwordFor("realm"), PRException);
}

TEST(CredentialStoreTest, whatCannotBeReadIsNotReplaced) {
  const SynchronizerHome home;
  const fs::path file = fs::path(ApplicationPaths::InsureUserDir()) / "Credentials";
  fs::create_symlink("Credentials", file);
  testing::internal::CaptureStderr();
  EXPECT_THROW(CredentialStore().addCredential(login("other", "x")), PRException);
  EXPECT_TRUE(testing::internal::GetCapturedStderr().starts_with("open credPath: "));
  EXPECT_TRUE(fs::is_symlink(file));
}

TEST(CredentialStoreTest, aDigestCoversAllOfALongText) {
  EXPECT_EQ(SecurityUtils::CreateDigest(std::string(70'000, 'x')), "u+COd6RLUd6BGz0wJyuZFg==");
}

}  // namespace
