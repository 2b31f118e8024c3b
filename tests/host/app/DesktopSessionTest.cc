// The program in a session whose manager is the test.
#include <X11/SM/SMlib.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <functional>
#include <vector>

#include "host/core/files/Files.h"
#include "samples/Places.h"
#include "tests/host/text/TextPage.h"
#include "tests/support/TestScreen.h"

namespace {

// Acts as an XSMP session manager inside the test process, on the test's own thread. After the
// constructor has opened the listening sockets, connections are accepted and messages handled
// inside serveUntil, so the callbacks run while it loops and leave their results in client,
// isAsking and answers, where its conditions read them. libSM keeps the address of this object as
// the callbacks' data, which is why it cannot be copied.
class SessionManager {
 public:
  SessionManager() {
    char error[200] = "";
    const auto letIn = [](char*) -> Bool { return True; };
    // The default handler of libICE ends the process, which would take the whole test down with a
    // viewer that quits.
    IceSetIOErrorHandler([](IceConn) {});  // the viewer may have ended
    SmsInitialize("Test", "1", &greet, this, letIn, sizeof error, error);
    EXPECT_TRUE(IceListenForConnections(&count_, &doors_, sizeof error, error)) << error;
    // Host based authentication lets a client in that presents no authentication data, so no
    // cookie has to be set up.
    for (int i = 0; i < count_; ++i) IceSetHostBasedAuthProc(doors_[i], letIn);
    char* const addresses = IceComposeNetworkIdList(count_, doors_);
    // libSM in the viewer finds its manager through this variable, so the manager has to exist
    // before the viewer is forked.
    setenv("SESSION_MANAGER", addresses, 1);
    free(addresses);
  }
  ~SessionManager() {
    unsetenv("SESSION_MANAGER");
    IceFreeListenObjs(count_, doors_);
  }
  SessionManager(const SessionManager&) = delete;
  SessionManager& operator=(const SessionManager&) = delete;

  // Answers false after a minute.
  bool serveUntil(const std::function<bool()>& condition) {
    // The condition is tested before each round, and poll returns after 50 ms at the latest. So a
    // condition that no message announces, such as the end of a process, is noticed too.
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      std::vector<pollfd> sources;
      // Listening sockets come first, then connections, so the index tells them apart: with two
      // doors, source 2 is connections_[0].
      for (int i = 0; i < count_; ++i) sources.push_back({IceGetListenConnectionNumber(doors_[i]), POLLIN, 0});
      for (IceConn connection : connections_) sources.push_back({IceConnectionNumber(connection), POLLIN, 0});
      poll(sources.data(), sources.size(), 50);
      // The sources are a snapshot. A connection accepted here goes to the end of connections_,
      // shifts no index, and is polled from the next round on.
      for (size_t i = 0; i < sources.size(); ++i) {
        if (!sources[i].revents) continue;
        IceAcceptStatus status;
        if (i < size_t(count_))
          connections_.push_back(IceAcceptConnection(doors_[i], &status));
        else if (IceProcessMessages(connections_[i - size_t(count_)], nullptr, nullptr) != IceProcessMessagesSuccess)
          connections_.clear();
      }
    }
    return true;
  }

  SmsConn client = nullptr;  // once it has introduced itself
  bool isAsking = false;     // the person
  // One word and a blank for each reply, in order of arrival: "stay done " is a cancelled logout
  // followed by the end of the save.
  std::string answers;

 private:
  static SessionManager& self(SmPointer data) { return *static_cast<SessionManager*>(data); }

  // libSM calls this for a new client to learn which callbacks serve it. Each bit of the mask has
  // its callback filled in below, so the two lists have to change together.
  static Status greet(SmsConn, SmPointer data, unsigned long* wanted, SmsCallbacks* callbacks, char**) {
    *wanted = SmsRegisterClientProcMask | SmsInteractRequestProcMask | SmsInteractDoneProcMask |
              SmsSaveYourselfRequestProcMask | SmsSaveYourselfP2RequestProcMask | SmsSaveYourselfDoneProcMask |
              SmsCloseConnectionProcMask | SmsSetPropertiesProcMask | SmsDeletePropertiesProcMask |
              SmsGetPropertiesProcMask;
    *callbacks = {};
    callbacks->register_client = {[](SmsConn client, SmPointer, char* before) -> Status {
                                    free(before);
                                    SmsRegisterClientReply(client, const_cast<char*>("client"));
                                    // XSMP has a manager greet a newcomer with a local save
                                    // without shutdown or interaction. The reply reaches
                                    // save_yourself_done, which sets client, so a client that is
                                    // not null has completed this first exchange.
                                    SmsSaveYourself(client, SmSaveLocal, False, SmInteractStyleNone, False);
                                    return True;
                                  },
                                  data};
    callbacks->interact_request = {[](SmsConn client, SmPointer data, int) {
                                     // Permission is given at once. The flag stays up until a
                                     // condition takes it down with std::exchange, so one request
                                     // leads to one answer.
                                     SmsInteract(client);
                                     self(data).isAsking = true;
                                   },
                                   data};
    // The flag from the client says whether it wants the shutdown cancelled.
    callbacks->interact_done = {
        [](SmsConn, SmPointer data, Bool stays) { self(data).answers += stays ? "stay " : "go "; }, data};
    callbacks->save_yourself_done = {[](SmsConn client, SmPointer data, Bool) {
                                       self(data).client = client;
                                       self(data).answers += "done ";
                                     },
                                     data};
    callbacks->save_yourself_request = {[](SmsConn, SmPointer, int, Bool, int, Bool, Bool) {}, data};
    callbacks->save_yourself_phase2_request = {[](SmsConn, SmPointer) {}, data};
    callbacks->close_connection = {[](SmsConn, SmPointer, int, char**) {}, data};
    // The properties and their array belong to the receiver, which has to free both.
    callbacks->set_properties = {[](SmsConn, SmPointer, int count, SmProp** properties) {
                                   for (int i = 0; i < count; ++i) SmFreeProperty(properties[i]);
                                   free(properties);
                                 },
                                 data};
    callbacks->delete_properties = {[](SmsConn, SmPointer, int, char**) {}, data};
    callbacks->get_properties = {[](SmsConn, SmPointer) {}, data};
    return True;
  }

  int count_ = 0;
  IceListenObj* doors_ = nullptr;
  std::vector<IceConn> connections_;
};

// A document with a comment that is not saved.
pid_t startViewer(const std::string& folder) {
  std::filesystem::create_directory(folder);
  std::filesystem::copy(MARQEL_SAMPLES "/welcome.pdf", folder + "/a.pdf");
  // The FDF names a.pdf without a folder, so the copy has to lie beside it under that name. Its
  // square annotation is the comment that the PDF itself lacks.
  viewer::writeWholeFile(
      folder + "/a.fdf",
      "%FDF-1.2\n1 0 obj\n<< /FDF << /F (a.pdf) /Annots [2 0 R] >> >>\nendobj\n"
      "2 0 obj\n<< /Type /Annot /Subtype /Square /Page 0 /NM (one) /Rect [100 100 200 200] >>\nendobj\n"
      "trailer\n<< /Root 1 0 R >>\n%%EOF\n");
  const pid_t process = fork();
  if (process != 0) return process;
  // The signal setting outlasts execl, so the viewer does not survive a test that dies.
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  // Without a bus address the viewer cannot hand its document to another one, so the process
  // forked here is the one that opens it and talks to the manager.
  unsetenv("DBUS_SESSION_BUS_ADDRESS");
  execl(MARQEL_PROGRAMS "/marqel-viewer", "marqel-viewer", (folder + "/a.fdf").c_str(), nullptr);
  // Reached when execl fails. _exit skips the exit handlers inherited from the test process.
  _exit(1);
}

// The question whether to save, once it is there. The key goes to the keyboard, since the window is gone before it is
// up.
void answerQuestion(const std::string& key) {
  // The search waits until the window is visible. The anchors keep out document windows, whose
  // titles have a name before " - Marqel Viewer".
  printedBy("xdotool search --sync --onlyvisible --name '^Marqel Viewer$' windowfocus --sync && xdotool key " + key);
}

}  // namespace

TEST(DesktopSession, whoLogsOutIsAskedAboutUnsavedCommentsAndCanStay) {
  startVirtualDisplay();
  SessionManager manager;
  const std::string folder = viewer::temporaryPlatformPath();
  const pid_t process = startViewer(folder);
  ASSERT_TRUE(manager.serveUntil([&] { return manager.client != nullptr; }));
  EXPECT_EQ(manager.answers, "done ");

  const auto askToSave = [&] {
    // Emptied before the request, so that the answers belong to this round alone.
    manager.answers.clear();
    // A shutdown in which any interaction is allowed, so the client may ask the person before it
    // reports that it is done.
    SmsSaveYourself(manager.client, SmSaveBoth, True, SmInteractStyleAny, False);
  };
  const auto logOut = [&](const std::string& key) {
    askToSave();
    // The condition also acts: it presses the key when the client has been allowed to ask. The
    // wait ends with "done ", which follows the outcome of the question. After a timeout the
    // comparison by the caller shows what did arrive.
    manager.serveUntil([&] {
      if (std::exchange(manager.isAsking, false)) answerQuestion(key);
      return manager.answers.ends_with("done ");
    });
    return manager.answers;
  };
  EXPECT_EQ(logOut("Escape"), "stay done ");
  // Ends the round for the client, which under XSMP waits after its "done" until the manager says
  // how the shutdown went on.
  SmsShutdownCancelled(manager.client);
  askToSave();
  EXPECT_TRUE(manager.serveUntil([&] { return std::exchange(manager.isAsking, false); }));
  SmsShutdownCancelled(manager.client);  // by another program; the question stays
  // No "stay " or "go " here, since nobody answered the question before the shutdown was called
  // off.
  EXPECT_TRUE(manager.serveUntil([&] { return manager.answers == "done "; }));
  EXPECT_EQ(logOut("alt+w"), "go done ");
  SmsDie(manager.client);
  int status = -1;
  // The connection is served while the process is awaited, since it may still send messages as it
  // closes. A status of 0 means a normal exit with code 0; the initial -1 cannot pass for it.
  EXPECT_TRUE(manager.serveUntil([&] { return waitpid(process, &status, WNOHANG) == process; }));
  EXPECT_EQ(status, 0);
  std::filesystem::remove_all(folder);
}
