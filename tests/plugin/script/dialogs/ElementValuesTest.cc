// The values that scripts load into dialogs and pages, what they get back, and what they must not get away with.
#include "host/api/dialogs/DialogWindows.h"
#include "plugin/script/dialogs/CJSTDMModule.h"
#include "tests/plugin/script/ScriptWindow.h"

namespace {

// The tests here share one pattern: a script loads values into an element and says what the dialog
// gives back, then the test compares printed(), which joins the lines said with "|". The scripts
// go in by console() or by guest(), and a test must use the one whose rights it means to check.
class ElementValuesTest : public ScriptWindow {
 protected:
  // In a dialog with that element as "elem", which never shows.
  static std::string within(const std::string& element, const std::string& work) {
    // The dialog is ended before the work runs, so it closes without showing, yet its object still
    // loads and stores until initialize returns. The void drops the result of execDialog, so only
    // what the work says is printed. A script error in the work comes out as its errorCode.
    // Outside that catch, e is still the element, so the work can build a further page from it.
    return "var e = " + element + "; e.item_id = 'elem'; void app.execDialog({description: {elements: [e]}, " +
           "initialize: function (d) { d.end('ok'); try { " + work + " } catch (e) { say(e.errorCode) } }})";
  }
};

}  // namespace

TEST_F(ElementValuesTest, eachKindStoresWhatWasLoaded) {
  // Each value of "loaded" is loaded in turn and only the state after the last one is compared, so
  // {old: 1} must vanish. The edges are in the numbers: a slider takes 250 as 100, a list turns b:
  // 0 into -1 while a hierarchical list keeps z: 0, and a popup raises -2147483648 to -2147483647.
  // A table that is loaded again without aColumns keeps its columns, drops the unknown key "other"
  // and adds Select. Kinds that store nothing print "undefined".
  const struct {
    const char *element, *loaded, *stored;
  } cases[] = {
      {"{type: 'edit_text'}", "['\u0141 \u5C71']", "\"\u0141 \u5C71\""},
      {"{type: 'edit_text', multiline: true}", R"(['a\r\nb'])", R"("a\nb")"},
      {"{type: 'static_text'}", "[1234567.5]", R"("1234567.5")"},
      {"{type: 'slider'}", "[30, 250]", R"("100")"},
      {"{type: 'check_box'}", "[1]", "true"},
      {"{type: 'button'}", "['Caption']", "undefined"},
      {"{type: 'progress_bar'}", "[50]", "undefined"},
      {"{type: 'list_box'}", "[{old: 1}, {b: 0, 10: -2, 9: 3, '\u5C71': -4}]",
       "{\"9\":3,\"10\":-2,\"b\":-1,\"\u5C71\":-4}"},
      {"{type: 'popup'}", "[{a: 1, b: -2147483648}]", R"({"a":1,"b":-2147483647})"},
      {"{type: 'edit_text', PopupEdit: true, SpinEdit: true}", "[{a: -1, b: 2}]", R"("b")"},
      {"{type: 'hier_list_box'}", "[{old: 1}, {a: {x: 3, y: {z: 0}}, b: -4}]", R"({"a":{"x":3,"y":{"z":0}},"b":-4})"},
      {"{type: 'multi_column_list'}",
       "[{aColumns: [{Name: 'n', UI: 'N', width: -1}, {Name: '\u5C71', width: 1e12}], aRows: [{n: 'old'}, {}]},"
       " {aRows: [{n: 5, '\u5C71': 'x', other: 'y'}]}]",
       "{\"aRows\":[{\"Select\":false,\"n\":\"5\",\"\u5C71\":\"x\"}]}"},
      {"{type: 'multi_column_list'}", "[5, {aRows: 'x', aColumns: []}, {}]", R"({"aRows":[]})"},
  };
  for (const auto& [element, loaded, stored] : cases) {
    // Each load also names "none", an item that the dialog does not have, so an unknown id must
    // not disturb the values beside it.
    console(within(element, std::string(loaded) + ".forEach(function (v) { d.load({elem: v, none: v}) }); " +
                                "say(JSON.stringify(d.store().elem))"));
    EXPECT_EQ(printed(), stored) << element;
  }
}

TEST_F(ElementValuesTest, picturesAreReadNoFurtherThanTheirSize) {
  // The second value is the sum of all the counts that read() was asked for. A picture needs four
  // bytes for each pixel: 32 * 32 * 4 = 4096 and 1 * 4096 * 4 = 16384. A side of 4097 is refused
  // before anything is read, and so is -2 by -2, although its product is positive.
  const std::pair<const char*, const char*> cases[] = {{"width: 32, height: 32", "4096"},
                                                       {"width: 4097, height: 1", "0"},
                                                       {"width: -2, height: -2", "0"},
                                                       {"width: 0, height: 'high'", "0"},
                                                       {"width: 1, height: 4096", "16384"}};
  for (const auto& [size, bytes] : cases) {
    // The stream answers in hexadecimal, two characters for each byte, so 'ff'.repeat(c) is
    // exactly the c bytes that were asked for.
    guest(within("{type: 'image'}", std::string("var n = 0; d.load({elem: {") + size +
                                        ", read: function (c) { n += c; return 'ff'.repeat(c) }}}); say(n)"));
    EXPECT_EQ(printed(), bytes) << size;
  }
  // An error thrown by the stream must stay inside load. If it came out, the catch in within()
  // would speak in place of 'on'.
  guest(within("{type: 'image'}", "d.load({elem: {width: 9, height: 9, read: function () { throw 1 }}}); say('on')"));
  EXPECT_EQ(printed(), "on");
}

TEST_F(ElementValuesTest, ourOwnCallBacksMayLoadLongListsAndLargePictures) {
  // That is 5000 rows of 120 characters, 600000 in all, and the count of stored rows shows that
  // none was cut off.
  console(within("{type: 'multi_column_list'}",
                 "for (var rows = []; rows.length < 5000;) rows.push({who: 'x'.repeat(120)});"
                 "d.load({elem: {aColumns: [{Name: 'who'}], aRows: rows}}); say(d.store().elem.aRows.length)"));
  EXPECT_EQ(printed(), "5000");
  // The whole picture must be asked for: 512 * 256 * 4 = 524288 bytes.
  console(within("{type: 'image'}",
                 "var n = 0; d.load({elem: {width: 512, height: 256, read: function (c) { n += c; return "
                 "'ff'.repeat(c) }}}); say(n)"));
  EXPECT_EQ(printed(), "524288");
}

TEST_F(ElementValuesTest, aStreamInATableMayTurnThePage) {
  // The name of the column is a stream, so script runs in the middle of load, and this one puts a
  // new page into the very dialog that is being loaded. The flag lets it turn the page only once.
  // '41' is the letter A in hexadecimal, which is why the row's key A finds its column. The table
  // must hold the row afterwards, although the elements were replaced under the load.
  guest(within("{type: 'multi_column_list'}", R"js(
    var isTurned = false, turner = {read: function () {
      if (isTurned) return '';
      isTurned = true;
      app.execDialog({monitor: {description: {elements: [e]}}, inheritDialog: d});
      return '41';
    }};
    d.load({elem: {aColumns: [{Name: turner}], aRows: [{A: 'cell'}]}});
    say(JSON.stringify(d.store().elem)))js"));
  EXPECT_EQ(printed(), R"({"aRows":[{"A":"cell","Select":false}]})");
}

TEST_F(ElementValuesTest, whatMakesNoDialogIsAnErrorAndShowsNoOldOne) {
  // The definitions fail in different ways: no object, no description, 10000 elements side by
  // side, 10000 levels of views or of sums, a list as a width, and a view that holds itself twice,
  // so that its elements double at each level and never end.
  const char* const definitions[] = {
      "5",
      "{}",
      "{description: 'text'}",
      "{description: {elements: Array(10001).join('x').split('').map(function () { return {type: 'gap'} })}}",
      "{description: nest(10000, function (d) { return {type: 'view', elements: [d]} })}",
      "{description: {width: nest(10000, function (d) { return {sum: [d]} })}}",
      "{description: {width: [1, 2]}}",
      "(function () { var d = {type: 'view'}; d.elements = [d, d]; return {description: d} })()",
  };
  // nest() wraps an empty object n times. A good dialog is measured first, so that there is an old
  // one which a failing definition could wrongly fall back on.
  console(
      "function nest(n, wrap) { for (var d = {}; n--;) d = wrap(d); return d } void app.measureDialog({description: "
      "{}})");
  for (const char* definition : definitions)
    for (const char* method : {"execDialog", "measureDialog"}) {
      // The '>' stands before the code so that ends_with(">14") matches the whole number and not
      // the tail of a longer one. Without an error, no '>' is printed.
      console(std::string("try { app.") + method + "(" + definition + ") } catch (e) { '>' + e.errorCode }");
      EXPECT_TRUE(printed().ends_with(">14")) << method << definition;
    }
  // The values have a limit of depth as well as the layouts. Only the start of the output is
  // compared, so the test leaves open what the script says after the message.
  console(
      within("{type: 'hier_list_box'}", "d.load({elem: nest(10000, function (d) { return {x: d} })}); say('taken')"));
  EXPECT_TRUE(printed().starts_with("The value is nested too deeply"));
  // A depth of 120 is still allowed, so the limit must not be drawn so tight that ordinary nesting
  // fails.
  console(
      "app.execDialog({description: nest(120, function (d) { return {name: 'Deep', type: 'view', elements: [d]} })})");
  EXPECT_TRUE(showsWindow("Deep"));
}

TEST_F(ElementValuesTest, methodsWorkOnlyOnTheirOwnKindOfObject) {
  // Object.create(d) inherits store from the dialog without being one, so a check that merely
  // finds the dialog by way of the prototype would let it through. The four wrong receivers give
  // 14 each. The last call, a comment's method on a dialog, throws to the catch of within() and
  // gives 13.
  console("var comment = this.addAnnot({}), doc = this;" +
          within("{type: 'gap'}",
                 "[comment, doc, {}, Object.create(d)].forEach(function (other) {"
                 "  try { d.store.call(other) } catch (e) { say(e.errorCode) } });"
                 "comment.getProps.call(d)"));
  EXPECT_EQ(printed(), "14|14|14|14|13");
}

// Not run under the sanitizers: the memory that they take counts against the limit of a document's script.
using LongListsTest = ElementValuesTest;

TEST_F(LongListsTest, listsOfStrangersStayUsable) {
  // The default time could end the script before the lists are filled, and the test is about size,
  // not speed.
  viewer::ScriptEngine::get().setLongestTime(std::chrono::minutes(1));
  // The lists are filled by a button and not in initialize, so the elements are already on the
  // screen when 20000 items and 5000 columns arrive. Nothing is compared but the end: the dialog
  // must still answer a click on OK.
  guest(R"js(
    for (var many = {}, columns = [], i = 0; i < 20000; ++i) many[i] = -1;
    for (i = 0; i < 5000; ++i) columns.push({Name: i});
    app.execDialog({
      description: {elements: [{type: 'popup', item_id: 'popp'}, {type: 'list_box', item_id: 'list'},
        {type: 'edit_text', item_id: 'comb', PopupEdit: true, SpinEdit: true}, {type: 'multi_column_list', item_id: 'tabl'},
        {type: 'button', item_id: 'fill', name: 'Fill'}, {type: 'ok'}]},
      fill: function (d) { d.load({popp: many}); d.load({list: many}); d.load({comb: many}); d.load({tabl: {aColumns: columns}}) }}))js");
  click("Fill");
  click("OK");
  EXPECT_EQ(printed(), "ok");
}

TEST_F(ElementValuesTest, aPageOfThePreferencesValidatesAndCommits) {
  // validate refuses an empty server, which is what initialize loads. The notifier makes a click
  // on the check box call used(), where store('used') must give that item alone and store('none')
  // an empty object.
  console(R"js(var page = {
      description: {elements: [{type: 'static_text', name: 'Server:'}, {type: 'edit_text', item_id: 'srvr'},
                               {type: 'check_box', item_id: 'used', name: 'Use it'}]},
      initialize: function (d) { d.load({srvr: ''}); d.createNotifier({used: true}) },
      used: function (d) { say(JSON.stringify(d.store('used')) + JSON.stringify(d.store('none'))) },
      validate: function (d) { return d.store('srvr').srvr !== '' },
      commit: function (d) { say(d.store('srvr').srvr) }, destroy: function () { say('destroy') }})js");
  // The getter is static so that the lambdas below can use it without a capture, and so still
  // convert to plain function pointers. It evaluates its source at each call.
  static constexpr auto getter = [](const char* source) {
    QSValue value = QSHFT::newValue(QSHFT::applicationContext(), kEngineOwns);
    QSHFT::evaluate(QSHFT::applicationContext(), source, value);
    return QSHFT::valueToObject(value, kEngineOwns);
  };
  TDMCreatePrefsPanel([] { return getter("page"); }, "Servers", "JSServers");
  TDMCreatePrefsPanel([] { return getter("null"); }, "Nothing", "JSNothing");
  // The second round shows that a page can be built again after its destroy, and starts empty
  // again.
  for (const char* server : {"first", "second"}) {
    choose({"Edit", "Preferences..."});
    click("Servers");
    click("Use it");
    // The definition of this page is null, so nothing may be left in view from the page before.
    click("Nothing");
    EXPECT_FALSE(shows("Use it"));
    // OK is pressed while the other page is in front. The empty server must stop it and bring the
    // refused page back, so the field can be filled in next.
    click("OK");
    ASSERT_TRUE(shows("Use it"));
    click(item("srvr"));
    type(server);
    click("OK");
    // commit and destroy stand here once each, since the first OK was refused.
    EXPECT_EQ(printed(), std::string(R"({"used":true}{}|)") + server + "|destroy");
  }
}
