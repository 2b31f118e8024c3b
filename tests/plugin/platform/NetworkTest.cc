/*
 * Checks name lookup and connection attempts, mainly on the loopback address, where a socket of
 * the test's own plays the server.
 */
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "plugin/platform/unix/Network.h"

TEST(Network, findsAddresses) {
  EXPECT_EQ(mdNetworkResolveHostname("localhost", 10), "127.0.0.1");
  // The ending .invalid is reserved, so no such host can exist.
  EXPECT_EQ(mdNetworkResolveHostname("no-such-host.invalid", 10), "");
}

TEST(Network, knowsWhoListens) {
  const int server = socket(AF_INET, SOCK_STREAM, 0);
  // Port 0 lets the system pick a free port, which getsockname then tells.
  sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  socklen_t size = sizeof address;
  ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&address), size), 0);
  ASSERT_EQ(getsockname(server, reinterpret_cast<sockaddr*>(&address), &size), 0);
  const uint16_t port = ntohs(address.sin_port);
  // Bound but not yet listening, the port refuses connections.
  EXPECT_FALSE(mdNetworkCanConnect("127.0.0.1", port, 1000));
  ASSERT_EQ(listen(server, 1), 0);
  EXPECT_TRUE(mdNetworkCanConnect("127.0.0.1", port, 1000));
  EXPECT_FALSE(mdNetworkCanConnect("localhost", port, 1000)) << "a name is no address";
  close(server);
}
