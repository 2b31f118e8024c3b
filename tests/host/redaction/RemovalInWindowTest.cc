// A person follows a removal: its progress, Escape, and the name that Save proposes.
#include <filesystem>

#include "tests/host/redaction/SampleFile.h"
#include "tests/support/WindowDriver.h"

namespace {

// Drives the window through a removal on a page that holds one red box. apply() hands the usual
// region straight to PDModel together with the text for the progress bar, so each test chooses
// just the progress object. What follows is read from the screen: the text shown, the colour at a
// point inside or beside the mark, and the proposed file name.
class RemovalInWindow : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    openBytes(Sample{"1 0 0 rg 50 50 200 100 re f"}.bytes());
  }
  bool apply(const HSProgress* progress) {
    const TestText text("Applying");
    const PDRedactions request{.regions = &kUsualRegion, .regionCount = 1, .progress = progress, .progressText = text};
    return PDModel::applyRedactions(model, &request);
  }
};

TEST_F(RemovalInWindow, aLongOneShowsItsProgressAndEscapeEndsIt) {
  click(at(20, 20));
  HSProgress progress;
  progress.monitor = HavrView::progressMonitor(document, &progress.monitorData);
  // The work takes until the person has seen the bar and pressed the key.
  std::function<bool()> person = [&] {
    while (!shows("Applying")) progress.monitor->setValue(1, progress.monitorData);
    takePicture("progress");
    printedBy("xdotool key Escape");
    // Waits at most 30 seconds, 3000 steps of 10 ms, so a lost key press cannot block this loop
    // for good.
    for (int i = 0; i < 3000 && !HavrView::cancelRequested(0); ++i) g_usleep(10'000);
    return HavrView::cancelRequested(0);
  };
  // Captures nothing; the std::function travels through cancelData and has to outlive apply().
  progress.cancel = [](void* data) { return (*static_cast<std::function<bool()>*>(data))(); };
  progress.cancelData = &person;
  EXPECT_FALSE(apply(&progress));
  EXPECT_FALSE(shows("Applying"));
  EXPECT_FALSE(isModified());
}

TEST_F(RemovalInWindow, thePageIsDrawnAnewAndSaveProposesAnotherName) {
  ASSERT_EQ(colorAt(150, 105), kRed);
  ASSERT_TRUE(apply(nullptr));
  HavrView::updateDocumentView(document);
  EXPECT_EQ(colorAt(150, 105), kWhite);
  EXPECT_EQ(colorAt(150, 130), kRed);

  choose({"File", "Save"});
  const std::string name = std::filesystem::path(path).stem().string() + "-redacted.pdf";
  EXPECT_TRUE(waitFor([&] { return shows(name); }));
}

}  // namespace
