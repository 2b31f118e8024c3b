/*
 * Queues an answer, asks a yes-or-no question through the API and checks what the record and the
 * log hold afterwards.
 */
#include <gtest/gtest.h>

#include "host/api/HavrView.h"
#include "host/core/Texts.h"
#include "host/widgets/Alerts.h"
#include "tests/support/QueuedAnswers.h"

namespace {

TEST(Alerts, theRecordGetsAnswerAndCheckBoxBack) {
  const viewer::OwnedText message(viewer::newText("Continue?"));
  HVAlert alert;
  alert.message = message.get();
  alert.kind = kAlertYesNo;
  alert.checkBoxShown = true;
  // Must come before showAlert, which takes the answer from the queue: 2 becomes its result, true
  // the state of the check box.
  viewer::answerNextAlert(2, true);
  EXPECT_EQ(HavrView::showAlert(&alert), 2);
  EXPECT_TRUE(alert.checkBox);
  EXPECT_EQ(viewer::takeAlertLog().back(), "Continue?");
}

}  // namespace
