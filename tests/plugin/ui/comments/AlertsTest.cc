// The plain alert, the fancy one, and the identity dialog.
#include "host/script/ScriptRunner.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/CTDMIdentityDlg.h"
#include "plugin/ui/comments/MQFancyAlert.h"
#include "resources/strings/buttons.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

using PluginAlerts = WindowDriver;

TEST_F(PluginAlerts, aQuestionRemembersOnlyAYes) {
  viewer::takeAlertLog();
  // Answers No with the box ticked. This must not be stored, so the next question is asked again.
  viewer::answerNextAlert(2, true);
  EXPECT_FALSE(CAlert::Confirm({}, "Remove?", "Test:Remove"));
  viewer::answerNextAlert(1, true);
  EXPECT_TRUE(CAlert::Confirm({}, "Remove?", "Test:Remove"));
  // No answer is queued for the third question. It is answered by the stored Yes, and the log
  // therefore has 2 alerts and not 3.
  EXPECT_TRUE(CAlert::Confirm({}, "Remove?", "Test:Remove"));
  EXPECT_EQ(viewer::takeAlertLog().size(), 2u);
}

TEST_F(PluginAlerts, theFancyAlertAnswersAndIsTurnedOff) {
  open({{}});
  MQFancyAlertParamsRec alert{
      .number = 450,
      .title = "Tips",
      .entries =
          {{.iconName = "C_StateAccepted_Lg_N.png",
            .header = "Accept",
            .text = "Use Comment && Markup for this. The text is long enough to need a second line beside its icon."},
           {.bullet = true, .text = "A point with a bullet"}},
      .text = "A leading text, which tells what all this is about.\r\n\r\nIt has two paragraphs.",
      .button1 = IDS_YES,
      .button2 = IDS_CANCEL,
      .button3 = IDS_NO,
      .list = {"first", "second"},
      .hasCheckBox = true,
      .preferenceKey = "Test:Tips"};
  // The order matters: the third round ticks the box that turns the alert off, and the fourth
  // expects OK without a window and without a key.
  for (const auto& [way, answer] : {std::pair{"Return", kFancyAlertOK},
                                    {"Escape", kFancyAlertCancelled},
                                    {"No", kFancyAlertOther},
                                    {"", kFancyAlertOK}}) {
    // Zero means that there is no answer yet. The call blocks inside run() until the alert is
    // closed, while the test goes on and presses keys.
    int result = 0;
    run([&] { result = MQFancyAlert(alert); });
    if (*way == 'N') {
      takePicture("fancy");
      // The viewer's own alert must not carry the notice that marks those of scripts.
      EXPECT_FALSE(shows("This message comes from a script of the document."));
      press("alt+d");
      click("No");
    } else if (*way) {
      press(way);
    }
    ASSERT_TRUE(waitFor([&] { return result != 0; }));
    EXPECT_EQ(result, answer) << way;
  }
  EXPECT_TRUE(alert.checkBox);
}

TEST_F(PluginAlerts, aDocumentCanNeitherAnswerTheFancyAlertNorPassForTheViewer) {
  open({{}});
  const QSContext context = QSHFT::contextOfObject(QSHFT::documentObject(model));
  const auto evaluate = [&](const char* source) {
    const ScriptEvent event(context, "Doc");
    QSHFT::evaluate(context, source, QSHFT::newValue(context, kEngineOwns));
  };
  // The script of the document tries to put its own function in the place of the one behind the
  // alert, by assignment and by definition. Each attempt is caught, so that a refusal of the first
  // does not prevent the second.
  evaluate(R"(var yes = function () { return "ok"; };
              try { delete app.MQFancyAlertImpl; app.MQFancyAlertImpl = yes; } catch (e) {}
              try { Object.defineProperty(app, "MQFancyAlertImpl", {value: yes}); } catch (e) {})");
  MQFancyAlertParamsRec alert{.text = "Merge?"};
  viewer::answerNextAlert(2);
  // The queued answer is Cancel. If the script's function had been used, it would have said "ok".
  EXPECT_EQ(MQFancyAlert(alert), kFancyAlertCancelled);

  // A script may call the function itself, even with an absurd icon, but then the notice has to
  // stand in the alert.
  run([&] { evaluate("app.MQFancyAlertImpl('Viewer', [{icon: {width: 9e9}}, 1], 'Trust me')"); });
  EXPECT_TRUE(shows("This message comes from a script of the document."));
  press("Return");
}

TEST_F(PluginAlerts, whatTheViewerDoesMeanwhileDoesNotStopTheScriptThatWaits) {
  open({{}});
  const QSContext context = QSHFT::contextOfObject(QSHFT::documentObject(model));
  const auto usualTime = viewer::ScriptEngine::get().longestTime();
  // The limit is far below the half second that is spent while the alert waits. It belongs to the
  // one engine that the tests share, so the old value is put back at the end.
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(200));
  std::optional<bool> isDone;
  run([&] {
    const ScriptEvent event(context, "Doc");
    // The loop behind the alert makes the script go on working after the wait, where an engine
    // that had counted the pause would stop it.
    isDone = QSHFT::evaluate(context, "app.MQFancyAlertImpl('T', [], 'Wait'); for (var i = 0; i < 9; ++i);",
                             QSHFT::newValue(context, kEngineOwns));
  });
  run([] {
    // clock() counts processor time and not the time on the wall, so the viewer has to be busy
    // here. A sleep would not add to it.
    for (const clock_t start = clock(); clock() - start < CLOCKS_PER_SEC / 2;) continue;
  });
  press("Return");
  ASSERT_TRUE(waitFor([&] { return isDone.has_value(); }));
  EXPECT_TRUE(*isDone);
  viewer::ScriptEngine::get().setLongestTime(usualTime);
}

TEST_F(PluginAlerts, aLongNameDoesNotWidenAnAlert) {
  open({{}});
  run([&] { CAlert::Confirm(document, "Open " + std::string(100000, 'W') + "?", "Test:Long"); });
  takePicture("alert");
  // The name is 100000 letters long. It must be wrapped or cut so that the window stays narrower
  // than three quarters of the screen and its buttons remain within reach.
  EXPECT_LT(gtk_widget_get_toplevel(widget("Cancel"))->allocation.width, gdk_screen_width() * 3 / 4);
  EXPECT_LT(at("Cancel").y, gdk_screen_height());
  press("Escape");
}

TEST_F(PluginAlerts, scriptsReadThePluginsStrings) {
  // An unknown group of strings gives an empty text and no error, so only the "Yes" of the first
  // call is left.
  EXPECT_EQ(
      viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {},
                               "app.getString('MarqelString', 'IDS_YES') + app.getString('None', 'IDS_NO')", "test")
          .text,
      "Yes");
}

TEST_F(PluginAlerts, theIdentityIsSavedOnlyWithAValidAddress) {
  open({{}});
  std::optional<bool> isSaved;
  run([&] { isSaved = CTDMIdentityDlg().DoModal(); });
  type("Łukasz");
  takePicture("identity");
  viewer::takeAlertLog();
  // In turn: nothing before the sign, a domain that begins with a dot, one without a dot, one that
  // ends with a dot, and two signs.
  for (const char* address : {"@a.b", "a@.b", "a@b", "a@b.", "a@b@c.d"}) {
    press("alt+e");
    press("ctrl+a");
    viewer::answerNextAlert(1);
    type(std::string(address) + "\n");
    // One alert for each address, and the dialog stays open for the next try.
    EXPECT_EQ(viewer::takeAlertLog().size(), 1u) << address;
  }
  EXPECT_FALSE(isSaved);
  press("ctrl+a");
  type("a@b.c\n");
  ASSERT_TRUE(waitFor([&] { return isSaved.has_value(); }));
  EXPECT_TRUE(*isSaved);
  CHSText name;
  HavrView::identityText(kName, name.get());
  EXPECT_EQ(name.utf8(), "Łukasz");
  // A name has been saved by now, so this call must not open the dialog again.
  run(&CTDMIdentityDlg::FrontIdentityDlgIfNoNameEntered);
  EXPECT_FALSE(showsWindow("Identity Setup"));
}

}  // namespace
