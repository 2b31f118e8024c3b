/*
 * Checks cabinets that several programs keep in the same file. Notation turns short texts into
 * cabinets and back, so that merging can be tested as a table without files. The other tests open
 * a StoredCabinet on a path of their own; two on the same path stand for two programs, each with
 * its own contents until it writes or refreshes. Damage, a full disk and a stuck lock holder are
 * then brought about with real files, limits and processes.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/resource.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/cabinets/CabinetChanges.h"
#include "host/core/cabinets/StoredCabinets.h"
#include "host/core/files/FileLock.h"
#include "host/core/files/Files.h"
#include "tests/support/SideBySide.h"

namespace {

using namespace viewer;

// "a=1 b=(c=2)": numbers, and cabinets in brackets. "[x y]" is a list of texts.
class Notation {
 public:
  static OwnedCabinet read(std::string_view text) { return Notation(text).cabinet(); }
  // Writes entries in their order. A list is a cabinet of texts with numbers for keys, so it comes
  // out in round brackets with its keys left out: "l=[x y]" is written as "l=(x y)". Values other
  // than cabinets, texts and 32-bit integers make std::get throw.
  static std::string write(const HSCabinetRec& cabinet) {
    std::string text;
    for (const auto& [key, value] : cabinet.entries()) {
      if (!text.empty()) text += ' ';
      if (const auto* inner = std::get_if<OwnedCabinet>(&value))
        text += key + "=(" + write(**inner) + ")";
      else if (const auto* words = std::get_if<OwnedText>(&value))
        text += utf8Of(words->get());
      else
        text += key + "=" + std::to_string(std::get<int32_t>(value));
    }
    return text;
  }

 private:
  explicit Notation(std::string_view text) : rest_(text) {}

  // Skips spaces and shows the next character without taking it. The end of the text counts as a
  // closing bracket, so the outermost cabinet ends like an inner one.
  char next() {
    while (rest_.starts_with(' ')) rest_.remove_prefix(1);
    return rest_.empty() ? ')' : rest_.front();
  }
  std::string word() {
    // The last word has no delimiter behind it; the search then gives npos, which is cut down to
    // what is left.
    const size_t end = std::min(rest_.find_first_of("= )]"), rest_.size());
    const std::string found(rest_.substr(0, end));
    rest_.remove_prefix(end);
    return found;
  }
  // Reads entries up to the closing bracket and leaves that bracket for the caller. For "b=(c=2)"
  // the word is b, the sign is dropped, and the call for the inner part stops at the bracket,
  // which is removed after it returns.
  OwnedCabinet cabinet() {
    OwnedCabinet result = newCabinet();
    while (next() != ')') {
      const std::string key = word();
      rest_.remove_prefix(1);
      if (next() == '(') {
        rest_.remove_prefix(1);
        result->put(key.c_str(), cabinet());
        rest_.remove_prefix(1);
      } else if (next() == '[') {
        OwnedCabinet list = newCabinet();
        // Words get no key, so the cabinet numbers them from 0.
        for (rest_.remove_prefix(1); next() != ']';) list->put(nullptr, OwnedText(newText(word())));
        rest_.remove_prefix(1);
        result->put(key.c_str(), std::move(list));
      } else {
        result->put(key.c_str(), std::stoi(word()));
      }
    }
    return result;
  }

  std::string_view rest_;
};

TEST(CabinetChanges, ofBothSidesComeTogether) {
  // base is what both sides started from, so a difference from it shows who changed what. Lists
  // are merged by their words, not their numbers: one side drops x, the other adds t, and y and t
  // remain. A colour is taken whole: merged number by number, the last case would give 9 9 0,
  // which neither side chose.
  const struct {
    const char *base, *mine, *theirs, *result;
  } cases[] = {
      {"a=1", "a=1 b=2", "a=1 c=3", "a=1 b=2 c=3"},
      {"a=1 b=1 c=1", "a=2 b=1 c=1", "a=1 b=2 c=1", "a=2 b=2 c=1"},
      {"a=1 b=1 c=1", "b=1 c=1", "a=1 c=1", "c=1"},
      {"a=1", "a=2", "a=3", "a=2"},  // the later one
      {"a=1", "a=2", "", "a=2"},     // what somebody still changes is not gone
      {"a=1", "", "a=2", ""},
      {"r=(a=1 b=1)", "r=(a=2 b=1)", "r=(a=1 b=2 c=3)", "r=(a=2 b=2 c=3)"},
      {"", "r=(a=1)", "r=(b=2)", "r=(a=1 b=2)"},
      {"l=[x y]", "l=[x y m]", "l=[x y t]", "l=(x y m t)"},
      {"l=[x y]", "l=[y]", "l=[x y t]", "l=(y t)"},
      {"l=[x y]", "l=[x y m]", "l=[y]", "l=(y m)"},
      {"l=[x y]", "l=[x y]", "l=[y x]", "l=(y x)"},
      {"", "l=[x]", "l=[x t]", "l=(x t)"},
      {"c=(0=0 1=0 2=9)", "c=(0=9 1=0 2=0)", "c=(0=0 1=9 2=0)", "c=(0=9 1=0 2=0)"},  // a colour is no mixture
  };
  for (const auto& [base, mine, theirs, result] : cases) {
    const OwnedCabinet own = Notation::read(mine);
    takeChanges(*own, *Notation::read(base), *Notation::read(theirs));
    EXPECT_EQ(Notation::write(*own), result) << base << " | " << mine << " | " << theirs;
  }
}

class StoredCabinets : public testing::Test {
 protected:
  // Each test gets a folder that does not exist yet, so the first write has to make it.
  static std::string newPath() {
    static int count = 0;
    return std::string(std::getenv("HOME")) + "/stored " + std::to_string(++count) + "/table";
  }
  const std::string path_ = newPath();
};

TEST_F(StoredCabinets, loseNothingWhenEightWriteAtOnce) {
  constexpr int kProcesses = 8, kChanges = 40;
  StoredCabinet known(path_);
  known.contents().put("removed", 1);
  known.contents().put("kept", 1);
  known.write();
  sideBySide(kProcesses, [&](int number) {
    // All eight remove the entry, and none may bring it back from an older copy of its own.
    known.contents().remove("removed");
    for (int change = 0; change < kChanges; ++change) {
      known.contents().put((std::to_string(number) + "-" + std::to_string(change)).c_str(), change);
      known.write();
      // A change to this entry need not alter the size of the file, so the size alone would not
      // reveal it.
      known.contents().put("shared", number);  // each change has the same length
      known.write();
    }
    return true;
  });
  known.refresh();
  // 8 times 40 entries with their own keys, and "kept" and "shared": 322.
  EXPECT_EQ(known.contents().size(), size_t(kProcesses * kChanges + 2));
  EXPECT_FALSE(known.contents().find("removed"));
}

TEST_F(StoredCabinets, keepWhatSomebodyHoldsWhereItIs) {
  StoredCabinet ours(path_);
  for (const char* key : {"stays", "goes"}) ours.contents().put(key, Notation::read("a=1"));
  ours.write();
  // These addresses are held across the refresh, as a caller would do. The merge therefore has to
  // change the cabinet in place.
  const HSCabinet stays = ours.contents().cabinet("stays"), goes = ours.contents().cabinet("goes");
  int object = 0;
  // A pointer exists in memory only. The file does not have it, and that must not be read as a
  // removal, or the count would rise.
  stays->put("object", PointerValue("int", &object, [](void* object) { ++*static_cast<int*>(object); }));

  StoredCabinet theirs(path_);
  theirs.contents().cabinet("stays")->put("b", 2);
  theirs.contents().remove("goes");
  theirs.write();
  ours.refresh();
  EXPECT_EQ(ours.contents().cabinet("stays"), stays);
  EXPECT_EQ(stays->valueOr("b", 0), 2);
  EXPECT_EQ(object, 0);
  EXPECT_FALSE(ours.contents().find("goes"));
  EXPECT_EQ(goes->valueOr("a", 0), 1);
  // A cabinet removed by the other side lives on until it is taken from here, so goes can still be
  // read. From now on its life ends with this owner.
  const OwnedCabinet removed = ours.takeRemoved();
  EXPECT_EQ(removed->cabinet("0"), goes);

  // The pointer is no change that a file could show, so the file must stay as it is, down to its
  // version.
  const auto before = versionOfFile(path_);
  ours.write();
  EXPECT_EQ(versionOfFile(path_), before) << "nothing was changed here";
}

TEST_F(StoredCabinets, outliveTheirFileAndItsFolder) {
  StoredCabinet stored(path_);
  stored.contents().put("a", 1);
  stored.write();
  // A missing file does not mean that the other side removed "a"; the next write makes the folder
  // again and writes everything.
  std::filesystem::remove_all(std::filesystem::path(path_).parent_path());
  stored.contents().put("b", 2);
  stored.write();
  EXPECT_EQ(Notation::write(StoredCabinet(path_).contents()), "a=1 b=2");
}

TEST_F(StoredCabinets, whatWasThereBeforeComesBackForADamagedFileButNotForOneThatAPersonRemoved) {
  for (const int run : {1, 2}) {  // each begins with the contents that it keeps
    StoredCabinet stored(path_);
    stored.contents().put("run", run);
    stored.write();
  }
  writeWholeFile(path_, "no cabinet");
  {
    StoredCabinet stored(path_);
    EXPECT_EQ(Notation::write(stored.contents()), "run=1");
    stored.contents().put("new", 1);
    const rlimit before = [] {
      rlimit limit;
      getrlimit(RLIMIT_FSIZE, &limit);
      return limit;
    }();
    // Only the soft limit is lowered, to one byte, so that it can be raised again. The write then
    // fails as on a full disk, and the damaged file must remain as it was.
    const rlimit full{1, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(shielded([&] { stored.write(); }));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(readWholeFile(path_), "no cabinet");
  }
  std::filesystem::remove(path_);
  // A missing file counts as removed on purpose, so the kept contents do not return.
  EXPECT_EQ(Notation::write(StoredCabinet(path_).contents()), "");
}

TEST_F(StoredCabinets, waitNeitherForTheDeadNorForEver) {
  using Clock = std::chrono::steady_clock;
  StoredCabinet stored(path_);
  constexpr double kLongestWait = 2.9;
  int run = 0;
  // Writes a new number each time and checks that it reached the file, so giving up on the lock
  // must not mean giving up the write.
  const auto timeToWrite = [&] {
    const Clock::time_point start = Clock::now();
    stored.contents().put("run", ++run);
    stored.write();
    EXPECT_EQ(StoredCabinet(path_).contents().valueOr("run", 0), run);
    return std::chrono::duration<double>(Clock::now() - start).count();
  };
  // Makes the folder, so that the lock file can be created in it.
  timeToWrite();
  const std::string lockPath = path_.substr(0, path_.rfind('/')) + "/.lock";
  int isLocked[2];
  ASSERT_EQ(pipe(isLocked), 0);
  const pid_t holder = fork();
  if (holder == 0) {
    const FileLock lock(lockPath);
    write(isLocked[1], "1", 1);
    for (;;) pause();
  }
  char signal;
  // Waits for the byte that the child sends once it has the lock; without it the first timing
  // could begin too early.
  ASSERT_EQ(read(isLocked[0], &signal, 1), 1);
  // A stopped process keeps its lock and cannot let go of it, unlike a dead one.
  kill(holder, SIGSTOP);
  EXPECT_GT(timeToWrite(), kLongestWait);
  EXPECT_LT(timeToWrite(), kLongestWait) << "it does not wait for the same one again";
  kill(holder, SIGKILL);
  // Once the holder has been waited for, its files are closed and its lock is gone with them.
  waitpid(holder, nullptr, 0);
  EXPECT_LT(timeToWrite(), kLongestWait);
}

}  // namespace
