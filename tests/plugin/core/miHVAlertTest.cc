/*
 * Puts a stub in place of the host's alert box, so that button numbers can be fed to miHVAlert and
 * its named answers compared without a window.
 */
#include <gtest/gtest.h>

#include "plugin/core/HostExceptions.h"
#include "plugin/core/miHVAlert.h"

namespace {

// Set by the test before each call; a negative number makes the stub raise.
int32_t pressedButton;

int32_t answerAlert(HVAlert*) {
  if (pressedButton < 0) raiseHostError(kErrorGeneric);
  return pressedButton;
}

}  // namespace

TEST(miHVAlert, NamesTheAnswer) {
  const HostProcedure shown = gHavrViewHFT->entry(HavrView::showAlert.selector);
  gHavrViewHFT->provide<HavrView::showAlert, &answerAlert>();
  // The kind gives a button its meaning: 2 is cancel with OK and Cancel, but no with Yes and No.
  const struct {
    HVAlertKind kind;
    int32_t button;
    HVAnswer answer;
  } cases[] = {
      {kAlertOK, 1, HVAnswer::ok},
      {kAlertOKCancel, 2, HVAnswer::cancel},
      {kAlertYesNo, 1, HVAnswer::yes},
      {kAlertYesNo, 2, HVAnswer::no},
      {kAlertYesNo, 0, HVAnswer::none},
      {kAlertYesNoCancel, 3, HVAnswer::cancel},
      {kAlertYesNoCancel, -1, HVAnswer::none},  // the box failed
  };
  for (const auto& [kind, button, answer] : cases) {
    pressedButton = button;
    EXPECT_EQ(miHVAlert({}, kAlertQuestion, kind, "Replace?"), answer) << kind << " " << button;
  }
  // The table is shared, so later tests need the real entry back.
  gHavrViewHFT->setEntry(HavrView::showAlert.selector, shown);
}
