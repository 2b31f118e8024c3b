#include "host/api/SOAPResources.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/sync/link/CCommands.h"
#include "tests/plugin/sync/ResourceClient.h"
#include "tests/support/DAVServer.h"

namespace {

class CResourceTest : public WithResources {
 protected:
  static ResourceID add(ResourceID parent, const std::string& name) {
    return manager().addResource(parent, "local://" + name, CResource::kSuspend, 0);
  }
  static int32_t uses(ResourceID id) { return manager().findInDependencyCache(id, false)->getUseCount(); }
};

TEST_F(CResourceTest, aNodeIsInUseWhileAUsedOneReachesIt) {
  const ResourceID a = add(root(), "a"), b = add(a, "b"), c = add(a, "c"), d = add(b, "d");
  manager().addReference(a);
  EXPECT_EQ(add(c, "d"), d);
  EXPECT_EQ(manager().getDependencies(a), (IDs{b, d, c, d}));
  EXPECT_EQ(manager().getResourceReferences(d), (IDs{b, c}));
  EXPECT_EQ(uses(d), 1);

  manager().addReference(c);
  manager().removeReference(d);  // never had one of its own
  manager().removeDependency(a, b);
  EXPECT_FALSE(manager().isResourceKnown(b));
  EXPECT_EQ(uses(d), 2);
  manager().removeReference(a);
  manager().removeReference(c);
  EXPECT_EQ(uses(d), 0);

  restartViewer();
  manager().startup();
  EXPECT_EQ(manager().getDependencies(root()), (IDs{a, c, d}));
  EXPECT_TRUE(manager().hasDependency(a, a, false) && manager().hasDependency(a, d, false));
  EXPECT_FALSE(manager().hasDependency(a, d, true) || manager().hasDependency(d, a, false));
}

TEST_F(CResourceTest, nodesAndObserversMayGoWhileTheyAreAtWork) {
  const ResourceID a = add(root(), "a"), b = add(a, "b");
  manager().addDependency(b, a);
  manager().addReference(a);
  EXPECT_EQ(manager().getDependencies(a), (IDs{b, a}));
  manager().findInDependencyCache(root(), false)->removeDependency(*manager().findInDependencyCache(a, false));
  manager().findInDependencyCache(a, false)->updateDependencies({});  // takes b, and b takes a
  EXPECT_FALSE(manager().isResourceKnown(a) || manager().isResourceKnown(b));

  struct Unsubscriber : CResourceManager::Observer {
    void didMarkRead(const CEStr& url, int32_t, bool) override {
      manager().removeDependency(root(), manager().isResourceKnown(url, true));
      manager().observers().remove(this);
      delete this;
    }
  };
  const ResourceID feed = add(root(), "feed");
  manager().addReference(feed);
  manager().setContents(feed, channelWith({"one", "two"}), CResource::kSupplied);
  manager().observers().add(new Unsubscriber);
  manager().setIsRead(feed, true);
  EXPECT_FALSE(manager().isResourceKnown(feed));
}

TEST_F(CResourceTest, aReportThatIsOlderThanALinkDoesNotTakeItAway) {
  const ResourceID parent = subscribe("local://parent");  // its report, without dependencies, is on its way
  const ResourceID child = add(parent, "child");
  EXPECT_EQ(nextStatus(parent), 200);
  EXPECT_EQ(manager().getDependencies(parent), IDs{child});
  EXPECT_EQ(removed, IDs());
}

TEST_F(CResourceTest, theKindOfAFileDecidesAndWhatIsNoFeedLeavesTheFeedThatWasThere) {
  constexpr int kBadAnswer = 502;
  const DAVServer server;
  const std::tuple<std::string, int, CResource::Type, const char*> cases[] = {
      {feedWithItems({"rss"}), 200, CResource::kRSS, "rss"},
      {"<rss><channel>", kBadAnswer, CResource::kRSS, "rss"},
      {"<feed xmlns='http://www.w3.org/2005/Atom'><entry><title>atom</title></entry></feed>", 200, CResource::kAtom,
       "atom"},
      {"<opml xmlns='urn:other'/>", kBadAnswer, CResource::kAtom, "atom"},
      {"<opml><body><outline text='list'/></body></opml>", 200, CResource::kOPML, "list"},
  };
  const ResourceID id = subscribe(server.url("a.xml"));
  ASSERT_EQ(nextStatus(id), 404);
  for (const auto& [text, status, type, title] : cases) {
    server.put("a.xml", text);
    ASSERT_EQ(update(id), status) << text;
    EXPECT_EQ(manager().getResourceType(id), type) << text;
    EXPECT_EQ(titles(id), Strings{title}) << text;
    EXPECT_TRUE(manager().findInDependencyCache(id, false)->getErrorText().isEmpty()) << text;
  }
  EXPECT_EQ(manager().getContents(id)[URL_K].toEStr(), server.url("a.xml"));
}

TEST_F(CResourceTest, aMarkFindsItsOwnItemAgain) {
  const ScriptedServer server([](auto& exchange) {
    exchange.answer(
        200,
        feedWithItems({},
                      "<item><title>a</title><guid>same</guid></item><item><title>b</title><guid>same</guid></item>"
                      "<item><title>no guid</title></item><item><link>neither</link></item>"));
  });
  const ResourceID id = subscribe(server.url("a.xml"));
  ASSERT_EQ(nextStatus(id), 200);
  for (const int32_t item : {1, 2, 3, 4}) manager().setIsRead(id, item, true);
  manager().removeReference(id);
  manager().setIsRead(id, 0, true);
  manager().setIsRead(id, true);
  manager().addReference(id);
  EXPECT_EQ(titles(id), (Strings{"a", "b*", "no guid*", ""}));
  EXPECT_EQ(manager().countUnread(id), 2);
}

TEST_F(CResourceTest, suppliedContentsKeepTheirMarksAndMergeInAnAggregate) {
  const ResourceID group = add(root(), "group"), a = add(group, "a"), b = add(group, "b");
  manager().addReference(a);
  CAgg channel = channelWith({"stays", "changes"});
  channel[VerboseExtension_K]["urn:x:note"] = CAgg::HSAtomMap{{value_K, "text"}};
  manager().setContents(a, channel, CResource::kSupplied);
  manager().setIsRead(a, true);
  channel[Items_K][1][Link_K] = "elsewhere";
  std::ranges::reverse(channel[Items_K].toVector());
  manager().setContents(a, channel, CResource::kSupplied);
  manager().removeReference(a);
  manager().setContents(b, channel, CResource::kSupplied);

  EXPECT_EQ(manager().getAggregateResource(group)[VerboseExtension_K]["urn:x:note"].toVector().size(), 2u);
  manager().setIsResourceAggregated(group, true);
  manager().addReference(group);
  EXPECT_EQ(titles(group), (Strings{"changes", "stays*", "changes", "stays"}));
}

TEST_F(CResourceTest, otherPluginsGetItThroughTheTable) {
  const ScriptedServer server(
      [](auto& exchange) { exchange.answer(200, feedWithItems({"one"}, "<item><enclosure url='e'/></item>")); });
  const std::string url = server.url("a.xml");
  gSOAPHFT = Core::requestTable(Core::atomFromText("SOAP"), 0x00010000);
  EXPECT_FALSE(SOAP::synchronizerIsRunning());
  const int32_t top = SOAP::createResourceRoot("urn://other"),
                id = SOAP::addResource(top, url.c_str(), 0, kResourceRequest);
  EXPECT_TRUE(SOAP::synchronizerIsRunning() && SOAP::synchronizerIsAvailable());
  EXPECT_EQ(SOAP::resourceID(url.c_str()), id);
  EXPECT_EQ(takeHostString(SOAP::resourceURI(id)), url);

  static Strings heard;
  SOAP::registerResourceHandler([](int32_t, const SOAPResourceInfo*, void*) { heard.push_back("replaced"); }, &heard);
  SOAP::registerResourceHandler(
      [](int32_t, const SOAPResourceInfo* info, void* data) {
        heard.push_back(std::to_string(info->status) + " " + takeHostString(SOAP::resourceURI(info->dependencies[0])));
        SOAP::unregisterResourceHandler(nullptr, data);
      },
      &heard);
  manager().addReference(id);
  ASSERT_EQ(nextStatus(id), 200);
  ASSERT_EQ(update(id), 200);
  EXPECT_EQ(std::exchange(heard, {}), Strings{"200 " + server.url("e")});
  manager().removeReference(id);
  EXPECT_EQ(HSCab2CAgg(HSCabinetOwner(SOAP::resourceContents(url.c_str())).get())["Items"][0]["Title"].toEStr(), "one");

  SOAPResourceInfo info, small{.size = sizeof small - 1};
  SOAP::setResourceState(id, 77);
  SOAP::resourceInfo(id, &small);
  SOAP::resourceInfo(id, &info);
  HSIfNotNullFree(info.dependencies);
  EXPECT_EQ(std::tuple(small.id, info.id, info.state, info.dependencyCount), std::tuple(-1, id, kResourceSuspend, 1));
  SOAP::removeResource(top, id);
  SOAP::resourceInfo(id, &info);
  EXPECT_EQ(info.status, 404);
  EXPECT_EQ(SOAP::resourceContents(url.c_str()), nullptr);

  CResourceManagerTerm();
  SOAP::registerResourceHandler([](int32_t, const SOAPResourceInfo*, void*) {}, nullptr);
  SOAP::setResourceState(id, kResourceRequest);
  SOAP::resourceInfo(id, &info);
  SOAP::removeResource(top, id);
  EXPECT_EQ(SOAP::addResource(top, url.c_str(), 0, 0), -1);
  EXPECT_EQ(SOAP::resourceContents(url.c_str()), nullptr);
  EXPECT_FALSE(SOAP::startSynchronizer());
}

}  // namespace
