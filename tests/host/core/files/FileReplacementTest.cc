/*
 * Checks that replacing a file keeps what belongs to it and leaves either the old or the new
 * contents. Each test starts with a file that says "old" in a folder of its own, then counts the
 * entries of that folder to find leftovers. When run as root, some tests become another user for a
 * while, because root is not held back by file modes, and must change back before cleaning up.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "host/core/Errors.h"
#include "host/core/files/FileInPieces.h"
#include "host/core/files/FileReplacement.h"
#include "host/core/files/Files.h"

namespace {

namespace fs = std::filesystem;

constexpr uid_t kNobody = 65534;

class FileReplacement : public testing::Test {
 protected:
  FileReplacement() {
    // mkdtemp puts the real name into folder_ and gives the folder to its maker alone. The wider
    // mode lets the user that a test changes to make files there.
    if (mkdtemp(folder_.data())) chmod(folder_.c_str(), 0777);
    // File names may have 255 bytes, so only four are left.
    file_ = folder_ + "/" + std::string(251, 'n');  // a name with no room for an ending
    viewer::replaceFile(file_, "old", false);
  }
  ~FileReplacement() override { fs::remove_all(folder_); }

  static bool replace(const std::string& path) {
    return viewer::shielded([&] { viewer::replaceFile(path, "new", true); });
  }

  std::string folder_ = "/tmp/marqel-replaced-XXXXXX", file_;
};

TEST_F(FileReplacement, keepsWhatATeamNeeds) {
  const bool isRoot = geteuid() == 0;
  ASSERT_TRUE(!isRoot || chown(file_.c_str(), kNobody, kNobody) == 0);
  chmod(file_.c_str(), 0660);
  // Not every file system takes such attributes. Where this one does not, the later check expects
  // -1.
  const bool hasAttributes = setxattr(file_.c_str(), "user.team", "blue", 4, 0) == 0;
  struct stat before, after;
  stat(file_.c_str(), &before);
  fs::create_symlink(file_, folder_ + "/link");

  // Goes through the link: the file behind it gets the new contents, and the link must not be
  // replaced by a file. The two entries at the end are these two.
  ASSERT_TRUE(replace(folder_ + "/link"));
  EXPECT_EQ(viewer::readWholeFile(file_), "new");
  stat(file_.c_str(), &after);
  EXPECT_EQ(std::tie(after.st_mode, after.st_uid, after.st_gid),
            std::tie(before.st_mode, before.st_uid, before.st_gid));
  EXPECT_EQ(getxattr(file_.c_str(), "user.team", nullptr, 0), hasAttributes ? 4 : -1);
  EXPECT_EQ(std::distance(fs::directory_iterator(folder_), {}), 2);
}

TEST_F(FileReplacement, aFileInPiecesComesWholeOrNotAtAll) {
  // The first round drops its pieces when the object goes, and the second one finishes. The file
  // says "old" until finish in both.
  for (const bool isFinished : {false, true}) {
    viewer::FileInPieces file(file_);
    for (const char* piece : {"one, ", "two"}) file.write(piece);
    EXPECT_EQ(viewer::readWholeFile(file_), "old");
    if (isFinished) file.finish(false);
  }
  EXPECT_EQ(viewer::readWholeFile(file_), "one, two");
  EXPECT_EQ(std::distance(fs::directory_iterator(folder_), {}), 1);
}

TEST_F(FileReplacement, refusesWhatIsProtectedOrNoFile) {
  const std::string pipe = folder_ + "/pipe";
  mkfifo(pipe.c_str(), 0666);
  // Opening a pipe for writing can wait for a reader without end, and renaming a file over it
  // would destroy it, so it has to be recognised beforehand.
  EXPECT_FALSE(replace(pipe));
  EXPECT_TRUE(fs::is_fifo(pipe));

  chmod(file_.c_str(), 0444);
  const uid_t user = geteuid();
  ASSERT_TRUE(user != 0 || seteuid(kNobody) == 0);  // root may write everything
  EXPECT_FALSE(replace(file_));
  // New files may be made here, so the refusal before came from the mode of the file itself. A
  // rename needs only the folder and would have passed over that mode.
  EXPECT_TRUE(replace(folder_ + "/other"));
  ASSERT_EQ(seteuid(user), 0);
  EXPECT_EQ(viewer::readWholeFile(file_), "old");
}

// A shared file in a folder where only others may make files.
TEST_F(FileReplacement, whatMayBeWrittenIsWrittenInAClosedFolder) {
  if (geteuid() != 0) GTEST_SKIP() << "root alone can make files of others";
  const std::string home = folder_ + "/home";
  fs::create_directory(home);
  ASSERT_EQ(chown(home.c_str(), kNobody, kNobody), 0);
  chmod(file_.c_str(), 0666);
  const std::string usualHome = std::getenv("HOME");
  setenv("HOME", home.c_str(), 1);
  // With 0755 the user cannot make a file beside this one. With 01777 they can, but the sticky bit
  // forbids renaming it over root's file. Both times the file itself is writable, so the contents
  // have to be replaced in place.
  for (const mode_t mode : {0755, 01777}) {  // not the person's, and one where each keeps to their own
    viewer::writeWholeFile(file_, "old");
    chmod(folder_.c_str(), mode);
    const bool isOwn = mode == 0755;
    ASSERT_EQ(chown(file_.c_str(), isOwn ? kNobody : 0, 0), 0);
    ASSERT_EQ(seteuid(kNobody), 0);
    EXPECT_TRUE(replace(file_)) << viewer::lastErrorMessage();
    EXPECT_EQ(viewer::readWholeFile(file_), "new");

    const auto version = viewer::versionOfFile(file_);
    viewer::FileInPieces file(file_);
    file.write("too long");
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Set after the pieces were handed over, so that finish meets the limit. The eight bytes do
    // not fit into five, but the three of "new" do and can be put back.
    const rlimit full{5, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(viewer::shielded([&] { file.finish(true); }));
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_EQ(viewer::readWholeFile(file_), "new") << "a failure in the middle loses nothing";
    EXPECT_TRUE(!isOwn || viewer::versionOfFile(file_) == version) << "nobody has changed it";
    // Root again, as the next round changes the owner and mode.
    ASSERT_EQ(seteuid(0), 0);
  }
  setenv("HOME", usualHome.c_str(), 1);
  // Whatever was kept in the home folder during the writing must be gone, after success and
  // failure alike.
  for (const auto& entry : fs::recursive_directory_iterator(home)) EXPECT_TRUE(entry.is_directory()) << entry.path();
}

}  // namespace
