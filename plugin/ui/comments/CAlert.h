// The viewer's plain alert: a message, up to three buttons, and perhaps a check box. No host error gets out of here.
//
//   if (CAlert::Confirm(document, IDS_..., "Marqel:Something", kAlertQuestion)) ...
#pragma once

#include <optional>

#include "host/api/HavrView.h"
#include "plugin/ui/comments/AlertText.h"

class CAlert {
 public:
  using iconType = int32_t;  // kAlertWrong, kAlertCaution, kAlertNote, kAlertQuestion

  void setTitle(AlertText title) { title_ = std::move(title); }
  void setMessage(AlertText message) { message_ = std::move(message); }
  void setIcon(iconType icon) { icon_ = icon; }
  void setBeep(bool on) { beeps_ = on; }
  // 1, 2 or 3; any other is 1. Without a label it has the viewer's own, and so has the check box.
  void setButton(int32_t number, AlertText label = {});
  void setCheckBox(bool initial) { setCheckBox({}, initial); }
  void setCheckBox(AlertText label, bool initial);
  bool getCheckBox() const { return isTicked_; }

  // The number of the pressed button; 0 for none.
  int32_t execute(HVDoc document);

  // With a key these have a check box that turns them off. A question that is turned off is answered with yes.
  static void Message(HVDoc document, AlertText text, const char* key = nullptr, iconType icon = kAlertNote,
                      bool beep = false);
  static bool Confirm(HVDoc document, AlertText text, const char* key = nullptr, iconType icon = kAlertQuestion,
                      bool beep = false);
  // The same as a fancy alert; the note may be empty. Host errors pass.
  static void DoAnnotAlert(AlertText title, AlertText paragraph, AlertText note, const char* key);

  static void SetSavedReturnValue(const char* key, int32_t value);
  static int32_t GetSavedReturnValue(const char* key);  // 0 when there is none

 private:
  static CAlert withOKButton(AlertText text, const char* key, iconType icon, bool beep);

  AlertText title_, message_;
  std::optional<AlertText> buttons_[3], checkBox_;
  iconType icon_ = kAlertNoIcon;
  bool beeps_ = false, isTicked_ = false;
};
