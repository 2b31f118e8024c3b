/*
 * Runs work in a SeparateProcess and checks what its owner sees: the whole answer however the work
 * ends, no change to its own memory, no worker left behind, and no server connection held open by
 * the worker's copy.
 */
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>

#include "host/core/SeparateProcess.h"

namespace {

using viewer::SeparateProcess;

TEST(SeparateProcess, whatBecomesOfTheWorkIsNoHarmToUs) {
  // The worker cannot finish writing until someone reads, so isOver(true) has to take in the
  // answer while it waits.
  const std::string large(300'000, 'x');  // more than a pipe holds
  const struct {
    std::function<void()> end;
    const char* name;
  } cases[] = {{[] {}, "returns"},
               {[] { raise(SIGKILL); }, "is killed"},
               {[] { throw std::runtime_error("damaged"); }, "throws"}};
  for (const auto& [end, name] : cases) {
    int changed = 0;
    SeparateProcess process([&](SeparateProcess::Answer answer) {
      changed = 1;
      answer(large);
      end();
    });
    EXPECT_TRUE(process.isOver(true)) << name;
    EXPECT_EQ(process.answer(), large) << name;
    // The worker set its own copy of the variable, although the lambda captured it by reference.
    EXPECT_EQ(changed, 0) << name;
  }
}

TEST(SeparateProcess, workWithoutEndGoesWithItsOwner) {
  pid_t worker = 0;
  {
    SeparateProcess process([](SeparateProcess::Answer answer) {
      const pid_t self = getpid();
      answer({reinterpret_cast<const char*>(&self), sizeof self});
      while (true) pause();
    });
    while (process.answer().size() < sizeof worker) ASSERT_FALSE(process.isOver(false));
    process.answer().copy(reinterpret_cast<char*>(&worker), sizeof worker);
    // Signal 0 sends nothing and tells whether the process exists.
    EXPECT_EQ(kill(worker, 0), 0);
  }
  // A dead child that nobody has waited for would still count as existing, so the owner has to
  // have reaped it too.
  EXPECT_NE(kill(worker, 0), 0);
}

TEST(SeparateProcess, aServerHearsWhenWeHangUp) {
  const int listener = socket(AF_INET, SOCK_STREAM, 0), connection = socket(AF_INET, SOCK_STREAM, 0);
  // Port 0 lets the system choose a free one, which getsockname then reads.
  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  socklen_t size = sizeof address;
  auto* const general = reinterpret_cast<sockaddr*>(&address);
  ASSERT_TRUE(bind(listener, general, size) == 0 && listen(listener, 1) == 0);
  ASSERT_TRUE(getsockname(listener, general, &size) == 0 && connect(connection, general, size) == 0);
  const int server = accept(listener, nullptr, nullptr);
  int pair[2];
  ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, pair), 0);

  SeparateProcess process([&](SeparateProcess::Answer) {
    // The write proves that the Unix socket still works in the worker; the pause keeps the worker
    // alive, so a copy of the connection left open there would hide our hanging up.
    if (write(pair[1], "x", 1) == 1) pause();
  });
  char byte = 0;
  EXPECT_EQ(read(pair[0], &byte, 1), 1) << "only those to servers are closed";
  close(connection);
  pollfd end{server, POLLIN, 0};
  // The end of a connection makes the socket readable, which poll reports as one source.
  EXPECT_EQ(poll(&end, 1, 5000), 1);
  for (const int each : {listener, server, pair[0], pair[1]}) close(each);
}

}  // namespace
