/*
 * Drives the viewer's window to attach files to a page and to save, open or undo them, then checks
 * the screen, the disk or the saved PDF. Tests of existing attachments build them with openWith or
 * openWithFile, while tests of the tool start from a page without one and click at (300, 700).
 * Answers to file dialogs are queued with answerNextFileDialog, which has to come before the click
 * that brings the dialog up. Opening in another program is observed through a symbolic link that a
 * registered program leaves behind.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "host/core/files/Files.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WithPageText.h"

namespace {

namespace fs = std::filesystem;

class CHVAttachTest : public WithPageText {
 protected:
  // One page with one attachment at (300, 700).
  void openWithFile(const std::string& name, const std::string& contents) {
    // The name goes unescaped into a PDF string, so it must hold no backslash or unbalanced
    // parenthesis. 7 0 R has to be the number that the stream added in openWith gets after the
    // objects of a single page.
    openWith("/FS << /F (" + name + ") /EF << /F 7 0 R >> >>", contents);
  }
  void openWith(const std::string& entries, const std::string& contents = "") {
    PdfText text = pagesOfText({{{}, {"/Subtype /FileAttachment /Rect [290 685 310 715] " + entries}}});
    text.addStream("", contents);
    open(text);
  }

  // Makes a program the desktop's for plain text. It leaves the path that it gets in the file that is answered.
  static std::string registerProgram() {
    const fs::path data = g_get_user_data_dir(), told = viewer::temporaryPlatformPath();
    fs::create_directories(data / "applications");
    fs::create_directories(g_get_user_config_dir());
    // ln -s turns the answered path into a link to the file that the viewer hands over, so
    // read_symlink gives that file's exact path. ln fails if something already stands there.
    viewer::writeWholeFile(data / "applications/shows-text.desktop",
                           "[Desktop Entry]\nType=Application\nName=Shows text\nMimeType=text/plain;\nExec=ln -s %f " +
                               told.string() + "\n");
    // The desktop entry only offers the program; this makes it the default for text/plain.
    viewer::writeWholeFile(fs::path(g_get_user_config_dir()) / "mimeapps.list",
                           "[Default Applications]\ntext/plain=shows-text.desktop\n");
    return told;
  }
};

TEST_F(CHVAttachTest, aFileComesBackAsItWentIn) {
  std::string bytes;
  // As 7 is odd, any 256 bytes in a row from a multiple of 256 hold every value once, zero and
  // line ends included. i / 256 shifts the next run by one, so byte 0 is 0 and byte 256 is 1, and
  // a swapped or repeated block would show.
  for (int i = 0; i < 100000; ++i) bytes += char(i * 7 + i / 256);
  const std::string source = viewer::temporaryFolder() + "/Zoë's data.bin", target = viewer::temporaryPlatformPath();
  viewer::writeWholeFile(source, bytes);
  open(pagesOfText({{{}, {}, "/Rotate 90 /CropBox [250 300 500 760]"}}));
  press("j");
  viewer::answerNextFileDialog({source});
  click(at(300, 700));
  click(at("Close", window("File Attachment Properties")));
  EXPECT_EQ(activeToolType(), "Hand");

  reopen();
  QPDFObjectHandle attachment = saved(0, "/FileAttachment").at(0);
  EXPECT_EQ(attachment.getKey("/Contents").getUTF8Value(), "Zoë's data.bin");
  EXPECT_EQ(attachment.getKey("/Subj").getUTF8Value(), "File Attachment");
  // Five pixels right and eight down from the click must still hit the icon, although the page is
  // turned and cropped.
  rightClick(at(300, 700).movedBy(5, 8));
  viewer::answerNextFileDialog({target});
  choose({"Save Embedded File to Disk..."});
  EXPECT_EQ(viewer::readWholeFile(target), bytes);
}

TEST_F(CHVAttachTest, givingUpOrFailingLeavesNothing) {
  open(pagesOfText({{}}));
  useTool("FileAttachment");
  mouseDown(at(300, 700));
  // Escape comes while the button is down, so the release that follows must not bring up the
  // dialog.
  press("Escape");
  mouseUp();
  EXPECT_FALSE(showsWindow("Add Attachment"));

  useTool("FileAttachment");
  // An empty list stands for a cancelled dialog. The tool is not chosen again for the next click,
  // so cancelling has to leave it active.
  viewer::answerNextFileDialog({});
  click(at(300, 700));
  viewer::answerNextFileDialog({"/no/such/file"});
  click(at(300, 700));
  click("OK");
  EXPECT_FALSE(isModified());
  EXPECT_TRUE(saved(0).empty());
}

TEST_F(CHVAttachTest, aFileWithoutItsCommentDoesNotStayInTheDocument) {
  const std::string source = viewer::temporaryPlatformPath("txt");
  viewer::writeWholeFile(source, "A secret.");
  // Saves first and then searches the raw bytes, so a file left behind counts even if no comment
  // refers to it.
  const auto holdsFile = [this] {
    savedFile();
    return viewer::readWholeFile(path).find("/EmbeddedFile") != std::string::npos;
  };
  open(pagesOfText({{}}));
  auto model = gCPDAnnotFactory->removeImplFactory(FileAttachment_K);  // so that no comment can be made
  useTool("FileAttachment");
  viewer::answerNextFileDialog({source});
  click(at(300, 700));
  // The factory is shared by the whole program, so the model has to go back before the next click
  // and for later tests.
  gCPDAnnotFactory->addImplFactory(FileAttachment_K, std::move(model));
  EXPECT_FALSE(holdsFile());

  viewer::answerNextFileDialog({source});
  click(at(300, 700));
  click(at("Close", window("File Attachment Properties")));
  // One undo has to take the comment and its file together, and one redo has to bring both back.
  choose({"Edit", "Undo*"});
  EXPECT_FALSE(holdsFile());
  choose({"Edit", "Redo*"});
  EXPECT_TRUE(holdsFile());
}

TEST_F(CHVAttachTest, listsShowTheIconOfTheFilesType) {
  CHVAnnotAnnotHandler* const handler = CHVAnnotAnnotHandler::fromSubtype(FileAttachment_K);
  const auto icon = [&] { return handler->getIconFromAnnot(annotation(0, 0), CHVAnnotHandler::kLargeIcon); };
  openWith("");
  const HVIconBundle general = icon();
  openWithFile("a.png", "");
  const HVIconBundle ofPictures = icon();
  openWithFile("b.txt", "");
  // A set of four means that the three icons differ from one another and that none is the empty
  // bundle. Both files are empty, so only their names can tell the types apart.
  EXPECT_EQ((std::set{general, ofPictures, icon(), HVIconBundle()}).size(), 4u);
}

TEST_F(CHVAttachTest, aHarmlessFileOpensFromAReadOnlyCopyAfterAQuestion) {
  const std::string told = registerProgram();
  openWithFile("notes/plan.txt", "Plain words.\n");
  doubleClick(at(300, 700));
  EXPECT_TRUE(showsPart("\"plan.txt\" (plain text"));
  click("Open");
  // The program runs on its own, so its link may come late. Without the link read_symlink would
  // throw, hence the assertion.
  ASSERT_TRUE(waitFor([&] { return fs::is_symlink(told); }));
  const fs::path copy = fs::read_symlink(told);
  EXPECT_EQ(copy.filename(), "plan.txt");
  EXPECT_EQ(viewer::readWholeFile(copy.string()), "Plain words.\n");
  EXPECT_EQ(fs::status(copy).permissions(), fs::perms::owner_read);
  EXPECT_EQ(fs::status(copy.parent_path()).permissions(), fs::perms::owner_all);
}

TEST_F(CHVAttachTest, aPdfOpensInTheViewer) {
  openWithFile("inner.pdf", pagesOfText({{}}).file(1));
  doubleClick(at(300, 700));
  click("Cancel");
  EXPECT_EQ(HavrView::documentCount(), 1);
  doubleClick(at(300, 700));
  click("Open");
  EXPECT_TRUE(showsWindow("inner.pdf - Marqel Viewer"));
  press("ctrl+6");
  // The document came from a temporary copy, so saving must ask for a place and propose the
  // working directory, not the folder of that copy.
  press("ctrl+s");
  // The copy goes when the viewer ends.
  GtkWidget* const dialog = window("Save As");
  EXPECT_TRUE(shows("inner.pdf", dialog));
  gchar* const folder = gtk_file_chooser_get_current_folder(GTK_FILE_CHOOSER(dialog));
  EXPECT_EQ(fs::path(folder), fs::current_path());
  g_free(folder);
}

TEST_F(CHVAttachTest, aScriptIsOnlyOfferedForSavingUnderItsBareName) {
  openWithFile("../../run.sh", "#!/bin/sh\n");
  doubleClick(at(300, 700));
  EXPECT_TRUE(showsPart("can only be saved"));
  EXPECT_FALSE(shows("Open"));
  click("Save...");
  EXPECT_TRUE(shows("run.sh", window("Save Attached File")));
}

TEST_F(CHVAttachTest, aCommentWithoutAFileSaysSo) {
  // An external path, a dictionary without /EF and an /EF entry that is a number instead of a
  // stream all count as no usable file. /etc/passwd exists on the usual system, so an error
  // message shows that the path was not simply read from the disk.
  const std::pair<const char*, const char*> cases[] = {
      {"", "There is no file associated"},
      {"/FS (/etc/passwd)", "There is no file associated"},
      {"/FS << /F (/etc/passwd) >>", "could not be read"},
      {"/FS << /F (a.txt) /EF << /F 5 >> >>", "could not be read"},
  };
  for (const auto& [entries, message] : cases)
    for (const char* command : {"Open File", "Save Embedded File to Disk..."}) {
      openWith(entries);
      rightClick(at(300, 700));
      choose({command});
      EXPECT_TRUE(showsPart(message)) << entries;
      click("OK");
    }
}

}  // namespace
