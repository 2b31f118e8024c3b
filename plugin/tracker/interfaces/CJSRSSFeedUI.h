// A feed interface whose answers come from the functions of a script's driver object; docs/feed-drivers.md lists them.
// Where the driver has none, the built-in interface answers.
//
// A script may replace the interface from inside any call. Who calls it holds a pointer from the manager meanwhile.
#pragma once

#include "plugin/script/ScriptHandles.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"
#include "plugin/tracker/interfaces/MenuCommands.h"
#include "resources/StrIDS.h"

class CToolButtonCxt;
class ScriptContextView;

// Makes the interface for a driver of the user's own scripts, or of the program. The caller registers it.
std::shared_ptr<CRSSFeedUI> createJSFeedUI(const CEStr& key, QSObject driver);

// Runs a stranger's code in a sandbox, and registers the driver that it leaves in event.result. It cannot take a key of
// the program's own.
void addJSFeedUI(const CEStr& key, const CEStr& code);

class CJSRSSFeedUI : public CRSSFeedUI {
 public:
  using Sandbox = std::shared_ptr<QSContextRec>;  // null for a driver that is no stranger's
  CJSRSSFeedUI(const CEStr& key, QSObject driver, Sandbox sandbox);
  ~CJSRSSFeedUI() override;

  HVMenu getFeedMenu() override;
  HVMenu getGroupMenu() override;
  HVMenu getItemMenu() override;

  HVMenu getInitiateMenu() override;
  CEStr getInitiateName() override;
  CEStr getInitiateDefaultName() override;
  CEStr getInitiateDescription() override;
  bool canInitiateWorkflow(const char* name) override;
  bool getWorkflowInitiatorConfig(QSValue out) override;
  bool getWorkflowInitiatorSource(const char* name, const CAgg& data, QSValue out) override;
  bool getWorkspaceCreator(const char* name, const CAgg& data, QSValue out) override;

  using CRSSFeedUI::canSelect;
  bool canSelect(ResourceID root, const CEStr& url, const CEStr& group) override { return true; }
  void willSelect(ResourceID root, const CEStr& url, bool isSelected) override;
  void didSelect(ResourceID root, const CEStr& url, bool isSelected) override;
  void didSelect(ResourceID root, const CEStr& url, int32_t item, bool isSelected) override;
  void didSelect(ResourceID root, const CEStr& url, const CEStr& group, bool isSelected) override;

  bool canDelete(ResourceID root, const CEStr& url) override;
  bool canDelete(ResourceID root, const CEStr& url, int32_t item) override;
  bool canDelete(ResourceID root, const CEStr& url, const CEStr& group) override;
  bool didDelete(ResourceID root, const CEStr& url) override;
  bool didDelete(ResourceID root, const CEStr& url, int32_t item) override;
  bool didDelete(ResourceID root, const CEStr& url, const CEStr& group) override;

  void didDoubleClick(const CEStr& url) override;
  void didDoubleClick(const CEStr& url, int32_t item) override;
  void didDoubleClick(const CEStr& url, const CEStr& group) override;

  CEStr getTitle(const CEStr& url) override;
  CEStr getTitle(const CEStr& url, int32_t item) override;
  CEStr getTitle(const CEStr& url, const CEStr& group) override;
  CEStr getTip(const CEStr& url) override;
  CEStr getTip(const CEStr& url, int32_t item) override;
  CEStr getTip(const CEStr& url, const CEStr& group) override;

  bool shouldGroupBy(const CEStr& url) override;
  std::vector<CEStr> groupBy(const CEStr& url, int32_t item) override;
  std::vector<int32_t> sortBy(const CEStr& url) override;
  bool shouldFilter(const CEStr& url, int32_t item) override;
  bool shouldFilter(const CEStr& url) override;

  bool canModifyGroups(const CEStr& url) override { return canChangeGroups_; }
  bool canModifyItemGroup(const CEStr& url, int32_t item, const CAgg::Vector& from, const CAgg::Vector& to) override;
  void modifyItemGroup(const CEStr& url, int32_t item, const CAgg::Vector& from, const CAgg::Vector& to) override;

  bool showToolbarView(HVToolbar toolbar) override;
  bool showContextView(HVView parent) override;
  void hideContextView() override;
  void willLoseContextFocus() override;
  void didReleaseViews() override;

  bool canConvertToPDF() override { return hasRendition_; }
  CEStr getPDFRendition(const CEStr& url, int32_t item) override;

  void didLoad() override;
  void willUnload() override;

 protected:
  void setContextView() override;

 private:
  std::optional<CEStr> textFrom(const char* name, const Place& place);
  bool valueFrom(const char* name, const char* workflow, const CAgg& data, QSValue out);
  HVMenu createMenuFromJS(const char* member, StrIDS title, const char* name, bool isContextMenu);
  void selectByScript(ResourceID root, const Place& place, bool isSelected, const char* name);
  void setToolBarEnabled();
  void cleanupToolButtons();
  static void IdleProc(void* ui);

  const Sandbox sandbox_;
  const ScriptObject driver_;
  const bool canChangeGroups_, hasRendition_;
  int32_t idlePeriod_ = -1;  // in sixtieths of a second; -1: none

  MenuCommands initiateCommands_;  // other menus keep these items
  std::vector<std::shared_ptr<CToolButtonCxt>> buttons_;
  HVToolbar toolbar_ = nullptr;  // while the buttons are made
  std::shared_ptr<ScriptContextView> view_;
  bool usesBuiltInView_ = false;
  int releases_ = 0;  // tells a caller whether the window went while a script ran
};
