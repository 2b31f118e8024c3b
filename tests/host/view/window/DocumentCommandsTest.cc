/*
 * Drives whole windows with keys, typed names and the close button of the frame, and checks which
 * documents, windows and files result. The file dialogs are real ones here, so the tests wait
 * until a text or a file appears before they go on.
 */
#include <gtest/gtest.h>

#include "host/core/files/Files.h"
#include "host/view/window/DocumentCommands.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Typing.h"
#include "tests/support/WindowDriver.h"

namespace {

using DocumentCommandsTest = WindowDriver;

std::string fileToOpen;

}  // namespace

TEST_F(DocumentCommandsTest, anEmptyWindowIsAboutNoDocumentAndClosesAlone) {
  for (const bool usesKeyboard : {false, true}) {
    open({{"/Subtype /Square /Rect [100 600 200 700]"}});
    EXPECT_EQ(viewer::activeDocument(), document);
    viewer::openEmptyWindow();
    settle();
    EXPECT_EQ(viewer::activeDocument(), HVDoc());
    // Both ways must close just the empty window; the document in the other one stays and is the
    // active one again.
    usesKeyboard ? press("ctrl+w") : closeFromFrame(window("Marqel Viewer"));
    EXPECT_EQ(viewer::countWindows(), 1u);
    EXPECT_EQ(viewer::activeDocument(), document);
    viewer::closeShown(document);
  }
}

TEST_F(DocumentCommandsTest, anEmptyWindowDoesNotFillTheScreen) {
  open({{}});
  press("F11");
  EXPECT_FALSE(shows("File"));
  press("ctrl+w");
  EXPECT_TRUE(shows("File"));
}

// Or it would vanish with the viewer a moment later.
TEST_F(DocumentCommandsTest, whatOpensWhileTheViewerIsAskedToQuitWaitsForTheAnswer) {
  open({{}});
  fileToOpen = path + "-2.pdf";
  viewer::writeWholeFile(fileToOpen, viewer::readWholeFile(path));
  // Static, as is fileToOpen outside, because the registered callback can capture nothing.
  static size_t openMeanwhile = 0;
  static bool isAsked = false;
  HavrView::registerCanClose(
      [](HVDoc, int32_t, bool* closes, void*) {
        // The first call opens the file and refuses to close. Later calls give no verdict, so the
        // callback can stay registered.
        if (std::exchange(isAsked, true)) return false;
        viewer::openFiles({fileToOpen});
        openMeanwhile = viewer::shownDocuments().size();
        *closes = false;
        return true;
      },
      nullptr);
  run(&viewer::quitViewer);
  // 1 is the old document alone: the second was put off until quitting had been refused, and then
  // opened.
  EXPECT_EQ(openMeanwhile, 1u);
  EXPECT_EQ(viewer::shownDocuments().size(), 2u);
}

TEST_F(DocumentCommandsTest, whatOneTypesOnceAFileHasItsNameIsNoPartOfIt) {
  open({{}});
  const std::string folder = viewer::temporaryFolder() + "/typing-on/";
  std::filesystem::create_directories(folder);
  viewer::writeWholeFile(folder + "draft1.pdf", "another");
  press("ctrl+shift+s");
  // The line break confirms the name draft; the rest comes too late and must not change it.
  type(folder + "draft\n1 and Figure 4");
  EXPECT_TRUE(waitFor([&] { return std::filesystem::exists(folder + "draft.pdf"); }));
  viewer::gTimeToSee = 60 * G_USEC_PER_SEC;
  press("ctrl+shift+s");
  window("Save As");
  type(folder + "draft1\n and Figure 4");
  ASSERT_TRUE(waitFor([&] { return shows("Replace the file \"draft1.pdf\"?"); }));
  // Typed on into the question: the line break must not confirm the replacing, which the unchanged
  // contents below show.
  type(" and Figure 5\n");
  press("Escape");
  EXPECT_EQ(viewer::readWholeFile(folder + "draft1.pdf"), "another");
  type("/nowhere/x\n");
  ASSERT_TRUE(waitFor([&] { return shows("The folder contents could not be displayed"); }));
  press("Return");
  press("ctrl+a");
  type(folder + "draft2\n");
  EXPECT_TRUE(waitFor([&] { return std::filesystem::exists(folder + "draft2.pdf"); })) << "the name can be changed";
  std::filesystem::remove_all(folder);
}

// Which throws away what it has put there.
TEST_F(DocumentCommandsTest, saveAsProposesNoFolderOfAMailProgram) {
  open({{}});
  const std::string folder = std::string(getenv("HOME")) + "/.cache/evolution/tmp/evolution-1";
  std::filesystem::create_directories(folder);
  std::filesystem::copy_file(path, folder + "/Plan.pdf");
  viewer::openFiles({folder + "/Plan.pdf"});
  press("ctrl+shift+s");
  // GTK hands this string over to the caller, so it has to be freed here.
  gchar* const proposed = gtk_file_chooser_get_current_folder(GTK_FILE_CHOOSER(window("Save As")));
  EXPECT_NE(std::string(proposed), folder);
  g_free(proposed);
  press("Escape");
  std::filesystem::remove_all(folder);
}
