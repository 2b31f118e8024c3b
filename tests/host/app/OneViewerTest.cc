// The program as a person starts it, several times, with a session bus of the test's own.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <functional>
#include <map>
#include <sstream>

#include "host/core/files/Files.h"
#include "samples/Places.h"
#include "tests/host/text/TextPage.h"
#include "tests/support/DAVServer.h"
#include "tests/support/TestScreen.h"

namespace {

// Runs real viewer processes against one virtual display and one bus daemon shared by the suite,
// and tells them apart by the process that owns each window. Each test gets a fresh folder with
// four copies of a document. As the bus outlives a test, TearDown has to end its viewers, or the
// next test's documents could go to one of them.
class OneViewerTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    startVirtualDisplay();
    int address[2];
    ASSERT_EQ(pipe(address), 0);
    // The daemon inherits the pipe and gets the number of its writing end, where it prints its
    // address once it listens.
    spawn({"dbus-daemon", "--session", "--nofork", "--print-address=" + std::to_string(address[1])}, {});
    // With our copy closed the daemon holds the last writing end, so the loop below meets the end
    // of the pipe if the daemon dies, instead of waiting for good.
    close(address[1]);
    std::string text;
    for (char letter; read(address[0], &letter, 1) == 1 && letter != '\n';) text += letter;
    close(address[0]);
    // Viewers started later inherit the address from here.
    setenv("DBUS_SESSION_BUS_ADDRESS", text.c_str(), 1);
  }
  void SetUp() override {
    std::filesystem::create_directory(folder_);
    for (const char* name : {"a", "b", "c", "d"})
      std::filesystem::copy(MARQEL_SAMPLES "/welcome.pdf", folder_ + "/" + name + ".pdf");
  }
  void TearDown() override {
    for (const pid_t viewer : viewers_) {
      // SIGKILL also ends a viewer that is stopped by SIGSTOP.
      kill(viewer, SIGKILL);
      waitpid(viewer, nullptr, 0);
    }
    std::filesystem::remove_all(folder_);
  }

  using Variables = std::map<std::string, std::string>;

  // Starts a viewer in the folder of the files. An empty variable is one that is not there.
  pid_t start(std::vector<std::string> arguments, const Variables& variables = {}) {
    arguments.insert(arguments.begin(), MARQEL_PROGRAMS "/marqel-viewer");
    // The folder becomes the working directory, so tests can pass bare names such as "a.pdf". The
    // process is noted for TearDown.
    return viewers_.emplace_back(spawn(arguments, variables, folder_));
  }
  // True when the started process ends with code 0, which is how a viewer leaves after passing its
  // documents on. This waits without a limit of its own.
  bool handsOver(std::vector<std::string> arguments) {
    int status = -1;
    return waitpid(start(std::move(arguments)), &status, 0) > 0 && status == 0;
  }

  // The windows of documents by their names, each with its process.
  using Windows = std::multimap<std::string, pid_t>;
  static Windows windows() {
    // Each window gives a line such as "123 a.pdf - Marqel Viewer". The loop takes the number and
    // the first word and drops the rest, so a name with a blank would be cut short.
    std::istringstream lines(
        printedBy("for w in $(xdotool search --onlyvisible --name ' - Marqel Viewer$' 2>/dev/null); do"
                  " echo $(xdotool getwindowpid $w; xdotool getwindowname $w); done 2>/dev/null"));
    Windows found;
    pid_t process = 0;
    for (std::string name, rest; lines >> process >> name && std::getline(lines, rest);) found.emplace(name, process);
    return found;
  }
  static bool waitFor(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      usleep(50'000);
    }
    return true;
  }
  // The comparison is exact: a window too many, or two of one document, fails as surely as a
  // missing one. On failure the windows are read afresh and listed.
  static bool come(const Windows& wanted) {
    if (waitFor([&] { return windows() == wanted; })) return true;
    for (const auto& [name, process] : windows()) ADD_FAILURE() << "there is " << name << " of " << process;
    return false;
  }

  const std::string folder_ = viewer::temporaryPlatformPath();

 private:
  static pid_t spawn(std::vector<std::string> arguments, const Variables& variables, const std::string& folder = "/") {
    std::vector<char*> pointers;
    // The pointers lead into the local strings, which stay in place until the exec.
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    const pid_t process = fork();
    if (process != 0) return process;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // Done after the fork, so the environment of the test itself stays as it was.
    for (const auto& [name, value] : variables)
      value.empty() ? unsetenv(name.c_str()) : setenv(name.c_str(), value.c_str(), 1);
    // execvp looks for a bare name such as dbus-daemon in PATH and takes a name with a slash as it
    // is.
    if (chdir(folder.c_str()) == 0) execvp(pointers[0], pointers.data());
    _exit(1);
  }

  std::vector<pid_t> viewers_;
};

TEST_F(OneViewerTest, allStartsOpenWindowsOfOneViewer) {
  for (const char* name : {"a.pdf", "b.pdf", "c.pdf"}) start({name});  // at once: one of them becomes that viewer
  Windows open;
  // The last reading is kept in open, from which the process of the common viewer is taken.
  ASSERT_TRUE(waitFor([&] { return (open = windows()).size() == 3; }));
  const pid_t first = open.begin()->second;
  // a.pdf is open already, so two more names give one more window: four in all, not five.
  EXPECT_TRUE(handsOver({"d.pdf", "a.pdf"}));
  EXPECT_TRUE(come({{"a.pdf", first}, {"b.pdf", first}, {"c.pdf", first}, {"d.pdf", first}}));
}

TEST_F(OneViewerTest, aReviewAtAnAddressIsAWindowOfTheSameViewer) {
  DAVServer server;
  for (const char* name : {"plan.pdf", "figures.pdf"}) server.put(name, viewer::readWholeFile(folder_ + "/a.pdf"));
  const pid_t first = start({"--review", server.url("plan.pdf")});
  ASSERT_TRUE(come({{"plan.pdf", first}}));
  EXPECT_TRUE(handsOver({"a.pdf"}));
  EXPECT_TRUE(handsOver({"--review", server.url("figures.pdf")}));
  EXPECT_TRUE(come({{"plan.pdf", first}, {"a.pdf", first}, {"figures.pdf", first}}));
}

TEST_F(OneViewerTest, anotherHomeOrNoBusMakesAViewerOfItsOwn) {
  const pid_t first = start({"a.pdf"});
  ASSERT_TRUE(come({{"a.pdf", first}}));
  // A different HOME on the same bus, then the same HOME without a bus: each is enough to keep a
  // viewer apart.
  const pid_t stranger = start({"b.pdf"}, {{"HOME", folder_}});
  const pid_t alone = start({"c.pdf"}, {{"DBUS_SESSION_BUS_ADDRESS", ""}});
  EXPECT_TRUE(come({{"a.pdf", first}, {"b.pdf", stranger}, {"c.pdf", alone}}));
}

TEST_F(OneViewerTest, aQuestionInTheFirstKeepsNobodyWaiting) {
  for (const char* name : {"a.pdf", "b.pdf"})
    printedBy("qpdf --encrypt secret owner 256 -- --replace-input " + folder_ + "/" + name);
  const pid_t first = start({"a.pdf"});
  // The files now need a password, so this waits for the question about a.pdf. It is left
  // unanswered, which keeps the first viewer inside its dialog while the others arrive.
  ASSERT_FALSE(printedBy("xdotool search --sync --onlyvisible --name '^Marqel Viewer$'").empty());
  for (const char* name : {"b.pdf", "c.pdf", "d.pdf"}) EXPECT_TRUE(handsOver({name}));
  // a.pdf and b.pdf have no windows, as nobody gave their passwords.
  EXPECT_TRUE(come({{"c.pdf", first}, {"d.pdf", first}}));
}

TEST_F(OneViewerTest, whenTheFirstDoesNotAnswerTheNextTakesItsPlace) {
  const pid_t first = start({"a.pdf"});
  ASSERT_TRUE(come({{"a.pdf", first}}));
  // The stopped process stays alive and keeps its window, but answers no calls on the bus.
  kill(first, SIGSTOP);
  const pid_t second = start({"b.pdf"});
  EXPECT_TRUE(come({{"a.pdf", first}, {"b.pdf", second}}));
  kill(first, SIGCONT);
  // Awake again, the first does not get its place back: c.pdf goes to the second.
  EXPECT_TRUE(handsOver({"c.pdf"}));
  EXPECT_TRUE(come({{"a.pdf", first}, {"b.pdf", second}, {"c.pdf", second}}));
  kill(second, SIGKILL);
  // With the second dead, its windows are gone and the first is there to take d.pdf.
  EXPECT_TRUE(handsOver({"d.pdf"}));
  EXPECT_TRUE(come({{"a.pdf", first}, {"d.pdf", first}}));
}

}  // namespace
