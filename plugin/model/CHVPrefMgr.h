// Through it the commenting features read and write preferences: their own, by name, and those of the viewer, by number
// or by section and key.
//
//   if (gCHVPrefMgr->getPref("sideNotes").toHSBool()) ...
//   gCHVPrefMgr->setPref("lastUsedStamp", name);
//
// A preference of our own that was never set, and has no built-in value, is void. Each is stored as soon as it is set.
#pragma once

#include <cstdint>
#include <memory>

#include "host/api/HSExtra.h"
#include "plugin/core/ObserverList.h"
#include "plugin/core/values/CAgg.h"

class CHVPrefMgr {
 public:
  // Hears of every setting, after the value is in force.
  class CHVPrefMgrObserver {
   public:
    virtual ~CHVPrefMgrObserver() = default;
    virtual void prefWasSet(const CEStr& name) = 0;
    virtual void prefWasSet(uint8_t number) {}
    virtual void prefWasSet(const char* section, const char* key, HSEntryKind kind) {}
  };

  CHVPrefMgr();
  CHVPrefMgr(const CHVPrefMgr&) = delete;
  CHVPrefMgr& operator=(const CHVPrefMgr&) = delete;

  const CAgg& getPref(const CEStr& name) const { return prefs_[name]; }
  void setPref(const CEStr& name, CAgg value);

  // The viewer's preferences, by numbers from 0 to 156. Those that a CAgg cannot hold are void and cannot be set.
  static CAgg getPref(uint8_t number);
  void setPref(uint8_t number, const CAgg& value);

  // A missing entry reads as true, -1, -1.0, no atom or an empty value.
  static CAgg getPref(const char* section, const char* key, HSEntryKind kind);
  void setPref(const char* section, const char* key, HSEntryKind kind, const CAgg& value);

  void addObserver(CHVPrefMgrObserver* observer) { observers_.add(observer); }
  void removeObserver(CHVPrefMgrObserver* observer) { observers_.remove(observer); }

 private:
  static void updatePref(const CEStr& name, const CAgg& value);

  CAgg prefs_;
  ObserverList<CHVPrefMgrObserver> observers_;
};

extern std::unique_ptr<CHVPrefMgr> gCHVPrefMgr;  // from the start, right after the annotation factory, to the end

void CHVPrefMgrInit();
void CHVPrefMgrTerm();
