#include "plugin/ui/comments/CAlert.h"

#include "plugin/core/HostExceptions.h"
#include "plugin/ui/comments/MQFancyAlert.h"
#include "resources/strings/buttons.h"

void CAlert::setButton(int32_t number, AlertText label) {
  buttons_[number == 2 || number == 3 ? number - 1 : 0] = std::move(label);
}

void CAlert::setCheckBox(AlertText label, bool initial) {
  checkBox_ = std::move(label);
  isTicked_ = initial;
}

int32_t CAlert::execute(HVDoc document) {
  HVAlert record{.document = document,
                 .title = title_.get(),
                 .icon = icon_,
                 .message = message_.get(),
                 .beep = beeps_,
                 .checkBoxShown = checkBox_.has_value(),
                 .checkBoxLabel = checkBox_ ? checkBox_->get() : nullptr,
                 .checkBox = isTicked_};
  for (int i = 0; i < 3; ++i)
    if (buttons_[i]) record.buttons[i] = {true, buttons_[i]->get()};
  int32_t button = 0;
  guarded([&] { button = HavrView::showAlert(&record); });
  isTicked_ = record.checkBox;
  return button;
}

CAlert CAlert::withOKButton(AlertText text, const char* key, iconType icon, bool beep) {
  CAlert alert;
  alert.setMessage(std::move(text));
  alert.setIcon(icon);
  alert.setBeep(beep);
  alert.setButton(1);
  if (key) alert.setCheckBox(false);
  return alert;
}

void CAlert::Message(HVDoc document, AlertText text, const char* key, iconType icon, bool beep) {
  if (GetSavedReturnValue(key) == 1) return;
  CAlert alert = withOKButton(std::move(text), key, icon, beep);
  alert.execute(document);
  if (alert.getCheckBox()) SetSavedReturnValue(key, 1);
}

// Only a yes is remembered, because what is remembered counts as one.
bool CAlert::Confirm(HVDoc document, AlertText text, const char* key, iconType icon, bool beep) {
  if (GetSavedReturnValue(key) == 1) return true;
  CAlert alert = withOKButton(std::move(text), key, icon, beep);
  alert.setButton(2);
  const bool isYes = alert.execute(document) == 1;
  if (isYes && alert.getCheckBox()) SetSavedReturnValue(key, 1);
  return isYes;
}

void CAlert::DoAnnotAlert(AlertText title, AlertText paragraph, AlertText note, const char* key) {
  MQFancyAlertParamsRec alert{.title = std::move(title),
                              .entries = {{.text = std::move(paragraph)}},
                              .button1 = IDS_OK,
                              .hasCheckBox = true,
                              .preferenceKey = key ? key : ""};
  if (!note.isEmpty()) alert.entries.push_back({.text = std::move(note)});
  MQFancyAlert(alert);
}

void CAlert::SetSavedReturnValue(const char* key, int32_t value) {
  if (key) guarded([&] { HavrView::storeAlertAnswer(key, value); });
}

int32_t CAlert::GetSavedReturnValue(const char* key) {
  int32_t value = 0;
  if (key) guarded([&] { value = HavrView::alertAnswer(key); });
  return value;
}
