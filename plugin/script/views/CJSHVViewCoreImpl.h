// A tree of views that a script describes, and the "CreatedHVView" object by which the script loads, stores and enables
// them. docs/scripts.md says what scripts see of it.
#pragma once

#include <map>
#include <memory>

#include "host/api/views/ViewWindows.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/script/dialogs/CJSConvertToPlyt.h"
#include "plugin/script/views/ViewState.h"

class CJSHVViewCoreImpl {
 public:
  // Without a parent the views get a window. Neither they nor that are destroyed with the core.
  CJSHVViewCoreImpl(QSObject definition, HVView parent);

  // Call it once. False when the description makes no views; the console is told why.
  bool CreateViewHierarchy();
  HVView rootView() const { return root_; }
  HVView parentView() const { return parent_; }
  QSObject createdObject() const { return face_.object(); }
  HVView GetViewByID(const char* text) const;
  static void GetViewIDAsCharString(uint32_t id, char* buffer, std::size_t size);

  // See runScriptCallback. The script may make the owner destroy the core: lifetime() tells.
  bool DoJSCallback(const char* name, CAgg* argument = nullptr);
  bool DoJSCallback(uint32_t id, CAgg* argument = nullptr);
  void viewWasActivated(HVView view);
  std::weak_ptr<const void> lifetime() const { return lifetime_; }

  // Names who decides about the links of HTML views, in place of ExecuteURL. Call it before the first page is loaded.
  void setLinkFollower(HTMLState::LinkFollower follow) { followLink_ = std::move(follow); }

  // Called when the script calls end(code).
  using EndProcedure = void(int32_t code, void* data);
  void SetEndCallback(EndProcedure* procedure, void* data) {
    endProcedure_ = procedure;
    endData_ = data;
  }

 private:
  using Face = ScriptFace<CJSHVViewCoreImpl>;

  void JSLoadCall(QSValue values, QSValue);
  void JSStoreCall(QSValue, QSValue result);
  void JSEnableCall(QSValue states, QSValue);
  void JSEndCall(QSValue code, QSValue);
  void load(HVView view, const std::string& name, CAgg& value, QSValue values);
  void loadPage(HVView view, CAgg& value);
  void loadIcon(HVView view, const std::string& name, CAgg& value, QSValue values);
  CAgg StoreFromHVView(HVView view);
  template <class State>
  State* knownState(HVView view) const;
  template <class State, class... Arguments>
  State& stateOf(HVView view, Arguments&&... arguments);  // made when it is missing

  const ScriptObject definition_;
  const HVView parent_;
  HVView root_ = {};
  CJSConvertToPlyt converter_;
  std::map<HVView, std::unique_ptr<ViewState>> states_;
  HTMLState::LinkFollower followLink_;
  EndProcedure* endProcedure_ = nullptr;
  void* endData_ = nullptr;
  const std::shared_ptr<const void> lifetime_ = std::make_shared<char>();
  Face face_;
};
