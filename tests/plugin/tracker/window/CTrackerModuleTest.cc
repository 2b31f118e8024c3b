// Containers and sources of other plug-ins, and drivers that pull the window away from under their own call.
#include <list>

#include "host/api/SOAPResources.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "tests/plugin/tracker/window/TrackerDriver.h"

namespace {

constexpr const char *kContainer = "urn://test/tab", *kSource = "urn://test/tab/feed", *kDriver = "urn://test/driver";

class CTrackerModuleTest : public TrackerDriver {
 protected:
  void addContainer(const char* id, const char* title, int32_t order, uint32_t size = sizeof(RSTrackerContainerParam)) {
    static auto& titles = *new std::list<CHSText>;
    const RSTrackerContainerParam param{size, id, titles.emplace_back(title).get(), nullptr, order};
    SOAP::registerTrackerContainer(&param);
  }

  // Publishes the items "a" and "b" by Ann and "c" by Bo.
  void addSource() {
    const auto handle = [](RSSourceNotification notification, void* heard) {
      static_cast<std::vector<int>*>(heard)->push_back(notification);
      CAgg channel;
      channel[Title_K] = "Feed";
      channel[Extension_K][MARQEL_INBOX_NAMESPACE ":feedUI"] = kDriver;
      for (const auto& [title, author] : {std::pair{"a", "Ann"}, {"b", "Ann"}, {"c", "Bo"}})
        channel[Items_K].toVector().push_back(CAgg::HSAtomMap{{Title_K, title}, {Guid_K, title}, {Author_K, author}});
      if (notification == kSourcePublish)
        SOAP::publishTrackerSource(SOAP::resourceID(kSource), CAgg2HSCab(channel).get());
    };
    const RSTrackerSourceParam param{
        .containerID = kContainer, .sourceURL = kSource, .proc = handle, .clientData = &heard};
    SOAP::registerTrackerSource(&param);
  }

  void TearDown() override {
    TrackerDriver::TearDown();
    restart();
  }

  std::vector<int> heard;
};

TEST_F(CTrackerModuleTest, registrationsFillEveryWindowInTheirOrder) {
  addSource();
  addContainer("urn://test/unordered", "Unordered", 0);
  addContainer("urn://test/third", "Third", 3);
  addContainer(kContainer, "Second", 1);
  addContainer("urn://test/wrong", "Wrong size", 1, 20);
  show("urn://test/unknown");
  EXPECT_TRUE(showsWindow("Review Tracker"));
  addContainer("urn://test/late", "Late", 1);
  settle();
  int above = 0;
  for (const char* tab : {"Review Tracker", "Second", "Third", "Unordered", "Subscriptions", "Late"})
    EXPECT_LT(std::exchange(above, at(tab).y), at(tab).y) << tab;
  EXPECT_FALSE(shows("Wrong size"));

  click("Second");
  EXPECT_TRUE(showsWindow("Second"));
  EXPECT_EQ(rows(), (Rows{"Feed (3)*", "  a*", "  b*", "  c*"}));
  EXPECT_FALSE(shows("Subscribe"));
  click("Subscriptions");
  EXPECT_TRUE(shows("Subscribe"));
  closeFromFrame(window("Subscriptions"));
  EXPECT_FALSE(TrackerPanelActive());
  show(kContainer);
  EXPECT_EQ(rows().size(), 4u);
  EXPECT_EQ(heard, (std::vector{1, 3, 1, 3}));
}

TEST_F(CTrackerModuleTest, theWindowKeepsItsSizeAndItsSplitter) {
  const auto splitter = [] {
    return GTK_PANED(driver::findWidget([](GtkWidget* widget) { return GTK_IS_HPANED(widget); }));
  };
  show(kTrackerRootURN);
  EXPECT_EQ(window("Subscriptions")->allocation.width, 900);
  EXPECT_EQ(gtk_paned_get_position(splitter()), 281);
  gtk_paned_set_position(splitter(), 300);
  gtk_window_resize(GTK_WINDOW(window("Subscriptions")), 700, 500);
  ASSERT_TRUE(waitFor([&] { return window("Subscriptions")->allocation.width == 700; }));
  closeFromFrame(window("Subscriptions"));
  show(kTrackerRootURN);
  EXPECT_EQ(window("Subscriptions")->allocation.width, 700);
  EXPECT_EQ(gtk_paned_get_position(splitter()), 300);
}

class Driver : public CRSSFeedUI {
 public:
  Driver() : CRSSFeedUI(kDriver) {}

  std::string closesIn;
  std::vector<std::string> groups{"Ann", "Ann", "Bo"};

 private:
  void called(const char* name) {
    if (closesIn == name) TrackerPanelShow(false);
  }
  using CRSSFeedUI::getTitle;
  CEStr getTitle(const CEStr& url, int32_t item) override { return called("title"), CRSSFeedUI::getTitle(url, item); }
  bool shouldGroupBy(const CEStr&) override { return true; }
  std::vector<CEStr> groupBy(const CEStr&, int32_t item) override {
    return called("groupBy"), std::vector<CEStr>{groups[item]};
  }
  bool showToolbarView(HVToolbar) override { return called("showToolbarView"), false; }
  void willSelect(ResourceID, const CEStr&, bool) override { called("willSelect"); }
  void didSelect(ResourceID, const CEStr&, int32_t, bool isSelected) override {
    called(isSelected ? "select" : "deselect");
  }
  void didDoubleClick(const CEStr&, int32_t) override { called("doubleClick"); }
  HVMenu getItemMenu() override { return called("menu"), nullptr; }
  bool canModifyGroups(const CEStr&) override { return true; }
  bool canModifyItemGroup(const CEStr&, int32_t item, const CAgg::Vector&, const CAgg::Vector&) override {
    return item != 0;
  }
  void modifyItemGroup(const CEStr&, int32_t item, const CAgg::Vector&, const CAgg::Vector& to) override {
    groups[item] = to.at(0).toEStr().utf8();
  }
};

TEST_F(CTrackerModuleTest, aDriverThatComesLateGroupsTheItemsAndTakesDrops) {
  addContainer(kContainer, "Tab", 0);
  addSource();
  show(kContainer);
  CRSSFeedUIManager::sm_instance->addFeedUI(kDriver, std::make_shared<Driver>());
  ASSERT_TRUE(becomes({"Feed (3)*", "  Ann", "    a*", "    b*", "  Bo", "    c*"}));
  drag(at("b"), at("Bo"));
  EXPECT_TRUE(becomes({"Feed (2)*", "  Ann", "    a*", "  Bo", "    b", "    c*"}));
  EXPECT_EQ(selectedRow(), "b");
  drag(at("a"), at("Bo"));
  EXPECT_TRUE(becomes({"Feed (1)*", "  Ann", "    a", "  Bo", "    b", "    c*"}));
}

TEST_F(CTrackerModuleTest, aDriverMayCloseTheWindowInsideAnyCall) {
  addContainer(kContainer, "Tab", 0);
  addSource();
  const auto ui = std::make_shared<Driver>();
  CRSSFeedUIManager::sm_instance->addFeedUI(kDriver, ui);
  for (const char* call : {"groupBy", "willSelect", "showToolbarView", "select", "deselect", "doubleClick", "menu"}) {
    ui->closesIn = call;
    show(kContainer);
    if (TrackerPanelActive()) click("a");
    if (TrackerPanelActive()) click("b");
    if (TrackerPanelActive()) doubleClick(at("b"));
    if (TrackerPanelActive()) rightClick(at("b"));
    EXPECT_FALSE(TrackerPanelActive()) << call;
    EXPECT_FALSE(showsWindow("Tab")) << call;
  }
  ui->closesIn = "title";  // while the tree is drawn
  show(kContainer);
  EXPECT_TRUE(waitFor([] { return !TrackerPanelActive(); }));
  ui->closesIn.clear();
  show(kContainer);
  EXPECT_EQ(rows().size(), 6u);
}

}  // namespace
