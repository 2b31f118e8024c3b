// One button that a driver puts on the tracker's toolbar, for as long as this lives. Its description has cName,
// cDisplayName, cTip, cIconURL, onExecute, onEnabled and getMenu; or the cType "separator"; or the cType "textbutton":
// a field with the choices of getEntries, whose text onExecute gets.
#pragma once

#include "plugin/script/ScriptHandles.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"
#include "plugin/tracker/interfaces/MenuCommands.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/framework/views/ControlViews.h"
#include "plugin/viewer/HFHVMenu.h"

// Shared, because any call of the script may take it off the toolbar.
class CToolButtonCxt : public std::enable_shared_from_this<CToolButtonCxt> {
 public:
  CToolButtonCxt(CRSSFeedUI& ui, ScriptObject description) : ui_(ui), description_(std::move(description)) {}
  ~CToolButtonCxt() { remove(); }

  bool make();  // false for a description that lacks name or text
  void addTo(HVToolbar toolbar) { HavrView::addButton(toolbar, button_, false, nullptr); }
  void remove();
  void updateEnabled();

 private:
  using Alive = std::pair<std::shared_ptr<CRSSFeedUI>, std::shared_ptr<CToolButtonCxt>>;
  Alive keepAlive() { return {ui_.shared_from_this(), shared_from_this()}; }
  CRSSFeedUI::Place selection() const { return {ui_.selection().url, ui_.selection().item}; }

  void makePushButton(HSAtom name);
  static void doJSExecuteDoIt(void* button);
  static void doWillPopup(HVMenu menu, void* button);
  static HVView CreateTextButtonView(HVView parent, void* button);
  void executeText(const CHSText& text);

  CRSSFeedUI& ui_;
  const ScriptObject description_;
  CHSText displayText_;
  HVToolButton button_ = nullptr;
  HVMenuReference menu_;
  MenuCommands menuCommands_;
  CAgg entries_;
  CHVTableContainerView textViews_;
  CHVComboBoxView comboBox_;
  bool isEnabled_ = true;
};
