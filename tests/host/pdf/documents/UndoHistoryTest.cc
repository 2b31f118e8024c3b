/*
 * Drives an undo history with numbered steps whose handler records each callback as a short token
 * in a shared log, so that comparing one string checks which callbacks ran and in what order. The
 * tokens are ? for verify, u for undo, r for redo and x for release; square brackets frame an undo
 * and round ones a redo. The fixture drops the document's history after each test, so no steps
 * reach the next one.
 */
#include <gtest/gtest.h>

#include <set>

#include "host/api/HSExtra.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/pdf/documents/UndoHistory.h"

namespace {

// Steps are numbers; what becomes of them is written down.
std::string log;
std::set<int> refused;

// The number is the data pointer itself, so a step owns no memory and its release has nothing to
// free.
int numberOf(HVUndoStep step) { return int(reinterpret_cast<intptr_t>(HavrView::undoStepData(step))); }
void write(const char* what, HVUndoStep step) { log += what + std::to_string(numberOf(step)) + " "; }

const HVUndoHandler& handler() {
  static const HVUndoHandler instance = [] {
    HVUndoHandler made;
    made.type = "Test";
    made.verifyUndo = made.verifyRedo = [](HVUndoStep step) {
      write("?", step);
      return !refused.contains(numberOf(step));
    };
    made.undo = [](HVUndoStep step) {
      write("u", step);
      const HVDoc document = HavrView::undoStepDocument(step);
      EXPECT_TRUE(HavrView::isUndoing(document));
      // A step added while an undo runs is turned down with null and released at once, which is
      // the x99 after each u in the log.
      EXPECT_EQ(HavrView::addUndoStep(document, step->handler, reinterpret_cast<void*>(99)), nullptr);
      if (numberOf(step) == 5) viewer::raise(kErrorBadState);
      if (numberOf(step) == 8) viewer::UndoHistory::drop(document);
      return true;
    };
    made.redo = [](HVUndoStep step) {
      write("r", step);
      return true;
    };
    made.getUndoTitle = [](HVUndoStep step, HSText title) {
      title->set(viewer::fromUTF8("Undo " + std::to_string(numberOf(step))));
    };
    made.release = [](HVUndoStep step) { write("x", step); };
    made.begin = [](HVDoc, bool redoing) { log += redoing ? "( " : "[ "; };
    made.end = [](HVDoc, bool redoing) { log += redoing ? ") " : "] "; };
    return made;
  }();
  return instance;
}

class UndoHistory : public testing::Test {
 protected:
  // Dropping releases the steps that are left and so writes to the log, which is why the log is
  // cleared last.
  ~UndoHistory() override {
    viewer::UndoHistory::drop(document_);
    refused.clear();
    log.clear();
  }
  void add(int number) { HavrView::addUndoStep(document_, &handler(), reinterpret_cast<void*>(intptr_t(number))); }
  void endGroup(const char* title) {
    HavrView::endUndoGroup(document_, viewer::OwnedText(viewer::newText(title)).get(), nullptr);
  }
  std::string take() { return std::exchange(log, ""); }

  const HVDoc document_{1000, 1};
  viewer::UndoHistory& history_ = viewer::UndoHistory::of(document_);
};

}  // namespace

TEST_F(UndoHistory, aGroupIsOneEntryThatRunsBackwardsAndForwards) {
  add(1);
  HavrView::beginUndoGroup(document_);
  add(2);
  HavrView::beginUndoGroup(document_);
  add(3);
  endGroup("Undo Inner");
  add(4);
  endGroup("Undo Outer");
  // A group without steps leaves no entry, so the title stays that of the outer group.
  HavrView::beginUndoGroup(document_);
  endGroup("Undo Nothing");

  EXPECT_EQ(history_.undoTitle(), "Undo Outer");
  refused = {3};
  // Step 3 is verified and refused, but the rest of its group is still undone, and the redo below
  // runs 3 along with the others.
  EXPECT_TRUE(history_.undo());
  EXPECT_EQ(take(), "[ ?4 u4 x99 ?3 ?2 u2 x99 ] ");
  EXPECT_EQ(history_.undoTitle(), "Undo 1");
  refused.clear();
  EXPECT_TRUE(history_.redo());
  EXPECT_EQ(take(), "( ?2 r2 ?3 r3 ?4 r4 ) ");
  EXPECT_FALSE(history_.redo());
}

TEST_F(UndoHistory, everyStepIsReleasedOnceWhateverBecomesOfIt) {
  add(1);
  HavrView::beginUndoGroup(document_);
  add(4);
  add(5);  // fails
  endGroup("");
  // Step 5 raises in its undo, so it is released and leaves the group, while step 4 is still
  // undone.
  history_.undo();
  EXPECT_EQ(take(), "[ ?5 u5 x99 x5 ?4 u4 x99 ] ");
  history_.redo();
  EXPECT_EQ(take(), "( ?4 r4 ) ") << "what failed is not tried again";
  history_.undo();
  take();
  add(2);
  EXPECT_EQ(take(), "x4 ") << "a new step cuts off what was undone";
  HavrView::beginGroupedChange(document_);
  add(3);
  HavrView::endGroupedChange(document_, 1);
  EXPECT_EQ(take(), "x3 ");

  history_.beginRun();
  add(6);
  add(7);
  history_.endRun(false);
  // Taking the run back undoes 7 before 6 and then releases both instead of keeping them for a
  // redo, so step 2 is on top again.
  history_.takeBackRun();
  EXPECT_EQ(take(), "[ ?7 u7 x99 ?6 u6 x99 ] x6 x7 ");
  EXPECT_EQ(history_.undoTitle(), "Undo 2");
  viewer::UndoHistory::drop(document_);
  EXPECT_EQ(take(), "x1 x2 ");
}

TEST_F(UndoHistory, goesWithADocumentThatCloses) {
  for (const bool isRun : {false, true}) {
    // Fetched anew on each pass, because step 8 dropped the history of the pass before.
    viewer::UndoHistory& history = viewer::UndoHistory::of(document_);
    add(1);
    history.beginRun();
    add(8);
    history.endRun(!isRun);
    isRun ? history.takeBackRun() : void(history.undo());
    // The drop happens inside the undo of step 8, yet the releases wait until after the closing
    // bracket, so no step is freed under its own callback.
    EXPECT_EQ(take(), "[ ?8 u8 x99 ] x1 x8 ");
    EXPECT_FALSE(viewer::UndoHistory::of(document_).canUndo());
  }
}
