/*
 * Tests how the program starts and ends and what it survives, using real processes, signals and
 * sockets. The first group covers a second launch, a kill, the loss of its folder, uploads that
 * outlast the last viewer, and a lock held elsewhere. The second group covers broken frames and
 * commands, peers that never read, a damaged database and a full disk. Several tests start the
 * program again on the same home, and for that the old process has to be waited for first.
 */
#include <sys/resource.h>
#include <sys/socket.h>

#include <fstream>

#include "synchronizer/shared/db/Database.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "tests/synchronizer/program/WithProgram.h"

namespace {

// Its sockets' paths are longer than an address can hold.
class ProgramLifeTest : public WithProgram {
 protected:
  ProgramLifeTest() : WithProgram(std::string(150, 'h')) {}
};
using ProgramBadInputTest = WithProgram;

// Reads away what is still in the socket, as replies may come before the end. A count of 0 is an
// orderly close; a reset comes when the other side closes with bytes still unread.
bool isDropped(const FileDescriptor& socket) {
  return eventually([&] {
    char block[65536];
    const ssize_t count = recv(socket.get(), block, sizeof block, 0);
    return count == 0 || (count < 0 && errno == ECONNRESET);
  });
}

TEST_F(ProgramLifeTest, oneServesAllViewersAndWhatItAnsweredSurvivesAKill) {
  BareViewer& first = start();
  // The second process finds the first one serving, leaves the work to it and ends without an
  // error.
  EXPECT_EQ(exitStatusOf(launch()), 0);
  BareViewer second;
  const std::string root = first.root(), item = second.add(root, "local://item");
  EXPECT_EQ(first.status(item), "304");
  second.ask("SetAlertWindow", {{"sec", "900"}});
  const std::string removed = first.add(root, "local://removed");
  first.ask("RemoveResource", {{"parent", root}, {"id", removed}});

  // SIGKILL leaves the program no moment to save anything, so each change must have been on disk
  // before its command was answered.
  kill(program, SIGKILL);
  exitStatusOf(program);
  BareViewer& later = start();
  EXPECT_EQ(later.root(), root);
  EXPECT_EQ(later.info(root, "flags"), "20");
  EXPECT_EQ(later.ask("ListIds").getParameterValue("ids"), root + "," + item);
  EXPECT_EQ(later.ask("GetAlertWindow").getParameterValue("sec"), "900");
  // The removed resource had the highest id. It must not be given again, not even after a restart,
  // or whoever still remembers it would mean the wrong resource.
  EXPECT_GT(std::stoi(later.add(root, "local://new")), std::stoi(removed));
}

TEST_F(ProgramLifeTest, itEndsOnASignalAndWhenItsFolderGoesAlsoInATransfer) {
  const ScriptedServer silent([](auto& exchange) { exchange.holdUntil(); });
  start().subscribe(silent.url("a.xml"));
  // Only now is the transfer surely under way, which is the state in which the signal has to work.
  ASSERT_TRUE(eventually([&] { return silent.requests().size() == 1; }));
  kill(program, SIGTERM);
  EXPECT_EQ(exitStatusOf(program), 0);

  start();
  ASSERT_TRUE(eventually([&] { return silent.requests().size() == 2; }));  // unasked
  std::filesystem::rename(ApplicationPaths::CreateUserDirPath(), home.path() / "elsewhere");
  EXPECT_EQ(exitStatusOf(program), 0);
}

TEST_F(ProgramLifeTest, itOutlivesTheLastViewerOnlyForAnUpload) {
  const ScriptedServer failing([](auto& exchange) { exchange.answer(503); });
  BareViewer& writer = start();
  writer.write(writer.add(writer.root(), failing.url("a.xml"), "suspend"), "text");
  // Kept here because the next start puts another process into program.
  const pid_t uploading = program;
  leave();

  // The program of a second home has nothing to upload and ends once its viewer has left. This is
  // the contrast to the first one, which is still trying meanwhile.
  const SynchronizerHome other;
  start();
  leave();
  EXPECT_EQ(exitStatusOf(program), 0);
  home.makeCurrent();
  EXPECT_EQ(synchronizerProcess(), uploading);
  EXPECT_GE(failing.requests().size(), 3u);  // at once, after 5 seconds, after 10 more
  // The upper bound shows that the pauses grow and that the failing server is not asked in quick
  // succession.
  EXPECT_LE(failing.requests().size(), 5u);
}

TEST_F(ProgramLifeTest, aViewerWithTheLockHoldsUpNoQuestionAndLosesNobodysChange) {
  BareViewer& viewer = start();
  const std::string root = viewer.root();
  // The test holds the root's lock itself, in the role of a viewer that is busy with it.
  std::optional<ResourceLock> lock(std::stoi(root));
  CChannelController controller;
  CSharedMemoryChannel writer(LocalSocket::commandsPath(), controller);
  writer.createConnection();
  // Sent without waiting for the reply, which cannot come before the lock is released. The
  // questions below go through the other viewer's connection.
  writer.postMessage({1, "AddResource?parent=" + root + "&url=local://a"});
  EXPECT_EQ(viewer.info(root, "url"), "urn://root");
  EXPECT_EQ(viewer.idOf("local://a"), "");
  lock.reset();
  const std::string reply = writer.getMessage().payload;
  EXPECT_EQ(reply, "Reply?id=" + viewer.idOf("local://a"));
}

TEST_F(ProgramBadInputTest, whoSendsGarbageOrHalfAFrameIsDropped) {
  BareViewer& viewer = start();
  const std::string frame = CMessage{1, "ListIds"}.frame();
  // Plain garbage, a frame's first 16 bytes followed by four bytes of 0xFF, and frames cut off
  // after 7 and after 23 bytes. The sockets stay open in the vector, so it must be the program
  // that hangs up.
  const Strings bad = {std::string(64, 'x'), frame.substr(0, 16) + "\xFF\xFF\xFF\xFF", frame.substr(0, 7),
                       frame.substr(0, 23)};
  std::vector<FileDescriptor> sockets;
  for (const std::string& path : {LocalSocket::commandsPath(), LocalSocket::notificationPath()})
    for (const std::string& bytes : bad) sockets.emplace_back(LocalSocket::connectTo(path)).writeAll(bytes);
  sockets.emplace_back(LocalSocket::connectTo(LocalSocket::notificationPath())).writeAll(frame);  // no registration
  EXPECT_NE(viewer.root(), "");
  for (const FileDescriptor& socket : sockets) EXPECT_TRUE(isDropped(socket));

  CChannelController controller;
  CRequestResponseChannel odd(LocalSocket::commandsPath(), controller);
  odd.createConnection();
  // These are proper frames with senseless commands. They do not cost the connection but get a
  // reply without parameters, and the last check shows that nothing was added.
  for (const char* text :
       {"", "Dance", "GetId?url=%zz", "AddResource?parent=77&url=x", "SetState?id=99999999999&state=create"})
    EXPECT_EQ(CSynchronizerCmdUri(odd.makeRequest({1, text}, std::chrono::minutes(1)).payload).getParameters().size(),
              0u);
  EXPECT_EQ(viewer.ask("ListIds").getParameterValue("ids"), viewer.root());
}

TEST_F(ProgramBadInputTest, whoNeverReadsHoldsUpNobody) {
  const pid_t process = launch();
  ASSERT_TRUE(eventually(
      [&] { return synchronizerProcess() == process && access(LocalSocket::notificationPath().c_str(), F_OK) == 0; }));
  BareViewer viewer;
  // Sends commands and never reads a reply, until the program stops taking them. The other socket
  // registers for notifications and never reads those.
  const FileDescriptor deafToReplies = LocalSocket::connectTo(LocalSocket::commandsPath());
  while (deafToReplies.writeAll(CMessage{1, "ListIds"}.frame())) continue;  // until the program takes no more
  const FileDescriptor deaf = LocalSocket::connectTo(LocalSocket::notificationPath());
  deaf.writeAll(CMessage{0, "RegisterNotification"}.frame());

  // 10,000 ids that do not exist, from 1000000 to 1009999. Each round waits for the update of the
  // last one, so the viewer keeps up while the updates for the deaf socket pile up.
  std::string unknown = "1000000";
  for (int id = 1'000'001; id < 1'010'000; id++) unknown += "," + std::to_string(id);
  for (int round = 0; round < 25; round++) {  // 20 MB of updates
    viewer.ask("SyncResource", {{"id", unknown}});
    while (viewer.hear().getParameterValue("id") != "1009999") continue;
  }
  EXPECT_TRUE(isDropped(deaf));
}

TEST_F(ProgramBadInputTest, aDamagedDatabaseIsSetAsideAndItsIdsAreNotGivenAgain) {
  const ScriptedServer server([](auto& exchange) { exchange.answer(200, "old"); });
  BareViewer& before = start();
  const std::string old = before.subscribe(server.url("a.xml"));
  ASSERT_EQ(before.status(old), "200");
  endSynchronizer();
  std::fstream file(Database::GetSchemaName());
  // The flush matters, as the stream stays open while the program starts again and must find the
  // damage on disk.
  file.seekp(2 * 4096) << std::string(4 * 4096, 'x') << std::flush;  // the resources, but not the schema

  BareViewer& after = start();
  EXPECT_GT(std::stoi(after.root()), std::stoi(old));
  EXPECT_TRUE(std::filesystem::exists(Database::GetSchemaName() + ".old"));
}

TEST_F(ProgramBadInputTest, aFullDiskFailsTheResourceAndKeepsWhatWasThere) {
  std::atomic<std::size_t> size = 10;
  const ScriptedServer server([&](auto& exchange) { exchange.answer(200, std::string(size, 'x')); });
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("a.xml"));
  ASSERT_EQ(viewer.status(feed), "200");

  // With room for 1 MiB the download of 2 MiB is too long. With 1000 bytes the 20 of the download
  // fit, but the larger database cannot be written.
  for (const rlim_t room : {1 << 20, 1000}) {  // for the database but not the download, and the other way round
    size = room == 1000 ? 20 : 2 << 20;
    // Only the soft limit is lowered, so it can be raised again below. The limit holds for each
    // file, and a write beyond it brings SIGXFSZ, which ends a process that does not ignore or
    // handle it.
    const rlimit limit{room, RLIM_INFINITY};
    ASSERT_EQ(prlimit(program, RLIMIT_FSIZE, &limit, nullptr), 0);
    EXPECT_EQ(viewer.sync(feed), "507");
    EXPECT_EQ(stored(feed).size(), 10u);
  }
  // The small limit still holds, so the new resource cannot be recorded and the reply has no id.
  EXPECT_EQ(viewer.subscribe("local://more"), "");

  const rlimit none{RLIM_INFINITY, RLIM_INFINITY};
  prlimit(program, RLIMIT_FSIZE, &none, nullptr);
  EXPECT_EQ(viewer.sync(feed), "200");
  EXPECT_EQ(stored(feed).size(), 20u);
  EXPECT_TRUE(eventually([] { return std::filesystem::is_empty(PRUtils::GetTempDir()); }));
}

}  // namespace
