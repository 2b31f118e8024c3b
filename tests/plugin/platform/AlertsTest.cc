/*
 * Checks which answer an alert gives for each button and that its text is shown unchanged. An
 * answer is queued first, then the alert takes it without a user, so every alert needs its own
 * answer beforehand.
 */
#include "plugin/platform/unix/Alerts.h"
#include "resources/strings/fonts.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WithPlugin.h"

TEST_F(WithPlugin, eachButtonHasItsAnswer) {
  const struct {
    MDButtons buttons;
    int pressed;  // 0: closed without a button
    MDAnswer answer;
  } cases[] = {
      {MDButtons::ok, 1, MDAnswer::ok},           {MDButtons::ok, 0, MDAnswer::ok},
      {MDButtons::okCancel, 1, MDAnswer::ok},     {MDButtons::okCancel, 0, MDAnswer::cancel},
      {MDButtons::yesNo, 1, MDAnswer::yes},       {MDButtons::yesNo, 2, MDAnswer::no},
      {MDButtons::yesNoCancel, 2, MDAnswer::no},  {MDButtons::yesNoCancel, 3, MDAnswer::cancel},
      {MDButtons::yesNoCancel, 1, MDAnswer::yes}, {MDButtons::yesNoCancel, 0, MDAnswer::cancel},
  };
  // Buttons count from 1. Closing the window gives cancel where there is such a button, and ok
  // where ok is the only one.
  for (const auto& [buttons, pressed, answer] : cases) {
    viewer::answerNextAlert(pressed);
    EXPECT_EQ(mdAlertText(kAlertQuestion, buttons, "Go on?"), answer) << int(buttons) << " " << pressed;
  }
}

TEST_F(WithPlugin, aMessageTakesTextFromOutsideAsItIs) {
  // Empties the log, so that only the alert below is in it.
  viewer::takeAlertLog();
  viewer::answerNextAlert(1);
  mdAlert(kAlertNote, MDButtons::ok, IDS_FONTNAME_NORMAL, "100%n of %s");
  EXPECT_EQ(viewer::takeAlertLog(), std::vector<std::string>{"100%n of %s"});
}
