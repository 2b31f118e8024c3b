/*
 * Checks which notifications PDModel calls send and in what order. A Log listens to them and
 * appends a word for each to one string, which a test takes and compares, so the next check starts
 * from nothing. Other listeners that change annotations, remove themselves or fail are added to
 * see that the order holds. Those are registered without an owner and have to be removed by hand,
 * or they would go on hearing the tests that follow.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"

using viewer::atom;

namespace {

constexpr HSFixedRect kBox{0, 100 * kFixedOne, 100 * kFixedOne, 0};

// Writes down what it hears, one word an event.
class Log {
 public:
  Log() {
    namespace N = Notifications;
    // The words hold what can be asked of the model during the call, such as a page number or a
    // page count. They therefore show whether a notification comes before or after the change
    // itself.
    hear(N::annotationWasCreated, [](PDAnnot, void* log) { write(log, "created"); });
    hear(N::annotationWillBeAdded,
         [](PDPage, int32_t index, PDAnnot, void* log) { write(log, "willAdd" + std::to_string(index)); });
    hear(N::annotationWasAdded, [](PDPage, PDAnnot annotation, int32_t error, void* log) {
      write(log, "added" + std::to_string(PDModel::annotationPageNumber(annotation)) + (error ? "!" : ""));
    });
    // The annotation is looked up by its index, so it must still be in the list when this is sent.
    // The number written is that of its page, not the index.
    hear(N::annotationWillBeRemoved, [](PDPage page, int32_t index, void* log) {
      write(log, "willRemove" + std::to_string(PDModel::annotationPageNumber(PDModel::annotationAt(page, index))));
    });
    hear(N::annotationWillChange,
         [](PDAnnot, HSAtom key, void* log) { write(log, std::string("will") + viewer::atomText(key)); });
    hear(N::annotationDidChange,
         [](PDAnnot, HSAtom key, int32_t, void* log) { write(log, std::string("did") + viewer::atomText(key)); });
    hear(N::pagesWillBeDeleted, [](PDDoc document, int32_t, int32_t, void* log) {
      write(log, "willDelete" + std::to_string(PDModel::countPages(document)));
    });
    hear(N::pagesWereDeleted, [](PDDoc document, int32_t, int32_t, int32_t, void* log) {
      write(log, "deleted" + std::to_string(PDModel::countPages(document)));
    });
    hear(N::pagesWereInserted, [](PDDoc, int32_t after, PDDoc, int32_t, int32_t, int32_t, void* log) {
      write(log, "inserted" + std::to_string(after));
    });
    hear(N::pagesDidChange, [](PDDoc, int32_t, int32_t, int32_t, int32_t, void* log) { write(log, "pages"); });
    hear(N::modelDocumentWillClose, [](PDDoc, void* log) { write(log, "willClose"); });
    // The object store must still be there at this point; otherwise the word is "gone" and the
    // comparison fails.
    hear(N::modelDocumentCloses,
         [](PDDoc document, void* log) { write(log, PDModel::objectStore(document) ? "closes" : "gone"); });
  }
  // The listeners hold a pointer to this Log, so they have to go before it does.
  ~Log() { viewer::forgetListenersOf(owner()); }

  std::string take() { return std::exchange(text_, ""); }

 private:
  HSExtension owner() { return reinterpret_cast<HSExtension>(this); }
  template <class Notification>
  void hear(const Notification& notification, typename Notification::Listener* listener) {
    // Lower numbers are called first: the last test hears -100 before the default, and that before
    // 200.
    notification.listen(owner(), listener, this, 100);
  }
  static void write(void* log, const std::string& word) {
    std::string& text = static_cast<Log*>(log)->text_;
    text += (text.empty() ? "" : " ") + word;
  }
  std::string text_;
};

// Reacts to "Rect" alone. Its own change is one of "F", so it does not set itself off again.
void changesFlags(PDAnnot annotation, HSAtom key, void*) {
  if (key == atom("Rect")) PDModel::setAnnotationFlags(annotation, 4);
}
void changesFlagsAfterwards(PDAnnot annotation, HSAtom key, int32_t, void*) { changesFlags(annotation, key, nullptr); }

int32_t heard = 0;

}  // namespace

TEST(Notifications, pagesAndAnnotationsTellWhatHappensInOrder) {
  Log log;
  const PDDoc document = PDModel::newDocument();
  const PDPage page = PDModel::newPage(document, -1, &kBox);
  PDModel::releasePage(PDModel::newPage(document, 0, &kBox));
  EXPECT_EQ(log.take(), "inserted-1 pages inserted0 pages");

  const PDAnnot annotation = PDModel::addNewAnnotation(page, PDModel::kAtEnd, atom("Text"), &kBox);
  EXPECT_EQ(log.take(), "created willAdd0 added0");
  PDModel::setAnnotationRect(annotation, &kBox);
  // Goes in at index 0 and so moves the first annotation to index 1, where it is removed below.
  PDModel::setPopupOpen(PDModel::addNewAnnotation(page, 0, atom("Popup"), &kBox), true);
  EXPECT_EQ(log.take(), "willRect didRect created willAdd0 added0 willOpen didOpen");
  // The annotation is in the list already, and of the two pages the last is number 1, not 2. Both
  // calls must fail before they tell anybody, hence the empty log.
  EXPECT_FALSE(viewer::shielded([&] { PDModel::addAnnotation(page, 0, annotation); }));
  EXPECT_FALSE(viewer::shielded([&] { PDModel::deletePages(document, 1, 2, nullptr, nullptr); }));
  EXPECT_EQ(log.take(), "");
  PDModel::removeAnnotation(page, 1);
  PDModel::deletePages(document, 0, 0, nullptr, nullptr);
  // Two pages are counted before the deletion and one after it.
  EXPECT_EQ(log.take(), "willRemove0 willDelete2 deleted1 pages");

  // The handle outlives its page: it answers -1 and still has to be released.
  EXPECT_EQ(PDModel::pageNumber(page), -1);
  PDModel::releasePage(page);
  PDModel::closeDocument(document);
  EXPECT_EQ(log.take(), "willClose closes");
}

TEST(Notifications, pairsOfChangesNeverNestWhoeverChangesWhatMeanwhile) {
  Log log;
  const PDDoc document = PDModel::newDocument();
  const PDPage page = PDModel::newPage(document, -1, &kBox);
  const PDAnnot annotation = PDModel::newAnnotation(page, atom("Text"), &kBox);
  log.take();

  Notifications::annotationDidChange.listen(nullptr, &changesFlagsAfterwards, nullptr);
  PDModel::setAnnotationRect(annotation, &kBox);
  // The flags are changed while didRect is being told, yet their pair comes whole after the first
  // one.
  EXPECT_EQ(log.take(), "willRect didRect willF didF");
  Notifications::annotationDidChange.stopListening(nullptr, &changesFlagsAfterwards, nullptr);

  Notifications::annotationWillChange.listen(nullptr, &changesFlags, nullptr);
  PDModel::notifyAnnotationWillChange(annotation, atom("C"));
  PDModel::setPopupOpen(PDModel::newAnnotation(page, atom("Popup"), &kBox), true);
  PDModel::notifyAnnotationDidChange(annotation, atom("C"), 0);
  // The open pair of "C" is ended before "Open" begins and begun again after it. The creation in
  // between is no change and leaves the pair open.
  EXPECT_EQ(log.take(), "willC created didC willOpen didOpen willC didC");
  Notifications::annotationWillChange.stopListening(nullptr, &changesFlags, nullptr);

  PDModel::notifyAnnotationWillChange(annotation, atom("C"));  // and its end is lost
  PDModel::notifyAnnotationWillChange(annotation, atom("C"));
  PDModel::notifyAnnotationDidChange(annotation, atom("C"), 0);
  // The second beginning first ends the pair that was left open, so the log has two whole pairs.
  EXPECT_EQ(log.take(), "willC didC willC didC");

  PDModel::releasePage(page);
  PDModel::closeDocument(document);
}

TEST(Notifications, listenersComeGoAndFailInTheMiddleOfACall) {
  using Listener = void(void*);
  static constexpr auto& event = Notifications::applicationWillQuit;
  static Listener* const last = [](void*) { heard = heard * 10 + 9; };
  static Listener* const late = [](void*) { heard = heard * 10 + 3; };
  static Listener* const once = [](void* self) {
    heard = heard * 10 + 1;
    event.stopListening(nullptr, once, self);
    event.stopListening(nullptr, last, self);
    event.listen(nullptr, late, self, 200);
    // Ends this listener but not the round: second is still called.
    viewer::raise(kErrorBadState);
  };
  static Listener* const second = [](void*) { heard = heard * 10 + 2; };
  event.listen(nullptr, last, &heard, 300);
  event.listen(nullptr, second, &heard);
  event.listen(nullptr, once, &heard, -100);
  viewer::notify(event);
  // Digits are appended in the order of the calls: once gives 1, second gives 2. last was removed
  // before its turn, and late, added during the round, has to wait for the next one.
  EXPECT_EQ(heard, 12);
  viewer::notify(event);
  // once is gone, so second and late turn 12 into 122 and then 1223.
  EXPECT_EQ(heard, 1223);
  event.stopListening(nullptr, second, &heard);
  event.stopListening(nullptr, late, &heard);
}
