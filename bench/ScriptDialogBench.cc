// Dialogs and views by script, from the call to the screen.
#include <gtk/gtk.h>

#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "host/script/ScriptRunner.h"
#include "host/widgets/Views.h"
#include "host/widgets/Window.h"
#include "plugin/script/views/CJSHVViewObj.h"
#include "tests/support/TestScreen.h"
#include "tests/support/driver/ViewerLoop.h"

namespace {

using namespace viewer;

// Ten rows of five elements make the fifty; the buttons come on top. Both `initialize` functions
// leave their dialog in the global `shown`, through which later scripts reach it. `rows` mixes the
// order: 7919 shares no factor with 5,000 or 20,000, so each number comes once, as in 0, 2919, 838
// for 5,000. The keys `list` and `rich` in the data match the item_ids in the description.
constexpr const char* kDefinitions = R"js(
  function fifty() {
    for (var rows = [], i = 0; i < 10; ++i)
      rows.push({type: 'view', align_children: 'align_row', elements: [{type: 'static_text', name: 'Label:'},
          {type: 'edit_text'}, {type: 'popup'}, {type: 'check_box', name: 'Box'}, {type: 'slider'}]});
    return {description: {elements: rows.concat({type: 'ok_cancel'})}, initialize: function (d) { shown = d }};
  }
  var list = {description: {elements: [{type: 'multi_column_list', item_id: 'list'}, {type: 'list_view', item_id: 'rich'}]},
              initialize: function (d) { shown = d }};
  function rows(count, make) { for (var all = []; all.length < count;) all.push(make(all.length * 7919 % count)); return all }
  function table(count) {
    return {list: {aColumns: [{Name: 'a'}, {Name: 'b'}, {Name: 'c'}],
                   aRows: rows(count, function (n) { return {a: 'Row ' + n, b: 'Ann', c: 'Accepted'} })}};
  }
  function rich(count) {
    return {rich: {vHeadings: ['Name', 'Who', ['When', 'Date']],
                   vItems: rows(count, function (n) { return ['Row ' + n, 'Ann', 'D:20060102'] })}};
  })js";

// Returns when the viewer is idle, in a dialog or not.
void run(const std::string& source) {
  // Posted rather than called, because execDialog doesn't return while its dialog is open. The
  // task has its own copy of the source.
  driver::postToViewer([source] {
    if (!runTrustedScript(TrustedEvent::kConsole, {}, source, "bench").isDone) std::abort();
  });
  driver::runViewerUntilIdle();
}

// The screen has to be there before the plug-in starts, and the definitions before any script that
// uses them.
void prepare() {
  startTestScreen();
  bench::startPlugin();
  run(kDefinitions);
}

// In a dialog that stays open for as long as the work lives.
bench::Measurement::Work inDialog(const std::string& definition, const std::string& setUp, const std::string& source) {
  prepare();
  run("app.execDialog(" + definition + ")");
  // Comes after the dialog has opened, because it may already use `shown` to load rows.
  run(setUp);
  // Owns nothing, but a shared_ptr calls its deleter for a null pointer too. So the dialog ends
  // when the last copy of the work goes.
  const std::shared_ptr<void> closer(nullptr, [](void*) { run("shown.end('ok')"); });
  return [closer, source] { run(source); };
}

// Uses the same `list` definition as the dialogs, but in a view inside a window, without
// execDialog. The rows are made beforehand, so that the work measures only loading them.
bench::Measurement::Work inView(int count) {
  prepare();
  run("var value = rich(" + std::to_string(count) + ")");
  const auto window = std::make_shared<OwnedWindow>(&Widget::make<Window>(nullptr));
  const ScriptBracket bracket(QSHFT::applicationContext());
  const ScriptObject definition(scriptProperty(QSHFT::globalObject(QSHFT::applicationContext()), "list"));
  const auto view = std::make_shared<CJSHVViewObj>(definition, viewOf(*window->get()));
  view->DoSetupOfHVView();
  window->get()->open();
  // Holds the window and the view, as the script has to find them alive in each round.
  return [window, view] { run("shown.load(value)"); };
}

const bench::Measurement all[] = {
    {"window: script, a dialog of 50 elements",
     [] {
       prepare();
       return [] {
         run("app.execDialog(fifty())");
         // Without this each round would leave another dialog open, and later rounds would measure
         // something else.
         bench::uncounted([] { run("shown.end('ok')"); });
       };
     }},
    {"window: script, the next page of 50 elements",
     [] { return inDialog("fifty()", "", "app.execDialog({monitor: fifty(), inheritDialog: shown})"); }},
    {"window: script, load 5,000 rows",
     [] { return inDialog("list", "var value = table(5000)", "shown.load(value)"); }},
    {"window: script, load 20,000 rows",
     [] { return inDialog("list", "var value = table(20000)", "shown.load(value)"); }},
    {"window: script, store 5,000 rows",
     [] { return inDialog("list", "shown.load(table(5000))", "void shown.store()"); }},
    {"window: script, store 20,000 rows",
     [] { return inDialog("list", "shown.load(table(20000))", "void shown.store()"); }},
    {"window: script, 5,000 rows into a sorted view", [] { return inView(5000); }},
    {"window: script, 20,000 rows into a sorted view", [] { return inView(20000); }},
};

}  // namespace
