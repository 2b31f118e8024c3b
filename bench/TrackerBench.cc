// The Review Tracker's window with the real Synchronizer, until everything is drawn.
#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "tests/plugin/tracker/sources/AddReview.h"
#include "tests/support/TestScreen.h"
#include "tests/support/driver/ViewerLoop.h"
#include "tests/support/sync/ScriptedServer.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

// Looked up at each call and not kept, because Person ends the manager and makes a new one.
CResourceManager& resources() { return *CResourceManager::sm_instance; }

// One user with a home, a feed server and the tracker. The works share it through a pointer, and
// it goes when its work is destroyed, which in measure() is before the plug-ins end.
class Person {
 public:
  Person() {
    if (!startTestScreen()) std::abort();
    bench::startPlugin();
    // Members are initialised before this body, so home_ and server_ already stand when the
    // manager is made anew and started.
    CResourceManagerTerm();
    CResourceManagerInit();
    resources().startup();
  }
  ~Person() {
    TrackerPanelShow(false);
    const CWorkflowMgr::Batch batch;
    // The comma lets the visitor remove the review first and then answer true, whatever
    // removeInfo() gives back.
    CWorkflowMgr::get().visitDocs([](CWorkflowInfo* info) { return CWorkflowMgr::get().removeInfo(info), true; });
    CResourceManagerTerm();
    CResourceManagerInit();
  }

  void addReviews(int count) {
    const CWorkflowMgr::Batch batch;
    // The direction alternates between 0 and 1. lastReview ends as the ID of the last one added,
    // which selectingAReview() selects.
    for (int i = 0; i < count; i++)
      lastReview = addReview("plan " + std::to_string(i) + ".pdf", CWorkflowInfo::kSharedReview,
                             CWorkflowInfo::ReviewDirection(i % 2), server_.url(std::to_string(i)))
                       .getDocID();
  }

  void subscribe(int items) {
    std::vector<std::string> titles;
    for (int i = 0; i < items; i++) titles.push_back("Item " + std::to_string(i));
    // Set before the resource is added, because the server answers with whatever text_ holds at
    // the time of the request.
    text_ = feedWithItems(titles);
    feed = resources().addResource(resources().getRootResourceID(kTrackerRootURN), server_.url("feed"),
                                   CResource::kRequest, 0);
    // Each try first lets the manager process its updates and then asks whether the feed has
    // unread items. If that never comes true, the measurement fails instead of timing an empty
    // feed.
    if (!eventually([&] { return resources().processUpdatesOnIdle(), resources().hasUnread(feed, false); }))
      std::abort();
  }

  void open(const char* container) {
    // The panel is closed outside the counted time, so that each run opens it from the start.
    bench::uncounted([] {
      TrackerPanelShow(false);
      driver::runViewerUntilIdle();
    });
    TrackerPanelShow(container, true);
    driver::runViewerUntilIdle();
  }

  ResourceID feed = kNoResource;
  std::string lastReview;

 private:
  const SynchronizerHome home_;
  std::string text_;
  // The answer reads text_ through `this`. So text_ stands before server_, to be destroyed after
  // it, and a Person must stay where it was made.
  const ScriptedServer server_{[this](ScriptedServer::Exchange& exchange) { exchange.answer(200, text_); }};
};

template <int Reviews>
bench::Measurement::Work openingWithReviews() {
  // The number is a template parameter because the table below takes functions without arguments;
  // each size becomes a function of its own.
  const auto person = std::make_shared<Person>();
  person->addReviews(Reviews);
  return [person] { person->open(MARQEL_REVIEW_CONTAINER_URN); };
}

// The step gets the person, whose tracker shows the feed, and how often it has run.
template <int Items, void (*Step)(Person&, int)>
bench::Measurement::Work withFeed() {
  const auto person = std::make_shared<Person>();
  person->subscribe(Items);
  person->open(kTrackerRootURN);
  // The count lives in the work and goes on through all rounds, so steps can alternate by it.
  return [person, runs = 0]() mutable {
    Step(*person, runs++);
    driver::runViewerUntilIdle();
  };
}

void open(Person& person, int) { person.open(kTrackerRootURN); }
// Even runs mark as read and odd ones as unread. With a fixed value, every run after the first
// would set what is already set.
void mark(Person& person, int run) { resources().setIsRead(person.feed, 5, run % 2 == 0); }

// Fetching the contents is left out of the time. They go back as they came, so what counts is
// setting them and the drawing that follows.
void update(Person& person, int) {
  CAgg channel;
  bench::uncounted([&] { channel = resources().getContents(person.feed); });
  resources().setContents(person.feed, std::move(channel), CResource::kNone);
}

// Run 0 selects "Item 2", run 1 "Item 1" and so on, so that each run really changes the selection.
void selectItem(Person& person, int run) {
  TrackerPanelSelect(nullptr, resources().getResourceURL(person.feed).utf8().c_str(), run % 2 ? "Item 1" : "Item 2");
}

bench::Measurement::Work selectingAReview() {
  const auto person = std::make_shared<Person>();
  person->addReviews(1000);
  person->open(MARQEL_REVIEW_CONTAINER_URN);
  return [person] {
    // Goes back to the feed first, uncounted; otherwise the review would still be selected from
    // the run before.
    bench::uncounted([] {
      TrackerPanelSelect(nullptr, MARQEL_REVIEW_CONTAINER_URN "MyReviews.rss", nullptr);
      driver::runViewerUntilIdle();
    });
    ReviewPanelSelect(CWorkflowInfo::kSharedReview, person->lastReview.c_str());
    driver::runViewerUntilIdle();
  };
}

const bench::Measurement measurements[] = {
    {"window: tracker: open with 10 reviews", &openingWithReviews<10>},
    {"window: tracker: open with 1,000 reviews", &openingWithReviews<1000>},
    {"window: tracker: open with 100 items", &withFeed<100, open>},
    {"window: tracker: open with 10,000 items", &withFeed<10000, open>},
    {"window: tracker: mark one of 100 items", &withFeed<100, mark>},
    {"window: tracker: mark one of 10,000 items", &withFeed<10000, mark>},
    {"window: tracker: update a feed of 100 items", &withFeed<100, update>},
    {"window: tracker: update a feed of 10,000 items", &withFeed<10000, update>},
    {"window: tracker: select one of 10,000 items", &withFeed<10000, selectItem>},
    {"window: tracker: select one of 1,000 reviews", &selectingAReview},
};

}  // namespace
