/*
 * Fills in the viewer's alert record, shows it and turns the number of the pressed button into an
 * HVAnswer. miHVAlertCode makes its text and goes on to miHVAlert, which passes null labels to
 * miHVAlertEx, the one place that calls the viewer.
 */
#include "plugin/core/miHVAlert.h"

#include "plugin/core/HostExceptions.h"

namespace {

// The viewer numbers the buttons from 1 in the order in which their kind names them.
HVAnswer answerOf(HVAlertKind kind, int32_t button) {
  // Keeps the index below inside its row. The 0 of a failed call ends here too.
  if (button < 1 || button > 3) return HVAnswer::none;
  constexpr HVAnswer none = HVAnswer::none, ok = HVAnswer::ok, cancel = HVAnswer::cancel;
  // The rows are found by the numeric value of the kind, so a new kind needs its row at that same
  // place.
  constexpr HVAnswer answers[][3] = {{none, none, none},
                                     {ok, none, none},
                                     {ok, cancel, none},
                                     {HVAnswer::yes, HVAnswer::no, none},
                                     {HVAnswer::yes, HVAnswer::no, cancel}};
  return answers[kind][button - 1];
}

}  // namespace

HVAnswer miHVAlertEx(HVDoc document, HVAlertIcon icon, HVAlertKind kind, const CHSText& message, const CHSText& first,
                     const CHSText& second, const CHSText& third, bool beep) {
  HVAlert alert;
  alert.document = document;
  alert.icon = icon;
  alert.message = message.get();
  alert.beep = beep;
  alert.buttons[0].label = first.get();
  alert.buttons[1].label = second.get();
  alert.buttons[2].label = third.get();
  alert.kind = kind;
  // Stays 0 when showAlert raises inside guarded, and so becomes none.
  int32_t button = 0;
  guarded([&] { button = HavrView::showAlert(&alert); });
  return answerOf(kind, button);
}

HVAnswer miHVAlert(HVDoc document, HVAlertIcon icon, HVAlertKind kind, const CHSText& message, bool beep) {
  return miHVAlertEx(document, icon, kind, message, nullptr, nullptr, nullptr, beep);
}

HVAnswer miHVAlertCode(HVDoc document, HVAlertIcon icon, HVAlertKind kind, StrIDS message, const CHSText& replacement,
                       bool beep) {
  CHSText text;
  // When the text cannot be made, no box is shown and the answer is none.
  const bool isMade = guarded([&] {
    text.set(message);
    if (replacement.get()) text.replace("%s", replacement);
  });
  return isMade ? miHVAlert(document, icon, kind, text, beep) : HVAnswer::none;
}
