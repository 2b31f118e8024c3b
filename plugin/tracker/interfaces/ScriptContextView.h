// The panel that a driver describes with createContext, in the place of the built-in page. Its view object also has
// getSelection, isFeedSelection, isItemSelection, isGroupSelection and getFeed.
#pragma once

#include "plugin/script/views/CJSHVViewObj.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"
#include "plugin/ui/framework/views/ContainerViews.h"

class ScriptContextView : private CJSHVViewObj {
 public:
  // Only a driver of the user's or the program's own, showing a feed of the program's own, has links that are commands.
  ScriptContextView(CRSSFeedUI& ui, bool isOwnDriver, QSObject description, HVView parent);
  ~ScriptContextView() override;

  bool load(const std::string& supplementFolder);  // false when the description makes no views
  void setVisible(bool on) { root_.Show(on); }
  void selectionChanged() { core().DoJSCallback("onSelectionChanged"); }

 private:
  void InitializeView() override;

  CHVTableContainerView root_;
  std::string supplementFolder_;
};
