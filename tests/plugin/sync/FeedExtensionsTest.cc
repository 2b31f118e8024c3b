// Icons, scripts and further feeds that a feed names.
#include "host/api/HavrViewUserInterface.h"
#include "plugin/platform/unix/NamedResources.h"
#include "plugin/sync/FeedCode.h"
#include "plugin/viewer/IconBundles.h"
#include "tests/plugin/sync/ResourceClient.h"
#include "tests/support/DAVServer.h"
#include "tests/support/QueuedAnswers.h"

namespace {

using FeedExtensionsTest = WithResources;

int32_t widthOf(HVIconBundle icon) {
  int32_t width = 0, height = 0;
  if (icon) icon->procedures->measure(icon, &width, &height);
  return width;
}

TEST_F(FeedExtensionsTest, aFeedFromTheNetworkNamesOnlyItsOwnSite) {
  const DAVServer server;
  const std::pair<std::string, std::string> cases[] = {
      {"ui.js", server.url("news/ui.js")},
      {"../a b.js", server.url("a%20b.js")},
      {"local://mine", "local://mine"},
      {"//other.invalid/x.js", ""},
      {server.url("absolute.js"), ""},
      {"file:///etc/passwd", ""},
      {"", ""},
  };
  std::string items;
  for (const auto& [value, url] : cases) items += "<item><inbox:feedUI>" + value + "</inbox:feedUI></item>";
  server.put("news/a.xml", feedWithItems({}, items + "<inbox:supplement>more</inbox:supplement>"));
  const ResourceID feed = subscribe(server.url("news/a.xml"));
  ASSERT_EQ(nextStatus(feed), 200);
  for (int32_t item = 0; const auto& [value, url] : cases)
    EXPECT_EQ(manager().getDriverResource(feed, item++).utf8(), url) << value;
  EXPECT_EQ(manager().getDriverResource(feed, 99), "");
  EXPECT_TRUE(
      manager().hasDependency(feed, manager().isResourceKnown(manager().getDriverResource(feed, 1), true), true));
  EXPECT_TRUE(manager().getResourceSupplements(feed).contains("more"));

  const ResourceID local = subscribe("local://feed");
  CAgg channel = channelWith({"with base", "without"});
  for (CAgg& item : channel[Items_K].toVector()) item[Extension_K][MARQEL_INBOX_NAMESPACE ":subfeed"] = "sub.xml";
  channel[Items_K][0][Extension_K][MARQEL_INBOX_NAMESPACE ":baseURL"] = "http://any.invalid/a/b";
  manager().setContents(local, channel, CResource::kSupplied);
  EXPECT_EQ(manager().getArticleResource(local, 0), "http://any.invalid/a/sub.xml");
  EXPECT_EQ(manager().getArticleResource(local, 1), "sub.xml");
}

TEST_F(FeedExtensionsTest, smallIconsCountAndOneThatIsShownOutlivesItsReplacement) {
  const DAVServer server;
  server.put("a.xml", feedWithItems({}, "<inbox:icon>i.png</inbox:icon>"));
  server.put("i.png", std::string(mdGetDataFromName("A_TypeWriter_Sm_N.png")));
  const ResourceID feed = subscribe(server.url("a.xml"));
  ASSERT_EQ(nextStatus(feed), 200);
  const CEStr url = manager().getIconResource(feed, -1);
  const ResourceID icon = manager().isResourceKnown(url, true);
  ASSERT_EQ(nextStatus(icon), 200);
  const HVIconBundle shown = manager().getIcon(url);
  for (const auto& [name, width] : {std::pair{"A_TypeWriter_Lg_N.png", 24}, {"C_Info_Xl_N.png", 0}}) {
    server.put("i.png", std::string(mdGetDataFromName(name)));
    ASSERT_EQ(update(icon), 200);
    EXPECT_EQ(widthOf(manager().getIcon(icon)), width);
  }
  EXPECT_EQ(widthOf(shown), 16);
  EXPECT_TRUE(HavrView::booleanPreference("VORezozuz", "LoadOnStart", false));
  HavrViewUserInterface::removePreference("VORezozuz", "LoadOnStart");

  EXPECT_EQ(manager().getIcon("local://A_TypeWriter_Sm_N.png/"), miGetIconBundle6FromName("A_TypeWriter_Sm_N.png"));
  EXPECT_EQ(manager().getIcon("local://C_Info_Xl_N.png"), nullptr);
}

TEST_F(FeedExtensionsTest, codePassesOnlyFromASubscriptionOfASiteThatTheUserAgreedTo) {
  const auto script = [](auto& exchange) { exchange.answer(200, "// é" + exchange.path); };
  const ScriptedServer allowed(script), blocked(script), unanswered(script);
  Strings ran;
  const auto setRunner = [&] {
    manager().feedCode().setRunner([&](const CEStr&, const CEStr& source) { ran.push_back(source.utf8()); });
  };
  const auto questionsFor = [&](ResourceID parent, const std::string& url) {
    EXPECT_EQ(nextStatus(manager().addResource(parent, url, CResource::kRequest, CResourceManager::IS_JAVASCRIPT)),
              200);
    viewer::runIdleWork();
    return viewer::takeAlertLog();
  };
  viewer::takeAlertLog();
  setRunner();
  EXPECT_EQ(questionsFor(manager().getRootResourceID("urn://stranger"), allowed.url("stray")), Strings());
  viewer::answerNextAlert(2);  // Allow
  EXPECT_NE(questionsFor(root(), allowed.url("1")).at(0).find(allowed.url().substr(0, allowed.url().size() - 1)),
            std::string::npos);
  EXPECT_EQ(questionsFor(root(), allowed.url("2")).size(), 0u);
  viewer::answerNextAlert(3);  // Block
  EXPECT_EQ(questionsFor(root(), blocked.url("3")).size(), 1u);
  EXPECT_EQ(questionsFor(root(), unanswered.url("4")).size(), 1u);
  EXPECT_EQ(std::exchange(ran, {}), (Strings{"// é/1", "// é/2"}));

  restartViewer();
  setRunner();
  ASSERT_TRUE(runUntil([&] { return !ran.empty(); }));
  EXPECT_EQ(ran, (Strings{"// é/1", "// é/2"}));
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);  // the site that got no answer
}

}  // namespace
