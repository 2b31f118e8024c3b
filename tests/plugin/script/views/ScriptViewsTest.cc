// Panels by script, in a window of the test's own.
#include "host/core/files/Files.h"
#include "host/core/files/SpecialFolders.h"
#include "host/widgets/Views.h"
#include "host/widgets/Window.h"
#include "plugin/script/views/CJSHVViewObj.h"
#include "tests/plugin/script/ScriptWindow.h"

namespace {

// The first value of each row is its key. bHideFirst keeps it out of sight, but clicks and store()
// report the row by it. cSortColumnKey is the name under which the sorting is remembered, and the
// empty row must do no harm.
constexpr const char* kReviews = R"js(
  var items = [['k1', 'Bob', 'D:20060102120000'], ['k2', 'Ann', 'D:20071231120000'], ['k3', 'Cy', 'D:20050607120000'], []];
  function fill(v) { v.load({list: {vHeadings: ['Key', 'Name', ['When', 'Date']], bHideFirst: true, vItems: items,
                                    cSortColumnKey: 'Reviews', nSelectedRow: -1}}) }
  var panel = {
    description: {elements: [{type: 'list_view', item_id: 'list', width: 420, height: 160}]},
    initialize: function (v) { view = v; fill(v) },
    list: function (v, click) { say(click.cClickType + ' ' + click.cRowData) },
    commit: function (v) { say(JSON.stringify(v.store())) }, destroy: function () { say('destroy') }})js";

class ScriptViewsTest : public ScriptWindow {
 protected:
  // The panel is closed while its object still exists, so that commit and destroy can reach the
  // script. Only then does the object go, and the base class cleans up last.
  void TearDown() override {
    closePanel();
    object_.reset();
    ScriptWindow::TearDown();
  }

  // Opens the panel of the script's variable `panel`.
  bool openPanel() {
    window_ = &viewer::Widget::make<viewer::Window>(nullptr, viewer::Window::Kind::TopLevel);
    // The bracket spans the whole set-up, as the definition is a script object that must stay
    // usable until the panel is made.
    const ScriptBracket bracket(QSHFT::applicationContext());
    const ScriptObject definition(scriptProperty(QSHFT::globalObject(QSHFT::applicationContext()), "panel"));
    object_ = std::make_unique<CJSHVViewObj>(definition, viewer::viewOf(*window_));
    const bool isMade = object_->DoSetupOfHVView();
    // The window opens even when the set-up fails, so a test can close a failed panel in the same
    // way as a good one.
    window_->open();
    settle();
    return isMade;
  }
  void closePanel() {
    // TearDown calls this also after tests that opened no panel.
    if (window_) window_->destroy();
  }
  // Answers those of the names that show, from the top.
  std::string order(std::vector<std::string> names) {
    // Names that do not show drop out first, so one string checks both what is there and in which
    // order: with Cy above Ann and no Di, the answer is "CyAnn".
    std::erase_if(names, [&](const std::string& name) { return !shows(name); });
    std::ranges::sort(names, {}, [&](const std::string& name) { return at(name).y; });
    std::string all;
    for (const std::string& name : names) all += name;
    return all;
  }

  viewer::WidgetPtr<viewer::Window> window_;
  std::unique_ptr<CJSHVViewObj> object_;
};

// Stands in for the host's view, so that requests can come faster than a person clicks.
struct HTMLView : viewer::Box, viewer::OwnViewClass {
  const char* viewType() const override { return "HVHTMLView"; }
  // This is static because the functions put into the host's table capture nothing and have no
  // view at hand in which to keep it.
  static inline viewer::Callback<HVHTMLView::LinkProcedure> link;
  static bool request(const char* url) { return link.procedure(url, link.clientData); }
};

}  // namespace

TEST_F(ScriptViewsTest, aRichListSortsTellsOfClicksAndRemembers) {
  console(kReviews);
  ASSERT_TRUE(openPanel());
  // The rows start sorted by name, not in the order of the items, where Bob comes first. The key
  // k1 must not show.
  EXPECT_EQ(order({"Ann", "Bob", "Cy", "k1"}), "AnnBobCy");
  EXPECT_FALSE(shows("D:20060102120000"));
  click("When");
  // The dates sort by time: 2005 for Cy, 2006 for Bob, 2007 for Ann.
  EXPECT_EQ(order({"Ann", "Bob", "Cy"}), "CyBobAnn");
  GtkTreeView* rows = GTK_TREE_VIEW(gtk_bin_get_child(GTK_BIN(item("list"))));
  // Column 1 is "When", as the hidden key is not counted.
  EXPECT_TRUE(gtk_tree_view_column_get_sort_indicator(gtk_tree_view_get_column(rows, 1)));
  click("Bob");
  doubleClick(at("Ann"));
  // The double click on another row first deselects the old one and selects the new one, each with
  // a call of its own.
  EXPECT_EQ(printed(), "select k1|deselect k1|select k2|doubleClick k2");
  takePicture("script-view");

  // Two loads follow each other while a row is selected. After each, the last row of the new list
  // is selected and reported, k4 and then k6, and no old row remains.
  console(
      "view.store(); items = [[], ['k4', 'Di', 'soon']]; fill(view); items = [['k5', 'Ed'], ['k6', 'Flo']]; "
      "fill(view)");
  EXPECT_EQ(printed(), "select k4|select k6");
  EXPECT_EQ(order({"Ann", "Di", "Ed", "Flo"}), "EdFlo");
  closePanel();
  EXPECT_EQ(printed(), R"({"list":{"nSortColumn":1,"vItems":["k6"]}}|destroy)");
  EXPECT_NE(
      viewer::readWholeFile(viewer::userFolder(kRootFolder) + "/preferences/FormsTrackerSortColumns").find("Reviews"),
      std::string::npos);

  console(kReviews);
  ASSERT_TRUE(openPanel());
  // The panel is new, yet it comes up sorted by date, so the column was read back from the
  // preferences under 'Reviews'.
  EXPECT_EQ(order({"Ann", "Bob", "Cy"}), "CyBobAnn");
}

TEST_F(ScriptViewsTest, everyKindIsLoadedAndStored) {
  // tabl is loaded twice, so only the second list may show. The slider's 65536 + 40 comes back as
  // 40, and the unknown id "none" and the call of end must leave the panel as it is. The picture's
  // stream gives four bytes for each pixel, ff 00 ff 00, which has to show as green.
  console(R"js(
    var kinds = {text: 'edit_text', labl: 'static_text', chck: 'check_box', radi: 'radio', push: 'button', popp: 'popup',
                 comb: 'combo_box', slid: 'slider', prog: 'progress_bar', icon: 'image', tree: 'tree_view', tre2: 'tree_view',
                 tabl: 'list_view'};
    var panel = {
      description: {elements: Object.keys(kinds).map(function (id) {
        return {type: kinds[id], item_id: id, height: /^t[ra]/.test(id) ? 90 : undefined, width: 200} })},
      initialize: function (v) {
        v.load({text: 'Bob', labl: 'Label', chck: true, radi: false, push: 'Push', popp: {b: 0, a: 1, c: 2}, comb: {x: 1, y: -1},
                slid: 65536 + 40, prog: 10, tree: {10: -3, 2: {leaf: 5}}, tre2: {Other: 1}, tabl: [['old'], ['r', 's', 't']],
                icon: {width: 8, height: 8, read: function (n) { return 'ff00ff00'.repeat(n / 4) }}, none: 1});
        v.load({tabl: [['one', 'uno'], ['two']]});
        v.enable({text: false});
        v.end(1) },
      tabl: function () { say('table') }, tree: function (v) { say(v.store().tree) }, push: function (v) { say(JSON.stringify(v.store())) }})js");
  ASSERT_TRUE(openPanel());
  for (const char* text : {"Label", "2", "10", "Other", "uno"}) EXPECT_TRUE(shows(text)) << text;
  EXPECT_FALSE(shows("old"));
  EXPECT_EQ(colorAt(at(item("icon"))), kGreen);
  EXPECT_FALSE(gtk_widget_is_sensitive(item("text")));
  click("two");
  click("Push");
  // Kinds without a value, and the trees in which nothing is selected yet, are absent from the
  // store. The table gives the first cell of the selected row.
  EXPECT_EQ(printed(), R"(table|{"chck":true,"comb":"x","popp":"c","radi":false,"slid":40,"tabl":"two","text":"Bob"})");
  doubleClick(at("2"));
  press("Right");
  doubleClick(at("leaf"));
  // A leaf is reported with its whole path from the root.
  EXPECT_EQ(printed(), "2|2,leaf");

  // The views stay in the window without their owner. Resizing, clicking and closing must then
  // neither reach the script nor touch the object that is gone.
  object_.reset();  // the views live on
  HVTreeViewClass::forceResize(viewer::viewOf(*window_->withId(uint32_t(itemId("tree")))));
  click("one");
  click("Push");
  closePanel();
  EXPECT_EQ(printed(), "");
}

TEST_F(ScriptViewsTest, aCallBackMayEndItsOwner) {
  // The method given to the script is a lambda without a capture, so it finds the running test
  // through this static pointer.
  static ScriptViewsTest_aCallBackMayEndItsOwner_Test* test;
  test = this;
  viewer::addMethod(QSHFT::applicationObject(), "drop", [](QSObject, const char*, QSArguments, QSValue) {
    test->object_.reset();
    return true;
  });
  // The object is destroyed inside a call that it made itself. The script still holds view, whose
  // store() must then give undefined. The void keeps the assignment from printing the function.
  console(std::string(kReviews) + "; void (panel.list = function () { app.drop(); say(view.store()) })");
  ASSERT_TRUE(openPanel());
  doubleClick(at("Bob"));
  // The double click would make several calls, but the first one drops the owner, so the script
  // speaks only once.
  EXPECT_EQ(printed(), "undefined");
  closePanel();
  ASSERT_TRUE(openPanel());
  // Here the selection of row 1 calls the script during load, and the owner vanishes in the middle
  // of it. The item "more" leaves load something to do after that.
  console("view.load({list: {vHeadings: [], vItems: items, nSelectedRow: 1}, more: 1})");
  EXPECT_EQ(printed(), "undefined");
  closePanel();

  // A width that is a list makes the set-up fail, and a panel that was never made must not call
  // destroy either.
  console("void (panel.description.width = [1, 2])");
  EXPECT_FALSE(openPanel());
  closePanel();
  EXPECT_FALSE(printed().ends_with("destroy"));
}

TEST_F(ScriptViewsTest, linksOfItsOwnReachTheScriptLater) {
  // These two functions replace the host's: the first keeps the link procedure for the test, and
  // the second asks for a link while the page is still loading, which must be refused.
  gHVHTMLViewFTab->provide<HVHTMLView::setLinkProc, [](HVView, HVHTMLView::LinkProcedure* procedure, void* data, bool) {
    HTMLView::link = {procedure, data};
  }>();
  gHVHTMLViewFTab->provide<HVHTMLView::goToStream,
                           [](HVView, HSStream) { EXPECT_FALSE(HTMLView::request("havrela:internal?0")); }>();
  console(
      "var panel = {description: {}, initialize: function (v) { view = v }, handleLink: function (v, url) { say(url) "
      "}}");
  ASSERT_TRUE(openPanel());
  viewer::makeView<HTMLView>(object_->core().rootView(), uint32_t(itemId("html")));
  console("view.load({html: {read: function () { return '' }}})");
  // A link of another kind is not taken by the panel.
  EXPECT_FALSE(HTMLView::request("mailto:ann@example.org"));
  EXPECT_TRUE(HTMLView::request("havrela:internal?1"));
  EXPECT_TRUE(HTMLView::request("havrela:internal?2"));
  // Both links were accepted, but the script must not have run inside the request. It hears of
  // them later, in order.
  EXPECT_FALSE(hasPrinted());
  std::string links;
  // The two links may arrive in separate turns, so the output is gathered until the second is
  // there.
  EXPECT_TRUE(waitFor([&] { return (links += printed()).ends_with("2"); }));
  EXPECT_TRUE(links.starts_with("havrela:internal?1"));
  // This link is accepted, but its owner goes before it is delivered. It must be dropped, and the
  // procedure taken back from the view, so that no later click calls into an object that is gone.
  EXPECT_TRUE(HTMLView::request("havrela:internal?3"));
  object_.reset();
  settle();
  EXPECT_EQ(printed(), "");
  EXPECT_FALSE(HTMLView::link);
}
