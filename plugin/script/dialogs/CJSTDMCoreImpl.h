// What a script's dialog and a script's page of the preferences share: the definition with its callbacks, its layout,
// and the "TDMDialog" object that the callbacks get. docs/scripts.md says what scripts see of it.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "plugin/script/CallBackAllowance.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/script/dialogs/CJSConvertToPlyt.h"
#include "plugin/script/dialogs/ElementValues.h"
#include "plugin/ui/framework/dialogs/ITDMHandles.h"

class CJSTDMDialog;

class CJSTDMCoreImpl {
 public:
  static constexpr const char* kLayoutName = "JSTDM";
  using ItemFinder = std::function<ITDMItem(int32_t id)>;

  // Without an owner it belongs to a page of the preferences. Raises when the description is too deep or too large.
  CJSTDMCoreImpl(QSObject definition, bool warn, ItemFinder findItem, CJSTDMDialog* ownerDialog);
  ~CJSTDMCoreImpl();

  // From now on the dialog manager knows the description as kLayoutName. Raises when it does not.
  void ConvertAndSaveJSFile();
  void InitSelf();
  void DestroySelf();

  bool JSCB(const std::string& name);  // see runScriptCallback
  void runCallbackOf(int32_t id);
  void idle();

  // No callback runs from then on: for a dialog that is only measured, or whose items go to another.
  void silence() { isSilent_ = true; }
  // Call it when the items of the other one are ours now: their callbacks come along.
  void takeDefinitionOf(CJSTDMCoreImpl& other);

  bool warns() const { return warn_; }
  CJSTDMDialog* ownerDialog() const { return ownerDialog_; }

 private:
  class Clickable;
  using Face = ScriptFace<CJSTDMCoreImpl>;

  void addMethods();
  void applyLooks();
  void flushControlData();
  static void Idle(void* core);
  ITDMItem elementNamed(const std::string& name) const;
  void listenForClicks(ITDMItem item);
  void loadPicture(const std::string& name, CAgg& value, QSValue values);

  void dialogLoad(QSValue values, QSValue);
  void dialogStore(QSValue, QSValue result);
  void dialogStoreOne(QSValue name, QSValue result);
  void dialogEnd(QSValue name, QSValue);
  void dialogEnable(QSValue states, QSValue);
  void dialogVisible(QSValue states, QSValue);
  void dialogFocus(QSValue name, QSValue);
  void dialogMakeDefault(QSValue name, QSValue);
  void dialogMakeCancel(QSValue name, QSValue);
  void dialogMakeLink(QSValue name, QSValue);
  void dialogResize(QSValue name, QSValue);
  void dialogCreateNotifier(QSValue, QSValue) {}  // a page hears of all its items anyway

  ScriptObject definitionObject_;
  CAgg definition_;
  CJSConvertToPlyt converter_;
  ElementValues values_;
  std::map<int32_t, std::unique_ptr<Clickable>> clickables_;  // links and pictures, by id
  const ItemFinder findItem_;
  CJSTDMDialog* const ownerDialog_;
  const bool warn_;
  bool isSilent_ = false, idleSuspended_ = false;
  const std::shared_ptr<CallBackAllowance> idleAllowance_;  // null: it may take any time
  Face face_;
};
