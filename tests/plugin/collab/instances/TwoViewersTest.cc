// The other viewer is either the real program, or played by the test with the bare messages.
#include <sys/msg.h>
#include <sys/prctl.h>
#include <sys/wait.h>

#include <cstring>
#include <fstream>

#include "host/api/UnixPrivate.h"
#include "host/core/IdleCalls.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/view/OtherViewers.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/core/values/HSCabLocal.h"
#include "tests/support/BrowserReviewDriver.h"

// Last: its macros have the names of other people's classes.
#include <X11/Xlib.h>

namespace {

namespace fs = std::filesystem;

// The test's own viewer comes first: it is A.
class TwoViewersTest : public BrowserReviewDriver {
 protected:
  void SetUp() override {
    BrowserReviewDriver::SetUp();
    ASSERT_TRUE(waitFor([] { return queue("B_TO_A", 'B') != -1; }));
  }

  static int queue(const std::string& direction, char project, int flags = 0) {
    char folder[1000];
    UnixPrivate::userDataFolderPath(folder, sizeof folder);
    return msgget(ftok((folder + ("CollabPROTOCOL_" + direction)).c_str(), project), flags);
  }
  static std::vector<std::string> waitingUploads() {
    const HSCabinetOwner cabinet = HSCabAcquireLocalTemp("Collab", "GoOnlineURLs");
    std::vector<std::string> texts;
    for (const std::string& key : HSCabKeys(cabinet.get())) texts.emplace_back(HSCabString(cabinet.get(), key.c_str()));
    return texts;
  }
  // The other viewer, which has taken that in.
  static bool hasAnswered() {
    msqid_ds state = {};
    return msgctl(queue("A_TO_B", 'A'), IPC_STAT, &state) == 0 && state.msg_lspid == getpid() && state.msg_qnum == 0;
  }
  [[nodiscard]] bool closes() {
    return waitFor([&] { return HavrView::documentIsDead(document); });
  }
};

// --- With the real program -------------------------------------------------------------------------------------

class RealViewer {
 public:
  explicit RealViewer(std::vector<std::string> arguments = {}) {
    arguments.insert(arguments.begin(), fs::read_symlink("/proc/self/exe").parent_path() / "marqel-viewer");
    std::vector<char*> pointers;
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    if ((process_ = fork()) != 0) return;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    execv(pointers[0], pointers.data());
    _exit(1);
  }
  ~RealViewer() { end(SIGTERM); }

  void end(int signal) {
    if (process_ <= 0) return;
    kill(process_, signal);
    waitpid(std::exchange(process_, 0), nullptr, 0);
  }

  // Nothing in it runs for a second.
  bool sleeps() const {
    const std::string before = wakeUps();
    g_usleep(G_USEC_PER_SEC);
    return wakeUps() == before;
  }

 private:
  std::string wakeUps() const {
    std::string all;
    for (const auto& thread : fs::directory_iterator("/proc/" + std::to_string(process_) + "/task")) {
      std::ifstream status(thread.path() / "status");
      for (std::string line; std::getline(status, line);)
        if (line.find("ctxt_switches") != line.npos) all += line;
    }
    return all;
  }

  pid_t process_;
};

std::string invitation() {
  PdfText text;
  text.add(
      "<< /Type /Catalog /Pages 2 0 R /Names << /JavaScript << /Names [(join) << /S /JavaScript "
      "/JS (Collab.registerReview({doc: this, initiator: 'ann@example.org'})) >>] >> >> >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R >>");
  return text.file(1, "/ID [<01> <02>]");
}

TEST_F(TwoViewersTest, reviewsAreKnownInBothAndTheOfflineCopyOpensInTheOther) {
  openOnline();
  viewer::writeWholeFile(inHome("invitation.pdf"), invitation());
  const std::string theirs = CollabDocIDFromPathName(CHSPathName::fromPlatformPath(inHome("invitation.pdf")));
  RealViewer other({inHome("invitation.pdf")});
  ASSERT_TRUE(waitFor([&] { return CWorkflowMgr::get().findInfoForDocID(theirs) && hasAnswered(); }));

  saveOfflineCopy(inHome("offline.pdf"));
  EXPECT_TRUE(closes()) << "which it does when the copy is open there";
  EXPECT_TRUE(waitFor([] { return HavrView::documentCount() == 0; })) << "and it is not open here, too";
  takePicture("two-viewers");
  EXPECT_TRUE(waitFor([&] { return other.sleeps(); })) << "it has an open document and a partner, and nothing to do";
}

TEST_F(TwoViewersTest, whenTheOtherIsKilledThisOneGoesOnAndNoQueueIsLeft) {
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("FSFDF"));
  RealViewer reviewer({"--review", address});
  ASSERT_TRUE(waitFor(hasAnswered));
  reviewer.end(SIGKILL);

  openOnline();
  saveOfflineCopy(inHome("offline.pdf"));
  EXPECT_TRUE(closes());
  mean(HavrView::activeDocument());
  EXPECT_TRUE(gCPDOfflineMgr->isOfflineCopy(model));
  RealViewer successor;
  ASSERT_TRUE(waitFor(hasAnswered));

  CSharedCollabObserverTerm();
  ASSERT_TRUE(waitFor([] { return queue("A_TO_B", 'A') != -1; })) << "the other is ready for a new partner";
  successor.end(SIGTERM);
  EXPECT_EQ(queue("A_TO_B", 'A'), -1);
  EXPECT_EQ(queue("B_TO_A", 'B'), -1);
}

// --- With the bare messages ------------------------------------------------------------------------------------

class PlayedViewerTest : public TwoViewersTest {
 protected:
  struct Message {
    long type = 1;
    int32_t code = 0;
    char data[1000] = {};
    int32_t length = 0, reserved = 0;
  };
  using Texts = std::vector<std::string>;

  void SetUp() override {
    TwoViewersTest::SetUp();
    display_ = XOpenDisplay(nullptr);
    const std::string name = std::string("_TOVRA_HAVRELA_70_B_MarqelViewer_havrread_") + g_get_user_name() + "_0_";
    XSetSelectionOwner(display_, XInternAtom(display_, name.c_str(), False),
                       XCreateSimpleWindow(display_, DefaultRootWindow(display_), 0, 0, 1, 1, 0, 0, 0), CurrentTime);
    XSync(display_, False);
  }
  void TearDown() override {
    if (display_) XCloseDisplay(display_);
    TwoViewersTest::TearDown();
  }

  void say(std::string_view text, std::optional<int32_t> length = {}, size_t size = 1012) {
    Message message{.code = text[0] << 24 | text[1] << 16 | text[2] << 8 | text[3]};
    message.length = length.value_or(int32_t(text.substr(4).copy(message.data, 1000)));
    text.substr(4).copy(message.data, 1000);
    ASSERT_EQ(msgsnd(queue("B_TO_A", 'B'), &message, size, IPC_NOWAIT), 0);
    // Garbage in the queue is ignored. Once it is gone, the message before it has reached the viewer.
    ASSERT_EQ(msgsnd(queue("B_TO_A", 'B'), &message, 0, IPC_NOWAIT), 0);
    ASSERT_TRUE(waitFor([] {
      msqid_ds state = {};
      return msgctl(queue("B_TO_A", 'B'), IPC_STAT, &state) == 0 && state.msg_qnum == 0;
    }));
    settle();
  }
  // Each message has its code in front.
  static Texts heard() {
    Texts texts;
    for (Message message; msgrcv(queue("A_TO_B", 'A'), &message, 1012, 0, IPC_NOWAIT) == 1012;) {
      const int32_t code = message.code;
      texts.push_back(std::string{char(code >> 24), char(code >> 16), char(code >> 8), char(code)} +
                      std::string(message.data, size_t(message.length)));
      EXPECT_EQ(std::count(message.data + message.length, std::end(message.data), 0), 1000 - message.length);
    }
    return texts;
  }
  void connect() {
    say("cb<<");
    ASSERT_EQ(heard(), Texts{"cb<>"});
  }
  static std::string davSettings() { return gCHVCollabMgr->getAnnotStore(Core::atomFromText("DAVFDF"))->utf8(); }

  Display* display_ = nullptr;
};

TEST_F(PlayedViewerTest, changesTravelBothWaysWithoutAnEcho) {
  connect();
  say("csDDDAVFDF:https://server:8/Zoë/");
  say("csDSDAVFDF");
  say("csWC");
  say("csORgone");
  say("ka>>");
  settle();
  EXPECT_EQ(heard(), Texts{"ka<<"});
  EXPECT_EQ(davSettings(), "https://server:8/Zoë/");
  EXPECT_EQ(gCHVCollabMgr->getDefaultAnnotStore(), Core::atomFromText("DAVFDF"));

  gCHVCollabMgr->setAnnotStoreSettings(Core::atomFromText("FSFDF"), "/ä/");
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("FSFDF"));
  CWorkflowMgr::get().broadcastChange({});
  EXPECT_EQ(heard(), (Texts{"csDDFSFDF:/ä/", "csDSFSFDF", "csWC"}));
}

TEST_F(PlayedViewerTest, whatIsNoMessageOrComesFromAStrangerChangesNothing) {
  say("csDDDAVFDF:before the connection");
  connect();
  say("csDDDAVFDF:too long", 1001);
  say("csDDDAVFDF:negative", -1);
  say("csDDDAVFDF:cut short", {}, 1008);
  say("csDDDAVFDF without a colon");
  say("cb>>");
  say("csDDDAVFDF:after it");
  EXPECT_EQ(davSettings(), "");

  connect();
  connect();  // the successor of one that was killed
  say("csDDDAVFDF:" + std::string(993, 'x'));
  EXPECT_EQ(davSettings().size(), 993u);
}

TEST_F(PlayedViewerTest, aDocumentClosesOnlyForItsOwnCopy) {
  openOnline();
  connect();
  saveOfflineCopy(inHome("offline.pdf"));
  EXPECT_EQ(heard(), Texts{"csF1" + inHome("offline.pdf")});
  say("csF2" + inHome("another.pdf"));
  settle();
  EXPECT_TRUE(HavrView::documentIsLive(document));
  say("csF2" + inHome("offline.pdf"));
  EXPECT_TRUE(closes());
}

TEST_F(PlayedViewerTest, anUploadIsHandedOverAndWhatCannotBeSentWaits) {
  open({{}});
  connect();
  const auto upload = [&](const std::string& url) {
    CSharedCollabObserverBBRBegin();
    const viewer::OwnedPath path = viewer::pathOfName(url);
    CollabPublish(model, CHSPathName(path.get(), path.fileSystem()));
    CSharedCollabObserverBBREnd();
  };
  const std::string tooLong = server.url("a.pdf?" + std::string(1000, 'x'));
  upload(tooLong);
  upload(server.url("b c.pdf"));
  EXPECT_EQ(waitingUploads(), Texts{tooLong});
  EXPECT_EQ(heard(), Texts{"csB1" + server.url("b%20c.pdf")});
  say("csB2" + server.url("b%20c.pdf"));
  EXPECT_TRUE(closes());

  for (const bool isForReviews : {false, true}) {  // the next viewer that starts
    CSharedCollabObserverTerm();
    if (isForReviews) viewer::takeUpBrowserReviews();
    CSharedCollabObserverInit();
    CSharedCollabObserverNotifyCanInitialize();
    viewer::runIdleWork();
    EXPECT_EQ(waitingUploads().empty(), isForReviews);
  }
}

}  // namespace
