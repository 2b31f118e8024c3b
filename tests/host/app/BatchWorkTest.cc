// The viewer as a program without a window, and other programs as judges of its files.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <filesystem>

#include "host/core/files/Files.h"
#include "samples/Places.h"
#include "tests/fixtures/PdfText.h"

namespace {

using viewer::readWholeFile;
using viewer::writeWholeFile;

// Gives a test its own folder, in which its commands run. Commands can therefore use bare file
// names, while the C++ side goes through path().
class BatchWork : public testing::Test {
 protected:
  BatchWork() { std::filesystem::create_directory(folder_); }
  ~BatchWork() override { std::filesystem::remove_all(folder_); }

  std::string path(const std::string& name) const { return folder_ + "/" + name; }

  // Answers what the command prints, and its exit code behind that unless it is 0. `viewer` is the viewer.
  std::string run(const std::string& command) const {
    // The braces let 2>&1 gather the error output of the whole command, and the exit code is that
    // of its last part. A command must not end in ";", since one is added here.
    const std::string line =
        "cd " + folder_ + " && viewer() { " MARQEL_PROGRAMS "/marqel-viewer \"$@\"; } && { " + command + "; } 2>&1";
    FILE* output = popen(line.c_str(), "r");
    std::string text;
    // The int keeps a byte 0xFF apart from EOF. Reading to the end before pclose() keeps the
    // command from blocking on a full pipe.
    for (int byte; (byte = std::fgetc(output)) != EOF;) text += char(byte);
    const int status = pclose(output);
    return status == 0 ? text : text + "exit " + std::to_string(WEXITSTATUS(status));
  }
  std::string script(const std::string& source, const std::string& arguments) const {
    writeWholeFile(path("script.js"), source, false);
    return run("viewer --script script.js " + arguments);
  }

  // Objects count from 1 in the order of add(), as the references between these three show, so
  // what a test adds next is object 4.
  static PdfText onePage(const std::string& catalogEntries = "", const std::string& pageEntries = "") {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R " + catalogEntries + " >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
    text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Resources << >> " + pageEntries + " >>");
    return text;
  }

  // plain.pdf becomes signed.pdf.
  void sign() const {
    // The keys are made once and serve later calls in the same test. The certificate signs itself
    // (-x), and -z takes its seed from plain.pdf, so that nobody is asked to type.
    ASSERT_EQ(run("[ -d keys ] || { mkdir keys && certutil -N -d keys --empty-password && "
                  "certutil -S -d keys -n ann -s CN=Ann -x -t CT,C,C -z plain.pdf >/dev/null 2>&1; }"),
              "");
    // With the old file gone, a failed signing cannot pass for a good one in a loop. The output is
    // not looked at, as isValid() judges the result.
    run("rm -f signed.pdf; pdfsig -nssdir keys -add-signature -nick ann plain.pdf signed.pdf");
    ASSERT_TRUE(isValid("signed.pdf"));
  }
  bool isValid(const std::string& file) const {
    return run("pdfsig -nssdir keys " + file).find("Signature is Valid") != std::string::npos;
  }

 private:
  const std::string folder_ = viewer::temporaryPlatformPath();
};

// The parentheses are there because a PDF string has to escape them. The script ends without a
// semicolon, so one has to stand before whatever is appended.
constexpr const char* kAddComment =
    "this.addAnnot({type: 'Square', page: 0, rect: [9, 9, 99, 99], contents: 'Check (this)'})";
constexpr const char* kListComments = "console.println(this.getAnnots().map(function (a) { return a.contents }))";

TEST_F(BatchWork, aScriptsDialogIsAnErrorAndStartUpScriptsDoNotRun) {
  writeWholeFile(path("plain.pdf"), onePage().file(1), false);
  // This script would print 1 if it ran. The expected text is the error code 14 and the message
  // alone, so it did not.
  run("mkdir -p ~/.config/marqel-viewer/scripts && echo 'console.println(1)' > ~/.config/marqel-viewer/scripts/a.js");
  EXPECT_EQ(script("try { app.execDialog({description: {}}) } catch (e) { console.println(e.errorCode + e.message) }",
                   "plain.pdf"),
            "14execDialog: there is no window in which it could show\n");
}

TEST_F(BatchWork, whatIsSavedIntoTheSampleOutlivesTheNextBuild) {
  const std::string open = "export XDG_DATA_HOME=$PWD/data; viewer --sample welcome.pdf ";
  writeWholeFile(path("welcome.pdf"), onePage().file(1), false);
  writeWholeFile(path("add.js"), kAddComment, false);
  writeWholeFile(path("list.js"), kListComments, false);
  // cp succeeds only if opening the sample has already made the folder data/marqel.
  EXPECT_EQ(run(open + "--script add.js --save new.pdf && cp new.pdf data/marqel/welcome.pdf"), "");
  // Plays the next build: welcome.pdf is without the comment again, so "Check (this)" below can
  // come only from the copy under data.
  writeWholeFile(path("welcome.pdf"), onePage().file(1), false);
  EXPECT_EQ(run(open + "--script list.js"), "Check (this)\n");
  // The data folder would have to lie below a plain file, which cannot be. The viewer is to warn,
  // and still to open the sample and run the script.
  const std::string inNoHome =
      run("touch file; export XDG_DATA_HOME=$PWD/file; viewer --sample new.pdf --script list.js");
  EXPECT_NE(inNoHome.find("goes with the next build."), std::string::npos) << inNoHome;
  EXPECT_TRUE(inNoHome.ends_with("Check (this)\n")) << inNoHome;
}

TEST_F(BatchWork, scriptsRunOneAfterTheOtherFromFilesAndPipes) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  writeWholeFile(path("one.js"), "var seen = 1", false);
  // The second script comes through a pipe and adds 1 to the variable of the first, so 2 proves
  // both the order and the shared globals.
  EXPECT_EQ(run("echo 'console.println(seen + 1)' | viewer --script one.js --script /dev/stdin a.pdf"), "2\n");
}

TEST_F(BatchWork, whatWasNotDoneIsTold) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  writeWholeFile(path("add.js"), kAddComment, false);
  writeWholeFile(path("read.js"), "this.getAnnots()", false);
  // A lone byte E9 before a line end is no UTF-8, and it stands on the second line, which the
  // message has to name.
  writeWholeFile(path("latin.js"), "// one\n// caf\xE9\n", false);
  writeWholeFile(path("kind.js"), "this.addAnnot({type: 'Sqare'})", false);
  writeWholeFile(path("window.js"), "new Report().open('Window')", false);
  // Options, and the output behind "marqel-viewer: ". Where no "exit 1" follows, the run warns but
  // succeeds, as with changes that are not saved.
  const std::pair<const char*, const char*> cases[] = {
      {"--save b.pdf --save c.pdf a.pdf", "one --save at a time, please\nexit 1"},
      {"--save '' a.pdf", "--save needs a value\nexit 1"},
      {"--script missing.js a.pdf", "missing.js: The file does not exist.\nexit 1"},
      {"--script . a.pdf", ".: This is a folder.\nexit 1"},
      {"--script latin.js a.pdf", "latin.js: Line 2 is not UTF-8.\nexit 1"},
      {"--save b.pdf .", ".: This is a folder, and no file.\nexit 1"},
      {"--save b.pdf /dev/null", "/dev/null: This is a pipe or a device, and no file.\nexit 1"},
      {"--save missing/b.pdf a.pdf", "missing/b.pdf: The folder does not exist.\nexit 1"},
      {"--script kind.js a.pdf --save b.pdf",
       "kind.js:1: Error: addAnnot: no comment of the type \"Sqare\" could be made\nexit 1"},
      {"--script window.js a.pdf", "window.js:1: Error: open: there is no window in which it could show\nexit 1"},
      {"--script add.js a.pdf", "a.pdf: Nothing was kept of the changes: --save OUT.pdf does that.\n"},
      {"--command DeleteAll --script add.js a.pdf",
       "a.pdf: Nothing was kept of the changes: --save OUT.pdf does that.\n"},
  };
  for (const auto& [options, expected] : cases)
    EXPECT_EQ(run(std::string("viewer ") + options), std::string("marqel-viewer: ") + expected) << options;
  // No warning is due when a script merely reads, nor when the changed page went into a picture.
  EXPECT_EQ(run("viewer --script read.js a.pdf && viewer --script add.js --picture a.png a.pdf"), "");
  // Several refused runs above name b.pdf as their target, and none may have written it.
  EXPECT_FALSE(std::filesystem::exists(path("b.pdf")));
}

TEST_F(BatchWork, anIdentityHoldsForItsRun) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  EXPECT_EQ(script("viewer.email = 'a@example.org'; console.println(viewer.email)", "a.pdf"), "a@example.org\n");
  // A second run must not know the address. Within an array, undefined, null and an empty text all
  // print as an empty line, so the test does not depend on which it is.
  EXPECT_EQ(script("console.println([viewer.email])", "a.pdf"), "\n");
  EXPECT_EQ(script("viewer.name = 'Zoe'; console.println(this.addAnnot({}).author)", "a.pdf --save b.pdf"), "Zoe\n");
}

TEST_F(BatchWork, signaturesStayValid) {
  PdfText twice = onePage();
  // This is object 4, which the trailer names as /Info below. Its repeated key has to survive
  // signing and saving without harm to the signature.
  twice.add("<< /Title (One) /Title (Two) >>");
  const struct {
    const char* name;
    const char* protection;
  } cases[] = {{"a key that stands twice", nullptr},
               {"RC4, 40 bits", "40"},
               {"RC4, 128 bits", "128 --use-aes=n"},
               {"RC4 by a crypt filter", "128 --use-aes=n --force-V4"},
               {"AES, 128 bits", "128 --use-aes=y --cleartext-metadata"},
               {"AES, 256 bits", "256"}};
  for (const auto& [name, protection] : cases) {
    SCOPED_TRACE(name);
    writeWholeFile(path("plain.pdf"), twice.file(1, "/Info 4 0 R"), false);
    if (protection)
      run(std::string("qpdf --allow-weak-crypto --replace-input plain.pdf --encrypt '' own ") + protection + " --");
    // An ASSERT inside sign() leaves only sign(), so this wrapper is what ends the test.
    ASSERT_NO_FATAL_FAILURE(sign());
    EXPECT_EQ(script(kAddComment, "signed.pdf --save out.pdf"), "");
    EXPECT_TRUE(isValid("out.pdf"));
    // The signature covers bytes of the signed file, so the comment has to be appended behind
    // them, with nothing before it changed.
    EXPECT_TRUE(readWholeFile(path("out.pdf")).starts_with(readWholeFile(path("signed.pdf"))));
    EXPECT_EQ(script(kListComments, "out.pdf"), "Check (this)\n");
    // The comment's text is readable in the file exactly when there is no encryption, so appended
    // objects must be encrypted like the rest.
    EXPECT_EQ(readWholeFile(path("out.pdf")).find("Check") == std::string::npos, protection != nullptr);
    // Another reader finds text and appearance, too.
    EXPECT_EQ(run("mutool show out.pdf pages/1/Annots/2/Contents"), "(Check \\(this\\))\n");
    EXPECT_NE(run("mutool show -b out.pdf pages/1/Annots/2/AP/N").find(" re"), std::string::npos);
  }
}

TEST_F(BatchWork, aReviewLeavesTheSignatureValid) {
  writeWholeFile(path("plain.pdf"), onePage().file(1), false);
  ASSERT_NO_FATAL_FAILURE(sign());
  const std::string review =
      "viewer.name = 'Bob'; viewer.email = 'bob@example.org';"
      "Collab.registerReview({doc: this, initiator: 'ann@example.org', ui: false});";
  // One run writes two files, sent.pdf from within the script and out.pdf by the option, and both
  // have to keep the signature and carry the comment.
  EXPECT_EQ(script(review + kAddComment + "; viewer.saveCopy(this, '" + path("sent.pdf") + "', {scripts: {}})",
                   "signed.pdf --save out.pdf"),
            "");
  for (const char* file : {"out.pdf", "sent.pdf"}) {
    EXPECT_TRUE(isValid(file)) << file;
    EXPECT_EQ(script(kListComments, file), "Check (this)\n") << file;
  }
}

TEST_F(BatchWork, aSaveThatWouldBreakASignatureIsRefused) {
  writeWholeFile(path("plain.pdf"), onePage().file(1), false);
  ASSERT_NO_FATAL_FAILURE(sign());
  // Readers start from the last startxref. This one points to byte 7, inside the file's header,
  // where no cross-reference table is, so nothing can be appended that builds on it.
  const std::string damaged = readWholeFile(path("signed.pdf")) + "startxref\n7\n%%EOF\n";
  writeWholeFile(path("signed.pdf"), damaged, false);
  EXPECT_EQ(script(kAddComment, "signed.pdf --save signed.pdf"),
            "marqel-viewer: signed.pdf: The file would have to be written anew, and that would break its signatures.\n"
            "exit 1");
  // Source and target are the same file here, so a refusal must come before the first byte is
  // written.
  EXPECT_EQ(readWholeFile(path("signed.pdf")), damaged);
}

TEST_F(BatchWork, aCertificationDecidesAboutComments) {
  // In DocMDP, level 3 is the one that permits comments. Without /P the level is 2, which permits
  // filling in forms and signing, so the empty case expects a refusal.
  for (const auto& [level, isAllowed] : {std::pair("/P 1", false), {"/P 2", false}, {"", false}, {"/P 3", true}}) {
    const std::string rule = std::string("<< /TransformMethod /DocMDP /TransformParams << ") + level + " >> >>";
    // Written anew for each level, so that a comment of an earlier round cannot be found.
    writeWholeFile(path("a.pdf"), onePage("/Perms << /DocMDP << /Reference [" + rule + "] >> >>").file(1), false);
    script(kAddComment, "a.pdf --save a.pdf");
    EXPECT_EQ(readWholeFile(path("a.pdf")).find("/Square") != std::string::npos, isAllowed) << level;
  }
}

TEST_F(BatchWork, underAnotherNameNothingOfADeletedCommentIsLeft) {
  // The objects added below are 4 to 7. Object 4 is no longer in /Annots, but the structure tree
  // and the /IRT of object 5 still lead to it, so following references alone would carry it into
  // the copy.
  PdfText text = onePage("/StructTreeRoot << /K << /Type /OBJR /Obj 4 0 R >> >>", "/Annots [5 0 R 6 0 R 7 0 R]");
  text.add("<< /Subtype /Text /Rect [0 0 9 9] /P 3 0 R /Contents (Secret of former days) >>");
  text.add("<< /Subtype /Text /Rect [0 0 9 9] /P 3 0 R /Contents (Answer) /IRT 4 0 R >>");
  text.add("<< /Subtype /Text /Rect [0 0 9 9] /P 3 0 R /Contents (Secret of today) /NM (today) >>");
  text.add("<< /Subtype /Text /Rect [0 0 9 9] /P 3 0 R /Contents (Follows) /IRT 5 0 R >>");
  writeWholeFile(path("a.pdf"), text.file(1), false);
  EXPECT_EQ(script("this.getAnnot(0, 'today').destroy()", "a.pdf --save a.pdf"), "");
  // Under the same name the change is appended, and the old bytes with both secrets remain. The
  // next save, to b.pdf, has to leave them out.
  EXPECT_TRUE(readWholeFile(path("a.pdf")).starts_with(text.file(1)));
  EXPECT_EQ(run("viewer a.pdf --save b.pdf"), "");
  EXPECT_EQ(readWholeFile(path("b.pdf")).find("Secret"), std::string::npos);
  // With "today" gone, "Follows" is the second annotation, and its /IRT must still lead to
  // "Answer" in the new file.
  EXPECT_EQ(run("mutool show b.pdf pages/1/Annots/2/IRT/Contents"), "(Answer)\n");
}

TEST_F(BatchWork, aSaveWithRedactionMarksSaysThatTheyRemoveNothing) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  EXPECT_EQ(script("this.addAnnot({type: 'Redact', page: 0, rect: [9, 9, 99, 99]})", "a.pdf --save b.pdf"),
            "marqel-viewer: b.pdf: Its redaction marks are not applied: what they cover is still in the file.\n");
  // Once the mark is destroyed there is nothing to warn of. That also shows that the mark itself
  // had been saved in b.pdf.
  EXPECT_EQ(script("this.getAnnots()[0].destroy()", "b.pdf --save c.pdf"), "");
}

TEST_F(BatchWork, textsAndValuesComeBackAsTheyWent) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  // As single bytes these beginnings are FE FF, FF FE and EF BB BF, the byte order marks of UTF-16
  // and UTF-8. Written that way, the texts would be read back in the wrong encoding.
  EXPECT_EQ(script("var doc = this, c = ['RGB', 1, 0, 0]; ['þÿabcd', 'ÿþabcd', 'ï»¿abcd'].forEach(function (text) {"
                   "  doc.addAnnot({type: 'Square', contents: text, author: text, strokeColor: c, fillColor: c}) })",
                   "a.pdf --save b.pdf"),
            "");
  // Sorted, so that the order of getAnnots() does not matter. The inner array joins with commas
  // too, which gives "RGB,1,0,0".
  EXPECT_EQ(script("this.getAnnots().map(function (a) { return [a.contents, a.author, a.fillColor].join() })"
                   ".sort().forEach(function (line) { console.println(line) })",
                   "b.pdf"),
            "ï»¿abcd,ï»¿abcd,RGB,1,0,0\nþÿabcd,þÿabcd,RGB,1,0,0\nÿþabcd,ÿþabcd,RGB,1,0,0\n");
}

TEST_F(BatchWork, aLimitOnTheSizeOfFilesIsAnError) {
  PdfText text = onePage("", "/Contents 4 0 R");
  text.addStream("", std::string(100'000, ' '));
  writeWholeFile(path("a.pdf"), text.file(1), false);
  // The limit counts blocks of 512 or 1024 bytes, depending on the shell: 25,600 or 51,200 bytes,
  // both less than the stream of 100,000. The signal for passing it would end a program by
  // default, yet a message is expected.
  EXPECT_EQ(run("ulimit -f 50; viewer a.pdf --save a.pdf"),
            "marqel-viewer: a.pdf: There is not enough room on the disk.\nexit 1");
  // No half-written file may stay beside the document, which itself is unchanged.
  EXPECT_EQ(run("ls -A"), "a.pdf\n");
  EXPECT_EQ(readWholeFile(path("a.pdf")), text.file(1));
}

TEST_F(BatchWork, pagesThatOthersDrawAreDrawn) {
  std::string forms;
  // Thirty names for one form, object 5, of which the contents use /F7.
  for (int i = 0; i < 30; ++i) forms += "/F" + std::to_string(i) + " 5 0 R ";
  const struct {
    const char* name;
    // Each case puts something hard to read before "/F7 Do". The image has 4 pixels of 8 bits, so
    // its data are the 4 bytes "/#z(", which must not be taken for a name or an open string.
    std::string contents;
  } cases[] = {{"an address in a text", "BT (http://example.org/page#top) Tj ET /F7 Do"},
               {"an inline image", "q BI /W 4 /H 1 /BPC 8 /CS /G ID /#z( EI Q /F7 Do"},
               {"a knockout group under a soft mask", "/Knockout Do /F7 Do"}};
  for (const auto& [name, contents] : cases) {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
    text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 20 20] /Contents 4 0 R /Resources << /XObject << " + forms +
             "/Knockout 6 0 R >> /ExtGState << /Masked << /SMask << /S /Luminosity /G 7 0 R >> >> >> >> >>");
    text.addStream("", contents);
    const std::string form = "/Subtype /Form /BBox [0 0 20 20] /Resources << >> ", square = "1 0 0 rg 5 5 10 10 re f";
    text.addStream(form, square);
    // This form has no /Resources of its own, so /Masked has to be found in those of the page.
    text.addStream("/Subtype /Form /BBox [0 0 20 20] /Group << /S /Transparency /I true /K true >>",
                   "/Masked gs " + square);
    // White all over gives the mask full luminosity, so it hides nothing.
    text.addStream(form + "/Group << /S /Transparency /CS /DeviceGray >>", "1 g 0 0 20 20 re f");
    writeWholeFile(path("a.pdf"), text.file(1), false);
    ASSERT_EQ(run("viewer a.pdf --picture a.png && mutool draw -q -r 36 -o a.ppm a.png 2>/dev/null"), "") << name;
    const std::string picture = readWholeFile(path("a.ppm"));
    // Two red pixels side by side. The length 6 is needed because the text contains zero bytes.
    EXPECT_NE(picture.find(std::string("\xFF\0\0\xFF\0\0", 6)), std::string::npos) << name;
    // The last pixel is a corner outside the square, which spans 5 to 15 of 20, and has to stay
    // white.
    EXPECT_TRUE(picture.ends_with("\xFF\xFF\xFF")) << name;
  }
}

TEST_F(BatchWork, aPictureIsOfTheTypeThatItsNameTells) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  // The ending counts without regard to case. The first bytes of the files, checked below, show
  // that the format follows it.
  EXPECT_EQ(run("viewer a.pdf --picture a.JPG && viewer a.pdf --picture a.png"), "");
  EXPECT_TRUE(readWholeFile(path("a.JPG")).starts_with("\xFF\xD8\xFF"));
  EXPECT_TRUE(readWholeFile(path("a.png")).starts_with("\x89PNG"));
  EXPECT_EQ(run("viewer a.pdf --picture a.gif"), "marqel-viewer: --picture writes .png and .jpg files\nexit 1");
}

TEST_F(BatchWork, aPictureIsTheSameWhereTheAddressSpaceIsLimited) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  // The limit is in KiB, so about 4 GB, and holds from the second picture on. cmp is silent for
  // equal files, so a warning from either run would fail the test too.
  EXPECT_EQ(run("viewer a.pdf --picture a.png; ulimit -v 4000000; viewer a.pdf --picture b.png; cmp a.png b.png"), "");
}

TEST_F(BatchWork, withoutAnyFontNothingBegins) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  // A fontconfig configuration that names no folder, so that no installed font is found.
  writeWholeFile(path("none.conf"), "<fontconfig/>", false);
  EXPECT_EQ(run("export FONTCONFIG_FILE=$PWD/none.conf; viewer a.pdf --save b.pdf"),
            "There is no font for any text. Install one, such as the package fonts-dejavu-core.\nexit 1");
}

// In a window the person is asked.
TEST_F(BatchWork, aCommentWithoutItsPageKeepsNoOtherOut) {
  writeWholeFile(path("a.pdf"), onePage().file(1), false);
  const std::string note = "<< /Type /Annot /Subtype /Text /Rect [9 9 29 29] /Contents ";
  writeWholeFile(path("notes.fdf"),
                 "%FDF-1.2\n1 0 obj\n<< /FDF << /F (a.pdf) /Annots [" + note + "(here) /Page 0 >> " + note +
                     "(lost) /Page 7 >>] >> >>\nendobj\ntrailer\n<< /Root 1 0 R >>\n%%EOF\n",
                 false);
  EXPECT_EQ(run("viewer notes.fdf --save b.pdf"),
            "marqel-viewer: One comment lies on a page that this document does not have.\n");
  EXPECT_EQ(script(kListComments, "b.pdf"), "here\n");
}

}  // namespace
