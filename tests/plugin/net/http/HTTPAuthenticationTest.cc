/*
 * Stores a log-in under an https URL and asks for it by the bare server name, with and without a
 * port and for IPv6 addresses in brackets.
 */
#include "plugin/core/HostMemory.h"
#include "plugin/net/http/HTTPAuthentication.h"
#include "synchronizer/shared/credentials/CredentialStore.h"
#include "tests/support/WithPlugin.h"

namespace {

using HTTPAuthenticationTest = WithPlugin;

TEST_F(HTTPAuthenticationTest, aStoredLogInIsFoundForEveryWayToNameAServer) {
  for (const char* server : {"example.org", "example.org:8080", "[::1]", "[fe80::1]:8080"}) {
    sec::Credential credential(std::string("https://") + server, "realm");
    credential.userName = "ann";
    // The password is the server's own name, so an entry found for the wrong server would show.
    credential.password = server;
    sec::CredentialStore().addCredential(credential);
    char *user = nullptr, *password = nullptr;
    InteractiveAuthCB(server, "realm", &user, &password, 1, 0, nullptr, true);
    EXPECT_EQ(takeHostString(user), "ann") << server;
    EXPECT_EQ(takeHostString(password), server);
  }
}

}  // namespace
