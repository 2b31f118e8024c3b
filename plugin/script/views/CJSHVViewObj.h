// A panel that a script describes, inside a view of its owner. All its behaviour is the script's: "initialize", one
// callback for each view that is used, and "commit" and "destroy" when the views die.
#pragma once

#include "plugin/script/views/CJSHVViewCoreImpl.h"

class CJSHVViewObj {
 public:
  CJSHVViewObj(QSObject definition, HVView parent) : core_(definition, parent) {}
  virtual ~CJSHVViewObj() { unregister(); }

  // False when there are no views: no callback has run then.
  virtual bool DoSetupOfHVView();
  CJSHVViewCoreImpl& core() { return core_; }

 protected:
  virtual void NotifyOfEvent(int32_t kind, HVView view);
  virtual void InitializeView() { core_.DoJSCallback("initialize"); }
  virtual void ShutdownView();

 private:
  static void HVEventCallback(int32_t kind, HVView view, void* object);
  void unregister();

  CJSHVViewCoreImpl core_;
  bool registered_ = false;
};
