#include <gtest/gtest.h>

#include "host/core/files/Files.h"
#include "host/view/window/DocumentCommands.h"
#include "host/view/window/Windows.h"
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
  static size_t openMeanwhile = 0;
  static bool isAsked = false;
  HavrView::registerCanClose(
      [](HVDoc, int32_t, bool* closes, void*) {
        if (std::exchange(isAsked, true)) return false;
        viewer::openFiles({fileToOpen});
        openMeanwhile = viewer::shownDocuments().size();
        *closes = false;
        return true;
      },
      nullptr);
  run(&viewer::quitViewer);
  EXPECT_EQ(openMeanwhile, 1u);
  EXPECT_EQ(viewer::shownDocuments().size(), 2u);
}

// Which throws away what it has put there.
TEST_F(DocumentCommandsTest, saveAsProposesNoFolderOfAMailProgram) {
  open({{}});
  const std::string folder = std::string(getenv("HOME")) + "/.cache/evolution/tmp/evolution-1";
  std::filesystem::create_directories(folder);
  std::filesystem::copy_file(path, folder + "/Plan.pdf");
  viewer::openFiles({folder + "/Plan.pdf"});
  press("ctrl+shift+s");
  gchar* const proposed = gtk_file_chooser_get_current_folder(GTK_FILE_CHOOSER(window("Save As")));
  EXPECT_NE(std::string(proposed), folder);
  g_free(proposed);
  press("Escape");
  std::filesystem::remove_all(folder);
}
