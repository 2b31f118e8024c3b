#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include <thread>

#include "synchronizer/shared/channel/CSharedMemoryChannel.h"
#include "synchronizer/shared/channel/CSynchronizerCmdUri.h"
#include "synchronizer/shared/channel/LocalSocket.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

using namespace std::chrono_literals;

class ChannelTest : public testing::Test {
 protected:
  ChannelTest() { connect(); }
  void connect() {
    int ends[2];
    socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends);
    peer = FileDescriptor(ends[0]);
    channel.emplace(FileDescriptor(ends[1]), controller);
  }
  std::string nextMessage(CSharedMemoryChannel::Deadline deadline = {}) {
    try {
      return channel->getMessage(deadline).payload;
    } catch (const CMessageException& failure) {
      return failure.GetErrorMessage();
    }
  }
  static std::string words(std::vector<uint32_t> all) { return {reinterpret_cast<char*>(all.data()), all.size() * 4}; }

  CChannelController controller;
  FileDescriptor peer;
  std::optional<CRequestResponseChannel> channel;
};

TEST_F(ChannelTest, aFrameIsReadWholeOrRefused) {
  const std::pair<std::string, const char*> cases[] = {
      {words({0xFFFE00FF, 0x10000, 7, 1, 2}) + "ab", "ab"},
      {words({0xFFFE00FF, 0x10000, 7, 1, 0}), ""},
      {words({0xFFFE00FE, 0x10000, 7, 1, 0}), "Invalid Message Header"},
      {words({0xFFFE00FF, 0x10001, 7, 1, 0}), "Invalid Message Version"},
      {words({0xFFFE00FF, 0x10000, 7, 1, 0xFFFFFFFF}), "Invalid Message Length"},
      {words({0xFFFE00FF, 0x10000, 7, 1, 3}) + "ab", "CInterruptedException"},
  };
  for (const auto& [bytes, result] : cases) {
    connect();
    peer.writeAll(bytes);
    peer = {};
    EXPECT_EQ(nextMessage(), result);
    EXPECT_FALSE(channel->isAlive());
  }
}

TEST_F(ChannelTest, aMessageLargerThanTheSocketHoldsComesBack) {
  const std::jthread echo([this] {
    CSharedMemoryChannel other(std::move(peer), controller);
    other.postMessage(other.getMessage());
  });
  const std::string large = std::string(5 << 20, 'x') + "end";
  EXPECT_TRUE(channel->makeRequest({1, large}, 1min).payload == large);
}

TEST_F(ChannelTest, aWaitEndsAtItsTimeAtACloseAndAtAStop) {
  EXPECT_EQ(nextMessage(std::chrono::steady_clock::now() + 10ms), "The peer does not answer");
  for (const bool stops : {false, true}) {
    connect();
    const std::jthread reader([this] { EXPECT_EQ(nextMessage(), "CInterruptedException"); });
    peer.writeAll("half");
    std::this_thread::yield();
    stops ? controller.stop() : channel->close();
  }
}

TEST_F(ChannelTest, anotherUserIsNoPeer) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can be two users";
  char folder[] = "/tmp/marqel-peer-XXXXXX";
  ASSERT_TRUE(mkdtemp(folder) && chmod(folder, 0777) == 0);
  const std::string path = std::string(folder) + "/socket";
  EXPECT_THROW(LocalSocket::connectTo(path), CMessageNoChannelException);
  ASSERT_EQ(seteuid(65534), 0);
  const FileDescriptor listener = LocalSocket::listenAt(path), client = LocalSocket::connectTo(path);
  ASSERT_EQ(seteuid(0), 0);
  EXPECT_FALSE(LocalSocket::ownPeer(FileDescriptor(accept(listener.get(), nullptr, nullptr))));
  EXPECT_THROW(LocalSocket::connectTo(path), CMessageException);
  std::filesystem::remove_all(folder);
}

TEST_F(ChannelTest, theProgramsTextsAreEscapedStrictly) {
  EXPECT_EQ(CSynchronizerCmdUri("Cmd", {{"b", "x y+/:="}, {"a", "1,2"}}).getUri(), "Cmd?a=1,2&b=x%20y%2b/:%3d");
  EXPECT_EQ(CSynchronizerCmdUri("Cmd?a=%2F%2f&&=2&c").getUri(), "Cmd?a=//&c=");
  for (const char* bad : {"Cmd?a=%4", "Cmd?a=%4&b", "%g1"}) EXPECT_THROW(CSynchronizerCmdUri{bad}, PRException) << bad;
}

}  // namespace
