/*
 * Breaks off saves to a test server at different points and looks at what the server then holds.
 * The first test stops the save from its own callback, between requests. The second has the server
 * cut off the upload and, in half of the cases, also refuse what follows.
 */
#include <algorithm>

#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/RemoteSave.h"
#include "tests/support/DAVServer.h"
#include "tests/support/InPlaceServer.h"
#include "tests/support/WithPlugin.h"

namespace {

using RemoteSaveTest = WithPlugin;

TEST_F(RemoteSaveTest, betweenItsRequestsOneCanStopItAndNoLockStays) {
  DAVServer server;
  server.put("a", "old");
  const viewer::OwnedPath path = viewer::pathOfName(server.url("a"));
  int stops = 0;
  for (bool isSaved = false; !isSaved; ++stops) {
    EXPECT_EQ(server.get("a"), "old");
    isSaved = viewer::shielded([&] {
      // calls starts at 0 for each save, so round n is stopped at its call n + 1, and the first
      // round with too few calls succeeds. Three stops and the success make the 4 expected below.
      viewer::RemoteSave save(path.get(), [calls = 0, stops]() mutable {
        if (calls++ == stops) viewer::raise(viewer::kErrorNeedsNoMessage);
      });
      if (save.isAsFound()) save.write(std::make_shared<std::string>("new"), nullptr);
    });
  }
  EXPECT_EQ(server.get("a"), "new");
  EXPECT_GE(stops, 4) << "before the lock, the comparison and the upload, and then not at all";
  server.stop();
  const std::vector<std::string> requests = server.requests();
  EXPECT_EQ(std::ranges::count(requests, "LOCK /a 200"), std::ranges::count(requests, "UNLOCK /a 204"));
}

TEST_F(RemoteSaveTest, whatWasSomebodyElsesIsNotLeftByOnesOwnSave) {
  using enum InPlaceServer::Fate;
  const std::string copy = viewer::temporaryPlatformPath("");
  viewer::writeWholeFile(copy, "old");
  // After the cut-off, the first list lets the old content return, while the second refuses four
  // more requests, so that the five bytes "what " remain.
  const std::deque<InPlaceServer::Fate> goesBack{kCutOff}, isKept{kCutOff, kRefused, kRefused, kRefused, kRefused};
  for (const auto& [fates, isOwn] : {std::pair{goesBack, true}, {goesBack, false}, {isKept, true}, {isKept, false}}) {
    const InPlaceServer server("old", InPlaceServer::kHasLocks, fates);
    const viewer::OwnedPath path = viewer::pathOfName(server.url()), own(viewer::newLocalPath(copy), nullptr);
    HSFile old = nullptr;
    // Only an own save passes a file with the old content; otherwise old stays null.
    EXPECT_TRUE(!isOwn || viewer::openFile(own.fileSystem(), own.get(), kFileRead, &old) == 0);
    EXPECT_FALSE(viewer::shielded(
        [&] { viewer::RemoteSave(path.get(), [] {}).write(std::make_shared<std::string>("what is new"), old); }));
    EXPECT_EQ(server.file(), fates.size() == 1 ? "old" : "what ");
    EXPECT_EQ(viewer::isLeftByOwnSave(path.get(), *viewer::versionOfRemoteFile(path.get())), isOwn) << fates.size();
    viewer::closeFile(old);
  }
}

}  // namespace
