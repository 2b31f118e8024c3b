/*
 * Turns a script's definition into a page of the preferences when the page is loaded, then passes
 * the user's changes on to the core.
 */
#include "plugin/script/dialogs/CJSTDMPrefsPanel.h"

CJSTDMPrefsPanel::CJSTDMPrefsPanel(Getter* getter, std::string name, HSAtom key)
    : CHavrTDMPrefsPanel(std::move(name), CJSTDMCoreImpl::kLayoutName, key), getter_(getter) {}

void CJSTDMPrefsPanel::Load(UITItem parent, HVRect* bounds) {
  const bool isLoaded = guarded([&] {
    const ScriptBracket bracket(QSHFT::applicationContext());
    // The getter is emptied before it is called, so it is asked once even if it raises. A later
    // Load() finds core_ set and only converts again.
    if (QSObject definition = getter_ ? std::exchange(getter_, nullptr)() : nullptr)
      core_.emplace(
          definition, false, [this](int32_t id) { return getItem(id); }, nullptr);
    if (!core_) return;
    core_->ConvertAndSaveJSFile();
    CHavrTDMPrefsPanel::Load(parent, bounds);
  });
  if (!isLoaded) printLastHostError();
}

void CJSTDMPrefsPanel::Show(bool on) { on&& JSCB("show") ? CHavrTDMPrefsPanel::Show() : Hide(); }

void CJSTDMPrefsPanel::Notify(ITDMNotifier notifier) {
  if (core_ && notifier.isUserChange()) core_->runCallbackOf(notifier.getItem().getId());
}
