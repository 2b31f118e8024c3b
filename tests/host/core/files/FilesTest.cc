/*
 * Checks files through the host's interface and through the helpers behind it. Each test has a
 * temporary folder that is removed at its end. A path made by path has to be released, and a text
 * from the host goes through taken, which copies and frees it. Failures come in two forms: an
 * error number from calls such as openFile, or false from shielded around calls that give up in
 * the middle.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"

namespace {

class Files : public testing::Test {
 protected:
  Files() { std::filesystem::create_directory(folder_); }
  ~Files() override { std::filesystem::remove_all(folder_); }

  static HSPath path(const std::string& text) {
    return HavrSupport::createPath(nullptr, Core::atomFromText("Cstring"), text.c_str(), nullptr);
  }
  static std::string taken(char* text) {
    const std::string copy = text ? text : "(null)";
    HavrSupport::freeBlock(text);
    return copy;
  }

  const std::string folder_ = viewer::temporaryPlatformPath();
};

TEST_F(Files, haveTheirTemporaryFolderAgainWhenSomethingHasTidiedItAway) {
  // The folder is moved away as a cleaning program would remove it. It is put back at the end,
  // since what was in it is still needed.
  const std::string folder = viewer::temporaryFolder(), away = folder + ".away";
  std::filesystem::rename(folder, away);
  viewer::writeWholeFile(viewer::temporaryPlatformPath(), "text");
  struct stat status;
  ASSERT_EQ(stat(folder.c_str(), &status), 0);
  // The new folder must be as private as the old one.
  EXPECT_EQ(status.st_mode & 0777, 0700u);
  std::filesystem::remove_all(folder);
  std::filesystem::rename(away, folder);
}

TEST_F(Files, keepOldContentsUntilTheyAreCut) {
  const HSPath name = path(folder_ + "/notes.txt");
  // The rounds build on each other. Without kFileCut, "A" replaces only the first byte of "a long
  // line"; with it, nothing remains behind "short".
  const struct {
    int16_t mode;
    const char *written, *found;
  } cases[] = {{kFileWrite | kFileCreate, "a long line", "a long line"},
               {kFileWrite | kFileCreate, "A", "A long line"},
               {kFileWrite | kFileCreate | kFileCut, "short", "short"}};
  for (const auto& [mode, written, found] : cases) {
    HSFile file = nullptr;
    ASSERT_EQ(HavrSupport::openFile(nullptr, name, mode, &file), 0);
    EXPECT_EQ(HavrSupport::writeFile(written, int32_t(std::strlen(written)), file), int32_t(std::strlen(written)));
    // Read before the file is closed, so what was written must be visible already.
    EXPECT_EQ(viewer::readWholeFile(file), found);
    EXPECT_EQ(HavrSupport::closeFile(file), 0);
  }
  HavrSupport::releasePath(nullptr, name);
}

TEST_F(Files, thatCannotBeOpenedSayWhy) {
  const struct {
    // A folder and a device both exist, yet neither is a plain file, so they give another error
    // than a missing one.
    std::string name;
    int32_t error;
  } cases[] = {
      {folder_ + "/missing", kErrorFileNotFound}, {folder_, kErrorFileAccess}, {"/dev/null", kErrorFileAccess}};
  for (const auto& [name, error] : cases) {
    const HSPath wanted = path(name);
    HSFile file = nullptr;
    EXPECT_EQ(HavrSupport::openFile(nullptr, wanted, kFileRead, &file), error) << name;
    EXPECT_EQ(file, nullptr);
    HavrSupport::releasePath(nullptr, wanted);
  }
}

TEST_F(Files, mayCloseBeforeTheStreamsOverThem) {
  const HSPath name = path(folder_ + "/file");
  HSFile file = nullptr;
  ASSERT_EQ(HavrSupport::openFile(nullptr, name, kFileWrite | kFileCreate, &file), 0);
  const HSStream stream = HavrSupport::openFileWriteStream(file, 0);
  // The three bytes wait in the stream. When the file has gone before them, closing the stream has
  // to report the loss and not touch the closed file.
  HavrSupport::writeStream("abc", 1, 3, stream);
  HavrSupport::closeFile(file);
  EXPECT_FALSE(viewer::shielded([&] { HavrSupport::closeStream(stream); })) << "the bytes are lost";
  HavrSupport::releasePath(nullptr, name);
}

TEST_F(Files, replacedAsAWholeKeepTheirModeAndTheirLinks) {
  const std::string real = folder_ + "/real", link = folder_ + "/link";
  viewer::writeWholeFile(real, "old");
  chmod(real.c_str(), 0640);
  // The link is relative, so it must be resolved from its own folder and not from the current one.
  std::filesystem::create_symlink("real", link);
  viewer::writeWholeFile(link, "new");
  EXPECT_TRUE(std::filesystem::is_symlink(link));
  EXPECT_EQ(viewer::readWholeFile(real), "new");
  EXPECT_EQ(int(std::filesystem::status(real).permissions()), 0640);
  // A failed write must leave nothing either; the folder still has just the file and its link.
  EXPECT_FALSE(viewer::shielded([&] { viewer::writeWholeFile(folder_ + "/missing/file", "x"); }));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_), {}), 2) << "something was left beside";
}

TEST_F(Files, takeNoMoreRoomInMemoryThanTheyAreLong) {
  const std::string file = folder_ + "/large", bytes(3'000'000, 'x');
  viewer::writeWholeFile(file, bytes);
  const std::string read = viewer::readWholeFile(file);
  EXPECT_EQ(read, bytes);
  // Growing the string by doubling could leave far more room than this; 10,000 bytes are allowed
  // on top of three million.
  EXPECT_LT(read.capacity(), bytes.size() + 10'000);
}

TEST_F(Files, haveOneSpellingForTheirURL) {
  // Steps such as "." and "b/.." are resolved first, then the UTF-8 bytes are escaped: ö becomes
  // %C3%B6. A %, # or ? in a name must be escaped, as it has a meaning in a URL; brackets and +
  // stay.
  const struct {
    const char *path, *url;
  } cases[] = {{"/tmp/./a//b/../plan 1.pdf", "file:///tmp/a/plan%201.pdf"},
               {"/tmp/Größe#100%?.pdf", "file:///tmp/Gr%C3%B6%C3%9Fe%23100%25%3F.pdf"},
               {"/tmp/a(b)+c.pdf", "file:///tmp/a(b)+c.pdf"}};
  for (const auto& [text, url] : cases) {
    const HSPath named = path(text);
    EXPECT_EQ(taken(HavrSupport::pathURL(nullptr, named)), url);
    HavrSupport::releasePath(nullptr, named);
  }
}

TEST_F(Files, areNamedRelativeToAFolder) {
  const HSPath base = path("/home/ann");
  // "/home/anna" begins with the letters of "/home/ann" but is not inside it, so whole names have
  // to be compared. The folder itself has no relative name and keeps its full one.
  const struct {
    const char *path, *text;
  } cases[] = {{"/home/ann/a/b.pdf", "a/b.pdf"}, {"/home/anna/b.pdf", "/home/anna/b.pdf"}, {"/home/ann", "/home/ann"}};
  for (const auto& [text, relative] : cases) {
    const HSPath named = path(text);
    EXPECT_EQ(taken(HavrSupport::devicePathText(nullptr, named, base)), relative);
    HavrSupport::releasePath(nullptr, named);
  }
  // A child must be one plain name; these are empty, lead elsewhere or have several parts.
  for (const char* child : {"", ".", "..", "a/b", "/etc"})
    EXPECT_EQ(HavrSupport::createPath(nullptr, Core::atomFromText("FolderPathName"), base, child), nullptr) << child;
  HavrSupport::releasePath(nullptr, base);
}

TEST_F(Files, withTemporaryNamesAreNobodyElses) {
  const HSPath temporary = HavrSupport::temporaryPath(nullptr, nullptr);
  HSFile file = nullptr;
  // The host creates the file here, and its mode must leave out group and others from the start.
  ASSERT_EQ(HavrSupport::openFile(nullptr, temporary, kFileRead | kFileWrite | kFileCreate, &file), 0);
  HavrSupport::closeFile(file);
  const std::string name = viewer::platformPath(nullptr, temporary);
  EXPECT_EQ(int(std::filesystem::status(name).permissions()), 0600);
  EXPECT_EQ(int(std::filesystem::status(viewer::temporaryFolder()).permissions()), 0700);
  EXPECT_EQ(HavrSupport::removeFile(nullptr, temporary), 0);
  HavrSupport::releasePath(nullptr, temporary);
}

TEST_F(Files, thatAreTemporaryGoWithTheProcessHoweverItEnds) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a program of its own, not a copy of this one
  // The programs started below inherit this, so their temporary folders lie inside folder_, where
  // leftovers can be counted. Each runs this test again from the top as far as its own statement.
  setenv("TMPDIR", folder_.c_str(), 1);
  setenv("MARQEL_TEST_HOME", getenv("HOME"), 1);
  const std::string outside = folder_ + "/outside";
  std::filesystem::create_directory(outside);
  viewer::writeWholeFile(outside + "/mine", "kept");
  // Leaves what is awkward to clear: a folder, a read-only file in it, and a link to a folder
  // outside, which must be removed without being followed.
  const auto work = [&] {
    const std::string inner = viewer::temporaryPlatformPath("dir");
    std::filesystem::create_directory(inner);
    viewer::writeWholeFile(inner + "/read-only", "x");
    std::filesystem::permissions(inner + "/read-only", std::filesystem::perms::owner_read);
    std::filesystem::create_directory_symlink(outside, inner + "/link");
  };
  // Nothing can be done on SIGKILL itself, so this comes first and the later programs find its
  // remains.
  EXPECT_EXIT((work(), raise(SIGKILL)), testing::KilledBySignal(SIGKILL), "");  // the next one clears up
  EXPECT_EXIT((work(), std::exit(0)), testing::ExitedWithCode(0), "");
  // The program clears up and must still end by the signal, not with an exit code.
  EXPECT_EXIT((work(), raise(SIGTERM)), testing::KilledBySignal(SIGTERM), "");
  unsetenv("TMPDIR");
  unsetenv("MARQEL_TEST_HOME");
  // Only "outside" is left.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_), {}), 1);
  EXPECT_EQ(viewer::readWholeFile(outside + "/mine"), "kept");
}

TEST_F(Files, ofTheUserLieInTheUsersFolder) {
  // Only the first name stays inside. "a/../../x" begins harmlessly and climbs out further on, so
  // looking at the start of a name is not enough.
  for (const char* name : {"Tracker/main.css", "../x", "/etc/passwd", "a/../../x", ".."}) {
    HSFileSystem fileSystem = nullptr;
    HSPath found = nullptr;
    const int32_t error = HavrView::specialFile(kUserFolders, kCabinetFolder, name, true, &fileSystem, &found);
    EXPECT_EQ(error, name[0] == 'T' ? 0 : kErrorBadParameter) << name;
    EXPECT_EQ(found != nullptr, error == 0) << name;
    HavrSupport::releasePath(fileSystem, found);
  }
}

TEST_F(Files, areFoundInTheirFolderInOrder) {
  const HSPath deep = path(folder_ + "/x/y");
  // The parent x is missing, and only true makes parents too.
  EXPECT_EQ(HavrSupport::createFolder(nullptr, deep, false), kErrorFileNotFound);
  EXPECT_EQ(HavrSupport::createFolder(nullptr, deep, true), 0);
  EXPECT_EQ(HavrSupport::createFolder(nullptr, deep, true), 0) << "it is there already";
  viewer::writeWholeFile(folder_ + "/b", "12345");
  viewer::writeWholeFile(folder_ + "/a", "");

  const HSPath folder = path(folder_);
  HSItemProperties properties;
  HSPath item = nullptr;
  std::string found;
  const HSFolderIterator iterator = HavrSupport::openFolder(nullptr, folder, &properties, &item);
  // openFolder gives the first item and nextFolderItem the others, until the item is null. Each
  // item belongs to the caller and is released before the next one takes its place.
  while (item) {
    found += viewer::fileName(nullptr, item) + (properties.kind == kItemFolder ? "/ " : " ");
    if (properties.kind == kItemFile) found += std::to_string(properties.length) + " ";
    HavrSupport::releasePath(nullptr, item);
    HavrSupport::nextFolderItem(iterator, &properties, &item);
  }
  HavrSupport::closeFolder(iterator);
  // Sorted by name, although b was written before a; y is inside x and is not listed.
  EXPECT_EQ(found, "a 0 b 5 x/ ");

  const HSPath missing = path(folder_ + "/missing");
  EXPECT_FALSE(viewer::shielded([&] { HavrSupport::openFolder(nullptr, missing, &properties, &item); }));
  for (HSPath used : {deep, folder, missing}) HavrSupport::releasePath(nullptr, used);
}

// A file system of a plug-in that knows one file, and says -1 at its end.
struct OneFile {
  // The callbacks are plain functions without captures, so their state has to be static.
  static inline int position = 0, closed = 0;
  static HSFileSystemRec record() {
    HSFileSystemRec record;
    record.getFileSysName = [] { return Core::atomFromText("OneFile"); };
    record.open = [](HSPath path, int16_t, HSClientFile* file) {
      *file = path;
      position = 0;
      return 0;
    };
    record.close = [](HSClientFile) {
      ++closed;
      return 0;
    };
    // Gives one byte at a time, whatever was asked for, so the host has to go on reading. After
    // the third it returns -1 with no error set, which must count as the end.
    record.read = [](void* buffer, int32_t, int32_t, HSClientFile, int32_t* error) {
      *error = 0;
      if (position == 3) return -1;
      *static_cast<char*>(buffer) = "abc"[position++];
      return 1;
    };
    return record;
  }
};

TEST_F(Files, ofPluginsWorkUntilTheirFileSystemGoes) {
  HSFileSystemRec record = OneFile::record();
  HavrSupport::registerFileSystem(nullptr, &record);
  const HSFileSystem system = HavrSupport::fileSystemOfName(Core::atomFromText("OneFile"));
  // The host uses the record itself and no copy, so it must outlive its registration.
  ASSERT_EQ(system, &record);
  // Paths mean something only to their file system; the host would crash if it looked behind this
  // one.
  const HSPath number = reinterpret_cast<HSPath>(intptr_t(-1));
  HSFile file = nullptr, forgotten = nullptr;
  ASSERT_EQ(HavrSupport::openFile(system, number, kFileRead, &file), 0);
  EXPECT_EQ(viewer::readWholeFile(file), "abc");
  EXPECT_EQ(HavrSupport::closeFile(file), 0);
  ASSERT_EQ(HavrSupport::openFile(system, number, kFileRead, &forgotten), 0);
  HavrSupport::unregisterFileSystem(nullptr, &record);
  // With its functions cleared, a late call into the plug-in could not go unnoticed.
  record = {};

  char byte;
  EXPECT_EQ(HavrSupport::readFile(&byte, 1, forgotten), -1);
  HavrSupport::closeFile(forgotten);
  // Only the first file was closed by the plug-in. The forgotten one was closed after the file
  // system had gone, so the host let go of it alone.
  EXPECT_EQ(OneFile::closed, 1);
  EXPECT_FALSE(viewer::shielded([&] { HavrSupport::openFile(system, number, kFileRead, &file); }));
}

}  // namespace
