// The base of the plug-in's pages in the preferences window. The object lasts; its items are built each time the
// window shows the page, and live from InitSelf to DestroySelf.
#pragma once

#include <string>

#include "host/api/dialogs/DialogWindows.h"
#include "plugin/ui/framework/dialogs/CUITItem.h"
#include "resources/StrIDS.h"

class CHavrTDMPrefsPanel {
 public:
  CHavrTDMPrefsPanel(StrIDS name, int32_t layout, HSAtom panel);
  CHavrTDMPrefsPanel(std::string name, std::string layoutName, HSAtom panel);
  virtual ~CHavrTDMPrefsPanel();
  CHavrTDMPrefsPanel(const CHavrTDMPrefsPanel&) = delete;
  CHavrTDMPrefsPanel& operator=(const CHavrTDMPrefsPanel&) = delete;

  // Raises when the layout is missing or broken.
  virtual void Load(UITItem parent, HVRect* bounds);
  virtual void Show(bool = true) { item_.setVisible(true); }
  virtual void Hide() { item_.setVisible(false); }
  virtual void InitSelf() = 0;
  virtual bool Validate() = 0;
  virtual void Save() = 0;
  virtual void DestroySelf() = 0;
  virtual void Notify(ITDMNotifier notifier) {}
  virtual bool IsPreferredPanel() { return false; }

  const std::string& GetName() const { return name_; }
  // Null when the page has no such item, or is not loaded.
  ITDMItem getItem(int32_t id) const;
  ITDMItem getItem(const char* name) const { return getItem(itemId(name)); }

 private:
  void InitPrefsPanel(HSAtom panel);
  void dispose();

  std::string name_, layoutName_;
  int32_t layout_ = 0;
  CUITItem item_;
  HVPreferencePanel record_;
};
