/*
 * Plays a test with several viewers, one process per person. The first process directs: it starts
 * the same test program again for each person, and all of them run the same test body. Each counts
 * the steps alike, so a number means the same step everywhere. They talk through files in a shared
 * folder: the director notes whose "turn" it is, and the person notes "done".
 */
#include "tests/support/Cast.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "host/core/files/Files.h"
#include "host/script/DocumentScripts.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace fs = std::filesystem;

namespace {

constexpr const char *kStage = "MARQEL_CAST_STAGE", *kPerson = "MARQEL_CAST_PERSON", *kFirstStep = "MARQEL_CAST_STEP";
constexpr const char* kOver = "over";
constexpr useconds_t kPause = 10'000;

}  // namespace

void Cast::SetUp() {
  // The variable is set just for processes made by begin(), so its presence tells a person from
  // the director.
  if (const char* person = std::getenv(kPerson)) {
    me_ = person;
    stage_ = std::getenv(kStage);
    firstStep_ = std::atoi(std::getenv(kFirstStep));
    WindowDriver::SetUp();
    return viewer::runScriptsOfOpenedDocuments();
  }
  char folder[] = "/tmp/marqel-cast-XXXXXX";
  ASSERT_TRUE(mkdtemp(folder));
  stage_ = folder;
  fs::create_directory(commonFolder());
}

void Cast::TearDown() {
  if (!isDirector()) {
    while (!hasLeft_ && !HasFailure() && noted("turn") != kOver) settle(), usleep(kPause);
    return WindowDriver::TearDown();
  }
  // Must come before end(), since the persons wait in their own TearDown for this word.
  note("turn", kOver);
  while (!viewers_.empty()) end(viewers_.begin()->first);
  std::error_code ignored;
  fs::remove_all(stage_, ignored);
}

void Cast::note(const std::string& name, const std::string& bytes) const {
  viewer::writeWholeFile(stage_ / ("note " + name), bytes, false);
}

std::string Cast::noted(const std::string& name) const { return contentsOfFile(stage_ / ("note " + name)); }

void Cast::begin(const std::string& person) {
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  const std::string filter = std::string("--gtest_filter=") + test.test_suite_name() + "." + test.name();
  const fs::path program = fs::read_symlink("/proc/self/exe");
  fs::create_directory(stage_ / person);
  const pid_t process = fork();
  if (process == 0) {
    // Takes the viewer down with the director if that one dies before TearDown.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    setenv(kStage, stage_.c_str(), 1);
    setenv(kPerson, person.c_str(), 1);
    // A person who begins at step 3 skips steps 1 and 2, which others have already played.
    setenv(kFirstStep, std::to_string(step_).c_str(), 1);
    setenv("MARQEL_TEST_HOME", (stage_ / person).c_str(), 1);
    setenv("USER", person.c_str(), 1);
    execl(program.c_str(), program.c_str(), filter.c_str(), "--gtest_brief=1", nullptr);
    _exit(1);
  }
  viewers_[person] = process;
}

void Cast::end(const std::string& person) {
  // Taken out of the map first, so the loop in TearDown comes to an end.
  const auto node = viewers_.extract(person);
  int status = 0;
  if (!eventually([&] { return waitpid(node.mapped(), &status, WNOHANG) != 0; })) {
    kill(node.mapped(), SIGKILL);  // it hangs in a question about closing
    waitpid(node.mapped(), &status, 0);
  }
  EXPECT_EQ(status, 0) << "in the viewer of " << node.key();
}

bool Cast::awaitTurn() {
  if (hasLeft_ || HasFailure() || step_ < firstStep_) return false;
  for (std::string turn; (turn = noted("turn")) != std::to_string(step_); settle(), usleep(kPause))
    if (turn == kOver) return false;
  return true;
}

void Cast::as(const std::string& person, const std::function<void()>& step) {
  // Counted before anything can return, or the numbers would drift apart between the processes.
  const std::string number = std::to_string(++step_);
  if (!isDirector()) {
    if (person != me_ || !awaitTurn()) return;
    SCOPED_TRACE(me_ + ", step " + number);
    step();
    // After a failure nothing is noted. The person's process then ends, and the director notices
    // that below.
    if (!HasFailure()) note("done", number);
    return;
  }
  if (HasFailure()) return;
  note("turn", number);
  if (!viewers_.contains(person)) begin(person);
  // WNOWAIT only looks: the ended process stays for end() to collect with its status.
  for (; noted("done") != number; usleep(kPause))
    if (siginfo_t ended = {};
        waitid(P_PID, id_t(viewers_[person]), &ended, WEXITED | WNOHANG | WNOWAIT) != 0 || ended.si_pid)
      FAIL() << person << " has not come through step " << number;
}

void Cast::offStage(const std::function<void()>& step) {
  if (isDirector() && !HasFailure()) step();
}

void Cast::quits(const std::string& person) {
  // Runs in the person's process, which then leaves its wait in TearDown. The director meanwhile
  // waits for it to exit.
  as(person, [this] { hasLeft_ = true; });
  offStage([&] { end(person); });
}
