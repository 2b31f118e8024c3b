// The real program in a home of its own, spoken to over its sockets as a viewer does.
#pragma once

#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>

#include "samples/Places.h"
#include "synchronizer/shared/channel/CSharedMemoryChannel.h"
#include "synchronizer/shared/channel/CSynchronizerCmdUri.h"
#include "synchronizer/shared/channel/LocalSocket.h"
#include "synchronizer/shared/db/ResourceLock.h"
#include "synchronizer/shared/files/NewFile.h"
#include "tests/support/sync/ScriptedServer.h"
#include "tests/support/sync/SynchronizerHome.h"

using Strings = std::vector<std::string>;

// Its two connections.
class BareViewer {
 public:
  using Text = CSynchronizerCmdUri;

  BareViewer() {
    const auto connects = [this] {
      try {
        commands_.createConnection();
        notifications_.createConnection();
        return true;
      } catch (const CMessageNoChannelException&) {
        return false;
      }
    };
    if (!eventually(connects)) throw std::runtime_error("the program does not listen");
    notifications_.postMessage({CMessage::kRegistration, "RegisterNotification"});
    ask("RegisterForChangeResourceNotification");
  }

  Text ask(const std::string& name, Text::Parameters parameters = {}) {
    return Text(
        commands_.makeRequest({1, Text(name, std::move(parameters)).getUri()}, std::chrono::minutes(1)).payload);
  }
  Text hear() {
    return Text(notifications_.getMessage(std::chrono::steady_clock::now() + std::chrono::minutes(1)).payload);
  }
  // The next about that resource; those about others stay for later.
  Text hear(const std::string& id) {
    while (heard_[id].empty()) {
      const Text text = hear();
      heard_[text.getParameterValue("id")].push_back(text);
    }
    const Text text = heard_[id].front();
    heard_[id].pop_front();
    return text;
  }
  std::string status(const std::string& id) { return hear(id).getParameterValue("status"); }

  std::string root() { return ask("CreateRootResource", {{"urn", "urn://root"}}).getParameterValue("id"); }
  std::string add(const std::string& parent, const std::string& url, const std::string& state = "request") {
    return ask("AddResource",
               {{"parent", parent}, {"url", url}, {"state", state}, {"flags", url.ends_with('/') ? "4" : "0"}})
        .getParameterValue("id");
  }
  std::string subscribe(const std::string& url) { return add(root(), url); }
  std::string idOf(const std::string& url) { return ask("GetId", {{"url", url}}).getParameterValue("id"); }
  std::string info(const std::string& id, const std::string& key) {
    return ask("GetResourceInfo", {{"id", id}}).getParameterValue(key);
  }
  std::string sync(const std::string& id) {
    ask("SyncResource", {{"id", id}});
    return status(id);
  }
  Strings urlsBelow(const std::string& id) {
    Strings urls;
    std::istringstream list(info(id, "dependencies"));
    for (std::string child; std::getline(list, child, ',');) urls.push_back(info(child, "url"));
    std::ranges::sort(urls);
    return urls;
  }

  // Stores the contents as closing a file does, up to the commands, by a viewer that knows what is there.
  static void store(const std::string& id, const std::string& contents) {
    ResourceLock lock(std::stoi(id));
    lock.setWritten(kCreate, std::ssize(contents), FileDescriptor(lock.path(), O_RDONLY).version());
    ASSERT_TRUE(NewFile::write(lock.path(), contents));
    lock.release();
  }
  void write(const std::string& id, const std::string& contents) {
    store(id, contents);
    ask("SetState", {{"id", id}, {"state", "create"}});
    ask("SyncResource", {{"id", id}});
  }

 private:
  CChannelController controller_;
  CRequestResponseChannel commands_{LocalSocket::commandsPath(), controller_};
  CSharedMemoryChannel notifications_{LocalSocket::notificationPath(), controller_};
  std::map<std::string, std::deque<Text>> heard_;
};

class WithProgram : public testing::Test {
 protected:
  explicit WithProgram(const std::string& homeName = "home") : home(homeName) {}
  ~WithProgram() override {
    for (const pid_t process : processes_) kill(process, SIGTERM);
    while (!processes_.empty()) exitStatusOf(*processes_.begin());
  }

  // Starts the program for the present HOME; what it logs shows in the test's output.
  pid_t launch() {
    char path[] = MARQEL_PROGRAMS "/DedavezezazoVad";
    char* const arguments[] = {path, nullptr};
    pid_t process = 0;
    if (posix_spawn(&process, path, nullptr, nullptr, arguments, environ) != 0) throw std::runtime_error("no program");
    return *processes_.insert(process).first;
  }
  int exitStatusOf(pid_t process) {
    int status = -1;
    waitpid(process, &status, 0);
    processes_.erase(process);
    return status;
  }
  BareViewer& start() {
    program = launch();
    return viewer_.emplace();
  }
  // Its minutes last a second.
  BareViewer& startWithFastClock() {
    setenv("LD_PRELOAD", "/usr/$LIB/faketime/libfaketimeMT.so.1", 1);
    setenv("FAKETIME", "+0 x60", 1);
    const char* const options = getenv("ASAN_OPTIONS");  // whose runtime wants to be the first that is loaded
    setenv("ASAN_OPTIONS", (std::string(options ? options : "") + ":verify_asan_link_order=0").c_str(), 1);
    program = launch();
    unsetenv("LD_PRELOAD"), unsetenv("FAKETIME");
    return viewer_.emplace();
  }
  void leave() { viewer_.reset(); }
  std::string stored(const std::string& id) const { return home.storedContents(std::stoi(id)); }

  SynchronizerHome home;
  pid_t program = 0;

 private:
  std::optional<BareViewer> viewer_;
  std::set<pid_t> processes_;
};
