// When the server is down, the viewer closes, or the program dies, lies or is missing.
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>

#include <fstream>

#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/channel/LocalSocket.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "tests/plugin/sync/ResourceClient.h"
#include "tests/support/DAVServer.h"

namespace {

class SynchronizerLinkTest : public WithResources {
 protected:
  // The environment variable and the preferences outlive the fixture, so they are put back here;
  // otherwise one test would decide how the next one starts the program.
  ~SynchronizerLinkTest() override {
    setenv("DUDIROZ_EXEC_CMD", viewerPath_.c_str(), 1);
    for (const char* key : {"NeedSynchronizer", "Required", "LoadOnStart"})
      HavrViewUserInterface::removePreference("VORezozuz", key);
  }
  static bool loadsOnStart() { return HavrView::booleanPreference("VORezozuz", "LoadOnStart", false); }

 private:
  // Read before a test body can change the variable. It has to be set by then, since a std::string
  // cannot be made from a null pointer.
  const std::string viewerPath_ = std::getenv("DUDIROZ_EXEC_CMD");
};

// Listens in the program's place, and notes the commands. Without a reply it hangs up.
class FalseProgram {
 public:
  // Both sockets listen before the thread starts, so a viewer that connects right after
  // construction waits in the queue instead of being refused. The thread serves one command
  // connection at a time.
  explicit FalseProgram(std::function<std::optional<std::string>(const std::string&)> reply) {
    ApplicationPaths::InsureUserDir();
    commandSocket_ = LocalSocket::listenAt(LocalSocket::commandsPath());
    notificationSocket_ = LocalSocket::listenAt(LocalSocket::notificationPath());
    thread_ = std::jthread([this, reply] {
      while (!controller_.isStopped()) {
        // Waiting 10 milliseconds at most lets the loop look at the controller again; a blocking
        // accept would keep the destructor from joining the thread.
        pollfd watched{commandSocket_.get(), POLLIN, 0};
        if (poll(&watched, 1, 10) <= 0) continue;
        connections++;
        CSharedMemoryChannel viewer(FileDescriptor(accept(watched.fd, nullptr, nullptr)), controller_);
        try {
          // The command is noted before its reply is made, so one that gets no reply is in the
          // list, too. An empty optional ends this loop.
          while (const auto text = reply(commands.emplace_back(viewer.getMessage().payload)))
            viewer.postMessage({1, *text});
        } catch (const CMessageException&) {
        }
      }
    });
  }
  // Members go in reverse order after this: thread_ is declared last, so it is joined while the
  // sockets and the controller that it uses still exist.
  ~FalseProgram() { controller_.stop(); }

  void notify(const std::string& text) {
    // The connection is accepted at the first call and kept for the later ones. The accept blocks
    // until the viewer has connected.
    if (!listener_) listener_.emplace(FileDescriptor(accept(notificationSocket_.get(), nullptr, nullptr)), controller_);
    listener_->postMessage({1, text});
  }

  std::atomic<int> connections = 0;
  Strings commands;

 private:
  CChannelController controller_;
  FileDescriptor commandSocket_, notificationSocket_;
  std::optional<CSharedMemoryChannel> listener_;
  std::jthread thread_;
};

TEST_F(SynchronizerLinkTest, whatIsWrittenOfflineArrivesWhenServerAndViewerAreBack) {
  DAVServer server;
  server.stop();
  const ResourceID own = manager().addResource(root(), server.url("mine.xml"), CResource::kSuspend, 0);
  EXPECT_FALSE(manager().setResource(own, channelWith({"not in use"})));
  EXPECT_EQ(nextStatus(own), 200);
  manager().addReference(own);
  ASSERT_TRUE(manager().setResource(own, channelWith({"offline"})));
  EXPECT_EQ(nextStatus(own), 200);
  EXPECT_EQ(nextStatus(own), 1500);
  restartViewer();
  restartViewer();  // one that was closed before it got round to connecting
  endSynchronizer(SIGKILL);

  server.start();
  // LoadOnStart stays set while the write waits for the server, so the server's copy is compared
  // only after it has been cleared.
  ASSERT_TRUE(runUntil([&] { return manager().hasStartedUp() && !loadsOnStart(); }));
  EXPECT_NE(server.get("mine.xml").find("offline"), std::string::npos);
  EXPECT_EQ(server.get("mine.xml"), home.storedContents(own));
}

// LoadOnStart needs both a resource below the collaboration root and an alert window other than 0;
// taking away either one clears it.
TEST_F(SynchronizerLinkTest, theNextViewerConnectsUnaskedWhereAReviewMayHaveNews) {
  const ResourceID reviews = manager().getRootResourceID(kCollaborationRootURN);
  const ResourceID review = manager().addResource(reviews, "local://review", CResource::kSuspend, 0);
  EXPECT_TRUE(loadsOnStart());
  manager().setAlertWindow(0);
  EXPECT_FALSE(loadsOnStart());
  manager().setAlertWindow(3600);
  EXPECT_TRUE(loadsOnStart());
  manager().removeDependency(reviews, review);
  EXPECT_FALSE(loadsOnStart());
}

TEST_F(SynchronizerLinkTest, aTransferThatAKillBreaksOffEndsWellUnasked) {
  std::atomic<int> gets = 0, puts = 0;
  std::string uploaded;
  const ScriptedServer server([&](ScriptedServer::Exchange& exchange) {
    // The first GET gets item 1, the second is promised 9999 bytes but stalls after a start tag,
    // and the third gets item 3. The title found later thus tells which request was answered.
    if (exchange.method == "GET" && ++gets == 2) {
      exchange.send("HTTP/1.1 200 OK\r\nContent-Length: 9999\r\n\r\n<rss>");
      return exchange.holdUntil();
    }
    if (exchange.method == "GET") return exchange.answer(200, feedWithItems({std::to_string(gets)}));
    if (++puts == 1) return exchange.holdUntil();
    uploaded = exchange.readBody();
    exchange.answer(204);
  });
  const ResourceID feed = subscribe(server.url("a.xml"));
  ASSERT_EQ(nextStatus(feed), 200);
  manager().requestResource(feed, false);
  // A size of 9999 shows that the second GET is under way, so the kill breaks off a transfer. The
  // half feed must not replace the stored one.
  ASSERT_TRUE(eventually([&] { return manager().commands().getProgress(feed).size == 9999; }));
  endSynchronizer(SIGKILL);
  EXPECT_EQ(home.storedContents(feed), feedWithItems({"1"}));
  EXPECT_EQ(nextStatus(feed), 200);
  EXPECT_EQ(titles(feed), Strings{"3"});
  EXPECT_TRUE(std::filesystem::is_empty(ApplicationPaths::CreateUserDirPath() + "inprogress"));

  ASSERT_TRUE(manager().setResource(feed, channelWith({"mine"})));
  EXPECT_EQ(nextStatus(feed), 200);
  ASSERT_TRUE(eventually([&] { return puts == 1; }));
  endSynchronizer(SIGKILL);
  EXPECT_EQ(nextStatus(feed), 204);
  EXPECT_EQ(uploaded, home.storedContents(feed));

  endSynchronizer(SIGKILL);  // a command finds it gone
  EXPECT_EQ(manager().getAlertWindow(), 3600);
  // A child still running would give 0, and a zombie its process id.
  EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1);  // no zombie, nor any child
}

TEST_F(SynchronizerLinkTest, afterABreakTheViewerHasWhatTheProgramHas) {
  const ResourceID top = root(), first = subscribe("local://first"), second = subscribe("local://second");
  endSynchronizer(SIGKILL);
  manager().removeDependency(top, first);
  EXPECT_EQ(manager().getDependencies(top), IDs{second});

  // No kill this time: moving the metadata away is enough for another process to be expected. It
  // knows none of the old resources, and the viewer has to forget them, too.
  const pid_t before = synchronizerProcess();
  std::filesystem::rename(ApplicationPaths::CreateUserDirPath() + "metadata", home.path() / "lost");
  ASSERT_TRUE(runUntil([&] { return synchronizerProcess() != before && !manager().isResourceKnown(second); }));
  EXPECT_EQ(manager().isResourceKnown("local://second", false), kNoResource);
  EXPECT_EQ(manager().getResourceURL(subscribe("local://third")), "local://third");
}

TEST_F(SynchronizerLinkTest, theProgramKeepsNothingOfTheViewers) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  const FileDescriptor reading(ends[0]);
  {
    // The writing end is open while the program starts, and closed in the viewer right after. A
    // hang-up is reported once no process holds that end, so poll would time out if the program
    // had inherited it.
    const FileDescriptor inherited(ends[1]);
    manager().startup();
  }
  pollfd hungUp{reading.get(), POLLIN, 0};
  EXPECT_EQ(poll(&hungUp, 1, 60'000), 1);
  EXPECT_EQ(getsid(synchronizerProcess()), synchronizerProcess());
}

TEST_F(SynchronizerLinkTest, withoutAProgramThatWorksAllIsEmptyAndItIsNotTriedAgainAndAgain) {
  const std::filesystem::path program = home.path() / "DedavezezazoVad", launches = home.path() / "launches";
  const auto tryEverything = [&] {
    restartViewer();
    for (int round = 0; round < 20; round++) {
      manager().startup();
      EXPECT_EQ(subscribe("http://127.0.0.1:1/a.xml"), kNoResource);
      EXPECT_EQ(manager().getContents("http://127.0.0.1:1/a.xml").getType(), CAgg::kVoid);
      viewer::runIdleWork();
    }
    EXPECT_FALSE(manager().isResourceKnown(kNoResource));
  };
  setenv("DUDIROZ_EXEC_CMD", (home.path() / "viewer").c_str(), 1);
  tryEverything();

  // The script notes its first argument and ends, so three times -c means three launches in twenty
  // rounds. The path is written to the stream in quotes, which the shell takes off.
  std::ofstream(program) << "#!/bin/sh\necho -n $1 >> " << launches << "\n";
  permissions(program, std::filesystem::perms::owner_all);
  tryEverything();
  EXPECT_EQ(contentsOfFile(launches), "-c-c-c");

  HavrViewUserInterface::setBooleanPreference("VORezozuz", "NeedSynchronizer", false);
  tryEverything();
  EXPECT_EQ(contentsOfFile(launches), "-c-c-c");

  HavrViewUserInterface::setBooleanPreference("VORezozuz", "NeedSynchronizer", true);
  // Register and ListIds are answered, so connecting seems to work, and the next other command
  // breaks the connection. The viewer must not begin anew each time: 8 connections have to do for
  // twenty rounds.
  const FalseProgram breaksEveryConnection([](const std::string& command) {
    return command.starts_with("Register") || command == "ListIds" ? std::optional("") : std::nullopt;
  });
  tryEverything();
  EXPECT_LE(breaksEveryConnection.connections, 8);
}

TEST_F(SynchronizerLinkTest, commandsAndNotificationsKeepTheirTexts) {
  FalseProgram program([](const std::string& command) -> std::string {
    if (command.starts_with("GetId")) return "Reply?id=7,9";
    if (command.starts_with("AddResource")) return "Reply?id=2&flag";
    // A value is unescaped, split at the ampersand and unescaped again: a%2526b%26h becomes
    // a%26b&h, then a&b and h. Reading stops at the first missing number, so 4 is not reached.
    if (command.starts_with("GetResourceReadState")) return "Reply?0=a%2526b%26h&1=only&2=%26hash&4=skipped";
    return command.starts_with("GetResourceInfo") ? "Reply?url=local%3A%2F%2F" + command.substr(19) : "";
  });
  const ResourceID id = manager().addResource(1, "http://h/ü a+b%41?c=d", CResource::kCreate, 0x1A1);
  manager().addReference(1);
  manager().setIsRead(IDs(), true);
  manager().setIsRead(id, 0, true);
  manager().commands().setIsRead(id, {}, true);
  manager().commands().setIsRead(id, {"", "x=="}, false);
  manager().requestResource(1, true);
  manager().setState(id, CResource::State(5));
  // The first three commands came before addResource. Calls without ids or items send nothing, an
  // empty hash is left out, %41 in the URL is escaped again to %2541, and the request for 1 names
  // its child 2 as well.
  EXPECT_EQ(Strings(program.commands.begin() + 3, program.commands.end()),
            (Strings{"AddResource?flags=184&parent=1&state=create&url=http%3A%2F%2Fh%2F%C3%BC%20a+b%2541%3Fc%3Dd",
                     "GetResourceInfo?id=1", "GetResourceInfo?id=2", "SetReadState?hash=x%3D%3D&id=2&read=0",
                     "SyncResource?id=1,2", "SetState?id=2&state=suspend"}));
  EXPECT_TRUE(
      (manager().commands().getReadItems(id) == std::vector<ReadMark>{{"a&b", "h"}, {"only", ""}, {"", "hash"}}));

  // The first text gives no status. A 304 after the 404 counts as 200, after the 203 it repeats
  // the 203, and a text without a status counts as 200.
  for (const char* text : {"AuthenticationRequired?id=1&realm=%zz", "Any?id=1&status=404", "Any?id=1&status=304",
                           "Any?id=1&status=203", "Any?id=1&status=304", "Any?id=1"})
    program.notify(text);
  for (const int32_t status : {404, 200, 203, 203, 200}) EXPECT_EQ(nextStatus(1), status);
  EXPECT_EQ(manager().getDependencies(1), IDs{id});  // none of them spoke of links
}

TEST_F(SynchronizerLinkTest, requiredResourcesAreAddedAtTheStart) {
  const auto entry = [](const char* parent, const char* url) {
    return CAgg::Map{{"ParentURI", parent}, {"ResourceURI", url}, {"Flags", CResourceManager::IS_DIRECTORY}};
  };
  HavrViewUserInterface::setCabinetPreference(
      "VORezozuz", "Required",
      CAgg2HSCab(CAgg::Vector{entry("", "local://a"), entry(kTrackerRootURN, "local://b")}).release());
  // The preference has to be set before this call. The entry without a parent is passed over; the
  // other one appears below root(), as a directory because of its flag.
  manager().startup();
  EXPECT_EQ(manager().isResourceKnown("local://a", false), kNoResource);
  EXPECT_EQ(manager().getResourceType(manager().getDependencies(root()).at(0)), CResource::kDirectory);
}

}  // namespace
