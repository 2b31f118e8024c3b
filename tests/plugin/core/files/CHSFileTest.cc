/*
 * Exercises path building, document recognition, line reading and name checks, largely on real
 * files in a scratch folder. The fixture makes a fresh folder for each test and removes it
 * afterwards; file() fills it through CHSFile::replaceContents and contentsOf() reads a file back.
 * Failing operations run inside guarded(), which turns a raise into false and leaves the code in
 * Core::errorCode().
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/files/miFileName.h"

namespace {

// A folder of the test's own.
class CHSFileTest : public testing::Test {
 protected:
  CHSFileTest() {
    char name[] = "/tmp/CHSFileTest.XXXXXX";
    // mkdtemp writes the final name over the X's, so it needs a writable array and not a literal.
    folderName_ = mkdtemp(name);
    folder_ = CHSPathName::fromPlatformPath(folderName_);
  }
  ~CHSFileTest() override { std::filesystem::remove_all(folderName_); }

  CHSPathName file(std::string_view name, std::string_view contents) const {
    CHSPathName path = folder_;
    path.appendFile(name);
    CHSFile::replaceContents(path, contents);
    return path;
  }
  std::string contentsOf(const CHSPathName& path) const { return CHSFile(path, kFileRead).readBytes(1 << 16); }
  // Cuts off the random folder name so that expectations can be fixed text. A path outside the
  // folder comes back whole, which makes the comparison fail visibly.
  std::string relative(const CHSPathName& path) const {
    const std::string name = path.platformPath();
    return name.starts_with(folderName_) ? name.substr(folderName_.size()) : name;
  }

  std::string folderName_;
  CHSPathName folder_;
};

}  // namespace

TEST_F(CHSFileTest, PathsNameChildrenAndSiblings) {
  CHSPathName path = folder_;
  path.appendFolder("Bl\xC3\xA4tter");
  EXPECT_TRUE(path.createFolder(false));
  EXPECT_TRUE(path.isExistingFolder());

  CHSPathName file = path;
  file.appendFile("a.b", "pdf");
  EXPECT_EQ(relative(file), "/Bl\xC3\xA4tter/a.b.pdf");
  EXPECT_EQ(file.getBaseName(), "a.b");
  EXPECT_EQ(file.getExtension(), "pdf");
  EXPECT_EQ(file.getFilename(), "a.b.pdf");
  EXPECT_EQ(file.getParent(), path);
  EXPECT_FALSE(file.isExistingFile());

  // An empty argument keeps that part: here the base name stays and the extension changes, and in
  // the next call it is the other way round.
  file.replaceParts("", "fdf");
  EXPECT_EQ(relative(file), "/Bl\xC3\xA4tter/a.b.fdf");
  file.replaceParts("new", "");
  EXPECT_EQ(relative(file), "/Bl\xC3\xA4tter/new.fdf");
  // A folder has no file name to keep, so a star takes its place.
  path.replaceParts("", "pdf");
  EXPECT_EQ(relative(path), "/Bl\xC3\xA4tter/*.pdf");

  CHSPathName dots = folder_, text = folder_;
  // The plain string overload adds its own dot before the extension, giving two, while the CHSText
  // overload accepts an extension that already has one.
  dots.appendFile("name", ".pdf");
  text.appendFile(CHSText("name"), ".pdf");
  EXPECT_EQ(relative(dots), "/name..pdf");
  EXPECT_EQ(relative(text), "/name.pdf");
}

TEST_F(CHSFileTest, NamesFromOutsideCannotLeaveTheFolder) {
  for (const char* name : {"..", ".", "a/b", "../x", "/etc"}) {
    CHSPathName file = folder_, folder = folder_;
    file.appendFile(name);
    folder.appendFolder(name);
    // A refused name leaves the path empty, so neither object may convert to true.
    EXPECT_FALSE(file || folder) << name;
  }
}

TEST_F(CHSFileTest, ComparesPaths) {
  const CHSPathName a = file("a", ""), b = file("b", "");
  EXPECT_EQ(a, CHSPathName::fromDIPath(a.diPath()));
  EXPECT_FALSE(a == b);
  EXPECT_FALSE(a == CHSPathName());
  EXPECT_EQ(CHSPathName(), CHSPathName());
}

TEST_F(CHSFileTest, RecognisesDocuments) {
  using Document = CHSPathName::Document;
  // With false the name alone decides, in either case of letters; with true the contents must also
  // show a header. Junk before the header is allowed, but a bare "%PDF-" is not enough.
  EXPECT_TRUE(file("X.PDF", "no").isPDF(false));
  EXPECT_FALSE(file("X.PDF", "no").isPDF(true));
  EXPECT_TRUE(file("x.pdf", "junk %PDF-1.4").isPDF(true));
  EXPECT_FALSE(file("x.pdf", "%PDF-").isPDF(true));
  EXPECT_FALSE(file("x.pdf", "%PDF-1.4").isPDF(false, Document::fdf));
  EXPECT_TRUE(file("x.fdf", "%FDF-1.2").isPDF(true, Document::pdfOrFDF));
  EXPECT_FALSE(file("x.txt", "%PDF-1.4").isPDF(true));

  const CHSPathName temporary = GetTempPathNameForPDForFDF('f');
  EXPECT_EQ(temporary.getExtension(), "fdf");
  // The call hands out a name and creates no file.
  EXPECT_FALSE(temporary.isExistingFile());
}

TEST_F(CHSFileTest, ReadsAndWritesLines) {
  const CHSPathName path = file("lines", "old and much longer than the new lines");
  // The old contents are longer, so leftovers would show if the file were not cut. A line that
  // brings its own line end still gets a single \n.
  CHSFile::writeStringVector(path, {"a\r\n", "b"}, false);
  EXPECT_EQ(contentsOf(path), "a\nb\n");
  CHSFile::writeStringVector(path, {"c"}, true);
  // The file ends in \n, and the nothing after it counts as a last, empty line.
  EXPECT_EQ(CHSFile::readStringVector(path), (std::vector<std::string>{"a", "b", "c", ""}));

  CHSFile file(this->file("ends", "ab\r\ncd\n\nef"), kFileRead);
  std::string line;
  // The result is the position of the next line, or -1 at the end of the file. The text lies at ab
  // 0, \r\n 2, cd 4, \n\n 6 and ef 8, so the second call skips the empty line and returns 8.
  EXPECT_EQ(file.readString(line, 0), 4);
  EXPECT_EQ(file.readString(line, 4), 8);  // with the empty line
  EXPECT_EQ(line, "cd");
  EXPECT_EQ(file.readString(line, 8), -1);
  EXPECT_EQ(line, "ef");
  // Here \r alone ends a line, so the position is 3, between \r and \n. The next call starts on
  // that \n, passes over it and still finds cd.
  EXPECT_EQ(HSFileGetLine(file.get(), line, 0), 3);
  EXPECT_EQ(HSFileGetLine(file.get(), line, 3), 7);
  EXPECT_EQ(line, "cd");
  EXPECT_EQ(HSFileGetLine(file.get(), line, 10), -1);
  EXPECT_EQ(HSFileGetLine(file.get(), line, -1), -1);
}

// Reviewers write their comments into a folder that others read.
TEST_F(CHSFileTest, NewContentsAreForAllWhoMayReadTheFolder) {
  // A file made by a plain stream has the permissions that the umask gives, which is the measure
  // for replaceContents.
  std::ofstream(folderName_ + "/by hand");
  EXPECT_EQ(std::filesystem::status(file("comments.fdf", "1").platformPath()).permissions(),
            std::filesystem::status(folderName_ + "/by hand").permissions());

  // Writing through the link must change the file it points to; replacing the link itself would
  // leave "1" in comments.fdf.
  std::filesystem::create_symlink("comments.fdf", folderName_ + "/link");
  file("link", "2");
  EXPECT_EQ(contentsOf(CHSPathName::fromPlatformPath(folderName_ + "/comments.fdf")), "2");
}

TEST_F(CHSFileTest, FailuresReachTheCaller) {
  EXPECT_FALSE(guarded([&] { CHSFile(CHSPathName::fromPlatformPath(folderName_ + "/missing"), kFileRead); }));
  // The lower 16 bits are masked out, so the test does not fix the exact reason for the failure.
  EXPECT_EQ(Core::errorCode() & ~0xFFFF, 0x400A0000);

  CHSFile file(this->file("short", "abc"), kFileRead);
  // The file has three bytes, so position 4 lies past its end.
  EXPECT_FALSE(guarded([&] { file.setPos(4); }));
  EXPECT_EQ(Core::errorCode(), 0x400A0009);
  EXPECT_FALSE(guarded(
      [&] { CHSFile::writeStringVector(CHSPathName::fromPlatformPath(folderName_ + "/missing/x"), {"a"}, false); }));
}

TEST_F(CHSFileTest, FindsTaggedText) {
  // Blanks inside the tags of the file are ignored when matching, but those of the found text are
  // kept. The byte FF would look like the end of the file if it were compared as a signed char.
  const std::string path = file("tags", "x < k ey > va<lue\xFF < /key> rest").platformPath();
  const auto find = [&path](std::size_t size) {
    std::FILE* stream = std::fopen(path.c_str(), "r");
    const std::optional<std::string> found = miFfind(stream, "<key>", "</key>", size);
    std::fclose(stream);
    return found;
  };
  EXPECT_EQ(find(100), " va<lue\xFF ");
  // A size of 4 yields three characters, as for a buffer that needs room for a closing zero.
  EXPECT_EQ(find(4), " va");
}

TEST(miFileName, DerivesAndChecksNames) {
  EXPECT_EQ(miFNDerive("dir/file.txt", {.extension = "pdf"}), "dir/file.pdf");
  EXPECT_EQ(miFNDerive("file.txt", {.name = "x"}), "x.txt");
  // The dot belongs to the folder, so the file has no extension to carry over.
  EXPECT_EQ(miFNDerive("a.b/file", {.directory = "/c"}), "/c/file");

  // Eight letters before the dot are the limit: LONGNAME has eight, LONGERNAME ten.
  EXPECT_TRUE(miIsValidDOSDIPath("LONGNAME.TXT"));
  EXPECT_FALSE(miIsValidDOSDIPath("/NAME.TXT"));
  EXPECT_FALSE(miIsValidDOSDIPath("LONGERNAME.TXT"));
  EXPECT_FALSE(miIsValidDOSDIPath("A B"));
  EXPECT_TRUE(miIsValidDOSPath("C:/DIR/NAME.TXT"));
  EXPECT_TRUE(miIsValidDOSPath(""));
}
