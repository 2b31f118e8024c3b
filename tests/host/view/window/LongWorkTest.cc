/*
 * Lets long work and saves hold a document for as long as a test likes, while clicks and keys go
 * on, and checks what is refused meanwhile, what waits and what stops the work. run() comes back
 * to the test while the work still loops, and the work notices the test's bool only at its next
 * turn, so a test sets the bool and then waits for the result. Both documents of the fixture are
 * open from the start, so that one can be held and the other compared with it.
 */
#include <gdk/gdkkeysyms.h>

#include <chrono>

#include "host/api/Notifications.h"
#include "host/api/viewer/BusyPointer.h"
#include "host/api/viewer/LongWork.h"
#include "host/core/Errors.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/DocumentCommands.h"
#include "host/view/window/Windows.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"

namespace {

using HavrViewUserInterface::LongWork;

class LongWorkTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});
    other_ = document;
    open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});
  }

  // Until the test says so, or the person.
  void beginWork(HVDoc held, bool& isDone, std::string& end, HVDoc alsoHeld = {}) {
    end = "goes on";
    // The handles are copied, since beginWork() has returned before the loop ends. isDone and end
    // are the caller's locals, so the work has to end before they go.
    run([=, &isDone, &end] {
      LongWork work(held, "Counting");
      work.hold(alsoHeld);
      while (!isDone && work.goesOn(5, 10)) g_usleep(1000);
      end = isDone ? "done" : "stopped";
    });
  }
  // And clicks its comment.
  void goTo(HVDoc shown) {
    document = shown;
    view = HavrView::pageViewOf(shown);
    viewer::bringToFront(shown);
    settle();
    // The middle of the square, whose /Rect is [100 600 200 700]. The click selects it, so a
    // Delete that follows has something to remove.
    click(at(150, 650));
  }
  int countAnnotations(HVDoc shown) const {
    return PDModel::countAnnotations(TestPage(HavrView::modelDocumentOf(shown), 0));
  }

  // The second one, `document`, is in front.
  HVDoc other_;
};

TEST_F(LongWorkTest, otherWindowsLiveWhileItsOwnTakesNothingButEscape) {
  bool isDone = false;
  std::string end;
  beginWork(document, isDone, end);
  EXPECT_TRUE(shows("Counting (Esc stops it)", documentWindow()));
  takePicture("long-work");
  click(at(150, 650));
  driver::countBells();
  press("Delete");
  EXPECT_EQ(countAnnotations(document), 1) << "the keys were for the document that is worked on";
  EXPECT_EQ(driver::countBells(), 1);

  const HVDoc worked = document;
  goTo(other_);
  press("Delete");
  EXPECT_EQ(countAnnotations(document), 0);
  press("ctrl+s");
  EXPECT_FALSE(isModified());
  // This Escape goes to the window of the other document, so the work must not take it as its own.
  press("Escape");
  EXPECT_EQ(end, "goes on");

  goTo(worked);
  press("Escape");
  EXPECT_EQ(end, "stopped");
  EXPECT_FALSE(shows("Counting (Esc stops it)"));
}

TEST_F(LongWorkTest, nobodyElseChangesSavesOrClosesTheDocument) {
  bool isDone = false;
  std::string end;
  beginWork(document, isDone, end, other_);
  // The order counts for the second loop, where the attempts succeed: the change needs the
  // annotation that the removal takes away, and closing comes last because the others need the
  // document.
  const struct {
    const char* what;
    std::function<void()> attempt;
  } cases[] = {{"change", [&] { PDModel::setAnnotationFlags(annotation(0, 0), kAnnotHidden); }},
               {"save", [&] { HavrView::saveDocument(document); }},
               {"more work", [&] { LongWork(document, "Counting twice"); }},
               {"remove", [&] { PDModel::removeAnnotation(TestPage(model, 0), 0); }},
               {"close", [&] { HavrView::closeDocument(document, true); }}};
  for (const auto& [what, attempt] : cases) EXPECT_FALSE(viewer::shielded(attempt)) << what;
  EXPECT_TRUE(HavrViewUserInterface::isAtWork(document));
  EXPECT_TRUE(HavrViewUserInterface::isAtWork(other_));
  viewer::openFiles({path});
  EXPECT_EQ(HavrView::documentCount(), 2);
  isDone = true;
  ASSERT_TRUE(waitFor([&] { return end == "done"; }));
  for (const auto& [what, attempt] : cases) EXPECT_TRUE(viewer::shielded(attempt)) << what;
}

TEST_F(LongWorkTest, theNewerComesFirst) {
  bool isDone = false, isOtherDone = false;
  std::string end, otherEnd;
  beginWork(document, isDone, end);
  beginWork(other_, isOtherDone, otherEnd);
  isDone = true;
  // The older work could see its isDone by now, but it gets no turn until the newer one has
  // returned. For the same reason otherEnd needs no wait of its own below.
  settle();
  EXPECT_EQ(end, "goes on");
  isOtherDone = true;
  ASSERT_TRUE(waitFor([&] { return end == "done"; }));
  EXPECT_EQ(otherEnd, "done");
}

TEST_F(LongWorkTest, whatItChangesOnThePageShowsOnceItIsDone) {
  const uint32_t before = colorAt(150, 650);
  bool isDone = false;
  run([&] {
    LongWork work(document, "Hiding");
    PDModel::setAnnotationFlags(annotation(0, 0), kAnnotHidden);
    while (!isDone && work.goesOn(5, 10)) g_usleep(1000);
  });
  EXPECT_EQ(colorAt(150, 650), before);
  isDone = true;
  EXPECT_TRUE(waitFor([&] { return colorAt(150, 650) == 0xFFFFFF; }));
}

TEST_F(LongWorkTest, closingItsWindowStopsItFirst) {
  for (const bool byKey : {false, true}) {
    // The round before closed its document, so each round opens its own: with the two of SetUp()
    // the count is 3 and has to fall to 2.
    open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});
    const int count = HavrView::documentCount();
    bool isDone = false;
    std::string end;
    beginWork(document, isDone, end);
    byKey ? press("ctrl+w") : closeFromFrame(documentWindow());
    ASSERT_TRUE(waitFor([&] { return HavrView::documentCount() == count - 1; }));
    EXPECT_EQ(end, "stopped");
  }
}

// Makes saves last until the test says so.
class SlowSaves {
 public:
  SlowSaves() { Notifications::modelDocumentWillBeSaved.listen(nullptr, &willBeSaved, this); }
  ~SlowSaves() { Notifications::modelDocumentWillBeSaved.stopListening(nullptr, &willBeSaved, this); }
  SlowSaves(const SlowSaves&) = delete;
  SlowSaves& operator=(const SlowSaves&) = delete;
  bool areDone = false;

 private:
  static void willBeSaved(PDDoc, const PDSaveParameters* parameters, void* self) {
    // The value stays at 0; the call is made because it gives the viewer a turn, in which keys and
    // clicks arrive. Besides areDone, just an error raised out of setValue() can end this loop.
    while (!static_cast<SlowSaves*>(self)->areDone) {
      g_usleep(1000);
      parameters->monitor->setValue(0, parameters->monitorData);
    }
  }
};

TEST_F(LongWorkTest, aSaveLosesNothingThatIsDoneMeanwhile) {
  SlowSaves saves;
  const HVDoc worked = document;
  goTo(worked);
  PDModel::setAnnotationFlags(annotation(0, 0), kAnnotPrint);
  press("ctrl+s");
  EXPECT_TRUE(shows("Saving (Esc stops it)", documentWindow()));
  press("Delete");
  EXPECT_EQ(countAnnotations(worked), 1);
  goTo(other_);
  press("Delete");
  EXPECT_EQ(countAnnotations(other_), 0);
  // Not goTo(), whose click would be more input for the document that is being saved.
  viewer::bringToFront(worked);
  settle();
  saves.areDone = true;
  ASSERT_TRUE(waitFor([&] { return countAnnotations(worked) == 0; })) << "the key comes after the save";

  saves.areDone = false;
  press("ctrl+s");
  press("Escape");
  EXPECT_TRUE(shows("Saving (Esc stops it)")) << "who writes on may mean the text";
  // An Escape right after other keys may belong to the typing, so it does not stop the save. After
  // more than two seconds (2 * G_USEC_PER_SEC microseconds) without a key it does.
  const gint64 begin = g_get_monotonic_time();
  ASSERT_TRUE(waitFor([&] { return g_get_monotonic_time() - begin > 2 * G_USEC_PER_SEC; }));
  press("Escape");
  EXPECT_FALSE(shows("Saving (Esc stops it)"));
  EXPECT_TRUE(PDModel::documentFlags(HavrView::modelDocumentOf(worked)) & kDocNeedsSave);

  viewer::takeAlertLog();
  press("ctrl+s");
  closeFromFrame(GTK_WIDGET(viewer::windowOf(worked)->widget));
  // The second close, while the first still waits for the save, must neither ask nor close a
  // further document.
  closeFromFrame(GTK_WIDGET(viewer::windowOf(worked)->widget));
  EXPECT_EQ(HavrView::documentCount(), 2) << "it closes when it was saved";
  saves.areDone = true;
  ASSERT_TRUE(waitFor([&] { return HavrView::documentCount() == 1; }));
  settle();
  EXPECT_EQ(viewer::takeAlertLog(), std::vector<std::string>());
  EXPECT_TRUE(viewer::findShown(other_));
}

// Hands each blank back a little later, as input methods do that run in another process.
gint handBackBlank(GtkWidget*, GdkEventKey* event, gpointer) {
  // send_event marks a blank that was handed back before; without this test it would be taken
  // again and again and reach no field. The mark is set before the event is copied, so the copy
  // carries it.
  if (event->type != GDK_KEY_PRESS || event->keyval != GDK_KEY_space || event->send_event) return FALSE;
  event->send_event = TRUE;
  // The timeout owns the copy: gdk_event_put() queues a copy of its own, and the last function
  // frees this one after the single run.
  g_timeout_add_full(
      G_PRIORITY_DEFAULT, 2,
      [](gpointer blank) -> gboolean {
        gdk_event_put(static_cast<GdkEvent*>(blank));
        return G_SOURCE_REMOVE;
      },
      gdk_event_copy(reinterpret_cast<GdkEvent*>(event)),
      [](gpointer blank) { gdk_event_free(static_cast<GdkEvent*>(blank)); });
  return TRUE;
}

TEST_F(LongWorkTest, wordsThatAreTypedDuringASaveStayApartWithAnInputMethod) {
  const guint method = gtk_key_snooper_install(&handBackBlank, nullptr);
  SlowSaves saves;
  press("ctrl+6");
  press("ctrl+s");
  type("a b c d e");
  saves.areDone = true;
  // Five letters and four blanks make 9. EXPECT, not ASSERT, because leaving here would keep the
  // snooper installed for the tests that follow.
  EXPECT_TRUE(waitFor([&] { return textOf(focused()).size() == 9; }));
  EXPECT_EQ(textOf(focused()), "a b c d e");
  gtk_key_snooper_remove(method);
}

TEST_F(LongWorkTest, aToolChosenDuringASaveDrawsAfterItWhereThePointerWent) {
  SlowSaves saves;
  PDModel::setAnnotationFlags(annotation(0, 0), kAnnotPrint);
  press("ctrl+s");
  click("Pencil Tool");
  const Spot begin = at(300, 500), top = at(350, 600), end = at(400, 500);
  mouseDown(begin);
  dragTo(top);
  dragTo(end);
  mouseUp();
  wheel(begin, 1);
  saves.areDone = true;
  ASSERT_TRUE(waitFor([&] { return countAnnotations(document) > 1; }));
  ASSERT_EQ(saved(0, "/Ink").size(), 1u);
  const QPDFObjectHandle::Rectangle stroke = saved(0, "/Ink").front().getKey("/Rect").getArrayAsRectangle();
  EXPECT_NEAR(stroke.llx, 300, 4);
  EXPECT_NEAR(stroke.lly, 500, 4);
  // The top of the stroke comes from the middle point at (350, 600); if that drag were lost, it
  // would be near 500.
  EXPECT_NEAR(stroke.ury, 600, 4) << "it was bent";
}

TEST_F(LongWorkTest, workInOnePieceHasABusyPointerOnceItLastsAndNoLongerAlsoAfterAnError) {
  const auto isBusy = [this] {
    const GdkCursor* const cursor = gdk_window_get_cursor(gtk_widget_get_window(documentWindow()));
    return cursor && cursor->type == GDK_WATCH;
  };
  const auto start = std::chrono::steady_clock::now();
  try {
    BusyPointer busy;
    busy.goesOn();
    // On a slow machine 200 ms may have passed already, and then a busy pointer is right.
    EXPECT_TRUE(!isBusy() || std::chrono::steady_clock::now() - start >= std::chrono::milliseconds(200));
    g_usleep(250'000);
    busy.goesOn();
    EXPECT_TRUE(isBusy());
    viewer::raise(kErrorGeneric, "it fails");
  } catch (...) {
  }
  EXPECT_FALSE(isBusy());
}

}  // namespace
