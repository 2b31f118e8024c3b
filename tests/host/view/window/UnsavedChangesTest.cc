// When the viewer takes a document for changed: its title tells, and closing asks.
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/support/WindowDriver.h"

namespace {

class UnsavedChangesTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    // The note is A2 and its pop-up A3, which starts open: a click at (400, 350) lands in it.
    open({{"/Subtype /Square /NM (square) /Rect [200 380 280 420] /IC [1 0 0] /F 4 /Contents (old)",
           "/Subtype /Text /NM (note) /Rect [300 400 320 420] /F 28 /Popup A3",
           "/Subtype /Popup /Rect [330 300 510 420] /Parent A2 /F 28 /Open true",
           "/Subtype /FreeText /NM (text) /Rect [200 200 300 240] /F 4 /DA (/Helv 12 Tf 0 g) /Contents (old)"}});
  }
  CPDAnnot& comment(int index) { return *gCPDAnnotFactory->fromPDAnnot(0, annotation(0, index)); }
};

TEST_F(UnsavedChangesTest, areGoneWhenAllIsTakenBack) {
  const struct {
    const char* name;
    std::function<void()> make;
    int steps = 1;
  } kChanges[] = {
      {"a comment is moved", [&] { drag(at(240, 400), at(260, 420)); }},
      {"a comment is deleted", [&] { click(at(240, 400)), press("Delete"); }},
      {"a note is set", [&] { press("s"), click(at(100, 500)), type("new"); }, 2},
      {"a note is written", [&] { click(at(400, 350)), type("new"), press("Escape"); }},
      {"a note is opened after a change", [&] { drag(at(240, 400), at(260, 420)), doubleClick(at(260, 420)); }},
  };
  // steps is how many undos a case needs: setting a note and writing in it are 2. Opening a note
  // adds none, so one undo is enough there. The last undo of a round leaves the document unchanged
  // for the next.
  for (const auto& [name, make, steps] : kChanges) {
    make();
    EXPECT_TRUE(isModified()) << name;
    press("Escape", 3);
    press("ctrl+z", steps);
    EXPECT_FALSE(isModified()) << name;
    press("ctrl+shift+z", steps);
    EXPECT_TRUE(isModified()) << name;
    press("ctrl+z", steps);
  }
}

TEST_F(UnsavedChangesTest, areGoneWhenTypingIsTakenBack) {
  // The first point is in the open pop-up, the second in the free text with /Rect [200 200 300
  // 240].
  for (const CFPPoint text : {CFPPoint{400, 350}, CFPPoint{250, 220}}) {
    doubleClick(at(text.h, text.v));
    type("x");
    EXPECT_TRUE(isModified());
    // Undone while the text is still being edited; leaving the editor afterwards must not count as
    // a change either.
    press("ctrl+z");
    EXPECT_FALSE(isModified());
    press("Escape", 2);
    EXPECT_FALSE(isModified());
  }
}

TEST_F(UnsavedChangesTest, areMeasuredFromTheLastSave) {
  drag(at(240, 400), at(260, 420));
  press("ctrl+s");
  EXPECT_FALSE(isModified());
  // The undo leads away from what was saved, so the document counts as changed until the redo
  // leads back.
  press("ctrl+z");
  EXPECT_TRUE(isModified());
  press("ctrl+shift+z");
  EXPECT_FALSE(isModified());
}

TEST_F(UnsavedChangesTest, thatNoUndoTakesBackStay) {
  drag(at(240, 400), at(260, 420));
  // This change makes no undo step, so ctrl+z takes back the drag and the subject stays.
  comment(1).setParam(subject_K, "by a script", kNoTrace);
  settle();
  press("ctrl+z");
  EXPECT_TRUE(isModified());
}

}  // namespace
