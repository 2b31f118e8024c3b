// The built-in interface, the registry and drivers, asked as the tree asks them.
#include "host/api/CurrentDocument.h"
#include "host/core/Console.h"
#include "host/script/ScriptRunner.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/tracker/interfaces/CJSRSSFeedUI.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/viewer/HFHVMenu.h"
#include "tests/plugin/sync/ResourceClient.h"
#include "tests/support/QueuedAnswers.h"

namespace {

using Order = std::vector<int32_t>;

CEStr inbox(const char* name) { return std::string(kInboxNamespace) + ":" + name; }

class FeedInterfacesTest : public WithResources {
 protected:
  FeedInterfacesTest() {
    viewer::setConsoleWindow({[this](std::string_view text) { printed_ += text; }, nullptr});
  }
  ~FeedInterfacesTest() override {
    viewer::setConsoleWindow({});
    viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(5000));
  }

  static CRSSFeedUIManager& interfaces() { return *CRSSFeedUIManager::sm_instance; }
  static CRSSFeedUI& builtIn() { return *interfaces().getDefaultFeedUI(); }
  void supply(const CAgg& channel) { manager().setContents(subscribe(kURL.utf8()), channel, CResource::kSupplied); }

  static std::string console(const std::string& source) {
    return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, kSay + source, "t.js").text;
  }
  static std::shared_ptr<CRSSFeedUI> own(const std::string& driver) {
    EXPECT_EQ(console("RSS.addUI('urn://own', " + driver + ")"), "");
    return interfaces().findFeedUI("urn://own");
  }
  static std::shared_ptr<CRSSFeedUI> foreign(const std::string& code, const CEStr& key = "http://a.invalid/ui.js") {
    addJSFeedUI(key, kSay + code);
    return interfaces().findFeedUI(key);
  }
  std::string printed() { return std::exchange(printed_, {}); }

  // Grey ones in brackets, marked ones with a "*".
  static std::string itemsOf(HVMenu menu) {
    std::string all;
    for (int32_t index = 0; index < HavrView::menuLength(menu); index++) {
      const HVMenuItemReference item(HavrView::menuItemAt(menu, index));
      const CHSText title;
      HavrView::menuItemTitle(item.get(), title.get());
      std::string text = title.utf8();
      std::erase(text, '&');
      if (const HVMenuReference submenu{HavrView::menuItemSubmenu(item.get())})
        text += ">" + itemsOf(submenu.get()) + "<";
      else if (text != "-" && !HavrView::menuItemIsEnabled(item.get()))
        text = "(" + text + ")";
      all += (index > 0 ? "|" : "") + text;
    }
    return all;
  }
  static void execute(const HVMenuReference& menu, const char* name) {
    HavrView::executeMenuItem(HVMenuItemReference(HavrViewUserInterface::menuItemNamed(menu.get(), name)).get());
  }
  HVMenuReference menuOf(CRSSFeedUI& ui, int32_t item = -1) {
    ui.didSelect(root(), kURL, item, true);
    ui.startContextMenu(kURL, item);
    return HVMenuReference(item == -1 ? ui.getFeedMenu() : ui.getItemMenu());
  }

  const CEStr kURL = "local://feed";
  static constexpr const char* kSay = "function say(what) { console.println(what) } ";

 private:
  std::string printed_;
};

TEST_F(FeedInterfacesTest, titlesFallBackOnTheAddressWithoutLoginAndOnTheDescription) {
  const std::string site = "http://a.invalid/";
  const auto address = [&](size_t length) { return site + std::string(length - site.size(), 'x'); };
  const std::pair<std::string, std::string> cases[] = {{address(40), address(40)},
                                                       {address(50), address(50) + "..."},
                                                       {address(60), address(55) + "..."},
                                                       {"http://ann:secret@a.invalid/x", site + "x"}};
  for (const auto& [url, title] : cases) EXPECT_EQ(builtIn().getTitle(url).utf8(), title);
  CAgg channel = channelWith({"", ""});
  channel[Items_K][0][Description_K] = "<p> Hello\n<b>world</b> </p>";
  channel[Items_K][1][Description_K] = std::string(1 << 20, '<');
  supply(channel);
  EXPECT_EQ(builtIn().getTip(kURL), "Mine");
  EXPECT_EQ(builtIn().getTitle(kURL, 0), "Hello world");
  EXPECT_EQ(builtIn().getTitle(kURL, 1).charLen(), 1 << 20);
  EXPECT_EQ(builtIn().getTitle(kURL, 2), "");
}

TEST_F(FeedInterfacesTest, theChannelNamesGroupsAndOrderAndNoItemGetsLost) {
  CAgg channel = channelWith({"a", "b", "c", "d", "e"});
  for (int32_t item = 0; const char* rank : {"10", "x", "9", "x"})
    channel[Items_K][item++][Extension_K]["n:rank"] = rank;
  channel[Items_K][0][Author_K] = "Ann";
  channel[Extension_K][inbox("groupBy")][inbox("grouping")] = CAgg::Vector();
  supply(channel);
  EXPECT_FALSE(builtIn().shouldGroupBy(kURL));
  EXPECT_EQ(builtIn().sortBy(kURL), (Order{0, 1, 2, 3, 4}));

  channel[Extension_K][inbox("groupBy")][inbox("grouping")] = CAgg::Vector{"Author", "n:rank"};
  channel[Extension_K][inbox("sortBy")] = "n:rank";
  supply(channel);
  EXPECT_TRUE(builtIn().shouldGroupBy(kURL));
  EXPECT_EQ(builtIn().groupBy(kURL, 0), (std::vector<CEStr>{"Ann", "10"}));
  EXPECT_EQ(builtIn().groupBy(kURL, 1), std::vector<CEStr>{"x"});
  EXPECT_TRUE(builtIn().groupBy(kURL, 4).empty());
  Order order = builtIn().sortBy(kURL);
  EXPECT_EQ(std::erase(order, 4), 1u);
  EXPECT_EQ(order, (Order{2, 0, 1, 3}));
}

TEST_F(FeedInterfacesTest, theMenusOfferWhatCanBeDoneAndDoIt) {
  CAgg channel = channelWith({"a", "b"});
  channel[Items_K][1][Link_K] = "file:///bin/sh";
  supply(channel);
  const ResourceID feed = manager().isResourceKnown(kURL, true);
  const std::string middle = "Remove|Refresh|-|(Copy URL)|Copy Subscription URL|-|";
  EXPECT_EQ(itemsOf(menuOf(builtIn()).get()), middle + "Mark All As Read|Mark All As Unread|-|Convert To PDF");
  EXPECT_EQ(itemsOf(menuOf(builtIn(), 1).get()), "(Open)|(Copy URL)|Mark As Read|-|Convert To PDF");
  execute(menuOf(builtIn()), "RSSPanel::MarkAllRead");
  EXPECT_EQ(itemsOf(menuOf(builtIn()).get()), middle + "Mark All As Unread|-|Convert To PDF");
  execute(menuOf(builtIn(), 1), "RSSPanel::Mark As Unread");
  EXPECT_EQ(titles(feed), (Strings{"a*", "b"}));

  channel[Link_K] = "https://a.invalid/";
  channel[Extension_K][inbox("markUnread")] = "false";
  supply(channel);
  EXPECT_EQ(itemsOf(menuOf(builtIn()).get()),
            "Open|-|Remove|Refresh|-|Copy URL|Copy Subscription URL|-|Convert To PDF");
  for (const int button : {2, 1}) {
    viewer::answerNextAlert(button);
    execute(menuOf(builtIn()), "RSSPanel::RemoveFeed");
    EXPECT_EQ(manager().hasDependency(root(), feed, true), button == 2);
  }
}

TEST_F(FeedInterfacesTest, aDriverAnswersWhatItKnowsAndTheBuiltInInterfaceTheRest) {
  supply(channelWith({"b", "c", "a"}));
  const auto ui = own(R"js({
    getFeedTitle: function (s) { var f = s.feed; return [s.type, f.URL, f.Title, f.Items[2].Title, f.Items === f.Items].join() },
    getGroupTitle: function (s) { return s.type + s.group + s.item },
    getItemTip: function (s) { throw new Error('broken') },
    groupItem: function (s) { return ['one', ['outer', 2], undefined][s.item.Index] },
    shouldSort: function () { return true },
    sortCompare: function (s, a, b) { return a.Title < b.Title },
    shouldFilterItem: function (s) { return s.item.Title == 'c' },
    canChangeGroups: function () { return true },
    canModifyItemGroup: function (s, from, to) { return from[0] == 'x' ? to.length == 2 : 1 },
    getInitiateMenu: function () { return [] }})js");
  EXPECT_EQ(ui->getTip(kURL).utf8(), "feed,local://feed,Mine,a,true");
  EXPECT_EQ(ui->getTitle(kURL, CEStr("G")), "groupGundefined");
  EXPECT_EQ(ui->getTitle(kURL, 1), "c");
  EXPECT_EQ(ui->getTip(kURL, 1), "");
  EXPECT_NE(printed().find("broken"), std::string::npos);
  EXPECT_EQ(ui->groupBy(kURL, 0), std::vector<CEStr>{"one"});
  EXPECT_EQ(ui->groupBy(kURL, 1), (std::vector<CEStr>{"outer", "2"}));
  EXPECT_TRUE(ui->groupBy(kURL, 2).empty());
  EXPECT_EQ(ui->sortBy(kURL), (Order{2, 0, 1}));
  EXPECT_TRUE(ui->shouldFilter(kURL, 1));
  EXPECT_FALSE(ui->shouldFilter(kURL, 0));
  EXPECT_TRUE(ui->canModifyItemGroup(kURL, 0, {"x"}, {"y", "z"}));
  EXPECT_FALSE(ui->canModifyItemGroup(kURL, 0, {"w"}, {}));
  EXPECT_EQ(ui->getInitiateMenu(), nullptr);
  EXPECT_EQ(itemsOf(menuOf(*ui, 0).get()), "(Open)|(Copy URL)|Mark As Read");
}

TEST_F(FeedInterfacesTest, whatADriverOffersForReviewsAndPaperArrivesAlsoFromASandbox) {
  supply(channelWith({"a", "b"}));
  const std::string driver = R"js({
    canInitiateWorkflow: function (name) { return name == 'Shared' },
    getWorkflowInitiatorSource: function (name, data) { return {source: name + data.n} },
    getHTMLRendition: function (s) { return '<p>' + s.item.Title }})js";
  for (const auto& ui : {own(driver), foreign("event.result = " + driver)}) {
    EXPECT_TRUE(ui->canInitiateWorkflow("Shared"));
    EXPECT_FALSE(ui->canInitiateWorkflow("Other"));
    const ScriptValue out(QSHFT::applicationContext());
    ASSERT_TRUE(ui->getWorkflowInitiatorSource("Shared", CAgg::Map{{"n", 2}}, out));
    EXPECT_FALSE(ui->getWorkflowInitiatorConfig(out));
    EXPECT_EQ(QSValToCAgg(out)["source"].toEStr(), "Shared2");
    EXPECT_TRUE(ui->canConvertToPDF());
    EXPECT_EQ(ui->getPDFRendition(kURL, 1), "<p>b");
  }
  const std::string oneItem = builtIn().getPDFRendition(kURL, 1).utf8();
  EXPECT_NE(oneItem.find("<b>b</b>"), std::string::npos);
  EXPECT_EQ(oneItem.find("<b>a</b>"), std::string::npos);
}

TEST_F(FeedInterfacesTest, aReplacedInterfaceEndsAfterItsCallAndLeavesItsMenusHarmless) {
  supply(channelWith({"a"}));
  struct : CRSSFeedUIObserver {
    void didAddUI(const CEStr&) override { heard += "add "; }
    void didUpdateUI(const CEStr&) override { heard += "update "; }
    void didRemoveUI(const CEStr&) override { heard += "remove "; }
    std::string heard;
  } observer;
  interfaces().observers().add(&observer);
  const std::weak_ptr<CRSSFeedUI> first = own(R"js({
    didLoad: function () { say('load') }, willUnload: function () { say('unload') },
    getItemContextMenu: function () { return [
      {cName: 'a', cDisplayName: 'Replace', onExecute: function (s) { kept = s; replace(); say(s.item.Title) }},
      {cName: 's', cDisplayName: 's', bSeparator: true}, {cName: 'noText', bSeparator: true}, 3,
      {cName: 'm', cDisplayName: 'More', oSubMenu: [{cName: 'g', cDisplayName: 'Grey', onEnabled: function () {}}]}] }})js");
  {
    const viewer::ScriptEngine::Scope scope;
    QSHFT::addMethod(QSHFT::globalObject(QSHFT::applicationContext()), "replace",
                     [](QSObject, const char*, QSArguments, QSValue) {
                       return own("{didLoad: function () { say('second') }}") != nullptr;
                     });
  }
  const HVMenuReference menu = menuOf(*first.lock(), 0);
  EXPECT_EQ(itemsOf(menu.get()), "Replace|-|More>(Grey)<");
  execute(menu, "a");
  interfaces().observers().remove(&observer);
  EXPECT_TRUE(first.expired());
  EXPECT_EQ(itemsOf(menu.get()), "(Replace)|-|More>(Grey)<");
  execute(menu, "a");
  EXPECT_EQ(printed(), "load\na\n");
  EXPECT_EQ(observer.heard, "add update ");
  EXPECT_EQ(console("kept.feed.Title"), "Mine");
}

TEST_F(FeedInterfacesTest, anItemLearnsWhichDocumentIsMeantUnlessItsDriverIsAStrangers) {
  const std::string driver = R"js({getInitiateMenu: function () {
    return [{cName: 'r', cDisplayName: 'Review', onEnabled: function (s, document) { return !!document },
             onExecute: function (s, document) { say(s + ' ' + document.numPages) }}] }})js";
  const PDDoc document = PDModel::newDocument();
  QSHFT::beginCurrentDocument(document);
  const HVMenuReference ours(own(driver)->getInitiateMenu());
  EXPECT_EQ(itemsOf(ours.get()), "Review");
  execute(ours, "r");
  EXPECT_EQ(printed(), "undefined 0\n");
  EXPECT_EQ(itemsOf(HVMenuReference(foreign("event.result = " + driver)->getInitiateMenu()).get()), "(Review)");
  QSHFT::endCurrentDocument();
  PDModel::closeDocument(document);
}

TEST_F(FeedInterfacesTest, onlyTheUsersScriptsAndSoundCodeRegisterADriver) {
  own("{getFeedTitle: function () { try { RSS.addUI('urn://x', {}) } catch (error) { return error.errorCode } }}");
  EXPECT_EQ(interfaces().getFeedUI("urn://own")->getTitle(kURL), "11");
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(200));
  for (const char* code : {"event.result = 3", "event.result = {}; throw 1", "}{", "for (;;);", ""})
    EXPECT_EQ(foreign(code, "http://a.invalid/bad.js"), nullptr) << code;
  for (const char* key : {"urn://x", "local://x"}) EXPECT_EQ(foreign("event.result = {}", key), nullptr) << key;
  EXPECT_NE(foreign("event.result = {}"), nullptr);
}

TEST_F(FeedInterfacesTest, aHostileDriverHarmsOnlyItself) {
  Strings names;
  for (int item = 0; item < 100; item++) names.push_back(std::to_string(item));
  supply(channelWith(names));
  const auto trusted = own("{getFeedTitle: function () { return String(({}).planted) }}");
  const auto ui = foreign(R"js(
    Object.prototype.planted = 1;
    var ring = [], turn = 0;
    for (var i = 0; i < 10; i++) ring.push({cName: 'r' + i, cDisplayName: 'R', oSubMenu: ring});
    ring.length = 4000000000;
    event.result = {
      shouldSort: function () { return true }, sortCompare: function () { return turn++ % 3 != 0 },
      getFeedContextMenu: function () { return ring },
      groupItem: function () { var path = ['a']; path.push(path); return path },
      getItemTitle: function (s) { return Object.getOwnPropertyDescriptor(s, 'item').get.call({}) },
      getFeedTitle: function () { for (;;); }})js");
  Order order = ui->sortBy(kURL);
  std::ranges::sort(order);
  EXPECT_EQ(order, builtIn().sortBy(kURL));
  EXPECT_EQ(HavrView::menuLength(menuOf(*ui).get()), 10);
  EXPECT_EQ(ui->groupBy(kURL, 0).at(0), "a");
  EXPECT_EQ(ui->getTitle(kURL, 0), "");

  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(200));
  EXPECT_EQ(ui->getTitle(kURL), "Mine");
  EXPECT_EQ(ui->getTitle(kURL, 7), "7");
  EXPECT_EQ(ui->sortBy(kURL), builtIn().sortBy(kURL));
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(5000));
  EXPECT_EQ(trusted->getTitle(kURL), "undefined");
}

}  // namespace
