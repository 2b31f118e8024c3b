/*
 * Runs a Reviewer in a second process of the same test program and talks to it over a socket pair.
 * The constructor forks and starts the program again with a filter for the current test; there
 * serves() finds the channel in the environment and answers until it closes. Messages are lists of
 * texts: the name first, then one text for a new review, or an act's place, a time and its
 * arguments. Answers begin with a mark that tells success from an error. The two sides take turns,
 * so ask() reads its answer before the next question goes out.
 */
#include "tests/support/sync/DistantReviewer.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "host/api/CoreTool.h"
#include "host/core/Clock.h"
#include "plugin/core/HostExceptions.h"

namespace {

using Texts = DistantReviewer::Texts;

constexpr int kPatience = 150'000;  // in milliseconds: each wait of a Reviewer may take a minute
constexpr const char *kWell = "", *kRaised = "raised";
constexpr const char* kChannel = "MARQEL_REVIEWER_CHANNEL";

// Set from each question before its act runs, so the viewer's clock stands still during an act.
std::time_t clockHere;

// MSG_WAITALL gathers the full size; a shorter count means that the channel ended or failed. Empty
// texts have no bytes to wait for.
bool readAll(int channel, void* bytes, std::size_t size) {
  return size == 0 || recv(channel, bytes, size, MSG_WAITALL) == ssize_t(size);
}

// Sends the number of texts, then the length and bytes of each: {"ab"} makes 8 + 8 + 2 = 18 bytes
// where size_t has 8. Numbers go in native form, as both ends are the same program.
void write(int channel, const Texts& texts) {
  std::string message;
  const auto add = [&](std::size_t number) { message.append(reinterpret_cast<const char*>(&number), sizeof number); };
  add(texts.size());
  for (const std::string& text : texts) add(text.size()), message += text;
  for (std::size_t sent = 0; sent < message.size();) {
    // One send may take only a part of the message. MSG_NOSIGNAL turns a closed channel into an
    // error instead of a SIGPIPE that would end the test.
    const ssize_t size = send(channel, message.data() + sent, message.size() - sent, MSG_NOSIGNAL);
    if (size <= 0) return;  // the other side finds nobody to read from, and tells
    sent += std::size_t(size);
  }
}

// Nothing when the other side has ended.
std::optional<Texts> read(int channel) {
  std::size_t count = 0, size = 0;
  if (!readAll(channel, &count, sizeof count)) return std::nullopt;
  Texts texts(count);
  for (std::string& text : texts) {
    if (!readAll(channel, &size, sizeof size)) return std::nullopt;
    text.resize(size);
    if (!readAll(channel, text.data(), size)) return std::nullopt;
  }
  return texts;
}

// Where a function lies, as seen from one that is in the same program. Each process has it at another place.
std::uintptr_t placeOf(DistantReviewer::Act act) {
  return reinterpret_cast<std::uintptr_t>(act) - reinterpret_cast<std::uintptr_t>(&readAll);
}
DistantReviewer::Act actAt(std::uintptr_t place) {
  return reinterpret_cast<DistantReviewer::Act>(reinterpret_cast<std::uintptr_t>(&readAll) + place);
}

}  // namespace

DistantReviewer::DistantReviewer(const std::string& name) {
  // There is such a test only while one is running, so a DistantReviewer has to be made inside a
  // test.
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  const std::string filter = std::string("--gtest_filter=") + test.test_suite_name() + "." + test.name();
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) throw std::runtime_error("there is no channel");
  process_ = fork();
  if (process_ == 0) {
    // The pair is made close-on-exec, so that no other program inherits it; this one end has to
    // outlive execl.
    fcntl(ends[1], F_SETFD, 0);
    dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);  // GoogleTest's
    setenv(kChannel, std::to_string(ends[1]).c_str(), 1);
    execl("/proc/self/exe", "reviewer", filter.c_str(), "--gtest_brief=1", nullptr);
    // Reached only if execl failed. The channel then closes, and ask() reports a crash.
    _exit(1);
  }
  // While this process kept a copy of that end, it would never see the channel close when the
  // other ends.
  close(ends[1]);
  channel_ = ends[0];
  write(channel_, {name});
}

void DistantReviewer::begin(const std::string& source) { write(channel_, {source}); }

DistantReviewer::~DistantReviewer() {
  // Closing comes first: it ends the loop in serves(), and without that waitpid would wait
  // forever.
  close(channel_);
  waitpid(process_, nullptr, 0);
}

bool DistantReviewer::serves() {
  const char* const given = std::getenv(kChannel);
  if (!given) return false;
  const int channel = std::atoi(given);
  // With the variable gone and the channel close-on-exec again, programs started from here do not
  // take themselves for this reviewer.
  unsetenv(kChannel);
  fcntl(channel, F_SETFD, FD_CLOEXEC);
  gCoreToolHFT->provide<CoreTool::currentTime, [](HSTimeRec* time) { *time = viewer::localTime(clockHere); }>();
  const std::optional<Texts> who = read(channel);
  if (!who) return true;
  std::optional<Reviewer> person;
  while (std::optional<Texts> given = read(channel)) {
    // A single text comes from begin(); a question from ask() has at least two. An act needs the
    // person made here, so begin() must come before the first ask().
    if (given->size() == 1) {
      person.reset();
      person.emplace(who->front(), given->front());
      continue;
    }
    const Act act = actAt(std::stoull(given->at(0)));
    clockHere = std::stoll(given->at(1));
    given->erase(given->begin(), given->begin() + 2);
    Texts answer;
    try {
      const bool isWell = guarded([&] { answer = act(*person, *given); });
      // A host error becomes an exception, so that both kinds of failure take the same way back.
      if (!isWell) throw std::runtime_error("host error " + std::to_string(Core::errorCode()));
      answer.insert(answer.begin(), kWell);
    } catch (const std::exception& error) {
      answer = {kRaised, error.what()};
    }
    write(channel, answer);
  }
  return true;
}

Texts DistantReviewer::ask(Act act, const Texts& given, std::time_t now) {
  Texts question{std::to_string(placeOf(act)), std::to_string(now)};
  question.insert(question.end(), given.begin(), given.end());
  write(channel_, question);
  pollfd waiting{channel_, POLLIN, 0};
  // Zero means that the time is up. A process that has died closes the channel, which also ends
  // the wait, and read() then finds nothing.
  if (poll(&waiting, 1, kPatience) == 0) {
    // Without this the destructor would wait for a process that does not come to its end.
    kill(process_, SIGKILL);
    throw std::runtime_error("the viewer hangs");
  }
  std::optional<Texts> answer = read(channel_);
  if (!answer) throw std::runtime_error("the viewer has crashed");
  const bool isWell = answer->front() == kWell;
  answer->erase(answer->begin());
  if (!isWell) throw std::runtime_error("the viewer has raised: " + answer->front());
  return *answer;
}
