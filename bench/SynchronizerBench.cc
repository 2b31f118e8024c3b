// The resource manager with the real Synchronizer, in a home folder of its own.
#include <thread>

#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "plugin/sync/CResourceManager.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/support/sync/ScriptedServer.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

using namespace std::chrono_literals;

// A folder that has been read completely gives 201 updates: one for itself and one for each feed.
constexpr int kFeeds = 200;

// Looks the manager up at each call, because `restartViewer` ends the one there was and starts
// another.
CResourceManager& manager() { return *CResourceManager::sm_instance; }

// Stands for the viewer's side: it asks for resources and counts the good updates that the manager
// reports, so that a measurement can wait for a known number of them.
class Person : CResourceManager::Observer {
 public:
  Person() {
    bench::startPlugin();
    restartViewer();
  }
  ~Person() override {
    // Leaves a manager that doesn't have this object among its observers.
    CResourceManagerTerm();
    CResourceManagerInit();
  }

  void restartViewer() {
    CResourceManagerTerm();
    CResourceManagerInit();
    // Has to be done again after every restart, or `await` would never see an update.
    manager().observers().add(this);
  }
  ResourceID root() {
    const ResourceID id = manager().getRootResourceID(kTrackerRootURN);
    if (id == kNoResource) std::abort();
    return id;
  }
  // A URL that ends with a slash is added as a folder. `updates` must be the number of good
  // updates that this brings, as the call returns only when they have come.
  ResourceID subscribe(const std::string& url, int updates) {
    const ResourceID id = manager().addResource(root(), url, CResource::kRequest,
                                                url.ends_with('/') ? CResourceManager::IS_DIRECTORY : 0);
    manager().addReference(id);
    await(updates);
    return id;
  }
  // Updates are reported from `processUpdatesOnIdle`, so waiting means calling it again and again.
  // The count goes back to 0 at the end, ready for the next request.
  void await(int updates) {
    const auto haveCome = [&] {
      manager().processUpdatesOnIdle();
      return updates_ >= updates;
    };
    if (!eventually(haveCome)) std::abort();
    updates_ = 0;
  }

 private:
  void didUpdateResource(ResourceID, int32_t status, CResource::State) override {
    // Bad statuses add nothing, so a failed transfer ends as an abort in `await` and not as a fast
    // result.
    updates_ += ResourceStatus::isGood(status);
  }

  // Made before the constructor's body runs, so the home folder is there when the plug-in starts.
  const SynchronizerHome home_;
  int updates_ = 0;
};

std::vector<std::string> numbered(int count, const std::string& ending) {
  std::vector<std::string> names;
  for (int i = 0; i < count; i++) names.push_back(std::to_string(i) + ending);
  return names;
}

// Answers PROPFIND with the list of feeds, and a first request for a feed with its items and an
// ETag. A request that sends an ETag back gets 304 and no content. The delay applies to each
// request, the listing included.
std::shared_ptr<ScriptedServer> folderServer(std::chrono::milliseconds delay, int items = 20) {
  return std::make_shared<ScriptedServer>([=](ScriptedServer::Exchange& exchange) {
    std::this_thread::sleep_for(delay);
    if (exchange.method == "PROPFIND") return exchange.answer(207, listingOf(numbered(kFeeds, ".xml")));
    if (exchange.head.find("If-None-Match") != std::string::npos) return exchange.answer(304);
    exchange.answer(200, feedWithItems(numbered(items, " is an item")), "ETag: \"1\"\r\n");
  });
}

const bench::Measurement coldStart("sync: cold start to the first reply", [] {
  return [person = std::make_shared<Person>()] {
    bench::uncounted([&] {
      person->restartViewer();
      // Ends the Synchronizer as well, so that asking for the root has to start it.
      endSynchronizer();
    });
    person->root();
  };
});

const bench::Measurement question("sync: a command that asks", [] {
  const auto person = std::make_shared<Person>();
  return [person, root = person->root()] { bench::keep(manager().getResourceInfo(root)); };
});

const bench::Measurement change("sync: a command that changes", [] {
  const auto person = std::make_shared<Person>();
  // Gets the first reply before anything is measured, so that the start isn't part of the first
  // change.
  person->root();
  // Each round sets another value, so that there is always something to change.
  return [person, seconds = 0]() mutable { manager().setAlertWindow(++seconds); };
});

const bench::Measurement connecting("sync: connect with 1,000 resources", [] {
  const auto person = std::make_shared<Person>();
  for (const std::string& name : numbered(1000, ""))
    manager().addResource(person->root(), "local://" + name, CResource::kSuspend, 0);
  return [person] {
    // The new manager has yet to learn of the 1,000 resources, which is what `startup` is measured
    // for.
    bench::uncounted([&] { person->restartViewer(); });
    manager().startup();
  };
});

const bench::Measurement newFolder("sync: folder of 200 feeds, 100 ms a request", [] {
  return [person = std::make_shared<Person>(), server = folderServer(100ms)] {
    const ResourceID folder = person->subscribe(server->url("f/"), 1 + kFeeds);
    // Removes the folder, so that the next round subscribes to it from the beginning. One after
    // another, 201 requests of 100 ms would take about 20 seconds; a shorter time shows how far
    // they overlap.
    bench::uncounted([&] { manager().removeDependency(person->root(), folder); });
  };
});

const bench::Measurement sameFolder("sync: folder of 200 feeds, unchanged, no delay", [] {
  const auto person = std::make_shared<Person>();
  const auto server = folderServer(0ms);
  // The first, full transfer happens here, before the work begins. In the rounds the feeds are
  // unchanged, yet each still has to report, so the number of updates is the same.
  return [person, server, folder = person->subscribe(server->url("f/"), 1 + kFeeds)] {
    manager().requestResource(folder, true);
    person->await(1 + kFeeds);
  };
});

bench::Measurement::Work loadingWithMarks(int items) {
  const auto person = std::make_shared<Person>();
  // The server is a temporary and goes after this statement, when the feed has arrived. The rounds
  // below load it without a server.
  const ResourceID feed = person->subscribe(folderServer(0ms, items)->url("a.xml"), 1);
  manager().setIsRead(feed, true);
  return [person, feed] {
    bench::uncounted([&] { manager().removeReference(feed); });
    manager().addReference(feed);
    // Shows that the read marks came back with the feed; without them all items would count as
    // unread.
    if (manager().countUnread(feed) != 0) std::abort();
  };
}

const bench::Measurement fewMarks("sync: load a feed with  1,000 read marks", [] { return loadingWithMarks(1000); });
const bench::Measurement manyMarks("sync: load a feed with 10,000 read marks", [] { return loadingWithMarks(10'000); });

}  // namespace
