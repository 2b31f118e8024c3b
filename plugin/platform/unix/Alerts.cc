/*
 * Shows alerts with one of four sets of buttons and translates the button pressed into an answer.
 * mdAlert only prepares a message from the resources and leaves the rest to mdAlertText.
 */
#include "plugin/platform/unix/Alerts.h"

#include "host/api/Unix.h"
#include "plugin/core/text/CHSText.h"

namespace {

struct Button {
  MDAnswer answer;
  const char* key;  // of the label in the viewer's language
  const char* label;
};
constexpr Button kOK{MDAnswer::ok, "hvOKButton", "OK"};
constexpr Button kCancel{MDAnswer::cancel, "hvCancelButton", "Cancel"};
constexpr Button kYes{MDAnswer::yes, "hvYesButton", "Yes"};
constexpr Button kNo{MDAnswer::no, "hvNoButton", "No"};

// The value of MDButtons is the index, so the rows must keep the order of that enumeration. Unused
// places are null and end the loop over the labels.
constexpr const Button* kSets[][3] = {{&kOK}, {&kOK, &kCancel}, {&kYes, &kNo}, {&kYes, &kNo, &kCancel}};

}  // namespace

MDAnswer mdAlertText(HVAlertIcon icon, MDButtons buttons, const std::string& message) {
  const auto& set = kSets[int(buttons)];
  const char* labels[3] = {};
  int32_t count = 0;
  for (; count < 3 && set[count]; ++count)
    labels[count] = Unix::windowString(Unix::applicationWindow(), set[count]->key, set[count]->label);
  const int32_t pressed = HavrView::showButtonAlert(icon, message.c_str(), labels[0], labels[1], labels[2], true);
  // Buttons are numbered from 1, and any number out of range counts as the last button. With Yes,
  // No and Cancel, 2 gives No and 0 gives Cancel.
  return set[1 <= pressed && pressed <= count ? pressed - 1 : count - 1]->answer;
}

MDAnswer mdAlert(HVAlertIcon icon, MDButtons buttons, StrIDS message, const std::string& replacement) {
  CHSText text;
  text.set(message);
  text.replace("%s", replacement);
  return mdAlertText(icon, buttons, text.utf8());
}
